// The staggered nucleon. barprop becomes its sums over the slices of j_decay, counted from t_source[j_decay]; with a
// negative bc_spec those that lie before the source change their sign.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// The nucleon of three staggered quarks: sums 6 eps_abc eps_def q1_ad q2_be q3_cf over the sites of each slice whose
// spatial coordinates are all even.
void baryon_s(const LatticeStaggeredPropagator& q1, const LatticeStaggeredPropagator& q2,
              const LatticeStaggeredPropagator& q3, multi1d<Complex>& barprop, const multi1d<int>& t_source,
              int j_decay, int bc_spec);

// The nucleon of one staggered propagator q: sums det q over all sites of each slice.
void baryon_s(const LatticeStaggeredPropagator& q, multi1d<Complex>& barprop, const multi1d<int>& t_source, int j_decay,
              int bc_spec);
// The nucleon of one staggered propagator q: sums det q over the sites of each slice whose spatial coordinates are all
// even.
void baryon_local_s(const LatticeStaggeredPropagator& q, multi1d<Complex>& barprop, const multi1d<int>& t_source,
                    int j_decay, int bc_spec);

// Adds one term of a colour contraction to result: s1 s2 C_ij A_kl B_mn, with the signs s1 and s2. Adds nothing if
// their product is neither 1 nor -1.
void lower_contract(LatticeComplex& result, const LatticeColorMatrix& A, const LatticeColorMatrix& B,
                    const LatticeColorMatrix& C, int i, int j, int k, int l, int m, int n, int s1, int s2);
} // namespace Kestrel
