/*
 * Wraps another action, built from its own XML text, and adds a preconditioner that is a
 * polynomial in that action's M^dag M. The constructor builds the inner action once, and operators
 * are then made for each state. polyLinOp() starts from lMdagM(), polyPrecLinOp() joins linOp()
 * with that polynomial, and invPolyPrec() gives the result to a solver that the XML group selects.
 */
#include "poly_cheb_fermact.h"

#include "actions/ferm/invert/syssolver_polyprec_cg.h"
#include "actions/ferm/linop/lpoly.h"
#include "actions/ferm/linop/polyprec.h"
#include "aux_fermact.h"

namespace Kestrel {
PolyChebFermActParams::PolyChebFermActParams(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path), poly(group, "PolyParams");
  read(poly, "degree", degree);
  read(poly, "UpperBound", UpperBound);
  read(poly, "LowerBound", LowerBound);
  read(poly, "order", order);
  try {
    AuxFermAct = readAuxFermAct(group);
  } catch (const std::string& e) {
    abortRun(PolyChebFermActEnv::name + ": Caught Exception reading params: " + e);
  }
}

void read(XMLReader& xml, const std::string& path, PolyChebFermActParams& param)
{
  param = PolyChebFermActParams(xml, path);
}

PolyChebFermAct::PolyChebFermAct(const Handle<CreateFermState<T>>& creator, const PolyChebFermActParams& param)
    : FermActWithParams(creator, param)
{
  WrenIO::cout << "Constructing PolyChebFermAct from params" << std::endl;
  try {
    // The group was kept as text, so it is parsed again here. The path begins at the root because
    // the text holds just that element.
    std::istringstream text(param.AuxFermAct);
    XMLReader xml(text);
    aux = Handle(WilsonTypeFermActFactory::Instance().createObject(announceAuxFermAct(xml), xml, "/AuxFermAct"));
  } catch (const std::string& e) {
    WrenIO::cerr << "Error reading data: " << e << std::endl;
    // Rethrowing keeps an action with an empty aux from coming into being, since the operators use
    // aux without a check.
    throw;
  }
}

PolyLinearOperator<LatticeFermion>* PolyChebFermAct::polyLinOp(State state) const
{
  return new lpoly<T>(Handle(lMdagM(state)), param.degree, param.LowerBound, param.UpperBound);
}

DiffLinearOperator<LatticeFermion>* PolyChebFermAct::polyPrecLinOp(State state) const
{
  const Handle M(linOp(state));
  return new PolyPrec<T>(M, Handle(polyLinOp(state)));
}

PolyPrecSystemSolver<LatticeFermion>* PolyChebFermAct::invPolyPrec(State state, const GroupXML_t& invParam) const
{
  return createFromGroup<PolyPrecSystemSolverFactory<T>>(invParam, Handle<LinearOperator<T>>(polyPrecLinOp(state)));
}

DEFINE_FERMACT_4D(PolyChebFermAct, PolyChebFermActParams, "POLYNOMIAL_CHEBYSHEV", PolyPrecSysSolverEnv::registerAll)
} // namespace Kestrel
