// The point sink: no smearing, but the quark may be displaced.
#pragma once

#include "meas/sinks/end_params.h"

namespace Kestrel::PointQuarkSinkSmearingEnv {
extern const std::string name;
bool registerAll();

struct Params : PointParams
{
};
void read(XMLReader& xml, const std::string& path, Params& param);
void write(XMLWriter& xml, const std::string& path, const Params& param);
} // namespace Kestrel::PointQuarkSinkSmearingEnv
