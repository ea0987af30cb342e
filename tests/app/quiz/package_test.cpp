// A quiz is downloaded as a package that contains the quiz file and its pictures. When the child leaves the
// quiz, the app deletes the package. It keeps only a copy of the quiz file, for use without a network.
#include <fstream>

#include "app/globals.h"
#include "tests/app/stub_screens.h"
#include "tests/support/app.h"
#include "tests/support/cloud.h"

using namespace engine;

namespace {

struct Pupil : App {
  explicit Pupil(const Cloud& cloud) : App({.cloud = &cloud}) {
    run([] { stubScreens({"topic_contents_layout"}); });
  }
  // Opens a quiz as a course does.
  void open(const std::string& name) {
    run(
        [](std::string name) {
          app::classCode = "first";
          app::folderName = name + "_Quiz/quiz.xml";
          app::quizPath = "quizzes/" + name + ".zip";
          goTo("Quiz.quiz_main");
        },
        name);
    settle(1200ms);
  }
  void leave() {
    run([] { goTo("topic_contents_layout"); });
  }
  bool canStart() { return shows("Total Questions: 10"); }
};

}  // namespace

TEST(QuizPackage, IsDeletedWhenTheQuizIsLeft) {
  Cloud cloud;
  Pupil anna(cloud);
  anna.write("documents/_first/Animals_Quiz/mine.xml", "mine");
  anna.open("Animals");
  EXPECT_TRUE(anna.canStart());
  EXPECT_TRUE(anna.has("temporary/" + computerName() + "/quiz"));
  anna.leave();
  EXPECT_FALSE(anna.has("temporary/" + computerName() + "/quiz"));
  EXPECT_FALSE(anna.has("temporary/" + computerName() + "/quiz.zip"));
  EXPECT_EQ(anna.read("documents/_first/Animals_Quiz/mine.xml"), "mine");

  cloud.stop();
  anna.open("Animals");  // offline, the quiz opens without its pictures
  EXPECT_TRUE(anna.canStart());

  anna.leave();
  anna.run([] {  // another class has a quiz of the same name
    app::quizPath = "quizzes/Theirs.zip";
    goTo("Quiz.quiz_main");
  });
  anna.settle(1200ms);
  EXPECT_FALSE(anna.canStart());
}

TEST(QuizPackage, IsDownloadedAgainAfterAChange) {
  Cloud cloud;
  const std::string quizzes = cloud.folder() + "/web/VYP/quizzes/";
  std::filesystem::create_directories(quizzes);
  Pupil anna(cloud);
  // The app names its copy of a quiz file after the quiz's path. The encoded path of this quiz is too long
  // for a file name.
  const std::string name = "हमारे_जंगल_के_जानवर";
  for (auto questions : {"<q/>", "<q/><q/>"}) {
    anna.write("documents/verbs.xml", "<quiz>"s + questions + "</quiz>");
    anna.run(
        [](std::string name) {
          removeFile(documents / "verbs.zip");
          addToZip(documents / "verbs.zip", documents / "verbs.xml", name + "_Quiz/quiz.xml", [](bool) {});
        },
        name);
    anna.settle();
    std::ofstream(quizzes + name + ".zip") << anna.read("documents/verbs.zip");
    anna.open(name);
    EXPECT_TRUE(anna.shows("Total Questions: "s + (questions == "<q/>"s ? "1" : "2")));
    anna.leave();
  }

  anna.run([] { goTo("Quiz.quiz_main"); });
  anna.advance(4900ms);
  EXPECT_TRUE(anna.shows("Loading...."));
  anna.advance(1300ms);
  EXPECT_TRUE(anna.shows("Total Questions: 2")) << "a complete older version is used if the network is slow";
  anna.leave();

  cloud.fail({{.service = "web", .path = "Who_Says_Moo.zip", .how = "wait"}});
  anna.run([] {
    app::requestId = http({.url = setting("webAddress") + "/VYP/books/Who_Says_Moo.zip"}, [](auto&) {});
    goTo("Quiz.quiz_main");
  });
  anna.advance(1200ms);
  EXPECT_TRUE(anna.shows("Total Questions: 2")) << "a complete quiz doesn't wait for the download of a book";
}

