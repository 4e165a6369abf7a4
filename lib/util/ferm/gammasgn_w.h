// Signs of products of gamma matrices.
#pragma once

namespace Kestrel {
// The sign s in Gamma(n) Gamma(m) = s Gamma(n xor m), for n and m from 0 to 15.
int gammaSgn(int n, int m);
} // namespace Kestrel
