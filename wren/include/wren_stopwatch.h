// A wall-clock timer. Reading a watch that was not started and stopped ends the run.
#pragma once

#include <cstdint>

namespace Wren {
class StopWatch
{
public:
  void reset() { started = stopped = false; }
  void start();
  void stop();

  double getTimeInMicroseconds() const;
  double getTimeInSeconds() const { return getTimeInMicroseconds() / 1e6; }

private:
  bool started = false;
  bool stopped = false;
  std::int64_t startTime = 0; // microseconds of a clock that is never set back
  std::int64_t stopTime = 0;
};
} // namespace Wren
