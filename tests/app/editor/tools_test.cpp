// The tools for pictures and texts, and which changes they refuse.
#include "app/editor/editor.h"
#include "app/editor/textBox.h"
#include "tests/app/editor/project.h"
#include "tests/support/app.h"

using namespace engine;
using namespace sample;

namespace {

const std::string pinned =
    "The selected item is currently pinned. Please unpin it to execute this operation.";
constexpr auto fox = "Assets/Animals/fox.png";

// Opens a page with a text and a fox, and selects the fox.
void open(App& app, const std::string& type) {
  app.run(
      [](std::string type) {
        const auto& workspace = workspaceOf(type);
        sample::openEmptyProject(workspace, 1);
        const auto& in = frame[0][0][0];
        EXPECT_TRUE(writeFile(documents / fox, *readFile("creator/asset_delete.png")));
        const double top = workspace.editing.y == 0 ? 172 : 0;
        arr[0][0] = {sample::textOf("Hello", 250, top + 100, in), sample::pictureOf(fox, 250, top + 250, in)};
        goTo(app::creator::bookTypeOf(app::bookType).workspace);
      },
      type);
  if (type != "Single Panel Book") {
    app.touch(300, 200);
    app.touch(300, 200);
  }
  app.advance(600ms);
  app.touch(fox);
  app.advance(600ms);
}

// Returns the selected picture's scales, rotation and opacity.
std::vector<double> state(App& app) {
  return app.run([] {
    const auto& element = *app::editor::selectedRecord();
    const auto& shown = app::editor::selectedView()->shown;
    EXPECT_EQ(shown.xScale(), element.xScale);
    EXPECT_EQ(shown.rotation(), element.rotation);
    EXPECT_EQ(shown.alpha(), element.alpha);
    return std::vector{element.xScale, element.yScale, element.rotation, element.alpha};
  });
}

}  // namespace

TEST(Tools, ChangeAPictureInStepsUpToALimit) {
  for (std::string type : {"Comic Book", "Single Panel Book", "Greeting"}) {
    SCOPED_TRACE(type);
    App app;
    open(app, type);
    auto use = [&](const char* tool, int times = 1) {
      while (times--) app.touch(tool);
      return state(app);
    };
    EXPECT_EQ(use("xFlip"), (std::vector{-1.0, 1.0, 0.0, 1.0}));
    EXPECT_EQ(use("xScalePlus", 3), (std::vector{-1.3, 1.0, 0.0, 1.0}));
    EXPECT_EQ(use("xyScalePlus", 40), (std::vector{-2.9, 2.6, 0.0, 1.0}));
    EXPECT_EQ(use("xyScaleMinus", 40), (std::vector{-0.5, 0.2, 0.0, 1.0}));
    EXPECT_EQ(use("yScalePlus", 8), (std::vector{-0.5, 1.0, 0.0, 1.0}));
    EXPECT_EQ(use("rotateMinus")[2], 345);
    EXPECT_EQ(use("rotate")[2], 0);
    EXPECT_EQ(use("textAlphaMinus", 12)[3], 0.1);
    EXPECT_EQ(use("textAlphaPlus", 7)[3], 0.8);
    EXPECT_EQ(use("textAlphaPlus")[3], 1);
  }
}

// A child couldn't find a picture again if it was completely out of view.
TEST(Tools, KeepPartOfAPictureVisible) {
  for (std::string type : {"Comic Book", "Single Panel Book", "Greeting"}) {
    SCOPED_TRACE(type);
    App app;
    open(app, type);
    const double edge = type == "Single Panel Book" ? 256 : 10;
    auto use = [&](const char* tool, int times) {
      while (times--) app.touch(tool);
    };
    auto takeAway = [&] {
      const ObjectSnapshot at = app.find(fox);
      app.drag({{at.x, at.y}, {-900, at.y}});
      EXPECT_GE(app.find(fox).bounds.right, edge + 10);
    };
    use("xScalePlus", 10);
    takeAway();
    use("xScaleMinus", 10);
    EXPECT_GE(app.find(fox).bounds.right, edge + 10);
    app.run([] {
      auto& element = *app::editor::selectedRecord();
      element.x = 250, element.xScale = 2.5, element.yScale = 0.5;
      app::editor::showChange();
    });
    use("rotate", 6);
    takeAway();
  }
}

TEST(Tools, FlipACharacterInPlace) {
  App app;
  open(app, "Comic Book");
  app.run([] {
    arr[0][0] = {sample::crabAt(250, 640, frame[0][0][0])};
    app::editor::showFrameEditing();
    app::editor::select(0);
  });
  auto top = [&] { return app.run([] { return app::editor::selectedView()->shown.bounds().top; }); };
  const double before = top();
  app.advance(600ms);
  for (int times = 0; times < 2; ++times) {
    app.touch("yFlip");
    app.advance(600ms);
    EXPECT_NEAR(top(), before, 0.01);
  }
  EXPECT_NEAR(app.run([] { return arr[0][0][0].y; }), 640, 0.01);
  for (auto tool : {"yFlip", "copyAssets", "objectDelete", "pasteAssets"}) {
    app.touch(tool);
    app.advance(1s);
  }
  EXPECT_LT(app.run([] { return app::editor::selectedView()->shown.bounds().bottom; }), 684);
}

