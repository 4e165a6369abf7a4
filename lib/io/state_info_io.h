// The element "StateInfo", for actions whose state has parameters of its own. It is kept as XML text.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Any element, with its tags.
std::string elementText(XMLReader& xml, const std::string& path);

// The element at path; an empty one unless there is exactly one.
std::string readStateInfo(XMLReader& xml, const std::string& path);

template <class Action>
typename Action::State createState(const Action& action, const GaugeField& u, const std::string& stateInfo)
{
  std::istringstream text(stateInfo);
  XMLReader xml(text);
  return typename Action::State(action.createState(u, xml, "/StateInfo"));
}
} // namespace Kestrel
