/*
 * Runs a program's tests inside an initialized Wren, which is finalized after them.
 */
#include "support/test_main.h"

#include "wren.h"

int main(int argc, char** argv)
{
  const auto start = [](int* argc, char*** argv) {
    Wren::Wren_initialize(argc, argv);
    return Wren::Layout::nodeNumber();
  };
  return runTests(argc, argv, start, [] { Wren::Wren_finalize(); });
}
