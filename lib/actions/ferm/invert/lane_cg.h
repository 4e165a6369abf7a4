// The conjugate gradient on the normal equations for several fields side by side in the lanes of vector registers.
// InvCG2 takes this road where the operator can.
#pragma once

#include "invcg2.h"
#include "lane_operator.h"

namespace Kestrel {
// What one run of the conjugate gradient did for one linear system. Residuals are squared norms.
struct CGRun
{
  int iterations = 0;
  double rhs_norm2 = 0;
  double rsd_sq = 0;  // the target
  double cp = 0;      // the residual of the recursion
  double actual = 0;  // the true residual, if isChecked()
  double seconds = 0; // columns share their time by their iterations

  bool converged() const { return cp <= rsd_sq; }
  bool isChecked() const { return converged() && iterations > 0; }
};

// What the vector lanes hold: columns of a propagator, or slices of a single five-dimensional field.
enum class LanesHold { columns, slices };

// Solves M^dag M psi = chi by conjugate gradient for several columns or slices at once, side by side in vector
// registers. Each takes four fields of memory. Beside applying M^dag M, an iteration reads r twice and psi and p once,
// and writes each of the three once.
template <class T> class LaneCG
{
public:
  // Prepares to solve M^dag M psi = chi, or M^dag M psi = M^dag chi for RightHandSide::MdagChi, which needs a
  // LaneOperator M. M and chi have to outlive the object.
  LaneCG(const LaneNormalOperator<T>& M, const OrderedSubset& s, LanesHold lanesHold, RightHandSide rhs,
         std::span<const T> chi, std::span<const T> guess);

  // Iterates on from the solution so far, at most MaxCG times, until |r| <= RsdCG |right-hand side| in every system. A
  // system that has reached its target no longer changes.
  std::vector<CGRun> run(double RsdCG, int MaxCG);
  const LaneField<T>& solution() const { return psi; }

private:
  using BySystem = std::vector<double>;

  BySystem bySystem(const std::vector<double>& byLane) const;
  LaneReals byLane(const BySystem& factors) const;
  BySystem descend(const LaneReals& a);
  void formResidual();

  const LaneNormalOperator<T>& M;
  const LanesHold lanesHold;
  const RightHandSide rhs;
  const std::span<const T> chi;
  LaneField<T> psi, r, p, work;
  BySystem rhs_norm2, r_norm2; // by system; r_norm2 is empty while r is not the true residual
  double residualSeconds = 0;  // spent on the first residual of the next run
};
} // namespace Kestrel
