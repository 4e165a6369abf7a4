// The state of the five-dimensional overlap actions: links, low modes of the kernel, and the interval on which the
// sign function is approximated.
#pragma once

#include "actions/ferm/fermstates/simple_fermstate.h"
#include "io/overlap_state_info.h"
#include "linearop.h"
#include "util/ferm/eigeninfo.h"

namespace Kestrel {
// Links, low modes of the overlap kernel, and the interval on which the sign function is approximated. Constructors
// throw std::string if their arguments do not fit together.
class OverlapConnectState : public SimpleFermState<LatticeFermion>
{
public:
  using BC = Handle<FermBC<LatticeFermion>>;

  OverlapConnectState(const BC& fbc, const GaugeField& u, const Real& approxMin = 0, const Real& approxMax = 8);

  // Takes the kernel's low modes and its largest eigenvalue. The sign function is approximated from the size of the
  // last low eigenvalue to lambdaHi, unless approxMin and approxMax are given.
  OverlapConnectState(const BC& fbc, const GaugeField& u, const multi1d<Real>& lambdaLo,
                      const multi1d<LatticeFermion>& evecsLo, const Real& lambdaHi);
  OverlapConnectState(const BC& fbc, const GaugeField& u, const multi1d<Real>& lambdaLo,
                      const multi1d<LatticeFermion>& evecsLo, const Real& lambdaHi, const Real& approxMin,
                      const Real& approxMax);

  // Takes from info the interval for the sign function, or a file with the kernel's low modes. Prints the residuals of
  // the modes under the Hermitian kernel H.
  OverlapConnectState(const BC& fbc, const GaugeField& u, const OverlapStateInfo& info,
                      const LinearOperator<LatticeFermion>& H);
  OverlapConnectState(const BC& fbc, const GaugeField& u, XMLReader& xml, const std::string& path,
                      const LinearOperator<LatticeFermion>& H);

  const multi1d<Real>& getLambdaLo() const { return modes.eigenvalues; }
  const multi1d<LatticeFermion>& getEvecsLo() const { return modes.eigenvectors; }
  const Real& getLambdaHi() const { return modes.largestEigenvalue; }
  const Real& getApproxMin() const { return approxMin_; }
  const Real& getApproxMax() const { return approxMax_; }

private:
  void init(const Real& approxMin, const Real& approxMax);
  void init(EigenInfo lowModes);
  void init(const OverlapStateInfo& info, const LinearOperator<LatticeFermion>& H);

  EigenInfo modes;
  Real approxMin_, approxMax_;
};
} // namespace Kestrel
