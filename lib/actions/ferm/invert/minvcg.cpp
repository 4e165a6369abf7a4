/*
 * Solves for all shifts from a single sequence of residuals. Each step applies A plus the smallest
 * shift to that system's direction, shortens the common residual r, and lets ShiftedRecurrence
 * turn alpha and beta into those of each active system, whose own residual is zeta r. This needs
 * every psi to start at zero, so that all systems share the first residual chi. Both MInvCG
 * functions check the sizes, copy the source, let MultiShiftCG solve, and end the run when the
 * iterations run out.
 */
#include "minvcg.h"

#include "conjugate_gradient.h"
#include "shifted_recurrence.h"

#include <algorithm>
#include <vector>

namespace Kestrel {
namespace {
// psi += alpha p, then p = zeta r + beta p, in one pass: 960 bytes a site.
void advanceShift(LatticeFermion& psi, LatticeFermion& p, const LatticeFermion& r, const ShiftedRecurrence& step,
                  const OrderedSubset& s)
{
  const double alpha = step.alpha, beta = step.beta, zeta = step.zeta;
  double *const x = numbersOf(psi.elem(s.start())), *const y = numbersOf(p.elem(s.start()));
  const double* const z = numbersOf(r.elem(s.start()));
  // The loop takes the sites of s as one unbroken run of numbers from s.start() on, in all three
  // fields.
  const long n = long(s.numSiteTable()) * Ns * Nc * 2;
#pragma GCC ivdep
  for (long i = 0; i < n; ++i) {
    // Needs the old direction, so it has to come before y changes.
    x[i] += alpha * y[i];
    y[i] = zeta * z[i] + beta * y[i];
  }
}

// The iteration for fields of four or five dimensions, with what it has cost.
template <class Operator> class MultiShiftCG
{
public:
  using Field = typename Operator::Field;

  MultiShiftCG(const Operator& A, const Field& chi) : A(A), s(A.subset()), chi(chi)
  {
    watch.start();
    chi_norm2 = toDouble(norm2(chi, s));
    count(48);
  }
  bool sourceVanishes() const { return std::sqrt(chi_norm2) < fuzz; }

  // Returns the iterations after the first step.
  int solve(multi1d<Field>& psi, const multi1d<Real>& shifts, const multi1d<Real>& RsdCG, int MaxCG)
  {
    const int n = shifts.size();
    for (int i = 0; i < n; ++i) forEachSlice([&](auto& psi) { psi[s] = zero; }, psi[i]);
    if (sourceVanishes()) return 0;

    // The smallest shift converges last: its system is iterated, and the others follow.
    int base = 0;
    // With shifts 0.3, 0.1 and 0.5, base becomes 1 and the systems lie 0.2, 0 and 0.4 above it:
    // none is negative, as ShiftedRecurrence demands.
    for (int i = 1; i < n; ++i)
      if (toDouble(shifts[i]) < toDouble(shifts[base])) base = i;
    std::vector<ShiftedRecurrence> shifted;
    std::vector<int> active;
    for (int i = 0; i < n; ++i) {
      shifted.emplace_back(toDouble(shifts[i] - shifts[base]));
      active.push_back(i);
    }

    Field r = chi, Ap = A.newField();
    std::vector<Field> p(n, chi);
    double c = chi_norm2;
    const auto converged = [&](int i) {
      // The residual of system i is zeta r, so its squared norm is c zeta^2. Since c is captured
      // by reference, the test sees the value of the latest step.
      return c * shifted[i].zeta * shifted[i].zeta < chi_norm2 * toDouble(RsdCG[i] * RsdCG[i]);
    };
    // The step at k = 0 is left out of the result, so MaxCG = 10 allows 11 steps.
    for (int k = 0;; ++k) {
      applyShifted(Ap, p[base], shifts[base]);
      const double c_old = c, alpha = c_old / toDouble(innerProductReal(p[base], Ap, s));
      c = subtractNorm2(r, alpha, Ap, s);
      requireFiniteResidual(c, k);
      const double beta = c / c_old;
      flops.addFlops(A.nFlops());
      count(4 * 48);

      for (const int i : active) {
        // For the base, shift 0 gives ratio 1, so zeta stays 1 and the step is the plain one. For
        // a system 0.5 above it, a first alpha of 2 gives ratio 1 / (1 + 2 * 0.5) = 0.5, hence
        // zeta 0.5, alpha 1 and a quarter of beta.
        shifted[i].step(alpha, beta);
        forEachSlice([&](auto& psi, auto& p, auto& r) { advanceShift(psi, p, r, shifted[i], s); }, psi[i], p[i], r);
        count((isArrayOperator<Operator> ? 48 : 24) + (k == 0 ? 0 : i == base ? 48 : 72));
      }
      // A base shift with a loose target has dropped out, but its direction leads the others.
      if (std::find(active.begin(), active.end(), base) == active.end()) {
        forEachSlice([&](auto& p, const auto& r) { p[s] = r + beta * p; }, p[base], r);
        count(48);
      }

      if (std::all_of(active.begin(), active.end(), converged) || k >= MaxCG) return k;
      // A dropped system keeps its psi and is not tested again. The return above comes first, so
      // at least one system stays active.
      if (k > 0) std::erase_if(active, converged);
    }
  }

  void report(const char* name)
  {
    watch.stop();
    flops.report(name, watch.getTimeInSeconds());
  }

  // |(A + shift) psi - chi| / |chi|
  double relativeResidual(const Field& psi, const Real& shift) const
  {
    Field r = A.newField();
    applyShifted(r, psi, shift);
    // r holds (A + shift) psi until chi is subtracted here. The division needs a source that does
    // not vanish.
    return std::sqrt(subtractNorm2(r, 1, chi, s) / chi_norm2);
  }

private:
  void applyShifted(Field& Ap, const Field& p, const Real& shift) const
  {
    A(Ap, p, PLUS);
    if (toDouble(shift) != 0) forEachSlice([&](auto& Ap, const auto& p) { Ap[s] += shift * p; }, Ap, p);
  }
  void count(std::uint64_t siteFlops)
  {
    if constexpr (isArrayOperator<Operator>) siteFlops *= A.size();
    flops.addSiteFlops(siteFlops, s);
  }

  const Operator& A;
  const OrderedSubset& s;
  const Field& chi;
  double chi_norm2;
  FlopCounter flops;
  StopWatch watch;
};
} // namespace

void MInvCG(const LinearOperator<LatticeFermion>& A, const LatticeFermion& chi, multi1d<LatticeFermion>& psi,
            const multi1d<Real>& shifts, const multi1d<Real>& RsdCG, int MaxCG, int& n_count)
{
  if (RsdCG.size() != shifts.size()) abortRun("MInvCG: number of shifts and residuals must match");
  if (shifts.size() == 0) abortRun("MInvCG: You must supply at least 1 mass: mass.size() = 0");
  const LatticeFermion source = chi; // which may be an entry of psi
  // Entries beyond the number of shifts are left as they are.
  if (psi.size() < shifts.size()) psi.resize(shifts.size());

  MultiShiftCG cg(A, source);
  n_count = cg.solve(psi, shifts, RsdCG, MaxCG);
  WrenIO::cout << "MInvCG: " << n_count << " iterations" << std::endl;
  cg.report("minvcg");
  // A vanishing source gives 0 iterations, which is no failure even if MaxCG is 0.
  if (n_count >= MaxCG && !cg.sourceVanishes()) Wren_error_exit("too many CG iterationns: %d\n", n_count);
}

void MInvCG(const LinearOperatorArray<LatticeFermion>& A, const multi1d<LatticeFermion>& chi,
            multi1d<multi1d<LatticeFermion>>& psi, const multi1d<Real>& shifts, const multi1d<Real>& RsdCG, int MaxCG,
            int& n_count)
{
  if (RsdCG.size() != shifts.size()) abortRun("MinvCG: number of shifts and residuals must match");
  if (shifts.size() == 0) abortRun("MinvCG: You must supply at least 1 shift. shift.size() = 0");
  if (chi.size() != A.size())
    Wren_error_exit("MinvCG: a source of %d slices for an operator of %d", chi.size(), A.size());
  const multi1d<LatticeFermion> source = chi; // which may be an entry of psi
  psi.resize(shifts.size());
  for (auto& solution : psi) solution.resize(A.size());

  WrenIO::cout << "MinvCG starting" << std::endl;
  MultiShiftCG cg(A, source);
  n_count = cg.solve(psi, shifts, RsdCG, MaxCG);
  // Leaves before the solution check, which would divide by the norm of chi.
  if (cg.sourceVanishes()) {
    WrenIO::cout << "MinvCG: Finished. Iters taken = 0" << std::endl;
    cg.report("MinvCGArray");
    return;
  }
  WrenIO::cout << "MinvCGArray finished: " << n_count << " iterations " << std::endl;
  cg.report("MinvCGArray");

  WrenIO::cout << "MinvCG Explicit solution check: " << std::endl;
  for (int i = 0; i < shifts.size(); ++i) {
    const double r = cg.relativeResidual(psi[i], shifts[i]);
    WrenIO::cout << "MInvCG (conv): s = " << i << " shift = " << shifts[i] << " r = " << r << std::endl;
  }
  // Ends the run only after the loop above, so that the residuals of a failed solve are printed
  // too.
  if (n_count >= MaxCG) {
    WrenIO::cout << "too many CG iterationns: " << n_count << std::endl;
    Wren_abort(1);
  }
}
} // namespace Kestrel
