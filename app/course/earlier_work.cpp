#include "app/course/earlier_work.h"

#include <algorithm>

#include "app/classroom_forms.h"
#include "app/course/opening.h"
#include "app/course/pack.h"
#include "app/creator/files.h"
#include "app/databases.h"
#include "app/feedback.h"
#include "app/parse/classes.h"
#include "app/parse/copies.h"
#include "app/parse/incoming.h"
#include "app/parse/parsehandler.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::course {
namespace {

// Moves a book into a folder that already has a book with the same name. Renames the book's folder and the
// book file in it, which must have the same name.
bool moveUnderNewName(const Path& copy, const Path& into, const std::string& name) {
  // An empty folder doesn't count as taken: an interrupted move may have left it.
  std::string newName = name;
  for (int n = 2; !listFolder(into / newName).empty(); ++n) newName = name + std::to_string(n);
  std::vector<Replacement> files;
  for (auto& file : listFolder(copy)) {
    // Unsaved changes of the book are in a second file, for example "unsaved_Fox.xml" next to "Fox.xml".
    const bool isBook = file == name + ".xml" || file.ends_with("_" + name + ".xml");
    const std::string target =
        isBook ? file.substr(0, file.size() - name.size() - 4) + newName + ".xml" : file;
    files.push_back({.file = into / newName / target, .from = copy / file});
    files.push_back({.file = copy / file});
  }
  return replaceFiles(files) && removeTree(copy);
}

// Prepares moving an activity to a folder that already contains a version of it (`newPlace`). The pages of
// that version stay. If the pages of the moved activity are different, copies them to the user's own books,
// as a new book.
bool copyOldPages(const Path& activity, const Path& newPlace, const std::string& owner) {
  const std::string name = activity.name.substr(activity.name.rfind('/') + 1), pages = pagesHash(activity);
  if (pages.empty() || pages == pagesHash(newPlace) || !fileExists(activity / (name + ".xml"))) return true;
  std::vector<Replacement> files = asOwnBook(activity, name, owner, name);
  // Overwrites the old pages in the same transaction, so that an interrupted move creates no second book when
  // it starts again.
  files.push_back({.file = activity / "arr.xml", .from = newPlace / "arr.xml"});
  return replaceFiles(files);
}

// Moves a file or folder. If the target exists, merges the folders and keeps the target's files. For example,
// a tutorial may have been downloaded again for the new user name, and the child may have continued there.
bool moveInto(const Path& from, const Path& into, const std::string& owner) {
  if (!fileExists(into) && !folderExists(into)) return renamePath(from, into);
  if (fileExists(into / "arr.xml") && !copyOldPages(from, into, owner)) return false;
  // Whether the folders inside `from` are books. In the folder of a course's activity, they are the child's
  // copies of this activity.
  const bool holdsBooks = from.name.starts_with("Project/") || fileExists(from / "arr.xml");
  for (auto& name : listFolder(from)) {
    const Path part = from / name;
    const bool isTaken = folderExists(into / name);
    if (fileExists(part) && fileExists(into / name)) continue;
    if (!(holdsBooks && isTaken ? moveUnderNewName(part, into, name) : moveInto(part, into / name, owner)))
      return false;
  }
  return removeTree(from);
}

// Whether the folder is a pack of this user. "anna_b_owls" could belong to "anna" or to "anna_b". If "anna_b"
// has signed in on this device before, it belongs to "anna_b", and otherwise to "anna".
bool isPackOf(const std::string& user, const std::string& folder) {
  const std::string record = "userdata.cfg", own = user + "_";
  return folder.starts_with(own) && folderExists(documents / folder) &&
         std::ranges::none_of(listFolder(documents / ""), [&](auto& file) {
           return file.ends_with("_" + record) && file.size() > own.size() + record.size() &&
                  file.starts_with(own) && folder.starts_with(file.substr(0, file.size() - record.size()));
         });
}

// Copies closed classes from the database of the old user name. The service no longer lists them. Without
// their tiles on the screen, the user couldn't open the works in these classes any more. Classes without a
// pack are skipped, because the user has left them.
bool copyClosedClasses(const std::string& before) {
  const Path file = documents / (before + "_global.db");
  if (!fileExists(file)) return true;
  Database earlier = openDatabase(file);
  const Rows classes = earlier.rows("SELECT * FROM " + GlobalDbTableName);
  const bool areCopied = std::ranges::all_of(classes, [&](auto& row) {
    const std::string& code = row["classcode"];
    if (!tileClassId(code).empty() || !hasPack(user().name() + "_" + code + "/")) return true;
    Json classroom = Json::object();
    for (auto& [column, value] : row.columns) classroom[column] = value.value_or("");
    return classrooms::markAnswersPublished(earlier, code) &&
           classrooms::storeClassroomRow(GlobalDbTableName, classroom);
  });
  earlier.close();
  return areCopied;
}

// Moves all work from the user name `before` to `owner`. If `before` is "", this is the work from the time
// before the first sign-in, which is only in packs such as "_content_org_basic".
bool moveWorkOf(const std::string& before, const std::string& owner) {
  bool succeeded = true;
  for (auto& folder : listFolder(documents / ""))
    if (isPackOf(before, folder))
      succeeded &= moveInto(documents / folder, documents / (owner + folder.substr(before.size())), owner);
  if (before.empty()) return succeeded;
  feedback::renameMessageFile(before, owner);
  succeeded &= renameCopies(before, owner);
  const Path books = documents / ("Project/" + before);
  if (owner == user().name()) succeeded &= copyClosedClasses(before);
  return succeeded && (!folderExists(books) || moveInto(books, documents / ("Project/" + owner), owner)) &&
         StorymintGlobalDb.run("UPDATE CreatedBooksStats SET field1 = ? WHERE field1 = ?", {owner, before});
}

}  // namespace

