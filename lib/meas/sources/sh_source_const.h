// The shell source: one site, smeared and perhaps displaced.
#pragma once

#include "meas/ends/end_params.h"
#include "meas/sources/site_source.h"

namespace Kestrel::ShellQuarkSourceConstEnv {
extern const std::string name;
bool registerAll();

struct Params : ShellParams
{
  bool quark_smear_lastP = true;
  int j_decay = -1;
  multi1d<int> t_srce = toArray(Coords{}); // the site

  Params() = default;
  Params(XMLReader& xml, const std::string& path);
  void writeXML(XMLWriter& xml, const std::string& path) const;
};

QuarkEnd endOf(const Params& param);
template <class T> using SourceConst = SiteSource<T, Params, endOf>;
} // namespace Kestrel::ShellQuarkSourceConstEnv
