// A submitted book has several versions, and copies on several tablets. Each version gets its own verdict,
// and nobody can continue the review with an outdated version.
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
                  continuedElsewhere =
                      "Somebody has continued the review of this book. Please sync the books.",
                  correctionsSaved =
                      synced +
                      " | The review of \"The Red Balloon\" has continued without your corrections. They are "
                      "in \"Open Existing Book\".";

Json record(const Cloud& cloud) { return Json::parse(cloud.adminCommand({"show", "BooksCreated", balloon})); }

// Syncs, and returns the book in this tablet's list.
Json syncBook(ReviewTablet& tablet, const std::string& said = synced) {
  EXPECT_EQ(tablet.resultOf(sync), said);
  return tablet.lastPayload()[0];
}

void syncAsEditor(const Json& booksClass) {
  parseHandlerPBF->ReviewModequerySyncByEditor(usersessiondata, booksClass);
}

void loseReplyTo(Cloud& cloud, const std::string& call) {
  cloud.fail({{.service = "web", .path = call, .how = "cut", .count = 1}});
}

bool has(const std::string& pages, const std::string& words) { return pages.find(words) != pages.npos; }

class Author : public Person {
 public:
  explicit Author(const Cloud& cloud) : Person(cloud) { signIn("anna"); }

  // Submits a new version, even while the book is under review. The app refuses to do this, but an upload may
  // have started before the review.
  void resubmit() {
    messagesOf(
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

// Runs `meanwhile` while a request of `act` is delayed.
void duringRequest(Cloud& cloud, const std::vector<Cloud::Failure>& failures,
                   const std::function<void()>& act, const std::function<void()>& meanwhile,
                   const std::vector<Cloud::Failure>& then = {}) {
  cloud.fail(failures);
  auto late = std::async(std::launch::async, act);
  EXPECT_TRUE(waitUntil([&] { return cloud.hasHeldRequest(); }));
  meanwhile();
  cloud.fail(then);
  late.get();
  cloud.heal();
}

}  // namespace

// Tablets may get a new version of the app days before the services are updated.
TEST(Versions, WorkWithOlderServices) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), ravi(cloud, "ravi");
  const Json book = syncBook(edith);
  EXPECT_EQ(edith.packAndRun(assign, book, "ravi"), assigned);
  const auto refuseOnce = [&] {
    cloud.fail({{.service = "web", .path = "/update", .how = "You are not allowed to do this.", .count = 1}});
  };
  refuseOnce();
  EXPECT_EQ(syncBook(ravi)["reviewstatus"], "RevwrDld");
  refuseOnce();
  EXPECT_EQ(ravi.packAndRun(judge, book, "Lovely"), judged);
  EXPECT_EQ(record(cloud)["reviewstatus"], "RevwrDone");
}

TEST(Versions, StartWithoutTheVerdictOnThePreviousVersion) {
  Cloud cloud;
  cloud.adminCommand({"set", "BooksCreated", balloon, "reviewstatus=Done", "reviewer=ravi",
                      "revwrbookstatus=Rejected", "revwrbookcomments=Too short", "reviewcomments=Sorry"});
  ReviewTablet edith(cloud, "edith"), ravi(cloud, "ravi");
  auto expectNoVerdict = [](const Json& book) {
    for (auto field : {"revwrbookstatus", "revwrbookcomments", "reviewcomments"})
      EXPECT_EQ(textAt(book, field), "") << field;
  };
  const Json book = syncBook(edith);
  EXPECT_EQ(book["reviewstatus"], "EdDld");
  expectNoVerdict(book);
  expectNoVerdict(record(cloud));
  // When the editor assigns a second reviewer, the verdict of the first one is removed.
  edith.packAndRun(assign, book, "ravi");
  EXPECT_EQ(ravi.packAndRun(judge, syncBook(ravi), "Lovely"), judged);
  EXPECT_EQ(syncBook(edith)["revwrbookcomments"], "Lovely");
  edith.packAndRun(assign, book, "bo");
  expectNoVerdict(record(cloud));
  expectNoVerdict(syncBook(edith));
  cloud.adminCommand({"set", "BooksCreated", balloon, "reviewstatus=RevwrDld"});  // bo has downloaded it
  EXPECT_EQ(ravi.packAndRun(judge, book, "Lovely"), continuedElsewhere);
}

