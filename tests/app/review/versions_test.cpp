// A submitted book comes in more than one version, and its copies lie on several tablets. Each version is
// judged for itself, and nobody goes on from an older one.
#include <filesystem>
#include <future>

#include "app/aws/s3.h"
#include "app/creator/opening.h"
#include "app/parse/copies.h"
#include "tests/app/client/reviews.h"

namespace app {
namespace {

const std::string balloon = "The_Red_Balloon", synced = "ReviewModequeryNewUploadedBooksByEditor",
                  assigned = "ReviewModeassignToReviewerByEditor", judged = "reviewDoneByReviewer",
                  approved = "ReviewModeApproveBookByEditor",
                  newer = "There is a newer version of this book. Please sync the books and read it.",
                  newerFromAuthor =
                      "The author has sent a newer version of this book. Please sync the books and read it.",
                  goneOn = "The review of this book has gone on elsewhere. Please sync the books.",
                  kept = synced +
                         " | The review of \"The Red Balloon\" has gone on. What you have corrected here is "
                         "in \"Open Existing Book\".";

Json record(const Cloud& cloud) { return Json::parse(cloud.desk({"show", "BooksCreated", balloon})); }

// The book as this tablet's list shows it.
Json listed(ReviewTablet& tablet, const std::string& said = synced) {
  EXPECT_EQ(tablet.ends(sync), said);
  return tablet.told()[0];
}

void syncAsEditor(const Json& booksClass) {
  parseHandlerPBF->ReviewModequerySyncByEditor(usersessiondata, booksClass);
}

void loseAnswerTo(Cloud& cloud, const std::string& call) {
  cloud.fail({{.service = "web", .path = call, .how = "cut", .count = 1}});
}

bool has(const std::string& pages, const std::string& words) { return pages.find(words) != pages.npos; }

class Author : public Person {
 public:
  explicit Author(const Cloud& cloud) : Person(cloud) { signIn("anna"); }

  void sendAgain() {  // whoever has the book in hand
    says(
        [](auto& sentBefore) {
          static Json before;
          before = sentBefore;
          http({.url = before["bookXml"], .into = temporary / "book.zip"}, [](auto&) {
            backend::upload(balloon + ".zip", temporary / "book.zip", [](auto& sent) {
              backend::update("BooksCreated", balloon,
                              {{"status", "Uploaded"},
                               {"bookVersion", before["bookVersion"].template get<int>() + 1},
                               {"bookXml", sent.result}},
                              [](auto&) {});
            });
          });
        },
        record(cloud_));
    EXPECT_EQ(record(cloud_)["status"], "Uploaded");
  }
};

// What `act` asks for comes late: others do something `meanwhile`.
void whileWaiting(Cloud& cloud, const std::vector<Cloud::Failure>& failures, const std::function<void()>& act,
                  const std::function<void()>& meanwhile, const std::vector<Cloud::Failure>& then = {}) {
  cloud.fail(failures);
  auto late = std::async(std::launch::async, act);
  EXPECT_TRUE(comesTrue([&] { return cloud.isHolding(); }));
  meanwhile();
  cloud.fail(then);
  late.get();
  cloud.heal();
}

}  // namespace

// Tablets get a new version days before their services do.
TEST(Versions, AreReadAndJudgedWithServicesThatAskForNone) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), ravi(cloud, "ravi");
  const Json book = listed(edith);
  EXPECT_EQ(edith.handsOn(assign, book, "ravi"), assigned);
  const auto refuseOnce = [&] {
    cloud.fail({{.service = "web", .path = "/update", .how = "You are not allowed to do this.", .count = 1}});
  };
  refuseOnce();
  EXPECT_EQ(listed(ravi)["reviewstatus"], "RevwrDld");
  refuseOnce();
  EXPECT_EQ(ravi.handsOn(judge, book, "Lovely"), judged);
  EXPECT_EQ(record(cloud)["reviewstatus"], "RevwrDone");
}

