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

// Makes a spin matrix of a baryon from its name: one that joins a diquark, like "Cg5", or a projector, like "Tunpol". A
// matrix that depends on a direction reads it from the element "k" of the XML group that the caller names.
using BaryonSpinMatrixMap = SingletonHolder<
    FunctionMap<BaryonSpinMatrixEnv::DumbDisambiguator, SpinMatrix(XMLReader&, const std::string& path)>>;
} // namespace Kestrel
