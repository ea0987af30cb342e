// Animated elements: recording, playing, and what is stored.
#include "app/editor/effects.h"
#include "app/creator/files.h"
#include "tests/app/editor/project.h"
#include "tests/support/app.h"

using namespace engine;

namespace {

constexpr auto fox = "Assets/Animals/fox.png", cat = "Assets/Animals/cat.png";

// Opens the animation shelf for a fox. The first frame also has a text, and in a comic the second has a cat.
void open(App& app, const std::string& type) {
  app.run(
      [](std::string type) {
        using namespace app::editor;
        const auto& workspace = workspaceOf(type);
        sample::openEmptyProject(workspace, 2);
        const auto& row = frame[0][0];
        for (auto picture : {fox, cat})
          EXPECT_TRUE(writeFile(documents / picture, *readFile("creator/asset_delete.png")));
        const double top = workspace.editing.y == 0 ? 172 : 0;
        arr[0][0] = {sample::pictureOf(fox, 200, top + 150, row[0]),
                     sample::textOf("Hello", 200, top + 400, row[0])};
        if (row.size() > 1) {
          arr[0][0].push_back(sample::pictureOf(cat, 700, top + 150, row[1]));
          arr[0][0].back().frameNum = 2;
          arr[0][0].back().effect = {.isAnimated = "true", .effectName = "Blink"};
        }
        goTo(app::creator::bookTypeOf(app::bookType).workspace);
      },
      type);
  if (type == "Comic Book") {
    app.touch(300, 200);
    app.touch(300, 200);
  }
  app.advance(600ms);
  app.touch(fox);
  app.run([] { app::editor::openAnimationShelf(); });
  app.advance(600ms);
}

void touch(App& app, const std::string& button) {
  app.touch("creator/animation_" + button + ".png");
  app.advance(300ms);
}

void choose(App& app, const std::string& effect) {
  app.touch(190, 50);
  while (app.find(effect).bounds.bottom > 148) app.run([] { wheelEvent(190, 90, 0, 30); });
  app.touch(effect);
}

std::string lastMessage(App& app) {
  app.advance(300ms);
  return app.toasts().empty() ? "" : app.toasts().back();
}

}  // namespace

TEST(Effects, RecordAPathAndPlayIt) {
  for (std::string type : {"Comic Book", "Single Panel Book"}) {
    SCOPED_TRACE(type);
    App app;
    open(app, type);
    const double x = app.find(fox).x, y = app.find(fox).y;
    EXPECT_LT(app.find("creator/animation_start.png").alpha, 1);
    choose(app, "Move");
    EXPECT_EQ(lastMessage(app), "Move the character to start position and click start animation button.");
    touch(app, "start");
    app.touch(655, 48);  // an accidental second tap
    app.touch("Hello");  // during a recording only the fox can be touched
    app.drag({{x, y}, {x + 100, y + 50}});
    touch(app, "preview");
    EXPECT_EQ(lastMessage(app), "Please stop the animation for preview.");
    touch(app, "stop");
    app.touch(655, 48);
    EXPECT_EQ(lastMessage(app), "Now please set the desired duration and delay.");
    app.fill("Duration", "2,5");
    app.fill("Delay", "0.5");

    touch(app, "preview");
    app.advance(500ms - 300ms + 1250ms);
    EXPECT_NEAR(app.find(fox).x, x + 50, 2);
    app.advance(2s);
    EXPECT_EQ(app.find(fox).x, x + 100);
    app.touch("creator/close.png");
    EXPECT_EQ(app.run([] {
      using namespace app::editor;
      EXPECT_TRUE(!animationModeOn && app::creator::writeAllFiles());
      EXPECT_TRUE(app::creator::loadProject("Project/anna/Sample"));
      const auto& effect = arr[0][0][0].effect;
      return std::tuple(effect.effectName, effect.startX, effect.startY, effect.endX, effect.endY,
                        *effect.transitTime, *effect.delay);
    }),
              std::tuple("Move"s, x, y, x + 100, y + 50, 2500.0, 500.0));
  }
}

