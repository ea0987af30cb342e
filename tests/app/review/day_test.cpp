// Two authors, an editor and two reviewers on a day on which network, disk and batteries fail now and then.
#include <algorithm>

#include "app/creator/parsehandler.h"
#include "app/creator/project_page/parts.h"
#include "app/parse/parts.h"
#include "tests/app/client/reviews.h"
#include "tests/support/mishaps.h"

namespace app {
namespace {

constexpr auto synced = "ReviewModequeryNewUploadedBooksByEditor";

void pack(const Json& folder) { parseHandlerPBF->createZipFile(folder); }
void judge(const Json& in) {
  parseHandlerPBF->ReviewModereviewDoneByReviewer(usersessiondata, "BooksCreated", in[0], "Approved", in[1]);
}
void reject(const Json& in) {
  parseHandlerPBF->ReviewModeRejectBookByEditor(usersessiondata, "BooksCreated", in[0], in[1]);
}
void approve(const Json& in) {
  parseHandlerPBF->ReviewModeApproveBookByEditor(usersessiondata, {{"bookscreatorsclass", "BooksCreated"},
                                                                   {"bookspublishedclass", "BooksPublished"},
                                                                   {"objectId", in[0]},
                                                                   {"reviewercomments", in[1]},
                                                                   {"newtitle", "Fox"},
                                                                   {"isFree", true}});
}

// What the services hold of a book once somebody has heard that this is done. The words that go with it stand
// in `field`.
struct Deed {
  Person::Act act;
  std::string result, field, state;
};
const Deed assignment{assign, "ReviewModeassignToReviewerByEditor", "reviewer", "Assgn2Revwr"},
    verdict{judge, "reviewDoneByReviewer", "revwrbookcomments", "RevwrDone"},
    rejection{reject, "ReviewModeRejectBookByEditor", "comments", "Done"},
    approval{approve, "ReviewModeApproveBookByEditor", "", "Done"};

const Texts authors{"anna", "tallowin"}, reviewers{"ravi", "bo"};

class Day {
 public:
  explicit Day(unsigned seed) : mishaps_(cloud_, seed) {
    cloud_.desk({"set", "BooksCreated", "The_Red_Balloon", "status=Rejected"});  // the only other one
    cloud_.desk({"set", "_User", "bo", "reviewrole=Reviewer"});
    for (auto name : {"anna", "tallowin", "edith", "ravi", "bo"}) {
      people_.try_emplace(name, cloud_);
      people_.at(name).signIn(name);
    }
  }

  void goOn(const std::string& word) {
    const int who = mishaps_.upTo(5);
    if (who <= 2) return void(submit(authors[who - 1], word));
    if (who <= 4) return review(reviewers[who - 3], word);
    for (auto& book : listOf("edith")) {
      if (!isWithEditor(book)) continue;
      const int what = mishaps_.upTo(4);
      if (what <= 2) does("edith", assignment, book, reviewers[what - 1]);
      if (what == 3) does("edith", rejection, book, word);
      if (what == 4) does("edith", approval, book, word);
    }
  }

  // Nothing fails any more, and both books come into the store as their authors have left them.
  void end() {
    isBad_ = false;
    for (auto& reviewer : reviewers) review(reviewer, "Nice");
    for (auto& book : listOf("edith"))
      EXPECT_TRUE(!isWithEditor(book) || does("edith", approval, book, "Fine"));
    for (auto& author : authors) EXPECT_TRUE(submit(author, "the end"));
    for (auto& book : listOf("edith")) EXPECT_TRUE(does("edith", assignment, book, "ravi"));
    review("ravi", "I like the end.");
    const Json books = listOf("edith");
    EXPECT_EQ(books.size(), authors.size()) << books;
    for (auto& book : books) {
      EXPECT_EQ(textAt(book, "revwrbookcomments"), "I like the end.");
      const std::string pages =
          people_.at("edith").read("documents/Review/" + ReviewedBook(book).folder + "/arr.xml");
      EXPECT_NE(pages.find(words_[textAt(book, "username")]), pages.npos) << pages;
      EXPECT_TRUE(does("edith", approval, book, "Lovely"));
    }
    for (auto& author : authors) {
      const std::string inStore = cloud_.desk({"list", "BooksPublished", "username=" + author, "title=Fox"});
      EXPECT_EQ(std::ranges::count(inStore, '\n'), 1) << inStore;
      Person& person = people_.at(author);
      person.App::run([] { parseHandlerCreator->queryBooksStatsSinceLast(); });
      person.settle();
      EXPECT_EQ(person.run([] { return parseHandlerCreator->getBookStats("Fox").value().status; }),
                "Published");
    }
  }

