#include "engine/files/disk.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <cstring>

#include "engine/files/faults.h"

namespace engine {
namespace {
std::atomic<FaultSource> faultSource = nullptr;
std::atomic<bool> skipsSyncs = false;
}  // namespace

void setFaultSource(FaultSource source) { faultSource = source; }

bool mayChange(std::string_view what, std::string_view absolutePath) {
  FaultSource source = faultSource;
  Fault fault = source ? source(what, absolutePath) : Fault::none;
  if (fault == Fault::die) _exit(1);
  if (fault == Fault::fail) errno = ENOSPC;
  return fault == Fault::none;
}

}  // namespace engine

namespace engine::disk {

bool makeFolders(const std::string& folder, mode_t mode) {
  struct stat info;
  if (stat(folder.c_str(), &info) == 0) {
    errno = ENOTDIR;
    return S_ISDIR(info.st_mode);
  }
  if (auto above = parent(folder); above != folder && !makeFolders(above, mode)) return false;
  return mayChange("make folder", folder) && (mkdir(folder.c_str(), mode) == 0 || errno == EEXIST);
}

bool rename(const std::string& from, const std::string& to) {
  return mayChange("rename", to) && ::rename(from.c_str(), to.c_str()) == 0;
}

bool renameNew(const std::string& from, const std::string& to) {
  if (!mayChange("rename", to)) return false;
  if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0) return true;
  if (errno != EINVAL) return false;
  // Some network disks don't know this.
  if (access(to.c_str(), F_OK) == 0)
    errno = EEXIST;
  else if (::rename(from.c_str(), to.c_str()) == 0)
    return true;
  if (errno == ENOTEMPTY) errno = EEXIST;
  return false;
}

bool link(const std::string& from, const std::string& to) {
  if (!mayChange("write", to)) return false;
  if (::link(from.c_str(), to.c_str()) == 0) return true;
  if (errno == EEXIST) return false;  // what stands there may be the second name of another file
  // Memory cards and some network disks give a file one name only, and each says so in its own way.
  NewFile copy(to);
  return copy.take(from) && copy.stay();
}

std::string keepAside(const std::string& file) {
  std::string aside = file + ".damaged";
  for (int i = 2; access(aside.c_str(), F_OK) == 0; ++i) aside = file + ".damaged" + std::to_string(i);
  return rename(file, aside) ? aside : "";
}

bool remove(const std::string& path) { return mayChange("remove", path) && ::remove(path.c_str()) == 0; }

bool removeTree(const std::string& path) {
  struct stat info;
  if (lstat(path.c_str(), &info) != 0) return false;
  if (S_ISDIR(info.st_mode))
    for (auto& name : list(path))
      if (!removeTree(path + "/" + name)) return false;
  return remove(path);
}

void skipSyncs() { skipsSyncs = true; }

static bool syncOne(const std::string& path, int kind) {
  if (skipsSyncs) return true;
  int handle = mayChange("sync", path) ? open(path.c_str(), O_RDONLY | O_CLOEXEC | kind) : -1;
  if (handle < 0) return false;
  bool ok = fsync(handle) == 0 || errno == EINVAL;  // some network disks can't do it for a folder
  close(handle);
  return ok;
}

bool sync(const std::string& path) {
  for (auto& name : list(path))
    if (!sync(path + "/" + name)) return false;
  return syncOne(path, 0);
}

bool syncFolder(const std::string& folder) { return syncOne(folder, O_DIRECTORY); }

std::vector<std::string> list(const std::string& folder) {
  std::vector<std::string> names;
  DIR* entries = opendir(folder.c_str());
  if (!entries) return names;
  while (dirent* entry = readdir(entries)) {
    std::string_view name = entry->d_name;
    if (name != "." && name != "..") names.emplace_back(name);
  }
  closedir(entries);
  std::sort(names.begin(), names.end());
  return names;
}

std::string parent(const std::string& path) {
  auto slash = path.rfind('/');
  if (slash == std::string::npos) return ".";
  return path.substr(0, std::max<std::size_t>(slash, 1));
}

std::optional<Bytes> read(const std::string& path) {
  int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  struct stat info;
  bool ok = file >= 0 && fstat(file, &info) == 0;
  Bytes bytes;
  if (ok) bytes.resize(info.st_size + 1);  // one more, to see the end at once
  std::size_t size = 0;
  while (ok) {
    auto got = ::read(file, bytes.data() + size, bytes.size() - size);
    if (got == 0) break;
    ok = got > 0 || errno == EINTR;
    if (got > 0) size += got;
    if (size == bytes.size()) bytes.resize(2 * size);
  }
  const int reason = errno;
  if (file >= 0) close(file);
  errno = reason;
  if (!ok) return {};
  bytes.resize(size);
  return bytes;
}

bool failed(const std::string& what) {
  print("Can't " + what + ": " + std::strerror(errno));
  return false;
}

NewFile::NewFile(std::string beside, mode_t mode) : beside_(std::move(beside)) {
  if (makeFolders(parent(beside_)) && mayChange("write", beside_))
    file_ = open(beside_.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, mode);
}

NewFile::~NewFile() {
  const int reason = errno;
  if (file_ >= 0) close(file_);
  if (!beside_.empty() && access(beside_.c_str(), F_OK) == 0) remove(beside_);
  errno = reason;
}

bool NewFile::write(std::string_view bytes) {
  if (file_ < 0 || !mayChange("write", beside_)) return false;
  while (!bytes.empty()) {
    auto written = ::write(file_, bytes.data(), bytes.size());
    if (written < 0 && errno == EINTR) continue;
    if (written < 0) return false;
    bytes.remove_prefix(written);
  }
  return true;
}

bool NewFile::take(const std::string& from) {
  const int file = open(from.c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) return false;
  Bytes piece(1 << 20, 0);
  ssize_t size;
  while ((size = ::read(file, piece.data(), piece.size())) > 0 && write({piece.data(), std::size_t(size)})) {
  }
  const int reason = errno;
  close(file);
  errno = reason;
  return size == 0;
}

bool NewFile::moveTo(const std::string& place) {
  return file_ >= 0 && close(std::exchange(file_, -1)) == 0 && putInPlace(beside_, place);
}

bool NewFile::stay() {
  // The disk can begin at once: a later sync of many files has little left to wait for.
  if (file_ >= 0) sync_file_range(file_, 0, 0, SYNC_FILE_RANGE_WRITE);
  if (file_ < 0 || close(std::exchange(file_, -1)) != 0) return false;
  beside_.clear();
  return true;
}

bool putInPlace(const std::string& beside, const std::string& place) {
  if (!sync(beside) || !rename(beside, place)) return false;
  // It is in its place by now, whatever becomes of this.
  if (!syncFolder(parent(place))) failed("make sure of " + place);
  return true;
}

}  // namespace engine::disk
