/*
 * Reads the parameters of the domain-wall actions and binds each action class to its parameter
 * type and name. One helper, readWall, reads the wall for all these types, with a prefix that says
 * where it stands.
 */
#include "dwf_fermact_array_w.h"

#include "io/members.h"

namespace Kestrel {
namespace {
// What describes the wall stands under the prefix, the mass always in the action's own group.
void readWall(XMLReader& group, const std::string& prefix, DWFermActParams& param)
{
  read(group, prefix + "OverMass", param.OverMass);
  read(group, "Mass", param.Mass);
  read(group, prefix + "N5", param.N5);
  Members(group).optional(prefix + "a5", param.a5);
}
} // namespace

DWFermActParams::DWFermActParams(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  readWall(group, "", *this);
}

UnprecDWFermActArrayParams::UnprecDWFermActArrayParams(XMLReader& xml, const std::string& path)
    : DWFermActParams(xml, path)
{
  // The group opened by the base constructor is local to it, so the path is opened again for the
  // one further element.
  XMLReader group(xml, path);
  Members(group).optional("AnisoParam", anisoParam);
}

// The base gets no xml, because its constructor would look for the wall without the prefix. With
// ChiralParam present, OverMass is read from ChiralParam/OverMass, but Mass still from Mass.
EvenOddPrecDWFermActArrayParams::EvenOddPrecDWFermActArrayParams(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  readWall(group, group.count("ChiralParam") > 0 ? "ChiralParam/" : "", *this);
  int NWilsVec = 0; // without effect, but it has to be a number
  Members(group).optional("ChiralParam/NWilsVec", NWilsVec);
  Members(group).optional("AnisoParam", anisoParam);
}

DEFINE_FERMACT_5D(EvenOddPrecDWFermActArray, EvenOddPrecDWFermActArrayParams, "DWF")
DEFINE_FERMACT_5D(UnprecDWFermActArray, UnprecDWFermActArrayParams, "UNPRECONDITIONED_DWF")
DEFINE_FERMACT_5D(EvenOddPrecOvDWFermActArray, EvenOddPrecOvDWFermActArrayParams, "OVDWF")
DEFINE_FERMACT_5D(UnprecOvDWFermActArray, UnprecOvDWFermActArrayParams, "UNPRECONDITIONED_OVDWF")
} // namespace Kestrel
