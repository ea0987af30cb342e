// Two authors, an editor and two reviewers on a day on which network, disk and batteries fail now and then.
// Most of them have two tablets, whose lists may be old, and sometimes two people act in the same moment.
#include <algorithm>
#include <filesystem>
#include <future>
#include <list>

#include "app/creator/parsehandler.h"
#include "app/creator/project_page/parts.h"
#include "app/parse/parts.h"
#include "tests/app/client/reviews.h"
#include "tests/support/mishaps.h"

namespace app {
namespace {

const std::string synced = "ReviewModequeryNewUploadedBooksByEditor",
                  sent =
                      "Congrats! You have successfully uploaded your book to Jubra N Grow Store. We will be "
                      "reviewing your book for quality purposes. Please check the publishing status of your "
                      "book in \"Open Existing Book\" page.";

// What the services hold of a book once somebody has heard that this is done. The words that go with it stand
// in `field`. A list may be old: others have gone on with the book since, to one of the `states`.
struct Deed {
  Person::Act act;
  std::string result, field;
  Texts states;
};
const Deed assignment{
    assign, "ReviewModeassignToReviewerByEditor", "reviewer", {"Assgn2Revwr", "RevwrDld", "RevwrDone"}},
    verdict{judge, "reviewDoneByReviewer", "revwrbookcomments", {"RevwrDone", "EdProc", "Done"}},
    rejection{reject, "ReviewModeRejectBookByEditor", "comments", {"Done"}},
    approval{approve, "ReviewModeApproveBookByEditor", "", {"Done"}};

// Each of them is true when syncing helps.
const Texts toSync{"There is a newer version of this book. Please sync the books and read it.",
                   "The author has sent a newer version of this book. Please sync the books and read it.",
                   "The review of this book has gone on elsewhere. Please sync the books."};

class Tablet : public ReviewTablet {
 public:
  using ReviewTablet::ReviewTablet;

  // The pages of all books below this folder of the documents.
  std::string pagesIn(const std::string& root) const {
    std::string all;
    const std::filesystem::path folder = this->folder() + "/documents/" + root;
    if (!std::filesystem::exists(folder)) return all;
    for (auto& file : std::filesystem::recursive_directory_iterator(folder))
      if (file.path().filename() == "arr.xml")
        all += read(std::filesystem::relative(file.path(), this->folder()));
    return all;
  }
  // What a list leads to: that of the review, or of the own books.
  std::string shown() const {
    std::string all = pagesIn("Project/" + name);
    for (auto& book : list) all += pagesOf(book);
    return all;
  }

  Json list = Json::array();  // as the screen shows it
  Texts written;
};

class Day {
 public:
  explicit Day(unsigned seed) : mishaps_(cloud_, seed) {
    cloud_.desk({"set", "BooksCreated", "The_Red_Balloon", "status=Rejected"});  // the only other one
    cloud_.desk({"set", "_User", "bo", "reviewrole=Reviewer"});
    for (auto name : {"anna", "anna", "tallowin", "edith", "edith", "ravi", "ravi", "bo"})
      tablets_.emplace_back(cloud_, name);
    for (auto& tablet : tablets_)  // each knows its book since, also when it is in the store
      if (!isReviewing(tablet)) submit(tablet, "the beginning");
  }

  void goOn(const std::string& words) {
    const Act act = anything(words + "a.");
    if (mishaps_.upTo(5) > 1) return play(act, mishaps_.upTo(3) > 1);
    // Somebody waits for an answer, which is old when it comes.
    cloud_.fail({{.service = mishaps_.upTo(3) == 1 ? "storage" : "web",
                  .how = "wait",
                  .first = mishaps_.upTo(5),
                  .count = 1}});
    Act other = anything(words + "b.");
    while (other.tablet == act.tablet) other = anything(words + "b.");
    isAlone_ = false;
    auto slower = std::async(std::launch::async, [&] { play(act, false); });
    EXPECT_TRUE(
        comesTrue([&] { return cloud_.isHolding() || slower.wait_for(0s) == std::future_status::ready; }));
    if (!cloud_.isHolding()) cloud_.heal();  // else the other one would have to wait
    play(other, false);
    cloud_.heal();
    slower.get();
    isAlone_ = true;
  }