TEST(Versions, NeedToBeDownloadedBeforeAVerdict) {
  Cloud cloud;
  ReviewTablet bo(cloud, "bo");  // who is both an editor and a reviewer
  bo.resultOf([](auto&) { parseHandlerPBF->ReviewModequerySyncByEditor(usersessiondata, "BooksCreated"); });
  cloud.adminCommand({"set", "BooksCreated", balloon, "bookXml=https://somewhere/x9-The_Red_Balloon.zip"});
  for (auto act : {reject, approve, judge}) {
    if (act == judge)
      cloud.adminCommand({"set", "BooksCreated", balloon, "reviewstatus=RevwrDld", "reviewer=bo"});
    EXPECT_EQ(bo.resultOf(act, {balloon, "Lovely"}), newerFromAuthor);
  }
  EXPECT_EQ(record(cloud)["status"], "Reviewing");
}

// The editor has corrected the book on another tablet, which has uploaded the new version, but failed to
// update the book's record. Her first tablet still has the old version, so it can't assign, reject or approve
// the book.
TEST(Versions, AreRefusedWhereANewerOneIsMissing) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), other(cloud, "edith");
  const Json book = syncBook(edith);
  syncBook(other);
  EXPECT_TRUE(other.correct(book, "He flew."));
  cloud.fail({{.service = "web", .path = "/update", .how = "refused"}});
  EXPECT_NE(other.packAndRun(assign, book, "ravi"), assigned);
  cloud.heal();

  EXPECT_TRUE(edith.correct(book, "He sank."));
  for (auto act : {assign, reject, approve}) EXPECT_EQ(edith.packAndRun(act, book, "ravi"), newer);
  EXPECT_EQ(record(cloud)["reviewstatus"], "EdDld");
  syncBook(edith, correctionsSaved);
  EXPECT_TRUE(has(edith.pagesOf(book), "He flew.") && !has(edith.pagesOf(book), "He sank."));
  EXPECT_TRUE(has(edith.read("documents/Project/edith/The_Red_Balloon/arr.xml"), "He sank."));
  syncBook(edith);  // the message doesn't appear again
  edith.exportBook(book);
  EXPECT_EQ(edith.packAndRun(approve, book, ""), approved);
}

// A tablet keeps an unsent letter to the author when it downloads a newer copy of the book. Unsent
// corrections are saved as a separate book of the editor. The letter isn't, because such a book doesn't show
// letters.
TEST(Versions, KeepTheLettersOfAllTablets) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), other(cloud, "edith"), ravi(cloud, "ravi");
  const Json book = syncBook(edith);
  syncBook(other);
  other.writeLetter(book, "He 'flew' and sank.");
  EXPECT_TRUE(edith.correct(book, "He flew."));
  EXPECT_EQ(edith.packAndRun(assign, book, "ravi"), assigned);
  syncBook(other);
  EXPECT_EQ(other.letterOf(book), "He 'flew' and sank.");
  syncBook(ravi);
  ravi.writeLetter(book, "Lovely!");
  EXPECT_EQ(ravi.packAndRun(judge, book, "Lovely!"), judged);
  syncBook(other, synced +
                      " | The feedback on \"The Red Balloon\" was also written on another device. Both texts "
                      "are there now: "
                      "please make one of them.");
  EXPECT_EQ(other.letterOf(book), "Lovely!/nHe 'flew' and sank.");
  EXPECT_FALSE(other.has("documents/Project/edith/The_Red_Balloon/arr.xml"));
  syncBook(edith);
  EXPECT_EQ(edith.letterOf(book), "Lovely!");
}

