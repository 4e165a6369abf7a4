#include "meas/glue/mesfield.h"

#include "util/gauge/neighbors.h"

#include <vector>

namespace Kestrel {
namespace {
using Matrix = ColorMatrixOf<double>;
using Links = FieldLeaf<Matrix>;
using Near = Neighbors<Links>;
using Diagonal = Neighbors<Near>;

// The links of a plane around each site: u leads to the right, v leads up.
struct Plane
{
  Links u, v;
  Near uUp, uDown, uLeft, vRight, vLeft, vDown;
  Diagonal uLeftUp, uLeftDown, vRightDown, vLeftDown;

  Plane(const LatticeColorMatrix& U, const LatticeColorMatrix& V, int right, int up)
      : u{&U.elem(0)}, v{&V.elem(0)}, uUp(U, FORWARD, up), uDown(U, BACKWARD, up), uLeft(U, BACKWARD, right),
        vRight(V, FORWARD, right), vLeft(V, BACKWARD, right), vDown(V, BACKWARD, up),
        uLeftUp(uUp.wait(), BACKWARD, right), uLeftDown(uDown.wait(), BACKWARD, right),
        vRightDown(vDown.wait(), FORWARD, right), vLeftDown(vDown, BACKWARD, right)
  {
  }

  void wait() const
  {
    for (const Near* links : {&uLeft, &vRight, &vLeft}) links->wait();
    for (const Diagonal* links : {&uLeftUp, &uLeftDown, &vRightDown, &vLeftDown}) links->wait();
  }

  // Q - Q^+ in ten products. The staples that close u, the upper less the lower one, serve two plaquettes at once; so
  // do those that close uLeft.
  WREN_INLINE Matrix curl(int i) const
  {
    const Matrix right = multiplyAdj(multiplyAdj(vRight.at(i), uUp.at(i)), v.at(i)) -
                         adjMultiply(vRightDown.at(i), adjMultiply(uDown.at(i), vDown.at(i)));
    const Matrix left = multiplyAdj(multiplyAdj(v.at(i), uLeftUp.at(i)), vLeft.at(i)) -
                        adjMultiply(vDown.at(i), adjMultiply(uLeftDown.at(i), vLeftDown.at(i)));
    const Matrix q = u.at(i) * right + left * uLeft.at(i);
    return q - adj(q);
  }
};
} // namespace

void mesField(multi1d<LatticeColorMatrix>& f, const multi1d<LatticeColorMatrix>& u)
{
  std::vector<Plane> planes;
  for (int mu = 0; mu < Nd; ++mu)
    for (int nu = mu + 1; nu < Nd; ++nu) planes.emplace_back(u[mu], u[nu], mu, nu);
  for (const Plane& plane : planes) plane.wait();

  f.resize(Nd * (Nd - 1) / 2);
  const auto eighth = scalar(scalar(RScalar(0.125)));
  forEachSiteNearTheLast([&](int i) { // 1440 bytes a site
    for (int k = 0; k < f.size(); ++k) f[k].elem(i) = eighth * planes[k].curl(i);
  });
}
} // namespace Kestrel
