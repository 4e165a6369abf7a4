#include "dwf_fermact_array_w.h"

#include "register_fermact5d.h"

namespace Kestrel {
namespace {
template <class T> void readIfThere(XMLReader& group, const std::string& name, T& value)
{
  if (group.count(name) > 0) read(group, name, value);
}

// What describes the wall stands under the prefix, the mass always in the action's own group.
void readWall(XMLReader& group, const std::string& prefix, DWFermActParams& param)
{
  read(group, prefix + "OverMass", param.OverMass);
  read(group, "Mass", param.Mass);
  read(group, prefix + "N5", param.N5);
  readIfThere(group, prefix + "a5", param.a5);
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
  readIfThere(group, "AnisoParam", anisoParam);
}

EvenOddPrecDWFermActArrayParams::EvenOddPrecDWFermActArrayParams(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  readWall(group, group.count("ChiralParam") > 0 ? "ChiralParam/" : "", *this);
  int NWilsVec = 0; // without effect, but it has to be a number
  readIfThere(group, "ChiralParam/NWilsVec", NWilsVec);
  readIfThere(group, "AnisoParam", anisoParam);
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
