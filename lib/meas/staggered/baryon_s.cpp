/*
 * Computes staggered nucleon correlators. The public functions choose a weight and a set of sink
 * sites; nucleon then contracts the colours at each local site with mixedDeterminant, adds the
 * result to the slice at its distance from the source, and sums over the nodes. That last sum is
 * collective, so all nodes must call these functions together.
 */
#include "meas/staggered/baryon_s.h"

#include "meas/staggered/every_node.h"
#include "meas/staggered/stag_propShift_s.h"

namespace Kestrel {
namespace {
using Quark = LatticeStaggeredPropagator;
using Colors = PColorMatrix<RComplex<double>, Nc>;

// eps_abc eps_def A_ad B_be C_cf, which is 6 det A for three equal matrices.
RComplex<double> mixedDeterminant(const Colors& A, const Colors& B, const Colors& C)
{
  RComplex<double> sum(0.0, 0.0);
  for (int a = 0; a < Nc; ++a)
    for (int d = 0; d < Nc; ++d) {
      // Cyclic steps make (a, b, c) and (d, e, f) even permutations of the three colours, so their
      // epsilons are 1.
      const int b = (a + 1) % Nc, c = (a + 2) % Nc, e = (d + 1) % Nc, f = (d + 2) % Nc;
      // The four products are both orders of b, c with both orders of e, f; each single swap
      // brings a minus sign.
      sum = sum + A.elem(a, d) * (B.elem(b, e) * C.elem(c, f) - B.elem(b, f) * C.elem(c, e) -
                                  B.elem(c, e) * C.elem(b, f) + B.elem(c, f) * C.elem(b, e));
    }
  return sum;
}

enum class Sinks { everywhere, evenInSpace };

multi1d<Complex> nucleon(double weight, const Quark& q1, const Quark& q2, const Quark& q3, Sinks sinks,
                         const multi1d<int>& t_source, int j_decay, int bc_spec)
{
  // j_decay is compared with the size of t_source before it is used as an index.
  if (j_decay < 0 || j_decay >= Nd || j_decay >= t_source.size() || t_source[j_decay] < 0 ||
      t_source[j_decay] >= Layout::lattSize()[j_decay])
    abortRun("baryon_s: t_source names no slice of the direction j_decay = " + std::to_string(j_decay));
  const int length = Layout::lattSize()[j_decay], t0 = t_source[j_decay];

  multi1d<Complex> corr(length);
  corr = zero;
  Layout::forEachSite([&](int i, const Coords& x) {
    // The mask drops the bit of j_decay: for j_decay = 3 the site (0, 2, 4, 5) counts although its
    // time is odd, while (1, 0, 0, 4) is skipped.
    if (sinks == Sinks::evenInSpace && cornerOf(x) & ~(1 << j_decay)) return;
    const Complex value(
        scalar(scalar(mixedDeterminant(q1.elem(i).elem(0, 0), q2.elem(i).elem(0, 0), q3.elem(i).elem(0, 0)))));
    const int t = x[j_decay];
    // Adding length keeps the remainder from being negative: with length 8, t0 = 6 and t = 1 the
    // index is 3, and a negative bc_spec flips the sign as t < t0.
    corr[(t - t0 + length) % length] += (bc_spec < 0 && t < t0 ? -weight : weight) * value;
  });
  Wren::Internal::globalSum(&corr[0].elem(), length);
  return corr;
}
} // namespace

void baryon_s(const Quark& q1, const Quark& q2, const Quark& q3, multi1d<Complex>& barprop,
              const multi1d<int>& t_source, int j_decay, int bc_spec)
{
  StopWatch watch;
  watch.start();
  // For three equal quarks this gives 36 det q at a site, 36 times what baryon_local_s sums.
  barprop = nucleon(6, q1, q2, q3, Sinks::evenInSpace, t_source, j_decay, bc_spec);
  watch.stop();
  printOnEveryNode("Number of Wick contractions 36");
  WrenIO::cout << "Baryon_s took " << watch.getTimeInSeconds() << " secs" << std::endl;
}

void baryon_s(const Quark& q, multi1d<Complex>& barprop, const multi1d<int>& t_source, int j_decay, int bc_spec)
{
  // The factor cancels the 6 that mixedDeterminant gives for equal matrices. It needs 6.0, as 1 /
  // 6 in integers is 0.
  barprop = nucleon(1 / 6.0, q, q, q, Sinks::everywhere, t_source, j_decay, bc_spec);
}

void baryon_local_s(const Quark& q, multi1d<Complex>& barprop, const multi1d<int>& t_source, int j_decay, int bc_spec)
{
  barprop = nucleon(1 / 6.0, q, q, q, Sinks::evenInSpace, t_source, j_decay, bc_spec);
}

void lower_contract(LatticeComplex& result, const LatticeColorMatrix& A, const LatticeColorMatrix& B,
                    const LatticeColorMatrix& C, int i, int j, int k, int l, int m, int n, int s1, int s2)
{
  if (const int s = s1 * s2; s == 1 || s == -1)
    result += double(s) * (peekColor(C, i, j) * (peekColor(A, k, l) * peekColor(B, m, n)));
}
} // namespace Kestrel
