/*
 * Turns the input document of a run into parameters. The list of measurements is only kept as text
 * at first; readMeasurements() parses that text again and builds the objects, so the caller
 * chooses when they come into being.
 */
#include "init/run_input.h"

#include "io/inline_io.h"

namespace Kestrel {
void read(XMLReader& xml, const std::string& path, Params_t& param)
{
  XMLReader group(xml, path);
  read(group, "nrow", param.nrow);

  XMLReader list(group, "InlineMeasurements");
  std::ostringstream text;
  list.print(text);
  param.inline_measurement_xml = text.str();
  WrenIO::cout << "InlineMeasurements are: " << std::endl << param.inline_measurement_xml << std::endl;
}

void read(XMLReader& xml, const std::string& path, Inline_input_t& input)
{
  try {
    XMLReader document(xml, path);
    read(document, "Param", input.param);
    read(document, "Cfg", input.cfg);
    // Without the group "RNG" the seed is 11, the same in each such run.
    if (document.count("RNG") > 0)
      read(document, "RNG", input.rng_seed);
    else
      input.rng_seed = 11;
  } catch (const std::string& e) {
    abortRun("Error reading XML : ", e);
  }
}

multi1d<Handle<AbsInlineMeasurement>> readMeasurements(const Params_t& param)
{
  std::istringstream text(param.inline_measurement_xml);
  XMLReader xml(text);
  multi1d<Handle<AbsInlineMeasurement>> measurements;
  // The path starts at the root because the stored text was printed from the element
  // "InlineMeasurements" itself.
  read(xml, "/InlineMeasurements", measurements);
  return measurements;
}
} // namespace Kestrel
