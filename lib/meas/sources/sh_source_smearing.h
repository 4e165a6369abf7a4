// The shell source as a smearing of a given field: the adjoint of the shell sink.
#pragma once

#include "meas/sinks/end_params.h"

namespace Kestrel::ShellQuarkSourceSmearingEnv {
extern const std::string name;
bool registerAll();

struct Params : ShellParams
{
  bool quark_smear_lastP = true;
  int j_decay = -1;
};
void read(XMLReader& xml, const std::string& path, Params& param);
void write(XMLWriter& xml, const std::string& path, const Params& param);
} // namespace Kestrel::ShellQuarkSourceSmearingEnv
