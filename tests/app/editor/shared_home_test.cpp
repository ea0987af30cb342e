// Two computers with a shared home folder have the same book open. The child's last changes are kept.
#include "app/creator/dialogs.h"
#include "app/creator/files.h"
#include "app/creator/project_page/parts.h"
#include "app/editor/editor.h"
#include "app/editor/pages.h"
#include "app/editor/textBox.h"
#include "tests/app/editor/project.h"
#include "tests/app/sign_in.h"

using namespace engine;
using app::creator::arr, app::creator::frame;

namespace {

struct Computer : App {
  Computer() {  // the first computer, with a saved book of two pages and a recording
    app::signIn(*this);
    run([] {
      sample::openEmptyProject(app::editor::comic, 2);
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
    advance(1s);
  }
  void write(const std::string& words) {
    run([](std::string words) { arr.back()[0].push_back(sample::textOf(words, 100, 100, frame[0][0][0])); },
        words);
  }
  void autosave() { settle(31s); }
  void save() { touch("creator/save_button.png"); }
  void leave() {
    touch("creator/home_button.png");
    settle(3s);
  }
  // Whether the app has closed the book because it was changed on the other computer.
  bool hasClosedBook() {
    const bool isTold = shows("This book was changed, perhaps on another computer. Please open it again.");
    EXPECT_EQ(isTold, screen() == "creator.project_page");
    return isTold;
  }
  std::string reopen() {  // returns the words on each page, and the recordings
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

TEST(SharedHome, KeepsChangesSavedOnTheOtherComputer) {
  // The words that the child writes on the first computer before she opens the book on the second one.
  for (const std::string addedWords : {"a ", ""}) {
    Computer first;
    if (!addedWords.empty()) first.write("a");
    first.autosave();
    Computer second(first);
    second.write("time");
    second.save();
    first.autosave();
    EXPECT_TRUE(first.hasClosedBook());
    EXPECT_EQ(first.reopen(), "Once | upon " + addedWords + "time | p2_f1.wav ");
  }
}

TEST(SharedHome, KeepsChangesAutosavedOnTheOtherComputer) {
  Computer first;
  Computer second(first);
  second.run([] { app::editor::insertPage(); });
  second.write("time");
  second.autosave();
  second.run([] {
    EXPECT_TRUE(writeFile(app::creator::projectFolder() / "cat.png", "a picture"));
    arr.back()[0].push_back(sample::pictureOf("Project/anna/Sample/cat.png", 100, 100, frame[0][0][0]));
  });
  first.autosave();
  EXPECT_TRUE(first.hasClosedBook());
  second.autosave();
  EXPECT_FALSE(second.hasClosedBook());
  second.kill();
  second.start();
  EXPECT_EQ(second.reopen(), "Once | | upon time  | p3_f1.wav ");
  EXPECT_TRUE(second.has("documents/Project/anna/Sample/cat.png"));
}

TEST(SharedHome, KeepsSavedChangesIfLaterOnesWereDiscarded) {
  Computer first;
  Computer second(first);
  second.write("time");
  second.save();
  second.write("oh");
  second.autosave();
  second.touch("creator/home_button.png");
  second.touch("creator/no_final.png");
  first.autosave();
  EXPECT_TRUE(first.hasClosedBook());
  EXPECT_EQ(first.reopen(), "Once | upon time | p2_f1.wav ");
}

TEST(SharedHome, AllowsAlternatingBetweenTheComputers) {
  Computer first;
  Computer second(first);
  std::string all = "Once | upon ";
  for (int turn = 0; turn < 6; ++turn) {
    Computer& here = turn % 2 ? second : first;
    here.autosave();
    EXPECT_EQ(here.hasClosedBook(), turn > 0) << turn;
    EXPECT_EQ(here.reopen(), all + "| p2_f1.wav ");
    here.write(std::to_string(turn));
    all += std::to_string(turn) + " ";
    here.autosave();
    if (turn == 3) here.kill(), here.start(), here.open();
  }
}

// The child has only looked at the book on the other computer, and perhaps it is still open there.
TEST(SharedHome, KeepsTheBookOpenIfItWasOnlyOpenedElsewhere) {
  for (bool isLeft : {true, false}) {
    Computer first;
    first.write("a");
    first.autosave();
    first.write("long");  // the child doesn't see this word on the second computer
    Computer second(first);
    second.save();  // changes nothing
    if (isLeft) second.leave();
    for (int i = 0; i < 2; ++i) {
      first.autosave();
      EXPECT_FALSE(first.hasClosedBook());
      second.autosave();
    }
    first.write("story");
    first.save();
    first.leave();
    EXPECT_EQ(second.reopen(), "Once | upon a long story | p2_f1.wav ") << isLeft;
  }
}

// Publishing on the other computer can change the description without changing a page.
TEST(SharedHome, KeepsDetailsChangedOnTheOtherComputer) {
  Computer first;
  Computer second(first);
  second.run([] {
    app::creator::book.bookDescription = "About a fox";
    EXPECT_TRUE(app::creator::writeAllFiles());
  });
  first.autosave();
  EXPECT_TRUE(first.hasClosedBook());
  first.open();
  EXPECT_EQ(first.run([] { return app::creator::book.bookDescription; }), "About a fox");
}

// The child continues with a book while it is uploaded. When the upload ends, the app marks the book as
// published. This isn't a change on another computer.
TEST(SharedHome, KeepsTheBookOpenAfterItsOwnPublishing) {
  for (bool isChanged : {false, true}) {
    Computer first;
    if (isChanged) first.write("a");
    first.run([] { EXPECT_TRUE(app::creator::markPublished("Project/anna/Sample", true)); });
    for (int i = 0; i < 2; ++i) {
      first.autosave();
      EXPECT_FALSE(first.hasClosedBook()) << isChanged;
    }
  }
}

// Until the next autosave, the book is still open on the first computer. What the child changes there is
// based on old pages, so it isn't kept.
TEST(SharedHome, WritesNothingOverChangesFromTheOtherComputer) {
  struct Case {
    const char* what;
    std::function<void(Computer& first)> happens;
  };
  const Case cases[]{
      {"saved", [](auto& first) { first.write("oh"), first.save(); }},
      {"autosaved", [](auto& first) { first.write("oh"), first.autosave(); }},
      {"left",
       [](auto& first) {
         first.write("oh"), first.leave();
         EXPECT_TRUE(first.hasClosedBook());
       }},
      {"ended", [](auto& first) { first.write("oh"), first.end(); }},
      {"inserted", [](auto& first) { first.run([] { app::editor::insertPage(); }), first.leave(); }},
  };
  for (auto& [what, happens] : cases)
    for (bool isSaved : {true, false}) {
      Computer first;
      Computer second(first);
      second.run([] { app::editor::insertPage(); });
      second.write("time");
      isSaved ? second.save() : second.autosave();
      happens(first);
      second.kill();
      second.start();
      EXPECT_EQ(second.reopen(), "Once | | upon time | p3_f1.wav ") << what << isSaved;
    }
}

TEST(SharedHome, ClosesTheBookOnResumeAndInThePreview) {
  for (bool isPreview : {true, false}) {
    Computer first;
    Computer second(first);
    if (isPreview) {
      first.touch("creator/preview_button.png");
      first.advance(6s);
    }
    first.suspend();
    second.write("time");
    second.save();
    first.resume();
    first.advance(1s);
    EXPECT_TRUE(first.hasClosedBook()) << isPreview;
  }
}

// The child has left the book, and its title is still on the project page. She changes the book on the other
// computer.
TEST(SharedHome, ShowsAndPublishesTheNewestPages) {
  Computer first;
  first.leave();  // the project page closes the book when it opens for the first time
  first.open();
  first.leave();
  Computer second(first);
  second.write("a");
  second.save();
  first.touch("creator/export_to_gallary.png");
  first.advance(3s);
  first.suspend();
  first.resume();
  EXPECT_EQ(first.screen(), "creator.preview");
  first.run([] { goTo("creator.project_page"); });
  first.advance(1s);
  first.run([] { app::creator::showPublishingRules(); });
  first.touch("creator/next_button.png");
  second.write("time");
  second.save();
  first.touch("creator/next_button.png");
  first.advance(1s);
  EXPECT_TRUE(first.hasClosedBook());
  EXPECT_EQ(second.reopen(), "Once | upon a time | p2_f1.wav ");
}

// Recordings are stored by page number, and the other computer may have moved the pages.
TEST(SharedHome, RecordsNothingAfterChangesOnTheOtherComputer) {
  Computer first;
  Computer second(first);
  first.touch("creator/preview_button.png");
  first.advance(6s);
  first.touch("creator/next.png");
  first.advance(2s);
  second.write("time");
  second.save();
  first.run([] { useFakeMicrophone(true); });
  const ObjectSnapshot record = first.find("creator/assets/rec_btn.png");
  first.drag({{record.x, record.y}, {record.x + 1, record.y}}, 2s);
  EXPECT_FALSE(first.has("documents/Project/anna/Sample/p1_f1.wav"));
}

TEST(SharedHome, ClosesTheColourPickerWithTheBook) {
  Computer first;
  Computer second(first);
  first.run([] {
    app::editor::showFrameEditing();
    app::editor::select(0);
    app::editor::chooseTextColour();
  });
  first.advance(1s);
  second.write("time");
  second.save();
  EXPECT_TRUE(first.shows("creator/paint_pallete.png"));
  first.autosave();
  EXPECT_TRUE(first.hasClosedBook());
  EXPECT_FALSE(first.shows("creator/paint_pallete.png"));
  EXPECT_FALSE(first.run([] { return app::creator::isKeyBoardBlocked; }));
}

// All changes to the disk fail from the n-th on, even those that would undo the autosave. What is on the disk
// then isn't from another computer.
TEST(SharedHome, KeepsTheBookOpenAfterAFailedAutosave) {
  static std::atomic<int> left;
  bool hasFailed = true;
  for (int n = 1; hasFailed; ++n) {
    Computer first;
    first.write("a");
    first.run(
        [](int n) {
          left = n;
          setFaultInjector(
              [](std::string_view, std::string_view) { return --left > 0 ? Fault::none : Fault::fail; });
        },
        n);
    first.autosave();
    hasFailed = first.run([] {
      setFaultInjector(nullptr);
      return left <= 0;
    });
    first.write("story");
    first.autosave();
    EXPECT_FALSE(first.hasClosedBook()) << n;
  }
}
