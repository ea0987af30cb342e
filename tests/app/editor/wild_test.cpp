// Children who hit everything, everywhere, at once.
#include "app/creator/files.h"
#include "app/creator/helpAnimation.h"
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
        sample::open(workspace, 3);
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
              for (auto& element : elements) element.frameNum = in.frameX > 500 ? 2 : 1;
            }
        setPhotoSources({.library = [](auto answer) { answer(readFile("creator/2.jpg")); }});
        goTo(app::creator::screensOf(app::bookType).workspace);
      },
      type);
}

// Wild children delete more than they add.
void addThings() {
  using namespace app::editor;
  if (whichMode != Mode::onePanel) return;
  for (auto& element :
       {sample::pictureOf("Assets/Animals/fox.png", 0, 0, {}), sample::textOf("Hello", 0, 0, {}),
        sample::pictureOf("Assets/Gone/cat.png", 0, 0, {})})
    addElement(element, element.isText ? Arrival::text : Arrival::picture);
}

// A hundred touches and keys a second.
void goWild(int seconds) {
  static constexpr const char* keys[] = {"left", "right", "home", "escape", "deleteForward",
                                         "s",    "c",     "v",    "a",      "enter"};
  for (int i = 0; i < seconds * 100; ++i) {
    const double x = random(0, 1023), y = random(0, random(0, 1) ? 683 : 171);  // there stand the tools
    const int what = random(1, 20);
    if (i % 70 == 0) app::creator::rebuildAssetShelf();  // as when a pack has arrived
    if (i % 200 == 0)
      addThings();
    else if (what == 1)
      inside::press({.name = keys[random(0, 9)], .control = random(0, 1) == 1});
    else if (what < 6)
      inside::drag({{x, y}, {random(0, 1023), random(0, 683)}}, 100ms);
    else
      inside::touch(x, y);
    inside::pass(10ms);
    const std::string workspace = app::creator::screensOf(app::bookType).workspace;
    if (currentScreen() == workspace) continue;
    app::projectName = "Sample";
    goTo(workspace);
  }
}

}  // namespace

TEST(Wild, LeavesABookThatSavesAndOpensAsItWas) {
  const char* minutes = std::getenv("WILD_MINUTES");  // the more the wilder
  const int seconds = minutes ? 60 * std::atoi(minutes) : 20;
  for (std::string type : {"Comic Book", "Single Panel Book", "Greeting"})
    for (bool isDesktop : {false, true}) {
      SCOPED_TRACE(type + (isDesktop ? " on the desktop" : ""));
      App app({.beforeStart = isDesktop ? [] { app::deviceName = "Win32"; } : [] {}});
      open(app, type);
      app.run([](int seconds) { goWild(seconds); }, seconds);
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
