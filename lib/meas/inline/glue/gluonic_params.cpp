/*
 * Lists the input that the gluonic loop measurements share: a version 2 "Param" with an optional
 * gauge state, then the field's id.
 */
#include "meas/inline/glue/gluonic_params.h"

#include "actions/gauge/gaugestates/gaugestate_aggregate.h"

namespace Kestrel {
void GluonicParams::list(Members& m, const std::string& record)
{
  m.group("Param", [&] {
    m.version(2, record + ": ");
    m.kind("GaugeState", "Name", gauge_state, CreateGaugeStateEnv::nullXMLGroup);
  });
  m.group("NamedObject", [&] { m.required("gauge_id", gauge_id); });
}
} // namespace Kestrel