// Two tablets of the reviewer look up the current version of the book, and then upload their own. Each upload
// names the version that it replaces. So the second upload fails: the first one has replaced that version
// already. The test simulates this failure with the status 412.
TEST(Versions, AreNotOverwrittenByASlowerTablet) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), ravi(cloud, "ravi"), other(cloud, "ravi");
  const Json book = syncBook(edith);
  edith.run([] { s3::isDebug = true; });
  EXPECT_EQ(edith.packAndRun(assign, book, "ravi"), assigned);
  EXPECT_TRUE(edith.printed("If-None-Match: *"));
  syncBook(ravi);
  syncBook(other);
  EXPECT_TRUE(other.correct(book, "He flew."));
  cloud.fail({{.service = "storage", .how = "412", .first = 2, .count = 1}});
  EXPECT_EQ(ravi.packAndRun(judge, book, "Sad"), newer);
  EXPECT_EQ(other.packAndRun(judge, book, "Lovely"), judged);
  EXPECT_EQ(ravi.packAndRun(judge, book, "Sad"), newer);
  EXPECT_EQ(syncBook(edith)["revwrbookcomments"], "Lovely");
  EXPECT_EQ(ravi.packAndRun(judge, book, "Sad"), continuedElsewhere);
  EXPECT_EQ(edith.packAndRun(assign, book, "ravi"), assigned);
  EXPECT_TRUE(edith.printed("If-Match: \""));
}

// The services have executed a request, but the reply was lost. The user corrects the book, and then repeats
// the request. The services have to get these corrections, too.
TEST(Versions, IncludeCorrectionsMadeBeforeARetry) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), ravi(cloud, "ravi");
  const Json book = syncBook(edith);
  loseReplyTo(cloud, "/update");
  EXPECT_EQ(edith.packAndRun(assign, book, "ravi"), "Failed to updateObject. Error - The request timed out.");
  EXPECT_TRUE(edith.correct(book, "He flew."));
  EXPECT_EQ(edith.packAndRun(assign, book, "ravi"), assigned);
  syncBook(ravi);
  EXPECT_TRUE(has(ravi.pagesOf(book), "He flew."));

  loseReplyTo(cloud, "/update");
  EXPECT_EQ(ravi.packAndRun(judge, book, "Fine"), "Failed to approve/reject the book please try again.");
  EXPECT_TRUE(ravi.correct(book, "He came back."));
  EXPECT_EQ(ravi.packAndRun(judge, book, "Lovely"), judged);
  EXPECT_EQ(syncBook(edith)["revwrbookcomments"], "Lovely");
  EXPECT_TRUE(has(edith.pagesOf(book), "He came back."));

  edith.exportBook(book);
  loseReplyTo(cloud, "/update");
  EXPECT_NE(edith.packAndRun(approve, book, "A fine book."), approved);
  EXPECT_EQ(edith.packAndRun(approve, book, "A lovely book."), approved);
  EXPECT_EQ(record(cloud)["comments"], "A lovely book.");
}

// The reviewer downloads the book just before the editor's correction is uploaded. The reviewer corrects the
// book, too.
TEST(Versions, SaveAReviewersCorrectionsWhenANewerOneArrives) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), ravi(cloud, "ravi");
  const Json book = syncBook(edith);
  loseReplyTo(cloud, "/update");
  edith.packAndRun(assign, book, "ravi");
  EXPECT_TRUE(edith.correct(book, "He flew."));
  duringRequest(
      cloud, {{.service = "web", .path = "/get", .how = "wait", .count = 1}},
      [&] { EXPECT_EQ(edith.packAndRun(assign, book, "ravi"), continuedElsewhere); },
      [&] {
        syncBook(ravi);
        EXPECT_TRUE(ravi.correct(book, "He sank."));
      });
  EXPECT_EQ(ravi.packAndRun(judge, book, "Lovely"), newer);
  syncBook(ravi, correctionsSaved);
  EXPECT_TRUE(has(ravi.pagesOf(book), "He flew."));
  EXPECT_TRUE(has(ravi.read("documents/Project/ravi/The_Red_Balloon/arr.xml"), "He sank."));
  EXPECT_EQ(ravi.packAndRun(judge, book, "Lovely"), judged);
}

// While a reviewer has the book, its editor can read it on each of her tablets. If a tablet has corrections
// that she hasn't sent, they are saved as a separate book of hers.
TEST(Versions, CanBeReadByTheEditorDuringAReview) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), other(cloud, "edith"), third(cloud, "edith"), ravi(cloud, "ravi");
  const Json book = syncBook(edith);
  syncBook(other);
  EXPECT_TRUE(edith.correct(book, "He flew."));
  EXPECT_TRUE(other.correct(book, "He sank."));
  EXPECT_EQ(edith.packAndRun(assign, book, "ravi"), assigned);
  EXPECT_EQ(syncBook(third)["reviewstatus"], "Assgn2Revwr");
  EXPECT_TRUE(has(third.pagesOf(book), "He flew."));
  syncBook(ravi);
  EXPECT_EQ(syncBook(other, correctionsSaved)["reviewstatus"], "RevwrDld");
  EXPECT_TRUE(has(other.read("documents/Project/edith/The_Red_Balloon/arr.xml"), "He sank."));
}

