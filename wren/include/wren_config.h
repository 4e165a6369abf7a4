// The dimensions that every field type is built on.
#pragma once

namespace Wren {
inline constexpr int Nd = 4; // space-time directions; direction 3 is time
inline constexpr int Nc = 3; // colours
inline constexpr int Ns = 4; // spins
} // namespace Wren
