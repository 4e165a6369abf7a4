/*
 * Measures the microseconds between start and stop on the steady clock, which changes of the
 * system time do not disturb.
 */
#include "wren_stopwatch.h"

#include "wren_util.h"

#include <chrono>

namespace Wren {
namespace {
std::int64_t now()
{
  using namespace std::chrono;
  return duration_cast<microseconds>(steady_clock::now().time_since_epoch()).count();
}
} // namespace

void StopWatch::start()
{
  startTime = now();
  started = true;
  stopped = false;
}

void StopWatch::stop()
{
  if (!started) Wren_error_exit_console("Attempting to stop a non running stopwatch in StopWatch::stop()");
  stopTime = now();
  // The watch still counts as started, so another stop measures from the same start.
  stopped = true;
}

double StopWatch::getTimeInMicroseconds() const
{
  if (!started || !stopped) Wren_error_exit_console("Either stopwatch not started, or not stopped");
  return static_cast<double>(stopTime - startTime);
}
} // namespace Wren
