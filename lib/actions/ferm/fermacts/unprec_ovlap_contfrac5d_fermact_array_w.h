// The continued-fraction overlap action on the kernel of another action, with low modes of that kernel in its state.
#pragma once

#include "actions/ferm/fermstates/overlap_state.h"
#include "actions/ferm/linop/unprec_ovlap_contfrac5d_linop_array_w.h"
#include "overlap5d_fermact.h"

namespace Kestrel {
struct UnprecOvlapContFrac5DFermActParams : Overlap5DParams
{
  static constexpr int leastDegree = 2;
  UnprecOvlapContFrac5DFermActParams() = default;
  UnprecOvlapContFrac5DFermActParams(XMLReader& xml, const std::string& path);
  void writeElements(XMLWriter& xml) const;

  std::string AuxFermAct; // the element of that name, as text
};

// Continued-fraction overlap action that takes its kernel from another action. Its operators work only on states from
// createState.
class UnprecOvlapContFrac5DFermActArray : public UnprecOverlap5DFermAct<UnprecOvlapContFrac5DFermActParams>
{
public:
  UnprecOvlapContFrac5DFermActArray(const Handle<FermBC<LatticeFermion>>& fbc,
                                    const UnprecOvlapContFrac5DFermActParams& params);

  OverlapConnectState* createState(const GaugeField& u) const override;
  OverlapConnectState* createState(const GaugeField& u, const Real& approxMin) const;
  OverlapConnectState* createState(const GaugeField& u, const Real& approxMin, const Real& approxMax) const;
  OverlapConnectState* createState(const GaugeField& u, const multi1d<Real>& lambdaLo,
                                   const multi1d<LatticeFermion>& evecsLo, const Real& lambdaHi) const;
  OverlapConnectState* createState(const GaugeField& u, const OverlapStateInfo& info) const;
  OverlapConnectState* createState(const GaugeField& u, XMLReader& xml, const std::string& path) const override;

  // Computes the continued fraction of the sign function. Its range of approximation, ApproxMin to ApproxMax, comes
  // from the state if that has low modes, and else from the action's parameters.
  ContinuedFraction fraction(const OverlapConnectState& state) const;
  void init(Real& scale, multi1d<Real>& alpha, multi1d<Real>& beta, int& numLowModes, multi1d<Real>& lowModeSign,
            const OverlapConnectState& state) const;

  UnprecOvlapContFrac5DLinOpArray* linOp(State state) const override;
  UnprecOvlapContFrac5DPVLinOpArray* linOpPV(State state) const override;
  LinearOperatorArray<LatticeFermion>* hermitianLinOp(State state) const override { return linOp(state); }
  LinearOperatorArray<LatticeFermion>* lnonHermLinOp(State state) const;
  LinearOperatorArray<LatticeFermion>* lnonHermMdagM(State state) const;
  SystemSolver<LatticeFermion>* qprop(State state, const GroupXML_t& invParam) const override;

private:
  template <class... Arguments> OverlapConnectState* newState(const GaugeField& u, Arguments&&... arguments) const;
  Handle<LinearOperator<LatticeFermion>> hermitianKernel(const GaugeField& u) const;
  // Collects what an operator is made from: the kernel, the continued fraction and the state's low modes. Ends the run
  // unless the state is an OverlapConnectState; the message names the caller and the wanted type.
  KernelContinuedFraction operatorParts(State state, const std::string& caller, const std::string& wanted) const;

  Handle<UnprecWilsonTypeFermAct<LatticeFermion>> kernel;
};

DECLARE_FERMACT_5D(UnprecOvlapContFrac5DFermActArray)
} // namespace Kestrel
