// Files and archives. A path consists of a base folder and a name inside it. Paths that lead out of their
// base folder are refused. Functions report failures by their result, and most log the reason.
#pragma once

#include <cstdint>

#include "engine/base/base.h"

namespace engine {

enum class Base {
  resources,  // files shipped with the app; read-only
  documents,  // mainly the child's own work
  caches,     // mainly downloaded books
  temporary   // files that may get lost, such as book covers
};
using enum Base;

// Example: documents / "Project/anna/book.xml". A plain string names a resource: "assets/create.png".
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
std::optional<Bytes> readFileIfExists(const Path& file);  // logs nothing if there is no such file

// Writes a file atomically (to a temporary file, which is then renamed): after a failure an older file is
// unchanged. Creates missing folders.
[[nodiscard]] bool writeFile(const Path& file, std::string_view bytes);

// One file to be changed by `replaceFiles`. It gets the content `bytes`, or becomes a copy of the file
// `from`. If neither is set, it is deleted.
struct Replacement {
  Path file;
  std::optional<Bytes> bytes{};
  std::optional<Path> from{};
};
// Changes several files atomically: all or none of them, even if the app is killed meanwhile. All must be in
// the same base folder.
[[nodiscard]] bool replaceFiles(const std::vector<Replacement>& files);

// Appends to a file, such as a log. A power cut may lose the last lines.
bool appendFile(const Path& file, std::string_view bytes);

struct FileInfo {
  bool isFolder = false;
  std::uint64_t size = 0;
  std::int64_t modified = 0;  // seconds since 1970
};
std::optional<FileInfo> fileInfo(const Path& path);
bool fileExists(const Path& file);  // a file, not a folder
bool folderExists(const Path& folder);

// Returns the names in a folder, in byte order, without "." and "..". Empty if there is no such folder.
std::vector<std::string> listFolder(const Path& folder);

bool makeFolder(const Path& folder);  // creates missing parents, too; true if the folder exists already
bool copyFile(const Path& from, const Path& to);
bool removeFile(const Path& file);      // false when there was none
bool removeFolder(const Path& folder);  // only when empty
bool removeTree(const Path& folder);    // with all that is in it; links are removed, not followed

// Renames a file or a folder. Replaces a file or an empty folder at `to`; fails if that folder isn't empty.
bool renamePath(const Path& from, const Path& to);

// Returns false if the disk is read-only or this user has no permission to write. A full disk counts as
// writable.
bool canWrite(Base base);

// Returns whether untrusted text can be used as one component of a path: not empty, not "." or "..", no
// slash, backslash or control character.
bool isPathPart(std::string_view text);

// Adds a file to the user's own pictures. If the name is taken, the file becomes "name (2).png".
[[nodiscard]] bool addToPictures(const std::string& name, std::string_view bytes);

// ---- Archives ----

using MemberTest = std::function<bool(std::string_view member)>;
enum UnzipError { unzipped = 0, archiveDamaged, writeFailed };  // `writeFailed`: as on a full disk
// Protects against zip bombs: `unzip` fails beyond these limits.
struct UnpackLimits {
  std::uint64_t bytes = 2'000'000'000;  // of all members together, counted while unpacking
  int members = 20'000;
  int depth = 20;  // parts of a member's path, including its name
};
// Unpacks a zip archive. Fails if a member is a link, has an absolute name or one with "..", or is refused by
// `allow`; the folder is then left as it was. `done` is called later on the main thread. `allow` is called on
// a background thread, so it must judge by the name alone.
void unzip(const Path& archive, const Path& folder, std::function<void(UnzipError error)> done,
           MemberTest allow = {}, UnpackLimits limits = {});

// Adds one file to an archive under the given name; creates the archive if it is missing. `done` is called
// later on the main thread.
void addToZip(const Path& archive, const Path& file, const std::string& as,
              std::function<void(bool isError)> done);

// ---- For startup, tests and code that needs absolute paths ----

struct Folders {
  std::string resources{}, documents{}, caches{}, temporary{};  // absolute
  std::string pictures{};  // the user's own picture folder, shared with other programs
};
void setFolders(Folders folders);

// Return the app's folders in the user's home: ~/.local/share/storymint and ~/.config/storymint, unless the
// desktop sets other places (XDG_DATA_HOME, XDG_CONFIG_HOME).
std::string dataHome();
std::string settingsHome();

// Several computers may share a home folder. Files that only one of them may delete are in folders that have
// its name.
std::string computerName();

// Waits up to two minutes while a network disk or a memory card doesn't answer. Call this before the app
// opens its files. Otherwise it would take them for lost, and replace them by new ones.
void waitForDisk(const std::vector<std::string>& folders);

// Returns the absolute path, or nothing if the path leads out of its base folder.
std::optional<std::string> fullPath(const Path& path);

}  // namespace engine
