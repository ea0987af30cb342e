// Basic disk operations on absolute paths, for the engine and the services. App code uses files.h. Each
// change to the disk first calls `mayChange` (faults.h). After a failure errno has the reason.
#pragma once

#include <sys/types.h>

#include "engine/files/files.h"

namespace engine::disk {

// Returns the absolute path of a file or folder that is about to be changed. Returns nothing for resources,
// because they are read-only. Also returns nothing for an empty name. It would mean the whole base folder,
// and is certainly a mistake.
std::optional<std::string> writablePath(const Path& path);

std::string nameOf(const Path& path);  // as logged: "documents/Project/anna"

// Logs "Can't <what>: <the reason in errno>" and returns false.
bool logFailure(const std::string& what);

std::string parent(const std::string& path);
std::vector<std::string> list(const std::string& folder);  // in byte order

bool makeFolders(const std::string& folder, mode_t mode = 0777);  // creates missing parents, too
bool rename(const std::string& from, const std::string& to);
// The same, but fails with EEXIST if `to` exists. Even an empty folder isn't replaced: another thread may be
// about to write into it.
bool renameNoReplace(const std::string& from, const std::string& to);
bool link(const std::string& from, const std::string& to);  // a copy if the disk has no hard links
// Renames a damaged file so that a new one can be created. Returns its new name, or "" if that failed.
std::string renameDamaged(const std::string& file);
bool remove(const std::string& path);      // a file, a link or an empty folder
bool removeTree(const std::string& path);  // links are removed, not followed

// Syncs a file, or a folder with all its contents, so that it survives a power cut.
bool sync(const std::string& path);
bool syncFolder(const std::string& folder);  // only the list of names in it
void skipSyncs();  // for a process whose files are deleted when it ends: syncs would only slow it down

std::optional<Bytes> read(const std::string& file);

// Completes or undoes a `replaceFiles` call that was interrupted by the end of its process. The call has
// stored the new and the old files in `folder`. The files to replace are in the folder `base`. Returns true
// if `folder` can be deleted.
bool recoverReplacement(const std::string& folder, const std::string& base);

// Returns a new path for unfinished files, on the same disk as the base folder. What a process leaves there
// when it dies is deleted at the next start.
std::string unfinishedPath(Base base);

// A new path for unfinished files. The destructor deletes whatever is left there.
struct Unfinished {
  explicit Unfinished(Base base) : path(unfinishedPath(base)) {}
  ~Unfinished() { removeTree(path); }
  Unfinished(const Unfinished&) = delete;
  Unfinished& operator=(const Unfinished&) = delete;
  const std::string path;
};

// Syncs a finished file or folder and renames it to its final path.
bool syncAndRename(const std::string& unfinished, const std::string& target);

// Writes a new file under a temporary name. It gets its final name only when it is complete; otherwise the
// destructor deletes it.
class NewFile {
 public:
  explicit NewFile(std::string unfinished, mode_t mode = 0666);
  ~NewFile();
  NewFile(const NewFile&) = delete;
  NewFile& operator=(const NewFile&) = delete;

  bool write(std::string_view bytes);
  bool copyFrom(const std::string& from);  // the content of another file, of any size
  bool moveTo(const std::string& target);
  bool closeInPlace();  // closes the file and keeps its present name; the caller syncs it

 private:
  std::string unfinished_;
  int file_ = -1;
};

}  // namespace engine::disk
