#include "invcg2.h"

#include "conjugate_gradient.h"

namespace Kestrel {
namespace {
template <class T> int slices(const OLattice<T>&) { return 1; }
template <class T> int slices(const multi1d<OLattice<T>>& f) { return f.size(); }

// Counts and times what a solve does, from its making to its report. A norm or an update of one vector is 48 flops a
// site.
class Work
{
public:
  Work() { watch.start(); }
  template <class Operator> void add(const Operator& M, int applications, int vectorFlops, int slices)
  {
    flops.addFlops(applications * M.nFlops());
    flops.addSiteFlops(std::uint64_t(vectorFlops) * slices, M.subset());
  }
  void report(const char* name)
  {
    watch.stop();
    flops.report(name, watch.getTimeInSeconds());
  }

private:
  FlopCounter flops;
  StopWatch watch;
};

// r = chi - M^dag M psi; returns |r|^2.
template <class Operator, class Field> double residual(const Operator& M, const Field& chi, const Field& psi, Field& r)
{
  Field Mpsi = M.newField();
  M(Mpsi, psi, PLUS);
  M(r, Mpsi, MINUS);
  forEachSlice([&](auto& r, const auto& chi) { r[M.subset()] = chi - r; }, r, chi);
  return toDouble(norm2(r, M.subset()));
}

template <class Operator, class Field>
SystemSolverResults_t InvCG2_a(const Operator& M, const Field& chi, Field& psi, const Real& RsdCG, int MaxCG)
{
  constexpr bool isArray = isArrayOperator<Operator>;
  const int N = slices(psi);
  const OrderedSubset& s = M.subset();
  WrenIO::cout << "InvCG2: starting" << std::endl;

  Work work;
  Field r = M.newField(), Mp = M.newField();
  const double chi_norm2 = toDouble(norm2(chi, s)), rsd_sq = toDouble(RsdCG * RsdCG) * chi_norm2;
  double cp = residual(M, chi, psi, r);
  work.add(M, 2, 2 * 48 + 24, N);

  SystemSolverResults_t result;
  result.n_count = conjugateGradient(psi, r, cp, rsd_sq, MaxCG, s, [&](Field& MMp, const Field& p) {
    M(Mp, p, PLUS);
    const double d = toDouble(norm2(Mp, s));
    M(MMp, Mp, MINUS);
    work.add(M, 2, 5 * 48, N);
    return d;
  });
  const bool converged = cp <= rsd_sq;
  result.resid = std::sqrt(cp);

  if (!converged)
    WrenIO::cerr << "Nonconvergence Warning" << std::endl;
  else if (result.n_count > 0)
    WrenIO::cout << "InvCG: k = " << result.n_count << "  cp = " << cp << std::endl;
  else if (isArray)
    WrenIO::cout << "InvCG: k = 0  cp = " << cp << "  rsd_sq = " << rsd_sq << std::endl;
  work.report(isArray ? "invcg2_array" : "invcg2");

  if (!converged && !isArray)
    WrenIO::cerr << "too many CG iterations: count =" << result.n_count << " rsd^2= " << cp << std::endl;
  if (converged && result.n_count > 0) {
    const double actual = residual(M, chi, psi, r);
    result.resid = std::sqrt(actual);
    if (isArray)
      WrenIO::cout << "Actual residual r = " << std::sqrt(actual)
                   << " Actual relative residual=" << std::sqrt(actual / chi_norm2) << std::endl;
  }
  return result;
}
} // namespace

SystemSolverResults_t InvCG2(const LinearOperator<LatticeFermion>& M, const LatticeFermion& chi, LatticeFermion& psi,
                             const Real& RsdCG, int MaxCG)
{
  return InvCG2_a(M, chi, psi, RsdCG, MaxCG);
}
SystemSolverResults_t InvCG2(const LinearOperator<LatticeStaggeredFermion>& M, const LatticeStaggeredFermion& chi,
                             LatticeStaggeredFermion& psi, const Real& RsdCG, int MaxCG)
{
  return InvCG2_a(M, chi, psi, RsdCG, MaxCG);
}
SystemSolverResults_t InvCG2(const LinearOperatorArray<LatticeFermion>& M, const multi1d<LatticeFermion>& chi,
                             multi1d<LatticeFermion>& psi, const Real& RsdCG, int MaxCG)
{
  for (const int length : {chi.size(), psi.size()})
    if (length != M.size()) Wren_error_exit("InvCG2: a field of %d slices for an operator of %d", length, M.size());
  return InvCG2_a(M, chi, psi, RsdCG, MaxCG);
}

SystemSolverResults_t InvCG2_timings(const LinearOperator<LatticeFermion>& M, const LatticeFermion& chi,
                                     LatticeFermion& psi, int MaxCG)
{
  const OrderedSubset& s = M.subset();
  WrenIO::cout << "InvCG2: starting" << std::endl;

  Work work;
  LatticeFermion r, Mp, MMp;
  norm2(chi, s);
  residual(M, chi, psi, r);
  work.add(M, 2, 2 * 48 + 24, 1);

  LatticeFermion p = r;
  int k = 0;
  for (; k < MaxCG; ++k) {
    M(Mp, p, PLUS);
    norm2(Mp, s);
    M(MMp, Mp, MINUS);
    subtractNorm2(r, 1, MMp, s);
    advance(psi, 1, p, 1, r, s);
    work.add(M, 2, 5 * 48, 1);
  }
  work.report("invcg2_timings");
  WrenIO::cout << "InvCG2 Timings: Iteration Count = " << k << std::endl;

  SystemSolverResults_t result;
  result.n_count = MaxCG;
  result.resid = 1e-30;
  return result;
}
} // namespace Kestrel
