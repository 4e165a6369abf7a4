// The parameters that sources and sinks have in common.
#pragma once

#include "io/xml_group_reader.h"

namespace Kestrel {
// What point sources and point sinks read from their XML group (version 1 or 2): a displacement of the quark, and a
// smearing of the links.
struct PointParams
{
  GroupXML_t displacement, link_smearing;

  void readGroups(XMLReader& group);
};

// What shell sources and shell sinks read from their XML group (version 1 to 3). Version 3 adds a flag for the order of
// smearing and displacement, under the tag orderName; in older versions the flag is true.
struct ShellParams
{
  GroupXML_t quark_smearing, displacement, link_smearing;

  void readGroups(XMLReader& group, const std::string& orderName, bool& order);
  void writeGroups(XMLWriter& xml, const std::string& kindTag, const std::string& kind) const;
};
} // namespace Kestrel
