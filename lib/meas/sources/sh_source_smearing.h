// The shell source as a smearing of a given field: the adjoint of the shell sink.
#pragma once

#include "meas/ends/end_params.h"
#include "meas/ends/end_smearing.h"

namespace Kestrel::ShellQuarkSourceSmearingEnv {
extern const std::string name;
bool registerAll();

struct Params : ShellParams
{
  bool quark_smear_lastP = true;
  int j_decay = -1;

  Params() = default;
  Params(XMLReader& xml, const std::string& path);
  void writeXML(XMLWriter& xml, const std::string& path) const;
};

QuarkEnd endOf(const Params& param, bool fermion);
template <class T> using SourceSmearing = EndSmearing<T, Params, endOf>;
} // namespace Kestrel::ShellQuarkSourceSmearingEnv