// One tablet uploads a correction while the other one is downloading the author's version.
TEST(Versions, AreNotMistakenForAnUploadDuringTheDownload) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), other(cloud, "edith");
  Json book;
  duringRequest(
      cloud,
      {{.service = "web", .path = "Red_Balloon.zip", .how = "wait", .count = 1},
       {.service = "web", .path = "/update", .how = "refused", .first = 2}},
      [&] { book = syncBook(other); },
      [&] {
        const Json mine = syncBook(edith);
        EXPECT_TRUE(edith.correct(mine, "He flew."));
        EXPECT_NE(edith.packAndRun(assign, mine, "ravi"), assigned);
      });
  EXPECT_EQ(other.packAndRun(assign, book, "ravi"), newer);
  syncBook(other);
  EXPECT_TRUE(has(other.pagesOf(book), "He flew."));
}

TEST(Versions, LeaveTheReviewersListWhenTheAuthorResubmits) {
  for (bool isFetched : {true, false}) {
    Cloud cloud;
    Author anna(cloud);
    ReviewTablet edith(cloud, "edith"), ravi(cloud, "ravi");
    const Json book = syncBook(edith);
    EXPECT_EQ(edith.packAndRun(assign, book, "ravi"), assigned);
    if (isFetched) syncBook(ravi);
    anna.resubmit();
    if (isFetched) {
      EXPECT_EQ(ravi.packAndRun(judge, book, "Lovely"), continuedElsewhere);
    }
    EXPECT_EQ(ravi.resultOf(sync), synced);
    EXPECT_EQ(ravi.lastPayload(), Json::array());
    EXPECT_EQ(edith.packAndRun(assign, book, "ravi"), newerFromAuthor);
    EXPECT_EQ(syncBook(edith)["reviewstatus"], "EdDld");
  }
}

// When the author has sent a new version, no screen shows the old one any more. So the corrections that the
// editor and the reviewer have made in the old version are saved as separate books.
TEST(Versions, SaveCorrectionsInThePreviousVersion) {
  Cloud cloud;
  Author anna(cloud);
  ReviewTablet edith(cloud, "edith"), ravi(cloud, "ravi");
  const Json book = syncBook(edith);
  EXPECT_EQ(edith.packAndRun(assign, book, "ravi"), assigned);
  syncBook(ravi);
  for (auto tablet : {&edith, &ravi}) EXPECT_TRUE(tablet->correct(book, "He flew."));
  edith.writeLetter(book, "Lovely!");
  anna.resubmit();
  // Makes the reviewer's copy look like one from an older app, which didn't store whose copy it was.
  ravi.run([] {
    const Path note = documents / ("ReviewVersions/" + balloon + ".json");
    Json older = parseJson(readFile(note).value()).value();
    older.erase("user");
    older.erase("class");
    EXPECT_TRUE(writeFile(note, older.dump()));
  });
  EXPECT_EQ(ravi.resultOf(sync), correctionsSaved);
  EXPECT_EQ(ravi.resultOf(sync), synced);
  const Json next = syncBook(edith, correctionsSaved);
  for (auto tablet : {&edith, &ravi})
    EXPECT_TRUE(
        has(tablet->read("documents/Project/" + tablet->name + "/The_Red_Balloon/arr.xml"), "He flew."));
  EXPECT_EQ(edith.letterOf(next), "NA");  // no letter: "Lovely!" was about the previous version
}

// The editor's first tablet has an unsent letter about a version that was rejected. The tablet must delete
// this letter when it downloads the next version. Otherwise the author would get the letter with the next
// verdict.
TEST(Versions, StartWithoutTheLetterAboutThePreviousVersion) {
  Cloud cloud;
  Author anna(cloud);
  ReviewTablet edith(cloud, "edith"), other(cloud, "edith");
  const Json book = syncBook(edith);
  syncBook(other);
  edith.writeLetter(book, "It has no end.");
  EXPECT_EQ(other.packAndRun(reject, book, "It has no end."), "ReviewModeRejectBookByEditor");
  anna.resubmit();
  EXPECT_EQ(edith.letterOf(syncBook(edith)), "NA");
}

