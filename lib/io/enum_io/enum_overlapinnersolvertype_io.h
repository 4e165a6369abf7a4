// How the overlap operator's inner solver builds its solution.
#pragma once

#include "kestrel.h"

namespace Kestrel {
enum OverlapInnerSolverType { OVERLAP_INNER_CG_SINGLE_PASS = 0, OVERLAP_INNER_CG_DOUBLE_PASS = 1 };

namespace OverlapInnerSolverTypeEnv {
extern const std::string typeIDString;
extern const bool registered;
bool registerAll();
} // namespace OverlapInnerSolverTypeEnv

void read(XMLReader& xml, const std::string& path, OverlapInnerSolverType& value);
void write(XMLWriter& xml, const std::string& path, const OverlapInnerSolverType& value);
} // namespace Kestrel
