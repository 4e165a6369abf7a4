/*
 * Keeps one running seed and a multiplier for each site of the node. A site's multiplier depends
 * on its global place, not on its node, so the split of the lattice does not change it. initRNG
 * has to fill the multipliers after the layout is made.
 */
#include "wren_random.h"

#include "wren_stdio.h"
#include "wren_util.h"

#include <new>
#include <vector>

namespace Wren::RNG {

static Seed ran_seed;
static std::uint64_t ran_mult_n;
static std::vector<std::uint64_t> lattice_ran_mult;

// Counts binary digits: 5 goes through 2 to 1 and gives 3. Both 0 and 1 give 1.
int numbits(int n)
{
  int digits = 1;
  for (; n > 1; n /= 2) ++digits;
  return digits;
}

void initRNG()
{
  const auto& L = Layout::lattSize();
  // Sites use the powers 1 to the volume, so a step of one more passes them all.
  ran_mult_n = power(ran_mult, std::uint64_t(Layout::vol()) + 1);
  try {
    lattice_ran_mult.resize(Layout::sitesOnNode());
  } catch (const std::bad_alloc&) {
    Wren_error_exit("Unable to allocate ran_mult\n");
  }
  Layout::forEachSite([&](int i, const Coords& x) {
    const std::uint64_t place =
        x[0] + std::uint64_t(L[0]) * (x[1] + std::uint64_t(L[1]) * (x[2] + std::uint64_t(L[2]) * x[3]));
    lattice_ran_mult[i] = power(ran_mult, place + 1);
  });
  WrenIO::cout << "Finished init of RNG" << std::endl;
}

void initDefaultRNG()
{
  initRNG();
  setrn(11);
}

void setrn(const Seed& seed) { ran_seed = seed; }
void savern(Seed& seed) { seed = ran_seed; }

float sranf(Seed& seed, Seed& skewed, const Seed& multiplier)
{
  // The number is drawn before both seeds move on, so the first one comes from the skewed seed as
  // it was passed.
  const float number = *numbersOf(FnSeedToFloat()(skewed.elem()));
  seed *= multiplier;
  skewed *= multiplier;
  return number;
}

namespace Internal {
std::uint64_t seed()
{
  const std::uint64_t value = ran_seed.elem().elem().value() & modulusMask; // 0 0 0 2048 is 0 too
  if (value == 0) Wren_error_exit_console("RNG: the seed 0 0 0 0 gives no random numbers");
  return value;
}
std::uint64_t stride() { return ran_mult_n; }
const std::uint64_t* siteMultipliers() { return lattice_ran_mult.data(); }
void advance(int numbersPerSite)
{
  ran_seed = Seed(scalar(PSeed<RScalar<int>>(times(seed(), power(ran_mult_n, numbersPerSite)))));
}
} // namespace Internal

} // namespace Wren::RNG
