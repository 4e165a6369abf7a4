// Messages that name the node they come from, the fatal exit, and small helpers of the library.
#pragma once

#include "wren_arrays.h"

#include <sstream>
#include <string>

namespace Wren {
// printf formats. The first prints to standard output, the others to standard error, on every process that calls.
[[gnu::format(printf, 1, 2)]] void Wren_info(const char* format, ...);
[[gnu::format(printf, 1, 2)]] void Wren_error(const char* format, ...);

// Also ends the run on every process with status 1; one process may call it alone.
[[noreturn, gnu::format(printf, 1, 2)]] void Wren_error_exit(const char* format, ...);

// One plain line, on the console of the primary node or else behind the name of the node that fails; then as above.
[[noreturn]] void Wren_error_exit_console(const char* message);

// Ends the run with one line on the console, for what all processes know to be wrong, or the primary node alone.
[[noreturn]] void abortRun(const std::string& line);
template <class... Text> [[noreturn]] void abortRun(const Text&... text)
{
  std::ostringstream line;
  line.precision(15);
  (line << ... << text);
  abortRun(line.str());
}

// Accepted and without effect.
void Wren_verbose(bool verbose);

// The distinct values in the order in which they first appear.
multi1d<int> uniquify_list(const multi1d<int>& list);
} // namespace Wren
