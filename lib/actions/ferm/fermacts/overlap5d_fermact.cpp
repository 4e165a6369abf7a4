#include "overlap5d_fermact.h"

#include "actions/ferm/linop/unprec_dwftransf_linop_w.h"
#include "actions/ferm/linop/wilson_linop.h"

#include <cmath>

namespace Kestrel {
namespace {
bool isOptimal(const SignApproximationParams& approximation) { return approximation.type == COEFF_TYPE_ZOLOTAREV; }

void reportKind(const SignApproximationParams& approximation)
{
  WrenIO::cout << (isOptimal(approximation) ? "Coefficients from Zolotarev\nApproximation type 0 with R(0) = 0"
                                            : "Coefficients from Unscaled Higham Tanh representation")
               << std::endl;
}

void reportList(const char* title, const char* name, const multi1d<Real>& values)
{
  WrenIO::cout << title << std::endl;
  for (int k = 0; k < values.size(); ++k) WrenIO::cout << "  " << name << "[" << k << "]= " << values[k] << std::endl;
}
} // namespace

void Overlap5DParams::writeInterval(XMLWriter& xml) const
{
  write(xml, "ApproxMin", approximation.ApproxMin);
  write(xml, "ApproxMax", approximation.ApproxMax);
}

int getN5FromRatPolyDeg(int RatPolyDeg, int least)
{
  if (RatPolyDeg < least)
    abortRun("RatPolyDeg must be at least " + std::to_string(least) + ": it is " + std::to_string(RatPolyDeg));
  return SliceMatrix::checkedSize(RatPolyDeg | 1);
}

ContinuedFraction continuedFraction(const Overlap5DParams& param,
                                    const std::function<void(const ContinuedFraction&)>& heading)
{
  const SignApproximationParams& approximation = param.approximation;
  const int N5 = getN5FromRatPolyDeg(param.RatPolyDeg, 2);
  approximation.announce();
  const SignApproximation R = approximation.compute(param.RatPolyDeg);
  if (R->n_cf_coeffs != N5)
    abortRun("Mismatch between N5 and N5 from Coefficient Code\nN5 = " + std::to_string(N5) +
             " rdata->db=" + std::to_string(R->n_cf_coeffs));

  ContinuedFraction cf{.scale = 1 / approximation.range(),
                       .alpha = std::vector(N5 - 1, 1.0),
                       .beta = R->cf_coeffs,
                       .isLastZeroP = param.RatPolyDeg % 2 == 0};
  // Row and column of every slice but the last are scaled so that its kernel has the factor 1.
  for (int s = 0; s + 1 < N5; ++s) {
    if (!(cf.beta[s] > 0))
      abortRun("RatPolyDeg " + std::to_string(param.RatPolyDeg) +
               " is too high: rounding spoils its continued fraction");
    const double q = 1 / std::sqrt(cf.beta[s]);
    cf.beta[s] = 1;
    cf.alpha[s] *= q;
    if (s > 0) cf.alpha[s - 1] *= q;
  }

  heading(cf);
  WrenIO::cout << "Approximation on [-1,eps] U [eps,1] with eps = " << approximation.epsilon() << std::endl;
  WrenIO::cout << "Maximum error | R(x) - sgn(x) | <= Delta = " << R->max_error << std::endl;
  reportKind(approximation);
  return cf;
}

PartialFractions partialFractions(const Overlap5DParams& param)
{
  const SignApproximationParams& approximation = param.approximation;
  const double range = approximation.range();
  WrenIO::cout << "Initing Linop with " << (isOptimal(approximation) ? "Zolotarev" : "Unscaled Higham Rep tanh")
               << " Coefficients" << std::endl;
  const SignApproximation R = approximation.compute(param.RatPolyDeg);
  WrenIO::cout << "Maxerr " << R->max_error << std::endl;

  // R(y / range) in terms of y, the nearest pole first.
  const int Npoles = R->n_den_roots;
  PartialFractions pf{R->pf_coeffs.back() / range, multi1d<Real>(Npoles), multi1d<Real>(Npoles)};
  for (int k = 0; k < Npoles; ++k) {
    pf.resP[k] = R->pf_coeffs[Npoles - 1 - k] * range;
    pf.rootQ[k] = -R->den_roots[Npoles - 1 - k] * range * range;
  }
  if (const int N5 = getN5FromRatPolyDeg(param.RatPolyDeg); pf.slices() != N5) {
    WrenIO::cout << "Oops. 2Npoles+1 = " << pf.slices() << " but N5=" << N5 << " this is inconsitent" << std::endl;
    Wren_abort(1);
  }

  WrenIO::cout << "PartFracApprox n=" << param.RatPolyDeg << " scale=" << 1 / range << " Mass=" << param.Mass
               << std::endl;
  WrenIO::cout << "Approximation on [-1,-eps] U [eps,1] with eps = " << approximation.epsilon() << std::endl;
  WrenIO::cout << "Maximum error |R(x) - sqn(x)| <= " << R->max_error << std::endl;
  reportKind(approximation);
  WrenIO::cout << "Number of poles= " << Npoles << "\nOverall Factor=  " << pf.coeffP << std::endl;
  reportList("Numerator coefficients:", "resP", pf.resP);
  reportList("Denominator roots: ", "rootQ", pf.rootQ);
  return pf;
}

Handle<LinearOperator<LatticeFermion>> transferDenominator(Handle<FermState<LatticeFermion>> state,
                                                           const Real& OverMass, const Real& b5, const Real& c5)
{
  using Operator = Handle<LinearOperator<LatticeFermion>>;
  return Operator(new UnprecDWFTransfDenLinOp(b5 - c5, Operator(new UnprecWilsonLinOp(state, -OverMass))));
}
} // namespace Kestrel
