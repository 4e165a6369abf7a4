#include "init/kestrel_init.h"

#include "singleton.h"

#include <csignal>

namespace Kestrel {
namespace {
std::string input_filename = "DATA";
std::string output_filename = "XMLDAT";
std::string log_filename = "XMLLOG";
std::string cwd = ".";
bool xmlOutputP = false; // opened
bool xmlLogP = false;

using OutputFile = SingletonHolder<XMLFileWriter, CreateUsingNew, DefaultLifetime1, SingleThreaded>;
using LogFile = SingletonHolder<XMLFileWriter, CreateUsingNew, DefaultLifetime2, SingleThreaded>;

std::string constructFileName(const std::string& name)
{
  const bool complete = !name.empty() && (name[0] == '.' || name[0] == '/');
  return complete ? name : cwd + "/" + name;
}

struct Option
{
  const char* shortForm;
  const char* longForm;
  std::string* value;
  std::string (*current)();
  const char* meaning;
};

const Option options[] = {
    {"-i", "--kestrel-i", &input_filename, getXMLInputFileName, "xml input file name"},
    {"-o", "--kestrel-o", &output_filename, getXMLOutputFileName, "xml output file name"},
    {"-l", "--kestrel-l", &log_filename, getXMLLogFileName, "xml log file name"},
    {"-cwd", "--kestrel-cwd", &cwd, getCWD, "directory that relative file names start from"},
};

[[noreturn]] void printUsage(const std::string& program)
{
  const auto line = [](const std::string& form, std::size_t width) -> auto&
  {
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

template <class File> XMLFileWriter& openOnce(bool& opened, const std::string& name)
{
  if (!opened) {
    try {
      File::Instance().open(name, true);
    } catch (...) {
      WrenIO::cerr << "Unable to open " << name << std::endl;
      Wren_abort(1);
    }
    opened = true;
  }
  return File::Instance();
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
      if (i + 1 == *argc) {
        WrenIO::cerr << "Error: dangling " << option.shortForm << " specified. " << std::endl;
        Wren_abort(1);
      }
      *option.value = (*argv)[++i];
      break;
    }
  }
}

void finalize()
{
  if (!Wren_isInitialized()) return;
  if (xmlOutputP) getXMLOutputInstance().close();
  if (xmlLogP) getXMLLogInstance().close();
  Wren_finalize();
}

void abort(int status) { Wren_abort(status); }

void setXMLInputFileName(const std::string& name) { input_filename = name; }
void setXMLOutputFileName(const std::string& name) { output_filename = name; }
void setXMLLogFileName(const std::string& name) { log_filename = name; }
void setCWD(const std::string& directory) { cwd = directory; }

std::string getXMLInputFileName() { return constructFileName(input_filename); }
std::string getXMLOutputFileName() { return constructFileName(output_filename); }
std::string getXMLLogFileName() { return constructFileName(log_filename); }
std::string getCWD() { return cwd; }

XMLFileWriter& getXMLOutputInstance() { return openOnce<OutputFile>(xmlOutputP, getXMLOutputFileName()); }
XMLFileWriter& getXMLLogInstance() { return openOnce<LogFile>(xmlLogP, getXMLLogFileName()); }
} // namespace Kestrel
