// The measurements that make a source, for each type of field T: propagator, staggered propagator or fermion. Each is a
// class derived from MakeSource with its own `kind`.
#pragma once

#include "io/qprop_io.h"
#include "meas/inline/inline_measurement.h"

namespace Kestrel {
struct InlineMakeSourceParams : InlineParams
{
  PropSourceConst_t param;
  std::string gauge_id, source_id;

  void members(Members& m)
  {
    m.required("Param", param);
    m.group("NamedObject", [&] {
      m.required("gauge_id", gauge_id);
      m.required("source_id", source_id);
    });
  }
};

template <class T> class MakeSource : public InlineMeasurement<InlineMakeSourceParams>
{
public:
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override;
};
} // namespace Kestrel
