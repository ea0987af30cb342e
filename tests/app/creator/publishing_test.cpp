// Publishing and printing, including functions that no button calls at present.
#include "app/creator/books.h"
#include "app/creator/parsehandler.h"
#include "app/creator/project_page/parts.h"
#include "app/parentalGate.h"
#include "app/parse/parsehandler.h"
#include "tests/app/client/person.h"

namespace app::creator {
namespace {

class Author : public Person {
 public:
  explicit Author(const Cloud& cloud) : Person(cloud) {
    signIn("anna");
    touch("assets/create.png");
    settle(1s);
    make("Fox", "Fox");
    App::run([] { EXPECT_TRUE(writeFile(projectFolder() / "p1_f1.wav", "a voice")); });
  }

  void make(const std::string& folder, const std::string& title) {
    App::run(
        [](std::string folder, std::string title) {
          projectName = folder;
          book = {.ActualProjectName = title,
                  .penName = "Anna",
                  .bookDescription = "none",
                  .bookLanguage = "none",
                  .bookCategory = "none",
                  .bookType = "Greeting"};
          frame = {{{{10, 10, 1004, 1004}}}};
          arr = {{{}}};
          EXPECT_TRUE(writeAllFiles());
        },
        folder, title);
  }
  void open(const std::string& folder) {
    App::run(
        [](std::string folder) {
          projectName = folder;
          EXPECT_TRUE(reloadCurrentBook());
        },
        folder);
  }

  // Submits the open book, and returns everything that the screen then shows.
  std::string send() {
    App::run([] {
      const Path archive = documents / (projectName + ".zip");
      EXPECT_TRUE(writeFile(archive, "an archive"));
      parseHandlerCreator->createOrUpdateBookUploadFile(archive);
    });
    settle();
    std::string words;
    for (auto& part : findAll())
      if (part.onScreen) words += part.content + " ";
    App::run(removeMessage);
    return words;
  }

