// Two-point functions of baryons at every site: any number of them in one pass over the quark propagators.
#pragma once

#include "kestrel.h"

#include <vector>

namespace Kestrel {
// One Wick contraction of a baryon's two-point function. The quarks x and y form the baryon's diquark, and q is its
// third quark. With EXCHANGE, q and y change places at the source. docs/spectroscopy.md has the formulas.
struct BaryonTerm
{
  enum Joining { DIRECT, EXCHANGE };
  enum Quark { q1, q2 };

  double weight;
  Joining joining;
  Quark q, x, y;
};
using BaryonKind = std::vector<BaryonTerm>; // the sum of its terms

struct Baryon
{
  const BaryonKind& kind;
  SpinMatrix T;  // projects the third quark
  SpinMatrix Cg; // joins the diquark
};

// Computes the two-point functions of several baryons at every site, before any sum over the lattice.
multi1d<LatticeComplex> baryon2pt(const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2,
                                  const std::vector<Baryon>& baryons);

// The contractions of baryons from two kinds of quark, q1 and q2: the Xi holds q1 twice, every other baryon q2 twice.
namespace Baryon2PtContractions {
extern const BaryonKind sigma, xi, lambdaNaive, lambda, sigmast;

LatticeComplex sigma2pt(const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2,
                        const SpinMatrix& T, const SpinMatrix& Cg);
LatticeComplex xi2pt(const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2, const SpinMatrix& T,
                     const SpinMatrix& Cg);
LatticeComplex lambdaNaive2pt(const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2,
                              const SpinMatrix& T, const SpinMatrix& Cg);
LatticeComplex lambda2pt(const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2,
                         const SpinMatrix& T, const SpinMatrix& Cg);
LatticeComplex sigmast2pt(const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2,
                          const SpinMatrix& T, const SpinMatrix& Cg);
} // namespace Baryon2PtContractions
} // namespace Kestrel
