// What most measurements say before their results.
#pragma once

#include "meas/glue/mesplq.h"
#include "meas/inline/inline_measurement.h"

namespace Kestrel {
// Writes the elements that most measurements begin their XML output with: the program, the input parameters, how the
// gauge field was made, the version of the output's format, and the plaquettes.
template <class Params>
void writeHead(XMLWriter& xml_out, const Params& params, const GaugeField& u, const XMLBufferWriter& gauge_xml,
               int out_version)
{
  proginfo(xml_out);
  write(xml_out, "Input", params);
  write(xml_out, "Config_info", gauge_xml);
  writeOutputVersion(xml_out, out_version);
  MesPlq(xml_out, "Observables", u);
}

// Prints the extents of the lattice, as a line on the console.
inline void printVolume()
{
  const multi1d<int>& L = Layout::lattSize();
  WrenIO::cout << "     volume: " << L[0] << " x " << L[1] << " x " << L[2] << " x " << L[3] << std::endl;
}
} // namespace Kestrel
