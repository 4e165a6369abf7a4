// The files of a run as a whole: its input, output and log.
#pragma once

#include "kestrel.h"

namespace Kestrel {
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
void closeRunFiles(); // those that were opened

// From here on nothing else may write to the input, nor use the output. Throws std::string if they are one file.
void reserveRunFiles();
} // namespace Kestrel
