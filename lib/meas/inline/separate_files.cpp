#include "meas/inline/separate_files.h"

#include "kestrel.h"
#include "meas/inline/make_xml_file.h"

#include <filesystem>
#include <map>

namespace Kestrel {
namespace {
// Empty where there is none. A path that cannot be followed is left to its writer; /dev/null takes any number of them.
std::string firstClash(const std::vector<NamedFile>& files)
{
  namespace fs = std::filesystem;
  std::map<fs::path, const NamedFile*> taken;
  for (const NamedFile& file : files) {
    std::error_code error;
    if (file.name.empty() || fs::is_character_file(file.name, error)) continue;
    const fs::path path = fs::weakly_canonical(fs::absolute(file.name, error), error);
    if (error) continue;
    if (const auto [entry, isNew] = taken.emplace(path, &file); !isNew)
      return entry->second->element + " and " + file.element + " are both " + entry->second->name;
  }
  return {};
}
} // namespace

void requireSeparateFiles(const std::vector<NamedFile>& files)
{
  for (const auto& [element, name] : files) requireOtherThanOutput(element, name);
  std::string clash = Layout::primaryNode() ? firstClash(files) : "";
  Internal::broadcast_str(clash);
  if (!clash.empty()) throw clash;
}
} // namespace Kestrel
