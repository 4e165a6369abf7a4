// The point source: one site, which may then be displaced.
#pragma once

#include "meas/sinks/end_params.h"

namespace Kestrel::PointQuarkSourceConstEnv {
extern const std::string name;
bool registerAll();

struct Params : PointParams
{
  int j_decay = -1;
  multi1d<int> t_srce = toArray(Coords{}); // the site
};
void read(XMLReader& xml, const std::string& path, Params& param);
void write(XMLWriter& xml, const std::string& path, const Params& param);
} // namespace Kestrel::PointQuarkSourceConstEnv
