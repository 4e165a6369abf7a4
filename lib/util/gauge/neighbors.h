// A shifted field or formula without a field of its own: its values are taken where they lie, and only those beyond the
// node's faces travel.
#pragma once

#include "kestrel.h"

#include <memory>

namespace Kestrel {
// at(i) is the value at the neighbour of site i: of a field, a formula, or other neighbours. What it refers to must
// outlive this and stay as it is. Every construction is an exchange with the neighbour nodes, so it is collective;
// several may be under way.
template <class Tree> class Neighbors
{
  using Value = ValueOf<Tree>;

public:
  template <Operand F>
  Neighbors(const F& f, int isign, int mu, Receivers sites = Receivers::all) // for which at() may be asked
      : Neighbors(CreateLeaf<F>::make(f), isign, mu, sites)
  {
  }

  // Before the first use of at().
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

// shift(f, isign, mu) as a part of a formula. It may be kept as long as the fields of f live and stay as they are, so
// the formula must not be assigned to one of them.
template <Operand F> auto neighbor(const F& f, int isign, int mu)
{
  return formula<true>(Neighbors(f, isign, mu).wait());
}

// f(i) for every site of this node, even and odd ones by turns: so a site's neighbours are still in the cache.
template <class F> void forEachSiteNearTheLast(F f)
{
  const int half = Layout::sitesOnNode() / 2;
  for (int i = 0; i < half; ++i) f(i), f(i + half);
}
} // namespace Kestrel
