// Zip archives. An archive is unpacked beside its folder and moved into it at the end, and packed beside its
// own name, so that a failure on the way leaves everything as it was.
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

bool failed(const std::string& what, const std::string& why) {
  print("Can't " + what + ": " + why);
  return false;
}

Zip openZip(const std::string& file, int flags, const std::string& what) {
  int error = 0;
  Zip zip(zip_open(file.c_str(), flags, &error), zip_discard);
  if (!zip) {
    zip_error_t reason;
    zip_error_init_with_code(&reason, error);
    failed(what, zip_error_strerror(&reason));
    zip_error_fini(&reason);
  }
  return zip;
}

// The member's name as a path that stays inside, or nothing.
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

// A Mac adds its own notes on files and folders. To the app they would look like somebody's work.
bool isNoteOfAMac(std::string_view member) {
  const auto name = member.substr(member.rfind('/') + 1);
  return member.starts_with("__MACOSX/") || name.starts_with("._") || name == ".DS_Store";
}

// Files and folders alone: no link, no device.
bool isPlain(zip_t* zip, zip_int64_t index) {
  zip_uint8_t system = 0;
  zip_uint32_t attributes = 0;
  if (zip_file_get_external_attributes(zip, index, 0, &system, &attributes) != 0) return false;
  auto kind = system == ZIP_OPSYS_UNIX || system == ZIP_OPSYS_OS_X ? attributes >> 16 & S_IFMT : 0;
  return kind == 0 || kind == S_IFREG || kind == S_IFDIR;
}

UnzipError damaged(const std::string& what, const std::string& why) {
  failed(what, why);
  return archiveDamaged;
}
UnzipError noRoom(const std::string& what) {
  disk::failed(what);
  return diskFull;
}

UnzipError unpackMember(zip_t* zip, zip_int64_t index, const std::string& to, std::uint64_t& room,
                        const std::string& what) {
  std::unique_ptr<zip_file_t, decltype(&zip_fclose)> member(zip_fopen_index(zip, index, 0), zip_fclose);
  if (!member) return damaged(what, zip_strerror(zip));
  disk::NewFile file(to);
  char piece[1 << 16];
  zip_int64_t size;
  while ((size = zip_fread(member.get(), piece, sizeof piece)) > 0) {
    if (std::uint64_t(size) > room) return damaged(what, "it holds too much");
    room -= size;
    if (!file.write({piece, std::size_t(size)})) return noRoom(what);
  }
  if (size < 0) return damaged(what, zip_error_strerror(zip_file_get_error(member.get())));
  return file.stay() ? unzipped : noRoom(what);
}

// Moves what was unpacked into its folder. What it replaces is kept until all of it stands.
class Arrival {
 public:
  explicit Arrival(std::string kept) : kept_(std::move(kept)) {}

  // A link in the way is never followed: it would lead the archive out of its folder.
  bool place(const std::string& from, const std::string& to) {
    struct stat coming, there;
    if (lstat(from.c_str(), &coming) != 0) return false;
    std::string old;
    if (lstat(to.c_str(), &there) == 0) {
      if (S_ISDIR(coming.st_mode) && S_ISDIR(there.st_mode)) return placeAll(from, to);
      errno = S_ISDIR(there.st_mode) ? EISDIR : ENOTDIR;
      if (S_ISDIR(coming.st_mode) || S_ISDIR(there.st_mode)) return false;
      old = kept_ + "/" + std::to_string(moves_.size());
      if (!disk::makeFolders(kept_) || !disk::link(to, old)) return false;
    }
    if (old.empty() ? !disk::renameNew(from, to) : !disk::rename(from, to))
      return old.empty() && errno == EEXIST && place(from, to);  // the app has made it just now
    moves_.push_back({to, old});
    return true;
  }

  bool placeAll(const std::string& from, const std::string& to) {
    for (auto& name : disk::list(from))
      if (!place(from + "/" + name, to + "/" + name)) return false;
    return true;
  }

  void undo() {
    for (; !moves_.empty(); moves_.pop_back()) {
      auto& [place, old] = moves_.back();
      if (!(old.empty() ? disk::removeTree(place) : disk::rename(old, place)))
        disk::failed("restore " + place);
    }
  }

  void sync() {
    std::set<std::string> folders;
    for (auto& [place, old] : moves_) folders.insert(disk::parent(place));
    for (auto& folder : folders)
      if (!disk::syncFolder(folder)) disk::failed("make sure of " + folder);
  }

