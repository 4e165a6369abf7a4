// Random fields. Every number of a site is its own element of one long sequence, chosen by the site's place in the
// whole lattice: a field is the same on any number of nodes, and no node asks another.
#pragma once

#include "wren_types.h"

#include <cmath>
#include <cstdint>

namespace Wren {
namespace RNG {

// A bit mask: x & modulusMask is x modulo 2^47. The random numbers follow the sequence x -> ran_mult x mod 2^47.
inline constexpr std::uint64_t modulusMask = (std::uint64_t(1) << 47) - 1;
inline constexpr std::uint64_t ran_mult = 0x4C65DA2C866D;

constexpr std::uint64_t times(std::uint64_t a, std::uint64_t b) { return a * b & modulusMask; }
constexpr std::uint64_t power(std::uint64_t a, std::uint64_t n)
{
  std::uint64_t result = 1;
  for (; n > 0; n /= 2, a = times(a, a))
    if (n % 2) result = times(result, a);
  return result;
}

// The number of binary digits of n, at least one.
int numbits(int n);

// The random number in [0, 1] that belongs to a seed: seed / 2^47. Computed in four steps of single precision, which
// fix its rounding.
WREN_INLINE float seedToFloat(std::uint64_t seed)
{
  float d = float(seed & 4095) * 0x1p-12f;
  d = (float(seed >> 12 & 4095) + d) * 0x1p-12f;
  d = (float(seed >> 24 & 4095) + d) * 0x1p-12f;
  return (float(seed >> 36) + d) * 0x1p-11f;
}

void initRNG();        // computes the tables of the current layout
void initDefaultRNG(); // calls initRNG() and sets the seed 11
void setrn(const Seed& seed);
void savern(Seed& seed);

// Draws a random number from `skewed`, a site's own seed. Then multiplies `skewed` and `seed`, the seed of the whole
// lattice, by `multiplier`, which makes them ready for the next draw.
float sranf(Seed& seed, Seed& skewed, const Seed& multiplier);

namespace Internal {
std::uint64_t seed();
std::uint64_t stride();                 // the multiplier from one number of a site to its next
const std::uint64_t* siteMultipliers(); // for each site, the multiplier from the seed to its first number
void advance(int numbersPerSite);       // moves the seed past the numbers of a whole field
} // namespace Internal
} // namespace RNG

// Computes the formula seedToFloat(seeds) at one site: the random number that belongs to the seed there.
struct FnSeedToFloat
{
  template <class T> WREN_INLINE RealSite<float> operator()(const PScalar<PSeed<T>>& seed) const
  {
    return scalar(scalar(RScalar(RNG::seedToFloat(seed.elem().value()))));
  }
};
template <Operand A> WREN_INLINE auto seedToFloat(const A& seed) { return apply(FnSeedToFloat(), seed); }

// Fills a field with uniform random numbers from 0 to 1.
template <class T> void random(OLattice<T>& f, const Subset& s = all)
{
  const std::uint64_t seed = RNG::Internal::seed(), stride = RNG::Internal::stride();
  const std::uint64_t* const first = RNG::Internal::siteMultipliers();
  forEachSite(s, [&](int i) {
    std::uint64_t x = RNG::times(seed, first[i]);
    for (int k = 0; k < numbers<T>; ++k, x = RNG::times(x, stride)) numbersOf(f.elem(i))[k] = RNG::seedToFloat(x);
  });
  RNG::Internal::advance(numbers<T>);
}

// Fills a field with normal random numbers of variance 1. Moves the seed on by two uniform numbers for each number of
// the field, though only half of them are used.
template <class T> void gaussian(OLattice<T>& f, const Subset& s = all)
{
  static_assert(numbers<T> % 2 == 0, "normal numbers come in pairs");
  const std::uint64_t seed = RNG::Internal::seed(),
                      stride = RNG::times(RNG::Internal::stride(), RNG::Internal::stride());
  RNG::Internal::advance(numbers<T>);
  const std::uint64_t seed2 = RNG::Internal::seed();
  const std::uint64_t* const first = RNG::Internal::siteMultipliers();
  forEachSite(s, [&](int i) {
    std::uint64_t x1 = RNG::times(seed, first[i]), x2 = RNG::times(seed2, first[i]);
    for (int k = 0; k < numbers<T>; k += 2, x1 = RNG::times(x1, stride), x2 = RNG::times(x2, stride)) {
      const double angle = 6.283185307 * RNG::seedToFloat(x2); // nine digits, as in all fields drawn so far
      const double radius = std::sqrt(-2 * std::log(double(RNG::seedToFloat(x1))));
      numbersOf(f.elem(i))[k] = radius * std::cos(angle);
      numbersOf(f.elem(i))[k + 1] = radius * std::sin(angle);
    }
  });
  RNG::Internal::advance(numbers<T>);
}

} // namespace Wren
