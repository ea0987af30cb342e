// A submitted book on its way to the store, with edith as its editor and ravi as its reviewer.
#include "app/course/grading.h"
#include "tests/app/client/reviews.h"

namespace app {
namespace {

const std::string synced = "ReviewModequeryNewUploadedBooksByEditor";

}  // namespace

class ReviewWithEachClient : public testing::TestWithParam<const char*> {};
INSTANTIATE_TEST_SUITE_P(App, ReviewWithEachClient, testing::Values("", "parsehandler_Kmt"));

TEST_P(ReviewWithEachClient, ABookGoesFromTheAuthorToTheStore) {
  Cloud cloud(Cloud::full, "127.0.0.2");  // the services have their own address, as at a school
  Person edith(cloud, GetParam()), ravi(cloud, GetParam()), anna(cloud, GetParam());

  edith.signIn("edith");
  EXPECT_EQ(edith.resultOf(sync), synced);
  const Json book = edith.lastPayload()[0];
  EXPECT_EQ(edith.lastPayload().size(), 1);
  EXPECT_EQ(book["reviewstatus"], "EdDld");
  const Json id = book["objectId"];
  const std::string folder = *getFolderNameFromUrl(textAt(book, "bookXml"), "/"),
                    project = "documents/Review/" + folder + "/";
  for (auto file : {"arr.xml", "frame.xml", "p1.jpg"}) EXPECT_TRUE(edith.has(project + file));
  EXPECT_NE(edith.read(project + folder + ".xml").find("The Red Balloon"), std::string::npos);
  EXPECT_EQ(edith.resultOf(sync), synced);
  // This sync hasn't downloaded the book again. After the download in the first sync, the status was
  // "Downloaded_UpdatedObjectSuccessful".
  EXPECT_EQ(edith.lastPayload()[0]["status"], "EdDld");

  EXPECT_EQ(
      edith.resultOf([](auto&) { parseHandlerPBF->ReviewModequeryListofReviewersByEditor(usersessiondata); }),
      "GetReviewersSuccess");
  EXPECT_EQ(edith.lastPayload().size(), 1);  // ravi: reviewers who are also editors aren't listed
  EXPECT_EQ(edith.resultOf(assign, {id, "ravi"}),
            "Failed to uploadFile to S3. Error - ERROR - File is not present");
  EXPECT_EQ(edith.resultOf(pack, folder), "Project saved succesfully.");
  auto loseReply = [&] { cloud.fail({{.service = "web", .path = "update", .how = "cut", .count = 1}}); };
  loseReply();
  EXPECT_EQ(edith.resultOf(assign, {id, "ravi"}), "Failed to updateObject. Error - The request timed out.");

  ravi.signIn("ravi");
  EXPECT_EQ(ravi.resultOf(sync), synced);
  EXPECT_EQ(ravi.lastPayload()[0]["reviewstatus"], "RevwrDld");
  // Edith repeats the request whose reply was lost. It succeeds, because ravi has the book.
  EXPECT_EQ(edith.resultOf(assign, {id, "ravi"}), "ReviewModeassignToReviewerByEditor");
  EXPECT_EQ(edith.resultOf(assign, {id, "bo"}),
            "Failed  to assign book with objectId = " + id.get<std::string>() +
                " to the reviewer because its current reviewstatus is incorrect. "
                "ReviewStatus = RevwrDld");
  EXPECT_EQ(ravi.read(project + "p1.jpg"), edith.read(project + "p1.jpg"));
  ravi.write(project + "arr.xml", "<arr>better</arr>");
  EXPECT_EQ(ravi.resultOf(pack, folder), "Project saved succesfully.");
  if (!*GetParam()) {
    EXPECT_EQ(ravi.resultOf(judge, {id, ""}), "Please write a comment for the author first.");
  }
  loseReply();
  EXPECT_EQ(ravi.resultOf(judge, {id, "I like the wind."}),
            "Failed to approve/reject the book please try again.");

  EXPECT_EQ(edith.resultOf(sync), synced);
  EXPECT_EQ(edith.lastPayload()[0]["reviewstatus"], "EdProc");
  EXPECT_EQ(edith.lastPayload()[0]["revwrbookcomments"], "I like the wind.");
  EXPECT_EQ(edith.read(project + "arr.xml"), "<arr>better</arr>");
  // Ravi repeats the request whose reply was lost. It succeeds, because the editor has his verdict.
  EXPECT_EQ(ravi.resultOf(judge, {id, "I like the wind."}), "reviewDoneByReviewer");
  edith.write(project + folder + "-bk.zip", "the pages");
  edith.write(project + folder + "-ic.jpg", "the icon");
  EXPECT_EQ(edith.resultOf(approve, {id, ""}), "ReviewModeApproveBookByEditor");

  anna.signIn("anna");
  Json store = anna.run([](const Json&) -> Json {
    static Json found;
    backend::query({"BooksPublished", {{"username", "anna"}}},
                   [](const backend::Reply& reply) { found = reply.result; });
    while (pendingWork() > 0)
      if (waitForPosted(10s)) runPosted();
    return found;
  });
  ASSERT_EQ(store.size(), 1);
  EXPECT_EQ(store[0]["fullname"], "Anna Silva");
  EXPECT_GT(store[0]["index"], 1);  // the older books of the store have the lower numbers
  EXPECT_EQ(store[0]["bookVersion"], 1);
  EXPECT_EQ(store[0]["bookType"], "Toddler");  // so that it has animations and sound
  auto shown = [](const Json& url) -> Json { return httpBlocking({.url = url}).body; };
  EXPECT_EQ(anna.run(shown, store[0]["bookUrl"]), "the pages");
  EXPECT_EQ(anna.run(shown, store[0]["bookIcon"]), "the icon");

  // Uploads a book that has pages, but no book file "Plain.xml".
  edith.messagesOf([](auto&) {
    if (!writeFile(temporary / "x", "<arr/>")) return;
    addToZip(temporary / "x.zip", temporary / "x", "arr.xml", [](bool) {
      backend::upload("Plain.zip", temporary / "x.zip", [](auto& reply) {
        EXPECT_TRUE(writeFile(documents / "plain", reply.result.template get<std::string>()));
      });
    });
  });
  const std::string plain = edith.read("documents/plain");
  cloud.adminCommand({"set", "BooksCreated", "new", "status=Published", "username=anna", "bookXml=" + plain});
  anna.messagesOf([](auto&) { downloadFileNext("anna"); });
  EXPECT_EQ(anna.read("documents/Project/anna/Plain/arr.xml"), "<arr/>");
  EXPECT_NE(anna.read("documents/Project/anna/The_Red_Balloon/The_Red_Balloon.xml").find("Anna Silva"),
            std::string::npos);
  EXPECT_TRUE(anna.has("documents/Project/anna/The_Red_Balloon/p1.jpg"));

  // The author submits version 2 of "The Red Balloon". Even after the editor has approved it, the store keeps
  // version 1.
  const std::string object = id;
  cloud.adminCommand({"set", "BooksCreated", object, "status=Uploaded", "bookVersion:=2"});
  EXPECT_EQ(edith.resultOf(sync), synced);
  EXPECT_EQ(edith.resultOf(approve, {id, ""}), "ReviewModeApproveBookByEditor");
  EXPECT_NE(cloud.adminCommand({"show", "BooksCreated", object}).find("Hence ignoring this update"),
            std::string::npos);
  EXPECT_EQ(edith.resultOf(approve, {id, ""}).substr(0, 42),
            "Failed  to approve book with objectId = " + object.substr(0, 2));
  cloud.adminCommand(
      {"set", "BooksCreated", object, "status=Reviewing", "reviewstatus=EdDld", "bookVersion:=1"});
  EXPECT_EQ(edith.resultOf(approve, {id, ""}),
            "This book already exists with same version number from same author - so ignoring it.");

  // An author's name may have special characters.
  cloud.adminCommand(
      {"set", "_User", "new", "username=kim #1", "email=kim@example.org", "password=moonlight"});
  cloud.adminCommand({"set", "BooksCreated", object, "username=kim #1", "status=Reviewing",
                      "reviewstatus=EdDld", "bpobjectId:=null"});
  Person bo(cloud);
  bo.signIn("bo");
  bo.write(project + "arr.xml", "<arr/>");
  for (auto ending : {"-bk.zip", "-ic.jpg"}) bo.write(project + folder + ending, "the pages");
  EXPECT_EQ(bo.resultOf(approve, {id, ""}), "ReviewModeApproveBookByEditor");
  const Json published = Json::parse(cloud.adminCommand({"list", "BooksPublished", "username=kim #1"}));
  EXPECT_EQ(anna.run(shown, published["bookUrl"]), "the pages");
}

}  // namespace app
