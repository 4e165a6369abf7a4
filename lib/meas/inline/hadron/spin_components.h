// What "QQQ" and "QQBAR" share: each writes a contraction with all spins open to a file of one record.
#pragma once

#include "io/qprop_io.h"
#include "meas/inline/output_head.h"

#include <map>
#include <optional>

namespace Kestrel {
struct SpinComponentsParams : InlineParams
{
  bool Dirac_basis;
  std::string gauge_id;
  multi1d<std::string> prop_ids;
  std::string file;

  void members(Members& m, const char* fileElement);
};

// The headers of a stored propagator with a smeared sink, from its record "SinkSmear". Throws std::string or
// std::bad_cast.
ForwardProp_t readQuarkHeaders(const std::string& prop_id);

// The propagators that the input names, in the spin basis that it asks for. Copies them for the Dirac basis only.
class QuarksInBasis
{
public:
  explicit QuarksInBasis(const SpinComponentsParams& params);
  const LatticePropagator& operator[](int i) const;

private:
  const multi1d<std::string>& ids;
  std::map<std::string, LatticePropagator> changed;
};

// Writes a group with the number i of a stored propagator and its norm on every slice across j_decay.
void writeQuarkNorms(XMLWriter& xml, const std::string& group, const SpinComponentsParams& params, int i, int j_decay);

template <class Params> class SpinComponents : public InlineMeasurement<Params>
{
public:
  using InlineMeasurement<Params>::InlineMeasurement;

protected:
  // Begins the XML output: opens the measurement's group and writes the program, the input, how the gauge field was
  // made and the plaquettes. "Input" is there twice, because existing files have it so.
  void begin(unsigned long update_no, XMLWriter& xml_out, const char* title, int out_version)
  {
    const GaugeField& u = this->gaugeField(this->params.gauge_id, gauge_xml.emplace());
    this->pushGroup(xml_out, update_no);
    WrenIO::cout << this->kindName() << title << std::endl;
    write(xml_out, "Input", this->params);
    writeHead(xml_out, this->params, u, *gauge_xml, out_version);
  }

  // Writes data as the only record of a file. fileRoot and recordRoot are the root elements of the XML that describes
  // the file and the record.
  template <class Header>
  void writeFile(const char* fileRoot, const char* recordRoot, Header header, const multi1d<Complex>& data) const
  {
    XMLBufferWriter file_xml, record_xml;
    push(file_xml, fileRoot);
    write(file_xml, "id", 0);
    pop(file_xml);

    header.dirac_basis = this->params.Dirac_basis;
    push(record_xml, recordRoot);
    write(record_xml, ".", header);
    write(record_xml, "Config_info", *gauge_xml);
    pop(record_xml);
    WrenFileWriter(file_xml, this->params.file, WRENIO_SINGLEFILE, WRENIO_SERIAL).write(record_xml, data);
  }

private:
  std::optional<XMLBufferWriter> gauge_xml;
};
} // namespace Kestrel
