// A submitted book comes in more than one version, and each is judged for itself.
#include <filesystem>
#include <future>

#include "tests/app/client/person.h"

namespace app {
namespace {

constexpr auto balloon = "The_Red_Balloon";

void reject(const Json&) {
  parseHandlerPBF->ReviewModeRejectBookByEditor(usersessiondata, "BooksCreated", balloon, "Not yet.");
}
void approve(const Json&) {
  parseHandlerPBF->ReviewModeApproveBookByEditor(usersessiondata, {{"bookscreatorsclass", "BooksCreated"},
                                                                   {"bookspublishedclass", "BooksPublished"},
                                                                   {"objectId", balloon}});
}

void judge(const Json&) {
  parseHandlerPBF->ReviewModereviewDoneByReviewer(usersessiondata, "BooksCreated", balloon, "Approved",
                                                  "Lovely");
}

void sync(const Json&) { parseHandlerPBF->ReviewModequerySyncByEditor(usersessiondata, "BooksCreated"); }

class Editor : public Person {
 public:
  explicit Editor(const Cloud& cloud, const std::string& name = "edith") : Person(cloud) {
    signIn(name);
    ends(sync);
  }
};

}  // namespace

TEST(Versions, ComeWithoutTheVerdictOnTheOneBefore) {
  Cloud cloud;
  cloud.desk({"set", "BooksCreated", balloon, "reviewstatus=Done", "reviewer=ravi",
              "revwrbookstatus=Rejected", "revwrbookcomments=Too short", "reviewcomments=Sorry"});
  Editor edith(cloud);
  const Json listed = edith.told()[0], kept = Json::parse(cloud.desk({"show", "BooksCreated", balloon}));
  EXPECT_EQ(listed["reviewstatus"], "EdDld");
  for (auto field : {"reviewer", "revwrbookstatus", "revwrbookcomments", "reviewcomments"})
    EXPECT_EQ(textAt(listed, field) + textAt(kept, field), "") << field;
}

TEST(Versions, AreJudgedOnlyWhereTheyHaveBeenRead) {
  Cloud cloud;
  Editor bo(cloud, "bo");  // who is a reviewer, too
  cloud.desk({"set", "BooksCreated", balloon, "bookXml=https://somewhere/x9-The_Red_Balloon.zip"});
  for (auto act : {reject, approve, judge}) {
    if (act == judge) cloud.desk({"set", "BooksCreated", balloon, "reviewstatus=RevwrDld"});
    EXPECT_EQ(bo.ends(act),
              "The author has sent a newer version of this book. Please sync the books and read it.");
  }
  EXPECT_EQ(Json::parse(cloud.desk({"show", "BooksCreated", balloon}))["status"], "Reviewing");
}

TEST(Versions, CantBeRejectedOnceTheyAreInTheStore) {
  Cloud cloud;
  Editor edith(cloud);
  const std::string folder = *getFolderNameFromUrl(textAt(edith.told()[0], "bookXml"), "/");
  for (auto ending : {"-bk.zip", "-ic.jpg"})
    edith.write("documents/Review/" + folder + "/" + folder + ending, "x");
  cloud.fail({{.service = "web", .path = "/update", .how = "refused"}});
  EXPECT_EQ(edith.ends(approve).substr(0, 15), "Updating status");
  cloud.heal();
  EXPECT_EQ(edith.ends(reject), "This book is in the store already. Please approve it once more.");
  EXPECT_EQ(edith.ends(approve), "ReviewModeApproveBookByEditor");
  EXPECT_EQ(Json::parse(cloud.desk({"show", "BooksCreated", balloon}))["status"], "Published");
}

TEST(Versions, StayWhereAQuickerEditorHasBroughtThem) {
  Cloud cloud;
  Person edith(cloud), bo(cloud);
  edith.signIn("edith");
  bo.signIn("bo");
  cloud.fail({{.service = "web", .path = "Red_Balloon.zip", .how = "wait", .count = 1}});
  auto said = std::async(std::launch::async, [&] { return edith.ends(sync); });
  EXPECT_TRUE(comesTrue([&] { return std::filesystem::exists(cloud.folder() + "/faults.held"); }));
  bo.ends(sync);
  EXPECT_EQ(bo.ends(reject), "ReviewModeRejectBookByEditor");
  cloud.heal();
  EXPECT_EQ(said.get(), "ReviewModequeryNewUploadedBooksByEditor");
  EXPECT_EQ(edith.told(), Json::array());
  EXPECT_EQ(Json::parse(cloud.desk({"show", "BooksCreated", balloon}))["status"], "Rejected");
}

}  // namespace app
