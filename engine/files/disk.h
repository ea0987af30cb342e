// For the lower folders alone: single changes to the disk, by absolute path. Each asks the fault door first,
// and a failure leaves its reason in errno.
#pragma once

#include <sys/types.h>

#include "engine/files/files.h"

namespace engine::disk {

// The absolute path of something that is to be changed. Refused are the resources, which are read only, and a
// base folder itself: that is always a name that was left empty by mistake.
std::optional<std::string> toChange(const Path& path);

std::string nameOf(const Path& path);  // for the log: "documents/Project/anna"

// Prints "Can't <what>: <the reason in errno>" and gives false.
bool failed(const std::string& what);

std::string parent(const std::string& path);
std::vector<std::string> list(const std::string& folder);  // in byte order

bool makeFolders(const std::string& folder, mode_t mode = 0777);  // with its parents
bool rename(const std::string& from, const std::string& to);
// The same, but what is there stays, also an empty folder: somebody may be writing into it (EEXIST).
bool renameNew(const std::string& from, const std::string& to);
bool link(const std::string& from, const std::string& to);  // a second name or, where there is none, a copy
// Gives a damaged file another name, so that a new one can begin: the name, or "" when it still stands there.
std::string keepAside(const std::string& file);
bool remove(const std::string& path);      // a file, a link or an empty folder
bool removeTree(const std::string& path);  // links are removed, not followed

// Makes a file, or a folder with all that is in it, last through a power cut.
bool sync(const std::string& path);
bool syncFolder(const std::string& folder);  // its list of names alone
void skipSyncs();  // for a process whose files go when it ends: it would wait for the disk at each of them

std::optional<Bytes> read(const std::string& file);

// Ends what replaceFiles had begun in this folder when its process ended. True: the folder is no longer
// needed.
bool endChange(const std::string& folder, const std::string& base);

// A fresh name on the base folder's own disk for something unfinished. What a process leaves there when it
// dies is cleared away at the next start.
std::string besidePlace(Base base);

// Removes what still stands under the name in the end.
struct Unfinished {
  explicit Unfinished(Base base) : path(besidePlace(base)) {}
  ~Unfinished() { removeTree(path); }
  Unfinished(const Unfinished&) = delete;
  Unfinished& operator=(const Unfinished&) = delete;
  const std::string path;
};

// Syncs what stands beside, a file or a folder, and gives it its name.
bool putInPlace(const std::string& beside, const std::string& place);

// A file that is written under one name and takes its real one only when it is whole. Otherwise it goes.
class NewFile {
 public:
  explicit NewFile(std::string beside, mode_t mode = 0666);
  ~NewFile();
  NewFile(const NewFile&) = delete;
  NewFile& operator=(const NewFile&) = delete;

  bool write(std::string_view bytes);
  bool take(const std::string& from);  // all that another file holds, however large
  bool moveTo(const std::string& place);
  bool stay();  // it was written where it belongs; syncing is left to the caller

 private:
  std::string beside_;
  int file_ = -1;
};

}  // namespace engine::disk
