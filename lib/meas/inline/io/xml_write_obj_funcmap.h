// Writes an object of the store into an XML file, number by number, by the name of its type.
#pragma once

#include "functionmap.h"
#include "kestrel.h"

namespace Kestrel {
namespace XMLWriteObjCallMapEnv {
struct DumbDisambiguator;
bool registerAll();
} // namespace XMLWriteObjCallMapEnv

using XMLWriteObjCallMap = SingletonHolder<
    FunctionMap<XMLWriteObjCallMapEnv::DumbDisambiguator, void(const std::string& id, const std::string& file)>>;
} // namespace Kestrel
