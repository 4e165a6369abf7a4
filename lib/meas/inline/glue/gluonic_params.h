// What the input says to the measurements of gluonic loops: a gauge field, and the state it is measured in.
#pragma once

#include "io/xml_group_reader.h"
#include "meas/inline/inline_measurement.h"

namespace Kestrel {
struct GluonicParams : InlineParams
{
  GroupXML_t gauge_state; // of "Param"; without it the links are measured as they are
  std::string gauge_id;   // of "NamedObject"

  // Reads or writes the parameters. record is their name in the error message about an unsupported version.
  void list(Members& m, const std::string& record);
};
} // namespace Kestrel
