// The conjugate gradient on the normal equations for fields in lanes. InvCG2 takes this road where the operator can.
#pragma once

#include "invcg2.h"
#include "lane_operator.h"

namespace Kestrel {
// How one run went for one system. Residuals are squared norms.
struct CGRun
{
  int iterations = 0;
  double rhs_norm2 = 0;
  double rsd_sq = 0;  // the target
  double cp = 0;      // the residual of the recursion
  double actual = 0;  // the true one, if isChecked()
  double seconds = 0; // columns share their time by their iterations

  bool converged() const { return cp <= rsd_sq; }
  bool isChecked() const { return converged() && iterations > 0; }
};

// A system of its own in each lane, or one system over all.
enum class LanesHold { columns, slices };

// Holds four fields in lanes. Beside the two steps of M, an iteration reads and writes r, psi and p once each and
// reads r once more.
template <class T> class LaneCG
{
public:
  // M and chi have to outlive the solver. RightHandSide::MdagChi takes a LaneOperator, whose second step is M^dag.
  LaneCG(const LaneNormalOperator<T>& M, const OrderedSubset& s, LanesHold lanesHold, RightHandSide rhs,
         std::span<const T> chi, std::span<const T> guess);

  // Goes on from the solution so far. A system that has reached its target no longer changes.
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
  BySystem rhs_norm2, r_norm2; // empty while r is not the true residual
  double residualSeconds = 0;  // counted for the run that starts from it
};
} // namespace Kestrel