TEST(Versions, ComeWithoutTheVerdictOnTheOneBefore) {
  Cloud cloud;
  cloud.desk({"set", "BooksCreated", balloon, "reviewstatus=Done", "reviewer=ravi",
              "revwrbookstatus=Rejected", "revwrbookcomments=Too short", "reviewcomments=Sorry"});
  ReviewTablet edith(cloud, "edith"), ravi(cloud, "ravi");
  auto expectNoVerdict = [](const Json& book) {
    for (auto field : {"revwrbookstatus", "revwrbookcomments", "reviewcomments"})
      EXPECT_EQ(textAt(book, field), "") << field;
  };
  const Json book = listed(edith);
  EXPECT_EQ(book["reviewstatus"], "EdDld");
  expectNoVerdict(book);
  expectNoVerdict(record(cloud));
  // Nor has a second reviewer said what the first one has.
  edith.handsOn(assign, book, "ravi");
  EXPECT_EQ(ravi.handsOn(judge, listed(ravi), "Lovely"), judged);
  EXPECT_EQ(listed(edith)["revwrbookcomments"], "Lovely");
  edith.handsOn(assign, book, "bo");
  expectNoVerdict(record(cloud));
  expectNoVerdict(listed(edith));
  cloud.desk({"set", "BooksCreated", balloon, "reviewstatus=RevwrDld"});  // bo has fetched it
  EXPECT_EQ(ravi.handsOn(judge, book, "Lovely"), goneOn);
}

TEST(Versions, AreJudgedOnlyWhereTheyHaveBeenRead) {
  Cloud cloud;
  ReviewTablet bo(cloud, "bo");  // who is a reviewer, too
  bo.ends([](auto&) { parseHandlerPBF->ReviewModequerySyncByEditor(usersessiondata, "BooksCreated"); });
  cloud.desk({"set", "BooksCreated", balloon, "bookXml=https://somewhere/x9-The_Red_Balloon.zip"});
  for (auto act : {reject, approve, judge}) {
    if (act == judge) cloud.desk({"set", "BooksCreated", balloon, "reviewstatus=RevwrDld", "reviewer=bo"});
    EXPECT_EQ(bo.ends(act, {balloon, "Lovely"}), newerFromAuthor);
  }
  EXPECT_EQ(record(cloud)["status"], "Reviewing");
}

// She has corrected it on her other tablet, and that has gone out, but nobody has heard of it.
TEST(Versions, GoOnFromTheNewestOneOnEachTablet) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), other(cloud, "edith");
  const Json book = listed(edith);
  listed(other);
  EXPECT_TRUE(other.correct(book, "He flew."));
  cloud.fail({{.service = "web", .path = "/update", .how = "refused"}});
  EXPECT_NE(other.handsOn(assign, book, "ravi"), assigned);
  cloud.heal();

  EXPECT_TRUE(edith.correct(book, "He sank."));
  for (auto act : {assign, reject, approve}) EXPECT_EQ(edith.handsOn(act, book, "ravi"), newer);
  EXPECT_EQ(record(cloud)["reviewstatus"], "EdDld");
  listed(edith, kept);
  EXPECT_TRUE(has(edith.pagesOf(book), "He flew.") && !has(edith.pagesOf(book), "He sank."));
  EXPECT_TRUE(has(edith.read("documents/Project/edith/The_Red_Balloon/arr.xml"), "He sank."));
  listed(edith);  // says it once
  edith.exportBook(book);
  EXPECT_EQ(edith.handsOn(approve, book, ""), approved);
}

// What she has written to the author on one of them alone isn't among her own books, which show no letters.
TEST(Versions, KeepWhatWasWrittenToTheAuthorOnEachTablet) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), other(cloud, "edith"), ravi(cloud, "ravi");
  const Json book = listed(edith);
  listed(other);
  other.writeLetter(book, "He 'flew' and sank.");
  EXPECT_TRUE(edith.correct(book, "He flew."));
  EXPECT_EQ(edith.handsOn(assign, book, "ravi"), assigned);
  listed(other);
  EXPECT_EQ(other.letterOf(book), "He 'flew' and sank.");
  listed(ravi);
  ravi.writeLetter(book, "Lovely!");
  EXPECT_EQ(ravi.handsOn(judge, book, "Lovely!"), judged);
  listed(
      other,
      synced +
          " | The feedback on \"The Red Balloon\" was written on another device, too. Both stand there now: "
          "please make one of them.");
  EXPECT_EQ(other.letterOf(book), "Lovely!/nHe 'flew' and sank.");
  EXPECT_FALSE(other.has("documents/Project/edith/The_Red_Balloon/arr.xml"));
  listed(edith);
  EXPECT_EQ(edith.letterOf(book), "Lovely!");
}