 private:
  std::string kept_;
  std::vector<std::pair<std::string, std::string>> moves_;
};

UnzipError unpack(const Path& archive, const Path& folder, const MemberTest& allow, UnpackLimits limits) {
  std::string what = "unpack " + disk::nameOf(archive);
  auto source = onDisk(archive), place = onDisk(folder);
  if (!source || !place) return archiveDamaged;
  if (folder.base == resources) return disk::toChange(folder) ? unzipped : diskFull;
  Zip zip = openZip(*source, ZIP_RDONLY, what);
  if (!zip) return archiveDamaged;

  if (zip_get_num_entries(zip.get(), 0) > limits.members) return damaged(what, "it holds too many files");

  disk::Unfinished unfinished(folder.base);
  std::string fresh = unfinished.path + "/new";
  if (!disk::makeFolders(fresh)) return noRoom(what);
  for (zip_int64_t i = 0; i < zip_get_num_entries(zip.get(), 0); ++i) {
    const char* given = zip_get_name(zip.get(), i, 0);
    std::string_view name = given ? given : "";
    if (isNoteOfAMac(name)) continue;
    auto path = insidePath(name);
    if (!path || std::ranges::count(*path, '/') > limits.depth || !isPlain(zip.get(), i) ||
        (allow && !allow(name)))
      return damaged(what, "refused its member " + std::string(name));
    if (name.ends_with('/')) {
      if (!disk::makeFolders(fresh + *path)) return noRoom(what);
    } else if (auto error = unpackMember(zip.get(), i, fresh + *path, limits.bytes, what)) {
      return error;
    }
  }

  if (!disk::sync(fresh)) return noRoom(what);

  // One archive arrives at a time: two that bring the same new folder share it.
  static auto& arriving = *new std::mutex;
  std::lock_guard lock(arriving);
  Arrival arrival(unfinished.path + "/old");
  struct stat there;
  bool merges = stat(place->c_str(), &there) == 0;
  if (disk::makeFolders(disk::parent(*place)) &&
      (merges ? arrival.placeAll(fresh, *place) : arrival.place(fresh, *place))) {
    arrival.sync();
    return unzipped;
  }
  disk::failed(what);
  arrival.undo();
  return diskFull;
}

bool pack(const Path& archive, const Path& file, const std::string& as) {
  // Each addition copies the archive: two at once would lose one.
  static auto& packing = *new std::mutex;
  std::lock_guard lock(packing);

  std::string what = "add " + disk::nameOf(file) + " to " + disk::nameOf(archive);
  auto source = onDisk(file), place = disk::toChange(archive);
  if (!source || !place) return false;
  if (!insidePath(as) || as.ends_with('/')) return failed(what, "refused the name " + as);

  // The library writes a new file and gives it the old one's name: here that is a second name of the archive.
  disk::Unfinished unfinished(archive.base);
  struct stat there;
  bool exists = stat(place->c_str(), &there) == 0;
  if (!disk::makeFolders(disk::parent(unfinished.path)) || !disk::makeFolders(disk::parent(*place)) ||
      (exists && !disk::link(*place, unfinished.path)))
    return disk::failed(what);
  Zip zip = openZip(unfinished.path, ZIP_CREATE, what);
  if (!zip) return false;
  zip_source_t* content = zip_source_file(zip.get(), source->c_str(), 0, -1);
  if (!content || zip_file_add(zip.get(), as.c_str(), content, ZIP_FL_OVERWRITE | ZIP_FL_ENC_UTF_8) < 0) {
    if (content) zip_source_free(content);
    return failed(what, zip_strerror(zip.get()));
  }
  if (!mayChange("write", unfinished.path)) return disk::failed(what);
  if (zip_close(zip.get()) != 0) return failed(what, zip_strerror(zip.get()));
  zip.release();
  return disk::putInPlace(unfinished.path, *place) || disk::failed(what);
}

}  // namespace

void unzip(const Path& archive, const Path& folder, std::function<void(UnzipError error)> done,
           MemberTest allow, UnpackLimits limits) {
  beside([=] { return unpack(archive, folder, allow, limits); },
         [done = std::move(done)](UnzipError error) {
           if (done) done(error);
         });
}

void addToZip(const Path& archive, const Path& file, const std::string& as,
              std::function<void(bool isError)> done) {
  beside([=] { return pack(archive, file, as); },
         [done = std::move(done)](bool ok) {
           if (done) done(!ok);
         });
}

}  // namespace engine
