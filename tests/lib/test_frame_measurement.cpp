// A measurement of two lines in the frame that all share.
#include "io/inline_io.h"
#include "meas/inline/inline_measurement.h"

#include "support/fatal_cases.h"

#include <gtest/gtest.h>

namespace Kestrel {
namespace {
struct InlineLinkNormParams : InlineParams
{
  std::string gauge_id;
};
void read(XMLReader& xml, const std::string& path, InlineLinkNormParams& params)
{
  XMLReader entry(xml, path);
  read(entry, "NamedObject/gauge_id", params.gauge_id);
}
void write(XMLWriter& xml, const std::string& path, const InlineLinkNormParams& params)
{
  push(xml, path);
  write(xml, "gauge_id", params.gauge_id);
  pop(xml);
}

class InlineLinkNorm : public InlineMeasurement<InlineLinkNormParams>
{
public:
  static constexpr MeasurementKind kind{
      .name = "LINK_NORM", .group = "link_norm", .readError = "InlineLinkNormParams: Caught Exception reading XML: "};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    XMLBufferWriter gauge_xml;
    const auto& u = gaugeField(params.gauge_id, gauge_xml);
    pushGroup(xml_out, update_no);
    proginfo(xml_out);
    write(xml_out, "Input", params);
    write(xml_out, "Config_info", gauge_xml);
    writeOutputVersion(xml_out, 1);
    write(xml_out, "norm2", norm2(u[0]));
    pop(xml_out);
  }
};
} // namespace
} // namespace Kestrel
