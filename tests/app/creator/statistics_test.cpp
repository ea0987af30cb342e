// The services have data about the books that a child has submitted, such as their status and ratings. The
// app has to fetch this data and show it in the child's list of books.
#include "app/creator/files.h"
#include "app/creator/parsehandler.h"

#include "tests/app/client/person.h"

namespace app {

TEST(BookStatistics, AppearInTheListWithUnreadMessages) {
  Cloud cloud;
  Person anna(cloud);
  anna.signIn("anna");
  auto makeBookIn = [&](const std::string& folder) {
    anna.run(
        [](std::string folder) {
          creator::book = {.ActualProjectName = "The Red Balloon",
                           .penName = "Anna",
                           .bookType = "Greeting",
                           .isBookPublished = true};
          toplevelPath = "Project/anna/";
          projectName = folder;
          creator::frame = {{{{10, 10, 1004, 1004}}}};
          creator::arr = {{{}}};
          EXPECT_TRUE(creator::globalSaveProject());
        },
        folder);
  };
  // The child opens the creator, and again a day later without restarting the app. The app has to fetch new
  // data then.
  anna.touch("assets/create.png");
  anna.settle(1s);
  anna.touch("assets/back.png");
  anna.run([] { setUnixTime(unixTime() + 24 * 3600); });
  makeBookIn("Balloon");
  const std::string rating =
      R"({"EditorRating":[{"criteria":"Story","rating":3.7,"comments":"none"},)"
      R"({"criteria":"Drawing","rating":5},{"criteria":"Overall","rating":4,"comments":"Lovely!/nGo on!"}]})";
  cloud.adminCommand({"set", "BooksCreated", "The_Red_Balloon", "status=Rejected",
                      "comments=Please add a cover", "editorRating=" + rating});
  auto list = [&] {
    anna.touch("assets/create.png");
    anna.settle(1s);
    anna.touch("creator/open_button.png");
    anna.advance(1s);
  };
  list();
  EXPECT_TRUE(anna.shows("creator/notify.png"));
  anna.touch("creator/notify.png");
  EXPECT_TRUE(anna.shows("Please add a cover"));
  anna.touch("creator/close.png");
  EXPECT_FALSE(anna.find("creator/notify.png"));

  anna.touch("4");
  anna.advance(1s);
  EXPECT_TRUE(anna.shows("creator/stars/3.png"));
  anna.touch("Overall");
  EXPECT_TRUE(anna.shows("Lovely!\nGo on!"));

  const auto poll = [&] {
    anna.run([] { parseHandlerCreator->queryBooksStatsSinceLast(); });
    anna.settle();
  };
  // The child has read the message about "Balloon". If the message arrives again, it still counts as read.
  // The book in the folder "Air" has the same title, but must not get the message.
  makeBookIn("Air");
  poll();
  anna.run([] {
    EXPECT_FALSE(parseHandlerCreator->getBookStats("Air"));
    EXPECT_TRUE(parseHandlerCreator->getBookStats("Balloon").value().hasSeen);
  });

  // A book that was removed from the store isn't shown as published any more.
  addRecords(cloud,
             "SELECT 'BooksPublished', json_object('objectId', 'gone', 'username', 'anna', 'status', "
             "'UnPublished')");
  cloud.adminCommand({"set", "BooksCreated", "The_Red_Balloon", "status=Published", "bpobjectId=gone"});
  poll();
  anna.run([] {
    EXPECT_EQ(parseHandlerCreator->getBookStats("Balloon").value().status, "UnPublished");
    EXPECT_NE(parseHandlerCreator->getBookStats("Balloon").value().message.find("not in"), std::string::npos);
  });

  // A new version was submitted: the message about the old one is obsolete, but its statistics still count.
  anna.run([] {
    auto stats = [] { return parseHandlerCreator->getBookStats("Balloon").value(); };
    StorymintGlobalDb.run("UPDATE CreatedBooksStats SET downloads = 12");
    parseHandlerCreator->onPublishWriteBookStats(
        "anna", "Balloon", {{"objectId", stats().objectId}, {"status", "Uploaded"}, {"comments", ""}});
    EXPECT_EQ(stats().message, "");
    EXPECT_EQ(stats().downloads, 12);

    // The book was deleted, and another one was submitted from a folder of the same name.
    parseHandlerCreator->onPublishWriteBookStats("anna", "Balloon",
                                                 {{"objectId", "new"}, {"status", "Uploaded"}});
    EXPECT_EQ(stats().objectId, "new");
  });
}

}  // namespace app
