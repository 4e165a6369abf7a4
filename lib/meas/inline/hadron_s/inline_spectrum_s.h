// "SPECTRUM_S": mesons, nucleons and disconnected loops of asqtad quarks, from the gauge field alone.
#pragma once

#include <string>

namespace Kestrel::InlineStaggeredSpectrumEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineStaggeredSpectrumEnv
