// Fills new objects of the store with Gaussian noise, by the name of their type.
#pragma once

#include "functionmap.h"
#include "kestrel.h"

namespace Kestrel {
namespace GaussianInitObjCallMapEnv {
struct DumbDisambiguator;
bool registerAll();
} // namespace GaussianInitObjCallMapEnv

using GaussianInitObjCallMap =
    SingletonHolder<FunctionMap<GaussianInitObjCallMapEnv::DumbDisambiguator, void(const std::string& id)>>;
} // namespace Kestrel
