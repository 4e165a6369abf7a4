// The links of a fermion state as a gauge field of their own, for each type of fermion T.
#pragma once

#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "meas/glue/mesplq.h"
#include "meas/inline/inline_measurement.h"

namespace Kestrel {
// Input and echo of the measurement below: which state to apply, which gauge field to take, and
// the id for the result.
template <class T> struct InlineFermStateParams : InlineParams
{
  GroupXML_t ferm_state; // "FermState", its kind in "Name"
  std::string gauge_id, output_id;

  void members(Members& m)
  {
    m.group("Param", [&] {
      // Version 1 is expected on reading, but the echo says 2. The name in the error message
      // depends on whether T is LatticeFermion.
      m.version(m.reading() ? 1 : 2,
                std::is_same_v<T, LatticeFermion> ? "InlineFermStateParams::Param_t: " : "InlineMeasParams::Param_t: ");
      m.kind("FermState", "Name", ferm_state);
    });
    m.group("NamedObject", [&] {
      m.required("gauge_id", gauge_id);
      m.required("output_id", output_id);
    });
  }
};

template <class T> class ApplyFermState : public InlineMeasurement<InlineFermStateParams<T>>
{
public:
  static constexpr MeasurementKind kind{.name = "APPLY_FERM_STATE", .group = "apply_ferm_state", .ownFile = false};
  using InlineMeasurement<InlineFermStateParams<T>>::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    // The base class depends on T, so its members are not found by plain name. This alias, and
    // this-> before the inherited calls, make them visible.
    const auto& params = this->params;
    XMLBufferWriter gauge_xml;
    const GaugeField& u = this->gaugeField(params.gauge_id, gauge_xml);

    this->pushGroup(xml_out, update_no);
    write(xml_out, "Input", params);
    writeOutputVersion(xml_out, 1);
    write(xml_out, "Config_info", gauge_xml);
    MesPlq(xml_out, "Observables", u);

    // The factory makes a creator from the XML group, and the creator makes the state from u. Only
    // the state's handle leaves the lambda; the creator's handle ends with it.
    const Handle<FermState<T>> state = this->guard(": map call failed: ", [&] {
      const Handle<CreateFermState<T>> createState(createFromGroup<CreateFermStateFactory<T>>(params.ferm_state));
      return Handle<FermState<T>>((*createState)(u));
    });
    MesPlq(xml_out, "Link_observables", state->getLinks());

    storeObject(params.output_id, state->getLinks(), "gauge", gauge_xml);
    pop(xml_out);
  }
};
} // namespace Kestrel
