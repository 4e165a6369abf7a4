// Reads an object from a lattice record file into the store, by the name of its type.
#pragma once

#include "functionmap.h"
#include "kestrel.h"

namespace Kestrel {
namespace IbisReadObjCallMapEnv {
struct DumbDisambiguator;
bool registerAll();
} // namespace IbisReadObjCallMapEnv

using IbisReadObjCallMap =
    SingletonHolder<FunctionMap<IbisReadObjCallMapEnv::DumbDisambiguator,
                                void(const std::string& id, const std::string& file, Wren_serialparallel_t)>>;
} // namespace Kestrel
