// Two computers with a shared home folder have the same book open. The child's last changes are kept.
#include "app/creator/files.h"
#include "app/creator/project_page/parts.h"
#include "app/editor/editor.h"
#include "app/editor/pages.h"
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
  bool isWarned() {
    return shows(
        "This book was changed, perhaps on another computer. Please close it here, and open it again.");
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
    EXPECT_TRUE(first.isWarned());
    first.save();
    first.end();
    EXPECT_EQ(second.reopen(), "Once | upon " + addedWords + "time | p2_f1.wav ");
  }
}

TEST(SharedHome, KeepsChangesAutosavedOnTheOtherComputer) {
  for (bool isLeft : {true, false}) {
    Computer first;
    Computer second(first);
    second.run([] {
      app::editor::insertPage();
      EXPECT_TRUE(writeFile(app::creator::projectFolder() / "cat.png", "a picture"));
      arr.back()[0].push_back(sample::pictureOf("Project/anna/Sample/cat.png", 100, 100, frame[0][0][0]));
    });
    second.write("time");
    second.autosave();
    first.autosave();
    EXPECT_TRUE(first.isWarned());
    isLeft ? first.leave() : first.end();
    second.autosave();
    EXPECT_FALSE(second.isWarned());
    second.kill();
    second.start();
    EXPECT_EQ(second.reopen(), "Once | | upon  time | p3_f1.wav ");
    EXPECT_TRUE(second.has("documents/Project/anna/Sample/cat.png"));
  }
}

TEST(SharedHome, AllowsAlternatingBetweenTheComputers) {
  Computer first;
  Computer second(first);
  std::string all = "Once | upon ";
  for (int turn = 0; turn < 6; ++turn) {
    Computer& here = turn % 2 ? second : first;
    here.autosave();
    EXPECT_EQ(here.isWarned(), turn > 0) << turn;
    here.leave();
    EXPECT_EQ(here.reopen(), all + "| p2_f1.wav ");
    here.write(std::to_string(turn));
    all += std::to_string(turn) + " ";
    here.autosave();
    if (turn == 3) here.kill(), here.start(), here.open();
  }
}

// The message asks the child to close the book and open it again. Without the message she would continue with
// old pages, and her next save would replace the newer ones.
TEST(SharedHome, ShowsTheMessageUntilTheBookIsOpenedAgain) {
  Computer first;
  Computer second(first);
  second.write("time");
  second.save();
  first.autosave();
  for (int i = 0; i < 9; ++i) {
    first.settle(7s);
    EXPECT_TRUE(first.isWarned()) << i;
  }
  first.leave();
  EXPECT_FALSE(first.isWarned());
  first.open();
  EXPECT_FALSE(first.isWarned());
}

// What the child changes in spite of the message is based on the old pages, so it isn't kept.
TEST(SharedHome, KeepsTheNewerWorkWhenSheIgnoresTheMessage) {
  for (bool isSaved : {true, false}) {
    Computer first;
    Computer second(first);
    second.write("time");
    isSaved ? second.save() : second.autosave();
    first.autosave();
    first.write("oh");
    first.run([] { app::editor::insertPage(); });
    first.autosave();
    EXPECT_TRUE(first.isWarned());
    first.save();
    first.leave();
    EXPECT_FALSE(first.isWarned());
    first.run([] {  // publishing saves the book without opening it
      app::projectName = "Sample";
      app::creator::showPublishingRules();
      EXPECT_TRUE(app::creator::writeAllFiles());
    });
    second.kill();
    EXPECT_EQ(first.reopen(), "Once | upon time | p2_f1.wav ");
  }
}

// The child has only looked at the book on the other computer.
TEST(SharedHome, GivesNoMessageIfTheBookWasOnlyOpened) {
  Computer first;
  first.write("a");
  first.autosave();
  Computer second(first);
  second.leave();
  for (const char* words : {"long", "story"}) {
    first.autosave();
    EXPECT_FALSE(first.isWarned());
    first.write(words);
  }
  first.save();
  first.leave();
  EXPECT_EQ(second.reopen(), "Once | upon a long story | p2_f1.wav ");
}

// Publishing on the other computer can change the title or the description without changing a page.
TEST(SharedHome, KeepsDetailsChangedOnTheOtherComputer) {
  for (bool isAutosaved : {true, false}) {
    Computer first;
    first.write("a");
    isAutosaved ? first.autosave() : first.save();
    Computer second(first);
    second.run([] {
      app::creator::book.bookDescription = "About a fox";
      EXPECT_TRUE(app::creator::writeAllFiles());
    });
    first.autosave();
    EXPECT_TRUE(first.isWarned()) << isAutosaved;
    first.save();
    first.leave();
    first.open();
    EXPECT_EQ(first.run([] { return app::creator::book.bookDescription; }), "About a fox") << isAutosaved;
  }
}

// The child continues with a book while it is uploaded. When the upload ends, the app marks the book as
// published. This isn't a change on another computer.
TEST(SharedHome, GivesNoMessageAfterItsOwnPublishing) {
  for (bool isChanged : {false, true}) {
    Computer first;
    if (isChanged) first.write("a");
    first.run([] { EXPECT_TRUE(app::creator::markPublished("Project/anna/Sample", true)); });
    for (int i = 0; i < 2; ++i) {
      first.autosave();
      EXPECT_FALSE(first.isWarned()) << isChanged;
    }
  }
}

