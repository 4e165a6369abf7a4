// What the input says to the measurements of gluonic loops: a gauge field, and the state it is measured in.
#pragma once

#include "io/xml_group_reader.h"
#include "meas/inline/inline_measurement.h"

namespace Kestrel {
struct GluonicParams : InlineParams
{
  GroupXML_t gauge_state; // of "Param"; without it the links are measured as they are
  std::string gauge_id;   // of "NamedObject"
};

// record is the name that an unsupported version is reported with.
void readGluonicParams(XMLReader& xml, const std::string& path, const std::string& record, GluonicParams& params);

// Ends the run unless "version" has the one value that a record of parameters has.
void requireVersion(XMLReader& group, const std::string& record, int supported);
} // namespace Kestrel
