/*
 * Builds states for overlap actions from one of three sources: an approximation interval, low
 * modes passed in memory, or an OverlapStateInfo that leads to either. Each constructor first lets
 * SimpleFermState impose the boundary condition on the links, and then an init() overload checks
 * the input and sets the interval. The overload for OverlapStateInfo only picks a source and hands
 * over to one of the other two.
 */
#include "actions/ferm/fermstates/overlap_state.h"

#include "util/ferm/eigen_operator.h"

namespace Kestrel {
namespace {
// Reads the modes and prints their residuals under H. No threshold judges the residuals: a poor
// mode is reported, not rejected.
EigenInfo loadModes(const OverlapStateInfo& info, const LinearOperator<LatticeFermion>& H)
{
  if (info.getEigenIO().eigen_filefmt != EVEC_TYPE_PLOVER) abortRun("Unsupported Eigenvector format for reading ");
  EigenInfo modes;
  // The names are references to the members of modes, so readEigen fills the object that is
  // returned.
  auto& [lambda, vectors, lambda_hi] = modes;
  KestrelWilsonRitz_t header;
  readEigen(header, lambda, vectors, lambda_hi, info.getEigenIO().eigen_file_stem, info.getNWilsVec(), WRENIO_SERIAL);

  WrenIO::cout << "createOverlapState: " << std::endl;
  for (int j = 0; j < lambda.size(); ++j) WrenIO::cout << "lambda_lo[" << j << "]= " << lambda[j] << std::endl;
  WrenIO::cout << "|lambda_high|= " << lambda_hi << std::endl;
  for (int j = 0; j < lambda.size(); ++j) {
    const Real r = eigenResidual(H, lambda[j], vectors[j]);
    WrenIO::cout << "Eigenpair " << j << " Resid Norm = " << r << " Resid Rel Norm = " << Real(r / fabs(lambda[j]))
                 << std::endl;
  }
  return modes;
}
} // namespace

OverlapConnectState::OverlapConnectState(const BC& fbc, const GaugeField& u, const Real& approxMin,
                                         const Real& approxMax)
    : SimpleFermState(fbc, u)
{
  init(approxMin, approxMax);
}

OverlapConnectState::OverlapConnectState(const BC& fbc, const GaugeField& u, const multi1d<Real>& lambdaLo,
                                         const multi1d<LatticeFermion>& evecsLo, const Real& lambdaHi)
    : SimpleFermState(fbc, u)
{
  init({lambdaLo, evecsLo, lambdaHi});
}

// The delegated constructor checks and stores the modes and derives an interval from them; the
// assignments in the body then replace that interval, so they have to come after it.
OverlapConnectState::OverlapConnectState(const BC& fbc, const GaugeField& u, const multi1d<Real>& lambdaLo,
                                         const multi1d<LatticeFermion>& evecsLo, const Real& lambdaHi,
                                         const Real& approxMin, const Real& approxMax)
    : OverlapConnectState(fbc, u, lambdaLo, evecsLo, lambdaHi)
{
  approxMin_ = approxMin;
  approxMax_ = approxMax;
}

OverlapConnectState::OverlapConnectState(const BC& fbc, const GaugeField& u, const OverlapStateInfo& info,
                                         const LinearOperator<LatticeFermion>& H)
    : SimpleFermState(fbc, u)
{
  init(info, H);
}

OverlapConnectState::OverlapConnectState(const BC& fbc, const GaugeField& u, XMLReader& xml, const std::string& path,
                                         const LinearOperator<LatticeFermion>& H)
    : SimpleFermState(fbc, u)
{
  OverlapStateInfo info;
  read(xml, path, info);
  init(info, H);
}

void OverlapConnectState::init(const Real& approxMin, const Real& approxMax)
{
  // Zero passes, as the default approxMin of the constructor requires.
  if (toDouble(approxMin) < 0) throw std::string("OverlapConnectState::createState: approxMin_ has to be positive\n");
  // Equal ends pass too: only approxMax < approxMin throws.
  if (toDouble(approxMax) < toDouble(approxMin))
    throw std::string("OverlapConnectState::createState: approxMax_ has to be larger than approxMin_\n");
  approxMin_ = approxMin;
  approxMax_ = approxMax;
}

void OverlapConnectState::init(EigenInfo lowModes)
{
  // Taken before the move below, and used after it as the index of the last mode.
  const int count = lowModes.eigenvalues.size();
  if (count == 0) throw std::string("Attempt to createState with 0 e-values and no approxMin\n");
  if (count != lowModes.eigenvectors.size())
    throw std::string("Attempt to createState with no of low eigenvalues != no of low eigenvectors\n");
  modes = std::move(lowModes);
  // The order of the modes matters, since the last one sets the lower end and nothing is sorted
  // here. Eigenvalues 0.01, -0.03, 0.05 with a largest eigenvalue of 6 give the interval from 0.05
  // to 6. The fabs is needed because eigenvalues of a Hermitian kernel can be negative.
  approxMin_ = fabs(modes.eigenvalues[count - 1]);
  approxMax_ = modes.largestEigenvalue;
}

void OverlapConnectState::init(const OverlapStateInfo& info, const LinearOperator<LatticeFermion>& H)
{
  // Tested first, so with zero vectors the interval is used even if info also names a file of
  // modes.
  if (info.getNWilsVec() == 0) return init(info.getApproxMin(), info.getApproxMax());
  if (info.hasEigenIO()) return init(loadModes(info, H));
  if (info.hasRitzParams()) abortRun("Recomputation of eigensystem not yet implemented");
  abortRun("I have to create a state without min/max, loading/computing eigenvectors/values. How do I do that? ");
}
} // namespace Kestrel