TEST(Effects, PlayOnlyInTheOpenFrameAndResetTheirElements) {
  App app;
  open(app, "Comic Book");
  touch(app, "preview_all");
  EXPECT_EQ(lastMessage(app), "No animation found.");  // only the cat in the other frame has one
  app.run([] { app::editor::select(app::editor::noElement); });
  touch(app, "preview");  // plays nothing, because no element is selected
  app.touch(fox);
  const ObjectSnapshot before = app.find(fox);
  choose(app, "FlyOut");
  app.advance(2s);
  EXPECT_FALSE(app.find(fox).onScreen);
  app.touch("Hello");  // the fox is reset when another element is selected
  EXPECT_EQ(app.find(fox).x, before.x);
  choose(app, "Rocking");
  app.advance(500ms);
  touch(app, "preview_all");
  app.advance(300ms);
  EXPECT_NE(app.find("Hello").rotation, 0);
  EXPECT_NE(app.find(fox).x, before.x);
  app.advance(2s);  // the selected text still moves, so it has no selection box
  app.run([] { EXPECT_TRUE(app::editor::layers.marks.children().empty()); });

  touch(app, "clear_all");
  EXPECT_EQ(lastMessage(app), "Cleared all the animations in this frame.");
  EXPECT_EQ(app.find("Hello").rotation, 0);
  EXPECT_EQ(app.find(fox).x, before.x);
  // The cat in the other frame has kept its effect.
  app.run([] { EXPECT_TRUE(app::editor::arr[0][0][2].effect); });

  app.fill("Duration", "soon");
  EXPECT_EQ(app.find("Duration").text, "1");  // the field takes no letters, and has kept the last duration
  app.fill("Delay", "3");
  choose(app, "Blink");
  EXPECT_EQ(app.find("Delay").text, "3");
  app.fill("Duration", "soon");
  EXPECT_EQ(app.find("Duration").text, "1");
  app.touch("creator/close.png");
  app.advance(3s);
  app.run([] { EXPECT_GT(timeUntilDue().value_or(1h), 2s); });  // no timer runs except the autosave

  app.run([] {
    using namespace app::editor;
    removeFile(documents / fox);  // as if its pack had been deleted
    showFrameEditing();
    select(0);
    openAnimationShelf();
  });
  app.advance(600ms);
  choose(app, "Blink");
  EXPECT_EQ(lastMessage(app), "This Asset has been deleted. Please download the \"Animals\" Asset pack.");
  app.run([] { EXPECT_FALSE(app::editor::arr[0][0][0].effect); });
}

// Readers see an element where its effect begins, so the effect has to move with the element.
TEST(Effects, FollowLaterChangesOfTheirElement) {
  App app;
  open(app, "Single Panel Book");
  auto drag = [&](double across) {
    const ObjectSnapshot at = app.find(fox);
    app.drag({{at.x, at.y}, {at.x + across, at.y + across}});
    app.advance(600ms);
  };
  auto expectPath = [&](double start, double end) {
    return app.run(
        [](double start, double end) {
          const auto& element = app::editor::arr[0][0][0];
          const auto& path = element.effect;
          EXPECT_EQ(path.startScaleX, element.xScale);
          EXPECT_EQ(path.endScaleX, element.xScale);
          EXPECT_EQ(path.startX - 256, start);
          EXPECT_EQ(path.endX - 256, end);
          EXPECT_EQ(path.endX - path.endY, path.startX - path.startY);
        },
        start, end);
  };
  choose(app, "Blink");
  app.touch("creator/close.png");
  drag(50);
  app.touch("xFlip");
  expectPath(250, 250);

  app.run([] { app::editor::openAnimationShelf(); });
  app.advance(600ms);
  choose(app, "Move");
  touch(app, "start");
  drag(100);
  app.touch("creator/close.png");  // without stopping the recording
  expectPath(250, 350);
  drag(-30);
  app.touch("xScalePlus");
  expectPath(220, 320);
  app.run([] { app::editor::openAnimationShelf(); });
  app.advance(600ms);
  // While the shelf is open, the child can move the fox back to the start of its path. The path stays.
  drag(-100);
  expectPath(220, 320);
}

// A touch on the shelf while it slides out must not start an effect, because nothing would move the fox back
// afterwards.
TEST(Effects, DoNotPlayAfterTheirShelfWasClosed) {
  App app;
  open(app, "Comic Book");
  const double x = app.find(fox).x;
  choose(app, "FlyOut");
  for (std::string button : {"preview", "preview_all"}) {
    app.run([] {
      app::editor::select(0);
      app::editor::openAnimationShelf();
    });
    app.advance(600ms);
    app.touch("creator/close.png");
    app.touch("creator/animation_" + button + ".png");
    app.advance(2s);
    EXPECT_EQ(app.find(fox).x, x);
  }
}

TEST(Effects, OfCharactersAreTheirOwnAnimations) {
  App app;
  app.write("documents/spine_example/Animations.txt", "\"walk;run;\"jump;rest");
  app.run([] {
    using namespace app::editor;
    sample::openEmptyProject(comic, 1);
    arr[0][0] = {sample::crabAt(250, 600, frame[0][0][0])};
    goTo("creator.work_space_comic");
    showFrameEditing();
    select(0);
    openAnimationShelf();
    EXPECT_EQ(getAnimations("Nobody"), Texts());
  });
  app.advance(600ms);
  EXPECT_FALSE(app.shows("rest"));
  choose(app, "run");
  EXPECT_EQ(lastMessage(app), "Move the character to start position and click start animation button.");
  touch(app, "start");
  app.drag({{250, 540}, {350, 540}});
  touch(app, "stop");
  auto x = [&] { return app.run([] { return app::editor::elementViews[0].shown.x(); }); };
  EXPECT_EQ(x(), 350);
  touch(app, "preview");
  EXPECT_NEAR(x(), 280, 5);
  app.advance(5s);
  EXPECT_EQ(x(), 350);
  app.run([] { EXPECT_GT(timeUntilDue().value_or(1h), 2s); });  // the crab has stopped
}
