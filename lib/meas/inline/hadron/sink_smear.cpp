/*
 * Smears the sink of a copy of a stored propagator and stores the result under a second id,
 * leaving the original as it was. The norms on each slice are written before and after, along the
 * decay direction found in the propagator's record. That record is read once, then used again at
 * the end to build the header of the smeared propagator.
 */
#include "meas/inline/hadron/sink_smear.h"

#include "handle.h"
#include "io/decay_axis.h"
#include "meas/ends/quark_source_sink.h"
#include "meas/glue/mesplq.h"
#include "meas/inline/hadron/slice_norms.h"

namespace Kestrel {
template <class T> void SmearSink<T>::func(unsigned long update_no, XMLWriter& xml_out)
{
  XMLBufferWriter gauge_xml;
  const GaugeField& u = gaugeField(params.gauge_id, gauge_xml);

  pushGroup(xml_out, update_no);
  WrenIO::cout << kindName() << ": Sink smearing for propagators" << std::endl;
  write(xml_out, "Input", params);
  write(xml_out, "Config_info", gauge_xml);
  MesPlq(xml_out, "Observables", u);

  WrenIO::cout << "Attempt to read forward propagator" << std::endl;
  XMLReader prop_record_xml;
  int j_decay;
  // The lambda has no declared return type, so it returns the field by value although its local
  // name is a reference. The smearing below therefore changes this copy and not the stored
  // propagator.
  T quark_propagator = guard(": error extracting prop_header: ", [&] {
    const auto& store = TheNamedObjMap::Instance();
    const auto& quark_propagator = store.getData<T>(params.prop_id);
    XMLReader prop_file_xml;
    store.get(params.prop_id).getFileXML(prop_file_xml);
    store.get(params.prop_id).getRecordXML(prop_record_xml);
    // Takes the first j_decay in document order at whatever depth, so this step does not depend on
    // the name of the root.
    read(prop_record_xml, "/descendant::j_decay[1]", j_decay);
    j_decay = checkedDecayDir(j_decay);
    write(xml_out, "Prop_file_info", prop_file_xml);
    write(xml_out, "Prop_record_info", prop_record_xml);
    return quark_propagator;
  });
  writeSliceNorms(xml_out, "Forward_prop_correlator", "forward_prop_corr", quark_propagator, j_decay);

  guard(": Caught Exception creating sink: ", [&] {
    const GroupXML_t& sink = params.param.sink;
    WrenIO::cout << "Sink_xml = " << sink.xml << std::endl;
    WrenIO::cout << "Sink = " << sink.id << std::endl;
    const Handle<QuarkSourceSink<T>> smear(createFromGroup<QuarkSourceSinkFactory<T>>(sink, u));
    (*smear)(quark_propagator);
  });
  writeSliceNorms(xml_out, "SinkSmearedProp_correlator", "sink_smeared_prop_corr", quark_propagator, j_decay);

  const auto store = [&] {
    // Checked only now, after the smearing and its norms: a record with the root "SequentialProp"
    // gets this far and then throws.
    if (prop_record_xml.count("/Propagator") == 0) throw std::string("No appropriate header found");
    Propagator_t made;
    read(prop_record_xml, "/Propagator", made);
    XMLBufferWriter record_xml;
    // Only the sink parameters are new; the solve, the source and the gauge configuration are
    // carried over from the old record.
    write(record_xml, "SinkSmear", ForwardProp_t{params.param, made.forward_prop, made.prop_source, made.config_info});
    storeObject(params.smeared_prop_id, std::move(quark_propagator), "sink_smear", record_xml);
    WrenIO::cout << "Sink successfully updated" << std::endl;
  };
  guard(": error message: ", store, ": dynamic cast error");
  pop(xml_out);
}

template class SmearSink<LatticePropagator>;
template class SmearSink<LatticeStaggeredPropagator>;
} // namespace Kestrel