// Both have looked before either has sent. The storage itself lets only the quicker one through.
TEST(Versions, AreNeverReplacedByTheSlowerTablet) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), ravi(cloud, "ravi"), other(cloud, "ravi");
  const Json book = listed(edith);
  edith.run([] { s3::isDebug = true; });
  EXPECT_EQ(edith.handsOn(assign, book, "ravi"), assigned);
  EXPECT_TRUE(edith.printed("If-None-Match: *"));
  listed(ravi);
  listed(other);
  EXPECT_TRUE(other.correct(book, "He flew."));
  cloud.fail({{.service = "storage", .how = "412", .first = 2, .count = 1}});
  EXPECT_EQ(ravi.handsOn(judge, book, "Sad"), newer);
  EXPECT_EQ(other.handsOn(judge, book, "Lovely"), judged);
  EXPECT_EQ(ravi.handsOn(judge, book, "Sad"), newer);
  EXPECT_EQ(listed(edith)["revwrbookcomments"], "Lovely");
  EXPECT_EQ(ravi.handsOn(judge, book, "Sad"), goneOn);
  EXPECT_EQ(edith.handsOn(assign, book, "ravi"), assigned);
  EXPECT_TRUE(edith.printed("If-Match: \""));
}

// Only the answer has got lost, and before the next try something is corrected.
TEST(Versions, ArriveAsTheyAreAtTheLastTry) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), ravi(cloud, "ravi");
  const Json book = listed(edith);
  loseAnswerTo(cloud, "/update");
  EXPECT_EQ(edith.handsOn(assign, book, "ravi"), "Failed to updateObject. Error - The request timed out.");
  EXPECT_TRUE(edith.correct(book, "He flew."));
  EXPECT_EQ(edith.handsOn(assign, book, "ravi"), assigned);
  listed(ravi);
  EXPECT_TRUE(has(ravi.pagesOf(book), "He flew."));

  loseAnswerTo(cloud, "/update");
  EXPECT_EQ(ravi.handsOn(judge, book, "Fine"), "Failed to approve/reject the book please try again.");
  EXPECT_TRUE(ravi.correct(book, "He came back."));
  EXPECT_EQ(ravi.handsOn(judge, book, "Lovely"), judged);
  EXPECT_EQ(listed(edith)["revwrbookcomments"], "Lovely");
  EXPECT_TRUE(has(edith.pagesOf(book), "He came back."));

  edith.exportBook(book);
  loseAnswerTo(cloud, "/update");
  EXPECT_NE(edith.handsOn(approve, book, "A fine book."), approved);
  EXPECT_EQ(edith.handsOn(approve, book, "A lovely book."), approved);
  EXPECT_EQ(record(cloud)["comments"], "A lovely book.");
}

// He fetches the book while a correction is on its way to him, and corrects something himself.
TEST(Versions, LeaveAReviewerWhatHeHasCorrected) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), ravi(cloud, "ravi");
  const Json book = listed(edith);
  loseAnswerTo(cloud, "/update");
  edith.handsOn(assign, book, "ravi");
  EXPECT_TRUE(edith.correct(book, "He flew."));
  whileWaiting(
      cloud, {{.service = "web", .path = "/get", .how = "wait", .count = 1}},
      [&] { EXPECT_EQ(edith.handsOn(assign, book, "ravi"), goneOn); },
      [&] {
        listed(ravi);
        EXPECT_TRUE(ravi.correct(book, "He sank."));
      });
  EXPECT_EQ(ravi.handsOn(judge, book, "Lovely"), newer);
  listed(ravi, kept);
  EXPECT_TRUE(has(ravi.pagesOf(book), "He flew."));
  EXPECT_TRUE(has(ravi.read("documents/Project/ravi/The_Red_Balloon/arr.xml"), "He sank."));
  EXPECT_EQ(ravi.handsOn(judge, book, "Lovely"), judged);
}

