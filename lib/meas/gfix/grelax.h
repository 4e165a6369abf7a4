// Relaxation towards the gauge in which the links of some directions have the largest real trace.
#pragma once

#include "meas/glue/mesplq.h"
#include "util/gauge/site_groups.h"

#include <initializer_list>
#include <vector>

namespace Kestrel {
// The sums of Re tr g(x) u_mu(x) g(x + mu)^dag over the lattice, which gauge fixing makes large: t for mu = tDir(), s
// for the other directions but j_decay.
struct LinkTraces
{
  double t = 0, s = 0;
};

// Improves a gauge transformation g of the links u step by step, so that the real traces of the transformed links grow
// in all directions but j_decay (in all, if that is no direction). With OrDo every rotation's angle is multiplied by
// OrPara. Collective.
class GaugeRelaxation
{
public:
  GaugeRelaxation(const LatticeColorMatrix& g, const GaugeField& u, int j_decay, bool OrDo, const Real& OrPara);

  // Multiplies g on checkerboard cb by the element of one SU(2) subgroup that makes the traces of the links largest.
  void step(int su2_index, int cb);

  // Updates g with every SU(2) subgroup on the even sites, then on the odd ones, and brings it back into SU(3). Returns
  // the traces of the transformed links.
  LinkTraces sweep();

  LinkTraces traces();
  LatticeColorMatrix transformation() const;

private:
  LinkTraces relax(const LaneMatrix* around, int cb, std::initializer_list<ColorPair> subgroups, bool reunitarise);

  std::vector<int> directions; // tDir() first
  bool OrDo;
  double OrPara;
  SiteGroups groups;
  PoolArray<LaneMatrix> g;     // by group of sites
  PoolArray<LaneMatrix> links; // from each group of sites to its neighbours: [group][hop]
};

// Improves g by one step of gauge relaxation, with one SU(2) subgroup on checkerboard cb.
void grelax(LatticeColorMatrix& g, const GaugeField& u, int j_decay, int su2_index, int cb, bool OrDo,
            const Real& OrPara);
} // namespace Kestrel
