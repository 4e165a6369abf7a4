// The shell sink: the quark is smeared, and may be displaced.
#pragma once

#include "meas/sinks/end_params.h"

namespace Kestrel::ShellQuarkSinkSmearingEnv {
extern const std::string name;
bool registerAll();

struct Params : ShellParams
{
  bool quark_smear_firstP = true; // a fermion is smeared first whatever this says
};
void read(XMLReader& xml, const std::string& path, Params& param);
void write(XMLWriter& xml, const std::string& path, const Params& param);
} // namespace Kestrel::ShellQuarkSinkSmearingEnv
