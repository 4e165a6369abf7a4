/*
 * Starts and stops the lattice library around a run, and reads the command line in between. One
 * table joins both spellings of an option to its setter, getter and meaning, so the parser and the
 * help text work from the same list.
 */
#include "init/kestrel_init.h"

#include <csignal>

namespace Kestrel {
namespace {
struct Option
{
  const char* shortForm;
  const char* longForm;
  void (*set)(const std::string&);
  std::string (*current)();
  const char* meaning;
};

const Option options[] = {
    {"-i", "--kestrel-i", setXMLInputFileName, getXMLInputFileName, "xml input file name"},
    {"-o", "--kestrel-o", setXMLOutputFileName, getXMLOutputFileName, "xml output file name"},
    {"-l", "--kestrel-l", setXMLLogFileName, getXMLLogFileName, "xml log file name"},
    {"-cwd", "--kestrel-cwd", setCWD, getCWD, "directory that relative file names start from"},
};

// Shows the values as they are when help is met. Arguments are handled from left to right, so "-i
// a.xml -h" lists a.xml as the input, while "-h -i a.xml" lists the default.
[[noreturn]] void printUsage(const std::string& program)
{
  const auto line = [](const std::string& form, std::size_t width) -> auto&
  {
    // The form must not be longer than width: the difference is unsigned and would wrap to a huge
    // count. The longest one, "--kestrel-cwd", has 13 characters and gets one blank at width 14.
    return WrenIO::cerr << "   " << form << std::string(width - form.size(), ' ');
  };
  WrenIO::cerr << "Usage: " << program << "  <options>\n";
  line("-h", 13) << "help\n";
  line("--help", 13) << "help\n";
  for (const Option& option : options) {
    line(option.shortForm, 13) << "[" << option.current() << "]  " << option.meaning << "\n";
    line(option.longForm, 14) << "[" << option.current() << "]  " << option.meaning << "\n";
  }
  WrenIO::cerr << std::endl;
  Wren_abort(0);
}
} // namespace

void initialize(int* argc, char*** argv)
{
  if (!Wren_isInitialized()) Wren_initialize(argc, argv);
  std::signal(SIGXFSZ, SIG_IGN); // a limit on the size of files then shows as a failed write, with the file's name

  for (int i = 0; i < *argc; ++i) {
    const std::string argument = (*argv)[i];
    if (argument == "-h" || argument == "--help") printUsage((*argv)[0]);
    for (const Option& option : options) {
      if (argument != option.shortForm && argument != option.longForm) continue;
      // An option in last place has no value to take.
      if (i + 1 == *argc) abortRun("Error: dangling ", option.shortForm, " specified. ");
      // Stepping over the value keeps it from being read as an option: "-o -h" names the output
      // "-h" and prints no help.
      option.set((*argv)[++i]);
      break;
    }
  }
}

void finalize()
{
  if (!Wren_isInitialized()) return;
  // Comes first, so the files are closed while the library is still running.
  closeRunFiles();
  Wren_finalize();
}

void abort(int status) { Wren_abort(status); }
} // namespace Kestrel
