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

// Makes the spin matrices of baryons by name. One that has a direction reads it as "k" from the XML group at path.
using BaryonSpinMatrixMap = SingletonHolder<
    FunctionMap<BaryonSpinMatrixEnv::DumbDisambiguator, SpinMatrix(XMLReader&, const std::string& path)>>;
} // namespace Kestrel
