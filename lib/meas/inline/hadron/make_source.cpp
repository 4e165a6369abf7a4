/*
 * Builds a quark source on a stored gauge field, writes its norm on each slice, and puts it into
 * the store together with a record of how it was made. The gauge record read at the start goes
 * both into the output and into the record of the source. The field is moved into the store as the
 * last step, so whatever needs its values has to come before that.
 */
#include "meas/inline/hadron/make_source.h"

#include "handle.h"
#include "meas/glue/mesplq.h"
#include "meas/inline/hadron/slice_norms.h"
#include "meas/sources/quark_source_construction.h"

namespace Kestrel {
template <class T> void MakeSource<T>::func(unsigned long update_no, XMLWriter& xml_out)
{
  constexpr bool propagator = std::is_same_v<T, LatticePropagator>;
  XMLBufferWriter gauge_xml;
  const GaugeField& u =
      gaugeField(params.gauge_id, gauge_xml, propagator ? ": error extracting gauge field: " : ": map call failed: ");

  pushGroup(xml_out, update_no);
  WrenIO::cout << kindName() << ": propagator source constructor" << std::endl;
  proginfo(xml_out);
  Seed ran_seed; // from which random sources start
  // Has to come before the construction below: a random source advances the generator, and a seed
  // saved later could not reproduce it.
  RNG::savern(ran_seed);
  write(xml_out, "RNG", ran_seed);
  write(xml_out, "Input", params);
  write(xml_out, "Config_info", gauge_xml);
  MesPlq(xml_out, "Observables", u);

  T quark_source = guard(": Caught Exception creating source: ", [&] {
    const GroupXML_t& source = params.param.source;
    WrenIO::cout << "Source = " << source.id << std::endl;
    const Handle<QuarkSourceConstruction<T>> construct(createFromGroup<QuarkSourceConstructionFactory<T>>(source));
    return (*construct)(u);
  });
  writeSliceNorms(xml_out, "Source_correlator", "source_corr", quark_source, tDir());

  const auto store = [&] {
    WrenIO::cout << "Attempt to update source" << std::endl;
    XMLBufferWriter record_xml;
    if (propagator)
      write(record_xml, "MakeSource", MakeSourceProp_t{params.param, gauge_xml.printCurrentContext()});
    else { // the seed in place of a version
      push(record_xml, "MakeSource");
      write(record_xml, "PropSource", params.param);
      write(record_xml, "RNG", ran_seed);
      write(record_xml, "Config_info", gauge_xml);
      pop(record_xml);
    }
    // The source is moved from here, so nothing below may read quark_source.
    storeObject(params.source_id, std::move(quark_source), "make_source", record_xml);
    WrenIO::cout << "Source successfully update" << std::endl;
  };
  guard(": error message: ", store, ": dynamic cast error");
  pop(xml_out);
}

// The body of func is visible only in this source file, so another field type needs its own line
// here to link.
template class MakeSource<LatticePropagator>;
template class MakeSource<LatticeStaggeredPropagator>;
template class MakeSource<LatticeFermion>;
} // namespace Kestrel
