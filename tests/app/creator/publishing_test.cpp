// Publishing and orders, which no button leads to at present.
#include "app/creator/parsehandler.h"
#include "app/creator/project_page/parts.h"
#include "tests/app/client/person.h"

namespace app::creator {
namespace {

class Author : public Person {
 public:
  explicit Author(const Cloud& cloud) : Person(cloud) {
    signIn("anna");
    touch("assets/create.png");
    settle(1s);
    App::run([] {
      projectName = "Fox";
      book = {.ActualProjectName = "Fox",
              .penName = "Anna",
              .bookDescription = "none",
              .bookLanguage = "none",
              .bookCategory = "none",
              .bookType = "Greeting"};
      frame = {{{{10, 10, 1004, 1004}}}};
      arr = {{{}}};
      EXPECT_TRUE(writeAllFiles());
      EXPECT_TRUE(writeFile(projectFolder() / "p1_f1.wav", "a voice"));
    });
  }
};

}  // namespace

TEST(Publishing, AsksForAllThatTheStoreNeeds) {
  Cloud cloud;
  Author anna(cloud);
  anna.run([] { showPublishingRules(); });
  anna.touch("creator/next_button.png");
  anna.fill("Fox", std::string(70, 'x'));
  EXPECT_TRUE(anna.shows(std::string(60, 'x')));
  anna.fill("Enter Description", "A fox is lost.");
  anna.fill("Enter Language", "en");
  anna.touch("creator/next_button.png");
  EXPECT_FALSE(anna.find("creator/publish_page_fill.png"));
  anna.touch("-- Select --");
  anna.touch("FairyTales");
  anna.touch("creator/next_button.png");
  EXPECT_NE(anna.read("documents/Project/anna/Fox/Fox.xml").find("FairyTales"), std::string::npos);
  anna.touch(740, 505);  // children touch twice, and nobody has read yet what will be sent
  EXPECT_FALSE(anna.shows("Please solve this."));
  const double end = anna.find("creator/publish_page_fill.png").bounds.bottom;
  EXPECT_GT(anna.find("toast").bounds.top, end) << "A message hides what is to be read.";
  anna.touch("creator/submit_button.png");
  EXPECT_TRUE(anna.shows("Please solve this."));
}

TEST(Publishing, BringsABookAndItsNewVersionsToTheEditors) {
  Cloud cloud;
  Author anna(cloud);
  for (auto version : {"\"bookVersion\":1,", "\"bookVersion\":2,"}) {
    anna.run([] { packBook("publish"); });
    anna.settle();
    EXPECT_TRUE(anna.has("documents/Fox.zip"));
    anna.run([] { parseHandlerCreator->createOrUpdateBookUploadFile(documents / "Fox.zip"); });
    anna.settle();
    const std::string books = cloud.desk({"list", "BooksCreated", "title=Fox"});
    EXPECT_NE(books.find(version), std::string::npos) << books;
    EXPECT_FALSE(anna.has("documents/Fox.zip"));
  }
  EXPECT_EQ(anna.run([] { return parseHandlerCreator->getBookStats("Fox").value().status; }), "Uploaded");
}

TEST(Publishing, TellsWhatBecomesOfABookWhoseArrivalNobodyHeardOf) {
  Cloud cloud;
  Author anna(cloud);
  const auto submit = [&] {
    anna.write("documents/Fox.zip", "an archive");
    anna.run([] { parseHandlerCreator->createOrUpdateBookUploadFile(documents / "Fox.zip"); });
    anna.settle();
    EXPECT_FALSE(anna.has("documents/Fox.zip"));
  };
  cloud.fail({{.service = "web", .path = "/create", .how = "cut", .count = 1}});
  submit();
  EXPECT_FALSE(anna.run([] { return book.isBookPublished; }));
  const Json sent = Json::parse(cloud.desk({"list", "BooksCreated", "title=Fox"}));
  cloud.desk({"set", "BooksCreated", sent["objectId"], "status=Reviewing"});
  submit();
  cloud.desk({"set", "BooksCreated", sent["objectId"], "status=Published"});
  anna.run([] { parseHandlerCreator->queryBooksStatsSinceLast(); });
  anna.settle();
  EXPECT_NE(anna.read("documents/Project/anna/Fox/Fox.xml").find("published=\"true\""), std::string::npos);
  EXPECT_EQ(anna.run([] { return parseHandlerCreator->getBookStats("Fox").value().status; }), "Published");
}

TEST(Sharing, TakesPicturesAlongAndLeavesVoicesAtHome) {
  Cloud cloud;
  Author anna(cloud);
  anna.run([] {
    isOffline = true;
    EXPECT_TRUE(writeFile(projectFolder() / "me.PNG", "the child's own"));
    createSharePage();
  });
  anna.touch("assets/print.png");
  anna.touch("assets/yes.png");
  anna.settle();
  ASSERT_TRUE(anna.has("documents/Project_anna_Fox.hardcopy"));
  anna.run([] {
    unzip(documents / "Project_anna_Fox.hardcopy", temporary / "seen",
          [](bool isError) { EXPECT_FALSE(isError); });
  });
  anna.settle();
  EXPECT_EQ(anna.run([] { return listFolder(temporary / "seen"); }),
            (Texts{"Fox.xml", "arr.xml", "frame.xml", "me.PNG"}));
}

}  // namespace app::creator
