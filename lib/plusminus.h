// Whether a linear operator is applied or its adjoint.
#pragma once

namespace Kestrel {
enum PlusMinus { PLUS = 1, MINUS = -1 };

constexpr PlusMinus opposite(PlusMinus isign) { return isign == PLUS ? MINUS : PLUS; }
} // namespace Kestrel
