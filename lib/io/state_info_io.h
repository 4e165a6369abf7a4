// The input's element "StateInfo": parameters for the links of fermion actions that need some. It is kept as XML text.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// The element at path as XML text, with its tags.
std::string elementText(XMLReader& xml, const std::string& path);

// The element "StateInfo" at path as XML text, or an empty element if there is none or more than one.
std::string readStateInfo(XMLReader& xml, const std::string& path);

template <class Action>
typename Action::State createState(const Action& action, const GaugeField& u, const std::string& stateInfo)
{
  std::istringstream text(stateInfo);
  XMLReader xml(text);
  return typename Action::State(action.createState(u, xml, "/StateInfo"));
}
} // namespace Kestrel
