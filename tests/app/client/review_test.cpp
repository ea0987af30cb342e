// Submitted books go through the hands of the editor edith and the reviewer ravi into the store.
#include "app/grading.h"
#include "tests/app/client/devices.h"

namespace app {

class Review : public Devices {
 protected:
  void SetUp() override {
    Devices::SetUp();
    onReviewModeEditorCallback = [&](bool, const std::string& code, const Json& payload) {
      result = code;
      books = payload;
    };
  }
  void TearDown() override {
    onReviewModeEditorCallback = nullptr;
    Devices::TearDown();
  }

  // Gives the message, or else the result's code.
  std::string reviews(const std::function<void()>& operation) {
    result = "";
    std::string message = ends(operation);
    return message.empty() ? result : message;
  }
  Json sync(const std::string& role = "Editor") {
    EXPECT_EQ(reviews([&] {
                if (role == "Editor")
                  parseHandlerPBF->ReviewModequerySyncByEditor(usersessiondata, "BooksCreated");
                else
                  parseHandlerPBF->ReviewModequerySyncByReviewer(usersessiondata, "BooksCreated");
              }),
              "ReviewModequeryNewUploadedBooksByEditor");
    return books.empty() ? Json() : books[0];
  }

  std::string result;
  Json books;
};

TEST_F(Review, FromTheAuthorToTheStore) {
  signIn("edith");
  Json book = sync();
  EXPECT_EQ(books.size(), 1);
  EXPECT_EQ(book["title"], "The Red Balloon");
  EXPECT_EQ(book["reviewstatus"], "EdDld");
  const std::string id = textAt(book, "objectId"),
                    folder = *getFolderNameFromUrl(textAt(book, "bookXml"), "/");
  const std::string project = "Review/" + folder, file = project + "/" + folder + ".xml";
  for (auto name : {"arr.xml", "frame.xml", "p1.jpg"}) EXPECT_TRUE(fileExists(documents / project / name));
  EXPECT_EQ(textAt(getGradeNFeedBackFromProject(project, folder), "title"), "The Red Balloon");
  EXPECT_EQ(sync()["status"], "EdDld");  // and not fetched again

  EXPECT_EQ(reviews([] { parseHandlerPBF->ReviewModequeryListofReviewersByEditor(usersessiondata); }),
            "GetReviewersSuccess");
  EXPECT_EQ(books.size(), 2);  // ravi, and bo who does both
  auto assign = [&] {
    return reviews([&] {
      parseHandlerPBF->ReviewModeassignToReviewerByEditor(usersessiondata, "BooksCreated", id, "ravi");
    });
  };
  EXPECT_EQ(assign(), "Failed to uploadFile to S3. Error - ERROR - File is not present");
  EXPECT_EQ(reviews([&] { parseHandlerPBF->createZipFile(folder); }), "Project saved succesfully.");
  EXPECT_EQ(assign(), "ReviewModeassignToReviewerByEditor");
  EXPECT_EQ(assign(), "Failed  to assign book with objectId = " + id +
                          " to the reviewer because its current reviewstatus is incorrect. ReviewStatus = "
                          "Assgn2Revwr");

  signIn("ravi");
  EXPECT_EQ(sync("Reviewer")["reviewstatus"], "RevwrDld");
  ASSERT_TRUE(writeFile(documents / project / "arr.xml", "<arr>better</arr>"));
  EXPECT_EQ(reviews([&] { parseHandlerPBF->createZipFile(folder); }), "Project saved succesfully.");
  auto judge = [&](const std::string& comments) {
    return reviews([&] {
      parseHandlerPBF->ReviewModereviewDoneByReviewer(usersessiondata, "BooksCreated", id, "Approved",
                                                      comments);
    });
  };
  EXPECT_EQ(judge(""), "Please write a comment for the author first.");
  EXPECT_EQ(judge("I like the wind."), "reviewDoneByReviewer");

  use("edith");
  book = sync();
  EXPECT_EQ(book["reviewstatus"], "EdProc");
  EXPECT_EQ(book["revwrbookcomments"], "I like the wind.");
  EXPECT_EQ(readFile(documents / project / "arr.xml"), "<arr>better</arr>");

  ASSERT_TRUE(writeFile(documents / project / (folder + "-bk.zip"), "the pages"));
  ASSERT_TRUE(writeFile(documents / project / (folder + "-ic.jpg"), "the icon"));
  Json request{{"bookscreatorsclass", "BooksCreated"},
               {"bookspublishedclass", "BooksPublished"},
               {"objectId", id},
               {"newtitle", "The Red Balloon"},
               {"newdescription", "Up!"},
               {"language", "en"},
               {"category", "AnimalTales"},
               {"isFree", true},
               {"isFeatured", false},
               {"reviewercomments", ""}};
  auto approve = [&] {
    return reviews([&] { parseHandlerPBF->ReviewModeApproveBookByEditor(usersessiondata, request); });
  };
  // The store's record is there, but the submitted book doesn't know of it yet: trying again makes no second
  // one.
  cloud->fail({{.service = "web", .path = "/api/update", .how = "503", .count = 1}});
  EXPECT_EQ(approve(), "Updating status in booksCreatedClassName Class failed - Server Error - Check Logs");
  EXPECT_EQ(approve(), "ReviewModeApproveBookByEditor");

  Client anybody(*cloud);
  Json store = anybody.get("query", {{"class", "BooksPublished"}});
  ASSERT_EQ(store.size(), 1);
  EXPECT_EQ(store[0]["fullname"], "Anna Silva");
  EXPECT_EQ(store[0]["index"], 1);
  EXPECT_EQ(store[0]["bookVersion"], 1);
  EXPECT_EQ(httpNow({.url = textAt(store[0], "bookUrl")}).body, "the pages");
  EXPECT_EQ(httpNow({.url = textAt(store[0], "bookIcon")}).body, "the icon");

  signIn("anna");
  backend::get("BooksCreated", id, [&](const backend::Reply& reply) { book = reply.result; });
  finishWork();
  EXPECT_EQ(book["status"], "Published");
  EXPECT_EQ(book["bpobjectId"], store[0]["objectId"]);
  EXPECT_EQ(textAt(book, "comments").substr(0, 70),
            "Dear Author, /nCongratulations! You have created a GREAT book. Your bo");

  parseHandlerPBF->queryandDownloadPublishedBooks("anna");
  finishWork();
  Json pulled = getGradeNFeedBackFromProject("Project/anna/The_Red_Balloon", "The_Red_Balloon");
  EXPECT_EQ(pulled["title"], "The Red Balloon");
  EXPECT_TRUE(fileExists(documents / "Project/anna/The_Red_Balloon/p1.jpg"));
}

}  // namespace app
