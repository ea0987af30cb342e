// Borders around pages, if a course allows them.
#include "app/editor/borders.h"
#include "tests/app/editor/project.h"
#include "tests/support/app.h"

using namespace engine;

namespace {

constexpr auto animals = "Common/Frames/Animals.png", autumn = "Common/Frames/Autumn.png",
               moon = "Common/Frames/Space/Moon.png";

void open(App& app, const std::string& type, const std::vector<std::string>& files) {
  app.run(
      [](std::string type, std::vector<std::string> files) {
        using namespace app::editor;
        sample::openEmptyProject(workspaceOf(type), 1);
        app::isShowFrame = "true";
        for (auto& file : files)
          // `autumn` gets a picture of another size, because borders may have any size.
          EXPECT_TRUE(writeFile(
              documents / file,
              *readFile(file == autumn ? "creator/folder.png" : "creator/Common/Frames/Animals.png")));
        arr[0][0] = {sample::textOf("Hello", 200, 200, frame[0][0][0])};
        goTo(app::creator::bookTypeOf(app::bookType).workspace);
      },
      type, files);
  app.advance(1s);
}

// Returns the elements of the page in z-order.
Texts elements(App& app) {
  return app.run([] {
    Texts all;
    for (auto& element : app::editor::arr[app::editor::currentPage][0])
      all.push_back(element.isText ? element.textstr : element.object);
    EXPECT_EQ(all.size(), app::editor::elementViews.size());
    return all;
  });
}

}  // namespace

TEST(Borders, CoverTheirPageAndAreReplacedMirroredAndDeleted) {
  for (std::string type : {"Single Panel Book", "Greeting"}) {
    SCOPED_TRACE(type);
    App app;
    open(app, type, {animals, autumn, "Common/Frames/photo.jpg"});
    app.run([] { app::editor::showBorderOptions(); });
    app.advance(600ms);
    app.touch("creator/delete_button.png");  // there is no border yet
    EXPECT_EQ(elements(app), Texts{"Hello"});
    app.touch("creator/replace.png");
    app.advance(600ms);
    EXPECT_FALSE(app.shows("Common/Frames/photo.jpg"));
    const ObjectSnapshot item = app.find(animals);
    app.drag({{item.x, item.y}, {item.x, item.y + 16}});  // a drag doesn't choose the border
    app.touch(animals);
    app.touch(autumn);
    EXPECT_EQ(elements(app), (Texts{"Hello", autumn}));
    const Box page = app.find(type == "Greeting" ? "creator/2.jpg" : "creator/single_panel.png").bounds;
    const ObjectSnapshot border = app.findAll(autumn).front();
    EXPECT_NEAR(border.bounds.left, page.left, 0.1);
    EXPECT_NEAR(border.bounds.bottom, page.bottom, 0.1);

    app.run([] { app::editor::showBorderOptions(); });
    app.advance(600ms);
    app.touch("creator/flip_x_button.png");
    EXPECT_EQ(app.findAll(autumn).front().xScale, -border.xScale);
    EXPECT_LT(app.run([] { return app::editor::rowElements()[1].xScale; }), 0);
    app.touch("creator/delete_button.png");
    EXPECT_EQ(elements(app), Texts{"Hello"});
  }
}

TEST(Borders, AreOfferedForEachNewPageAndInFolders) {
  App app;
  open(app, "Greeting", {animals, moon});
  app.touch("creator/page_options.png");
  app.advance(600ms);
  app.touch("creator/insert_button.png");
  app.advance(600ms);
  EXPECT_FALSE(app.shows(animals));  // if there are folders, only these are shown
  app.touch("creator/folder.png");
  app.advance(400ms);
  app.touch(moon);
  EXPECT_EQ(elements(app), Texts{moon});
  app.touch("creator/back_button.png");
  // The folders have only just appeared. They ignore this touch, since it may be the end of a double tap on
  // the back button.
  app.touch("Space");
  EXPECT_TRUE(app.shows("creator/folder.png"));
  app.touch("creator/close.png");
  app.advance(600ms);
  EXPECT_TRUE(app.shows("Page 2"));
}
