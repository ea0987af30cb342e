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
std::atomic<FaultInjector> faultInjector = nullptr;
std::atomic<bool> skipsSyncs = false;
}  // namespace

void setFaultInjector(FaultInjector injector) { faultInjector = injector; }

bool mayChange(std::string_view what, std::string_view absolutePath) {
  FaultInjector injector = faultInjector;
  Fault fault = injector ? injector(what, absolutePath) : Fault::none;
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

bool renameNoReplace(const std::string& from, const std::string& to) {
  if (!mayChange("rename", to)) return false;
  if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0) return true;
  if (errno != EINVAL) return false;
  // Some network disks don't support RENAME_NOREPLACE.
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
  // Never copies into an existing file: if that has other hard links, they would change, too.
  if (errno == EEXIST) return false;
  // Memory cards and some network disks have no hard links, and each reports that with a different error.
  NewFile copy(to);
  return copy.copyFrom(from) && copy.closeInPlace();
}

std::string renameDamaged(const std::string& file) {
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

static bool syncPath(const std::string& path, int openFlag) {
  if (skipsSyncs) return true;
  int handle = mayChange("sync", path) ? open(path.c_str(), O_RDONLY | O_CLOEXEC | openFlag) : -1;
  if (handle < 0) return false;
  bool ok = fsync(handle) == 0 || errno == EINVAL;  // some network disks can't sync a folder
  close(handle);
  return ok;
}

bool sync(const std::string& path) {
  for (auto& name : list(path))
    if (!sync(path + "/" + name)) return false;
  return syncPath(path, 0);
}

bool syncFolder(const std::string& folder) { return syncPath(folder, O_DIRECTORY); }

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
  if (ok) bytes.resize(info.st_size + 1);  // one byte more, to detect the end of the file without growing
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

bool logFailure(const std::string& what) {
  print("Can't " + what + ": " + std::strerror(errno));
  return false;
}

NewFile::NewFile(std::string unfinished, mode_t mode) : unfinished_(std::move(unfinished)) {
  if (makeFolders(parent(unfinished_)) && mayChange("write", unfinished_))
    file_ = open(unfinished_.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, mode);
}

NewFile::~NewFile() {
  const int reason = errno;
  if (file_ >= 0) close(file_);
  if (!unfinished_.empty() && access(unfinished_.c_str(), F_OK) == 0) remove(unfinished_);
  errno = reason;
}

bool NewFile::write(std::string_view bytes) {
  if (file_ < 0 || !mayChange("write", unfinished_)) return false;
  while (!bytes.empty()) {
    auto written = ::write(file_, bytes.data(), bytes.size());
    if (written < 0 && errno == EINTR) continue;
    if (written < 0) return false;
    bytes.remove_prefix(written);
  }
  return true;
}

bool NewFile::copyFrom(const std::string& from) {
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

bool NewFile::moveTo(const std::string& target) {
  return file_ >= 0 && close(std::exchange(file_, -1)) == 0 && syncAndRename(unfinished_, target);
}

bool NewFile::closeInPlace() {
  // Starts writing to the disk now, so that a later sync of many files is quick.
  if (file_ >= 0) sync_file_range(file_, 0, 0, SYNC_FILE_RANGE_WRITE);
  if (file_ < 0 || close(std::exchange(file_, -1)) != 0) return false;
  unfinished_.clear();
  return true;
}

bool syncAndRename(const std::string& unfinished, const std::string& target) {
  if (!sync(unfinished) || !rename(unfinished, target)) return false;
  // The file already has its final name, so a failure here is only logged.
  if (!syncFolder(parent(target))) logFailure("sync " + target);
  return true;
}

}  // namespace engine::disk
