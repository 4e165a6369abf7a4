// What the measurements of spectra share: their course over pairs of quarks.
#pragma once

#include "meas/inline/hadron/sink_props.h"
#include "meas/inline/output_head.h"

namespace Kestrel {
template <class Params> class Spectrum : public InlineMeasurement<Params>
{
public:
  using InlineMeasurement<Params>::InlineMeasurement;

protected:
  // Writes the whole output of a spectrum measurement: the head, then an "elem" for each of the entries, which
  // measure(entry, u) fills. u is the gauge field.
  template <class Entry, class Measure>
  void measureAll(unsigned long update_no, XMLWriter& xml_out, const std::string& title, int out_version,
                  const multi1d<Entry>& entries, Measure measure, const std::string& remark = {}) const
  {
    XMLBufferWriter gauge_xml;
    const GaugeField& u = this->gaugeField(this->params.gauge_id, gauge_xml);

    this->pushGroup(xml_out, update_no);
    WrenIO::cout << title << std::endl;
    printLattice();
    if (!remark.empty()) WrenIO::cout << remark << std::endl;
    writeHead(xml_out, this->params, u, gauge_xml, out_version);

    push(xml_out, "Wilson_hadron_measurements");
    for (const Entry& entry : entries) {
      push(xml_out, "elem");
      measure(entry, u);
      pop(xml_out);
    }
    pop(xml_out);
    pop(xml_out);
  }

  AllSinkProps_t readAllSinks(const Props_t& ids, Displacements displacements = Displacements::OPTIONAL) const
  {
    const auto readSinkProp = [&](const std::string& id) {
      WrenIO::cout << "Attempt to parse forward propagator = " << id << std::endl;
      SinkPropContainer_t prop = this->guard(": error message: ", [&] { return readSinkRecord(id, displacements); });
      readQuark(prop);
      WrenIO::cout << "Forward propagator successfully parsed" << std::endl;
      return prop;
    };
    SinkPropContainer_t first = readSinkProp(ids.first_id);
    return {std::move(first), readSinkProp(ids.second_id)};
  }
};

// The input of a spectrum measurement on pairs of quark propagators: its group "Param", the gauge field and the pairs.
template <class Param> struct PairSpectrumParams : InlineParams
{
  Param param;
  std::string gauge_id;
  multi1d<Props_t> sink_pairs;

  void members(Members& m)
  {
    m.required("Param", param);
    m.group("NamedObject", [&] {
      m.required("gauge_id", gauge_id);
      m.required("sink_pairs", sink_pairs);
    });
    m.echo("xml_file", xml_file);
  }
};
} // namespace Kestrel
