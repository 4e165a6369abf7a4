// Messages that name the node they come from, the fatal exit, and small helpers of the library.
#pragma once

#include "wren_arrays.h"

#include <sstream>
#include <string>

namespace Wren {
// Prints a message on standard output, behind the name of the node that calls. The format is that of printf.
[[gnu::format(printf, 1, 2)]] void Wren_info(const char* format, ...);

// Prints a message on standard error, behind the name of the node that calls. The format is that of printf.
[[gnu::format(printf, 1, 2)]] void Wren_error(const char* format, ...);

// Prints a message on standard error and ends the run on every process with status 1. One process may call it alone.
[[noreturn, gnu::format(printf, 1, 2)]] void Wren_error_exit(const char* format, ...);

// Prints a message and ends the run on every process with status 1. Any node but the primary one puts its name before
// the message.
[[noreturn]] void Wren_error_exit_console(const char* message);

// Prints one line on the console and ends the run with status 1. The primary node has to call this, since it alone
// prints; other nodes may call it too.
[[noreturn]] void abortRun(const std::string& line);
template <class... Text> [[noreturn]] void abortRun(const Text&... text)
{
  std::ostringstream line;
  line.precision(15);
  (line << ... << text);
  abortRun(line.str());
}

// Has no effect.
void Wren_verbose(bool verbose);

// The distinct values of a list, in the order in which they first appear.
multi1d<int> uniquify_list(const multi1d<int>& list);
} // namespace Wren
