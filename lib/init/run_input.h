// The input file of a run.
#pragma once

#include "abs_inline_measurement.h"
#include "handle.h"
#include "io/cfgtype_io.h"

namespace Kestrel {
struct Params_t
{
  multi1d<int> nrow;                  // the lattice's extents
  std::string inline_measurement_xml; // the text of the element "InlineMeasurements"
};

struct Inline_input_t
{
  Params_t param;
  Cfg_t cfg;
  Seed rng_seed;
};

void read(XMLReader& xml, const std::string& path, Params_t& param);
void read(XMLReader& xml, const std::string& path, Inline_input_t& input); // an error ends the run

multi1d<Handle<AbsInlineMeasurement>> readMeasurements(const Params_t& param);
} // namespace Kestrel
