// Two-point functions of baryons at every site: any number of them in one pass over the quark propagators.
#pragma once

#include "kestrel.h"

#include <vector>

namespace Kestrel {
// One way to join three quarks to a baryon with the spin matrices Cg and T. D = quarkContract13(x Cg, Cg y) is the
// diquark of x and y; the third quark q gives
//   DIRECT:   trace(T traceColor(q traceSpin(D)))
//   EXCHANGE: trace(T traceColor(q D))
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

// The two-point function of each baryon at every site, before any sum.
multi1d<LatticeComplex> baryon2pt(const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2,
                                  const std::vector<Baryon>& baryons);

// Contractions for baryons of two quark kinds. A baryon holds one q1 and two q2; only the Xi holds two q1 and one q2.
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
