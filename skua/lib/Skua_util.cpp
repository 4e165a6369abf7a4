// Messages behind the name of their node, and the settings.
#include "Skua_mpi.h"

#include <string>
#include <utility>

// Prints each message behind the name of its node, and holds a few settings in par_machine. The
// printing functions differ only in stream and tag, and all pass their arguments on to
// Skua_fprintf_tag. They work before message passing starts too, with the defaults of node 0 of 1
// and an empty host name.
int Skua_fprintf_tag(std::FILE* stream, const char* tag, const char* format, std::va_list arguments)
{
  const std::string prefix = "Skua m" + std::to_string(par_machine.nodeid) + ",n" +
                             std::to_string(par_machine.num_nodes) + "@" + par_machine.host + tag + ":";
  char message[1024];
  const int length = std::vsnprintf(message, sizeof message, format, arguments);
  // Cuts the prefix at 127 characters, since the host name alone may be longer.
  std::fprintf(stream, "%.127s %s\n", prefix.c_str(), message);
  return length;
}

int Skua_fprintf(std::FILE* stream, const char* format, ...)
{
  std::va_list arguments;
  va_start(arguments, format);
  const int length = Skua_fprintf_tag(stream, "", format, arguments);
  va_end(arguments);
  return length;
}

int Skua_printf(const char* format, ...)
{
  std::va_list arguments;
  va_start(arguments, format);
  const int length = Skua_fprintf_tag(stdout, "", format, arguments);
  va_end(arguments);
  return length;
}

int Skua_info(const char* format, ...)
{
  std::va_list arguments;
  va_start(arguments, format);
  const int length = Skua_fprintf_tag(stdout, " info", format, arguments);
  va_end(arguments);
  return length;
}

// Only prints: it neither records a status nor ends the run, so callers return a code or abort
// themselves.
int Skua_error(const char* format, ...)
{
  std::va_list arguments;
  va_start(arguments, format);
  const int length = Skua_fprintf_tag(stderr, " error", format, arguments);
  va_end(arguments);
  return length;
}

// Stores the new level and hands back the old one, so a caller can restore it later.
int Skua_verbose(int level) { return std::exchange(par_machine.verbose, level); }
int Skua_profcontrol(int level) { return std::exchange(par_machine.proflevel, level); }

void Skua_reset_total_skua_time() { par_machine.total_skua_time = 0.0; }
double Skua_get_total_skua_time() { return par_machine.total_skua_time; }
