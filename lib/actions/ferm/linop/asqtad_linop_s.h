// The asqtad operators. They apply no sign and no boundary factor: those are in the links of the state.
#pragma once

#include "asqtad_state_s.h"
#include "stag_linearop.h"

namespace Kestrel {
// The asqtad hopping term D, which is anti-Hermitian and has no factor 1/2.
class WrenStaggeredDslash : public DslashLinearOperator<LatticeStaggeredFermion>
{
public:
  void create(Handle<AsqtadConnectStateBase> state) { this->state = state; }

  void apply(Field& chi, const Field& psi, PlusMinus isign, int cb) const override;
  const OrderedSubset& subset() const override { return all; }
  const FermBC<Field>& getFermBC() const override { return *state->getFermBC(); } // which the state holds

  const AsqtadHop& kernel() const { return state->hop(); }

private:
  Handle<AsqtadConnectStateBase> state;
};

// The asqtad fermion matrix M = 2 m + D, with the hopping term D.
class AsqtadLinOp : public EvenOddLinearOperator<LatticeStaggeredFermion>
{
public:
  AsqtadLinOp(Handle<AsqtadConnectStateBase> state, const Real& Mass) : Mass(Mass) { D.create(state); }

  void evenEvenLinOp(Field& chi, const Field& psi, PlusMinus) const override { chi[rb[0]] = 2 * Mass * psi; }
  void oddOddLinOp(Field& chi, const Field& psi, PlusMinus) const override { chi[rb[1]] = 2 * Mass * psi; }
  void evenOddLinOp(Field& chi, const Field& psi, PlusMinus isign) const override { D.apply(chi, psi, isign, 0); }
  void oddEvenLinOp(Field& chi, const Field& psi, PlusMinus isign) const override { D.apply(chi, psi, isign, 1); }

  std::uint64_t nFlops() const override { return 1146ull * (Layout::sitesOnNode() / 2); }
  const FermBC<Field>& getFermBC() const override { return D.getFermBC(); }

private:
  Real Mass;
  WrenStaggeredDslash D;
};

// M^dag M for asqtad quarks on the even sites: 4 m^2 - D_eo D_oe, with the hopping term D.
class AsqtadMdagM : public StaggeredMdagM
{
public:
  using StaggeredMdagM::operator();
  AsqtadMdagM(Handle<AsqtadConnectStateBase> state, const Real& Mass) { create(state, Mass); }
  void create(Handle<AsqtadConnectStateBase> state, const Real& Mass);

  void operator()(Field& chi, const Field& psi, PlusMinus) const override;
  const FermBC<Field>& getFermBC() const override { return M.D.getFermBC(); }
  const LaneNormalOperator<Field>& evenColumns() const override { return M; }

private:
  // Applies M^dag M on the even sites to several columns of a propagator at once.
  struct EvenColumns final : LaneNormalOperator<Field>
  {
    using Columns = LaneField<Field>;
    // Computes M^dag M psi for secondStep() to copy. Returns |M psi|^2 by column.
    std::vector<double> firstStep(Columns& MdagMpsi, const Columns& psi) const override;
    std::vector<double> firstStep(Columns& MdagMp, const LaneDirection<Field>& direction) const override;
    void secondStep(LaneResult<Field>& chi, const Columns& MdagMpsi) const override; // firstStep has done it all
    std::vector<double> apply(Columns& chi, const Columns& psi, const auto& prepare) const;

    double twoMass;
    WrenStaggeredDslash D;
  } M;
};
} // namespace Kestrel
