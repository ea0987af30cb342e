// Replaces several files atomically. Before the first file is changed, everything that is needed to finish or
// undo the change is in one folder, whose name tells which of the two to do. If the app ends before the
// change is complete, the next start finishes or undoes it.
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/files/disk.h"

namespace engine {
namespace {

constexpr std::string_view finishing = "finish-", undoing = "undo-";

// One of the files that a call of `replaceFiles` changes. Each call has a folder of its own. There, "new3" is
// the new content of the file with the index 3, and "old3" is its old content.
struct Change {
  std::string path;  // relative to the base folder
  bool hasNew = false, hasOld = false;
};

std::string lastPart(const std::string& path) { return path.substr(disk::parent(path).size() + 1); }

std::string content(const std::string& folder, std::string_view which, std::size_t i) {
  return folder + "/" + std::string(which) + std::to_string(i);
}

bool exists(const std::string& path) {
  struct stat info;
  return lstat(path.c_str(), &info) == 0;
}

// The folder of a `replaceFiles` call also has a file "list", which names all changed files. `encode` returns
// the content of "list", and `decode` reads it.
std::string encode(const std::vector<Change>& changes) {
  std::string list;
  for (auto& [path, hasNew, hasOld] : changes)
    list.append(hasNew ? "n" : "-").append(hasOld ? "o" : "-").append(path).push_back('\0');
  return list;
}
std::vector<Change> decode(const Bytes& list) {
  std::vector<Change> changes;
  for (std::size_t start = 0, end; (end = list.find('\0', start)) != Bytes::npos; start = end + 1)
    if (end >= start + 2)
      changes.push_back(
          {list.substr(start + 2, end - start - 2), list[start] == 'n', list[start + 1] == 'o'});
  return changes;
}

// `finish` and `undo` can be repeated after an interruption: they skip what has already been done. On a
// network disk, another computer that starts may finish the same change at the same time.
bool finish(const std::string& folder, const std::string& base, const std::vector<Change>& changes) {
  for (std::size_t i = 0; i < changes.size(); ++i) {
    const std::string target = base + "/" + changes[i].path, newContent = content(folder, "new", i);
    if (changes[i].hasNew ? !disk::rename(newContent, target) && exists(newContent)
                          : !disk::remove(target) && exists(target))
      return false;
    if (!disk::syncFolder(disk::parent(target))) disk::logFailure("sync " + target);
  }
  return true;
}

bool undo(const std::string& folder, const std::string& base, const std::vector<Change>& changes) {
  bool all = true;
  for (std::size_t i = 0; i < changes.size(); ++i) {
    const std::string target = base + "/" + changes[i].path, oldContent = content(folder, "old", i);
    if (changes[i].hasOld)
      all &= !exists(oldContent) || disk::rename(oldContent, target);
    else if (!exists(content(folder, "new", i)))  // the new content is at `target` already
      all &= !exists(target) || disk::remove(target);
  }
  return all;
}

bool prepare(const std::string& folder, const std::string& base, const std::vector<Replacement>& files,
             std::vector<Change>& changes) {
  if (!disk::makeFolders(folder)) return false;
  for (auto& file : files) {
    auto target = file.file.base == files.front().file.base ? disk::writablePath(file.file) : std::nullopt;
    if (!target) return false;
    const std::size_t i = changes.size();
    const std::string newContent = content(folder, "new", i);
    Change change{target->substr(base.size() + 1), file.bytes || file.from, exists(*target)};
    if (file.bytes) {
      disk::NewFile written(newContent);
      if (!written.write(*file.bytes) || !written.closeInPlace()) return false;
    } else if (file.from) {
      auto source = fullPath(*file.from);
      if (!source || !disk::link(*source, newContent)) return false;
    }
    if (change.hasOld && !disk::link(*target, content(folder, "old", i))) return false;
    if (change.hasNew && !disk::makeFolders(disk::parent(*target))) return false;
    changes.push_back(std::move(change));
  }
  disk::NewFile list(folder + "/list");
  return list.write(encode(changes)) && list.closeInPlace() && disk::sync(folder);
}

}  // namespace

bool replaceFiles(const std::vector<Replacement>& files) {
  if (files.empty()) return true;
  const Base where = files.front().file.base;
  auto failed = [&] {
    return disk::logFailure("change " + disk::nameOf(files.front().file) + " and what belongs to it");
  };
  auto base = fullPath({where, ""});
  disk::Unfinished unfinished(where);
  std::vector<Change> changes;
  if (!base || !prepare(unfinished.path, *base, files, changes)) return failed();

  // While this process holds the lock, others leave the folder alone.
  const int lock = open(unfinished.path.c_str(), O_RDONLY | O_CLOEXEC);
  flock(lock, LOCK_EX | LOCK_NB);
  // Its new name has no computer's name, so that others can complete the change if this computer doesn't.
  const std::string processFolder = disk::parent(unfinished.path), process = lastPart(processFolder),
                    unfinishedFolder = disk::parent(processFolder),
                    name = process.substr(process.find('@') + 1) + lastPart(unfinished.path),
                    folder = unfinishedFolder + "/" + std::string(finishing) + name,
                    undoFolder = unfinishedFolder + "/" + std::string(undoing) + name;
  bool done = disk::rename(unfinished.path, folder);
  if (done) {
    if (!disk::syncFolder(unfinishedFolder)) disk::logFailure("sync " + folder);
    done = finish(folder, *base, changes);
    if (done)
      disk::removeTree(folder);
    else if (failed(); disk::rename(folder, undoFolder) && undo(undoFolder, *base, changes))
      disk::removeTree(undoFolder);
  } else {
    failed();
  }
  close(lock);
  return done;
}

bool disk::recoverReplacement(const std::string& folder, const std::string& base) {
  const std::string name = lastPart(folder);
  const bool isUndone = name.starts_with(undoing);
  if (!isUndone && !name.starts_with(finishing)) return true;
  auto list = read(folder + "/list");
  if (!list) return true;  // the folder was already being deleted
  auto changes = decode(*list);
  return isUndone ? undo(folder, base, changes) : finish(folder, base, changes);
}

}  // namespace engine
