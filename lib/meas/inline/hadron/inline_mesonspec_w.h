// The measurement "MESON_SPECTRUM": meson correlators that the input composes term by term.
#pragma once

#include <string>

namespace Kestrel::InlineMesonSpecEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineMesonSpecEnv
