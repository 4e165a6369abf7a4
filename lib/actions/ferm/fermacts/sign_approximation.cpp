/*
 * Turns the input's choice of coefficient type and interval into a rational approximation of the
 * sign function. range() checks that choice and gives the divisor of the argument. announce() and
 * compute() both go through epsilon(), which calls range(), so a bad choice ends the run before
 * either does its work.
 */
#include "sign_approximation.h"

#include "io/members.h"

namespace Kestrel {
namespace {
[[noreturn]] void refuseInterval(const SignApproximationParams& param)
{
  std::ostringstream text;
  text << "ZOLOTAREV needs 0 < ApproxMin < ApproxMax: they are " << toDouble(param.ApproxMin) << " and "
       << toDouble(param.ApproxMax);
  abortRun(text.str());
}
} // namespace

void SignApproximationParams::readApproximation(XMLReader& group)
{
  Members(group).single("ApproximationType", ApproximationType);
  // The tanh form needs no interval, so its absence from the input is no error.
  if (ApproximationType != COEFF_TYPE_ZOLOTAREV) return;
  read(group, "ApproxMin", ApproxMin);
  read(group, "ApproxMax", ApproxMax);
}

double SignApproximationParams::range() const
{
  if (ApproximationType == COEFF_TYPE_TANH_UNSCALED) return 1;
  if (ApproximationType != COEFF_TYPE_ZOLOTAREV)
    abortRun("Unknown coefficient type: " + std::to_string(ApproximationType));
  const double lower = toDouble(ApproxMin), upper = toDouble(ApproxMax);
  // The test is negated so that a NaN bound is refused too. Bounds of 0.5 and 2 pass, and give a
  // range of 2 and an epsilon of 0.25.
  if (!(0 < lower && lower < upper)) refuseInterval(*this);
  return upper;
}

void SignApproximationParams::announce() const
{
  const double eps = epsilon();
  if (ApproximationType == COEFF_TYPE_ZOLOTAREV)
    WrenIO::cout << "Initing Linop with Zolotarev Coefficients: epsilon = " << eps << std::endl;
  else
    WrenIO::cout << "Initing Linop with Higham Rep tanh Coefficients" << std::endl;
}

SignApproximation SignApproximationParams::compute(int degree) const
{
  const float eps = epsilon();
  SignApproximation R = ApproximationType == COEFF_TYPE_ZOLOTAREV ? zolotarev(eps, degree, 0) : higham(eps, degree);
  if (!R) abortRun("Failed to get Zolo Coeffs");
  return R;
}
} // namespace Kestrel