TEST(Tools, RefuseAPinnedPictureInSomeWorkspaces) {
  for (std::string type : {"Comic Book", "Greeting"}) {
    SCOPED_TRACE(type);
    App app;
    open(app, type);
    app.touch("lockOff");
    app.touch("yFlip");
    app.advance(600ms);
    const bool isRefused = type == "Comic Book";
    EXPECT_EQ(state(app)[1], isRefused ? 1 : -1);
    EXPECT_EQ(std::ranges::count(app.toasts(), pinned), isRefused);
    app.touch("lockOn");
    app.touch("xFlip");
    EXPECT_EQ(state(app)[0], -1);
    if (!isRefused) continue;
    app.touch("Hello");
    app.advance(600ms);
    for (auto tool : {"lockOffText", "lockOnText"}) {
      app.touch(tool);
      app.advance(600ms);
    }
    EXPECT_FALSE(app.run([] { return app::editor::selectedRecord()->isLocked; }));
  }
}

// A pinned picture is missing after the child has deleted the picture pack that contained it.
TEST(Tools, LetAMissingPictureBeUnpinnedAndDeleted) {
  App app;
  open(app, "Comic Book");
  app.touch("lockOff");
  app.run([] {
    EXPECT_TRUE(removeFile(documents / fox));
    app::editor::showFrameEditing();
  });
  app.advance(600ms);
  app.touch("creator/asset_delete.png");
  app.advance(600ms);
  app.touch("objectDelete");
  EXPECT_TRUE(app.shows("creator/asset_delete.png"));
  app.touch("lockOn");
  app.touch("objectDelete");
  EXPECT_FALSE(app.shows("creator/asset_delete.png"));
}

TEST(Tools, IgnoreDoubleTaps) {
  App app;
  open(app, "Comic Book");
  auto touchTwice = [&](const char* tool) {
    const ObjectSnapshot at = app.find(tool);
    for (int touch = 0; touch < 2; ++touch) app.touch(at.x, at.y);
    app.advance(1s);
    return app.run([] {
      return std::ranges::count_if(app::editor::rowElements(),
                                   [](auto& element) { return element.kind() != Kind::none; });
    });
  };
  EXPECT_EQ(touchTwice("copyAssets"), 2);
  EXPECT_EQ(touchTwice("pasteAssets"), 3);
  EXPECT_EQ(touchTwice("objectDelete"), 2);
  touchTwice("lockOff");
  EXPECT_TRUE(app.run([] { return app::editor::selectedRecord()->isLocked; }));
}

TEST(Tools, IgnoreATapOnADeleteButtonThatHasJustAppeared) {
  App app;
  open(app, "Comic Book");
  app.touch("Hello");
  app.advance(600ms);
  const ObjectSnapshot at = app.find("inputTextDelete");
  auto deleteAfterSwitch = [&](Ms time) {
    app.touch(at.x - 13, at.y);
    // The fox's delete button appears at the position that was just touched.
    app.run([] { app::editor::select(1); });
    app.advance(time);
  };
  deleteAfterSwitch(600ms);
  EXPECT_FALSE(app.find("Hello").visible);
  deleteAfterSwitch(1100ms);
  EXPECT_TRUE(app.find(fox).visible);
  deleteAfterSwitch(600ms);
  EXPECT_FALSE(app.find(fox).visible);
}

TEST(Tools, KeepPartOfAShortenedTextVisible) {
  App app;
  open(app, "Greeting");
  const ObjectSnapshot text = app.find("Hello");
  app.drag({{text.x, text.y}, {-100, text.y}});  // only its end is still visible
  app.advance(600ms);
  app.touch(300, 90);
  for (int i = 0; i < 5; ++i) app.key("deleteBack");
  app.type("I");
  EXPECT_GT(app.run([] { return arr[0][0][0].x; }), 20);
}

TEST(Tools, WriteAndColourTexts) {
  for (std::string type : {"Comic Book", "Greeting"}) {
    SCOPED_TRACE(type);
    App app;
    open(app, type);
    app.touch("Hello");
    app.advance(600ms);
    app.touch("xyScalePlus");
    const double left = app.find("Hello").bounds.left;
    app.touch(300, 90);
    app.type(" world");
    app.key("enter");
    EXPECT_NEAR(app.find("Hello world" + std::string(type == "Comic Book" ? " " : "")).bounds.left, left,
                0.01);

    app.run([] {
      app::editor::select(app::editor::addElement(sample::textOf("Text.", 0, 0, app::editor::openFrame()),
                                                  app::editor::ElementSource::text));
      app::editor::textBox.focus();
    });
    app.key("enter");  // ignored, because nothing has been typed yet
    for (auto letters : {"Text", ".", " One & two"}) app.type(letters);
    EXPECT_EQ(app.run([] { return app::editor::selectedRecord()->textstr; }), "Text. One , two");
    // When a book is saved, each "&" in its texts becomes a comma. The page shows the comma at once.
    EXPECT_TRUE(app.shows("Text. One , two"));
    app.touch("inputTextDelete");
    app.touch("Hello world" + std::string(type == "Comic Book" ? " " : ""));
    app.advance(600ms);

    app.touch("textColor");
    app.advance(600ms);
    if (type == "Comic Book") app.touch("red");
    app.touch("creator/ok_button.png");
    app.advance(600ms);
    const auto red = app.run([] {
      const auto& text = app::editor::arr[0][0][0];
      EXPECT_EQ(text.width, app::editor::elementViews[0].shown.width() * 1.1);
      return text.r;
    });
    EXPECT_EQ(red, type == "Comic Book");

    app.touch("inputTextDelete");
    app.advance(600ms);
    EXPECT_FALSE(app.shows("textColor"));  // the fox is selected
    app.touch("objectDelete");
    app.advance(600ms);
    EXPECT_EQ(app.run([] { return app::editor::selectedElement; }), app::editor::noElement);
    EXPECT_LT(app.find("objectDelete").alpha, 0.5);
  }
}
