// A randomized test of how books are reviewed before they are published. Two authors submit books, and an
// editor and two reviewers judge them. Network, disk and batteries fail now and then. Most users have two
// tablets, so the list of books on a tablet may be outdated. Sometimes two users act at the same time.
#include <algorithm>
#include <filesystem>
#include <future>
#include <list>

#include "app/creator/parsehandler.h"
#include "app/creator/project_page/parts.h"
#include "app/parse/parts.h"
#include "tests/app/client/reviews.h"
#include "tests/support/random_faults.h"

namespace app {
namespace {

const std::string synced = "ReviewModequeryNewUploadedBooksByEditor",
                  sent =
                      "Congrats! You have successfully uploaded your book to Jubra N Grow Store. We will be "
                      "reviewing your book for quality purposes. Please check the publishing status of your "
                      "book in \"Open Existing Book\" page.";

// A step of the review. The user gives a text with it: a comment, or the name of a reviewer. If the step
// succeeds, the app reports `result`, and the book's record contains the text in `field`. Afterwards the book
// is in the first of the `states`, or in a later one if another user has already continued with it.
struct Operation {
  Person::Act act;
  std::string result, field;
  Texts states;
};
const Operation assignment{
    assign, "ReviewModeassignToReviewerByEditor", "reviewer", {"Assgn2Revwr", "RevwrDld", "RevwrDone"}},
    verdict{judge, "reviewDoneByReviewer", "revwrbookcomments", {"RevwrDone", "EdProc", "Done"}},
    rejection{reject, "ReviewModeRejectBookByEditor", "comments", {"Done"}},
    approval{approve, "ReviewModeApproveBookByEditor", "", {"Done"}};

// The app shows one of these messages if the tablet's list of books is outdated. The user then syncs. If it
// is still this user's turn to continue with the book, the same operation must succeed now.
const Texts toSync{"There is a newer version of this book. Please sync the books and read it.",
                   "The author has sent a newer version of this book. Please sync the books and read it.",
                   "Somebody has continued the review of this book. Please sync the books."};

class Tablet : public ReviewTablet {
 public:
  using ReviewTablet::ReviewTablet;

  // Returns the pages of all books below this folder of the documents.
  std::string pagesIn(const std::string& root) const {
    std::string all;
    const std::filesystem::path folder = this->folder() + "/documents/" + root;
    if (!std::filesystem::exists(folder)) return all;
    for (auto& file : std::filesystem::recursive_directory_iterator(folder))
      if (file.path().filename() == "arr.xml")
        all += read(std::filesystem::relative(file.path(), this->folder()));
    return all;
  }
  // Returns the pages of the user's own books, and of the books in the review list.
  std::string shown() const {
    std::string all = pagesIn("Project/" + name);
    for (auto& book : list) all += pagesOf(book);
    return all;
  }

  Json list = Json::array();  // the books to review, as the tablet shows them
  Texts written;
};

class Day {
 public:
  explicit Day(unsigned seed) : faults_(cloud_, seed) {
    // The services come with a submitted book. This removes it from the review lists.
    cloud_.adminCommand({"set", "BooksCreated", "The_Red_Balloon", "status=Rejected"});
    cloud_.adminCommand({"set", "_User", "bo", "reviewrole=Reviewer"});
    for (auto name : {"anna", "anna", "tallowin", "edith", "edith", "ravi", "ravi", "bo"})
      tablets_.emplace_back(cloud_, name);
    for (auto& tablet : tablets_)  // each author's tablet submits a book
      if (!isReviewing(tablet)) submit(tablet, "the beginning");
  }

  void runStep(const std::string& words) {
    const Act act = randomAct(words + "a.");
    if (faults_.randomUpTo(5) > 1) return runAct(act, faults_.randomUpTo(3) > 1);
    // The tablet of `act` has to wait for a reply. Somebody acts on another tablet in the meantime, so the
    // reply may be outdated when it arrives.
    cloud_.fail({{.service = faults_.randomUpTo(3) == 1 ? "storage" : "web",
                  .how = "wait",
                  .first = faults_.randomUpTo(5),
                  .count = 1}});
    Act other = randomAct(words + "b.");
    while (other.tablet == act.tablet) other = randomAct(words + "b.");
    isAlone_ = false;
    auto slower = std::async(std::launch::async, [&] { runAct(act, false); });
    EXPECT_TRUE(waitUntil(
        [&] { return cloud_.hasHeldRequest() || slower.wait_for(0s) == std::future_status::ready; }));
    // The first tablet may have finished before the cloud held back a reply. Then the cloud must not hold
    // back a reply to the second tablet instead, because nothing would release it.
    if (!cloud_.hasHeldRequest()) cloud_.heal();
    runAct(other, false);
    cloud_.heal();
    slower.get();
    isAlone_ = true;
  }