// While a reviewer has the book, its editor can read it on each of her tablets, and finds what was corrected
// there among her own books.
TEST(Versions, StayWithTheirEditorWhileAReviewerReads) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), other(cloud, "edith"), third(cloud, "edith"), ravi(cloud, "ravi");
  const Json book = listed(edith);
  listed(other);
  EXPECT_TRUE(edith.correct(book, "He flew."));
  EXPECT_TRUE(other.correct(book, "He sank."));
  EXPECT_EQ(edith.handsOn(assign, book, "ravi"), assigned);
  EXPECT_EQ(listed(third)["reviewstatus"], "Assgn2Revwr");
  EXPECT_TRUE(has(third.pagesOf(book), "He flew."));
  listed(ravi);
  EXPECT_EQ(listed(other, kept)["reviewstatus"], "RevwrDld");
  EXPECT_TRUE(has(other.read("documents/Project/edith/The_Red_Balloon/arr.xml"), "He sank."));
}

// Another tablet has gone on while the author's upload was on its way to this one.
TEST(Versions, AreNotTakenForWhatHasComeMeanwhile) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), other(cloud, "edith");
  Json book;
  whileWaiting(
      cloud,
      {{.service = "web", .path = "Red_Balloon.zip", .how = "wait", .count = 1},
       {.service = "web", .path = "/update", .how = "refused", .first = 2}},
      [&] { book = listed(other); },
      [&] {
        const Json mine = listed(edith);
        EXPECT_TRUE(edith.correct(mine, "He flew."));
        EXPECT_NE(edith.handsOn(assign, mine, "ravi"), assigned);
      });
  EXPECT_EQ(other.handsOn(assign, book, "ravi"), newer);
  listed(other);
  EXPECT_TRUE(has(other.pagesOf(book), "He flew."));
}

TEST(Versions, LeaveAReviewerWhenTheirAuthorSendsAnother) {
  for (bool isFetched : {true, false}) {
    Cloud cloud;
    Author anna(cloud);
    ReviewTablet edith(cloud, "edith"), ravi(cloud, "ravi");
    const Json book = listed(edith);
    EXPECT_EQ(edith.handsOn(assign, book, "ravi"), assigned);
    if (isFetched) listed(ravi);
    anna.sendAgain();
    if (isFetched) {
      EXPECT_EQ(ravi.handsOn(judge, book, "Lovely"), goneOn);
    }
    EXPECT_EQ(ravi.ends(sync), synced);
    EXPECT_EQ(ravi.told(), Json::array());
    EXPECT_EQ(edith.handsOn(assign, book, "ravi"), newerFromAuthor);
    EXPECT_EQ(listed(edith)["reviewstatus"], "EdDld");
  }
}

// Their work on the version before would lie where no screen leads.
TEST(Versions, LeaveWhatWasCorrectedInTheOneBefore) {
  Cloud cloud;
  Author anna(cloud);
  ReviewTablet edith(cloud, "edith"), ravi(cloud, "ravi");
  const Json book = listed(edith);
  EXPECT_EQ(edith.handsOn(assign, book, "ravi"), assigned);
  listed(ravi);
  for (auto tablet : {&edith, &ravi}) EXPECT_TRUE(tablet->correct(book, "He flew."));
  edith.writeLetter(book, "Lovely!");
  anna.sendAgain();
  ravi.run([] {  // he has a newer app since, which notes whose a copy is
    const Path note = documents / ("ReviewVersions/" + balloon + ".json");
    Json older = parseJson(readFile(note).value()).value();
    older.erase("user");
    older.erase("class");
    EXPECT_TRUE(writeFile(note, older.dump()));
  });
  EXPECT_EQ(ravi.ends(sync), kept);
  EXPECT_EQ(ravi.ends(sync), synced);
  const Json next = listed(edith, kept);
  for (auto tablet : {&edith, &ravi})
    EXPECT_TRUE(
        has(tablet->read("documents/Project/" + tablet->name + "/The_Red_Balloon/arr.xml"), "He flew."));
  EXPECT_EQ(edith.letterOf(next), "NA");  // she has yet to read it
}

