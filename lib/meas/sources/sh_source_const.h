// The shell source: one site, smeared and perhaps displaced.
#pragma once

#include "meas/sinks/end_params.h"

namespace Kestrel::ShellQuarkSourceConstEnv {
extern const std::string name;
bool registerAll();

struct Params : ShellParams
{
  bool quark_smear_lastP = true;
  int j_decay = -1;
  multi1d<int> t_srce = toArray(Coords{}); // the site
};
void read(XMLReader& xml, const std::string& path, Params& param);
void write(XMLWriter& xml, const std::string& path, const Params& param);
} // namespace Kestrel::ShellQuarkSourceConstEnv
