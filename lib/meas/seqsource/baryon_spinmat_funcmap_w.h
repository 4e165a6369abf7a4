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

// Makes spin matrices of baryons by name: "Cg5" joins two quarks to a diquark, "Tunpol" projects the third quark. A
// matrix with a direction, like "Cgk", reads it from the element "k" at path.
using BaryonSpinMatrixMap = SingletonHolder<
    FunctionMap<BaryonSpinMatrixEnv::DumbDisambiguator, SpinMatrix(XMLReader&, const std::string& path)>>;
} // namespace Kestrel
