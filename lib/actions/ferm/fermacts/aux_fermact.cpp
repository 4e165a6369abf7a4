/*
 * Reads the description of an auxiliary action, builds that action through the factory, and
 * reduces kernel eigenvalues to their signs.
 */
#include "aux_fermact.h"

#include "io/state_info_io.h"

namespace Kestrel {
std::string readAuxFermAct(XMLReader& group)
{
  if (group.count("AuxFermAct") != 1) throw std::string("No auxilliary action");
  return elementText(group, "AuxFermAct");
}

std::string announceAuxFermAct(XMLReader& xml)
{
  std::string kind;
  read(xml, "/AuxFermAct/FermAct", kind);
  WrenIO::cout << "AuxFermAct: " << kind << std::endl;
  return kind;
}

Handle<UnprecWilsonTypeFermAct<LatticeFermion>> createAuxFermAct(XMLReader& xml, const std::string& kind,
                                                                 const std::string& overlapName)
try {
  using Kernel = UnprecWilsonTypeFermAct<LatticeFermion>;
  const Handle<FermionAction<LatticeFermion>> aux(
      FermionActionFactory::Instance().createObject(kind, xml, "/AuxFermAct"));
  // A dynamic_cast of a pointer gives null for the wrong type, so the run can end with a message
  // naming both actions before the Handle itself is cast.
  if (!dynamic_cast<const Kernel*>(&*aux))
    abortRun("Unable to upcast auxiliary fermion action to UnprecWilsonTypeFermAct \n" + overlapName +
             " does not support even-odd preconditioned auxiliary FermActs\nYou passed : \n" + kind);
  return aux.cast<Kernel>();
} catch (const std::exception& e) {
  WrenIO::cerr << "Error reading data: " << e.what() << std::endl;
  throw;
}

std::vector<double> lowModeSigns(const multi1d<Real>& eigenvalues)
{
  std::vector<double> signs;
  // The two comparisons give 1 - 0 = 1 for 0.3, 0 - 1 = -1 for -0.3, and 0 - 0 = 0 for zero.
  for (const Real& lambda : eigenvalues) signs.push_back((toDouble(lambda) > 0) - (toDouble(lambda) < 0));
  return signs;
}
} // namespace Kestrel
