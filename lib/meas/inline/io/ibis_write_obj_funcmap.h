// Writes an object of the store into a lattice record file, by the name of its type.
#pragma once

#include "functionmap.h"
#include "kestrel.h"

namespace Kestrel {
namespace IbisWriteObjCallMapEnv {
struct DumbDisambiguator;
bool registerAll();
} // namespace IbisWriteObjCallMapEnv

using IbisWriteObjCallMap = SingletonHolder<
    FunctionMap<IbisWriteObjCallMapEnv::DumbDisambiguator,
                void(const std::string& id, const std::string& file, Wren_volfmt_t, Wren_serialparallel_t)>>;
} // namespace Kestrel