  bool countsAsSent(const std::string& folder) {
    return read("documents/Project/anna/" + folder + "/" + folder + ".xml").find("published=\"true\"") !=
           std::string::npos;
  }
};

bool has(const std::string& words, const char* part) { return words.find(part) != words.npos; }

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
  anna.touch(740, 505);  // a double tap must not skip the summary
  EXPECT_FALSE(anna.shows("Please solve this."));
  const double end = anna.find("creator/publish_page_fill.png").bounds.bottom;
  EXPECT_GT(anna.find("toast").bounds.top, end) << "A message hides what is to be read.";
  anna.touch("creator/submit_button.png");
  EXPECT_TRUE(anna.shows("Please solve this."));
}

TEST(Publishing, SubmitsABookAndItsNextVersion) {
  Cloud cloud;
  Author anna(cloud);
  for (auto version : {"\"bookVersion\":1,", "\"bookVersion\":2,"}) {
    anna.run([] { packBook("publish"); });
    anna.settle();
    EXPECT_TRUE(anna.has("documents/Fox.zip"));
    anna.run([] { parseHandlerCreator->createOrUpdateBookUploadFile(documents / "Fox.zip"); });
    anna.settle();
    const std::string books = cloud.adminCommand({"list", "BooksCreated", "title=Fox"});
    EXPECT_NE(books.find(version), std::string::npos) << books;
    EXPECT_FALSE(anna.has("documents/Fox.zip"));
  }
  EXPECT_EQ(anna.run([] { return parseHandlerCreator->getBookStats("Fox").value().status; }), "Uploaded");
}

TEST(Publishing, ShowsTheStatusAfterALostReply) {
  for (bool failsAgain : {false, true}) {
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
    cloud.fail({{.service = "web", .path = "/update", .how = "refused"}});
    if (failsAgain) submit();
    cloud.heal();
    const Json sent = Json::parse(cloud.adminCommand({"list", "BooksCreated", "title=Fox"}));
    cloud.adminCommand({"set", "BooksCreated", sent["objectId"], "status=Reviewing"});
    submit();
    cloud.adminCommand({"set", "BooksCreated", sent["objectId"], "status=Published"});
    anna.run([] { parseHandlerCreator->queryBooksStatsSinceLast(); });
    anna.settle();
    EXPECT_NE(anna.read("documents/Project/anna/Fox/Fox.xml").find("published=\"true\""), std::string::npos);
    EXPECT_EQ(anna.run([] { return parseHandlerCreator->getBookStats("Fox").value_or(BookStats()).status; }),
              "Published");
  }
}

// Several computers may share a home folder. On another one, somebody publishes a book with the same name.
TEST(Publishing, SendsNobodyElsesBook) {
  Cloud cloud;
  Author anna(cloud);
  anna.write("documents/Fox.zip", "Anna's book");
  anna.run([] { parseHandlerCreator->createOrUpdateBookUploadFile(documents / "Fox.zip"); });
  anna.write("documents/Fox.zip", "Ben's book");
  anna.settle();
  const Json sent = Json::parse(cloud.adminCommand({"list", "BooksCreated", "title=Fox"}));
  anna.run([](std::string url) { EXPECT_TRUE(httpBlocking({.url = url, .into = caches / "sent"}).ok()); },
           textAt(sent, "bookXml"));
  EXPECT_EQ(anna.read("caches/sent"), "Anna's book");
  EXPECT_EQ(anna.read("documents/Fox.zip"), "Ben's book");
}

// The reply to a submission was lost, and then the author renames the book. When she submits it again, this
// has to update the existing record, not create a second one.
TEST(Publishing, FindsARenamedBookAfterALostReply) {
  Cloud cloud;
  Author anna(cloud);
  cloud.fail({{.service = "web", .path = "/create", .how = "cut", .count = 1}});
  anna.send();
  cloud.heal();
  anna.make("Fox", "Red Fox");
  anna.run([] { parseHandlerCreator->queryBooksStatsSinceLast(); });  // finds the submission
  anna.settle();
  EXPECT_TRUE(has(anna.send(), "Congrats!"));
  EXPECT_EQ(cloud.adminCommand({"list", "BooksCreated", "title=Fox"}), "");
  EXPECT_EQ(Json::parse(cloud.adminCommand({"list", "BooksCreated", "title=Red Fox"}))["bookVersion"], 2);
}

TEST(Publishing, FindsABookAfterDiskErrors) {
  Cloud cloud;
  Author anna(cloud);
  cloud.fail({{.service = "web", .path = "/create", .how = "cut", .count = 1}});
  anna.send();
  const Json sent = Json::parse(cloud.adminCommand({"list", "BooksCreated", "title=Fox"}));
  for (int n = 1; n <= 20; ++n) {
    anna.failDiskOperation(n);
    anna.run([](Json sent) { parseHandlerCreator->onPublishWriteBookStats("anna", "Fox", sent); }, sent);
    anna.clearDiskFault();
    EXPECT_EQ(
        anna.run([](Json sent) { return parseHandlerCreator->folderOf("anna", sent).value_or(""); }, sent),
        "Fox")
        << n;
  }
}

// The author submits the next version of a book while the app is still asking for the status of the previous
// one.
TEST(Publishing, ShowsTheStatusOfTheNewestVersion) {
  Cloud cloud;
  Author anna(cloud);
  const auto stats = [&] {
    return anna.run([] {
      const auto stats = parseHandlerCreator->getBookStats("Fox").value();
      return stats.status + " " + stats.message;
    });
  };
  anna.send();
  const std::string id = Json::parse(cloud.adminCommand({"list", "BooksCreated", "title=Fox"}))["objectId"];
  cloud.adminCommand({"set", "BooksCreated", id, "status=Rejected", "comments=Too short."});
  cloud.fail({{.service = "web", .path = "/query", .how = "wait", .count = 1}});
  anna.run([] { parseHandlerCreator->queryBooksStatsSinceLast(); });
  EXPECT_TRUE(waitUntil([&] { return cloud.hasHeldRequest(); }));
  anna.run([] {
    EXPECT_TRUE(writeFile(documents / "Fox.zip", "an archive"));
    parseHandlerCreator->createOrUpdateBookUploadFile(documents / "Fox.zip");
    while (parseHandlerCreator->isSubmitting())
      if (waitForPosted(10s)) runPosted();
  });
  cloud.heal();
  anna.settle();
  EXPECT_EQ(stats(), "Uploaded ");

  // Now the book is being reviewed, so a new version is refused. The message refers to the status in the
  // app's list of books, so the app has to update this status, too.
  cloud.adminCommand({"set", "BooksCreated", id, "status=Reviewing", "comments=Thank you."});
  EXPECT_TRUE(has(anna.send(), "wait till the status of this book changes from Reviewing"));
  EXPECT_EQ(stats(), "Reviewing Thank you.");
}

// A slow upload from one tablet ends after a later one from another tablet.
TEST(Publishing, RefusesASlowUploadAfterANewerOne) {
  Cloud cloud;
  Author anna(cloud), other(cloud);
  anna.send();
  cloud.fail({{.service = "web", .path = "/query", .how = "wait", .count = 1}});
  anna.run([] {
    EXPECT_TRUE(writeFile(documents / "Fox.zip", "an archive"));
    parseHandlerCreator->createOrUpdateBookUploadFile(documents / "Fox.zip");
  });
  EXPECT_TRUE(waitUntil([&] { return cloud.hasHeldRequest(); }));
  EXPECT_TRUE(has(other.send(), "Congrats!"));
  const std::string later = cloud.adminCommand({"list", "BooksCreated", "title=Fox"});
  cloud.heal();
  anna.settle(300ms);
  EXPECT_EQ(anna.toasts(), Texts{"This book has been sent from another device, too. Please try again."});
  EXPECT_EQ(cloud.adminCommand({"list", "BooksCreated", "title=Fox"}), later);
  EXPECT_TRUE(has(anna.send(), "Congrats!"));
}

TEST(Publishing, DistinguishesBooksWithTheSameTitle) {
  Cloud cloud;
  Author anna(cloud);
  const auto sent = [&] { return Json::parse(cloud.adminCommand({"list", "BooksCreated", "title=狐"})); };
  // The app makes a folder's name from the plain Latin letters and digits in the title. If there are none, as
  // here, the name contains the current time.
  anna.make("Book111", "狐");
  anna.make("Book222", "狐");
  EXPECT_TRUE(has(anna.send(), "Congrats!"));
  const Json first = sent();
  anna.open("Book111");
  for (auto status : {"Uploaded", "Reviewing", "Published"}) {
    cloud.adminCommand({"set", "BooksCreated", first["objectId"], "status="s + status});
    EXPECT_TRUE(has(anna.send(), "Please enter some other title")) << status;
  }
  EXPECT_FALSE(anna.countsAsSent("Book111"));
  EXPECT_EQ(sent()["bookXml"], first["bookXml"]);

  // On another tablet, a book with the same title counts as the next version of the submitted book. It can't
  // be sent while the submitted version is being reviewed.
  Author again(cloud);
  again.make("Book333", "狐");
  cloud.adminCommand({"set", "BooksCreated", first["objectId"], "status=Reviewing"});
  EXPECT_TRUE(has(again.send(), "please wait till it is reviewed"));
  EXPECT_FALSE(again.countsAsSent("Book333"));
  // It can't be sent either while the submitted version is in the store, because the store never replaces a
  // published book by a later version.
  addRecords(cloud, "SELECT 'BooksPublished', json_object('objectId', 'there', 'username', 'anna')");
  cloud.adminCommand({"set", "BooksCreated", first["objectId"], "status=Published", "bpobjectId=there"});
  EXPECT_TRUE(has(again.send(), "Please enter some other title"));
  EXPECT_FALSE(again.countsAsSent("Book333"));
  cloud.adminCommand({"set", "BooksPublished", "there", "status=UnPublished"});
  EXPECT_TRUE(has(again.send(), "Congrats!"));
  EXPECT_EQ(sent()["bookVersion"], 2);
  anna.open("Book222");
  EXPECT_TRUE(has(anna.send(), "Congrats!"));
  EXPECT_EQ(sent()["bookVersion"], 3);
}

TEST(Publishing, MarksTheSubmittedBookNotTheOpenOne) {
  Cloud cloud;
  Author anna(cloud);
  anna.make("Owl", "Owl");
  anna.open("Fox");
  anna.run([] {
    EXPECT_TRUE(writeFile(documents / "Fox.zip", "an archive"));
    parseHandlerCreator->createOrUpdateBookUploadFile(documents / "Fox.zip");
  });
  anna.open("Owl");
  anna.settle();
  EXPECT_TRUE(anna.countsAsSent("Fox"));
  EXPECT_FALSE(anna.countsAsSent("Owl"));
  EXPECT_FALSE(anna.run([] { return book.isBookPublished; }));
}

TEST(Publishing, SavesTheStatusForTheAuthorNotTheSignedInUser) {
  Cloud cloud;
  Author anna(cloud);
  anna.run([] {
    EXPECT_TRUE(writeFile(documents / "Fox.zip", "an archive"));
    parseHandlerCreator->createOrUpdateBookUploadFile(documents / "Fox.zip");
    usersessiondata["username"] = "ben";
  });
  anna.settle();
  EXPECT_FALSE(anna.find("creator/hooray.png"));
  anna.run([] {
    EXPECT_FALSE(parseHandlerCreator->getBookStats("Fox"));
    usersessiondata["username"] = "anna";
    EXPECT_EQ(parseHandlerCreator->getBookStats("Fox").value_or(BookStats()).status, "Uploaded");
  });
}

TEST(Publishing, RefusesATitleThatEqualsAnotherInItsFile) {
  Cloud cloud;
  Author anna(cloud);
  anna.make("FoxOwl", "Fox , Owl");
  anna.open("Fox");
  anna.run(showPublishingRules);
  anna.touch("creator/next_button.png");
  anna.fill("Enter Title", "Fox & Owl");
  anna.fill("Enter Description", "A fox is lost.");
  anna.fill("Enter Language", "en");
  anna.touch("-- Select --");
  anna.touch("FairyTales");
  anna.touch("creator/next_button.png");
  EXPECT_FALSE(anna.find("creator/publish_page_fill.png"));
  anna.fill("Enter Title", "Fox and Owl");
  anna.touch("creator/next_button.png");
  EXPECT_TRUE(anna.shows("creator/publish_page_fill.png"));
  EXPECT_TRUE(anna.shows("Anna")) << "as she has signed this book";
}

TEST(Publishing, GivesABookItsFormerTitleAfterAnotherCouldNotBeSaved) {
  Cloud cloud;
  Author anna(cloud);
  anna.run(showPublishingRules);
  anna.touch("creator/next_button.png");
  anna.fill("Enter Description", "A fox is lost.");
  anna.fill("Enter Language", "en");
  anna.touch("-- Select --");
  anna.touch("FairyTales");
  anna.fillDiskAtOperation(1);
  for (auto title : {"Owl", "Fox"}) {
    anna.fill("Enter Title", title);
    anna.touch("creator/next_button.png");
    anna.clearDiskFault();
  }
  EXPECT_TRUE(anna.shows("creator/publish_page_fill.png"));
}

TEST(Publishing, KeepsALongTitleOfAnOlderBook) {
  Cloud cloud;
  Author anna(cloud);
  const std::string title = "The fox who wanted to read all the books of the world in one night";
  anna.make("Fox", title);
  anna.run(showPublishingRules);
  anna.touch("creator/next_button.png");
  EXPECT_EQ(anna.find("Enter Title").text, title);
}

TEST(CreatorAccount, ShowsAMessageAndSendsAReply) {
  Cloud cloud;
  Author anna(cloud);
  anna.run([] {
    parseHandlerPBF->writeUserComments("We like your fox./nGo on!", "new");
    createUserSignupBtnCreatorCreator();
  });
  EXPECT_TRUE(anna.shows("creator/notify.png"));
  anna.touch("creator/assets/registration/user_icon.png");
  EXPECT_TRUE(anna.shows("We like your fox."));
  EXPECT_TRUE(anna.shows("Go on!"));
  EXPECT_FALSE(anna.find("creator/notify.png"));

  anna.touch("creator/feedback.png");
  anna.touch("creator/submit_button.png");
  anna.advance(300ms);
  EXPECT_EQ(anna.toasts(), Texts{"Please enter your valuable feedback."});
  anna.type("More owls!");
  anna.run([] { creatorGate.initialize("feedback"); });
  anna.touch("creator/cancel_button.png");
  anna.type(" Please");
  anna.run([] { globalUploadFeedback(std::nullopt); });  // as after a correct answer to the parental gate
  anna.settle();
  EXPECT_FALSE(anna.find("creator/assets/registration/user_stat_page.png"));
  EXPECT_TRUE(has(cloud.adminCommand({"list", "_User", "username=anna"}), "More owls! Please"));
}

TEST(Sharing, PacksPicturesButNoVoices) {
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
