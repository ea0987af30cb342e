// Two computers share a child's home, and her book is open on both. What she has made last stays.
#include "app/creator/files.h"
#include "app/creator/project_page/parts.h"
#include "app/editor/editor.h"
#include "app/editor/pages.h"
#include "tests/app/child.h"
#include "tests/app/editor/project.h"

using namespace engine;
using app::creator::arr, app::creator::frame;

namespace {

struct Computer : App {
  Computer() {  // the first, with a saved book of two pages and a voice
    app::signIn(*this);
    run([] {
      sample::open(app::editor::comic, 2);
      arr[0][0].push_back(sample::textOf("Once", 100, 100, frame[0][0][0]));
      arr[1][0].push_back(sample::textOf("upon", 100, 100, frame[0][0][0]));
      EXPECT_TRUE(app::creator::writeAllFiles());
      EXPECT_TRUE(writeFile(app::creator::projectFolder() / "p2_f1.wav", "a voice"));
    });
    open();
  }
  explicit Computer(const Computer& other) : App({.folder = other.folder()}) { open(); }

  void open() {
    run([] {
      app::toplevelPath = "Project/anna/";
      app::projectName = "Sample";
      app::isSubmit = "true";
      app::creator::book = app::creator::readBookInfo("Project/anna/", "Sample");
      app::creator::openCurrentProject();
    });
    pass(1s);
  }
  void write(const std::string& words) {
    run([](std::string words) { arr.back()[0].push_back(sample::textOf(words, 100, 100, frame[0][0][0])); },
        words);
  }
  void keep() { settle(31s); }
  void save() { touch("creator/save_button.png"); }
  void home() {
    touch("creator/home_button.png");
    settle(3s);
  }
  bool isTold() {
    return shows(
        "This book has changed, perhaps at another computer. Please leave it here, and open it again.");
  }
  std::string openedAgain() {  // the words on each page, and the voices
    open();
    return run([] {
      std::string all = sample::words();
      for (auto& file : listFolder(app::creator::projectFolder()))
        if (file.ends_with(".wav")) all += file + " ";
      return all;
    });
  }
};

}  // namespace

TEST(SharedHome, KeepsWhatIsSavedAtTheOther) {
  for (const std::string made : {"a ", ""}) {  // here, before she went on there
    Computer first;
    if (!made.empty()) first.write("a");
    first.keep();
    Computer second(first);
    second.write("time");
    second.save();
    first.keep();
    EXPECT_TRUE(first.isTold());
    first.save();
    first.end();
    EXPECT_EQ(second.openedAgain(), "Once | upon " + made + "time | p2_f1.wav ");
  }
}

TEST(SharedHome, KeepsWhatIsNotSavedYetAtTheOther) {
  for (bool isLeft : {true, false}) {
    Computer first;
    Computer second(first);
    second.run([] {
      app::editor::insertPage();
      EXPECT_TRUE(writeFile(app::creator::projectFolder() / "cat.png", "a picture"));
      arr.back()[0].push_back(sample::pictureOf("Project/anna/Sample/cat.png", 100, 100, frame[0][0][0]));
    });
    second.write("time");
    second.keep();
    first.keep();
    EXPECT_TRUE(first.isTold());
    isLeft ? first.home() : first.end();
    second.keep();
    EXPECT_FALSE(second.isTold());
    second.kill();
    second.start();
    EXPECT_EQ(second.openedAgain(), "Once | | upon  time | p3_f1.wav ");
    EXPECT_TRUE(second.has("documents/Project/anna/Sample/cat.png"));
  }
}

TEST(SharedHome, GoesOnToAndFro) {
  Computer first;
  Computer second(first);
  std::string all = "Once | upon ";
  for (int turn = 0; turn < 6; ++turn) {
    Computer& here = turn % 2 ? second : first;
    here.keep();
    EXPECT_EQ(here.isTold(), turn > 0) << turn;
    here.home();
    EXPECT_EQ(here.openedAgain(), all + "| p2_f1.wav ");
    here.write(std::to_string(turn));
    all += std::to_string(turn) + " ";
    here.keep();
    if (turn == 3) here.kill(), here.start(), here.open();
  }
}

// Whatever lies there of older pages, that are kept and not saved.
TEST(SharedHome, LetsTheLastSaveWin) {
  struct Case {
    const char* what;
    std::function<void(Computer& first, Computer& second)> happens;
  };
  const Case cases[]{
      {"typed at both",
       [](auto& first, auto& second) {
         second.write("a long story");
         second.keep();
         first.write("oh");
         first.save();
         second.save();
       }},
      {"taken back here",
       [](auto& first, auto& second) {
         second.write("a long story");
         second.save();
         first.write("oh");
         first.keep();
         first.run([] { arr.back()[0].pop_back(); });
       }},
      {"kept there when the battery ended",
       [](auto& first, auto& second) {
         first.write("a long story");
         first.save();
         second.write("oh");
         second.keep();
         second.kill();
       }},
  };
  for (auto& [what, happens] : cases) {
    Computer first;
    Computer second(first);
    happens(first, second);
    first.home();
    EXPECT_EQ(first.openedAgain(), "Once | upon a long story | p2_f1.wav ") << what;
  }
}

TEST(SharedHome, SaysNothingWhereNothingIsNewer) {
  Computer first;
  first.write("a");
  first.save();
  Computer second(first);
  first.keep();
  second.keep();
  EXPECT_FALSE(first.isTold() || second.isTold());
}
