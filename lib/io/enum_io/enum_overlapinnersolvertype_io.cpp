/*
 * Translates between the names SINGLE_PASS and DOUBLE_PASS in XML and the values of
 * OverlapInnerSolverType.
 */
#include "io/enum_io/enum_overlapinnersolvertype_io.h"

#include "io/enum_io/enum_type_map.h"

namespace Kestrel {
namespace OverlapInnerSolverTypeEnv {
// Must stay above registered: constants in one file are initialised from top to bottom, so the
// string exists before registerAll() runs.
const std::string typeIDString = "OverlapInnerSolverType";

bool registerAll()
{
  return registerPairs<OverlapInnerSolverType>(
      {{"SINGLE_PASS", OVERLAP_INNER_CG_SINGLE_PASS}, {"DOUBLE_PASS", OVERLAP_INNER_CG_DOUBLE_PASS}});
}
const bool registered = registerAll();
} // namespace OverlapInnerSolverTypeEnv

void read(XMLReader& xml, const std::string& path, OverlapInnerSolverType& value)
{
  readEnum(xml, path, value, OverlapInnerSolverTypeEnv::typeIDString);
}
void write(XMLWriter& xml, const std::string& path, const OverlapInnerSolverType& value)
{
  writeEnum(xml, path, value, OverlapInnerSolverTypeEnv::typeIDString);
}
} // namespace Kestrel
