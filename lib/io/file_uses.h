// Which files a run reads and writes, so that none is lost: a measurement says so for each while its input is read.
#pragma once

#include "kestrel.h"

#include <functional>

namespace Kestrel {
// What decides who may write to a file again within the run. Files of earlier runs are replaced.
enum class Content {
  RESULT,        // nobody
  XML_OUTPUT,    // another "xml_file"
  LOG,           // another log
  BLOCKS,        // the same measurement
  OBJECT,        // whoever writes objects
  GAUGE_FIELD,   // the same; and as an object it may replace the configuration
  CONFIGURATION, // whoever writes a gauge field
};

// The run itself, or an entry of its list. All calls are collective. The first two throw std::string if the file cannot
// be written, or the use would destroy what it holds for another under any name; /dev/null and its like take anything.
class FileUser
{
public:
  FileUser() = default;
  explicit FileUser(const std::string& entry); // in the order of the list

  // The element of the input names the file; an empty name is none.
  void reads(const std::string& element, const std::string& file, Content content = Content::RESULT) const;
  void writes(const std::string& element, const std::string& file, Content content = Content::RESULT) const;

  // Has a file written under the name that the step is given, which may differ from node to node. What the run has read
  // by now stays whole until the new file is complete, in all its volumes; if the run ends before, nothing else is
  // left. Where a folder takes no new files, the old one is written over.
  void replace(const std::string& file, Wren_volfmt_t volfmt,
               const std::function<void(const std::string& name)>& write) const;

private:
  int number = 0;
  std::string entry;
};
} // namespace Kestrel
