#include "engine/files/files.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <mutex>

#include "engine/files/disk.h"
#include "engine/files/faults.h"

namespace engine {
namespace {

// Hidden in every base folder that can be written to: what isn't finished stands in here, one folder a
// process.
constexpr std::string_view unfinished = ".unfinished";

struct Place {
  std::string folder{};
  std::string beside{};  // this process's own folder in `unfinished`
  int lock = -1;         // tells other processes that `beside` is in use
};

struct Places {
  std::mutex mutex;
  std::array<Place, 4> of;
  std::string pictures;
};
Places& places = *new Places;

void clearAway(const std::string& folder, const std::string& base) {
  for (auto& name : disk::list(folder)) {
    const std::string left = folder + "/" + name;
    int lock = open(left.c_str(), O_RDONLY | O_CLOEXEC);
    if (lock >= 0 && flock(lock, LOCK_EX | LOCK_NB) == 0 && disk::endChange(left, base))
      disk::removeTree(left);
    if (lock >= 0) close(lock);
  }
}

Place prepare(const std::string& folder) {
  if (folder.empty()) return {};
  Place place{folder, folder + "/" + std::string(unfinished)};
  if (!disk::makeFolders(place.beside)) {
    disk::failed("use the folder " + folder);
    return place;
  }
  clearAway(place.beside, folder);
  place.beside += "/XXXXXX";
  if (mkdtemp(place.beside.data())) {
    place.lock = open(place.beside.c_str(), O_RDONLY | O_CLOEXEC);
    flock(place.lock, LOCK_EX | LOCK_NB);
  }
  return place;
}

bool ends(bool ok, const std::string& what, const Path& path) {
  return ok || disk::failed(what + " " + disk::nameOf(path));
}

// Nothing to remove is an answer, not a failure.
bool remove(const Path& path, bool (*removal)(const std::string& place, bool isFolder)) {
  struct stat info;
  auto place = disk::toChange(path);
  return place && lstat(place->c_str(), &info) == 0 &&
         ends(removal(*place, S_ISDIR(info.st_mode)), "remove", path);
}

std::optional<struct stat> status(const Path& path) {
  struct stat info;
  auto place = onDisk(path);
  if (!place || stat(place->c_str(), &info) != 0) return {};
  return info;
}

}  // namespace

void setFolders(Folders folders) {
  std::array<Place, 4> of{Place{folders.resources}, prepare(folders.documents), prepare(folders.caches),
                          prepare(folders.temporary)};
  {
    std::lock_guard lock(places.mutex);
    std::swap(places.of, of);
    places.pictures = folders.pictures;
  }
  for (auto& old : of)
    if (old.lock >= 0) close(old.lock);
}

std::optional<std::string> disk::toChange(const Path& path) {
  auto place = onDisk(path);
  if (!place || (path.base != resources && *place != *onDisk({path.base, ""}))) return place;
  print("Refused to change " + nameOf(path));
  return {};
}

std::string disk::besidePlace(Base base) {
  static std::atomic<int> count = 0;
  std::lock_guard lock(places.mutex);
  return places.of[int(base)].beside + "/" + std::to_string(getpid()) + "-" + std::to_string(++count);
}

std::string disk::nameOf(const Path& path) {
  static constexpr std::array names{"resources/", "documents/", "caches/", "temporary/"};
  return names[int(path.base)] + path.name;
}

std::optional<std::string> onDisk(const Path& path) {
  auto refuse = [&](std::string_view why) -> std::optional<std::string> {
    print("Refused the path " + disk::nameOf(path).substr(0, 300) + ": " + std::string(why));
    return {};
  };
  std::string place;
  {
    std::lock_guard lock(places.mutex);
    place = places.of[int(path.base)].folder;
  }
  if (place.empty()) return refuse("its base folder isn't set");
  if (path.name.starts_with('/')) return refuse("it is absolute");
  if (path.name.find('\0') != std::string::npos) return refuse("it holds a zero byte");
  for (std::string_view rest = path.name; !rest.empty();) {
    auto part = rest.substr(0, rest.find('/'));
    rest.remove_prefix(std::min(part.size() + 1, rest.size()));
    if (part == "..") return refuse("it leads upwards");
    if (!part.empty() && part != ".") place.append("/").append(part);
  }
  return place;
}

std::optional<Bytes> readFile(const Path& path) {
  auto place = onDisk(path);
  auto bytes = place ? disk::read(*place) : std::nullopt;
  if (place) ends(bytes.has_value(), "read", path);
  return bytes;
}

bool writeFile(const Path& path, std::string_view bytes) {
  auto place = disk::toChange(path);
  if (!place) return false;
  disk::NewFile file(disk::besidePlace(path.base));
  return ends(file.write(bytes) && disk::makeFolders(disk::parent(*place)) && file.moveTo(*place), "write",
              path);
}

bool appendFile(const Path& path, std::string_view bytes) {
  auto place = disk::toChange(path);
  if (!place) return false;
  bool done = false;
  if (disk::makeFolders(disk::parent(*place)) && mayChange("write", *place)) {
    int file = open(place->c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0666);
    done = file >= 0 && ::write(file, bytes.data(), bytes.size()) == ssize_t(bytes.size());
    if (file >= 0) close(file);
  }
  return ends(done, "write", path);
}

bool addToPictures(const std::string& name, std::string_view bytes) {
  std::string folder;
  {
    std::lock_guard lock(places.mutex);
    folder = places.pictures;
  }
  if (folder.empty() || !isPathPart(name)) {
    print("There is no place for the picture " + name);
    return false;
  }
  std::size_t dot = std::min(name.rfind('.'), name.size());
  std::string place = folder + "/" + name;
  for (int i = 2; access(place.c_str(), F_OK) == 0; ++i)
    place = folder + "/" + name.substr(0, dot) + " (" + std::to_string(i) + ")" + name.substr(dot);
  disk::NewFile file(folder + "/." + name + ".new");
  return (file.write(bytes) && file.moveTo(place)) || disk::failed("write " + place);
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
  auto place = onDisk(folder);
  if (!place) return {};
  auto names = disk::list(*place);
  std::erase(names, unfinished);
  return names;
}

bool makeFolder(const Path& folder) {
  if (folderExists(folder)) return true;
  auto place = disk::toChange(folder);
  return place && ends(disk::makeFolders(*place), "make the folder", folder);
}

bool copyFile(const Path& from, const Path& to) {
  auto source = onDisk(from), place = disk::toChange(to);
  if (!source || !place) return false;
  if (access(source->c_str(), R_OK) != 0) return ends(false, "read", from);
  disk::NewFile copy(disk::besidePlace(to.base));
  return ends(copy.take(*source) && disk::makeFolders(disk::parent(*place)) && copy.moveTo(*place), "write",
              to);
}

bool removeFile(const Path& file) {
  return remove(file, [](const std::string& place, bool isFolder) {
    errno = EISDIR;
    return !isFolder && disk::remove(place);
  });
}

bool removeFolder(const Path& folder) {
  return remove(folder, [](const std::string& place, bool isFolder) {
    errno = ENOTDIR;
    return isFolder && disk::remove(place);
  });
}

bool removeTree(const Path& folder) {
  return remove(folder, [](const std::string& place, bool) { return disk::removeTree(place); });
}

bool renamePath(const Path& from, const Path& to) {
  auto source = disk::toChange(from), place = disk::toChange(to);
  return source && place && ends(disk::rename(*source, *place), "rename " + disk::nameOf(from) + " to", to);
}

bool canWrite(Base base) {
  auto place = onDisk({base, ""});
  return place && access(place->c_str(), W_OK) == 0;
}

static std::string home(const char* variable, const char* usual) {
  const char *place = std::getenv(variable), *own = std::getenv("HOME");
  if (place && *place == '/') return place + "/storymint"s;
  if (!own || *own != '/') {
    const passwd* user = getpwuid(getuid());
    own = user ? user->pw_dir : "";
  }
  return std::string(own) + usual + "/storymint";
}
std::string dataHome() { return home("XDG_DATA_HOME", "/.local/share"); }
std::string settingsHome() { return home("XDG_CONFIG_HOME", "/.config"); }

bool isPathPart(std::string_view text) {
  return !text.empty() && text != "." && text != ".." &&
         std::none_of(text.begin(), text.end(),
                      [](unsigned char c) { return c == '/' || c == '\\' || c < ' ' || c == 127; });
}

}  // namespace engine