// When a book disappears from the editor's list, her unsent corrections are saved as a separate book.
// Otherwise they would be lost.
TEST(Versions, SaveCorrectionsWhenTheBookLeavesTheList) {
  for (std::string how : {"judged", "sent again", "deleted"}) {
    SCOPED_TRACE(how);
    Cloud cloud;
    Author anna(cloud);
    ReviewTablet edith(cloud, "edith"), other(cloud, how == "judged" ? "edith" : "bo");
    const Json book = syncBook(edith);
    EXPECT_TRUE(edith.correct(book, "He flew."));
    EXPECT_EQ(edith.resultOf(syncAsEditor, "ComicsCreated"), synced) << "another list says nothing of it";
    if (how == "sent again") anna.resubmit();
    if (how == "deleted") {
      cloud.adminCommand({"delete", "BooksCreated", balloon});
    } else {
      EXPECT_EQ(other.resultOf(syncAsEditor, "BooksCreated"), synced);
      EXPECT_EQ(other.resultOf(reject, {balloon, "Too short."}), "ReviewModeRejectBookByEditor");
    }
    const std::string own = "documents/Project/edith/The_Red_Balloon";
    EXPECT_EQ(edith.resultOf(sync), correctionsSaved);
    EXPECT_TRUE(has(edith.read(own + "/arr.xml"), "He flew."));
    EXPECT_EQ(edith.resultOf(sync), synced);
    if (how != "judged") continue;
    cloud.adminCommand({"set", "BooksCreated", balloon, "status=Reviewing", "reviewstatus=EdDld"});
    EXPECT_FALSE(has(edith.pagesOf(syncBook(edith)), "He flew.")) << "the old copy isn't the newest";
    EXPECT_FALSE(edith.has(own + "_2/arr.xml"));
  }
}

// The reviewer has corrected the book on a shared tablet, and sent the verdict from another one.
TEST(Versions, KeepTheCorrectionsOfEachUserOfATablet) {
  for (auto [next, hasOther] : {std::pair("edith"s, false), {"edith", true}, {"bo", false}}) {
    SCOPED_TRACE(next + (hasOther ? ", who has fetched it elsewhere" : ""));
    Cloud cloud;
    cloud.adminCommand({"set", "_User", "bo", "reviewrole=Reviewer"});
    ReviewTablet shared(cloud, "edith"), ravi(cloud, "ravi");
    const Json book = syncBook(shared);
    EXPECT_EQ(shared.packAndRun(assign, book, "ravi"), assigned);
    syncBook(ravi);
    shared.signIn("ravi");
    syncBook(shared);
    EXPECT_TRUE(shared.correct(book, "He flew."));
    EXPECT_EQ(ravi.packAndRun(judge, book, "Lovely"), judged);
    if (hasOther) {
      ReviewTablet other(cloud, next);
      syncBook(other);
    }
    // Edith's sync downloads the book, because she is its editor. Bo's sync doesn't.
    shared.signIn(next);
    EXPECT_EQ(shared.resultOf(sync), synced);
    EXPECT_FALSE(shared.has("documents/Project/" + next + "/The_Red_Balloon/arr.xml"));
    shared.signIn("ravi");
    EXPECT_EQ(shared.resultOf(sync), next == "edith" ? synced : correctionsSaved);
    EXPECT_TRUE(has(shared.read("documents/Project/ravi/The_Red_Balloon/arr.xml"), "He flew."));
  }
}

TEST(Versions, StayWithARenamedEditor) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith");
  const Json book = syncBook(edith);
  EXPECT_TRUE(edith.correct(book, "He flew."));
  cloud.adminCommand({"set", "_User", "edith", "username=edda"});
  edith.resultOf([](auto& in) { parseHandlerPBF->loginUser(in[0], in[1], in[2], gAppGlobalData); },
                 {"global.edda", cloud.password("edith"), "Student"});
  EXPECT_TRUE(has(edith.pagesOf(syncBook(edith)), "He flew."));
  cloud.adminCommand({"delete", "BooksCreated", balloon});
  EXPECT_EQ(edith.resultOf(sync), correctionsSaved);
  EXPECT_TRUE(has(edith.read("documents/Project/edda/The_Red_Balloon/arr.xml"), "He flew."));
}

