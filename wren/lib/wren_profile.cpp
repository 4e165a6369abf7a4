/*
 * Gives the system time in microseconds, cut to 32 bits, so it wraps about every 71.6 minutes.
 */
#include "wren_profile.h"

#include <chrono>
#include <cstdint>

int Wren::getClockTime()
{
  using namespace std::chrono;
  return static_cast<std::int32_t>(duration_cast<microseconds>(system_clock::now().time_since_epoch()).count());
}
