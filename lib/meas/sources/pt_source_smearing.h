// The point source as a smearing of a given field: at most a displacement, backward.
#pragma once

#include "meas/ends/end_params.h"
#include "meas/ends/end_smearing.h"

namespace Kestrel::PointQuarkSourceSmearingEnv {
extern const std::string name;
bool registerAll();

struct Params : PointParams
{
  int j_decay = -1;

  Params() = default;
  Params(XMLReader& xml, const std::string& path);
  void writeXML(XMLWriter& xml, const std::string& path) const;
};

QuarkEnd endOf(const Params& param, bool fermion);
template <class T> using SourceSmear = EndSmearing<T, Params, endOf>;
} // namespace Kestrel::PointQuarkSourceSmearingEnv
