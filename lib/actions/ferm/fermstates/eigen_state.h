// The state of the four-dimensional overlap action: links, and the name of the kernel's low modes in the store.
#pragma once

#include "actions/ferm/fermstates/simple_fermstate.h"
#include "fermact.h"
#include "util/ferm/eigeninfo.h"

namespace Kestrel {
// Links and the low modes of the overlap kernel. The modes are not copied: they have to stay in the store of named
// objects as long as the state and its operators are used.
class EigenConnectState : public SimpleFermState<LatticeFermion>
{
public:
  using BC = Handle<FermBC<LatticeFermion>>;
  EigenConnectState(const BC& fbc, const GaugeField& u);
  EigenConnectState(const BC& fbc, const GaugeField& u, const std::string& eigen_info_id);

  // Makes a state with the stored low modes that "/StateInfo/eigen_info_id" in state_xml names, or with none if that
  // element is missing. Prints the residuals of the modes under the kernel.
  static EigenConnectState* create(const BC& fbc, const UnprecWilsonTypeFermAct<LatticeFermion>& kernel,
                                   const GaugeField& u, XMLReader& state_xml);

  const EigenInfo& lowModes() const; // throws if the store has them no more

private:
  const std::string eigen_info_id;
  int numEig = 0;
};
} // namespace Kestrel
