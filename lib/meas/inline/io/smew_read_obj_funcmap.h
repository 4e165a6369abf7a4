// Reads an object from a Smew file into the store, by the name of its type.
#pragma once

#include "functionmap.h"
#include "kestrel.h"

namespace Kestrel {
namespace SmewReadObjCallMapEnv {
struct DumbDisambiguator;
bool registerAll();
} // namespace SmewReadObjCallMapEnv

using SmewReadObjCallMap = SingletonHolder<
    FunctionMap<SmewReadObjCallMapEnv::DumbDisambiguator, void(const std::string& id, const std::string& file)>>;
} // namespace Kestrel
