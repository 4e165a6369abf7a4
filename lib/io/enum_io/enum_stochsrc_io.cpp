/*
 * Gives the thirteen values of VolSrc their XML keywords and converts in both directions through a
 * map that is filled once, when registered is initialized.
 */
#include "io/enum_io/enum_stochsrc_io.h"

#include "io/enum_io/enum_type_map.h"

namespace Kestrel {
namespace StochSrcEnv {
const std::string typeIDString = "StochSrc";

bool registerAll()
{
  // Each keyword is spelled like its enumerator, and a lookup needs the exact text: GAUSSIAN reads
  // as 1, while gaussian ends the run. A new enumerator needs a pair here too, or writing it ends
  // the run.
  return registerPairs<VolSrc>({{"Z2NOISE", Z2NOISE},
                                {"GAUSSIAN", GAUSSIAN},
                                {"T_DILUTE_GAUSS", T_DILUTE_GAUSS},
                                {"C_DILUTE_GAUSS", C_DILUTE_GAUSS},
                                {"P_DILUTE_GAUSS", P_DILUTE_GAUSS},
                                {"CT_DILUTE_GAUSS", CT_DILUTE_GAUSS},
                                {"CP_DILUTE_GAUSS", CP_DILUTE_GAUSS},
                                {"PT_DILUTE_GAUSS", PT_DILUTE_GAUSS},
                                {"MOD_T_DILUTE_GAUSS", MOD_T_DILUTE_GAUSS},
                                {"CORNER_DILUTE_GAUSS", CORNER_DILUTE_GAUSS},
                                {"COR_DBL_T_DILUTE_GAUSS", COR_DBL_T_DILUTE_GAUSS},
                                {"COR_MOD_DBL_T_DILUTE_GAUSS", COR_MOD_DBL_T_DILUTE_GAUSS},
                                {"C_MOD_T_DILUTE_GAUSS", C_MOD_T_DILUTE_GAUSS}});
}
const bool registered = registerAll();
} // namespace StochSrcEnv

void read(XMLReader& xml, const std::string& path, VolSrc& value)
{
  readEnum(xml, path, value, StochSrcEnv::typeIDString);
}
void write(XMLWriter& xml, const std::string& path, const VolSrc& value)
{
  writeEnum(xml, path, value, StochSrcEnv::typeIDString);
}
} // namespace Kestrel
