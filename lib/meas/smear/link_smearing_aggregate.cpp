#include "meas/smear/link_smearing_aggregate.h"

#include "handle.h"
#include "meas/smear/ape_link_smearing.h"
#include "meas/smear/hyp_link_smearing.h"
#include "meas/smear/no_link_smearing.h"
#include "meas/smear/stout_link_smearing.h"
#include "registration.h"

namespace Kestrel {
namespace LinkSmearingEnv {
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      APELinkSmearingEnv::registerAll,
                                      HypLinkSmearingEnv::registerAll,
                                      NoLinkSmearingEnv::registerAll,
                                      StoutLinkSmearingEnv::registerAll,
                                  });
}

GroupXML_t nullXMLGroup()
{
  XMLBufferWriter xml;
  push(xml, "LinkSmearing");
  write(xml, "version", 1);
  write(xml, "LinkSmearingType", NoLinkSmearingEnv::name);
  pop(xml);
  return {xml.printCurrentContext(), NoLinkSmearingEnv::name, ""};
}

GroupXML_t reader(XMLReader& param)
{
  return param.count("LinkSmearing") > 0 ? readXMLGroup(param, "LinkSmearing", "LinkSmearingType") : nullXMLGroup();
}
} // namespace LinkSmearingEnv

void smearLinks(GaugeField& u, const GroupXML_t& link_smearing)
{
  const GroupXML_t group{link_smearing.xml, link_smearing.id, "/LinkSmearing"};
  const Handle<LinkSmearing> smear(createFromGroup<LinkSmearingFactory>(group));
  (*smear)(u);
}
} // namespace Kestrel
