// The measurements that smear the sink end of a propagator. T is a propagator or a staggered one. Each is a class
// derived from SmearSink with its own `kind`.
#pragma once

#include "io/qprop_io.h"
#include "meas/inline/inline_measurement.h"

namespace Kestrel {
struct SinkSmearParams : InlineParams
{
  PropSinkSmear_t param;
  std::string gauge_id, prop_id, smeared_prop_id;

  void members(Members& m)
  {
    m.required("Param", param);
    m.group("NamedObject", [&] {
      m.required("gauge_id", gauge_id);
      m.required("prop_id", prop_id);
      m.required("smeared_prop_id", smeared_prop_id);
    });
  }
};

template <class T> class SmearSink : public InlineMeasurement<SinkSmearParams>
{
public:
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override;
};
} // namespace Kestrel