// An author whose book is in the store would read why it was refused.
TEST(Versions, GetNoLetterAboutTheOneBefore) {
  Cloud cloud;
  Author anna(cloud);
  ReviewTablet edith(cloud, "edith"), other(cloud, "edith");
  const Json book = listed(edith);
  listed(other);
  edith.writeLetter(book, "It has no end.");
  EXPECT_EQ(other.handsOn(reject, book, "It has no end."), "ReviewModeRejectBookByEditor");
  anna.sendAgain();
  EXPECT_EQ(edith.letterOf(listed(edith)), "NA");
}

// What has been corrected here isn't part of what others go on with.
TEST(Versions, LeaveWhatWasCorrectedWhenNoListShowsThemAnyMore) {
  for (std::string how : {"judged", "sent again", "deleted"}) {
    SCOPED_TRACE(how);
    Cloud cloud;
    Author anna(cloud);
    ReviewTablet edith(cloud, "edith"), other(cloud, how == "judged" ? "edith" : "bo");
    const Json book = listed(edith);
    EXPECT_TRUE(edith.correct(book, "He flew."));
    EXPECT_EQ(edith.ends(syncAsEditor, "ComicsCreated"), synced) << "another list says nothing of it";
    if (how == "sent again") anna.sendAgain();
    if (how == "deleted") {
      cloud.desk({"delete", "BooksCreated", balloon});
    } else {
      EXPECT_EQ(other.ends(syncAsEditor, "BooksCreated"), synced);
      EXPECT_EQ(other.ends(reject, {balloon, "Too short."}), "ReviewModeRejectBookByEditor");
    }
    const std::string own = "documents/Project/edith/The_Red_Balloon";
    EXPECT_EQ(edith.ends(sync), kept);
    EXPECT_TRUE(has(edith.read(own + "/arr.xml"), "He flew."));
    EXPECT_EQ(edith.ends(sync), synced);
    if (how != "judged") continue;
    cloud.desk({"set", "BooksCreated", balloon, "status=Reviewing", "reviewstatus=EdDld"});
    EXPECT_FALSE(has(edith.pagesOf(listed(edith)), "He flew.")) << "the old copy isn't the newest";
    EXPECT_FALSE(edith.has(own + "_2/arr.xml"));
  }
}

// He has corrected it on the tablet that he shares with others, and judged it on his own.
TEST(Versions, LeaveEachOneOfATabletHisOwnCorrections) {
  for (auto [next, hasOther] : {std::pair("edith"s, false), {"edith", true}, {"bo", false}}) {
    SCOPED_TRACE(next + (hasOther ? ", who has fetched it elsewhere" : ""));
    Cloud cloud;
    cloud.desk({"set", "_User", "bo", "reviewrole=Reviewer"});
    ReviewTablet shared(cloud, "edith"), ravi(cloud, "ravi");
    const Json book = listed(shared);
    EXPECT_EQ(shared.handsOn(assign, book, "ravi"), assigned);
    listed(ravi);
    shared.signIn("ravi");
    listed(shared);
    EXPECT_TRUE(shared.correct(book, "He flew."));
    EXPECT_EQ(ravi.handsOn(judge, book, "Lovely"), judged);
    if (hasOther) {
      ReviewTablet other(cloud, next);
      listed(other);
    }
    shared.signIn(next);  // an editor fetches it then, another reviewer has nothing to do with it
    EXPECT_EQ(shared.ends(sync), synced);
    EXPECT_FALSE(shared.has("documents/Project/" + next + "/The_Red_Balloon/arr.xml"));
    shared.signIn("ravi");
    EXPECT_EQ(shared.ends(sync), next == "edith" ? synced : kept);
    EXPECT_TRUE(has(shared.read("documents/Project/ravi/The_Red_Balloon/arr.xml"), "He flew."));
  }
}

