// For the lower folders alone: single changes to the disk, by absolute path. Each asks the fault door first,
// and a failure leaves its reason in errno.
#pragma once

#include <sys/types.h>

#include "engine/files/files.h"

namespace engine::disk {

bool makeFolders(const std::string& folder, mode_t mode = 0777);  // with its parents
bool rename(const std::string& from, const std::string& to);
bool link(const std::string& from, const std::string& to);
bool remove(const std::string& path);      // a file, a link or an empty folder
bool removeTree(const std::string& path);  // links are removed, not followed
bool syncFolder(const std::string& folder);
std::vector<std::string> list(const std::string& folder);  // in byte order
std::string parent(const std::string& path);
std::string nameOf(const Path& path);  // for the log: "documents/Project/anna"

// Prints "Can't <what>: <the reason in errno>" and gives false.
bool failed(const std::string& what);

// A fresh name on the base folder's own disk for something unfinished. What a process leaves there when it
// dies is cleared away at the next start.
std::string besidePlace(Base base);

// A file that is written beside its place and takes it only when it is whole. Otherwise it goes without a
// trace.
class NewFile {
 public:
  explicit NewFile(std::string beside, mode_t mode = 0666);
  ~NewFile();
  NewFile(const NewFile&) = delete;
  NewFile& operator=(const NewFile&) = delete;

  bool write(std::string_view bytes);
  bool moveTo(const std::string& place);

 private:
  std::string beside_;
  int file_ = -1;
};

// Makes what stands beside, a file or a folder, last through a power cut, and then gives it its name.
bool putInPlace(const std::string& beside, const std::string& place);

}  // namespace engine::disk
