// Editors fetch submitted books here, read them, assign a reviewer, and approve or reject them; reviewers
// give their opinion. Each request ends the busy dialog with a result for `handleResult`, or with a message.
#include "app/reviewerModeHandler.h"

#include <algorithm>

#include "app/controls/overlay.h"
#include "app/controls/table.h"
#include "app/course/grading.h"
#include "app/creator/opening.h"
#include "app/creator/project.h"
#include "app/look.h"
#include "app/parse/parsehandler.h"
#include "app/parse/review.h"
#include "app/progress.h"
#include "app/results.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::reviewerModeHandler {

using namespace cloud;

namespace {

struct Book {
  std::string booksClass;  // the service's table for this book
  std::string objectId, title, username, folder;
  std::string reviewstatus, revwrbookstatus, reviewer;

  Path file(const std::string& ending) const {
    return documents / ("Review/" + folder + "/" + folder + ending);
  }
  // The book is packed into this archive when the user saves the review.
  Path archive() const { return documents / (folder + ".zip"); }
  bool isWithEditor() const { return reviewstatus == "EdDld" || reviewstatus == "EdProc"; }
};
struct Reviewer {
  std::string reviewername, pendingBooksCount;
};

// These values are kept while another screen is shown. Opening this screen from the menu clears the books.
std::vector<Book> reviewBookList;  // sorted by state; `rows` has the same order
std::vector<Reviewer> reviewerList;
std::string selectedClass = "Select Class", lastOpenedBookObjId = "none";

std::vector<Object> controls;
Object header;
Text hint;
Table list;
std::vector<Table::Row> rows;
Overlay picker;
Timer opening;

bool isEditor() { return user().reviewRole() == "Editor" || user().reviewRole() == "Both"; }

void tell(const std::string& message, Ms time = 2000ms) { toast->show(message, time); }

// Shows the busy dialog. If the user has just touched a book, and it hasn't opened yet, it stays closed.
void startWork(const std::string& what) {
  opening.cancel();
  startProgressDialog(what);
}

// ---- The list ----

enum { title, author, reviewer, state, verdict, approval, rejection };  // the cells of a row

// Reviewers see neither other reviewers nor verdicts.
std::vector<Column> columns() {
  if (isEditor())
    return {{10, 250, 20},  {265, 150, 20}, {420, 140, 20}, {565, 150, 20},
            {720, 140, 20}, {865, 60},      {945, 60}};
  return {{10, 250, 20}, {340, 150, 20}, {590, 0}, {590, 150, 20}, {865, 0}, {865, 60}, {945, 60}};
}

Colour colourOf(const std::string& word) {
  constexpr Colour green{0, 0.5, 0}, red{0.8, 0, 0};
  if (word == (isEditor() ? "Done" : "RevwrDone") || word == "Approved") return green;
  if (word == "Rejected") return red;
  return word == "Assgn2Revwr" && isEditor() ? look::blue : look::ink;
}

void write(std::size_t row, int cell, const std::string& word) {
  if (row < rows.size()) Text(rows[row].shown[cell]).text(word).colour(colourOf(word));
}

void explain(const std::string& reviewstatus) {
  static const std::map<std::string, std::string> states{
      {"EdDld", "The editor has it, and can ask a reviewer."},
      {"Assgn2Revwr", "A reviewer has been asked, and gets it when syncing."},
      {"RevwrDld", "The reviewer is reading it."},
      {"RevwrDone", "The reviewer has read it. The editor gets it back when syncing."},
      {"EdProc", "It is back from the reviewer, and the editor decides."},
      {"Done", "The editor has approved or rejected it."}};
  if (auto known = states.find(reviewstatus); known != states.end()) tell(known->second, 4000ms);
}

bool canApprove(const Book& book) {
  if (!isEditor()) return book.reviewstatus == "RevwrDld";
  return book.isWithEditor() || book.reviewstatus == "RevwrDone";
}
bool canReject(const Book& book) {
  if (!isEditor()) return book.reviewstatus == "RevwrDld";
  return book.reviewstatus != "Assgn2Revwr" && book.reviewstatus != "RevwrDld" && book.reviewstatus != "Done";
}

void openBook(const Book& book);
void askReviewer(std::size_t row);
void approve(const Book& book);
void reject(const Book& book);

void addRow(std::size_t row) {
  const Book& book = reviewBookList[row];
  auto control = [=](const char* file, bool isShown, void act(const Book&)) {
    return isShown ? Cell{.picture = file, .touched = [=] { act(reviewBookList[row]); }} : Cell{};
  };
  std::vector<Cell> cells(7);
  cells[title] = {.text = book.title, .touched = [=] { openBook(reviewBookList[row]); }};
  cells[author] = {.text = book.username};
  cells[state] = {.text = book.reviewstatus, .touched = [=] { explain(reviewBookList[row].reviewstatus); }};
  if (isEditor()) {
    cells[reviewer] = {.text = book.reviewer, .touched = [=] { askReviewer(row); }};
    cells[verdict] = {.text = book.revwrbookstatus};
  }
  cells[approval] = control("assets/review_approve.png", canApprove(book), approve);
  cells[rejection] = control("assets/review_reject.png", canReject(book), reject);
  rows.push_back(list.add(cells));
  for (int cell : {state, verdict})
    if (!cells[cell].text.empty()) write(row, cell, cells[cell].text);
  if (book.objectId == lastOpenedBookObjId) Text(rows[row].shown[title]).colour(look::blue);
}

void buildReviewBookList() {
  list.remove();
  rows.clear();
  header.visible(!reviewBookList.empty());
  hint.visible(reviewBookList.empty());
  if (reviewBookList.empty()) return;
  std::ranges::stable_sort(reviewBookList, {}, &Book::reviewstatus);
  list = Table(
      {.view = {.width = canvasWidth - 10, .height = canvasHeight - 125, .background = white, .bar = true},
       .columns = columns(),
       .gap = 17,
       .middle = true});
  list.anchor(topLeft).at(5, 125);
  for (std::size_t row = 0; row < reviewBookList.size(); ++row) addRow(row);
  auto last = std::ranges::find(reviewBookList, lastOpenedBookObjId, &Book::objectId);
  if (last != reviewBookList.end()) list.scrollDown(rows[last - reviewBookList.begin()].top, 1000ms);
}

void sync() {
  if (selectedClass == "Select Class") return tell("Please select the class.");
  startWork("Syncing books");
  reviewBookList.clear();
  buildReviewBookList();
  reviewerList.clear();  // reviewers may have been added, or have finished a book
  if (isEditor())
    parseHandlerPBF->ReviewModequerySyncByEditor(usersessiondata, selectedClass);
  else
    parseHandlerPBF->ReviewModequerySyncByReviewer(usersessiondata, selectedClass);
}

// ---- Reading a book ----

void openBook(const Book& book) {
  tell("Opening book with title : " + book.title);
  opening.cancel();
  opening = after(50ms, [book] {
    const bool canEdit = isEditor() ? book.isWithEditor() : book.reviewstatus == "RevwrDld";
    creator::prepare({.root = "Review/", .folder = book.folder, .isEditable = canEdit});
    lastOpenedBookObjId = book.objectId;
    goTo("creator.intermediate");
  });
}

// ---- Assigning a reviewer ----

std::string assignedReviewer;  // the reviewer to assign
std::size_t assignedRow{};     // the row of the book

void assign(const std::string& reviewername) {
  assignedReviewer = reviewername;
  write(assignedRow, reviewer, assignedReviewer);
  startWork("Assigning to reviewer");
  const Book& book = reviewBookList[assignedRow];
  parseHandlerPBF->ReviewModeassignToReviewerByEditor(usersessiondata, book.booksClass, book.objectId,
                                                      assignedReviewer);
  picker.remove();
}

void showReviewerPicker() {
  picker.open("assets/list_reviewers_bg.png");
  Table names({.view = {.width = 400, .height = 400, .bar = true},
               .columns = {{10, 250, 30}, {300, 90, 30}},
               .gap = 7});
  names.at(centreX, 372).into(picker.group());
  auto choose = [opened = now()](const std::string& name) {
    if (now() - opened >= quickTap) assign(name);  // before, it is the second tap of a double tap
  };
  for (auto& [name, pending] : reviewerList)
    names.add({{.text = name, .touched = [choose, name] { choose(name); }}, {.text = pending}});
  picker.closeButton("Reader/assets/close_button.png", 20, 20).scale(0.8);
}

DetachedTask prepareAssignment(std::string folder) {
  startWork("Preparing to assign reviewer");
  const bool isWhole = co_await packReviewedBook(folder);
  if (!isWhole)
    co_return stopProgressDialog(folderExists(documents / ("Review/" + folder))
                                     ? "This book could not be packed. " + freeSpaceHint()
                                     : "This book is not on this device. Please sync the books again.");
  if (!reviewerList.empty()) {
    stopProgressDialog("Reviewers list fetched succesfully.");
    co_return showReviewerPicker();
  }
  stopProgressDialog("Zip created successfully.");
  startWork("Getting reviewers list");
  parseHandlerPBF->ReviewModequeryListofReviewersByEditor(usersessiondata);
}

void askReviewer(std::size_t row) {
  if (!reviewBookList[row].isWithEditor()) return tell("Reviewer already assigned.");
  assignedRow = row;
  prepareAssignment(reviewBookList[row].folder);
}

// ---- Verdicts ----

Json detailsOf(const Book& book) {
  return getGradeNFeedBackFromProject("Review/" + book.folder, book.folder);
}

// Returns the reasons why readers would not find the book.
std::string whyHidden(const Json& details) {
  std::string reasons;
  const std::string language = textAt(details, "language"), category = textAt(details, "category");
  if (textAt(details, "isFree") == "false") reasons += "The store lists only books that are free.\n";
  if (std::ranges::find(creator::publishCategories, category) == creator::publishCategories.end())
    reasons += "There is no shelf for the category \"" + category + "\".\n";
  const bool isCode = !language.empty() && language.size() < 4 &&
                      std::ranges::all_of(language, [](char c) { return c >= 'a' && c <= 'z'; });
  if (!isCode) reasons += "The language has to be a code, such as \"en\", and not \"" + language + "\".\n";
  return reasons;
}

void publish(const Book& book, const Json& details) {
  const std::string newTitle = textAt(details, "title");
  startWork("Approving book");
  parseHandlerPBF->ReviewModeApproveBookByEditor(usersessiondata,
                                                 {{"bookscreatorsclass", book.booksClass},
                                                  {"objectId", book.objectId},
                                                  {"bookspublishedclass", "BooksPublished"},
                                                  {"isFeatured", details["isFeatured"] == "true"},
                                                  {"isFree", details["isFree"] != "false"},
                                                  {"reviewercomments", details["feedback"]},
                                                  {"newtitle", newTitle.empty() ? book.title : newTitle},
                                                  {"newdescription", details["description"]},
                                                  {"language", details["language"]},
                                                  {"category", details["category"]}});
}

// Publishes a book that the exporter has prepared. If readers would not find it in the library, first
// asks the editor whether to publish it all the same.
void publishIfReady(const Book& book, const Json& details) {
  if (!fileExists(book.file("-bk.zip")) || !fileExists(book.file("-ic.jpg")))
    return tell(
        "Please generate the book \"" + book.folder + "\" using book image exporter tool and try again.",
        4000ms);
  const std::string reasons = whyHidden(details);
  if (reasons.empty()) return publish(book, details);
  alert("Readers won't find this book", reasons + "Do you want to publish it all the same?", {"NO", "YES"},
        [=](int pressed) {
          if (pressed == 1) publish(book, details);
        });
}

// Sends a reviewer's verdict. First packs the book again, to include the reviewer's corrections on its pages.
DetachedTask judge(Book book, std::string verdict, std::string feedback) {
  startWork(verdict == "Approved" ? "Approving book" : "Rejecting book");
  const bool isWhole = co_await packReviewedBook(book.folder);
  if (!isWhole) co_return stopProgressDialog("Failed saving project, please save again.");
  parseHandlerPBF->ReviewModereviewDoneByReviewer(usersessiondata, book.booksClass, book.objectId, verdict,
                                                  feedback);
}

void approve(const Book& book) {
  const Json details = detailsOf(book);
  if (details["feedback"] == "NA") return tell("Please provide feedback.");
  if (isEditor() && book.reviewstatus != "Done") return publishIfReady(book, details);
  if (!fileExists(book.archive())) return tell("Please open the project and review before approving.");
  if (isEditor()) return tell("This book is already rejected/approved.");
  judge(book, "Approved", textAt(details, "feedback"));
}

void reject(const Book& book) {
  const std::string feedback = textAt(detailsOf(book), "feedback");
  if (feedback == "NA") return tell("Please provide feedback.");
  if (!fileExists(book.archive())) return tell("Please open the project and review before rejecting.");
  if (isEditor() && book.reviewstatus == "Done") return tell("This book is already approved/rejected.");
  if (!isEditor() && book.reviewstatus == "RevwrDone") return tell("This book is already rejected.");
  if (!isEditor()) return void(judge(book, "Rejected", feedback));
  startWork("Rejecting book");
  parseHandlerPBF->ReviewModeRejectBookByEditor(usersessiondata, book.booksClass, book.objectId, feedback);
}

// ---- Results of the requests ----

void showBooks(const Json& records) {
  reviewBookList.clear();
  for (auto& record : records) {
    auto textOr = [&](const char* field, const char* otherwise) {
      const std::string text = textAt(record, field);
      return text.empty() ? otherwise : text;
    };
    reviewBookList.push_back({.booksClass = selectedClass,
                              .objectId = textAt(record, "objectId"),
                              .title = textAt(record, "title"),
                              .username = textAt(record, "username"),
                              .folder = ReviewedBook(record).folder,
                              .reviewstatus = textOr("reviewstatus", "Not available"),
                              .revwrbookstatus = textOr("revwrbookstatus", "Not available"),
                              .reviewer = textOr("reviewer", "Not assigned")});
  }
  if (reviewBookList.empty()) {
    const std::string none = "Currently no books to review.";
    tell(none);
    hint.text(none);
  }
  buildReviewBookList();
}

void updateReviewers(const Json& records) {
  reviewerList.clear();
  for (auto& record : records)
    reviewerList.push_back({textAt(record, "username"), textAt(record, "pendingBooksCount")});
  if (!reviewerList.empty()) showReviewerPicker();
}

void updateState(const std::string& objectId, const std::string& newState,
                 const std::string& newVerdict = "") {
  auto book = std::ranges::find(reviewBookList, objectId, &Book::objectId);
  if (book == reviewBookList.end()) return;
  const std::size_t row = book - reviewBookList.begin();
  book->reviewstatus = newState;
  write(row, state, newState);
  if (newState == "Assgn2Revwr") book->reviewer = assignedReviewer;
  if (!newVerdict.empty()) {
    book->revwrbookstatus = newVerdict;
    write(row, verdict, newVerdict);
  }
  if (newVerdict != "Approved") removeFile(book->archive());
}

void handleResult(bool ok, const std::string& tag, const Json& data) {
  if (!ok) return;
  if (tag == "ReviewModequeryNewUploadedBooksByEditor") return showBooks(data);
  if (tag == "GetReviewersSuccess") return updateReviewers(data);
  const std::string objectId = data.is_string() ? data.get<std::string>() : "";
  if (tag == "ReviewModeassignToReviewerByEditor") updateState(objectId, "Assgn2Revwr", "Not available");
  if (tag == "reviewDoneByReviewer") updateState(objectId, "RevwrDone");
  if (tag == "ReviewModeRejectBookByEditor") updateState(objectId, "Done", "Rejected");
  if (tag == "ReviewModeApproveBookByEditor") updateState(objectId, "Done", "Approved");
}

Object add(const Object& control) { return controls.emplace_back(control); }

}  // namespace

