#include "app/creator/project_page/list.h"

#include <cmath>

#include "app/controls/table.h"
#include "app/creator/books.h"
#include "app/creator/helpAnimation.h"
#include "app/creator/project_page/covers.h"
#include "app/creator/project_page/parts.h"
#include "app/parse/parsehandler.h"
#include "app/toast.h"

namespace app::creator {
namespace {

const std::string noMessage =
                      "You currently don't have any message from Jubra N Grow Store team for this book.",
                  motto = "\n\nReading is fun, Creating is more fun, Sharing is even more...",
                  isDemo = "This book is meant for demo purposes only. Please do not publish this book.";

std::string notPublished(const std::string& figure) {
  return "Currently this book is not published to Jubra N Grow Store. To know the " + figure +
         " of this book, you need to first upload this book to Jubra N Grow Store by using \"Publish\" "
         "button." +
         motto;
}
std::string notNow(const std::string& figure) {
  return "The " + figure + " for this book is not available right now.";
}

// Returns the editors' rating for the whole book.
std::string overallRating(const std::string& editorRating) {
  std::string grade = "-";
  const Json rating = parseJson(editorRating).value_or(Json());
  for (auto& entry : valueAt(rating, "EditorRating"))
    if (textAt(entry, "criteria") == "Overall")
      if (auto stars = numberAt(entry, "rating")) grade = formatNumber(std::floor(*stars));
  return grade;
}

bool isDemoBook(const std::string& title) {
  return title == "Demo Book - Riddles" || title == "Demo Book - Story" || title == "Welcome Varuvivir";
}

Group page;
Listener keys;
std::map<std::string, Object> badges;  // on books with an unread message, by `BookRow::objectId`
Covers covers;

Timer debounceTimer;

void open(const KnownBook& known) {
  projectName = known.folder;
  book = readBookInfo(toplevelPath, projectName);
  helpArr.statusHelp = 1;
  openCurrentProject();
}

void addRow(Table& list, const KnownBook& known) {
  auto stats = known.details.isBookPublished ? creatorClient().getBookStats(known.folder) : std::nullopt;
  const BookRow row = describe(known, stats);
  const bool isPraised = row.status.text == "Published" && row.status.message != noMessage;
  auto showMessage = [=] { showMsg(row.status.message, row.objectId, {known.folder, isPraised}); };
  auto showRating = [=] {
    if (row.editorRating == "none") return showMsg(row.editor.message);
    showEditorRating(row.editorRating, known.details.ActualProjectName);
  };
  std::vector<Cell> cells{{.touched = [=] { open(known); }},
                          {.text = known.details.ActualProjectName, .touched = [=] { open(known); }},
                          {.text = row.status.text, .touched = showMessage},
                          {.text = row.editor.text, .touched = showRating},
                          {.text = row.readers.text, .touched = [=] { showMsg(row.readers.message); }},
                          {.text = row.downloads.text, .touched = [=] { showMsg(row.downloads.message); }}};
  for (auto& cell : cells) cell.touched = debounced(std::move(cell.touched));
  const auto place = list.add(cells);
  for (std::size_t i = 0; i < cells.size(); ++i)
    if (cells[i].text == "-") Text(place.shown[i]).colour(grey(0.75));  // no data
  const double middle = place.top + place.height / 2;
  covers.add(known, 66, middle, list.content());
  if (row.objectId == "none") return;
  Object badge = picture("creator/notify.png").scale(0.7).at(384, middle);
  list.onRelease(badges[row.objectId] = badge.into(list.content()), showMessage);
}

}  // namespace

void startDebounce() {
  debounceTimer.cancel();
  debounceTimer = after(1s, [] {});
}

std::function<void()> debounced(std::function<void()> act) {
  return [act = std::move(act)] { debounceTimer.running() ? startDebounce() : act(); };
}

void showBookList() {
  findAllBooksTitle();
  if (knownBooks.empty())
    return toast->show("You have not created any book on this device. Please create a new book.", 5200ms);
  removeBookList();
  page = group();
  picture("creator/openpage_dir.png").at(centreX, centreY).swallowTouches().into(page);
  picture("creator/close.png").at(948, 62).into(page).onPress([] {
    removeBookList();
    showMainPage(true, 600ms);
  });
  const Colour pale = grey(0.4);  // for data that interests adults
  Table list({.view = {.width = 860, .height = 420},
              .columns = {{0, 136},
                          {140, 232, 30},
                          {402, 142, 21, pale},
                          {548, 20, 21, pale},
                          {653, 90, 21, pale},
                          {753, 87, 21, pale}},
              .gap = 6,
              .rowHeight = coverSide + 16,
              .middle = true});
  list.anchor(topLeft).at(82, 176).into(page);
  for (auto& known : knownBooks)
    if (fileExists(documents / (toplevelPath + known.folder + "/arr.xml"))) addRow(list, known);
  keys = scrollByKeys(list);
  showMainPage(false);
  page.y(-600);
  move(page, {.y = 0}, 700ms);
  startDebounce();
}

void removeBookList() {
  keys.remove();
  covers.cancelDrawing();
  page.remove();
  badges.clear();
}

void markMessageRead(const std::string& objectId) {
  auto badge = badges.find(objectId);
  if (badge == badges.end()) return;
  badge->second.remove();
  badges.erase(badge);
  parseHandlerPBF->writeCommentsStatus(objectId);
}

bool mayHaveNewStats(const KnownBook& known) {
  if (!known.details.isBookPublished || known.details.ActualProjectName.empty() ||
      isDemoBook(known.details.ActualProjectName))
    return false;
  auto stats = creatorClient().getBookStats(known.folder);
  return !stats || (stats->status != "UnPublished" && stats->status != "Rejected");
}

BookRow describe(const KnownBook& known, const std::optional<BookStats>& of) {
  const BookStats stats = of.value_or(BookStats());
  BookRow row{.objectId = stats.hasSeen || stats.objectId.empty() ? "none" : stats.objectId,
              .editorRating = stats.editorRating.empty() ? "none" : stats.editorRating};
  std::string status = stats.status.empty() ? "Not available" : stats.status;
  if (status == "Rejected") status = "Needs Modification";
  const std::string message = stats.message.empty() ? noMessage : stats.message;

  const double average = stats.numUsersRated == 0 ? 0 : stats.rating / stats.numUsersRated;
  row.status = {status, message};
  row.editor = {overallRating(stats.editorRating), "The Editor Rating for this book is not yet available."};
  row.readers = {
      formatNumber(std::floor(average * 10) / 10),
      "This is the average rating of your book (out of 5 stars) from the users who have downloaded "
      "and rated your book using this application."};
  row.downloads = {formatNumber(stats.downloads),
                   "This count reflects the number of times your book has been downloaded using this "
                   "application."};

  if (!known.details.isBookPublished) {
    row.status = {"Not Uploaded",
                  "Once your book is completed, you can upload this book to Jubra N Grow Store by using "
                  "\"Publish\" button." +
                      motto};
    row.editor = {"-",
                  "Currently this book is not published to Jubra N Grow Store. Hence this book has no Editor "
                  "Rating."};
    row.readers = {"-", notPublished("user rating")};
    row.downloads = {"-", notPublished("downloads count")};
  } else if (status != "Published") {
    if (status == "Not available" || status == "Not Uploaded") row.status = {"Pending", noMessage};
    row.readers = {"-", notNow("user rating")};
    row.downloads = {"-", notNow("downloads count")};
  }
  if (isDemoBook(known.details.ActualProjectName)) {
    const bool hasMessage = message != noMessage && status != "Uploaded";
    row.status = {"Demo", hasMessage ? message : isDemo};
    row.editor = row.readers = row.downloads = {"-", isDemo};
  }
  if (isOffline) {
    const std::string other =
        "You are currently running offline version of this app. This feature and many more features are "
        "available in online version of this. Please email us at " +
        setting("supportAddress") + " for more information.";
    for (auto* cell : {&row.status, &row.editor, &row.readers, &row.downloads})
      if (cell->message != message || message == noMessage) cell->message = other;
  }
  return row;
}

}  // namespace app::creator
