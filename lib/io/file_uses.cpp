#include "io/file_uses.h"

#include "ibis.h"
#include "kestrel.h"

#include <filesystem>
#include <map>
#include <memory>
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

// Empty if the file may be used so.
std::string firstClash(Use now)
{
  std::error_code error;
  if (now.name.empty() || fs::is_other(fs::status(now.name, error))) return {};
  const fs::path path = canonicalPath(now.name);
  if (path.empty()) return {};
  if (now.writes && now.user != 0 && !fs::is_directory(path.parent_path(), error))
    return "failed to open file " + now.name; // at once, not after the work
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

  std::string clash;
  const bool inVolumes = !fs::exists(now.name, error);
  for (int node = 0; inVolumes && clash.empty() && fs::exists(volume(now.name, node), error); ++node) {
    Use part = now;
    part.name = volume(now.name, node);
    clash = firstClash(part);
  }
  return clash;
}

void use(const Use& now)
{
  std::string clash = Layout::primaryNode() ? firstClash(now) : "";
  Wren::Internal::broadcast_str(clash);
  if (!clash.empty()) throw clash;
}

// --- Replacing what the run has read ---

std::string unfinished; // what is being written in place of another file

// Each process begins with its own volume, and goes on to the others': they may end before they come to it.
void removeUnfinished()
{
  std::error_code error;
  fs::remove(unfinished, error);
  for (int node = 0, N = Layout::numNodes(); node < N; ++node)
    fs::remove(volume(unfinished, (Layout::nodeNumber() + node) % N), error);
}

bool exists(const std::string& name)
{
  std::error_code error;
  return fs::is_regular_file(name, error) || fs::is_regular_file(volume(name, 0), error);
}

bool isProtected(const std::string& file) { return access(file.c_str(), W_OK) != 0 && errno != ENOENT; }

// With the old file's group and permissions, and behind a link, also one to another disk.
bool moveFile(const std::string& from, const std::string& to)
{
  if (struct stat old; stat(to.c_str(), &old) == 0) {
    std::ignore = chown(from.c_str(), -1, old.st_gid);
    chmod(from.c_str(), old.st_mode & 07777);
  }
  std::error_code error;
  const fs::path target = canonicalPath(to);
  fs::rename(from, target, error);
  if (error != std::errc::cross_device_link) return !error;

  // To another disk by a copy there: the old file stays whole until that is complete, and its hard links for good.
  std::string copy = target.string() + ".new";
  while (fs::exists(copy, error)) copy += '+';
  const bool moved = fs::copy_file(from, copy, error) && moveFile(copy, to);
  fs::remove(moved ? from : copy, error);
  return moved;
}
} // namespace

FileUser::FileUser(const std::string& entry) : entry(" of " + entry)
{
  static int users = 0;
  number = ++users;
}

void FileUser::reads(const std::string& element, const std::string& file, Content content) const
{
  use({number, false, content, element, file, entry});
}

void FileUser::writes(const std::string& element, const std::string& file, Content content) const
{
  use({number, true, content, element, file, entry});
}

void FileUser::replace(const std::string& file, Wren_volfmt_t volfmt,
                       const std::function<void(const std::string& name)>& write) const
{
  const bool volumes = volfmt != WRENIO_SINGLEFILE && Layout::numNodes() > 1;
  std::string fresh; // none where nothing is to be kept
  if (Layout::primaryNode() && exists(file)) {
    const fs::path first = volumes ? volume(file, 0) : file;
    const fs::path folder = (fs::is_symlink(first) ? canonicalPath(first) : first).parent_path(); // a disk with room
    for (const std::string& name : {file, volume(file, 0)})
      for (const Use& use : usesOf(canonicalPath(name)))
        if (!use.writes && use.user <= number) fresh = folder / fs::path(file + ".new").filename();
    while (!fresh.empty() && exists(fresh)) fresh += '+';
  }
  Wren::Internal::broadcast_str(fresh);
  if (fresh.empty()) return write(file);

  const std::string target = volumes ? volume(file, Layout::nodeNumber()) : canonicalPath(file).string();
  const bool mine = volumes || Layout::primaryNode();
  if (onAnyNode(mine && (isProtected(target) || isProtected(file)))) abortRun("no permission to write to file " + file);
  unfinished = fresh;
  Wren_onAbort(removeUnfinished);
  write(fresh);
  Wren_onAbort(nullptr); // from here on it is a result
  if (onAnyNode(mine && !moveFile(volumes ? volume(fresh, Layout::nodeNumber()) : fresh, target)))
    abortRun("failed to replace file " + file + " by " + fresh);
  std::error_code error;
  if (volumes && Layout::primaryNode()) fs::remove(file, error); // a single file would hide the volumes
  if (onAnyNode(bool(error))) abortRun("failed to remove file " + file + ", which hides its new volumes");
}
} // namespace Kestrel
