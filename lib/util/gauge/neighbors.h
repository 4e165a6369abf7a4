// Shifts a field or formula without making a new field: values are read where they lie, and only those of sites on
// other nodes are sent.
#pragma once

#include "kestrel.h"

#include <memory>

namespace Kestrel {
// A field or formula f shifted by one site: at(i) is its value at the neighbour of site i. The fields in f must outlive
// this object and stay as they are. The constructor starts an exchange with other nodes, so it is collective; several
// exchanges may run at the same time.
template <class Tree> class Neighbors
{
  using Value = ValueOf<Tree>;

public:
  template <Operand F>
  Neighbors(const F& f, int isign, int mu, Receivers sites = Receivers::all) // those that at() will be asked for
      : Neighbors(CreateLeaf<F>::make(f), isign, mu, sites)
  {
  }

  // Waits for the values from other nodes. To be called before the first use of at().
  const Neighbors& wait() const
  {
    if (face) face->wait();
    return *this;
  }

  WREN_INLINE decltype(auto) at(int i) const
  {
    using Result = decltype(valueAt(tree, 0));
    const int s = sources[i];
    return s < V ? valueAt(tree, s) : static_cast<Result>(received[s - V]);
  }

private:
  Neighbors(const Tree& tree, int isign, int mu, Receivers sites)
      : tree(tree), sources(shift.map(isign, mu).sources().data()), V(Layout::sitesOnNode())
  {
    const Map& map = shift.map(isign, mu);
    if (!map.offNode()) return;
    face = map.face(sizeof(Value));
    received = static_cast<const Value*>(face->receive());
    const auto [first, last] = map.sendSlots(sites);
    for (int k = first; k < last; ++k) static_cast<Value*>(face->send())[k] = valueAt(tree, map.sendList()[k]);
    face->start(sites);
  }

  Tree tree;
  const int* sources;
  int V;
  std::shared_ptr<MapFace> face;
  const Value* received = nullptr;
};
template <Operand F> Neighbors(const F&, int, int) -> Neighbors<typename CreateLeaf<F>::Leaf_t>;

// shift(f, isign, mu) for use in a formula, without storing the shifted field. The formula reads the fields of f only
// when it is evaluated, so it must not be assigned to one of them.
template <Operand F> auto neighbor(const F& f, int isign, int mu)
{
  return formula<true>(Neighbors(f, isign, mu).wait());
}

// Calls f(i) for every site i of this node, even and odd ones in turn, so that a site's neighbours are still in the
// cache.
template <class F> void forEachSiteNearTheLast(F f)
{
  const int half = Layout::sitesOnNode() / 2;
  for (int i = 0; i < half; ++i) f(i), f(i + half);
}
} // namespace Kestrel
