// The quark smearing that leaves the quark as it is.
#pragma once

#include "meas/smear/create_kind.h"
#include "meas/smear/quark_smearing.h"

namespace Kestrel::NoQuarkSmearingEnv {
extern const std::string name;
bool registerAll();

struct Params
{
  Params() = default;
  Params(XMLReader&, const std::string&) {}
  void writeXML(XMLWriter& xml, const std::string& path) const;
};

template <class T> class QuarkSmear : public QuarkSmearing<T>
{
public:
  explicit QuarkSmear(const Params& = {}) {}
  void operator()(T&, const GaugeField&) const override {}
};

KESTREL_QUARK_CREATORS(QuarkSmearing, QuarkSmear);
} // namespace Kestrel::NoQuarkSmearingEnv