void moveEarlierWork() {
  const Json names = valueAt(gAppGlobalData, "earlierNames");
  if (names.empty()) return;
  creator::waitForAutosave();  // a book may have been open during the sign-in
  bool succeeded = true;
  for (auto& [before, owner] : names.items()) succeeded &= moveWorkOf(before, owner.get<std::string>());
  if (!succeeded)
    return toast->show(
        "Your earlier books could not be moved to your account yet. " + freeSpaceHint(startAgain), 6000ms);
  gAppGlobalData.erase("earlierNames");
  parseHandlerPBF->saveAppGlobalData(gAppGlobalData);
}

void keepWorksOfOlderCourse() {
  const auto current = activities();
  if (!isInClass() || !current) return;
  bool hasCopied = false;
  for (auto& name : listFolder(documents / packFolder())) {
    const Path work = documents / (packFolder() + name);
    if (current->contains(name) || !fileExists(work / "arr.xml") || !hasUserWork(work, name)) continue;
    if (!restoreUnsavedWork(name)) return;
    // The class's new course doesn't have this activity, so the child's work on it is copied to the child's
    // own books. It also stays in the class, because the teacher may return to the older course. The hash
    // file records which pages were copied. So they aren't copied again, even if the child deletes the copy.
    const Path hashFile = documents / (work.name + ".kept");
    const std::string pages = pagesHash(work);
    if (readFileIfExists(hashFile) == pages) continue;
    std::vector<Replacement> files = asOwnBook(work, name, user().name(), name);
    files.push_back({.file = hashFile, .bytes = pages});
    if (!replaceFiles(files))
      return toast->show(
          "Your earlier work in this class could not be saved among your own books. " + freeSpaceHint(),
          6000ms);
    hasCopied = true;
  }
  if (hasCopied)
    post([] {  // after the other messages about the class, so that this one is on top
      toast->show(
          "This class has another course now. Your work for the older one is in \"Open Existing Book\".",
          6000ms);
    });
}

}  // namespace app::course
