// The point source as a smearing of a given field: at most a displacement, backward.
#pragma once

#include "meas/sinks/end_params.h"

namespace Kestrel::PointQuarkSourceSmearingEnv {
extern const std::string name;
bool registerAll();

struct Params : PointParams
{
  int j_decay = -1;
};
void read(XMLReader& xml, const std::string& path, Params& param);
void write(XMLWriter& xml, const std::string& path, const Params& param);
} // namespace Kestrel::PointQuarkSourceSmearingEnv