TEST(QuizPackage, CanBeUsedOfflineAfterAPowerFailure) {
  Cloud cloud;
  Pupil anna(cloud);
  anna.open("Animals");
  anna.kill();
  anna.start();
  cloud.stop();
  anna.open("Animals");
  EXPECT_TRUE(anna.canStart());
  EXPECT_TRUE(anna.has("temporary/" + computerName() + "/quiz")) << "it contains the pictures";
}

TEST(QuizPackage, ReplacesNoDocuments) {
  Cloud cloud;
  Pupil anna(cloud);
  anna.write("documents/Animals_Quiz/quiz.xml", "a book of hers");
  anna.open("Animals");
  EXPECT_TRUE(anna.canStart());
  EXPECT_EQ(anna.read("documents/Animals_Quiz/quiz.xml"), "a book of hers");

  anna.run([] {
    goTo("topic_contents_layout");
    app::folderName = "../documents/Animals_Quiz/quiz.xml";
    goTo("Quiz.quiz_main");
  });
  anna.advance(300ms);
  EXPECT_TRUE(anna.shows("Error: Quiz not found."));
}

TEST(QuizPackage, IsDeletedIfTheQuizWasLeftMeanwhile) {
  Cloud cloud;
  Pupil anna(cloud);
  anna.run([] {
    app::folderName = "Animals_Quiz/quiz.xml";
    app::quizPath = "quizzes/Animals.zip";
    goTo("Quiz.quiz_main");
    while (app::requestId.running()) waitForPosted(1s), runPosted();
    waitForPosted(1ms);             // so that the unpacking has begun
    goTo("topic_contents_layout");  // while the package is being unpacked
  });
  anna.settle();
  EXPECT_FALSE(anna.run([]() -> bool { return !listFolder(temporary / computerName() / "quiz").empty(); }));
}

TEST(QuizPackage, WaitsForTheDownloadOfABook) {
  Cloud cloud;
  Pupil anna(cloud);
  cloud.fail({{.service = "web", .path = "Who_Says_Moo.zip", .how = "wait"}});
  anna.run([] {
    app::requestId = http({.url = setting("webAddress") + "/VYP/books/Who_Says_Moo.zip"}, [](auto&) {});
    app::quizPath = "quizzes/Animals.zip";
    app::folderName = "Animals_Quiz/quiz.xml";
    goTo("Quiz.quiz_main");
  });
  anna.advance(3s);
  EXPECT_TRUE(anna.shows("Loading....") && anna.shows("Quiz/quiz_asset/train_bg.jpg"));
  cloud.heal();
  anna.settle(3s);
  EXPECT_TRUE(anna.canStart());
}

TEST(QuizPackage, ReturnsToTheCourseOnErrors) {
  Cloud cloud;
  std::filesystem::create_directories(cloud.folder() + "/web/VYP/quizzes");
  std::ofstream(cloud.folder() + "/web/VYP/quizzes/Broken.zip") << "half a";
  struct {
    std::string name, how, says;
  } rows[] = {{"Missing", "", "Error: Quiz not found."},
              {"Animals", "cut", "The quiz could not be downloaded. Please check your Internet connection."},
              {"Broken", "", "Error: Quiz not found."}};
  for (auto& row : rows) {
    Pupil anna(cloud);
    if (!row.how.empty()) cloud.fail({{.service = "web", .path = row.name, .how = row.how}});
    anna.open(row.name);
    EXPECT_EQ(anna.toasts(), Texts{row.says});
    EXPECT_EQ(anna.screen(), "topic_contents_layout") << row.name;
  }
}

TEST(QuizPackage, TellsOfAFullDisk) {
  Cloud cloud;
  for (bool wasOpened : {false, true})
    for (int operation : {1, 150}) {  // during the download, and while the package is being unpacked
      Pupil anna(cloud);
      if (wasOpened) {
        anna.open("Animals");
        anna.leave();
      }
      anna.settle();
      anna.fillDiskAtOperation(operation);
      anna.open("Animals");
      EXPECT_EQ(anna.toasts(), Texts{"The quiz could not be saved. Please free some space on this device and "
                                     "try again."});
      EXPECT_EQ(anna.canStart(), wasOpened) << "it opens without its pictures";
    }
}
