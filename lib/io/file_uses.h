// Which files a run reads and writes, so that none is lost: a measurement says so for each while its input is read.
#pragma once

#include "kestrel.h"

#include <functional>

namespace Kestrel {
// What a file holds. This decides which measurements may write to the file again in the same run.
enum class Content {
  RESULT,        // nobody
  XML_OUTPUT,    // any measurement, as its "xml_file"
  LOG,           // any measurement, as its log
  BLOCKS,        // the measurement that wrote it
  OBJECT,        // whoever writes a stored object
  GAUGE_FIELD,   // whoever writes a stored object; it may itself replace the CONFIGURATION
  CONFIGURATION, // whoever writes a stored gauge field
};

// Registers the files that a measurement, or the run itself, reads and writes. Throws a std::string if a file cannot be
// written, or if writing it would destroy something else that the run reads or writes. All calls are collective.
class FileUser
{
public:
  FileUser() = default;
  explicit FileUser(const std::string& entry); // a measurement, named by its entry; made in the order of the list

  // Registers a file to guard it against overwriting. `element` is its input tag, such as "cfg_file".
  void reads(const std::string& element, const std::string& file, Content content = Content::RESULT) const;
  void writes(const std::string& element, const std::string& file, Content content = Content::RESULT) const;

  // Writes a file by calling write(name). If the run has read an old version of the file, name is a temporary name,
  // which may differ between processes, and the new version replaces the old one when it is complete. In a folder that
  // takes no new files, the old version is overwritten at once.
  void replace(const std::string& file, Wren_volfmt_t volfmt,
               const std::function<void(const std::string& name)>& write) const;

private:
  int number = 0;
  std::string entry;
};
} // namespace Kestrel
