// Continued-fraction overlap actions whose kernel is built in: the Wilson one, or that of a domain wall.
#pragma once

#include "overlap5d_fermact.h"

namespace Kestrel {
// Declares the parameters and the actions for five-dimensional operators built from a continued
// fraction. The parameter types share the reading of the masses, the degree and the approximation,
// and add their own output. An action turns its parameters into coefficients, in fraction() for
// the even-odd actions and in init() for the unpreconditioned one; linOp hands them with the state
// to an operator, and qprop makes the solver. Some variants have no Pauli-Villars or Hermitian
// operator, and asking for it ends the run.
struct ContFracParams : Overlap5DParams
{
  static constexpr int leastDegree = 2;
  Real OverMass;

protected:
  void readElements(XMLReader& group);
  void writeDegree(XMLWriter& xml) const; // RatPolyDeg and ApproximationType
};

struct EvenOddPrecOvlapContFrac5DFermActParams : ContFracParams
{
  EvenOddPrecOvlapContFrac5DFermActParams() = default;
  EvenOddPrecOvlapContFrac5DFermActParams(XMLReader& xml, const std::string& path);
  void writeElements(XMLWriter& xml) const;
};

// The flag changes the error message on reading and the order of the elements on writing; the data
// held are the same in both forms.
template <bool evenOdd> struct HTContFracParams : ContFracParams
{
  HTContFracParams() = default;
  HTContFracParams(XMLReader& xml, const std::string& path);
  void writeElements(XMLWriter& xml) const;

  Real b5 = 1, c5 = 0;
};
using EvenOddPrecHtContFrac5DFermActParams = HTContFracParams<true>;
using UnprecHTContFrac5DFermActParams = HTContFracParams<false>;

class EvenOddPrecOvlapContFrac5DFermActArray
    : public EvenOddPrecOverlap5DFermAct<EvenOddPrecOvlapContFrac5DFermActParams>
{
public:
  using Overlap5DFermAct::Overlap5DFermAct;
  ContinuedFraction fraction() const;
  // Gives the numbers of fraction() split into the scale and two arrays. The scale is not
  // multiplied into beta, unlike in the unpreconditioned action.
  void init(Real& scale, multi1d<Real>& alpha, multi1d<Real>& beta) const { fraction().copyTo(scale, alpha, beta); }
  WrenEvenOddPrecOvlapContFrac5DLinOpArray* linOp(State state) const override;
  EvenOddPrecOvlapContFrac5DPVLinOpArray* linOpPV(State state) const override;
  // Nothing is wrapped around the operator here: the result of linOp is returned as it is.
  LinearOperatorArray<LatticeFermion>* hermitianLinOp(State state) const override { return linOp(state); }
  SystemSolver<LatticeFermion>* qprop(State state, const GroupXML_t& invParam) const override;
};

class EvenOddPrecHtContFrac5DFermActArray : public EvenOddPrecOverlap5DFermAct<EvenOddPrecHtContFrac5DFermActParams>
{
public:
  using Overlap5DFermAct::Overlap5DFermAct;
  ContinuedFraction fraction() const;
  void init(Real& scale, multi1d<Real>& alpha, multi1d<Real>& beta) const { fraction().copyTo(scale, alpha, beta); }
  EvenOddPrecHtContFrac5DLinOpArray* linOp(State state) const override;
  SystemSolver<LatticeFermion>* qprop(State state, const GroupXML_t& invParam) const override;

  // This ends the run, so a calculation that needs the Pauli-Villars operator cannot use this
  // action.
  DiffLinearOperatorArray<LatticeFermion>* linOpPV(State) const override
  {
    abortRun("Not yet implemented PV stuff for prec_ht_contfrac");
  }
  LinearOperatorArray<LatticeFermion>* hermitianLinOp(State) const override
  {
    abortRun("Hermitian version of this operator is not yet implemented");
  }
};

// This action has no fraction(): its operator wants plain arrays and the size N5, which linOp
// takes from init and from the action itself.
class UnprecHTContFrac5DFermActArray : public UnprecOverlap5DFermAct<UnprecHTContFrac5DFermActParams>
{
public:
  using Overlap5DFermAct::Overlap5DFermAct;
  void init(multi1d<Real>& alpha, multi1d<Real>& beta) const; // the scale is in beta
  UnprecHTContFrac5DLinOpArray* linOp(State state) const override;
  // Makes the operator of linOp. Despite this function's name, it is Hermitian only for b5 = c5.
  LinearOperatorArray<LatticeFermion>* hermitianLinOp(State state) const override { return linOp(state); }
  SystemSolver<LatticeFermion>* qprop(State state, const GroupXML_t& invParam) const override;

  DiffLinearOperatorArray<LatticeFermion>* linOpPV(State) const override
  {
    abortRun("UnprecHTCFZ::linOpPV not implemented");
  }
  LinearOperator<LatticeFermion>* DeltaLs(State, const GroupXML_t&) const override
  {
    abortRun("DeltaLs not implemented");
  }
};

DECLARE_FERMACT_5D(EvenOddPrecOvlapContFrac5DFermActArray)
DECLARE_FERMACT_5D(EvenOddPrecHtContFrac5DFermActArray)
DECLARE_FERMACT_5D(UnprecHTContFrac5DFermActArray)
} // namespace Kestrel
