#include "wren_init.h"

#include "wren_config.h"
#include "wren_layout.h"
#include "wren_parscalar_specific.h"
#include "wren_profile.h"
#include "wren_stdio.h"
#include "wren_util.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <iostream>
#include <thread>
#include <utility>

namespace Wren {
namespace {
bool isInit = false;
void (*stepOnAbort)() = nullptr;

[[noreturn]] void startFailed(const char* reason)
{
  std::fprintf(stderr, "Wren_initialize: %s\n", reason);
  Wren_abort(1);
}

[[noreturn]] void printUsage(const char* program)
{
  std::fprintf(stderr,
               "Usage:    %s options\n"
               "options:\n"
               "    -h        help\n"
               "    -V        %%d [%d] verbose mode for Skua\n"
               "    -geom     %%d %%d %%d %%d [-1,-1,-1,-1] logical machine geometry\n",
               program, 0);
  Wren_abort(1);
}

int integer(const char* text)
{
  int value;
  const char* end = text + std::strlen(text);
  const auto [rest, error] = std::from_chars(text, end, value);
  if (error != std::errc() || rest != end)
    startFailed(("expected an integer after -geom, found \"" + std::string(text) + "\"").c_str());
  return value;
}
} // namespace

void Wren_initialize(int* argc, char*** argv)
{
  if (isInit) Wren_error_exit_console("Wren already inited");

  char** const begin = *argv;
  char** const end = begin + *argc;
  if (std::any_of(begin, end, [](const char* argument) { return !std::strcmp(argument, "-h"); })) printUsage(*begin);

  bool verbose = false;
  bool gridGiven = false;
  int grid[Nd] = {};
  for (char** argument = begin + 1; argument < end; ++argument) {
    if (!std::strcmp(*argument, "-V")) verbose = true;
    if (!std::strcmp(*argument, "-geom")) {
      if (end - argument <= Nd) startFailed("missing argument at the end");
      for (int& extent : grid) extent = integer(*++argument);
      gridGiven = true;
    }
  }

  if (!Skua_is_initialized()) {
    Skua_thread_level_t provided;
    if (Skua_init_msg_passing(argc, argv, Skua_THREAD_SINGLE, &provided) != Skua_SUCCESS)
      startFailed("Skua_init_msg_passing failed");
  }
  Skua_verbose(verbose); // its start-up resets the level

  if (gridGiven) {
    int dimensions = Nd;
    if (Internal::gridArch()) // whose geometry has extent 1 in the directions that it does not name
      while (dimensions > Skua_get_allocated_number_of_dimensions() && grid[dimensions - 1] == 1) --dimensions;
    if (Skua_declare_logical_topology(grid, dimensions) != Skua_SUCCESS)
      startFailed("Skua_declare_logical_topology failed");
  }
  Layout::init();
  isInit = true;

  // Error messages go out as whole lines: the launcher mixes what the processes print, piece by piece. Without a buffer
  // from here, stderr would keep the one of a single byte that its first use gave it.
  static char line[BUFSIZ];
  std::setvbuf(stderr, line, _IOLBF, sizeof line);
  std::cerr << std::nounitbuf;
  WrenIO::cin.init(std::cin);
  WrenIO::cout.init(std::cout);
  WrenIO::cerr.init(std::cerr);
  initProfile(__FILE__, __func__, __LINE__);
  WrenIO::cout << "Initialize done\n";
}

void Wren_finalize()
{
  if (!isInit) Wren_error_exit_console("Wren is not inited");
  printProfile();
  Skua_finalize_msg_passing();
  isInit = false;
}

void Wren_onAbort(void (*step)()) { stepOnAbort = step; }

void Wren_abort(int status)
{
  if (stepOnAbort) std::exchange(stepOnAbort, nullptr)();
  // What was printed before the end is seen: the abort leaves buffers as they are.
  std::cout.flush();
  std::cerr.flush();
  std::fflush(nullptr);
  // An error that all nodes see is told by the primary one, which the first abort ends: it goes first.
  if (!Skua_is_primary_node()) std::this_thread::sleep_for(std::chrono::milliseconds(500));
  Skua_abort(status);
}

bool Wren_isInitialized() { return isInit; }
void Wren_suspend() {}
void Wren_resume() {}
} // namespace Wren
