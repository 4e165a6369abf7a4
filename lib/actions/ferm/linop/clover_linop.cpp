/*
 * Applies the clover fermion matrix, whole or even-odd preconditioned, and gives its derivatives
 * by the links. The lane versions hand the clover blocks to the hopping pass, so that one sweep
 * makes both terms. The preconditioned operator keeps two clover terms, one as created and one
 * inverted on the even sites, and may take its clover and hopping links from different states.
 * create() has to run before the rest.
 */
#include "clover_linop.h"

namespace Kestrel {
namespace {
// Beside the hopping term's 1152 bytes of links, 576 bytes a site for all lanes.
auto times(const CloverBlocks& A)
{
  // Captures A by reference, so the blocks must outlive the returned function.
  return [&A](int site, const LaneSpinor& x, const LaneSpinor& y)
             WREN_INLINE_LAMBDA { return A[site].timesPlus(x, y); };
}
} // namespace

void UnprecCloverLinOp::create(Handle<FermState<LatticeFermion>> state, const CloverFermActParams& param)
{
  clov.create(state, param);
  createHopping(state, param.anisoParam);
}

void UnprecCloverLinOp::operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const
{
  clov(chi, psi, isign);
  // Comes after the clover term because it adds to chi, one checkerboard at a time.
  for (int cb = 0; cb < 2; ++cb) addHopping(chi, -0.5, psi, isign, cb);
}

void UnprecCloverLinOp::applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi, PlusMinus isign) const
{
  // The blocks are passed a second time at the end as a field to prefetch.
  for (int cb = 0; cb < 2; ++cb) putSum(chi, times(clov.blocks()), psi, -0.5, psi, isign, cb, clov.blocks());
}

void UnprecCloverLinOp::deriv(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi,
                              PlusMinus isign) const
{
  // The clover derivative starts by zeroing ds_u, so the hopping part gets a field of its own and
  // is added last.
  GaugeField hopping;
  clov.deriv(ds_u, chi, psi, isign);
  derivHopping(hopping, chi, psi, isign);
  ds_u += hopping;
}

void EvenOddPrecCloverLinOp::create(Handle<FermState<LatticeFermion>> cloverLinks,
                                    Handle<FermState<LatticeFermion>> hoppingLinks, const CloverFermActParams& param)
{
  clov.create(cloverLinks, param);
  // Only the copy is inverted, and only on checkerboard 0. Its blocks then hold A_ee^-1 on even
  // sites and still A_oo on odd ones, so a single array serves both steps of applyToLanes().
  invclov = clov;
  invclov.choles(0);
  createHopping(hoppingLinks, param.anisoParam);
}

void EvenOddPrecCloverLinOp::applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi,
                                          PlusMinus isign) const
{
  const CloverBlocks& blocks = invclov.blocks();
  // X = A_ee^-1 D_eo psi, and the next line forms A_oo psi - D_oe X / 4. The factor -0.25 gathers
  // the 1/2 of each of the two hops. For the adjoint isign reaches both hops, while the Hermitian
  // blocks stay as they are.
  const LaneFermion X = evenLanes(times(blocks), psi, isign, blocks);
  putSum(chi, times(blocks), psi, -0.25, X, isign, 1, blocks);
}

void EvenOddPrecCloverLinOp::derivEvenEvenLinOp(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi,
                                                PlusMinus isign) const
{
  clov.deriv(ds_u, chi, psi, isign, 0);
  fromCloverLinks(ds_u);
}
void EvenOddPrecCloverLinOp::derivOddOddLinOp(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi,
                                              PlusMinus isign) const
{
  clov.deriv(ds_u, chi, psi, isign, 1);
  fromCloverLinks(ds_u);
}
void EvenOddPrecCloverLinOp::derivEvenOddLinOp(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi,
                                               PlusMinus isign) const
{
  // The last argument is the checkerboard of chi: 0 here, where the hop ends on even sites, and 1
  // for the odd-even part.
  derivHopping(ds_u, chi, psi, isign, 0);
  fromHoppingLinks(ds_u);
}
void EvenOddPrecCloverLinOp::derivOddEvenLinOp(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi,
                                               PlusMinus isign) const
{
  derivHopping(ds_u, chi, psi, isign, 1);
  fromHoppingLinks(ds_u);
}
void EvenOddPrecCloverLinOp::derivLogDetEvenEvenLinOp(GaugeField& ds_u, PlusMinus isign) const
{
  // The derivative of ln det A is Tr(A^-1 dA), so this needs the inverted blocks, which invclov
  // has on checkerboard 0 alone.
  invclov.derivTrLn(ds_u, isign, 0);
  fromCloverLinks(ds_u);
}
} // namespace Kestrel
