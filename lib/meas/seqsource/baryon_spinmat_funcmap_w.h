// The spin matrices of baryons by name.
#pragma once

#include "functionmap.h"
#include "kestrel.h"

namespace Kestrel {
namespace BaryonSpinMatrixEnv {
struct DumbDisambiguator
{
};
bool registerAll();
} // namespace BaryonSpinMatrixEnv

// Those with a direction read it as "k" in the group at the path.
using BaryonSpinMatrixMap = SingletonHolder<
    FunctionMap<BaryonSpinMatrixEnv::DumbDisambiguator, SpinMatrix(XMLReader&, const std::string& path)>>;
} // namespace Kestrel