TEST(Versions, AreDownloadedOncePerSyncIfUnreadable) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith");
  cloud.fail({{.service = "web", .path = "Red_Balloon.zip", .how = "garbage", .count = 1}});
  EXPECT_EQ(edith.resultOf(sync), synced + " | ERROR - Books that can't be opened were left out: 1");
  cloud.fail({{.service = "web", .path = "Red_Balloon.zip", .how = "cut", .count = 1}});
  syncBook(edith);  // repeats an interrupted download, unlike the download of an unreadable book
}

// The author submits a new version between two queries of a sync.
TEST(Versions, AppearOnceInTheList) {
  Cloud cloud;
  Author anna(cloud);
  ReviewTablet edith(cloud, "edith");
  syncBook(edith);
  duringRequest(
      cloud, {{.service = "web", .path = "/query", .how = "wait", .first = 2, .count = 1}},
      [&] { syncBook(edith); }, [&] { anna.resubmit(); });
  ASSERT_EQ(edith.lastPayload().size(), 1);
  EXPECT_EQ(edith.lastPayload()[0]["bookXml"], record(cloud)["bookXml"]);
}

// The reviewer has corrected a copy from an older app, which didn't record the version of the copy. The new
// app tries to upload the copy, but fails. It must not record the version that it has tried to upload: the
// storage has another version, so the copy would count as outdated. The next sync would replace it, and the
// corrections would be lost.
TEST(Versions, KeepCorrectionsFromAnOlderApp) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), ravi(cloud, "ravi");
  const Json book = syncBook(edith);
  edith.packAndRun(assign, book, "ravi");
  // In the app, the review screen deletes the archive after this step. Here the test has to do it.
  std::filesystem::remove(edith.folder() + "/documents/" + ReviewedBook(book).archive);
  syncBook(ravi);
  for (auto tablet : {&edith, &ravi})
    std::filesystem::remove_all(tablet->folder() + "/documents/ReviewVersions");
  EXPECT_TRUE(ravi.correct(book, "He flew."));
  for (auto how : {"503", "refused"}) {
    cloud.fail({{.service = "storage", .how = how, .first = 2}});
    EXPECT_EQ(ravi.packAndRun(judge, book, "Lovely"), "Failed to approve/reject the book please try again.");
    cloud.heal();
    syncBook(ravi);
    EXPECT_TRUE(has(ravi.pagesOf(book), "He flew."));
  }
  EXPECT_EQ(ravi.packAndRun(judge, book, "Lovely"), judged);
  EXPECT_EQ(syncBook(edith)["reviewstatus"], "EdProc");
  EXPECT_TRUE(has(edith.pagesOf(book), "He flew."));
}

// The editor's other tablet had an older app, which didn't store the version of its copy.
TEST(Versions, ReplaceACopyFromAnOlderApp) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), other(cloud, "edith");
  const Json book = syncBook(edith);
  syncBook(other);
  std::filesystem::remove_all(other.folder() + "/documents/ReviewVersions");
  EXPECT_TRUE(edith.correct(book, "He flew."));
  cloud.fail({{.service = "web", .path = "/update", .how = "refused"}});
  EXPECT_NE(edith.packAndRun(assign, book, "ravi"), assigned);
  cloud.heal();
  cloud.adminCommand({"set", "BooksCreated", balloon, "reviewstatus=EdProc", "updatedAt:=9999999999"});
  other.exportBook(book);
  EXPECT_EQ(other.resultOf(approve, {balloon, ""}), newer);
  syncBook(other);
  EXPECT_TRUE(has(other.pagesOf(book), "He flew."));
}

// Opening and saving a book without a change is no correction.
TEST(Versions, AreNotChangedByOpeningAndSaving) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith");
  const Json book = syncBook(edith);
  edith.run(
      [](std::string folder) {
        creator::prepare({.root = "Review/", .folder = folder, .isEditable = true});
        goTo("creator.intermediate");
      },
      ReviewedBook(book).folder);
  edith.settle(1s);
  edith.touch("creator/review_button.png");
  edith.settle(2s);
  edith.run([] { EXPECT_TRUE(creator::reviewerSaveProject()); });
  edith.run([] { goTo("menu"); });
  edith.settle(1s);
  EXPECT_FALSE(edith.run([](Json book) { return ReviewCopy(book).hasUnsentCorrections(); }, book));
  EXPECT_TRUE(edith.correct(book, "He flew."));
  EXPECT_TRUE(edith.run([](Json book) { return ReviewCopy(book).hasUnsentCorrections(); }, book));
}

