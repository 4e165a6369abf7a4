// The parameters that sources and sinks have in common.
#pragma once

#include "io/xml_group_reader.h"

namespace Kestrel {
// The parameters of a point source or sink, from version 1 or 2 of its XML group: how the quark is displaced and the
// links are smeared.
struct PointParams
{
  GroupXML_t displacement, link_smearing;

  void readGroups(XMLReader& group);
};

// The parameters of a shell source or sink, from version 1 to 3 of its XML group: how the quark is smeared and
// displaced, and the links are smeared.
struct ShellParams
{
  GroupXML_t quark_smearing, displacement, link_smearing;

  // Reads the parameters. order gets the flag orderName, which is "quark_smear_lastP" for a source and
  // "quark_smear_firstP" for a sink, or true if the group's version is below 3.
  void readGroups(XMLReader& group, const std::string& orderName, bool& order);
  void writeGroups(XMLWriter& xml, const std::string& kindTag, const std::string& kind) const;
};
} // namespace Kestrel
