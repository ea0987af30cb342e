// Unsaved work when the battery runs out.
#include "app/creator/files.h"
#include "app/creator/project_page/parts.h"
#include "app/editor/editor.h"
#include "app/editor/leaving.h"
#include "app/editor/pages.h"
#include "tests/app/editor/project.h"
#include "tests/app/sign_in.h"

using namespace engine;
using app::creator::arr, app::creator::frame;

namespace {

void write(App& app, const std::string& words) {
  app.run([](std::string words) { arr.back()[0].push_back(sample::textOf(words, 100, 100, frame[0][0][0])); },
          words);
}

// Opens a saved book of two pages. The first page has the word "Once". The second page has the word "upon"
// and a recording.
void openBook(App& app) {
  app.run([] {
    sample::openEmptyProject(app::editor::comic, 2);
    arr[0][0].push_back(sample::textOf("Once", 100, 100, frame[0][0][0]));
    arr[1][0].push_back(sample::textOf("upon", 100, 100, frame[0][0][0]));
    EXPECT_TRUE(app::creator::writeAllFiles());
    EXPECT_TRUE(writeFile(app::creator::projectFolder() / "p2_f1.wav", "a voice"));
    goTo("creator.work_space_comic");
  });
  app.advance(1s);
}

// Opens the book again, and returns the words on each page and the recordings.
std::string reopen(App& app) {
  return app.run([] {
    app::toplevelPath = "Project/anna/";
    app::projectName = "Sample";
    EXPECT_TRUE(app::creator::reloadCurrentBook());
    app::creator::restoreVoices();
    std::string all = sample::words();
    for (auto& file : listFolder(app::creator::projectFolder()))
      if (!file.ends_with(".xml") && file != "revision.txt") all += file + " ";
    return all;
  });
}

std::string afterPowerCut(App& app) {
  app.kill();
  app.start();
  return reopen(app);
}

}  // namespace

TEST(PowerCut, KeepsAutosavedChanges) {
  App app;
  openBook(app);
  for (auto words : {"a", "time"}) {
    write(app, words);
    app.settle(31s);
  }
  EXPECT_EQ(afterPowerCut(app), "Once | upon a time | p2_f1.wav ");
}

TEST(PowerCut, KeepsAutosavedChangesDespiteFrequentPreviews) {
  App app;
  openBook(app);
  write(app, "a time");
  for (int look = 0; look < 3; ++look) {
    app.settle(10s);
    app.touch("creator/preview_button.png");
    app.settle(1s);
    app.run([] { goTo("creator.work_space_comic"); });
  }
  EXPECT_EQ(afterPowerCut(app), "Once | upon a time | p2_f1.wav ");
}

TEST(PowerCut, KeepsChangesFromBeforeSuspendOrAnotherSignIn) {
  for (bool sleeps : {true, false}) {
    App app;
    app::signIn(app);
    openBook(app);
    write(app, "a time");
    app.touch("creator/home_button.png");
    EXPECT_TRUE(app.shows("creator/yes.png"));
    sleeps ? app.suspend() : app::signIn(app, "ben");
    EXPECT_EQ(app.shows("creator/yes.png"), sleeps) << "nobody else is asked whether to save";
    EXPECT_EQ(app.screen(), sleeps ? "creator.work_space_comic" : "menu");
    app.settle();
    EXPECT_EQ(afterPowerCut(app), "Once | upon a time | p2_f1.wav ") << sleeps;
  }
}

TEST(PowerCut, KeepsAutosavedChangesThatCannotBeRestoredYet) {
  App app;
  openBook(app);
  write(app, "a time");
  app.settle(31s);
  app.kill();
  app.start();
  app::signIn(app);
  app.run([] {
    app::toplevelPath = "Project/anna/";
    goTo("creator.project_page");
    app::creator::showBookList();
  });
  app.advance(1s);
  app.failDiskOperation(1);
  app.touch("Sample");
  app.settle(1s);
  EXPECT_TRUE(
      app.shows("Your last changes could not be restored. Please free some space on this device and try "
                "again."));
  app.settle(30s);
  EXPECT_EQ(app.screen(), "creator.project_page");
  EXPECT_EQ(reopen(app), "Once | upon a time | p2_f1.wav ");
}

TEST(PowerCut, KeepsRecordingsWithTheirPages) {
  App app;
  openBook(app);
  app.run([] { app::editor::insertPage(); });
  EXPECT_EQ(afterPowerCut(app), "Once | | upon | p3_f1.wav ");
}

TEST(PowerCut, KeepsEverythingWhilePagesAreReordered) {
  withEveryDiskFault(
      {},
      [](App& app) {
        openBook(app);
        write(app, "a time");
        app.settle(31s);
      },
      [](App& app) { app.run([] { app::editor::insertPage(); }); },
      [](App& app) {
        const std::string all = reopen(app);
        EXPECT_TRUE(all == "Once | upon a time | p2_f1.wav " || all == "Once | | upon a time | p3_f1.wav ")
            << all;
      });
}

TEST(PowerCut, DoesNotRestoreDiscardedChanges) {
  App app;
  openBook(app);
  write(app, "oops");
  app.advance(31s);
  app.run([] { app::editor::insertPage(), app::editor::leaveWorkspace(); });
  EXPECT_EQ(afterPowerCut(app), "Once | upon | p2_f1.wav ");
}

TEST(Leaving, AsksToSaveIfTheSavedPagesAreUnreadable) {
  App app;
  openBook(app);
  write(app, "a time");
  app.settle(31s);
  app.run([] {
    const Path pages = app::creator::projectFolder() / "arr.xml";
    EXPECT_TRUE(removeFile(pages) && makeFolder(pages));
  });
  app.touch("creator/home_button.png");
  EXPECT_TRUE(app.shows("creator/yes.png"));
}

// Opens the work that a pupil makes for a class. `isHandedIn`: the pupil has already handed it in.
static void openInClass(App& app, const char* role, bool isHandedIn) {
  app::signIn(app, "mia", {{"userrole", role}});
  app.run(
      [](bool isHandedIn) {
        app::creator::book = {.ActualProjectName = "Fox", .isBookPublished = isHandedIn};
        sample::openEmptyProject(app::editor::comic, 1);
        EXPECT_TRUE(app::creator::writeAllFiles());
        app::folderName = "Sample";
        app::isSubmit = "true";
        app::creator::openCurrentProject();
      },
      isHandedIn);
}

TEST(Leaving, AsksToSaveIfThereIsOnlyARecording) {
  App app;
  openInClass(app, "Student", false);
  app.write("documents/Project/anna/Sample/p1_f1.wav", "a voice");
  app.touch("creator/home_button.png");
  app.touch("creator/yes.png");
  EXPECT_NE(app.read("documents/Project/anna/Sample/Sample.xml").find("published=\"true\""),
            std::string::npos)
      << "otherwise it can't be handed in";
}

// If the app saved the work while the teacher only looks at it, the work would count as graded.
TEST(PowerCut, DoesNotSaveAPupilsWorkThatATeacherOnlyViews) {
  App app;
  openInClass(app, "Teacher", true);
  const std::string work = "documents/Project/anna/Sample/";
  app.settle(31s);
  EXPECT_FALSE(app.has(work + "unsaved_arr.xml"));
  app.end();
  EXPECT_NE(app.read(work + "Sample.xml").find("published=\"true\""), std::string::npos);
}
