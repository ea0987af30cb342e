// Playing a child's book: navigation, and what is visible.
#include "app/creator/shared.h"
#include "app/effects/recorded.h"
#include "tests/app/preview/book.h"

using namespace engine;
using sample::doubleTap, sample::fox, sample::next, sample::position, sample::play, sample::press,
    sample::previous;

// Position "0" is the title page. On page 1 the small frames have the slots 1 and 2 and the wide
// one 6. On page 2 the wide frame has slot 5 and comes first, then 3 and 4. So the order of the
// walk isn't the order of the slot numbers.
TEST(Preview, WalksFromFrameToFrameAndFromPageToPage) {
  App app;
  play(app);
  std::string visited = position(app);
  while (app.shows(next)) press(app, next), visited += " " + position(app);
  EXPECT_EQ(visited, "0 1/1 1/2 1/6 2/5 2/3 2/4");
  visited = "";
  while (app.shows(previous)) press(app, previous), visited += " " + position(app);
  // Starts with a space and without "2/4", because the position is only added after each press.
  EXPECT_EQ(visited, " 2/3 2/5 1/6 1/2 1/1 0");

  doubleTap(app, 500, 300);  // zooms out to the whole title page
  app.advance(600ms);
  EXPECT_FALSE(app.shows("creator/snap.png"));
  // With no frame open, the button turns whole pages. `position` then returns only the page, so
  // "12" means page 1, then page 2.
  for (visited = ""; app.shows(next); visited += position(app)) press(app, next);
  EXPECT_EQ(visited, "12");
  // A double tap on a whole page opens the frame under the finger, here the lower right one. The
  // next double tap closes it again.
  doubleTap(app, 661, 533);
  EXPECT_EQ(position(app), "2/4");
  app.advance(600ms);
  doubleTap(app, 500, 300);
  EXPECT_EQ(position(app), "2");
}

// Checks for each frame where the page is, and which part of the screen the four curtains leave visible.
TEST(Preview, FillsTheScreenWithEachFrame) {
  // `x`, `y` and `scale` place the page so that the frame fills the window: screen = scale * page
  // + offset. For the first frame, the window's left edge 210 is the page's x of (210 + 240) /
  // 2.1, about 214. `window` is the part that the curtains leave free.
  struct Case {
    double x, y, scale;
    Box window;
    int ms;  // the duration of the zoom
  };
  const Box square{210, 29, 842, 661}, wide{0, 165, 1024, 678};
  // In the order of the walk, from 1/1 to 2/4. The zoom takes 250 ms where it goes between a small
  // and a wide frame of the same page, otherwise 200 ms.
  const Case cases[] = {{-240, -150, 2.1, square, 200}, {-865, -150, 2.1, square, 200},
                        {-363, -486, 1.706, wide, 250}, {-363, 20, 1.706, wide, 200},
                        {-240, -772, 2.1, square, 250}, {-865, -772, 2.1, square, 200}};
  App app;
  play(app);
  for (auto& c : cases) {
    SCOPED_TRACE(position(app));
    auto shown = [&] {
      return app.run([] {
        const auto& page = app::preview::layers.page;
        return std::tuple(page.x(), page.y(), page.xScale());
      });
    };
    // Touches the button without `press`, whose wait of 600 ms would hide when the zoom ends. The
    // page must still be on its way 20 ms before the end, and exactly in place at the end.
    app.touch(next);
    app.advance(Ms(c.ms - 20));
    EXPECT_NE(shown(), std::tuple(c.x, c.y, c.scale));
    app.advance(20ms);
    EXPECT_EQ(shown(), std::tuple(c.x, c.y, c.scale));
    app.run(
        [](double left, double top, double right, double bottom) {
          // The curtains are ordered top, bottom, left, right. The inner edge of each must meet
          // the window's edge, or a neighbouring frame would show or a part of this one would be
          // covered.
          auto curtains = app::preview::layers.curtains.children();
          EXPECT_EQ(curtains[0].bounds().bottom, top);
          EXPECT_EQ(curtains[1].bounds().top, bottom);
          EXPECT_EQ(curtains[2].bounds().right, left);
          EXPECT_EQ(curtains[3].bounds().left, right);
        },
        c.window.left, c.window.top, c.window.right, c.window.bottom);
    // Lets the buttons react again before the next case.
    app.advance(600ms);
  }
}

