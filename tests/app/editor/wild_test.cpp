// Random input with several fingers and keys on the whole editor.
#include "app/creator/files.h"
#include "app/creator/shared.h"
#include "app/editor/borders.h"
#include "app/editor/effects.h"
#include "tests/app/editor/project.h"
#include "tests/support/app.h"

using namespace engine;

namespace {

void open(App& app, const std::string& type) {
  app.run(
      [](std::string type) {
        using namespace app::editor;
        auto& workspace = workspaceOf(type);
        sample::openEmptyProject(workspace, 3);
        app::isShowFrame = "true";
        for (auto file : {"Assets/Animals/fox.png", "Common/Frames/gold.png"})
          EXPECT_TRUE(writeFile(documents / file, *readFile("creator/asset_delete.png")));
        for (auto& page : frame)
          for (auto& row : page)
            for (auto& in : row) {
              auto& elements = arr[&page - frame.data()][&row - page.data()];
              const double x = in.frameX + 200;
              elements.push_back(sample::pictureOf("Assets/Animals/fox.png", x, 300, in));
              elements.push_back(sample::pictureOf("Assets/Gone/cat.png", x + 60, 350, in));
              elements.push_back(sample::textOf("Hello", x, 250, in));
              for (auto& element : elements) element.frameNum = element.frame.frameX > 500 ? 2 : 1;
            }
        setPhotoSources({.library = [](auto answer) { answer(readFile("creator/2.jpg")); }});
        goTo(app::creator::bookTypeOf(app::bookType).workspace);
      },
      type);
}

// Touches a visible object, preferably one that has just appeared, since most of those are buttons.
void touchSomething() {
  static std::map<std::string, ObjectSnapshot> before;
  std::map<std::string, ObjectSnapshot> visible, appeared;
  for (auto& seen : inside::allObjects())
    if (seen.onScreen && !seen.covered && seen.bounds.top > 0) visible[seen.content] = seen;
  for (auto& [what, seen] : visible)
    if (!before.contains(what)) appeared[what] = seen;
  before = visible;
  auto& candidates = appeared.empty() ? visible : appeared;
  if (candidates.empty()) return;
  const Box& box = std::next(candidates.begin(), random(0, int(candidates.size()) - 1))->second.bounds;
  inside::touch((box.left + box.right) / 2, (box.top + box.bottom) / 2);
}

// Adds elements or opens a shelf, since random taps delete more than they add, and seldom reach some shelves.
void addElementsOrOpenShelf() {
  using namespace app::editor;
  const bool isEditing = whichMode == Mode::onePanel;
  const int what = random(1, 3);
  if (what == 1 && isBookFrameEnable && isEditing == workspace->startsEditing) return showBorderShelf();
  if (!isEditing || elementViews.size() > 20) return;
  auto fox = sample::pictureOf("Assets/Animals/fox.png", 0, 0, {});
  fox.effect = {.isAnimated = "true", .effectName = "Move"};
  addElement(sample::textOf("Hello", 0, 0, {}), ElementSource::text);
  addElement(sample::pictureOf("Assets/Gone/cat.png", 0, 0, {}), ElementSource::picture);
  select(addElement(fox, ElementSource::picture));
  if (what == 2 && workspace->hasEffects) openAnimationShelf();
}

// Lifts the fingers and waits until nothing moves. Then checks that the screen shows each element of the open
// row as the project stores it.
void expectViewsMatchRecords() {
  using namespace app::editor;
  for (int finger : {1, 2}) touchEvent(finger, Phase::ended, 5, 600);
  inside::advance(1500ms);
  if (whichMode != Mode::onePanel || animationModeOn) return;
  for (std::size_t slot = 0; slot < elementViews.size(); ++slot) {
    const Object& shown = elementViews[slot].shown;
    const auto& element = rowElements()[slot];
    ASSERT_EQ(shown.exists(), element.kind() != Kind::none);
    if (!shown.exists()) continue;
    EXPECT_TRUE(shown.visible());
    EXPECT_NEAR(shown.x(), editMapping().toCanvasX(element.x), 0.01);
    EXPECT_NEAR(shown.y(), editMapping().toCanvasY(element.y), 0.01);
    EXPECT_NEAR(shown.xScale(), element.xScale, 0.01);
    EXPECT_NEAR(shown.alpha(), element.alpha, 0.01);
  }
}

// Touches the screen and presses keys at random, a hundred times per second.
void touchAtRandom(int seconds) {
  static constexpr const char* keys[] = {"left", "right", "home", "escape", "deleteForward",
                                         "s",    "c",     "v",    "a",      "enter"};
  for (int i = 0; i < seconds * 100; ++i) {
    const double x = random(0, 1023), y = random(0, random(0, 1) ? 683 : 171);  // often where the tools are
    const int what = random(1, 20);
    if (i % 50 == 49) expectViewsMatchRecords();
    if (i % 70 == 0) app::creator::rebuildAssetShelf();  // the app does this after each download of a pack
    if (i % 300 == 0)
      addElementsOrOpenShelf();
    else if (what == 1)
      inside::press({.name = keys[random(0, 9)], .control = random(0, 1) == 1});
    else if (what == 2)  // a second finger, which may stay down
      touchEvent(2, Phase(random(0, 2)), x, y);
    else if (what < 5)
      inside::drag({{x, y}, {random(0, 1023), random(0, 683)}}, 100ms);
    else if (what < 13)
      touchSomething();
    else
      inside::touch(x, y);
    inside::advance(10ms);
    if (app::editor::whichMode == app::editor::Mode::onePanel) {
      ASSERT_EQ(app::editor::elementViews.size(), app::editor::rowElements().size());
    }
    const std::string workspace = app::creator::bookTypeOf(app::bookType).workspace;
    if (currentScreen() == workspace) continue;
    app::projectName = "Sample";
    goTo(workspace);
  }
}

}  // namespace

TEST(Wild, SavesAndLoadsTheBookUnchanged) {
  const char* minutes = std::getenv("WILD_MINUTES");  // for a longer test
  const int rounds = minutes ? 3 * std::atoi(minutes) : 1;
  for (std::string type : {"Comic Book", "Single Panel Book", "Greeting"})
    for (bool isDesktop : {false, true}) {
      SCOPED_TRACE(type + (isDesktop ? " on the desktop" : ""));
      App app({.beforeStart = isDesktop ? [] { app::deviceName = "Win32"; } : [] {}});
      open(app, type);
      for (int round = 0; round < rounds; ++round) app.run([] { touchAtRandom(20); });
      app.run([] {
        using namespace app::creator;
        EXPECT_TRUE(globalSaveProject());
        const auto before = createStringToPublish();
        EXPECT_TRUE(loadProject("Project/anna/Sample"));
        const auto after = createStringToPublish();
        EXPECT_EQ(after.projectArrString, before.projectArrString);
        EXPECT_EQ(after.projectFrameString, before.projectFrameString);
      });
    }
}
