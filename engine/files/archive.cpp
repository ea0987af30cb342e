// Packs and unpacks zip archives. Files are first unpacked to a temporary folder, and then moved into place.
// An archive is first written to a temporary file, which is then renamed. So a failure changes nothing.
#include <sys/stat.h>
#include <zip.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <mutex>
#include <set>

#include "engine/base/events.h"
#include "engine/files/disk.h"
#include "engine/files/faults.h"

namespace engine {
namespace {

using Zip = std::unique_ptr<zip_t, decltype(&zip_discard)>;

bool logFailure(const std::string& what, const std::string& why) {
  print("Can't " + what + ": " + why);
  return false;
}

Zip openZip(const std::string& file, int flags, const std::string& what) {
  int error = 0;
  Zip zip(zip_open(file.c_str(), flags, &error), zip_discard);
  if (!zip) {
    zip_error_t reason;
    zip_error_init_with_code(&reason, error);
    logFailure(what, zip_error_strerror(&reason));
    zip_error_fini(&reason);
  }
  return zip;
}

// Returns the member's path below the target folder, starting with "/". Returns nothing if a part of the path
// is not allowed, such as "..", which could lead out of the folder.
std::optional<std::string> insidePath(std::string_view member) {
  std::string path;
  if (member.ends_with('/')) member.remove_suffix(1);
  for (std::size_t start = 0; start <= member.size();) {
    auto part = member.substr(start, member.find('/', start) - start);
    start += part.size() + 1;
    if (part == ".") continue;
    if (!isPathPart(part)) return {};
    path.append("/").append(part);
  }
  return path;
}

// macOS adds its own files to archives. The app would take them for a user's work.
bool isMacMetadata(std::string_view member) {
  const auto name = member.substr(member.rfind('/') + 1);
  return member.starts_with("__MACOSX/") || name.starts_with("._") || name == ".DS_Store";
}

// Returns whether the member is a file or a folder, not a link or a device.
bool isPlain(zip_t* zip, zip_int64_t index) {
  zip_uint8_t system = 0;
  zip_uint32_t attributes = 0;
  if (zip_file_get_external_attributes(zip, index, 0, &system, &attributes) != 0) return false;
  auto kind = system == ZIP_OPSYS_UNIX || system == ZIP_OPSYS_OS_X ? attributes >> 16 & S_IFMT : 0;
  return kind == 0 || kind == S_IFREG || kind == S_IFDIR;
}

UnzipError damaged(const std::string& what, const std::string& why) {
  logFailure(what, why);
  return archiveDamaged;
}
UnzipError notWritten(const std::string& what) {
  disk::logFailure(what);
  return writeFailed;
}

UnzipError unpackMember(zip_t* zip, zip_int64_t index, const std::string& to, std::uint64_t& bytesLeft,
                        const std::string& what) {
  std::unique_ptr<zip_file_t, decltype(&zip_fclose)> member(zip_fopen_index(zip, index, 0), zip_fclose);
  if (!member) return damaged(what, zip_strerror(zip));
  disk::NewFile file(to);
  char piece[1 << 16];
  zip_int64_t size;
  while ((size = zip_fread(member.get(), piece, sizeof piece)) > 0) {
    if (std::uint64_t(size) > bytesLeft) return damaged(what, "it is too large");
    bytesLeft -= size;
    if (!file.write({piece, std::size_t(size)})) return notWritten(what);
  }
  if (size < 0) return damaged(what, zip_error_strerror(zip_file_get_error(member.get())));
  return file.closeInPlace() ? unzipped : notWritten(what);
}

// Moves the unpacked files into the target folder. Keeps the files that they replace until all are in place.
class MoveTransaction {
 public:
  explicit MoveTransaction(std::string backup) : backup_(std::move(backup)) {}

  // Never follows a link at `to`: it could lead out of the target folder.
  bool move(const std::string& from, const std::string& to) {
    struct stat incoming, existing;
    if (lstat(from.c_str(), &incoming) != 0) return false;
    std::string old;
    if (lstat(to.c_str(), &existing) == 0) {
      if (S_ISDIR(incoming.st_mode) && S_ISDIR(existing.st_mode)) return moveAll(from, to);
      errno = S_ISDIR(existing.st_mode) ? EISDIR : ENOTDIR;
      if (S_ISDIR(incoming.st_mode) || S_ISDIR(existing.st_mode)) return false;
      old = backup_ + "/" + std::to_string(moves_.size());
      if (!disk::makeFolders(backup_) || !disk::link(to, old)) return false;
    }
    // If `to` didn't exist a moment ago, but the app has created it since, `move` starts again.
    if (old.empty() ? !disk::renameNoReplace(from, to) : !disk::rename(from, to))
      return old.empty() && errno == EEXIST && move(from, to);
    moves_.push_back({to, old});
    return true;
  }

  bool moveAll(const std::string& from, const std::string& to) {
    for (auto& name : disk::list(from))
      if (!move(from + "/" + name, to + "/" + name)) return false;
    return true;
  }

  void undo() {
    for (; !moves_.empty(); moves_.pop_back()) {
      auto& [target, old] = moves_.back();
      if (!(old.empty() ? disk::removeTree(target) : disk::rename(old, target)))
        disk::logFailure("restore " + target);
    }
  }

  void sync() {
    std::set<std::string> folders;
    for (auto& [target, old] : moves_) folders.insert(disk::parent(target));
    for (auto& folder : folders)
      if (!disk::syncFolder(folder)) disk::logFailure("sync " + folder);
  }