// Uses `touch` instead of `press`, since `press` waits until buttons react again. Of the inputs
// before the first check only the first may count: a second step would give "1/2", and a double
// tap would close the frame.
TEST(Preview, IgnoresTouchesThatComeTooSoon) {
  App app;
  play(app);
  app.touch(next);
  app.touch(next);           // too soon
  doubleTap(app, 500, 300);  // while the page is moving
  app.advance(600ms);
  EXPECT_EQ(position(app), "1/1");

  // Several fingers at once can't go beyond the last frame.
  while (position(app) != "2/3") press(app, next);
  // Only one frame is left after 2/3, so a second accepted touch would have nowhere to go.
  for (int finger : {1, 2, 3}) app.finger(finger, Phase::began, 982, 130);
  for (int finger : {1, 2, 3}) app.finger(finger, Phase::ended, 982, 130);
  EXPECT_EQ(position(app), "2/4");

  // After a touch on a button, a greeting card ignores double taps for a moment. Its buttons react at once.
  App card;
  // Both touches count although no time passes between them: from the title page to 2/1. If the
  // double tap counted too, it would close the frame and the position would be "2".
  play(card, "Greeting");
  card.touch(next);
  card.touch(next);
  doubleTap(card, 500, 300);
  EXPECT_EQ(position(card), "2/1");
  EXPECT_FALSE(card.shows(next));
}

TEST(Preview, WithstandsRandomTouches) {
  for (auto* type : {"Comic Book", "Single Panel Book", "Greeting"}) {
    SCOPED_TRACE(type);
    App app;
    play(app, type, [] {
      using namespace sample;
      const std::string crab = "spine_example/crab/";
      for (auto& part : listFolder(crab + "Images"))
        EXPECT_TRUE(copyFile(crab + "Images/" + part, documents / (crab + "Images/" + part)));
      EXPECT_TRUE(copyFile(crab + "skeleton.json", documents / (crab + "skeleton.json")));
      for (auto& page : arr)
        for (auto& row : page) {
          // Each list gets one skeleton whose files were copied above and one from a folder that
          // this test doesn't fill, so the preview also has to cope with an animation that it
          // can't load.
          for (auto& folder : {crab, "Gone/"s}) {
            row.push_back(pictureOf("", 300, 300, frame[0][0][0]));
            row.back().jsonPath = folder + "skeleton.json", row.back().assetsPath = folder + "Images";
            row.back().effect = {.isAnimated = "true", .effectName = "walk", .endX = 300, .transitTime = 300};
          }
          // One fox for each effect, so that opening a frame can start them all together.
          for (auto& name : app::objectEffects) {
            row.push_back(pictureOf(fox, 300, 300, frame[0][0][0]));
            row.back().effect = {.isAnimated = "true", .effectName = name, .startX = 300, .startY = 300};
          }
        }
    });
    app.run([] {
      const std::string preview = currentScreen();
      // Half of the touches go to these fixed points. Evenly spread touches would seldom hit a
      // button.
      constexpr std::pair<int, int> buttons[] = {{982, 130}, {42, 130}, {46, 442}, {984, 442}};
      for (int i = 0; i < 1000; ++i) {
        auto [x, y] = random(0, 1) ? buttons[random(0, 3)] : std::pair(random(0, 1023), random(0, 683));
        // Finger and phase are drawn independently, so a touch can end without having begun, or
        // begin twice.
        touchEvent(random(1, 3), Phase(random(0, 2)), x, y);
        // The pauses are at most 200 ms, so many touches come during a zoom or before buttons
        // react again.
        inside::advance(Ms(random(0, 200)));
        if (currentScreen() != preview) goTo(preview);
      }
    });
  }
}

// The owl's `y` is its place on the page, which the zoom doesn't change. Its `bounds` are on the
// screen and do change with the zoom. So `y` shows whether the effect has begun, and `bounds` show
// the movement as the child sees it.
TEST(Preview, PlaysEffectsOnlyWhileTheirFrameIsOpen) {
  App app;
  play(app, "Comic Book", [] {
    using namespace sample;
    const projectFrame in = comicPageLayout[0][0][0];
    projectObject flies = pictureOf(owl, 100, 300, in),
                  gone = pictureOf("../../caches/none.png", 300, 400, in);
    flies.effect = {.isAnimated = "true", .effectName = "Fly", .startX = 100, .startY = 300};
    flies.alpha = 0.5;
    arr[0][0] = {pictureOf(fox, 100, 300, in), {}, flies, gone};
  });
  // Closes the title page's frame first, so that the next press shows page 1 as a whole.
  doubleTap(app, 500, 300);
  app.advance(600ms);
  press(app, next);
  // The preview draws the editor's coordinates smaller and shifted: x is 212 + 0.586 * 100 =
  // 270.6.
  EXPECT_NEAR(app.find(fox).x, 270.6, 1e-9);
  EXPECT_NEAR(app.find(fox).y, 159.008, 1e-9);
  EXPECT_TRUE(app.shows("creator/asset_delete.png"));
  auto owl = [&] { return app.find(sample::owl); };
  EXPECT_NEAR(owl().y, 159.008, 1e-9);  // while no frame is open, the owl doesn't fly
  // Four objects went into this list, and three remain once the page has been shown.
  EXPECT_EQ(app.run([] { return int(app::editor::arr[0][0].size()); }), 3);

  doubleTap(app, 300, 200);
  // The effect starts 250 ms after the double tap. One millisecond earlier the zoom is over and
  // the owl still stands, so its bounds can serve as the start for the offsets below.
  app.advance(249ms);
  EXPECT_NEAR(owl().y, 159.008, 1e-9);
  const Box stood = owl().bounds;
  app.advance(1ms);
  for (double offset : {0, 50, -50}) {  // how far the owl is below its start
    EXPECT_NEAR(owl().bounds.top, stood.top + offset, 0.001);
    EXPECT_NEAR(owl().bounds.right, stood.right, 0.001);
    app.advance(1s);
  }
  // The effect must keep the object's own transparency.
  EXPECT_EQ(owl().alpha, 0.5);
  press(app, next);
  EXPECT_FALSE(owl().onScreen);

  press(app, previous);
  EXPECT_TRUE(owl().onScreen);
  doubleTap(app, 500, 300);
  app.advance(600ms);
  doubleTap(app, 300, 200);
  // Still 50 ms before the effect would start. If closing the frame didn't cancel the start, the
  // owl would have moved by the check below.
  app.advance(200ms);
  app.touch(500, 300);  // a third tap closes the frame before its effect starts
  app.advance(600ms);
  EXPECT_NEAR(owl().y, 159.008, 1e-9);
}

