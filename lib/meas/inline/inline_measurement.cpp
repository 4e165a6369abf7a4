/*
 * Runs a measurement inside the steps that all kinds share: timing, the choice of output and the
 * closing console lines. The derived class supplies func for the work and common for its
 * parameters, and its MeasurementKind supplies the names and the closing style. Errors in reading
 * or in a guarded step end the run.
 */
#include "meas/inline/inline_measurement.h"

#include "meas/inline/make_xml_file.h"

namespace Kestrel {
void InlineMeasurementFrame::operator()(unsigned long update_no, XMLWriter& xml_out)
{
  StopWatch watch;
  watch.start();

  if (common().xml_file.empty())
    func(update_no, xml_out);
  else {
    const std::string xml_file = makeXMLFileName(common().xml_file, update_no);
    // The caller's output only gets a short group that names the file. It is closed before func
    // runs, since func writes its own group to the new file.
    pushGroup(xml_out, update_no);
    write(xml_out, "xml_file", xml_file);
    pop(xml_out);

    XMLFileWriter xml(xml_file, true);
    func(update_no, xml);
  }

  watch.stop();
  const auto& [name, group, readError, ownFile, closing] = measurementKind;
  if (closing == MeasurementKind::TIMED)
    WrenIO::cout << name << ": total time = " << watch.getTimeInSeconds() << " secs" << std::endl;
  if (closing != MeasurementKind::SILENT) WrenIO::cout << name << ": ran successfully" << std::endl;
}

void InlineMeasurementFrame::pushGroup(XMLWriter& xml_out, unsigned long update_no) const
{
  push(xml_out, measurementKind.group);
  write(xml_out, "update_no", update_no);
}

const GaugeField& InlineMeasurementFrame::gaugeField(const std::string& id, XMLBufferWriter& record,
                                                     const char* failure) const
{
  // The return type has to be spelled out: without it the lambda would return a copy, and the
  // function a reference to a temporary.
  return guard(failure, [&]() -> const GaugeField& {
    const auto& store = TheNamedObjMap::Instance();
    const auto& u = store.getData<GaugeField>(id);
    store.get(id).getRecordXML(record);
    return u;
  });
}

void InlineMeasurementFrame::fail(const std::string& message) const { abortRun(measurementKind.name + message); }

void readInlineParams(XMLReader& xml, const std::string& path, const MeasurementKind& kind, InlineParams& params)
{
  XMLReader entry(xml, path);
  params.frequency = 1;
  Members(entry).single("Frequency", params.frequency);
  if (kind.ownFile) Members(entry).optional("xml_file", params.xml_file);
  params.files = FileUser(path);

  // Selects the elements at any depth below NamedObject that have no child elements. The
  // parentheses added in the loop make the index count over the whole selection instead of within
  // each parent, and XPath counts from 1.
  const std::string ids = "NamedObject//*[not(*)]";
  for (int i = 1, n = entry.count(ids); i <= n; ++i) {
    std::string id;
    read(entry, "(" + ids + ")[" + std::to_string(i) + "]", id);
    requirePlainText("an entry of NamedObject", id);
  }
}

void abortReading(const MeasurementKind& kind, const std::string& error) { abortRun(kind.readError + error); }

void writeOutputVersion(XMLWriter& xml_out, int version)
{
  push(xml_out, "Output_version");
  write(xml_out, "out_version", version);
  pop(xml_out);
}
} // namespace Kestrel
