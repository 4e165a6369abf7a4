/*
 * Keeps the names of a run's files and opens the output and the log on first use. The setters only
 * store a name, and each getter joins it to the directory in force at that moment, so names and
 * directory can be set in any order. They must be set before the first request for a writer: from
 * then on its flag keeps it on the file it has, and a later name changes only what the getters
 * return.
 */
#include "io/run_files.h"

#include "io/file_uses.h"
#include "singleton.h"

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
  // With cwd at its initial ".", the name DATA becomes ./DATA, while ../DATA and /tmp/DATA stay as
  // they are.
  const bool complete = !name.empty() && (name[0] == '.' || name[0] == '/');
  return complete ? name : cwd + "/" + name;
}

template <class File> XMLFileWriter& openOnce(bool& opened, const std::string& name)
{
  // The flag belongs to one writer and is set only after open has succeeded, so later calls skip
  // the opening and ignore name.
  if (!opened) {
    try {
      File::Instance().open(name, true);
    } catch (...) {
      abortRun("Unable to open ", name);
    }
    opened = true;
  }
  return File::Instance();
}
} // namespace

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

void closeRunFiles()
{
  // The flag is tested first because getXMLOutputInstance would open a file that the run has not
  // used, just to close it.
  if (xmlOutputP) getXMLOutputInstance().close();
  if (xmlLogP) getXMLLogInstance().close();
}

void reserveRunFiles()
{
  const FileUser run;
  // The paths are worked out here and now, so a name or directory set later is not covered.
  run.reads("run's input file", getXMLInputFileName());
  run.writes("run's output file", getXMLOutputFileName());
}
} // namespace Kestrel
