#include "dwf_fermact_array_w.h"

#include "io/members.h"
#include "register_fermact5d.h"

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
  XMLReader group(xml, path);
  Members(group).optional("AnisoParam", anisoParam);
}

EvenOddPrecDWFermActArrayParams::EvenOddPrecDWFermActArrayParams(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  readWall(group, group.count("ChiralParam") > 0 ? "ChiralParam/" : "", *this);
  int NWilsVec = 0; // without effect, but it has to be a number
  Members(group).optional("ChiralParam/NWilsVec", NWilsVec);
  Members(group).optional("AnisoParam", anisoParam);
}

namespace EvenOddPrecDWFermActArrayEnv {
const std::string name = "DWF";
bool registerAll() { return registerFermAct5D<EvenOddPrecDWFermActArray, EvenOddPrecDWFermActArrayParams>(name); }
} // namespace EvenOddPrecDWFermActArrayEnv

namespace UnprecDWFermActArrayEnv {
const std::string name = "UNPRECONDITIONED_DWF";
bool registerAll() { return registerFermAct5D<UnprecDWFermActArray, UnprecDWFermActArrayParams>(name); }
} // namespace UnprecDWFermActArrayEnv

namespace EvenOddPrecOvDWFermActArrayEnv {
const std::string name = "OVDWF";
bool registerAll() { return registerFermAct5D<EvenOddPrecOvDWFermActArray, EvenOddPrecOvDWFermActArrayParams>(name); }
} // namespace EvenOddPrecOvDWFermActArrayEnv

namespace UnprecOvDWFermActArrayEnv {
const std::string name = "UNPRECONDITIONED_OVDWF";
bool registerAll() { return registerFermAct5D<UnprecOvDWFermActArray, UnprecOvDWFermActArrayParams>(name); }
} // namespace UnprecOvDWFermActArrayEnv
} // namespace Kestrel