TEST(Versions, StayWithAnEditorWhoGetsANewName) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith");
  const Json book = listed(edith);
  EXPECT_TRUE(edith.correct(book, "He flew."));
  cloud.desk({"set", "_User", "edith", "username=edda"});
  edith.ends([](auto& in) { parseHandlerPBF->loginUser(in[0], in[1], in[2], gAppGlobalData); },
             {"global.edda", cloud.password("edith"), "Student"});
  EXPECT_TRUE(has(edith.pagesOf(listed(edith)), "He flew."));
  cloud.desk({"delete", "BooksCreated", balloon});
  EXPECT_EQ(edith.ends(sync), kept);
  EXPECT_TRUE(has(edith.read("documents/Project/edda/The_Red_Balloon/arr.xml"), "He flew."));
}

TEST(Versions, AreFetchedOnceWhenTheyCantBeRead) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith");
  cloud.fail({{.service = "web", .path = "Red_Balloon.zip", .how = "garbage", .count = 1}});
  EXPECT_EQ(edith.ends(sync), synced + " | ERROR - Books that can't be opened were left out: 1");
  cloud.fail({{.service = "web", .path = "Red_Balloon.zip", .how = "cut", .count = 1}});
  listed(edith);  // which tries again
}

// Between two of the questions that a sync asks.
TEST(Versions, HaveOneRowEach) {
  Cloud cloud;
  Author anna(cloud);
  ReviewTablet edith(cloud, "edith");
  listed(edith);
  whileWaiting(
      cloud, {{.service = "web", .path = "/query", .how = "wait", .first = 2, .count = 1}},
      [&] { listed(edith); }, [&] { anna.sendAgain(); });
  ASSERT_EQ(edith.told().size(), 1);
  EXPECT_EQ(edith.told()[0]["bookXml"], record(cloud)["bookXml"]);
}

// Copies of older apps know no version. A failed upload gives them none: what was corrected would look old.
TEST(Versions, OfOlderAppsGoOnInTheNewOne) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), ravi(cloud, "ravi");
  const Json book = listed(edith);
  edith.handsOn(assign, book, "ravi");
  std::filesystem::remove(edith.folder() + "/documents/" + ReviewedBook(book).archive);  // as the screen does
  listed(ravi);
  for (auto tablet : {&edith, &ravi})
    std::filesystem::remove_all(tablet->folder() + "/documents/ReviewVersions");
  EXPECT_TRUE(ravi.correct(book, "He flew."));
  for (auto how : {"503", "refused"}) {
    cloud.fail({{.service = "storage", .how = how, .first = 2}});
    EXPECT_EQ(ravi.handsOn(judge, book, "Lovely"), "Failed to approve/reject the book please try again.");
    cloud.heal();
    listed(ravi);
    EXPECT_TRUE(has(ravi.pagesOf(book), "He flew."));
  }
  EXPECT_EQ(ravi.handsOn(judge, book, "Lovely"), judged);
  EXPECT_EQ(listed(edith)["reviewstatus"], "EdProc");
  EXPECT_TRUE(has(edith.pagesOf(book), "He flew."));
}

// Her other tablet has an older app, and nothing there tells that it has the book as it was before the
// review.
TEST(Versions, TakeThePlaceOfWhatAnOlderAppHas) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), other(cloud, "edith");
  const Json book = listed(edith);
  listed(other);
  std::filesystem::remove_all(other.folder() + "/documents/ReviewVersions");
  EXPECT_TRUE(edith.correct(book, "He flew."));
  cloud.fail({{.service = "web", .path = "/update", .how = "refused"}});
  EXPECT_NE(edith.handsOn(assign, book, "ravi"), assigned);
  cloud.heal();
  cloud.desk({"set", "BooksCreated", balloon, "reviewstatus=EdProc", "updatedAt:=9999999999"});
  other.exportBook(book);
  EXPECT_EQ(other.ends(approve, {balloon, ""}), newer);
  listed(other);
  EXPECT_TRUE(has(other.pagesOf(book), "He flew."));
}