TEST(Preview, KeepsTheZOrderWhileAFrameIsOpen) {
  App app;
  play(app, "Comic Book", [] {
    using namespace sample;
    // Objects later in a list lie in front of earlier ones. The owl, whose effect plays, must stay
    // between the fox and the words.
    const projectFrame in = comicPageLayout[0][0][0];
    projectObject grows = pictureOf(owl, 250, 450, in), words = pictureOf("", 100, 300, in);
    grows.effect = {.isAnimated = "true", .effectName = "ZoomIn", .startX = 250, .startY = 450};
    words.isText = true, words.textstr = "A fox runs";
    arr[0][0] = {pictureOf(fox, 100, 300, in), grows, words};
  });
  press(app, next);
  app.advance(1s);
  const auto words = [&] {  // the only visible object with this text
    std::vector<ObjectSnapshot> seen = app.findAll("A fox runs");
    // Objects with this text can also exist off the screen, and those would give the wrong order
    // and bounds.
    std::erase_if(seen, [](auto& object) { return !object.onScreen; });
    EXPECT_EQ(seen.size(), 1u);
    return seen.at(0);
  };
  EXPECT_LT(app.find(fox).order, app.find(sample::owl).order);
  EXPECT_GT(words().order, app.find(sample::owl).order);
  const Box open = words().bounds;
  app.touch("creator/snap.png");
  app.advance(1s);
  EXPECT_GT(words().order, app.find(sample::owl).order);

  // Closes the frame to measure the words on the whole page. The open frame must show them at the
  // same spot, enlarged by 2.1 and moved by (-240, -150), the values of frame 1/1 in
  // `FillsTheScreenWithEachFrame`.
  doubleTap(app, 500, 300);
  app.advance(600ms);
  const Box onPage = words().bounds;
  EXPECT_NEAR(open.left, 2.1 * onPage.left - 240, 0.001);
  EXPECT_NEAR(open.bottom, 2.1 * onPage.bottom - 150, 0.001);
}

TEST(Preview, PlaysEffectsInTheRightFrameAfterALayoutChange) {
  App app;
  play(app, "Comic Book", [] {
    using namespace sample;
    // The owl was placed at the right end of a wide frame, which was later replaced by two small ones. So it
    // is now in the second frame.
    projectObject moves = pictureOf(owl, 800, 300, comicPageLayout[3][0][0]);
    moves.effect = {.isAnimated = "true", .effectName = "Move", .startX = 800, .startY = 300};
    moves.effect.endX = 700, moves.effect.endY = 300;
    arr[0][0] = {moves};
    // The fox was placed to the right of a small frame, which was later replaced by a wide one. So it is now
    // inside the frame.
    arr[0][1] = {pictureOf(fox, 700, 300, comicPageLayout[0][1][0])};
  });
  for (int i = 0; i < 2; ++i) press(app, next);
  EXPECT_EQ(position(app), "1/2");
  app.advance(1s);
  // The effect ends at 700 in the editor's coordinates, which is 212 + 0.586 * 700 = 622.2 on the
  // page. With frame 1/2 open that is 2.1 * 622.2 - 865 = 441.62 on the screen. The offset of
  // frame 1/1, -240, would put the owl beyond the right edge.
  EXPECT_NEAR(app.find(sample::owl).x, 2.1 * (212 + 0.586 * 700) - 865, 0.001);
  press(app, next);
  EXPECT_TRUE(app.shows(fox));
}