  // Nothing fails any more, and both books come into the store as their authors have left them.
  void end() {
    finishReviews("Nice");
    for (auto& tablet : tablets_)
      if (isReviewing(tablet)) sync(tablet);
    for (auto& tablet : tablets_)
      for (auto& words : tablet.written)
        EXPECT_TRUE(has(tablet.shown(), words) || hasGoneOut(tablet, words)) << tablet.name << " " << words;
    for (auto author : {"anna", "tallowin"}) EXPECT_TRUE(submit(of(author), "the end"));
    Tablet &edith = of("edith"), &ravi = of("ravi");
    sync(edith);
    EXPECT_EQ(edith.list.size(), 2) << edith.list;
    for (auto& book : edith.list) EXPECT_EQ(does(edith, assignment, book, "ravi"), assignment.result);
    sync(ravi);
    for (auto& book : ravi.list) EXPECT_EQ(does(ravi, verdict, book, "I like the end."), verdict.result);
    sync(edith);
    for (auto& book : edith.list) {
      EXPECT_EQ(textAt(book, "revwrbookcomments"), "I like the end.");
      EXPECT_NE(edith.pagesOf(book).find(sent_[textAt(book, "username")]), std::string::npos);
      EXPECT_EQ(does(edith, approval, book, "Lovely"), approval.result);
    }
    for (auto name : {"anna", "tallowin"}) {
      const std::string inStore =
          cloud_.desk({"list", "BooksPublished", "username="s + name, "title=Fox", "status=Published"});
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
  Act anything(const std::string& words) {
    Tablet& tablet = *std::next(tablets_.begin(), mishaps_.upTo(int(tablets_.size())) - 1);
    return {&tablet, mishaps_.upTo(7), mishaps_.upTo(100), mishaps_.upTo(2), words};
  }

  void play(const Act& act, bool withMishap) {
    Tablet& tablet = *act.tablet;
    withMishap_ = withMishap;
    SCOPED_TRACE(tablet.name + " " + std::to_string(act.what) + " " + act.words);
    if (!isReviewing(tablet)) return void(submit(tablet, act.words));
    Json books = Json::array();
    for (auto& book : tablet.list)
      if (isInHand(tablet, book)) books.push_back(book);
    if (act.what <= 2 || books.empty()) return sync(tablet);
    const Json book = books[act.book % books.size()];
    if (act.what <= 4) {
      if (tablet.correct(book, act.words)) tablet.written.push_back(act.words);
      return;
    }
    const Deed& deed = tablet.name != "edith" ? verdict
                       : act.what <= 6        ? assignment
                       : act.book % 2         ? rejection
                                              : approval;
    const std::string words = &deed != &assignment ? act.words
                              : act.reviewer == 1  ? "ravi"
                                                   : "bo",
                      said = does(tablet, deed, book, words);
    if (!isAlone_ || std::ranges::find(toSync, said) == toSync.end()) return;
    withMishap_ = false;
    sync(tablet);
    for (auto& now : tablet.list)
      if (now["objectId"] == book["objectId"] && isInHand(tablet, now)) {
        EXPECT_EQ(does(tablet, deed, now, words), deed.result);
      }
  }

  static bool has(const std::string& pages, const std::string& words) {
    return pages.find(words) != pages.npos;
  }
  // Also without anybody there having heard of it.
  bool hasGoneOut(const Tablet& from, const std::string& words) const {
    return std::ranges::any_of(handedOn_,
                               [&](auto& book) { return std::ranges::count(book.second, words) > 0; }) ||
           std::ranges::any_of(tablets_, [&](auto& tablet) {
             return &tablet != &from && has(tablet.pagesIn("Review"), words);
           });
  }
  static bool isReviewing(const Tablet& tablet) { return tablet.name != "anna" && tablet.name != "tallowin"; }
  static bool isInHand(const Tablet& tablet, const Json& book) {
    return tablet.name == "edith" ? isWithEditor(book) : textAt(book, "reviewstatus") == "RevwrDld";
  }
  Tablet& of(const std::string& name) { return *std::ranges::find(tablets_, name, &Tablet::name); }

  std::string tries(Tablet& tablet, Person::Act act, const Json& in = {}) {
    if (withMishap_) mishaps_.prepare(tablet);
    const std::string said = tablet.ends(act, in);
    if (withMishap_) mishaps_.end(tablet);
    if (tablet.running()) return said;
    tablet.kill();
    tablet.start();
    tablet.settle();
    tablet.list = Json::array();
    return "";
  }

  void sync(Tablet& tablet) {
    const std::string said = tries(tablet, app::sync);
    tablet.list = said.starts_with(synced) ? tablet.told() : Json::array();
    EXPECT_TRUE(withMishap_ || said.starts_with(synced)) << said;
    if (withMishap_ || !isAlone_) return;
    for (auto& book : tablet.list)
      for (auto& words : isInHand(tablet, book) ? handedOn_[ReviewedBook(book).folder] : Texts())
        EXPECT_NE(tablet.pagesOf(book).find(words), std::string::npos) << words << " in " << book;
  }

  std::string does(Tablet& tablet, const Deed& deed, const Json& book, const std::string& words) {
    const std::string folder = ReviewedBook(book).folder, id = textAt(book, "objectId");
    if (&deed == &assignment || &deed == &verdict)
      if (const std::string said = tries(tablet, pack, folder); said != "Project saved succesfully.")
        return said;
    if (&deed == &approval) tablet.exportBook(book);
    const std::string pages = tablet.pagesOf(book), said = tries(tablet, deed.act, {id, words});
    const Json kept = Json::parse(cloud_.desk({"show", "BooksCreated", id}));
    const std::string state = textAt(kept, "reviewstatus");
    // The services have it, though the editor's app ended before it heard so.
    const bool isUnheard = said.empty() && isAlone_ && state == "Done" &&
                           (&deed == &approval || textAt(kept, "comments") == words);
    if (said != deed.result && !isUnheard) {
      const bool isTrue = std::ranges::find(toSync, said) != toSync.end() ||
                          said.find("ReviewStatus = " + state) != said.npos;
      EXPECT_TRUE(withMishap_ || !isAlone_ || isTrue) << state << ": " << said;
      return said;
    }
    for (auto& one : tablets_)
      for (auto& written : one.written)
        if (pages.find(written) != pages.npos) handedOn_[folder].push_back(written);
    if (!isAlone_) return said;
    EXPECT_NE(std::ranges::find(deed.states, state), deed.states.end()) << kept;
    EXPECT_TRUE(deed.field.empty() || textAt(kept, deed.field) == words) << kept;
    return said;
  }

  // Adds words to the author's book and sends it in. False: nobody has said that it is there.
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
    tries(tablet, [](const Json&) {
      stopProgressDialog("");  // it has none
      parseHandlerCreator->createOrUpdateBookUploadFile(documents / "Fox.zip");
    });
    if (!tablet.shows(sent)) return false;
    sent_[tablet.name] = words;
    const std::string kept = cloud_.desk({"list", "BooksCreated", "username=" + tablet.name, "title=Fox"});
    EXPECT_TRUE(!isAlone_ || kept.find("\"status\":\"Uploaded\"") != kept.npos) << kept;
    return true;
  }

  // Whoever has a book in hand comes to a verdict.
  void finishReviews(const std::string& words) {
    withMishap_ = false;
    for (auto name : {"ravi", "bo"}) {
      sync(of(name));
      for (auto& book : of(name).list) EXPECT_EQ(does(of(name), verdict, book, words), verdict.result);
    }
    Tablet& edith = of("edith");
    sync(edith);
    for (auto& book : edith.list) EXPECT_EQ(does(edith, approval, book, words), approval.result);
  }

  Cloud cloud_;
  Mishaps mishaps_;
  bool withMishap_ = false, isAlone_ = true;
  std::list<Tablet> tablets_;
  std::map<std::string, Texts> handedOn_;    // by a book's folder: what others have to get
  std::map<std::string, std::string> sent_;  // by each author, last
};

}  // namespace

// DAY_SEED=7 plays another day, and a longer one.
TEST(Reviews, LoseNothingOnADayFullOfFaults) {
  const char* seed = std::getenv("DAY_SEED");
  Day day(seed ? std::atoi(seed) : 1);
  for (int step = 1; step <= (seed ? 150 : 40); ++step) {
    SCOPED_TRACE(step);
    day.goOn("word" + std::to_string(step));
  }
  day.end();
}

}  // namespace app
