/*
 * Runs a program's tests on Skua alone, with message passing started before them and finalized
 * after them.
 */
#include "support/test_main.h"

#include "skua.h"

int main(int argc, char** argv)
{
  const auto start = [](int* argc, char*** argv) {
    Skua_thread_level_t provided;
    Skua_init_msg_passing(argc, argv, Skua_THREAD_SINGLE, &provided);
    return Skua_get_node_number();
  };
  return runTests(argc, argv, start, [] { Skua_finalize_msg_passing(); });
}
