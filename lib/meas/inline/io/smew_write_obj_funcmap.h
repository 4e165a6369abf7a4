// Writes an object of the store into a Smew file, by the name of its type.
#pragma once

#include "functionmap.h"
#include "kestrel.h"

namespace Kestrel {
namespace SmewWriteObjCallMapEnv {
struct DumbDisambiguator;
bool registerAll();
} // namespace SmewWriteObjCallMapEnv

using SmewWriteObjCallMap = SingletonHolder<
    FunctionMap<SmewWriteObjCallMapEnv::DumbDisambiguator,
                void(const std::string& id, const std::string& file, int j_decay, int t_start, int t_end)>>;
} // namespace Kestrel
