#include "wren_util.h"

#include "skua.h"
#include "wren_init.h"
#include "wren_stdio.h"

#include <unistd.h>

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <vector>

namespace Wren {
namespace {
// One write a line, so that lines of several processes do not mix. Works without free memory; what is too long is cut.
[[gnu::format(printf, 3, 0)]] void printLine(std::FILE* stream, const char* kind, const char* format,
                                             std::va_list arguments)
{
  char host[256] = "";
  gethostname(host, sizeof host - 1);
  char message[1024];
  std::vsnprintf(message, sizeof message, format, arguments);
  char line[1536];
  std::snprintf(line, sizeof line, "Wren m%d,n%d@%.255s %s:  %s\n", Skua_get_node_number(), Skua_get_number_of_nodes(),
                host, kind, message);
  std::fputs(line, stream);
  std::fflush(stream);
}
} // namespace

void Wren_info(const char* format, ...)
{
  std::va_list arguments;
  va_start(arguments, format);
  printLine(stdout, "info", format, arguments);
  va_end(arguments);
}

void Wren_error(const char* format, ...)
{
  std::va_list arguments;
  va_start(arguments, format);
  printLine(stderr, "error", format, arguments);
  va_end(arguments);
}

void Wren_error_exit(const char* format, ...)
{
  std::va_list arguments;
  va_start(arguments, format);
  printLine(stderr, "fatal error", format, arguments);
  va_end(arguments);
  Wren_abort(1);
}

void Wren_error_exit_console(const char* message)
{
  if (!Skua_is_primary_node()) Wren_error_exit("%s", message);
  WrenIO::cerr << message << std::endl;
  Wren_abort(1);
}

void abortRun(const std::string& line)
{
  WrenIO::cerr << line + "\n"; // in one piece: other lines come at the same time
  Wren_abort(1);
}

void Wren_verbose(bool) {}

multi1d<int> uniquify_list(const multi1d<int>& list)
{
  std::vector<int> distinct;
  for (int x : list)
    // Lists hold long runs of few values: the last one found is looked at first.
    if (std::find(distinct.rbegin(), distinct.rend(), x) == distinct.rend()) distinct.push_back(x);
  multi1d<int> result(static_cast<int>(distinct.size()));
  std::copy(distinct.begin(), distinct.end(), result.begin());
  return result;
}

void Internal::arrayMisused(const char* message)
{
  std::fputs(message, stderr);
  Wren_abort(1);
}

void Internal::arrayWithoutMemory(const char* message) { Wren_error_exit("%s", message); }
} // namespace Wren
