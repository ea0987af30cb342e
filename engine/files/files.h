// Files, by a base folder and a path inside it. A path that would leave its base folder is refused
// everywhere. Failures are results, and each leaves one line in the log that says what and where.
#pragma once

#include <cstdint>

#include "engine/base/base.h"

namespace engine {

enum class Base {
  resources,  // what the app brings along; read only
  documents,  // what the child made
  caches,     // downloaded books
  temporary   // short-lived, but it lasts as long as the run
};
using enum Base;

// documents / "Project/anna/book.xml". A plain text names a resource: "assets/create.png".
struct Path {
  Base base = resources;
  std::string name;

  Path() = default;
  Path(const char* resource) : name(resource) {}
  Path(std::string resource) : name(std::move(resource)) {}
  Path(Base base, std::string name) : base(base), name(std::move(name)) {}

  bool empty() const { return name.empty(); }
  bool operator==(const Path&) const = default;
};
inline Path operator/(Base base, std::string_view name) { return {base, std::string(name)}; }
inline Path operator/(const Path& folder, std::string_view name) {
  if (folder.name.empty() || folder.name.ends_with('/'))
    return {folder.base, folder.name + std::string(name)};
  return {folder.base, folder.name + "/" + std::string(name)};
}

std::optional<Bytes> readFile(const Path& file);

// The whole file is there afterwards, or nothing has changed (written beside, then renamed).
// Missing folders on the way are made.
[[nodiscard]] bool writeFile(const Path& file, std::string_view bytes);

// One of several files that belong together.
struct Replacement {
  Path file;
  std::optional<Bytes> bytes{};  // its new content,
  std::optional<Path> from{};    // or that of another file on the same disk, which stays. Neither: it goes
};
// All of them have changed afterwards, or none, also when the app ends on the way. They lie in one base
// folder.
[[nodiscard]] bool replaceFiles(const std::vector<Replacement>& files);

// Adds to the end of a file, as a log does; a power cut may cost the last lines.
bool appendFile(const Path& file, std::string_view bytes);

struct FileInfo {
  bool isFolder = false;
  std::uint64_t size = 0;
  std::int64_t modified = 0;  // seconds since 1970
};
std::optional<FileInfo> fileInfo(const Path& path);
bool fileExists(const Path& file);  // a file, not a folder
bool folderExists(const Path& folder);

// The names inside, in byte order, without "." and "..". Nothing when there is no such folder.
std::vector<std::string> listFolder(const Path& folder);

bool makeFolder(const Path& folder);  // with its parents; true when it is there already
bool copyFile(const Path& from, const Path& to);
bool removeFile(const Path& file);      // false when there was none
bool removeFolder(const Path& folder);  // only when empty
bool removeTree(const Path& folder);    // with all that is in it; links are removed, not followed

// Replaces a file or an empty folder; onto a full folder it fails and changes nothing.
bool renamePath(const Path& from, const Path& to);

// False where nothing can ever be written: the disk is read-only, or closed to this user. It may also be
// full.
bool canWrite(Base base);

// Whether a text from outside may become one part of a path: not empty, not "." or "..", no slash, backslash
// or control character.
bool isPathPart(std::string_view text);

// Adds a file to the user's own pictures. When the name is taken it becomes "name (2).png".
[[nodiscard]] bool addToPictures(const std::string& name, std::string_view bytes);

// ---- Archives ----

// Unpacks a zip archive. Members with absolute names, "..", or links, and those that `allow` refuses, end it
// with an error; nothing of the archive is then left in the folder that was not there before. `done` comes
// later. `allow` is asked on a thread beside: it judges by the name alone.
using MemberTest = std::function<bool(std::string_view member)>;
enum UnzipError { unzipped = 0, archiveDamaged, diskFull };  // full, or closed to this user
// A small archive may claim to hold more than the disk does: unpacking ends with an error beyond these.
struct UnpackLimits {
  std::uint64_t bytes = 2'000'000'000;  // of all members together, as they really are
  int members = 20'000;
  int depth = 20;  // of folders in each other
};
void unzip(const Path& archive, const Path& folder, std::function<void(UnzipError error)> done,
           MemberTest allow = {}, UnpackLimits limits = {});

// Adds one file to an archive under the given name; makes the archive when it is missing. `done` comes later.
void addToZip(const Path& archive, const Path& file, const std::string& as,
              std::function<void(bool isError)> done);

// ---- For start-up, tests and the libraries below ----

struct Folders {
  std::string resources{}, documents{}, caches{}, temporary{};  // absolute
  std::string pictures{};  // the user's own, which other programs know too
};
void setFolders(Folders folders);

// What belongs to this app among the user's own: ~/.local/share/storymint and ~/.config/storymint, unless the
// desktop keeps such things elsewhere.
std::string dataHome();
std::string settingsHome();

// The absolute path, or nothing when the path would leave its base folder.
std::optional<std::string> onDisk(const Path& path);

}  // namespace engine
