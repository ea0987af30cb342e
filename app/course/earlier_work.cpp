#include "app/course/earlier_work.h"

#include <algorithm>

#include "app/classroom_forms.h"
#include "app/course/opening.h"
#include "app/course/pack.h"
#include "app/creator/files.h"
#include "app/databases.h"
#include "app/feedback.h"
#include "app/main.h"
#include "app/parse/arrivals.h"
#include "app/parse/classes.h"
#include "app/parse/copies.h"
#include "app/parse/parsehandler.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::course {
namespace {

// A book, where another one has its folder's name. The book file is called like the folder.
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

// Her pages of an activity, where others have come meanwhile: they become a book of her own.
bool keepPages(const Path& activity, const Path& now, const std::string& owner) {
  const std::string name = activity.name.substr(activity.name.rfind('/') + 1), pages = pagesMark(activity);
  if (pages.empty() || pages == pagesMark(now) || !fileExists(activity / (name + ".xml"))) return true;
  std::vector<Replacement> files = asOwnBook(activity, name, owner, name);
  // Whatever ends the app now, she gets one book.
  files.push_back({.file = activity / "arr.xml", .from = now / "arr.xml"});
  return replaceFiles(files);
}

// Also where the tutorial has come anew meanwhile, and the child has gone on in it: what is there stays.
bool moveInto(const Path& from, const Path& into, const std::string& owner) {
  if (!fileExists(into) && !folderExists(into)) return renamePath(from, into);
  if (fileExists(into / "arr.xml") && !keepPages(from, into, owner)) return false;
  // The folders in a template are its copies.
  const bool holdsBooks = from.name.starts_with("Project/") || fileExists(from / "arr.xml");
  for (auto& name : listFolder(from)) {
    const Path part = from / name;
    const bool isTaken = folderExists(into / name);
    if (fileExists(part) && fileExists(into / name)) continue;
    if (!(holdsBooks && isTaken ? moveBeside(part, into, name) : moveInto(part, into / name, owner)))
      return false;
  }
  return removeTree(from);
}

// "anna_b_owls" is a pack of anna_b's.
bool isPackOf(const std::string& user, const std::string& folder) {
  const std::string record = "userdata.cfg", own = user + "_";
  return folder.starts_with(own) && folderExists(documents / folder) &&
         std::ranges::none_of(listFolder(documents / ""), [&](auto& file) {
           return file.ends_with("_" + record) && file.size() > own.size() + record.size() &&
                  file.starts_with(own) && folder.starts_with(file.substr(0, file.size() - record.size()));
         });
}

// Those that are closed stand in her earlier list alone, and no other page leads to the works in them. That
// list may be old: what she has left since has no pack.
bool takeClasses(const std::string& before) {
  const Path file = documents / (before + "_global.db");
  if (!fileExists(file)) return true;
  Database earlier = openDatabase(file);
  const Rows classes = earlier.rows("SELECT * FROM " + GlobalDbTableName);
  const bool areTaken = std::ranges::all_of(classes, [&](auto& row) {
    const std::string& code = row["classcode"];
    if (!classOfTile(code).empty() || !hasPack(user().name() + "_" + code + "/")) return true;
    Json classroom = Json::object();
    for (auto& [column, value] : row.columns) classroom[column] = value.value_or("");
    return classrooms::endAnswers(earlier, code) &&
           classrooms::storeClassroomRow(GlobalDbTableName, classroom);
  });
  earlier.close();
  return areTaken;
}

// `before`: "" for nobody, who has packs only ("_content_org_basic").
bool takeFrom(const std::string& before, const std::string& owner) {
  bool isWhole = true;
  for (auto& folder : listFolder(documents / ""))
    if (isPackOf(before, folder))
      isWhole &= moveInto(documents / folder, documents / (owner + folder.substr(before.size())), owner);
  if (before.empty()) return isWhole;
  feedback::takeLetters(before, owner);
  isWhole &= renameCopies(before, owner);
  const Path books = documents / ("Project/" + before);
  if (owner == user().name()) isWhole &= takeClasses(before);
  return isWhole && (!folderExists(books) || moveInto(books, documents / ("Project/" + owner), owner)) &&
         StorymintGlobalDb.run("UPDATE CreatedBooksStats SET field1 = ? WHERE field1 = ?", {owner, before});
}

}  // namespace

void takeEarlierWork() {
  const Json names = valueAt(gAppGlobalData, "earlierNames");
  if (names.empty()) return;
  creator::waitForKeeping();  // a book may have been open when she signed in
  bool isWhole = true;
  for (auto& [before, owner] : names.items()) isWhole &= takeFrom(before, owner.get<std::string>());
  if (!isWhole)
    return toast->show("What you made before isn't in your account yet. " + makeRoom(startAgain), 6000ms);
  gAppGlobalData.erase("earlierNames");
  parseHandlerPBF->saveAppGlobalData(gAppGlobalData);
}

void keepWorksOfOlderCourse() {
  const auto shown = activities();
  if (!isInClass() || !shown) return;
  bool areKept = false;
  for (auto& name : listFolder(documents / packFolder())) {
    const Path work = documents / (packFolder() + name);
    if (shown->contains(name) || !fileExists(work / "arr.xml") || !isBegun(work, name)) continue;
    if (!takeUnsavedWork(name)) return;
    // It stays here, too: a teacher who has mistaken the course brings the activity back. Once is enough,
    // also for a child who deletes that book.
    const Path note = documents / (work.name + ".kept");
    const std::string pages = pagesMark(work);
    if (fileExists(note) && readFile(note) == pages) continue;
    std::vector<Replacement> files = asOwnBook(work, name, user().name(), name);
    files.push_back({.file = note, .bytes = pages});
    if (!replaceFiles(files))
      return toast->show(
          "What you made before in this class could not be put among your own books. " + makeRoom(), 6000ms);
    areKept = true;
  }
  if (areKept)
    post([] {  // above what else there is to say of the class: that the works are still here
      toast->show(
          "This class has another course now. Your work for the older one is in \"Open Existing Book\".",
          6000ms);
    });
}

}  // namespace app::course