 private:
  std::string backup_;
  std::vector<std::pair<std::string, std::string>> moves_;
};

UnzipError unpackMembers(zip_t* zip, const std::string& to, const MemberTest& allow, UnpackLimits limits,
                         const std::string& what) {
  if (zip_get_num_entries(zip, 0) > limits.members) return damaged(what, "it contains too many files");
  if (!disk::makeFolders(to)) return notWritten(what);
  for (zip_int64_t i = 0; i < zip_get_num_entries(zip, 0); ++i) {
    const char* given = zip_get_name(zip, i, 0);
    std::string_view name = given ? given : "";
    if (isMacMetadata(name)) continue;
    auto path = insidePath(name);
    if (!path || std::ranges::count(*path, '/') > limits.depth || !isPlain(zip, i) || (allow && !allow(name)))
      return damaged(what, "refused its member " + std::string(name));
    if (name.ends_with('/')) {
      if (!disk::makeFolders(to + *path)) return notWritten(what);
    } else if (auto error = unpackMember(zip, i, to + *path, limits.bytes, what)) {
      return error;
    }
  }
  return disk::sync(to) ? unzipped : notWritten(what);
}

// Moves the folder `from` to `to`, or merges it into an existing folder. After a failure nothing has changed.
UnzipError moveIntoPlace(const std::string& from, const std::string& to, const std::string& backup,
                         const std::string& what) {
  // Only the files of one archive are moved at a time. If two archives contain the same new folder, the
  // second one then finds the folder of the first one, and adds its files there.
  static auto& moving = *new std::mutex;
  std::lock_guard lock(moving);
  MoveTransaction transaction(backup);
  struct stat existing;
  bool merges = stat(to.c_str(), &existing) == 0;
  if (disk::makeFolders(disk::parent(to)) &&
      (merges ? transaction.moveAll(from, to) : transaction.move(from, to))) {
    transaction.sync();
    return unzipped;
  }
  disk::logFailure(what);
  transaction.undo();
  return writeFailed;
}

UnzipError unpack(const Path& archive, const Path& folder, const MemberTest& allow, UnpackLimits limits) {
  std::string what = "unpack " + disk::nameOf(archive);
  auto source = fullPath(archive), target = fullPath(folder);
  if (!source || !target) return archiveDamaged;
  if (folder.base == resources) {
    disk::writablePath(folder);  // logs the refusal
    return writeFailed;
  }
  Zip zip = openZip(*source, ZIP_RDONLY, what);
  if (!zip) return archiveDamaged;

  disk::Unfinished unfinished(folder.base);
  const std::string unpacked = unfinished.path + "/new", replaced = unfinished.path + "/old";
  if (auto error = unpackMembers(zip.get(), unpacked, allow, limits, what)) return error;
  return moveIntoPlace(unpacked, *target, replaced, what);
}

bool pack(const Path& archive, const Path& file, const std::string& as) {
  // Each addition rewrites the archive. Two at once would lose one of the files.
  static auto& packing = *new std::mutex;
  std::lock_guard lock(packing);

  std::string what = "add " + disk::nameOf(file) + " to " + disk::nameOf(archive);
  auto source = fullPath(file), target = disk::writablePath(archive);
  if (!source || !target) return false;
  if (!insidePath(as) || as.ends_with('/')) return logFailure(what, "refused the name " + as);

  // When libzip adds a file, it replaces the archive that it has opened. So it opens a temporary hard link to
  // the archive, and replaces only this link. The archive itself is replaced at the end, after the new one
  // has been synced to disk.
  disk::Unfinished unfinished(archive.base);
  struct stat existing;
  bool exists = stat(target->c_str(), &existing) == 0;
  if (!exists && errno != ENOENT) return disk::logFailure(what);  // otherwise a new archive would replace it
  if (!disk::makeFolders(disk::parent(unfinished.path)) || !disk::makeFolders(disk::parent(*target)) ||
      (exists && !disk::link(*target, unfinished.path)))
    return disk::logFailure(what);
  Zip zip = openZip(unfinished.path, ZIP_CREATE, what);
  if (!zip) return false;
  zip_source_t* content = zip_source_file(zip.get(), source->c_str(), 0, -1);
  if (!content || zip_file_add(zip.get(), as.c_str(), content, ZIP_FL_OVERWRITE | ZIP_FL_ENC_UTF_8) < 0) {
    if (content) zip_source_free(content);
    return logFailure(what, zip_strerror(zip.get()));
  }
  if (!mayChange("write", unfinished.path)) return disk::logFailure(what);
  if (zip_close(zip.get()) != 0) return logFailure(what, zip_strerror(zip.get()));
  zip.release();
  return disk::syncAndRename(unfinished.path, *target) || disk::logFailure(what);
}

}  // namespace

void unzip(const Path& archive, const Path& folder, std::function<void(UnzipError error)> done,
           MemberTest allow, UnpackLimits limits) {
  inBackground([=] { return unpack(archive, folder, allow, limits); },
               [done = std::move(done)](UnzipError error) {
                 if (done) done(error);
               });
}

void addToZip(const Path& archive, const Path& file, const std::string& as,
              std::function<void(bool isError)> done) {
  inBackground([=] { return pack(archive, file, as); },
               [done = std::move(done)](bool ok) {
                 if (done) done(!ok);
               });
}

}  // namespace engine
