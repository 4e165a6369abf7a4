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

// Makes the spin matrices of baryons by name. A matrix that depends on a direction takes it from the element "k" of the
// XML group at path.
using BaryonSpinMatrixMap = SingletonHolder<
    FunctionMap<BaryonSpinMatrixEnv::DumbDisambiguator, SpinMatrix(XMLReader&, const std::string& path)>>;
} // namespace Kestrel