  // Nothing fails any more, and both books reach the store as their authors have submitted them.
  void end() {
    finishReviews("Nice");
    for (auto& tablet : tablets_)
      if (isReviewing(tablet)) sync(tablet);
    for (auto& tablet : tablets_)
      for (auto& words : tablet.written)
        EXPECT_TRUE(has(tablet.shown(), words) || wasReceived(tablet, words)) << tablet.name << " " << words;
    for (auto author : {"anna", "tallowin"}) EXPECT_TRUE(submit(of(author), "the end"));
    Tablet &edith = of("edith"), &ravi = of("ravi");
    sync(edith);
    EXPECT_EQ(edith.list.size(), 2) << edith.list;
    for (auto& book : edith.list) EXPECT_EQ(perform(edith, assignment, book, "ravi"), assignment.result);
    sync(ravi);
    for (auto& book : ravi.list) EXPECT_EQ(perform(ravi, verdict, book, "I like the end."), verdict.result);
    sync(edith);
    for (auto& book : edith.list) {
      EXPECT_EQ(textAt(book, "revwrbookcomments"), "I like the end.");
      EXPECT_NE(edith.pagesOf(book).find(sent_[textAt(book, "username")]), std::string::npos);
      EXPECT_EQ(perform(edith, approval, book, "Lovely"), approval.result);
    }
    for (auto name : {"anna", "tallowin"}) {
      const std::string inStore = cloud_.adminCommand(
          {"list", "BooksPublished", "username="s + name, "title=Fox", "status=Published"});
      EXPECT_EQ(std::ranges::count(inStore, '\n'), 1) << inStore;
      Tablet& author = of(name);
      author.App::run([] { parseHandlerCreator->queryBooksStatsSinceLast(); });
      author.settle();
      EXPECT_EQ(author.run([] { return parseHandlerCreator->getBookStats("Fox").value().status; }),
                "Published");
    }
  }

 private:
  struct Act {
    Tablet* tablet;
    int what, book, reviewer;
    std::string words;
  };
  Act randomAct(const std::string& words) {
    Tablet& tablet = *std::next(tablets_.begin(), faults_.randomUpTo(int(tablets_.size())) - 1);
    return {&tablet, faults_.randomUpTo(7), faults_.randomUpTo(100), faults_.randomUpTo(2), words};
  }

  void runAct(const Act& act, bool withFault) {
    Tablet& tablet = *act.tablet;
    withFault_ = withFault;
    SCOPED_TRACE(tablet.name + " " + std::to_string(act.what) + " " + act.words);
    if (!isReviewing(tablet)) return void(submit(tablet, act.words));
    Json books = Json::array();
    for (auto& book : tablet.list)
      if (isWithUser(tablet, book)) books.push_back(book);
    if (act.what <= 2 || books.empty()) return sync(tablet);
    const Json book = books[act.book % books.size()];
    if (act.what <= 4) {
      if (tablet.correct(book, act.words)) tablet.written.push_back(act.words);
      return;
    }
    const Operation& operation = tablet.name != "edith" ? verdict
                                 : act.what <= 6        ? assignment
                                 : act.book % 2         ? rejection
                                                        : approval;
    const std::string words = &operation != &assignment ? act.words
                              : act.reviewer == 1       ? "ravi"
                                                        : "bo",
                      said = perform(tablet, operation, book, words);
    if (!isAlone_ || std::ranges::find(toSync, said) == toSync.end()) return;
    withFault_ = false;
    sync(tablet);
    for (auto& now : tablet.list)
      if (now["objectId"] == book["objectId"] && isWithUser(tablet, now)) {
        EXPECT_EQ(perform(tablet, operation, now, words), operation.result);
      }
  }

  static bool has(const std::string& pages, const std::string& words) {
    return pages.find(words) != pages.npos;
  }
  // Returns whether a correction that was written on the tablet `from` has reached another user. If the reply
  // to the upload was lost, `passedOn_` doesn't contain the correction, but another tablet may have it.
  bool wasReceived(const Tablet& from, const std::string& words) const {
    return std::ranges::any_of(passedOn_,
                               [&](auto& book) { return std::ranges::count(book.second, words) > 0; }) ||
           std::ranges::any_of(tablets_, [&](auto& tablet) {
             return &tablet != &from && has(tablet.pagesIn("Review"), words);
           });
  }
  static bool isReviewing(const Tablet& tablet) { return tablet.name != "anna" && tablet.name != "tallowin"; }
  static bool isWithUser(const Tablet& tablet, const Json& book) {
    return tablet.name == "edith" ? isWithEditor(book) : textAt(book, "reviewstatus") == "RevwrDld";
  }
  Tablet& of(const std::string& name) { return *std::ranges::find(tablets_, name, &Tablet::name); }

  std::string attempt(Tablet& tablet, Person::Act act, const Json& in = {}) {
    if (withFault_) faults_.prepare(tablet);
    const std::string said = tablet.resultOf(act, in);
    if (withFault_) faults_.removeFrom(tablet);
    if (tablet.running()) return said;
    tablet.kill();
    tablet.start();
    tablet.settle();
    tablet.list = Json::array();
    return "";
  }