// Opening and saving a book corrects nothing: nobody is told that something has been kept.
TEST(Versions, AreNotCorrectedByLookingAtThem) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith");
  const Json book = listed(edith);
  edith.run(
      [](std::string folder) {
        creator::prepare({.root = "Review/", .folder = folder, .toWorkOn = true});
        goTo("creator.intermediate");
      },
      ReviewedBook(book).folder);
  edith.settle(1s);
  edith.touch("creator/review_button.png");
  edith.settle(2s);
  edith.run([] { EXPECT_TRUE(creator::reviewerSaveProject()); });
  edith.run([] { goTo("menu"); });
  edith.settle(1s);
  EXPECT_FALSE(edith.run([](Json book) { return ReviewCopy(book).isCorrected(); }, book));
  EXPECT_TRUE(edith.correct(book, "He flew."));
  EXPECT_TRUE(edith.run([](Json book) { return ReviewCopy(book).isCorrected(); }, book));
}

TEST(Versions, CantBeRejectedOnceTheyAreInTheStore) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith");
  const Json book = listed(edith);
  edith.exportBook(book);
  cloud.fail({{.service = "web", .path = "/update", .how = "refused"}});
  EXPECT_EQ(edith.handsOn(approve, book, "").substr(0, 15), "Updating status");
  cloud.heal();
  const Json published = Json::parse(cloud.desk({"list", "BooksPublished", "username=anna"}));
  cloud.desk({"set", "BooksPublished", published["objectId"], "downloadCount:=7"});
  EXPECT_EQ(edith.handsOn(reject, book, "Not yet."),
            "This book is in the store already. Please approve it once more.");
  EXPECT_EQ(edith.handsOn(approve, book, ""), approved);
  EXPECT_EQ(record(cloud)["status"], "Published");
  EXPECT_EQ(Json::parse(cloud.desk({"list", "BooksPublished", "username=anna"}))["downloadCount"], 7);
}

// The store's maker has taken the book out again, and its author has made it better.
TEST(Versions, TakeThePlaceOfOneThatHasLeftTheStore) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith");
  const Json book = listed(edith);
  edith.exportBook(book);
  EXPECT_EQ(edith.handsOn(approve, book, ""), approved);
  cloud.desk({"set", "BooksPublished", record(cloud)["bpobjectId"], "status=UnPublished"});
  cloud.desk({"set", "BooksCreated", balloon, "status=Uploaded", "bookVersion:=2"});
  listed(edith);
  edith.exportBook(book);
  EXPECT_EQ(edith.handsOn(approve, book, ""), approved);
  EXPECT_EQ(record(cloud)["comments"], congratulation(false));
  const Json inStore =
      Json::parse(cloud.desk({"list", "BooksPublished", "username=anna", "status=Published"}));
  EXPECT_EQ(inStore["bookVersion"], 2);
}

// While the book goes into the store, its author sends it again. What nobody has approved doesn't stay there.
TEST(Versions, LeaveTheStoreWhenTheirAuthorHasSentAnotherMeanwhile) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith");
  const Json book = listed(edith);
  edith.exportBook(book);
  whileWaiting(
      cloud, {{.service = "web", .path = "/create", .how = "wait", .count = 1}},
      [&] { EXPECT_EQ(edith.handsOn(approve, book, ""), goneOn); },
      [&] {
        cloud.desk({"set", "BooksCreated", balloon, "status=Uploaded", "bookVersion:=2",
                    "bookXml=" + textAt(cloud.settings(), "webAddress") + "/x9-The_Red_Balloon.zip"});
      });
  EXPECT_EQ(record(cloud)["status"], "Uploaded");
  EXPECT_EQ(Json::parse(cloud.desk({"list", "BooksPublished", "username=anna"}))["status"], "UnPublished");
}

// It couldn't be taken out again, and the battery was empty: there would be two in the store.
TEST(Versions, TakeThePlaceOfTheOneBeforeInTheStore) {
  Cloud cloud;
  Author anna(cloud);
  ReviewTablet edith(cloud, "edith");
  const Json book = listed(edith);
  edith.exportBook(book);
  whileWaiting(
      cloud, {{.service = "web", .path = "/create", .how = "wait", .count = 1}},
      [&] { edith.handsOn(approve, book, ""); }, [&] { anna.sendAgain(); },
      {{.service = "web", .path = "/update", .how = "refused", .first = 2}});
  edith.kill();
  edith.start();
  const Json next = listed(edith);
  edith.exportBook(next);
  EXPECT_EQ(edith.handsOn(approve, next, ""), approved);
  const Json inStore =
      Json::parse(cloud.desk({"list", "BooksPublished", "username=anna", "status=Published"}));
  EXPECT_TRUE(has(textAt(inStore, "bookUrl"), ReviewedBook(next).folder));
}

