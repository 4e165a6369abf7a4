/*
 * Contracts noise fields with solutions into the meson tables of all Ns * Ns gamma matrices. Each
 * block of sites adds its colour products, with both spins left open, to one array; a global sum
 * then completes it, and only after that does the primary node combine four entries of it for each
 * gamma matrix. All nodes must make the call, since they take part in the sum even where the
 * result is empty.
 */
#include "meas/stochastic/meson_operator_w.h"

#include "meas/stochastic/site_block.h"

namespace Kestrel {
multi1d<MesonOperator_t::MesonOperatorInsertion_t> mesonInsertions(const std::vector<LatticeFermion>& eta,
                                                                   const std::vector<int>& t_source,
                                                                   const std::vector<LatticeFermion>& psi,
                                                                   const SftMom& phases)
{
  const int P = std::ssize(eta), Q = std::ssize(psi), M = phases.numMomenta(), T = phases.numSlices();
  RecordSizes{Ns * Ns, {{P, Q}, {M, T}}}.length(); // what cannot be written is refused before the work

  // With both spins open, [i][j][spin of eta][spin of psi][p], one sum serves all gamma matrices.
  std::vector<RComplex<double>> sums(std::size_t(P) * Q * Ns * Ns * M, RComplex(0.0, 0.0));
  // Start of the Ns * M sums that addProducts fills for one noise spin s. With Q = 2, Ns = 4 and M
  // = 7, the indices i = 1, j = 0, s = 2 give ((1 * 2 + 0) * 4 + 2) * 28 = 280.
  const auto open = [&](int i, int j, int s) { return sums.data() + ((i * Q + j) * Ns + s) * Ns * M; };
  SiteBlock::forEach(phases, [&](const SiteBlock& block) {
    const std::vector<SiteBlock::Quark> solutions = block.take(psi);
    for (int i = 0; i < P; ++i) {
      if (t_source[i] != block.slice()) continue;
      const SiteBlock::Quark noise = block.take(eta[i]);
      SiteBlock::Colors left(noise.size());
      // Noise that is zero on the whole block comes back empty and would add nothing.
      for (int s = 0; s < Ns && !noise.empty(); ++s) {
        for (std::size_t x = 0; x < noise.size(); ++x)
          for (int c = 0; c < Nc; ++c) left[x].elem(c) = conj(noise[x].elem(s).elem(c));
        for (int j = 0; j < Q; ++j) block.addProducts(open(i, j, s), 1, left, solutions[j]);
      }
    }
  });
  sumOverNodes(sums);
  if (!Layout::primaryNode()) return {};

  multi1d<MesonOperator_t::MesonOperatorInsertion_t> insertions(Ns * Ns);
  for (int g = 0; g < Ns * Ns; ++g) {
    const GammaMatrix& gamma = gammaMatrices[g];
    insertions[g].elems.resize(P, Q);
    for (int i = 0; i < P; ++i)
      for (int j = 0; j < Q; ++j) {
        multi2d<Complex>& table = insertions[g].elems[i][j].mom_proj;
        table.resize(M, T);
        // The loop below fills slice t_source[i] alone, so the others get their zeros here.
        for (Complex& z : table) z = zero;
        for (int p = 0; p < M; ++p) {
          const auto term = [&](int s) {
            // Row s of gamma has its one entry, a power of i, in column[s]: it joins spin s of eta
            // with spin column[s] of psi.
            return timesPowerOfI(gamma.power[s], open(i, j, s)[gamma.column[s] * M + p]);
          };
          table[p][t_source[i]].elem().elem().elem() = term(0) + term(1) + term(2) + term(3);
        }
      }
  }
  return insertions;
}
} // namespace Kestrel
