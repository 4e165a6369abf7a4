// How many files a lattice record file is spread over.
#pragma once

#include "kestrel.h"

namespace Kestrel {
namespace WrenVolfmtEnv {
extern const std::string typeIDString;
extern const bool registered;
bool registerAll();
} // namespace WrenVolfmtEnv

void read(XMLReader& xml, const std::string& path, Wren_volfmt_t& value);
void write(XMLWriter& xml, const std::string& path, const Wren_volfmt_t& value);
} // namespace Kestrel
