// All quark displacements, and the group by which parameters choose one.
#pragma once

#include "io/xml_group_reader.h"
#include "meas/smear/quark_displacement.h"

namespace Kestrel {
namespace QuarkDisplacementEnv {
bool registerAll();
GroupXML_t nullXMLGroup(); // no displacement

// The group "Displacement" among the parameters of a source or sink, else no displacement. Version 1 of these has the
// length and direction of a simple one instead.
GroupXML_t reader(XMLReader& param, int version);
} // namespace QuarkDisplacementEnv

// Displaces the quark in place as a group "Displacement" says.
template <class T> void displaceQuark(T& quark, const GaugeField& u, const GroupXML_t& displacement, PlusMinus isign)
{
  const GroupXML_t group{displacement.xml, displacement.id, "/Displacement"};
  const std::unique_ptr<QuarkDisplacement<T>> displace(createFromGroup<QuarkDisplacementFactory<T>>(group));
  (*displace)(quark, u, isign);
}
} // namespace Kestrel