// The child discards her changes on the other computer, so the saved book is the newest again.
TEST(SharedHome, SavesAgainWhenNothingIsNewerAnyMore) {
  Computer first;
  Computer second(first);
  // A new recording alone doesn't cause the message.
  EXPECT_TRUE(first.run([] { return writeFile(app::creator::projectFolder() / "p1_f1.wav", "her voice"); }));
  second.autosave();
  first.autosave();
  EXPECT_FALSE(first.isWarned());
  second.write("time");
  second.autosave();
  first.autosave();
  EXPECT_TRUE(first.isWarned());
  second.leave();
  second.touch("creator/no_final.png");
  first.write("a story");
  first.autosave();
  EXPECT_FALSE(first.isWarned());
  first.save();
  first.leave();
  EXPECT_EQ(first.reopen(), "Once | upon a story | p1_f1.wav p2_f1.wav ");
}

TEST(SharedHome, DiscardsOnlyTheChangesOfThisComputer) {
  Computer first;
  Computer second(first);
  second.write("time");
  second.autosave();
  first.write("oh");
  first.autosave();
  second.autosave();
  first.leave();
  first.touch("creator/no_final.png");
  second.kill();  // a power failure before its next autosave
  second.start();
  EXPECT_EQ(second.reopen(), "Once | upon time | p2_f1.wav ");
}

// The child moves pages on the first computer, and then discards her changes there.
TEST(SharedHome, KeepsRecordingsWhenMovedPagesAreDiscarded) {
  for (bool isDeleted : {false, true})
    for (bool isAutosavedAgain : {false, true}) {
      Computer first;
      Computer second(first);
      second.write("time");
      second.autosave();
      first.write("oh");
      first.run(
          [](bool isDeleted) {
            app::editor::currentPage = int(isDeleted);
            isDeleted ? app::editor::deletePage() : app::editor::insertPage();
          },
          isDeleted);
      if (isAutosavedAgain) first.autosave();
      second.autosave();
      first.leave();
      first.touch("creator/no_final.png");
      second.save();
      EXPECT_EQ(second.reopen(), "Once | upon time | p2_f1.wav ") << isDeleted << isAutosavedAgain;
    }
}

// The message doesn't block other books: here, another user signs in and opens a submitted book.
TEST(SharedHome, AllowsChangesToAnotherBook) {
  Computer first;
  Computer second(first);
  second.write("time");
  second.save();
  first.autosave();
  EXPECT_TRUE(first.isWarned());
  app::signIn(first, "ed");
  EXPECT_EQ(first.screen(), "menu");
  first.run([] {
    sample::openEmptyProject(app::editor::comic, 2);
    app::toplevelPath = "Review/";
    app::folderName = app::projectName = "x1-Fox";
    EXPECT_TRUE(makeFolder(app::creator::projectFolder()));
    goTo("creator.work_space_comic");
  });
  first.advance(1s);
  first.run([] { app::editor::insertPage(); });
  EXPECT_EQ(first.run([] { return int(arr.size()); }), 3);
}

TEST(SharedHome, ShowsTheMessageInEditorAndPreview) {
  Computer first;
  Computer second(first);
  first.suspend();
  second.write("time");
  second.save();
  first.resume();
  first.advance(1s);
  EXPECT_TRUE(first.isWarned());
  first.touch("creator/preview_button.png");
  first.advance(6s);
  EXPECT_TRUE(first.isWarned());
  first.advance(31s);
  EXPECT_TRUE(first.isWarned());
  first.touch("creator/next.png");
  first.advance(2s);
  first.run([] { useFakeMicrophone(true); });
  const ObjectSnapshot record = first.find("creator/assets/rec_btn.png");
  first.drag({{record.x, record.y}, {record.x + 1, record.y}}, 2s);
  EXPECT_FALSE(first.has("documents/Project/anna/Sample/p1_f1.wav"));
  first.touch("creator/edit.png");
  first.advance(6s);
  EXPECT_TRUE(first.isWarned());
  first.save();
  first.advance(1s);
  EXPECT_TRUE(first.isWarned());
}

// An autosave is ignored if it is based on pages that are older than the last save.
TEST(SharedHome, LetsTheLastSaveWin) {
  struct Case {
    const char* what;
    std::function<void(Computer& first, Computer& second)> happens;
  };
  const Case cases[]{
      {"typed at both",
       [](auto& first, auto& second) {
         second.write("a long story");
         second.autosave();
         first.write("oh");
         first.save();
         second.save();
       }},
      {"taken back here",
       [](auto& first, auto& second) {
         second.write("a long story");
         second.save();
         first.write("oh");
         first.autosave();
         first.run([] { arr.back()[0].pop_back(); });
       }},
      {"kept there when the battery ended",
       [](auto& first, auto& second) {
         first.write("a long story");
         first.save();
         second.write("oh");
         second.autosave();
         second.kill();
       }},
  };
  for (auto& [what, happens] : cases) {
    Computer first;
    Computer second(first);
    happens(first, second);
    first.leave();
    EXPECT_EQ(first.reopen(), "Once | upon a long story | p2_f1.wav ") << what;
  }
}

TEST(SharedHome, ShowsNoMessageIfNothingIsNewer) {
  Computer first;
  first.write("a");
  first.save();
  Computer second(first);
  first.autosave();
  second.autosave();
  EXPECT_FALSE(first.isWarned() || second.isWarned());
}
