/*
 * Checks the stopwatch and the flop counter against known intervals and counts. A stopwatch has to
 * be started, stopped and then read, in that order, and each fatal test breaks this order at one
 * point. The flop report is caught by pointing WrenIO::cout at a string stream during the call.
 */
#include "skua.h"
#include "support/fatal_cases.h"
#include "wren_flopcount.h"
#include "wren_profile.h"
#include "wren_stdio.h"
#include "wren_stopwatch.h"

#include <gtest/gtest.h>

#include <iostream>
#include <sstream>
#include <thread>

using namespace Wren;

TEST(Timers, StopWatch)
{
  StopWatch watch;
  const double before = Skua_time();
  const unsigned clock = getClockTime();
  watch.start();
  std::this_thread::sleep_for(std::chrono::milliseconds(20));
  watch.stop();
  const double outer = Skua_time() - before;
  EXPECT_GE(watch.getTimeInSeconds(), 0.02);
  // Unsigned subtraction gives the right distance even if the clock wraps in between; 20 ms are
  // 20000 of its units.
  EXPECT_GE(unsigned(getClockTime()) - clock, 20000u);
  EXPECT_LE(watch.getTimeInSeconds(), outer + 1e-4);
  EXPECT_DOUBLE_EQ(watch.getTimeInMicroseconds(), 1e6 * watch.getTimeInSeconds());
}

TEST(Timers, FlopCounterReportsNodeAndMachine)
{
  std::ostringstream text, expected;
  if (Skua_is_primary_node()) {
    const int nodes = Skua_get_number_of_nodes();
    expected << "Wren:FlopCount:cg Performance/CPU: t=2(s) Flops=2000000000 => 1000 Mflops/cpu.\n"
             << "Wren:FlopCount:cg Total performance:  " << 1000 * nodes << " Mflops = " << nodes
             << " Gflops = " << nodes / 1000.0 << " Tflops\n";
  }
  FlopCounter flops;
  flops.addFlops(7);
  flops.reset();
  flops.addFlops(500000000);
  const multi1d<int> sites(10);
  OrderedSubset subset;
  subset.make(0, 9, &sites, 0);
  // Sites 0 to 9 add 10 * 150000000 to the 500000000, the 7 being gone with the reset: 2000000000
  // in 2 s are 1000 Mflops.
  flops.addSiteFlops(150000000, subset);
  WrenIO::cout.init(text);
  flops.report("cg", 2.0);
  // The local stream dies with the test, so the output has to be turned back first.
  WrenIO::cout.init(std::cout);
  EXPECT_EQ(text.str(), expected.str());
}

FATAL_TEST(Timers, StopBeforeStart, "Attempting to stop a non running stopwatch in StopWatch::stop()")
{
  StopWatch().stop();
}
FATAL_TEST(Timers, ReadWhileRunning, "Either stopwatch not started, or not stopped")
{
  StopWatch watch;
  watch.start();
  watch.getTimeInSeconds();
}
FATAL_TEST(Timers, ReadAfterReset, "Either stopwatch not started, or not stopped")
{
  StopWatch watch;
  watch.start();
  watch.stop();
  watch.reset();
  watch.getTimeInSeconds();
}