 private:
  std::string tries(const std::string& name, Person::Act act, const Json& in = {}) {
    Person& person = people_.at(name);
    if (isBad_) mishaps_.prepare(person);
    const std::string said = person.ends(act, in);
    mishaps_.end(person);
    if (person.running()) return said;
    person.kill();
    person.start();
    person.settle();
    return "";
  }

  // Adds words to the author's book and sends it in. False: nobody has said that it is there.
  bool submit(const std::string& author, const std::string& words) {
    Person& person = people_.at(author);
    words_[author] += words + " ";
    person.App::run([] { goTo("menu"); });
    person.touch("assets/create.png");
    person.settle(1s);
    person.run(
        [](std::string words) {
          using namespace creator;
          projectName = "Fox";
          book = {.ActualProjectName = "Fox", .penName = "Me", .bookType = "Greeting"};
          frame = {{{{10, 10, 1004, 1004}}}};
          arr = {{{{.textstr = words, .isText = true, .x = 200, .y = 400, .frame = frame[0][0][0]}}}};
          EXPECT_TRUE(writeAllFiles());
          packBook("publish");
        },
        words_[author]);
    person.settle();
    tries(author, [](const Json&) {
      stopProgressDialog("");  // it has none
      parseHandlerCreator->createOrUpdateBookUploadFile(documents / "Fox.zip");
    });
    if (!person.shows("Congrats! You have successfully uploaded your book to Jubra N Grow Store. We will be "
                      "reviewing your book for quality purposes. Please check the publishing status of your "
                      "book in \"Open Existing Book\" page."))
      return false;
    const std::string kept = cloud_.desk({"list", "BooksCreated", "username=" + author, "title=Fox"});
    EXPECT_NE(kept.find("\"status\":\"Uploaded\""), kept.npos) << kept;
    return true;
  }

  void review(const std::string& reviewer, const std::string& words) {
    for (auto& book : listOf(reviewer)) does(reviewer, verdict, book, words);
  }

  Json listOf(const std::string& name) {
    return tries(name, sync).starts_with(synced) ? people_.at(name).told() : Json::array();
  }

  bool does(const std::string& name, const Deed& deed, const Json& book, const std::string& words) {
    const std::string folder = ReviewedBook(book).folder, id = textAt(book, "objectId");
    if (&deed == &assignment || &deed == &verdict) tries(name, pack, folder);
    if (&deed == &approval)
      for (auto ending : {"-bk.zip", "-ic.jpg"})
        people_.at(name).write("documents/Review/" + folder + "/" + folder + ending, words);
    if (tries(name, deed.act, {id, words}) != deed.result) return false;
    const Json kept = Json::parse(cloud_.desk({"show", "BooksCreated", id}));
    EXPECT_EQ(textAt(kept, "reviewstatus"), deed.state) << kept;
    EXPECT_TRUE(deed.field.empty() || textAt(kept, deed.field) == words) << kept;
    return true;
  }

  Cloud cloud_;
  Mishaps mishaps_;
  bool isBad_ = true;
  std::map<std::string, Person> people_;
  std::map<std::string, std::string> words_;  // in each author's book
};

}  // namespace

// DAY_SEED=7 plays another day, and a longer one.
TEST(Reviews, LoseNothingOnADayFullOfFaults) {
  const char* seed = std::getenv("DAY_SEED");
  Day day(seed ? std::atoi(seed) : 1);
  for (int step = 1; step <= (seed ? 200 : 40); ++step) {
    SCOPED_TRACE(step);
    day.goOn("word" + std::to_string(step));
  }
  day.end();
}

}  // namespace app
