#include "app/results.h"
#include "app/toast.h"
#include "tests/app/sign_in.h"

namespace app {
namespace {

// A device on which a user with this role has opened the list of submitted books.
class ReviewListApp : public App {
 public:
  explicit ReviewListApp(const std::string& role) {
    signIn(*this, "edith");
    run(
        [](std::string role) {
          usersessiondata["reviewrole"] = role;
          goTo("reviewerModeHandler");
        },
        role);
  }
  void receive(const std::string& result, const Json& with) {
    run([](std::string result, Json with) { onReviewModeEditorCallback(true, result, with); }, result, with);
    advance(50ms);
  }
  // Gives the list the result of a sync: one book, "The Fox", in this state.
  void showBook(const std::string& state) {
    receive("ReviewModequeryNewUploadedBooksByEditor", Json::array({{{"objectId", "Fox"},
                                                                     {"title", "The Fox"},
                                                                     {"username", "anna"},
                                                                     {"bookXml", "https://x/7-Fox.zip"},
                                                                     {"reviewstatus", state}}}));
  }
  // Creates this device's copy of a book, with the parts that the list reads.
  void writeCopy(const std::string& id, const std::string& feedback, bool isRead,
                 const std::string& more = "") {
    const std::string folder = "documents/Review/7-" + id + "/7-" + id;
    write(folder + ".xml",
          R"(<book><page num="0"><frame><obj type="feedback" textstr=")" + feedback +
              R"("/><obj type="language" textstr="en"/><obj type="category" textstr="Math"/>)" + more +
              "</frame></page></book>");
    if (isRead) write("documents/7-" + id + ".zip", "an archive");
  }
  Texts messagesOf(const std::string& control) {
    advance(8s);  // older messages disappear
    touch(control);
    advance(300ms);
    return toasts();
  }
};

}  // namespace

TEST(ReviewList, ShowsEachRoleWhatItMayDo) {
  struct Case {
    std::string role, state;
    bool approves, rejects;
  };
  for (auto& [role, state, approves, rejects] : std::vector<Case>{{"Editor", "EdDld", true, true},
                                                                  {"Both", "EdProc", true, true},
                                                                  {"Editor", "Assgn2Revwr", false, false},
                                                                  {"Editor", "RevwrDld", false, false},
                                                                  {"Editor", "Done", false, false},
                                                                  {"Editor", "", false, true},
                                                                  {"Reviewer", "RevwrDld", true, true},
                                                                  {"Reviewer", "RevwrDone", false, false}}) {
    SCOPED_TRACE(role + " " + state);
    ReviewListApp tablet(role);
    EXPECT_TRUE(tablet.find("assets/review_approve.png").order < 0);
    tablet.showBook(state);
    EXPECT_EQ(tablet.shows("assets/review_approve.png"), approves);
    EXPECT_EQ(tablet.shows("assets/review_reject.png"), rejects);
    EXPECT_EQ(tablet.shows("Not assigned"), role != "Reviewer");
  }
  ReviewListApp child("");
  EXPECT_TRUE(child.shows("Sorry this feature is not available for you."));
  EXPECT_FALSE(child.find("syncBooks"));
}

