// The quark displacement that leaves the quark where it is.
#pragma once

#include "meas/smear/create_kind.h"
#include "meas/smear/quark_displacement.h"

namespace Kestrel::NoQuarkDisplacementEnv {
extern const std::string name;
bool registerAll();

struct Params
{
  Params() = default;
  // Nothing is read from the group, so its content cannot make this constructor fail.
  Params(XMLReader&, const std::string&) {}
  void writeXML(XMLWriter& xml, const std::string& path) const;
};

// Has the call signature of the other displacements, so callers need no special case; field, links
// and sign are ignored.
template <class T> class QuarkDisplace : public QuarkDisplacement<T>
{
public:
  explicit QuarkDisplace(const Params& = {}) {}
  void operator()(T&, const GaugeField&, PlusMinus) const override {}
};

KESTREL_QUARK_CREATORS(QuarkDisplacement, QuarkDisplace);
} // namespace Kestrel::NoQuarkDisplacementEnv
