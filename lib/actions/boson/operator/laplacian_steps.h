// Powers of a + b Lap, for the gauge-covariant Laplacian
//   (Lap chi)(x) = sum_mu U_mu(x) chi(x + mu) + U_mu(x - mu)^+ chi(x - mu) - 2 chi(x).
#pragma once

#include "kestrel.h"

namespace Kestrel {
// A view of a quark field or propagator as columns: separate fields of colour vectors, on which the links act.
struct ColorColumns
{
  RComplex<double>* numbers;
  int count;  // columns a site
  int stride; // from one colour to the next: 3 in a colour matrix, else 1

  RComplex<double>& operator()(int site, int column, int color) const
  {
    return numbers[(long(site) * count + column - column % stride) * Nc + color * stride + column % stride];
  }
};

// Replaces chi by (a + b Lap)^steps chi, with the Laplacian of all directions but j_decay. Collective.
void laplacianSteps(const GaugeField& u, const ColorColumns& chi, double a, double b, int steps, int j_decay);

template <class T>
void laplacianSteps(const GaugeField& u, OLattice<T>& chi, double a, double b, int steps, int j_decay)
{
  constexpr bool matrices = std::is_same_v<T, PropagatorOf<double>> || std::is_same_v<T, StaggeredPropagatorOf<double>>;
  const ColorColumns columns{reinterpret_cast<RComplex<double>*>(&chi.elem(0)), numbers<T> / (2 * Nc),
                             matrices ? Nc : 1};
  laplacianSteps(u, columns, a, b, steps, j_decay);
}
} // namespace Kestrel