TEST(Preview, ReturnsToTheScreenThatOpenedIt) {
  struct Case {
    const char *type, *folderName, *isSubmit, *toplevelPath;
    bool isExport;
    const char *button, *screen;
  };
  // The first and third cases show that an export leads to the project page instead of a
  // workspace. The last two differ only in `toplevelPath`, which decides between the reviewer's
  // screen and the list of topics.
  const Case cases[] = {
      {"Comic Book", "", "true", "Project/anna/", false, "creator/edit.png", "creator.work_space_comic"},
      {"Greeting", "Sample", "true", "anna_1/", false, "creator/edit.png", "creator.work_space_singlepanel"},
      {"Single Panel Book", "", "true", "Project/anna/", true, "creator/edit.png", "creator.project_page"},
      {"Comic Book", "Sample", "false", "anna_1/", false, "creator/home_button.png", "topic_contents_layout"},
      {"Comic Book", "Sample", "false", "Review/", false, "creator/home_button.png",
       "creator.reviewer_creator"}};
  for (auto& c : cases) {
    SCOPED_TRACE(c.screen);
    App app;
    app.run(
        [](std::string folder, std::string submit) {
          app::folderName = folder;
          app::isSubmit = submit;
        },
        c.folderName, c.isSubmit);
    play(app, c.type);
    // Set after the preview has opened, so these values have to take effect when the button is
    // touched.
    app.run(
        [](std::string path, bool isExport) {
          app::toplevelPath = path;
          app::creator::callingforExport = isExport;
        },
        c.toplevelPath, c.isExport);
    app.touch(c.button);
    // A screen that the app doesn't have counts as reached if the app has printed that it was
    // asked for.
    EXPECT_TRUE(app.screen() == c.screen || app.printed("There is no screen "s + c.screen));
    // If the flag stayed set, the next preview would return to the project page as well.
    EXPECT_FALSE(app.run([] { return app::creator::callingforExport; }));
  }
}

TEST(Preview, IgnoresRepeatedTapsOnTheBackButton) {
  for (bool isExport : {false, true}) {
    App app;
    play(app, "Single Panel Book");
    app.run([](bool isExport) { app::creator::callingforExport = isExport; }, isExport);
    app.touch("creator/edit.png");
    // These taps come 500, 1000 and 1500 ms after the touch on the back button, and none may reach
    // the next screen.
    for (int i = 0; i < 3; ++i) {
      app.advance(500ms);
      app.touch(42, 42);  // the next screen has a button there, too
    }
    EXPECT_EQ(app.screen(), isExport ? "creator.project_page" : "creator.work_space_small_panel");
    EXPECT_FALSE(app.find("creator/error_page.png"));
    app.advance(1s);
    app.touch(42, 42);
    // The same tap works a second later. This proves that there is a button at this point, so the
    // taps before were ignored and didn't just miss.
    EXPECT_TRUE(isExport ? app.screen() == "menu" : app.shows("creator/error_page.png"));
  }
}

TEST(Preview, FitsLongTitles) {
  for (auto* title :
       {"The fox",
        "A very long title that goes on and on, about a fox who walked through the whole wide "
        "forest to see the sea, and about all the friends whom he met on his long way there and "
        "back again, and about what they told him of the moon, the wind and the stars"}) {
    App app;
    play(app);
    app.run(
        [](std::string title) {
          app::creator::book.ActualProjectName = title;
          app::creator::book.penName = "Anna Lee";
          // The title page was already drawn by `play`, so it must be drawn again to show the new
          // title and name.
          app::preview::renderPage();
        },
        title);
    const ObjectSnapshot shown = app.find(title), name = app.find("Anna Lee"),
                         page = app.find("creator/title_page_preview.png");
    EXPECT_LT(shown.bounds.bottom, name.bounds.top);
    // The page's picture contains a box for the title. The title must not leave this box.
    EXPECT_GT(shown.bounds.top, page.bounds.top + 19);
    EXPECT_LT(shown.bounds.right, page.bounds.right - 21);
  }
}

TEST(Preview, HandlesTheKeysOfTheDesktop) {
  // Set before the app starts, so that code that runs at the start already sees a desktop.
  App app({.beforeStart = [] { app::deviceName = "Win32"; }});
  play(app);
  app.key("right");
  app.key("right");  // too soon
  app.advance(600ms);
  EXPECT_EQ(position(app), "1/1");
  app.key("left");
  app.advance(600ms);
  EXPECT_EQ(position(app), "0");
  EXPECT_FALSE(app.find("creator/assets/rec_btn.png"));
  // Escape does what the edit button does: it returns to the comic's workspace.
  app.key("escape");
  EXPECT_EQ(app.screen(), "creator.work_space_comic");
}
