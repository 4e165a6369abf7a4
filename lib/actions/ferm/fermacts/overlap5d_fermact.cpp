/*
 * Turns the parameters of a five-dimensional overlap action into the coefficients of its sign
 * function, as a continued fraction or as a sum over poles, and prints a report. Both routes take
 * an approximation from param.compute, compare its size with the number of slices that follows
 * from the degree, and put the range of the kernel into the coefficients. A mismatch ends the run,
 * so no operator is built from arrays of the wrong length.
 */
#include "overlap5d_fermact.h"

#include <cmath>

namespace Kestrel {
namespace {
bool isOptimal(const Overlap5DParams& param) { return param.ApproximationType == COEFF_TYPE_ZOLOTAREV; }

void reportKind(const Overlap5DParams& param)
{
  WrenIO::cout << (isOptimal(param) ? "Coefficients from Zolotarev\nApproximation type 0 with R(0) = 0"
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
  write(xml, "ApproxMin", ApproxMin);
  write(xml, "ApproxMax", ApproxMax);
}

int getN5FromRatPolyDeg(int RatPolyDeg, int least)
{
  if (RatPolyDeg < least)
    abortRun("RatPolyDeg must be at least " + std::to_string(least) + ": it is " + std::to_string(RatPolyDeg));
  // Setting the lowest bit takes an even degree to the next odd number: 8 gives 9 slices, and 9
  // stays 9.
  return SliceMatrix::checkedSize(RatPolyDeg | 1);
}

ContinuedFraction continuedFraction(const Overlap5DParams& param,
                                    const std::function<void(const ContinuedFraction&)>& heading)
{
  const int N5 = getN5FromRatPolyDeg(param.RatPolyDeg, 2);
  param.announce();
  const SignApproximation R = param.compute(param.RatPolyDeg);
  if (R->n_cf_coeffs != N5)
    abortRun("Mismatch between N5 and N5 from Coefficient Code\nN5 = " + std::to_string(N5) +
             " rdata->db=" + std::to_string(R->n_cf_coeffs));

  ContinuedFraction cf{.scale = 1 / param.range(),
                       .alpha = std::vector(N5 - 1, 1.0),
                       .beta = R->cf_coeffs,
                       .isLastZeroP = param.RatPolyDeg % 2 == 0};
  // Row and column of every slice but the last are scaled so that its kernel has the factor 1.
  for (int s = 0; s + 1 < N5; ++s) {
    // Written as a negation so that NaN ends the run too, like zero or a negative value. The
    // square root and division below need a positive number.
    if (!(cf.beta[s] > 0))
      abortRun("RatPolyDeg " + std::to_string(param.RatPolyDeg) +
               " is too high: rounding spoils its continued fraction");
    const double q = 1 / std::sqrt(cf.beta[s]);
    cf.beta[s] = 1;
    cf.alpha[s] *= q;
    // An alpha joins two neighbouring slices, so it takes the factors of both. With beta = {4, 9,
    // b} the loop leaves beta = {1, 1, b} and alpha = {1/6, 1/3}.
    if (s > 0) cf.alpha[s - 1] *= q;
  }

  heading(cf);
  WrenIO::cout << "Approximation on [-1,eps] U [eps,1] with eps = " << param.epsilon() << std::endl;
  WrenIO::cout << "Maximum error | R(x) - sgn(x) | <= Delta = " << R->max_error << std::endl;
  reportKind(param);
  return cf;
}

void partialFractions(const Overlap5DParams& param, Real& coeffP, multi1d<Real>& resP, multi1d<Real>& rootQ)
{
  const double range = param.range();
  WrenIO::cout << "Initing Linop with " << (isOptimal(param) ? "Zolotarev" : "Unscaled Higham Rep tanh")
               << " Coefficients" << std::endl;
  const SignApproximation R = param.compute(param.RatPolyDeg);
  WrenIO::cout << "Maxerr " << R->max_error << std::endl;

  // R(y / range) in terms of y, the nearest pole first.
  const int Npoles = R->n_den_roots;
  // Putting x = y / range into x (c + sum p / (x^2 - d)) gives c / range, p range and -d range^2.
  // With range 2, p = 3 and d = -0.25, resP is 6 and rootQ is 1. The constant c is stored behind
  // the poles, as the last entry of pf_coeffs.
  coeffP = R->pf_coeffs.back() / range;
  resP.resize(Npoles);
  rootQ.resize(Npoles);
  for (int k = 0; k < Npoles; ++k) {
    resP[k] = R->pf_coeffs[Npoles - 1 - k] * range;
    rootQ[k] = -R->den_roots[Npoles - 1 - k] * range * range;
  }
  // Each pole takes two slices and one slice is left over: degree 8 has 9 slices and so needs 4
  // poles.
  if (const int N5 = getN5FromRatPolyDeg(param.RatPolyDeg); 2 * Npoles + 1 != N5) {
    WrenIO::cout << "Oops. 2Npoles+1 = " << 2 * Npoles + 1 << " but N5=" << N5 << " this is inconsitent" << std::endl;
    Wren_abort(1);
  }

  WrenIO::cout << "PartFracApprox n=" << param.RatPolyDeg << " scale=" << 1 / range << " Mass=" << param.Mass
               << std::endl;
  WrenIO::cout << "Approximation on [-1,-eps] U [eps,1] with eps = " << param.epsilon() << std::endl;
  WrenIO::cout << "Maximum error |R(x) - sqn(x)| <= " << R->max_error << std::endl;
  reportKind(param);
  WrenIO::cout << "Number of poles= " << Npoles << "\nOverall Factor=  " << coeffP << std::endl;
  reportList("Numerator coefficients:", "resP", resP);
  reportList("Denominator roots: ", "rootQ", rootQ);
}
} // namespace Kestrel
