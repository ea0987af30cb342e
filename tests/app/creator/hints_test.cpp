// Hints, and the dialog that asks whether to save.
#include "app/creator/dialogs.h"
#include "app/creator/files.h"
#include "app/creator/helpAnimation.h"
#include "app/creator/shared.h"
#include "tests/app/editor/project.h"
#include "tests/support/app.h"

namespace app::creator {

TEST(Hints, ShowWhatToTouchUntilTheyAreStopped) {
  App app;
  app.run([] {
    for (auto kind : {"addNewAsset", "doubleTap", "statusHelp", "nothing"}) helpAnimation::initialize(kind);
  });
  app.advance(4200ms);
  EXPECT_FALSE(app.find("creator/tras_help.png"));
  EXPECT_FALSE(app.shows("creator/bird_help/add_asset.png"));
  EXPECT_TRUE(app.shows("creator/zoom_help.png"));
  app.advance(2s);
  EXPECT_FALSE(app.shows("creator/zoom_help.png"));
  const ObjectSnapshot copy = app.find("creator/add_new.png");
  EXPECT_EQ(std::pair(copy.x, copy.xScale), std::pair(115.0, 1.0));
  EXPECT_FALSE(copy.covered);
  app.run([] {
    for (int i = 0; i < 2; ++i) helpAnimation::stop("addNewAsset");
  });
  EXPECT_FALSE(app.find("creator/add_new.png"));
}

TEST(Hints, DisappearWithTheirButton) {
  App app;
  app.run([] {
    isSubmit = "true";
    sample::openEmptyProject(sample::workspaceOf("Greeting"), 1);
    goTo(bookTypeOf(bookType).workspace);
  });
  app.advance(1s);
  for (int tap = 0; tap < 2; ++tap) app.touch(300, 200);
  app.advance(600ms);
  EXPECT_TRUE(app.shows("creator/bird_help/add_asset.png"));
  app.touch("creator/frame_options.png");
  EXPECT_FALSE(app.shows("addAssets"));
  EXPECT_FALSE(app.find("creator/bird_help/add_asset.png"));
}

TEST(SaveQuestion, FitsAboveTheButtonsWithALongTitle) {
  App app;
  app.run([] {
    book.ActualProjectName = std::string(60, 'W');
    helpAnimation::initialize("saveNGoBack");
  });
  const ObjectSnapshot question = app.find("Do you want to save the existing book \"" + std::string(60, 'W') +
                                           "\" before exiting edit mode?");
  EXPECT_TRUE(question.onScreen);
  EXPECT_LT(question.bounds.bottom, app.find("creator/yes.png").bounds.top);
  EXPECT_GT(question.bounds.top, app.find("creator/error_page.png").bounds.top);
}

TEST(SaveQuestion, StaysInTheWorkspaceIfSavingFails) {
  App app;
  app.settle();
  app.run([] {
    leaveWorkspace = [] { print("home again"); };
    projectName = "Fox";
    book.ActualProjectName = "Fox";
    frame = {{{{5, 5, 502, 502}}}};
    arr = {{{}}};
  });
  auto ask = [&] { app.run([] { helpAnimation::initialize("saveNGoBack"); }); };
  auto blocked = [&] { return app.run([] { return isKeyBoardBlocked; }); };
  ask();
  EXPECT_TRUE(blocked());
  app.touch("creator/close.png");
  EXPECT_FALSE(blocked());

  ask();
  app.failDiskOperation(1);
  app.touch("creator/yes.png");
  EXPECT_FALSE(app.printed("home again"));
  ask();
  app.touch("creator/yes.png");
  EXPECT_TRUE(app.printed("home again"));
  EXPECT_TRUE(app.has("documents/Project/Fox/Fox.xml"));
}

}  // namespace app::creator
