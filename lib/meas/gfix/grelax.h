// Relaxation towards the gauge in which the links of some directions have the largest real trace.
#pragma once

#include "meas/glue/mesplq.h"
#include "util/gauge/su3_site.h"
#include "wren_lanefield.h"

#include <initializer_list>
#include <vector>

namespace Kestrel {
// Sums over the lattice of Re tr g(x) u_mu(x) g(x + mu)^dag for the fixed directions: tDir(), and the others.
struct LinkTraces
{
  double t = 0, s = 0;
};

// Fixes all directions but j_decay, which need not be one. With OrDo every rotation's angle is multiplied by OrPara.
class GaugeRelaxation
{
public:
  GaugeRelaxation(const GaugeField& u, int j_decay, bool OrDo, const Real& OrPara);

  // On checkerboard cb, g = (the best element of one SU(2) subgroup) g.
  void step(LatticeColorMatrix& g, int su2_index, int cb) const;

  // The steps of all subgroups on the even sites, then on the odd ones, and g back into SU(3).
  LinkTraces sweep(LatticeColorMatrix& g) const;

  LinkTraces traces(const LatticeColorMatrix& g) const;

private:
  LinkTraces relax(LatticeColorMatrix& g, const LatticeColorMatrix& around, int cb,
                   std::initializer_list<ColorPair> subgroups, bool reunitarise) const;

  const GaugeField& u;
  std::vector<int> directions;
  bool OrDo;
  double OrPara;
  PoolArray<ColorMatrixOf<Lanes>> links[2]; // that leave a checkerboard's sites, in the order in which they are read
};

// One step.
void grelax(LatticeColorMatrix& g, const GaugeField& u, int j_decay, int su2_index, int cb, bool OrDo,
            const Real& OrPara);
} // namespace Kestrel
