#include "meas/smear/no_link_smearing.h"

#include "meas/smear/link_smearing.h"
#include "registration.h"

namespace Kestrel::NoLinkSmearingEnv {
namespace {
class LinkSmear : public LinkSmearing
{
  void operator()(GaugeField&) const override {}
};
LinkSmearing* createSource(XMLReader&, const std::string&) { return new LinkSmear; }
} // namespace

const std::string name = "NONE";
bool registerAll() { return registerKind<LinkSmearingFactory, createSource>(name); }
} // namespace Kestrel::NoLinkSmearingEnv
