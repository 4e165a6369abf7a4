/*
 * Spreads each site's block of doubles over the Nd link fields.
 */
#include "io/links_io.h"

namespace Kestrel {
void readLinks(BinaryReader& in, multi1d<LatticeColorMatrix>& u, bool reversed)
{
  constexpr int reals = 2 * Nc * Nc;
  readSites(in, {}, sizeof(double), Nd * reals, [&](int, int i, char* data) {
    // Swapped in place before the copy; with Nd = 4 and Nc = 3 that is 72 numbers.
    if (reversed) WrenUtil::byte_swap(data, sizeof(double), Nd * reals);
    for (int mu = 0; mu < Nd; ++mu)
      std::memcpy(&u[mu].elem(i), data + mu * reals * sizeof(double), reals * sizeof(double));
  });
}
} // namespace Kestrel
