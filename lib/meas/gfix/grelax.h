// Relaxation towards the gauge in which the links of some directions have the largest real trace.
#pragma once

#include "meas/glue/mesplq.h"
#include "util/gauge/site_groups.h"

#include <initializer_list>
#include <vector>

namespace Kestrel {
// Sums over the lattice of Re tr g(x) u_mu(x) g(x + mu)^dag for the fixed directions: tDir(), and the others.
struct LinkTraces
{
  double t = 0, s = 0;
};

// Improves a transformation g of the links u, for all directions but j_decay, which need not be one. With OrDo every
// rotation's angle is multiplied by OrPara. Collective.
class GaugeRelaxation
{
public:
  GaugeRelaxation(const LatticeColorMatrix& g, const GaugeField& u, int j_decay, bool OrDo, const Real& OrPara);

  // On checkerboard cb, g = (the best element of one SU(2) subgroup) g.
  void step(int su2_index, int cb);

  // The steps of all subgroups on the even sites, then on the odd ones, and g back into SU(3).
  LinkTraces sweep();

  LinkTraces traces();
  LatticeColorMatrix transformation() const;

private:
  LinkTraces relax(const LaneMatrix* around, int cb, std::initializer_list<ColorPair> subgroups, bool reunitarise);

  std::vector<int> directions; // tDir() first
  bool OrDo;
  double OrPara;
  SiteGroups groups;
  PoolArray<LaneMatrix> g;     // by group
  PoolArray<LaneMatrix> links; // that leave the sites, by group and hop
};

// One step.
void grelax(LatticeColorMatrix& g, const GaugeField& u, int j_decay, int su2_index, int cb, bool OrDo,
            const Real& OrPara);
} // namespace Kestrel
