// Site constants on the console, and read from text.
#pragma once

#include "wren_stdio.h"
#include "wren_types.h"

namespace Wren {
template <class T> StandardOutputStream& operator<<(StandardOutputStream& out, const OScalar<RealSite<T>>& x)
{
  return out << x.elem().elem().elem().elem();
}

inline StandardOutputStream& operator<<(StandardOutputStream& out, const Complex& z)
{
  const auto& c = z.elem().elem().elem();
  return out << "( " << c.real() << " , " << c.imag() << " )";
}

// Prints the four parts of a random seed, the least significant first.
inline StandardOutputStream& operator<<(StandardOutputStream& out, const Seed& seed)
{
  const auto& limbs = seed.elem().elem();
  for (int i = 0; i < 4; ++i) out << limbs.elem(i).elem() << (i < 3 ? " " : "\n");
  return out;
}

// Computes an expression of site-independent constants and prints its value.
template <class Tree, class T>
StandardOutputStream& operator<<(StandardOutputStream& out, const WrenExpr<Tree, OScalar<T>>& formula)
{
  return out << OScalar<T>(formula);
}

// Reads a real, integer or Boolean constant from a stream of this node, without communication.
template <class T> std::istream& operator>>(std::istream& in, OScalar<RealSite<T>>& x)
{
  return in >> x.elem().elem().elem().elem();
}
} // namespace Wren
