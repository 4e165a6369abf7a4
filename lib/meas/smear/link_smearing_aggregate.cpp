/*
 * Turns an XML group into a link smearing and applies it to a gauge field in place. A group
 * carries its XML text and the name of its kind, and smearLinks() has the factory build the object
 * from both. The kinds get into that factory through registerAll(), so it has to run before
 * smearLinks().
 */
#include "meas/smear/link_smearing_aggregate.h"

#include "handle.h"
#include "meas/smear/ape_link_smearing.h"
#include "meas/smear/hyp_link_smearing.h"
#include "meas/smear/no_link_smearing.h"
#include "meas/smear/stout_link_smearing.h"
#include "registration.h"
#include "util/gauge/unit_check.h"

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
  write(xml, "LinkSmearing", NoLinkSmearingEnv::Params());
  return {xml.printCurrentContext(), NoLinkSmearingEnv::name, ""};
}

GroupXML_t reader(XMLReader& param)
{
  return param.count("LinkSmearing") > 0 ? readXMLGroup(param, "LinkSmearing", "LinkSmearingType") : nullXMLGroup();
}
} // namespace LinkSmearingEnv

void smearLinks(GaugeField& u, const GroupXML_t& link_smearing)
{
  // The caller's path is replaced: the XML is read from the tag that nullXMLGroup() writes as
  // well.
  const GroupXML_t group{link_smearing.xml, link_smearing.id, "/LinkSmearing"};
  const Handle<LinkSmearing> smear(createFromGroup<LinkSmearingFactory>(group));
  (*smear)(u);
  // The kind NONE changes no link, so it is spared the check.
  if (group.id != NoLinkSmearingEnv::name) requireFiniteLinks(u, group.id);
}
} // namespace Kestrel
