// Adds the wall-clock seconds of its own life to a total.
#pragma once

#include "kestrel.h"

namespace Kestrel {
class TimeSpent
{
public:
  explicit TimeSpent(double& total) : total(total) { watch.start(); }
  ~TimeSpent()
  {
    watch.stop();
    total += watch.getTimeInSeconds();
  }
  TimeSpent(const TimeSpent&) = delete;
  TimeSpent& operator=(const TimeSpent&) = delete;

private:
  double& total;
  StopWatch watch;
};
} // namespace Kestrel