TEST(Versions, CantBeRejectedOnceTheyAreInTheStore) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith");
  const Json book = syncBook(edith);
  edith.exportBook(book);
  cloud.fail({{.service = "web", .path = "/update", .how = "refused"}});
  EXPECT_EQ(edith.packAndRun(approve, book, "").substr(0, 15), "Updating status");
  cloud.heal();
  const Json published = Json::parse(cloud.adminCommand({"list", "BooksPublished", "username=anna"}));
  cloud.adminCommand({"set", "BooksPublished", published["objectId"], "downloadCount:=7"});
  EXPECT_EQ(edith.packAndRun(reject, book, "Not yet."),
            "This book is in the store already. Please approve it once more.");
  EXPECT_EQ(edith.packAndRun(approve, book, ""), approved);
  EXPECT_EQ(record(cloud)["status"], "Published");
  EXPECT_EQ(Json::parse(cloud.adminCommand({"list", "BooksPublished", "username=anna"}))["downloadCount"], 7);
}

// The book was withdrawn from the store, and its author has submitted a better version.
TEST(Versions, ReplaceAWithdrawnVersionInTheStore) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith");
  const Json book = syncBook(edith);
  edith.exportBook(book);
  EXPECT_EQ(edith.packAndRun(approve, book, ""), approved);
  cloud.adminCommand({"set", "BooksPublished", record(cloud)["bpobjectId"], "status=UnPublished"});
  cloud.adminCommand({"set", "BooksCreated", balloon, "status=Uploaded", "bookVersion:=2"});
  syncBook(edith);
  edith.exportBook(book);
  EXPECT_EQ(edith.packAndRun(approve, book, ""), approved);
  EXPECT_EQ(record(cloud)["comments"], congratulation(false));
  const Json inStore =
      Json::parse(cloud.adminCommand({"list", "BooksPublished", "username=anna", "status=Published"}));
  EXPECT_EQ(inStore["bookVersion"], 2);

  // An administrator has deleted the book from the store, instead of withdrawing it.
  cloud.adminCommand({"delete", "BooksPublished", inStore["objectId"]});
  cloud.adminCommand({"set", "BooksCreated", balloon, "status=Uploaded", "bookVersion:=3"});
  syncBook(edith);
  edith.exportBook(book);
  EXPECT_EQ(edith.packAndRun(approve, book, ""), approved);
}

// The author submits the book again during its approval. The approved version is withdrawn from the store.
TEST(Versions, AreWithdrawnIfTheAuthorResubmitsDuringTheApproval) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith");
  const Json book = syncBook(edith);
  edith.exportBook(book);
  duringRequest(
      cloud, {{.service = "web", .path = "/create", .how = "wait", .count = 1}},
      [&] { EXPECT_EQ(edith.packAndRun(approve, book, ""), continuedElsewhere); },
      [&] {
        cloud.adminCommand({"set", "BooksCreated", balloon, "status=Uploaded", "bookVersion:=2",
                            "bookXml=" + textAt(cloud.settings(), "webAddress") + "/x9-The_Red_Balloon.zip"});
      });
  EXPECT_EQ(record(cloud)["status"], "Uploaded");
  EXPECT_EQ(Json::parse(cloud.adminCommand({"list", "BooksPublished", "username=anna"}))["status"],
            "UnPublished");
}

