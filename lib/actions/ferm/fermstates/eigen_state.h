// The state of the four-dimensional overlap action: links, and the name of the kernel's low modes in the store.
#pragma once

#include "actions/ferm/fermstates/simple_fermstate.h"
#include "fermact.h"
#include "util/ferm/eigeninfo.h"

namespace Kestrel {
// The modes are not copied: they stay in the store as long as the state and its operators are used.
class EigenConnectState : public SimpleFermState<LatticeFermion>
{
public:
  using BC = Handle<FermBC<LatticeFermion>>;
  EigenConnectState(const BC& fbc, const GaugeField& u);
  EigenConnectState(const BC& fbc, const GaugeField& u, const std::string& eigen_info_id);

  // With the modes that "/StateInfo/eigen_info_id" names, if any; prints their residuals under the kernel.
  static EigenConnectState* create(const BC& fbc, const UnprecWilsonTypeFermAct<LatticeFermion>& kernel,
                                   const GaugeField& u, XMLReader& state_xml);

  const EigenInfo& lowModes() const; // throws what the store throws

private:
  const std::string eigen_info_id;
  int numEig = 0;
};
} // namespace Kestrel