// The one before is still on its way into the store when the newer one has come there.
TEST(Versions, StayInTheStoreWhenAnOlderOneComesLate) {
  Cloud cloud;
  Author anna(cloud);
  ReviewTablet edith(cloud, "edith"), other(cloud, "edith");
  const Json book = listed(edith);
  edith.exportBook(book);
  whileWaiting(
      cloud, {{.service = "web", .path = "/getusers", .how = "wait", .count = 1}},
      [&] { EXPECT_EQ(edith.handsOn(approve, book, ""), goneOn); },
      [&] {
        anna.sendAgain();
        const Json next = listed(other);
        other.exportBook(next);
        EXPECT_EQ(other.handsOn(approve, next, ""), approved);
      });
  const Json inStore =
      Json::parse(cloud.desk({"list", "BooksPublished", "username=anna", "status=Published"}));
  EXPECT_EQ(inStore["objectId"], record(cloud)["bpobjectId"]);
}

TEST(Versions, StayWhereAQuickerEditorHasBroughtThem) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), bo(cloud, "bo");
  whileWaiting(
      cloud, {{.service = "web", .path = "Red_Balloon.zip", .how = "wait", .count = 1}},
      [&] { EXPECT_EQ(edith.ends(sync), synced); },
      [&] {
        bo.ends([](auto&) { parseHandlerPBF->ReviewModequerySyncByEditor(usersessiondata, "BooksCreated"); });
        EXPECT_EQ(bo.ends(reject, {balloon, "Not yet."}), "ReviewModeRejectBookByEditor");
      });
  EXPECT_EQ(edith.told(), Json::array());
  EXPECT_EQ(record(cloud)["status"], "Rejected");
}

// Many that can't be read lie before it, and while they are listed, others take some of them away.
TEST(Versions, AreFoundBehindAThousandThatCantBeRead) {
  Cloud cloud;
  addRecords(
      cloud,
      "WITH RECURSIVE n(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM n WHERE n < 1500) "
      "SELECT class, json_set(fields, '$.objectId', 'A' || (1000 + n), '$.title', 'T' || n, '$.bookXml', "
      "'none') FROM objects, n WHERE class = 'BooksCreated'");
  ReviewTablet edith(cloud, "edith");
  whileWaiting(
      cloud, {{.service = "web", .path = "/query", .how = "wait", .first = 2, .count = 1}},
      [&] {
        EXPECT_EQ(edith.ends(sync), synced + " | ERROR - Books that can't be opened were left out: 1500");
      },
      [&] {
        setFolders({.documents = cloud.folder()});
        Database service = openDatabase(documents / "cloud.db");
        EXPECT_TRUE(
            service.run("UPDATE objects SET fields = json_set(fields, '$.status', 'Rejected') WHERE class = "
                        "'BooksCreated' AND objectId < 'A1600'"));
        service.close();
        setFolders({});
      });
  ASSERT_EQ(edith.told().size(), 1);
  EXPECT_EQ(edith.told()[0]["objectId"], balloon);
}

// Else a list of twenty books would take as long as twenty times its silence.
TEST(Versions, AreAskedForOnceWhenTheStorageIsSilent) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith");
  const Json book = listed(edith);
  cloud.desk({"set", "BooksCreated", "new", "username=anna", "title=Next", "status=Reviewing", "editor=edith",
              "reviewstatus=EdDld", "bookXml=" + textAt(book, "bookXml")});
  cloud.fail({{.service = "storage", .how = "503"}});
  edith.run([] { s3::isDebug = true; });
  EXPECT_EQ(edith.ends(sync), synced);
  EXPECT_EQ(edith.told().size(), 2);
  const Texts printed = edith.printed();
  EXPECT_EQ(std::ranges::count_if(printed, [](auto& line) { return line.starts_with("HTTP request: HEAD"); }),
            1);
}

}  // namespace app