TEST(ReviewList, ExplainsWhatIsNotPossible) {
  const char *yes = "assets/review_approve.png", *no = "assets/review_reject.png";
  {
    ReviewListApp editor("Editor");
    EXPECT_EQ(editor.messagesOf("syncBooks"), Texts{"Please select the class."});
    editor.showBook("EdDld");
    EXPECT_EQ(editor.messagesOf("EdDld"), Texts{"The editor has it, and can ask a reviewer."});
    // The book isn't on this device yet.
    EXPECT_EQ(editor.messagesOf(yes), Texts{"Please provide feedback."});
    editor.writeCopy("Fox", "Lovely", false);
    EXPECT_EQ(editor.messagesOf(no), Texts{"Please open the project and review before rejecting."});
    EXPECT_EQ(editor.messagesOf(yes),
              Texts{"Please generate the book \"7-Fox\" using book image exporter tool and "
                    "try again."});

    // The buttons of an approved or rejected book stay until the next sync, but they only show messages.
    editor.writeCopy("Fox", "Lovely", true);
    editor.receive("ReviewModeApproveBookByEditor", "Fox");
    EXPECT_TRUE(editor.shows("Approved"));
    EXPECT_EQ(editor.messagesOf(yes), Texts{"This book is already rejected/approved."});
    EXPECT_EQ(editor.messagesOf(no), Texts{"This book is already approved/rejected."});
    EXPECT_EQ(editor.messagesOf("Not assigned"), Texts{"Reviewer already assigned."});
    editor.receive("ReviewModeRejectBookByEditor", "Fox");
    EXPECT_FALSE(editor.has("documents/7-Fox.zip"));
    EXPECT_EQ(editor.messagesOf(yes), Texts{"Please open the project and review before approving."});
    // The list doesn't contain the book "Owl", so it ignores this reply.
    editor.receive("ReviewModeRejectBookByEditor", "Owl");
  }
  ReviewListApp reviewer("Reviewer");
  reviewer.showBook("RevwrDld");
  reviewer.writeCopy("Fox", "Lovely", true);
  reviewer.receive("reviewDoneByReviewer", "Fox");
  EXPECT_EQ(reviewer.messagesOf(yes), Texts{"Please open the project and review before approving."});
  reviewer.writeCopy("Fox", "Lovely", true);
  EXPECT_EQ(reviewer.messagesOf(no), Texts{"This book is already rejected."});
}

TEST(ReviewList, AsksNoReviewerAtADoubleTap) {
  ReviewListApp editor("Editor");
  editor.showBook("EdDld");
  editor.writeCopy("Fox", "NA", false);
  editor.receive("GetReviewersSuccess", Json::array({{{"username", "ravi"}, {"pendingBooksCount", "0"}}}));
  editor.touch("Reader/assets/close_button.png");
  for (int i = 0; i < 2; ++i) {
    editor.touch(480, 190);  // "Not assigned". The first reviewer's name appears here
    editor.settle(200ms);
  }
  EXPECT_TRUE(editor.shows("assets/list_reviewers_bg.png"));
}

TEST(ReviewList, StaysOpenIfSyncFollowsATouchedTitle) {
  ReviewListApp editor("Editor");
  editor.showBook("EdDld");
  editor.touch("Select Class");
  editor.touch("BooksCreated");
  const ObjectSnapshot title = editor.find("The Fox"), sync = editor.find("syncBooks");
  editor.advance(1s);
  editor.touch(title);
  editor.touch(sync);
  editor.advance(500ms);
  EXPECT_EQ(editor.screen(), "reviewerModeHandler");
}

// An editor can also be a teacher, who grades pupils' books. She must not be able to grade a submitted book,
// because the grade would replace the editor's letter to the author.
TEST(ReviewList, OpensNoBookForGrading) {
  ReviewListApp editor("Editor");
  editor.run([] {
    usersessiondata["userrole"] = "Teacher";
    canGiveFeedback = true;  // still set, because she has graded a pupil's work before
  });
  editor.showBook("EdDld");
  editor.touch("The Fox");
  editor.advance(100ms);
  EXPECT_EQ(editor.screen(), "creator.intermediate");
  EXPECT_FALSE(editor.run([] { return canGiveFeedback; }));
}

TEST(ReviewList, WarnsAboutBooksThatReadersWontFind) {
  ReviewListApp editor("Editor");
  editor.showBook("EdDld");
  editor.writeCopy("Fox", "Lovely", true,
                   R"(<obj type="language" textstr="English"/><obj type="category" textstr="Select"/>)");
  for (auto file : {"7-Fox-bk.zip", "7-Fox-ic.jpg"}) editor.write("documents/Review/7-Fox/"s + file, "made");
  editor.touch("assets/review_approve.png");
  ASSERT_EQ(editor.alerts().size(), 1);
  for (auto reason : {"\"Select\"", "\"English\""})
    EXPECT_NE(editor.alerts()[0].find(reason), std::string::npos) << editor.alerts()[0];
  editor.pressAlert("NO");
  EXPECT_FALSE(editor.shows("Approving book"));
}

}  // namespace app
