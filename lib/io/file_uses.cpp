#include "io/file_uses.h"

#include "ibis.h"
#include "kestrel.h"

#include <fcntl.h>
#include <filesystem>
#include <map>
#include <memory>
#include <random>
#include <sys/stat.h>
#include <tuple>
#include <unistd.h>

namespace Kestrel {
namespace {
namespace fs = std::filesystem;
using Wren::Internal::onAnyNode;

struct Use
{
  int user; // 0 is the run itself
  bool writes;
  Content content;
  std::string element, name, entry;
};

// On the primary node, which alone asks for them.
std::map<fs::path, std::shared_ptr<std::vector<Use>>> uses; // hard links share theirs, also when one is replaced
std::map<std::pair<dev_t, ino_t>, fs::path> pathOf;         // of files that were there when they were named

// --- One file under any of its names ---

// Also of a file that a link announces; empty where the path cannot be followed, which is left to who opens it.
fs::path canonicalPath(const std::string& name)
{
  std::error_code error;
  fs::path path = fs::absolute(name, error);
  for (int links = 0; links < 40 && fs::is_symlink(fs::symlink_status(path, error)); ++links)
    path = path.parent_path() / fs::read_symlink(path, error);
  path = fs::weakly_canonical(path, error);
  return error ? fs::path() : path;
}

std::string volume(const std::string& name, int node)
{
  const std::unique_ptr<char, decltype(&std::free)> edited(Ibis_filename_edit(name.c_str(), Ibis_MULTIFILE, node),
                                                           std::free);
  return edited.get();
}

std::vector<Use>& usesOf(const fs::path& path)
{
  std::shared_ptr<std::vector<Use>>& found = uses[path];
  if (struct stat file; !found && stat(path.c_str(), &file) == 0) {
    fs::path& known = pathOf[{file.st_dev, file.st_ino}];
    std::error_code error;
    if (fs::equivalent(known, path, error)) found = uses[known];
    known = path;
  }
  if (!found) found = std::make_shared<std::vector<Use>>();
  return *found;
}

// --- Who may use it ---

bool isObject(Content content) { return content == Content::OBJECT || content == Content::GAUGE_FIELD; }

bool agree(const Use& before, const Use& now)
{
  if (!now.writes) return !before.writes || isObject(before.content);
  switch (now.content) {
  case Content::XML_OUTPUT:
  case Content::LOG:
    return before.content == now.content;
  case Content::BLOCKS:
    return before.content == Content::BLOCKS && before.user == now.user;
  case Content::GAUGE_FIELD:
    return isObject(before.content) || before.content == Content::CONFIGURATION;
  case Content::OBJECT:
    return isObject(before.content);
  default:
    return false;
  }
}

// What opening a file would allow: unlike access, faccessat counts capabilities. Some containers forbid it by EPERM.
bool allows(const fs::path& path, int rights)
{
  if (faccessat(AT_FDCWD, path.c_str(), rights, AT_EACCESS) == 0) return true;
  return errno == EPERM && access(path.c_str(), rights) == 0;
}

bool isProtected(const fs::path& file) { return !allows(file, W_OK) && errno != ENOENT; }
bool takesNewFiles(const fs::path& folder) { return allows(folder / "", W_OK | X_OK); } // the slash rules out a file

// Enters a use of a file, or returns why the file may not be used so. A volume that is there may be protected: perhaps
// the run does not write it.
std::string enter(Use now, bool isVolume = false)
{
  std::error_code error;
  if (now.name.empty() || fs::is_other(fs::status(now.name, error))) return {};
  const fs::path path = canonicalPath(now.name);
  if (path.empty()) return {};
  if (now.writes && now.user != 0 && !isVolume) { // what cannot be written is refused at once, not after the work
    const bool isThere = fs::exists(now.name, error) || fs::exists(fs::symlink_status(volume(now.name, 0), error));
    if (fs::is_directory(path, error) || !(isThere || takesNewFiles(path.parent_path())))
      return "failed to open file " + now.name;
    if (isProtected(now.name)) return "no permission to write to file " + now.name;
  }
  std::vector<Use>& others = usesOf(path);
  for (const Use& before : others) {
    if (!agree(before, now)) {
      if (before.user == now.user && now.user != 0)
        return before.element + " and " + now.element + " are both " + before.name;
      return now.element + " " + now.name + " is the " + before.element + before.entry;
    }
    if (before.writes && !now.writes) now.content = Content::OBJECT; // as the run has made it, it may do so again
  }
  others.push_back(now);

  std::string refusal;
  const bool inVolumes = !fs::exists(now.name, error);
  for (int node = 0; inVolumes && refusal.empty() && fs::exists(volume(now.name, node), error); ++node) {
    Use part = now;
    part.name = volume(now.name, node);
    refusal = enter(part, true);
  }
  return refusal;
}

void use(const Use& now)
{
  std::string refusal = Layout::primaryNode() ? enter(now) : "";
  Wren::Internal::broadcast_str(refusal);
  if (!refusal.empty()) throw refusal;
}

// --- Replacing what the run has read ---

std::function<std::string(int node)> unfinished; // what each node writes in place of its part of another file

// Each process begins with its own, and goes on to the others': they may end before they come to it.
void removeUnfinished()
{
  std::error_code error;
  for (int node = 0, N = Layout::numNodes(); node < N; ++node)
    fs::remove(unfinished((Layout::nodeNumber() + node) % N), error);
}

bool hasFileOrVolumes(const std::string& name)
{
  std::error_code error;
  return fs::is_regular_file(name, error) || fs::is_regular_file(volume(name, 0), error);
}

// With the old file's group and permissions.
bool moveFile(const std::string& from, const std::string& to)
{
  if (struct stat old; stat(to.c_str(), &old) == 0) {
    std::ignore = chown(from.c_str(), -1, old.st_gid);
    chmod(from.c_str(), old.st_mode & 07777);
  }
  std::error_code error;
  fs::rename(from, to, error);
  return !error;
}
} // namespace

FileUser::FileUser(const std::string& entry) : entry(" of " + entry)
{
  static int users = 0;
  number = ++users;
}

void FileUser::reads(const std::string& element, const std::string& file, Content content) const
{
  use({.user = number, .writes = false, .content = content, .element = element, .name = file, .entry = entry});
}

void FileUser::writes(const std::string& element, const std::string& file, Content content) const
{
  use({.user = number, .writes = true, .content = content, .element = element, .name = file, .entry = entry});
}

void FileUser::replace(const std::string& file, Wren_volfmt_t volfmt,
                       const std::function<void(const std::string& name)>& write) const
{
  const bool volumes = volfmt != WRENIO_SINGLEFILE && Layout::numNodes() > 1;
  bool keeps = false;
  if (Layout::primaryNode() && hasFileOrVolumes(file))
    for (const std::string& name : {file, volume(file, 0)})
      for (const Use& use : usesOf(canonicalPath(name))) keeps |= !use.writes && use.user <= number;
  if (!onAnyNode(keeps)) return write(file);

  const auto part = [=](int node) { return canonicalPath(volumes ? volume(file, node) : file); };
  const fs::path target = part(Layout::nodeNumber());
  const bool writesPart = volumes || Layout::primaryNode(), inPlace = !takesNewFiles(target.parent_path());
  // Beside its volumes the record writer removes a single file of the name that it is given, before they are complete.
  const bool losesOldFile = volumes && Layout::primaryNode() && inPlace && allows(file, F_OK);
  if (onAnyNode(losesOldFile || (writesPart && (isProtected(target) || isProtected(file)))))
    abortRun("no permission to write to file " + file);

  // Beside the part itself, wherever a link leads: no data move between disks. The number is the run's own.
  std::string ending = ".new" + std::to_string(std::random_device()());
  Wren::Internal::broadcast_str(ending);
  const auto fresh = [=](int node) {
    const fs::path old = part(node);
    const bool hasRoom = old.filename().string().size() < 100; // file systems limit the length of a name
    return (hasRoom ? old : old.parent_path() / "long_name").string() + ending;
  };
  unfinished = [=](int node) { return volumes ? volume(fresh(node), node) : fresh(node); };
  Wren_onAbort(removeUnfinished);
  write(inPlace ? file : fresh(Layout::nodeNumber()));
  Wren_onAbort(nullptr); // from here on it is a result
  if (onAnyNode(writesPart && !inPlace && !moveFile(unfinished(Layout::nodeNumber()), target)))
    abortRun("failed to replace file " + file + ": the new one has " + ending + " in its name");
  std::error_code error; // a single file would hide the volumes
  if (volumes && Layout::primaryNode() && allows(file, F_OK)) fs::remove(file, error);
  if (onAnyNode(bool(error))) abortRun("failed to remove file " + file + ", which hides its new volumes");
}
} // namespace Kestrel
