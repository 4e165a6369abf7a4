// The XML files of a run: input, output and log.
#pragma once

#include "kestrel.h"

namespace Kestrel {
void setXMLInputFileName(const std::string& name);
void setXMLOutputFileName(const std::string& name);
void setXMLLogFileName(const std::string& name);
void setCWD(const std::string& directory);

// The path of the input file. A name that begins with neither "." nor "/" is taken from the directory getCWD().
std::string getXMLInputFileName();
std::string getXMLOutputFileName();
std::string getXMLLogFileName();
std::string getCWD();

// Returns the run's output file, and opens it on the first call.
XMLFileWriter& getXMLOutputInstance();
XMLFileWriter& getXMLLogInstance();
void closeRunFiles(); // the output and the log, if they are open

// Keeps measurements from writing to the run's input file or using its output file. Throws std::string if the two are
// one file.
void reserveRunFiles();
} // namespace Kestrel
