#include "app/course/earlier_work.h"

#include "app/creator/files.h"
#include "app/main.h"
#include "app/toast.h"

namespace app::course {
namespace {

// A copy of a template, where another one has its folder's name. The book file is called like the folder.
bool moveBeside(const Path& copy, const Path& into, const std::string& name) {
  std::string free = name;  // an empty folder is from a move that had to begin anew
  for (int n = 2; !listFolder(into / free).empty(); ++n) free = name + std::to_string(n);
  std::vector<Replacement> files;
  for (auto& file : listFolder(copy)) {
    const bool isBook =
        file == name + ".xml" || file.ends_with("_" + name + ".xml");  // also one kept unsaved
    const std::string as = isBook ? file.substr(0, file.size() - name.size() - 4) + free + ".xml" : file;
    files.push_back({.file = into / free / as, .from = copy / file});
    files.push_back({.file = copy / file});
  }
  return replaceFiles(files) && removeTree(copy);
}

// Also where the tutorial has come anew meanwhile, and the child has gone on in it: what is there stays.
bool moveInto(const Path& from, const Path& into) {
  if (!fileExists(into) && !folderExists(into)) return renamePath(from, into);
  const bool isTemplate = fileExists(from / "arr.xml");  // the folders in it are its copies
  for (auto& name : listFolder(from)) {
    const Path part = from / name;
    const bool isTaken = folderExists(into / name);
    if (fileExists(part) && fileExists(into / name)) continue;
    if (!(isTemplate && isTaken ? moveBeside(part, into, name) : moveInto(part, into / name))) return false;
  }
  return removeTree(from);
}

}  // namespace

void takeEarlierWork() {
  const std::string owner = textAt(gAppGlobalData, "earlierWorkOf");
  if (owner.empty()) return;
  creator::waitForKeeping();  // a book may have been open when she signed up
  bool isWhole = true;
  for (auto& folder : listFolder(documents / ""))  // "_content_org_basic": the pack of a user without a name
    if (folder.starts_with('_') && folderExists(documents / folder))
      isWhole &= moveInto(documents / folder, documents / (owner + folder));
  if (!isWhole)
    toast->show("What you made in the tutorials isn't in your account yet. " + makeRoom(startAgain), 6000ms);
}

}  // namespace app::course
