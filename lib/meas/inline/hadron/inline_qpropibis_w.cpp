/*
 * Reads a propagator from one file and writes the same field with its two documents to another, in
 * the volume format that the input asks for. On the way func puts the documents and the slice
 * norms into the XML output, as a check on what was read. The field lives in a local variable and
 * does not enter the named object map.
 */
#include "meas/inline/hadron/inline_qpropibis_w.h"

#include "io/enum_io/enum_wrenvolfmt_io.h"
#include "io/qprop_file.h"
#include "meas/glue/mesplq.h"
#include "meas/inline/hadron/slice_norms.h"
#include "meas/inline/inline_measurement.h"

namespace Kestrel {
namespace {
struct InlineQpropIbisParams : InlineParams
{
  std::string prop_in_file, prop_out_file;
  Wren_volfmt_t prop_out_volfmt;

  void members(Members& m)
  {
    m.group("Param", [&] { m.version(1); });
    m.group("Prop", [&] {
      m.required("prop_in_file", prop_in_file);
      m.required("prop_out_file", prop_out_file);
      m.required("prop_out_volfmt", prop_out_volfmt);
    });
    // The echo ends here. The two files are registered while the input is read, before func opens
    // either.
    if (!m.reading()) return;
    files.reads("prop_in_file", prop_in_file, Content::OBJECT);
    files.writes("prop_out_file", prop_out_file, Content::OBJECT);
  }
};

class InlineQpropIbis : public InlineMeasurement<InlineQpropIbisParams>
{
public:
  static constexpr MeasurementKind kind{.name = "QPROPIBIS",
                                        .group = "qpropibis",
                                        .readError = "InlineQpropIbisParams: Caught Exception reading XML: ",
                                        .ownFile = false,
                                        .closing = MeasurementKind::SILENT};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    pushGroup(xml_out, update_no);
    WrenIO::cout << kind.name << ": propagator transformation utility" << std::endl;
    proginfo(xml_out);
    write(xml_out, "Input", params);

    XMLReader file_xml, record_xml;
    LatticePropagator prop;
    readQprop(file_xml, record_xml, prop, params.prop_in_file, WRENIO_SERIAL);

    push(xml_out, "Plover_propagator");
    write(xml_out, "File_xml", file_xml);
    write(xml_out, "Record_xml", record_xml);
    pop(xml_out);
    // Taken from the field as it was read, along tDir() and not along a direction named in the
    // documents.
    writeSliceNorms(xml_out, "Prop_correlator", "prop_corr", prop, tDir());

    // The documents come as readers but writeQprop is given writers, so they are carried over into
    // buffers with nothing added.
    XMLBufferWriter file_copy, record_copy;
    file_copy << file_xml;
    record_copy << record_xml;
    // The lambda writes to the name it is handed and not to prop_out_file, as the two need not be
    // the same. The volume format goes to replace and to writeQprop and has to agree in both.
    params.files.replace(params.prop_out_file, params.prop_out_volfmt, [&](const std::string& file) {
      writeQprop(file_copy, record_copy, prop, file, params.prop_out_volfmt, WRENIO_SERIAL);
    });

    pop(xml_out);
    WrenIO::cout << "QpropIbis ran successfully" << std::endl;
  }
};
} // namespace

const std::string InlineQpropIbisEnv::name = InlineQpropIbis::kind.name;
bool InlineQpropIbisEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerMeasurement<InlineQpropIbis>});
}
} // namespace Kestrel
