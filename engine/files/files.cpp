#include "engine/files/files.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <mutex>
#include <thread>

#include "engine/files/disk.h"
#include "engine/files/faults.h"

namespace engine {
namespace {

// A hidden folder for unfinished files in every writable base folder, with one subfolder for each process.
constexpr std::string_view unfinished = ".unfinished";

struct BaseFolder {
  std::string folder{};
  std::string processFolder{};  // this process's subfolder of `unfinished`
  int lock = -1;                // shows other processes that `processFolder` is in use
};

struct BaseFolders {
  std::mutex mutex;
  std::array<BaseFolder, 4> all;
  std::string pictures;
};
BaseFolders& baseFolders = *new BaseFolders;

// Completes or undoes interrupted `replaceFiles` calls, and deletes the unfinished files of processes that
// have ended.
void removeLeftovers(const std::string& folder, const std::string& base) {
  for (auto& name : disk::list(folder)) {
    // On a network disk, the lock below isn't seen by other computers. So each deletes only its own files.
    const auto end = name.find('@');
    if (end != name.npos && name.substr(0, end) != computerName()) continue;
    const std::string leftover = folder + "/" + name;
    int lock = open(leftover.c_str(), O_RDONLY | O_CLOEXEC);
    if (lock >= 0 && flock(lock, LOCK_EX | LOCK_NB) == 0 && disk::recoverReplacement(leftover, base))
      disk::removeTree(leftover);
    if (lock >= 0) close(lock);
  }
}

BaseFolder openBaseFolder(const std::string& folder) {
  if (folder.empty()) return {};
  BaseFolder opened{folder, folder + "/" + std::string(unfinished)};
  if (!disk::makeFolders(opened.processFolder)) {
    disk::logFailure("use the folder " + folder);
    return opened;
  }
  removeLeftovers(opened.processFolder, folder);
  opened.processFolder += "/" + computerName() + "@XXXXXX";
  if (mkdtemp(opened.processFolder.data())) {
    opened.lock = open(opened.processFolder.c_str(), O_RDONLY | O_CLOEXEC);
    flock(opened.lock, LOCK_EX | LOCK_NB);
  }
  return opened;
}

// Logs a failure. Returns `ok`.
bool logIfFailed(bool ok, const std::string& what, const Path& path) {
  return ok || disk::logFailure(what + " " + disk::nameOf(path));
}

// Returns false without logging if there is nothing to remove.
bool remove(const Path& path, bool (*removal)(const std::string& absolutePath, bool isFolder)) {
  struct stat info;
  auto absolutePath = disk::writablePath(path);
  return absolutePath && lstat(absolutePath->c_str(), &info) == 0 &&
         logIfFailed(removal(*absolutePath, S_ISDIR(info.st_mode)), "remove", path);
}

std::optional<struct stat> status(const Path& path) {
  struct stat info;
  auto absolutePath = fullPath(path);
  if (!absolutePath || stat(absolutePath->c_str(), &info) != 0) return {};
  return info;
}

}  // namespace

void setFolders(Folders folders) {
  std::array<BaseFolder, 4> all{BaseFolder{folders.resources}, openBaseFolder(folders.documents),
                                openBaseFolder(folders.caches), openBaseFolder(folders.temporary)};
  {
    std::lock_guard lock(baseFolders.mutex);
    std::swap(baseFolders.all, all);
    baseFolders.pictures = folders.pictures;
  }
  for (auto& old : all)
    if (old.lock >= 0) close(old.lock);
}

std::optional<std::string> disk::writablePath(const Path& path) {
  auto absolutePath = fullPath(path);
  if (!absolutePath || (path.base != resources && *absolutePath != *fullPath({path.base, ""})))
    return absolutePath;
  print("Refused to change " + nameOf(path));
  return {};
}

std::string disk::unfinishedPath(Base base) {
  static std::atomic<int> count = 0;
  std::lock_guard lock(baseFolders.mutex);
  return baseFolders.all[int(base)].processFolder + "/" + std::to_string(getpid()) + "-" +
         std::to_string(++count);
}

std::string disk::nameOf(const Path& path) {
  static constexpr std::array names{"resources/", "documents/", "caches/", "temporary/"};
  return names[int(path.base)] + path.name;
}

std::optional<std::string> fullPath(const Path& path) {
  auto refuse = [&](std::string_view why) -> std::optional<std::string> {
    print("Refused the path " + disk::nameOf(path).substr(0, 300) + ": " + std::string(why));
    return {};
  };
  std::string absolutePath;
  {
    std::lock_guard lock(baseFolders.mutex);
    absolutePath = baseFolders.all[int(path.base)].folder;
  }
  if (absolutePath.empty()) return refuse("its base folder isn't set");
  if (path.name.starts_with('/')) return refuse("it is absolute");
  if (path.name.find('\0') != std::string::npos) return refuse("it contains a zero byte");
  for (std::string_view rest = path.name; !rest.empty();) {
    auto part = rest.substr(0, rest.find('/'));
    rest.remove_prefix(std::min(part.size() + 1, rest.size()));
    if (part == "..") return refuse("it contains \"..\"");
    if (!part.empty() && part != ".") absolutePath.append("/").append(part);
  }
  return absolutePath;
}

std::optional<Bytes> readFile(const Path& path) {
  auto absolutePath = fullPath(path);
  auto bytes = absolutePath ? disk::read(*absolutePath) : std::nullopt;
  if (absolutePath) logIfFailed(bytes.has_value(), "read", path);
  return bytes;
}

std::optional<Bytes> readFileIfExists(const Path& file) {
  return fileExists(file) ? readFile(file) : std::nullopt;
}

bool writeFile(const Path& path, std::string_view bytes) {
  auto target = disk::writablePath(path);
  if (!target) return false;
  disk::NewFile file(disk::unfinishedPath(path.base));
  return logIfFailed(file.write(bytes) && disk::makeFolders(disk::parent(*target)) && file.moveTo(*target),
                     "write", path);
}

bool appendFile(const Path& path, std::string_view bytes) {
  auto target = disk::writablePath(path);
  if (!target) return false;
  bool done = false;
  if (disk::makeFolders(disk::parent(*target)) && mayChange("write", *target)) {
    int file = open(target->c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0666);
    done = file >= 0 && ::write(file, bytes.data(), bytes.size()) == ssize_t(bytes.size());
    if (file >= 0) close(file);
  }
  return logIfFailed(done, "write", path);
}

bool addToPictures(const std::string& name, std::string_view bytes) {
  std::string folder;
  {
    std::lock_guard lock(baseFolders.mutex);
    folder = baseFolders.pictures;
  }
  if (folder.empty() || !isPathPart(name)) {
    print("There is no folder for the picture " + name);
    return false;
  }
  std::size_t dot = std::min(name.rfind('.'), name.size());
  std::string target = folder + "/" + name;
  for (int i = 2; access(target.c_str(), F_OK) == 0; ++i)
    target = folder + "/" + name.substr(0, dot) + " (" + std::to_string(i) + ")" + name.substr(dot);
  disk::NewFile file(folder + "/." + name + ".new");
  return (file.write(bytes) && file.moveTo(target)) || disk::logFailure("write " + target);
}

std::optional<FileInfo> fileInfo(const Path& path) {
  auto info = status(path);
  if (!info) return {};
  return FileInfo{S_ISDIR(info->st_mode), std::uint64_t(info->st_size), info->st_mtime};
}

bool fileExists(const Path& path) {
  auto info = status(path);
  return info && !S_ISDIR(info->st_mode);
}

bool folderExists(const Path& path) {
  auto info = status(path);
  return info && S_ISDIR(info->st_mode);
}

std::vector<std::string> listFolder(const Path& folder) {
  auto absolutePath = fullPath(folder);
  if (!absolutePath) return {};
  auto names = disk::list(*absolutePath);
  std::erase(names, unfinished);
  return names;
}

bool makeFolder(const Path& folder) {
  if (folderExists(folder)) return true;
  auto absolutePath = disk::writablePath(folder);
  return absolutePath && logIfFailed(disk::makeFolders(*absolutePath), "make the folder", folder);
}

bool copyFile(const Path& from, const Path& to) {
  auto source = fullPath(from), target = disk::writablePath(to);
  if (!source || !target) return false;
  if (access(source->c_str(), R_OK) != 0) return logIfFailed(false, "read", from);
  disk::NewFile copy(disk::unfinishedPath(to.base));
  return logIfFailed(
      copy.copyFrom(*source) && disk::makeFolders(disk::parent(*target)) && copy.moveTo(*target), "write",
      to);
}

bool removeFile(const Path& file) {
  return remove(file, [](const std::string& absolutePath, bool isFolder) {
    errno = EISDIR;
    return !isFolder && disk::remove(absolutePath);
  });
}

bool removeFolder(const Path& folder) {
  return remove(folder, [](const std::string& absolutePath, bool isFolder) {
    errno = ENOTDIR;
    return isFolder && disk::remove(absolutePath);
  });
}

bool removeTree(const Path& folder) {
  return remove(folder, [](const std::string& absolutePath, bool) { return disk::removeTree(absolutePath); });
}

bool renamePath(const Path& from, const Path& to) {
  auto source = disk::writablePath(from), target = disk::writablePath(to);
  return source && target &&
         logIfFailed(disk::rename(*source, *target), "rename " + disk::nameOf(from) + " to", to);
}

bool canWrite(Base base) {
  auto absolutePath = fullPath({base, ""});
  return absolutePath && access(absolutePath->c_str(), W_OK) == 0;
}

static std::string home(const char* variable, const char* defaultFolder) {
  const char *folder = std::getenv(variable), *userHome = std::getenv("HOME");
  if (folder && *folder == '/') return folder + "/storymint"s;
  if (!userHome || *userHome != '/') {
    const passwd* user = getpwuid(getuid());
    userHome = user ? user->pw_dir : "";
  }
  return std::string(userHome) + defaultFolder + "/storymint";
}
std::string dataHome() { return home("XDG_DATA_HOME", "/.local/share"); }
std::string settingsHome() { return home("XDG_CONFIG_HOME", "/.config"); }

std::string computerName() {
  char name[256] = "";
  gethostname(name, sizeof name - 1);
  return name;
}

void waitForDisk(const std::vector<std::string>& folders) {
  const auto isAway = [](const std::string& folder) {
    struct statvfs info;
    // On a network disk, access() may get its answer from a cache. statvfs() asks the server.
    return (access(folder.c_str(), F_OK) != 0 || statvfs(folder.c_str(), &info) != 0) && errno != ENOENT &&
           errno != ENOTDIR && errno != EACCES;
  };
  for (int seconds = 0; seconds < 120 && std::ranges::any_of(folders, isAway); ++seconds)
    std::this_thread::sleep_for(1s);
}

bool isPathPart(std::string_view text) {
  return !text.empty() && text != "." && text != ".." &&
         std::none_of(text.begin(), text.end(),
                      [](unsigned char c) { return c == '/' || c == '\\' || c < ' ' || c == 127; });
}

}  // namespace engine
