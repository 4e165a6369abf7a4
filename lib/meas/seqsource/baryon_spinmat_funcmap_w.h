// The spin matrices of baryons by name.
#pragma once

#include "functionmap.h"
#include "kestrel.h"

namespace Kestrel::BaryonSpinMatrixEnv {
struct DumbDisambiguator
{
};

// Those with a direction read it as "k" in the group at the path.
using SpinMatrixMap = SingletonHolder<FunctionMap<DumbDisambiguator, SpinMatrix(XMLReader&, const std::string& path)>>;

bool registerAll();
} // namespace Kestrel::BaryonSpinMatrixEnv
