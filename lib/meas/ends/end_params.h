// The parameters that sources and sinks have in common.
#pragma once

#include "io/xml_group_reader.h"

namespace Kestrel {
// What the parameters of all points hold, in versions 1 and 2.
struct PointParams
{
  GroupXML_t displacement, link_smearing;

  void readGroups(XMLReader& group);
};

// And those of all shells, in versions 1 to 3. The last one has a flag for the order, which is true before.
struct ShellParams
{
  GroupXML_t quark_smearing, displacement, link_smearing;

  void readGroups(XMLReader& group, const std::string& orderName, bool& order);
  void writeGroups(XMLWriter& xml, const std::string& kindTag, const std::string& kind) const;
};
} // namespace Kestrel
