// What the test programs share: one result line for all processes, and the cases that must end the run.
#pragma once

#include "support/fatal_cases.h"

#include "skua.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstring>

// On the nodes other than the first only failures are printed.
class FailurePrinter : public testing::EmptyTestEventListener
{
public:
  explicit FailurePrinter(int node) : node(node) {}
  void OnTestPartResult(const testing::TestPartResult& result) override
  {
    if (result.failed())
      std::fprintf(stderr, "node %d: %s:%d: %s\n", node, result.file_name(), result.line_number(), result.summary());
  }

private:
  int node;
};

template <class Start, class Stop> int runTests(int argc, char** argv, Start start, Stop stop)
{
  for (int i = 1; i < argc; ++i)
    if (!std::strcmp(argv[i], "--list-fatal")) {
      for (const auto& [name, fatal] : fatalCases()) std::printf("%s\t%s\n", name.c_str(), fatal.text.c_str());
      return 0;
    }
  testing::InitGoogleTest(&argc, argv);
  const int node = start(&argc, &argv);
  for (int i = 1; i < argc; ++i)
    if (!std::strncmp(argv[i], "--fatal=", 8)) {
      fatalCases().at(argv[i] + 8).body();
      Skua_barrier(); // where another process ends the run, this one waits for it here
      std::fprintf(stderr, "%s went on\n", argv[i] + 8);
      stop();
      return 0;
    }
  if (node != 0) {
    auto& listeners = testing::UnitTest::GetInstance()->listeners();
    delete listeners.Release(listeners.default_result_printer());
    listeners.Append(new FailurePrinter(node));
  }
  const int status = RUN_ALL_TESTS();
  stop();
  return status;
}
