/*
 * Builds the clover blocks of the sites from the links, applies them to fermion fields, and
 * inverts them in place. create() goes from the links through the field strength to makeClov,
 * which fills triang, the store that the other methods share. After chlclovms on a checkerboard
 * triang holds A^-1 there, so apply and triacntr then work with the inverse, and cholesDet sums
 * the logarithms saved on the way.
 */
#include "clover_term.h"

#include "util/gauge/mesfield.h"
#include "wilson_dslash.h"

#include <bit>

namespace Kestrel {
namespace {
struct Plane
{
  int mu, nu;
};
constexpr Plane planes[] = {{0, 1}, {0, 2}, {0, 3}, {1, 2}, {1, 3}, {2, 3}}; // in the order of mesField
} // namespace

void WrenCloverTerm::create(Handle<FermState<LatticeFermion>> state, const CloverFermActParams& given)
{
  this->state = state;
  fbc = state->getFermBC();
  if (!fbc) abortRun("WrenCloverTerm: error: fbc is null");

  param = given;
  const AnisoParam_t& aniso = param.anisoParam;
  // A coefficient of 1.2 becomes 0.6 on an isotropic lattice and 0.2 with xi_0 = 3. getCloverCoeff
  // returns the scaled values, so this has to come before makeClov.
  param.clovCoeffR *= 0.5 / (aniso.anisoP ? toDouble(aniso.xi_0) : 1);
  param.clovCoeffT *= 0.5;

  multi1d<LatticeColorMatrix> f;
  mesField(f, getU());
  makeClov(f, 1 + 3 * anisoFactor(aniso) + param.Mass);
  factorized[0] = factorized[1] = false;
}

Real WrenCloverTerm::getCloverCoeff(int mu, int nu) const
{
  const AnisoParam_t& aniso = param.anisoParam;
  // With t_dir = 3 the planes (0, 3), (1, 3) and (2, 3) get clovCoeffT; an isotropic lattice uses
  // clovCoeffR for them too.
  return aniso.anisoP && (mu == aniso.t_dir || nu == aniso.t_dir) ? param.clovCoeffT : param.clovCoeffR;
}

void WrenCloverTerm::makeClov(const multi1d<LatticeColorMatrix>& f, const Real& diag_mass)
{
  double coefficient[std::size(planes)];
  for (int k = 0; k < f.size(); ++k) coefficient[k] = toDouble(getCloverCoeff(planes[k].mu, planes[k].nu));

  triang = CloverBlocks(Layout::sitesOnNode());
  forEachSite(all, [&](int site) {
    PrimitiveClovTriang A{};
    for (auto& block : A.diag) std::ranges::fill(block, toDouble(diag_mass));
    unrolled<std::size(planes)>([&](auto k) {
      constexpr GammaMatrix sigma = gammaOfDirection[planes[k].mu] * gammaOfDirection[planes[k].nu];
      const auto& F = f[k].elem(site).elem();
      unrolled<Ns>([&](int s) WREN_INLINE_LAMBDA {
        for (int i = 0; i < Nc; ++i)
          for (int j = 0; j < Nc; ++j) {
            // A product of two different gammas does not mix spins 0, 1 with spins 2, 3, so row
            // and column share block b. For Nc = 3, s = 3 and i = 1 give b = 1 and r = 4.
            const int b = s / 2, r = s % 2 * Nc + i, c = sigma.column[s] % 2 * Nc + j;
            const RComplex<double> term = coefficient[k] * timesPowerOfI(sigma.power[s], F.elem(i, j));
            // A is Hermitian: its diagonal is real, and the entries with c > r are conjugates of
            // stored ones, so they are skipped.
            if (c == r) A.diag[b][r] -= term.real();
            if (c < r) A.offd[b][A.below(r, c)] = A.offd[b][A.below(r, c)] - term;
          }
      });
    });
    triang[site] = A;
  });
}

// 960 bytes a site.
void WrenCloverTerm::apply(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus, int cb) const
{
  // The whole site is read into x before the first store, which is what lets chi be psi.
  forEachSite(rb[cb], [&](int site) {
    const auto* const from = &psi.elem(site).elem(0).elem(0);
    auto* const to = &chi.elem(site).elem(0).elem(0);
    ComplexPack<1> x[Ns * Nc];
    unrolled<Ns * Nc>([&](int k) WREN_INLINE_LAMBDA { x[k] = ComplexPack<1>::load(from + k); });
    const PrimitiveClovTriang& A = triang[site];
    unrolled<Ns * Nc>([&](int k) WREN_INLINE_LAMBDA { A.rowTimesPlus(k, x, ComplexPack<1>{}).store(to + k); });
  });
  fbc->modifyF(chi, rb[cb]);
}

void WrenCloverTerm::chlclovms(LatticeReal& logdet, int cb)
{
  logdet = zero;
  // invert() replaces the block, so a second call on the same checkerboard would start from A^-1,
  // not A.
  forEachSite(rb[cb], [&](int site) { *numbersOf(logdet.elem(site)) = triang[site].invert(site); });
  factorized[cb] = true;
}

double WrenCloverTerm::cholesDet(int cb) const
{
  if (!factorized[cb]) {
    WrenIO::cout << "Error: YOu have not done the Cholesky.on this operator on this subset" << std::endl;
    WrenIO::cout << "You sure you shouldn't be asking invclov?" << std::endl;
    Wren_abort(1);
  }
  return toDouble(sum(siteLogDet, rb[cb]));
}

void WrenCloverTerm::triacntr(LatticeColorMatrix& B, int mat, int cb) const
{
  B = zero;
  if (mat < 0 || mat > 15) abortRun("triacntr: Gamma out of range: mat = " + std::to_string(mat));
  // The bits of mat pick the gammas of the product: 5 = 0101 has two and passes, while 15 has four
  // and leaves B zero.
  if (mat != 0 && std::popcount(unsigned(mat)) != 2) {
    WrenIO::cout << "BAD DEFAULT CASE HIT" << std::endl;
    return;
  }
  const GammaMatrix& gamma = gammaMatrices[mat];
  forEachSite(rb[cb], [&](int site) {
    for (int i = 0; i < Nc; ++i)
      for (int j = 0; j < Nc; ++j) {
        RComplex<double>& trace = mat == 0 ? B.elem(site).elem().elem(j, i) : B.elem(site).elem().elem(i, j);
        for (int s = 0; s < Ns; ++s)
          trace = trace + timesPowerOfI(gamma.power[s],
                                        triang[site].element(s / 2, gamma.column[s] % 2 * Nc + i, s % 2 * Nc + j));
      }
  });
}
} // namespace Kestrel