void load() { onReviewModeEditorCallback = handleResult; }

void create() {
  if (std::exchange(isCallingReviewModeFromMenu, false)) {
    reviewBookList.clear();
    lastOpenedBookObjId = "none";
  }
  add(picture("assets/review_mode_bg.png").at(centreX, centreY));
  ignoreAccidentalTaps(add(picture("assets/back.png").at(50, 40))).onRelease([] { goTo("menu"); });
  hint = text(
      "Please Select the class from dropdown at right corner and touch the sync button to check "
      "available books to review.",
      {.size = 30, .width = canvasWidth - 100, .colour = look::ink, .align = Align::centre});
  add(hint.at(centreX, centreY));
  const bool isReviewer = user().reviewRole() == "Reviewer";
  if (!isEditor() && !isReviewer) return void(hint.text("Sorry this feature is not available for you."));

  header = add(picture(isReviewer ? "assets/review_books_list_reviewer_header.png"
                                  : "assets/review_books_list_editor_header.png")
                   .at(centreX, 100));
  const std::vector<std::string> classes{"BooksCreated", "ComicsCreated"};
  const double boxWidth = 250;
  add(picture("assets/review_books_sync.png").at(canvasWidth - boxWidth - 50, 38))
      .name("syncBooks")
      .onRelease(sync);
  buildReviewBookList();
  add(dropDown({.x = canvasWidth - 10 - boxWidth / 2,
                .y = 38,
                .width = boxWidth,
                .height = 51,
                .listHeight = 110,
                .letters = {.size = 24, .colour = look::ink, .bold = true}},
               selectedClass, classes, [=](int row) { selectedClass = classes[row]; }));
}

void exit() {
  opening.cancel();
  picker.remove();
  list.remove();
  rows.clear();
  for (auto& control : std::exchange(controls, {})) control.remove();
}

}  // namespace app::reviewerModeHandler
