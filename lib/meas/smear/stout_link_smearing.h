// The link smearing "STOUT_SMEAR".
#pragma once

#include "kestrel.h"

namespace Kestrel::StoutLinkSmearingEnv {
extern const std::string name;
bool registerAll();

// Versions 2 and 3.
struct Params
{
  Real link_smear_fact = 0.0; // the weight of every staple
  int link_smear_num = 0;     // steps
  multi1d<bool> smear_dirs;   // by direction: whether it is smeared, and in staples
};
void read(XMLReader& xml, const std::string& path, Params& param);
void write(XMLWriter& xml, const std::string& path, const Params& param);
} // namespace Kestrel::StoutLinkSmearingEnv