  void sync(Tablet& tablet) {
    const std::string said = attempt(tablet, app::sync);
    tablet.list = said.starts_with(synced) ? tablet.lastPayload() : Json::array();
    EXPECT_TRUE(withFault_ || said.starts_with(synced)) << said;
    if (withFault_ || !isAlone_) return;
    for (auto& book : tablet.list)
      for (auto& words : isWithUser(tablet, book) ? passedOn_[ReviewedBook(book).folder] : Texts())
        EXPECT_NE(tablet.pagesOf(book).find(words), std::string::npos) << words << " in " << book;
  }

  std::string perform(Tablet& tablet, const Operation& operation, const Json& book,
                      const std::string& words) {
    const std::string folder = ReviewedBook(book).folder, id = textAt(book, "objectId");
    if (&operation == &assignment || &operation == &verdict)
      if (const std::string said = attempt(tablet, pack, folder); said != "Project saved succesfully.")
        return said;
    if (&operation == &approval) tablet.exportBook(book);
    const std::string pages = tablet.pagesOf(book), said = attempt(tablet, operation.act, {id, words});
    const Json record = Json::parse(cloud_.adminCommand({"show", "BooksCreated", id}));
    const std::string state = textAt(record, "reviewstatus");
    // The services have executed the request, but the editor's app ended before the reply arrived.
    const bool isReplyLost = said.empty() && isAlone_ && state == "Done" &&
                             (&operation == &approval || textAt(record, "comments") == words);
    if (said != operation.result && !isReplyLost) {
      const bool isTrue = std::ranges::find(toSync, said) != toSync.end() ||
                          said.find("ReviewStatus = " + state) != said.npos;
      EXPECT_TRUE(withFault_ || !isAlone_ || isTrue) << state << ": " << said;
      return said;
    }
    for (auto& one : tablets_)
      for (auto& written : one.written)
        if (pages.find(written) != pages.npos) passedOn_[folder].push_back(written);
    if (!isAlone_) return said;
    EXPECT_NE(std::ranges::find(operation.states, state), operation.states.end()) << record;
    EXPECT_TRUE(operation.field.empty() || textAt(record, operation.field) == words) << record;
    return said;
  }

  // Writes words into the author's book and submits it. Returns false if there is no confirmation.
  bool submit(Tablet& tablet, const std::string& words) {
    tablet.App::run([] { goTo("menu"); });
    tablet.touch("assets/create.png");
    tablet.settle(1s);
    tablet.run(
        [](std::string words) {
          using namespace creator;
          projectName = "Fox";
          book = {.ActualProjectName = "Fox", .penName = "Me", .bookType = "Greeting"};
          frame = {{{{10, 10, 1004, 1004}}}};
          arr = {{{{.textstr = words, .isText = true, .x = 200, .y = 400, .frame = frame[0][0][0]}}}};
          EXPECT_TRUE(writeAllFiles());
          packBook("publish");
        },
        words);
    tablet.settle();
    attempt(tablet, [](const Json&) {
      stopProgressDialog("");  // `attempt` opens a busy dialog, which a submission doesn't close
      parseHandlerCreator->createOrUpdateBookUploadFile(documents / "Fox.zip");
    });
    if (!tablet.shows(sent)) return false;
    sent_[tablet.name] = words;
    const std::string record =
        cloud_.adminCommand({"list", "BooksCreated", "username=" + tablet.name, "title=Fox"});
    EXPECT_TRUE(!isAlone_ || record.find("\"status\":\"Uploaded\"") != record.npos) << record;
    return true;
  }

  // The reviewers and the editor judge all books that they have.
  void finishReviews(const std::string& words) {
    withFault_ = false;
    for (auto name : {"ravi", "bo"}) {
      sync(of(name));
      for (auto& book : of(name).list) EXPECT_EQ(perform(of(name), verdict, book, words), verdict.result);
    }
    Tablet& edith = of("edith");
    sync(edith);
    for (auto& book : edith.list) EXPECT_EQ(perform(edith, approval, book, words), approval.result);
  }

  Cloud cloud_;
  RandomFaults faults_;
  bool withFault_ = false, isAlone_ = true;
  std::list<Tablet> tablets_;
  // By the book's folder: the corrections that were sent with the book. The next user must receive them.
  std::map<std::string, Texts> passedOn_;
  std::map<std::string, std::string> sent_;  // by author: the text in the last submitted book
};

}  // namespace

// With the environment variable DAY_SEED=7, the test runs another, longer day.
TEST(Reviews, LoseNothingOnADayFullOfFaults) {
  const char* seed = std::getenv("DAY_SEED");
  Day day(seed ? std::atoi(seed) : 1);
  for (int step = 1; step <= (seed ? 150 : 40); ++step) {
    SCOPED_TRACE(step);
    day.runStep("word" + std::to_string(step));
  }
  day.end();
}

}  // namespace app
