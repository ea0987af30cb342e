// Several files that take their places together. Before the first old one is touched, all that is needed to
// finish or to undo the change stands in a folder, whose name says which of the two is to be done. When the
// app ends on the way, the next start does it.
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/files/disk.h"

namespace engine {
namespace {

constexpr std::string_view finishing = "finish-", undoing = "undo-";

// "new3" and "old3" in the folder are the third file's content as it will be and as it was.
struct Change {
  std::string place;  // inside the base folder
  bool isNew = false, wasThere = false;
};

std::string content(const std::string& folder, std::string_view which, std::size_t i) {
  return folder + "/" + std::string(which) + std::to_string(i);
}

bool exists(const std::string& path) {
  struct stat info;
  return lstat(path.c_str(), &info) == 0;
}

// The list of changes, as a file that lies beside them.
std::string listed(const std::vector<Change>& changes) {
  std::string list;
  for (auto& [place, isNew, wasThere] : changes)
    list.append(isNew ? "n" : "-").append(wasThere ? "o" : "-").append(place).push_back('\0');
  return list;
}
std::vector<Change> changesOf(const Bytes& list) {
  std::vector<Change> changes;
  for (std::size_t at = 0, end; (end = list.find('\0', at)) != Bytes::npos; at = end + 1)
    if (end >= at + 2)
      changes.push_back({list.substr(at + 2, end - at - 2), list[at] == 'n', list[at + 1] == 'o'});
  return changes;
}

bool finish(const std::string& folder, const std::string& base, const std::vector<Change>& changes) {
  for (std::size_t i = 0; i < changes.size(); ++i) {
    const std::string place = base + "/" + changes[i].place, fresh = content(folder, "new", i);
    if (changes[i].isNew ? exists(fresh) && !disk::rename(fresh, place)
                         : exists(place) && !disk::remove(place))
      return false;
    if (!disk::syncFolder(disk::parent(place))) disk::failed("make sure of " + place);
  }
  return true;
}

bool undo(const std::string& folder, const std::string& base, const std::vector<Change>& changes) {
  bool all = true;
  for (std::size_t i = 0; i < changes.size(); ++i) {
    const std::string place = base + "/" + changes[i].place, old = content(folder, "old", i);
    if (changes[i].wasThere)
      all &= !exists(old) || disk::rename(old, place);
    else if (!exists(content(folder, "new", i)))
      all &= !exists(place) || disk::remove(place);
  }
  return all;
}

bool prepare(const std::string& folder, const std::string& base, const std::vector<Replacement>& files,
             std::vector<Change>& changes) {
  if (!disk::makeFolders(folder)) return false;
  for (auto& file : files) {
    auto place = file.file.base == files.front().file.base ? disk::toChange(file.file) : std::nullopt;
    if (!place) return false;
    const std::size_t i = changes.size();
    const std::string fresh = content(folder, "new", i);
    Change change{place->substr(base.size() + 1), file.bytes || file.from, exists(*place)};
    if (file.bytes) {
      disk::NewFile written(fresh);
      if (!written.write(*file.bytes) || !written.stay()) return false;
    } else if (file.from) {
      auto source = onDisk(*file.from);
      if (!source || !disk::link(*source, fresh)) return false;
    }
    if (change.wasThere && !disk::link(*place, content(folder, "old", i))) return false;
    if (change.isNew && !disk::makeFolders(disk::parent(*place))) return false;
    changes.push_back(std::move(change));
  }
  disk::NewFile list(folder + "/list");
  return list.write(listed(changes)) && list.stay() && disk::sync(folder);
}

}  // namespace

bool replaceFiles(const std::vector<Replacement>& files) {
  if (files.empty()) return true;
  const Base where = files.front().file.base;
  auto failed = [&] {
    return disk::failed("change " + disk::nameOf(files.front().file) + " and what belongs to it");
  };
  auto base = onDisk({where, ""});
  disk::Unfinished unfinished(where);
  std::vector<Change> changes;
  if (!base || !prepare(unfinished.path, *base, files, changes)) return failed();

  // While this process holds it, others leave it alone.
  const int lock = open(unfinished.path.c_str(), O_RDONLY | O_CLOEXEC);
  flock(lock, LOCK_EX | LOCK_NB);
  const std::string own = disk::parent(unfinished.path), all = disk::parent(own);
  const std::string name = own.substr(all.size() + 1) + unfinished.path.substr(own.size() + 1);
  const std::string folder = all + "/" + std::string(finishing) + name,
                    back = all + "/" + std::string(undoing) + name;
  bool done = disk::rename(unfinished.path, folder);
  if (done) {
    if (!disk::syncFolder(all)) disk::failed("make sure of " + folder);
    done = finish(folder, *base, changes);
    if (done)
      disk::removeTree(folder);
    else if (failed(); disk::rename(folder, back) && undo(back, *base, changes))
      disk::removeTree(back);
  } else {
    failed();
  }
  close(lock);
  return done;
}

bool disk::endChange(const std::string& folder, const std::string& base) {
  const std::string name = folder.substr(parent(folder).size() + 1);
  const bool isUndone = name.starts_with(undoing);
  if (!isUndone && !name.starts_with(finishing)) return true;
  auto list = read(folder + "/list");
  if (!list) return true;  // it was being cleared away
  auto changes = changesOf(*list);
  return isUndone ? undo(folder, base, changes) : finish(folder, base, changes);
}

}  // namespace engine
