// Projection onto the algebra of SU(3).
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Replaces a by its traceless anti-Hermitian part.
void taproj(LatticeColorMatrix& a);

namespace TaprojEnv {
double getTime(); // seconds spent here since the program started
}
} // namespace Kestrel
