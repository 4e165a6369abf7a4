// A shifted field or formula without a field of its own: its values are taken where they lie, and only those beyond the
// node's faces travel.
#pragma once

#include "kestrel.h"

#include <memory>

namespace Kestrel {
// at(i) is the formula's value at the neighbour of site i. What the formula refers to must outlive this and stay as it
// is. Every construction is an exchange with the neighbour nodes, so it is collective; several may be under way.
template <class Tree> class Neighbors
{
  using Value = std::remove_cvref_t<decltype(std::declval<const Tree&>().at(0))>;

public:
  template <Operand F> Neighbors(const F& f, int isign, int mu) : Neighbors(isign, mu, OperandTraits<F>::leaf(f)) {}

  // Neighbours of neighbours.
  Neighbors(int isign, int mu, const Tree& tree)
      : tree(tree), sources(shift.map(isign, mu).sources().data()), V(Layout::sitesOnNode())
  {
    const Map& map = shift.map(isign, mu);
    if (!map.offNode()) return;
    face = map.face(sizeof(Value));
    received = static_cast<const Value*>(face->receive());
    Value* slot = static_cast<Value*>(face->send());
    for (const int i : map.sendList()) *slot++ = tree.at(i);
    face->start();
  }

  // Before the first use of at().
  void wait() const
  {
    if (face) face->wait();
  }

  WREN_INLINE decltype(auto) at(int i) const
  {
    using Result = decltype(tree.at(0));
    const int s = sources[i];
    return s < V ? tree.at(s) : static_cast<Result>(received[s - V]);
  }

private:
  Tree tree;
  const int* sources;
  int V;
  std::shared_ptr<MapFace> face;
  const Value* received = nullptr;
};
template <Operand F>
Neighbors(const F&, int, int)
    -> Neighbors<std::remove_cvref_t<decltype(OperandTraits<F>::leaf(std::declval<const F&>()))>>;
template <class Tree> Neighbors(int, int, const Tree&) -> Neighbors<Tree>;

// shift(f, isign, mu) as a part of a formula. The formula must not be assigned to a field that f reads.
template <Operand F> auto neighbor(const F& f, int isign, int mu)
{
  const Neighbors neighbors(f, isign, mu);
  neighbors.wait();
  return formula<true>(neighbors);
}
} // namespace Kestrel
