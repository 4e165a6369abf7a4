// Start and end of a run, its command line, and the files that it names.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Starts the lattice library and reads the options:
//   -i, --kestrel-i FILE     input        (DATA)
//   -o, --kestrel-o FILE     output       (XMLDAT)
//   -l, --kestrel-l FILE     log          (XMLLOG)
//   -cwd, --kestrel-cwd DIR  where relative names start
//   --help
// What it doesn't know it ignores: the lattice library and the message passing have options of their own.
void initialize(int* argc, char*** argv);
void finalize(); // also closes the output
[[noreturn]] void abort(int status);

void setXMLInputFileName(const std::string& name);
void setXMLOutputFileName(const std::string& name);
void setXMLLogFileName(const std::string& name);
void setCWD(const std::string& directory);

// The directory goes before names that begin with neither "." nor "/".
std::string getXMLInputFileName();
std::string getXMLOutputFileName();
std::string getXMLLogFileName();
std::string getCWD();

// Opened at the first call.
XMLFileWriter& getXMLOutputInstance();
XMLFileWriter& getXMLLogInstance();
} // namespace Kestrel