// The old version is still in the store: its withdrawal failed, and then the battery ran out. The approval of
// the new version has to replace it.
TEST(Versions, ReplaceThePreviousVersionInTheStore) {
  Cloud cloud;
  Author anna(cloud);
  ReviewTablet edith(cloud, "edith");
  const Json book = syncBook(edith);
  edith.exportBook(book);
  duringRequest(
      cloud, {{.service = "web", .path = "/create", .how = "wait", .count = 1}},
      [&] { edith.packAndRun(approve, book, ""); }, [&] { anna.resubmit(); },
      {{.service = "web", .path = "/update", .how = "refused", .first = 2}});
  edith.kill();
  edith.start();
  const Json next = syncBook(edith);
  edith.exportBook(next);
  EXPECT_EQ(edith.packAndRun(approve, next, ""), approved);
  const Json inStore =
      Json::parse(cloud.adminCommand({"list", "BooksPublished", "username=anna", "status=Published"}));
  EXPECT_TRUE(has(textAt(inStore, "bookUrl"), ReviewedBook(next).folder));
}

// The approval of the old version is still running when the new one is published.
TEST(Versions, AreNotWithdrawnByALateApprovalOfAnOlderOne) {
  Cloud cloud;
  Author anna(cloud);
  ReviewTablet edith(cloud, "edith"), other(cloud, "edith");
  const Json book = syncBook(edith);
  edith.exportBook(book);
  duringRequest(
      cloud, {{.service = "web", .path = "/getusers", .how = "wait", .count = 1}},
      [&] { EXPECT_EQ(edith.packAndRun(approve, book, ""), continuedElsewhere); },
      [&] {
        anna.resubmit();
        const Json next = syncBook(other);
        other.exportBook(next);
        EXPECT_EQ(other.packAndRun(approve, next, ""), approved);
      });
  const Json inStore =
      Json::parse(cloud.adminCommand({"list", "BooksPublished", "username=anna", "status=Published"}));
  EXPECT_EQ(inStore["objectId"], record(cloud)["bpobjectId"]);
}

TEST(Versions, KeepTheStateThatAnotherEditorHasSet) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith"), bo(cloud, "bo");
  duringRequest(
      cloud, {{.service = "web", .path = "Red_Balloon.zip", .how = "wait", .count = 1}},
      [&] { EXPECT_EQ(edith.resultOf(sync), synced); },
      [&] {
        bo.resultOf(
            [](auto&) { parseHandlerPBF->ReviewModequerySyncByEditor(usersessiondata, "BooksCreated"); });
        EXPECT_EQ(bo.resultOf(reject, {balloon, "Not yet."}), "ReviewModeRejectBookByEditor");
      });
  EXPECT_EQ(edith.lastPayload(), Json::array());
  EXPECT_EQ(record(cloud)["status"], "Rejected");
}

// The list contains 1500 unreadable books before the readable one, and some of them are removed while the
// list is read.
TEST(Versions, AreFoundAfterAThousandUnreadableBooks) {
  Cloud cloud;
  addRecords(
      cloud,
      "WITH RECURSIVE n(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM n WHERE n < 1500) "
      "SELECT class, json_set(fields, '$.objectId', 'A' || (1000 + n), '$.title', 'T' || n, '$.bookXml', "
      "'none') FROM objects, n WHERE class = 'BooksCreated'");
  ReviewTablet edith(cloud, "edith");
  duringRequest(
      cloud, {{.service = "web", .path = "/query", .how = "wait", .first = 2, .count = 1}},
      [&] {
        EXPECT_EQ(edith.resultOf(sync), synced + " | ERROR - Books that can't be opened were left out: 1500");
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
  ASSERT_EQ(edith.lastPayload().size(), 1);
  EXPECT_EQ(edith.lastPayload()[0]["objectId"], balloon);
}

// A list of twenty books must not wait for twenty timeouts.
TEST(Versions, AreLookedUpOnceWhenTheStorageFails) {
  Cloud cloud;
  ReviewTablet edith(cloud, "edith");
  const Json book = syncBook(edith);
  cloud.adminCommand({"set", "BooksCreated", "new", "username=anna", "title=Next", "status=Reviewing",
                      "editor=edith", "reviewstatus=EdDld", "bookXml=" + textAt(book, "bookXml")});
  cloud.fail({{.service = "storage", .how = "503"}});
  edith.run([] { s3::isDebug = true; });
  EXPECT_EQ(edith.resultOf(sync), synced);
  EXPECT_EQ(edith.lastPayload().size(), 2);
  const Texts printed = edith.printed();
  EXPECT_EQ(std::ranges::count_if(printed, [](auto& line) { return line.starts_with("HTTP request: HEAD"); }),
            1);
}

}  // namespace app
