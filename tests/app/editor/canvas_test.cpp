// The positions of elements in the three workspaces, the limits for dragging them, and what is stored.
#include "app/editor/clipboard.h"
#include "app/editor/editor.h"
#include "tests/app/editor/project.h"
#include "tests/support/app.h"

using namespace engine;

namespace {

constexpr auto fox = "Assets/Animals/fox.png";  // 140 x 140

// Opens a book with a single element.
void open(App& app, const std::string& type, int row, double x, double y) {
  app.run(
      [](std::string type, int row, double x, double y) {
        auto& workspace = app::editor::workspaceOf(type);
        sample::openEmptyProject(workspace, 2);
        ASSERT_TRUE(writeFile(documents / fox, *readFile("creator/asset_delete.png")));
        const auto& in = app::editor::frame[0][row].back();
        app::editor::arr[0][row] = {sample::pictureOf(fox, x, y, in)};
        app::editor::arr[0][row][0].frameNum = int(app::editor::frame[0][row].size());
        goTo(app::creator::bookTypeOf(app::bookType).workspace);
      },
      type, row, x, y);
}

std::pair<double, double> storedPosition(App& app, int row) {
  return app.run(
      [](int row) {
        auto& element = app::editor::arr[0][row][0];
        return std::pair(element.x, element.y);
      },
      row);
}

void doubleTap(App& app, double x, double y) {
  app.touch(x, y);
  app.touch(x, y);
  app.advance(600ms);
}

}  // namespace

TEST(Canvas, PlacesAndDragsElementsInEveryType) {
  struct Case {
    const char* type;
    int row;
    double x, y;              // stored
    double smallX, smallY;    // in the overview
    double largeX, largeY;    // in the edit view
    Box limits;               // for the element's centre, on the canvas
    double originX, originY;  // where the stored position (0, 0) is on the canvas
  };
  const Case cases[] = {
      {"Comic Book", 1, 700, 428, 622.2, 534.016, 700, 428, {467, 132, 1064, 724}, 0, 0},
      {"Single Panel Book", 0, 256, 256, 0, 0, 512, 428, {211, 152, 813, 704}, 256, 172},
      {"Greeting", 0, 512, 300, 512.032, 259.8, 512, 472, {-40, 132, 1064, 724}, 0, 172},
  };
  for (auto& c : cases) {
    SCOPED_TRACE(c.type);
    App app;
    open(app, c.type, c.row, c.x, c.y);
    ObjectSnapshot object = app.find(fox);
    if (c.smallX) {
      EXPECT_NEAR(object.x, c.smallX, 0.001);
      EXPECT_NEAR(object.y, c.smallY, 0.001);
      doubleTap(app, c.smallX, c.smallY);
      object = app.find(fox);
    }
    EXPECT_EQ(std::pair(object.x, object.y), std::pair(c.largeX, c.largeY));

    app.touch(fox);  // a touch alone doesn't move it
    EXPECT_EQ(storedPosition(app, c.row), std::pair(c.x, c.y));
    app.drag({{c.largeX, c.largeY}, {-900, -900}});
    EXPECT_EQ(storedPosition(app, c.row), std::pair(c.limits.left - c.originX, c.limits.top - c.originY));
    object = app.find(fox);
    app.drag({{std::max(object.x, c.limits.left + 60), object.y + 60}, {1900, 1900}});
    EXPECT_EQ(storedPosition(app, c.row), std::pair(c.limits.right - c.originX, c.limits.bottom - c.originY));
  }
}

TEST(Canvas, MovesOnlyUnpinnedElementsOfTheOpenFrame) {
  App app;
  open(app, "Comic Book", 0, 700, 430);
  doubleTap(app, 300, 200);  // the left frame; the fox is in the right one
  app.drag({{700, 430}, {800, 500}});
  EXPECT_EQ(storedPosition(app, 0), std::pair(700.0, 430.0));

  app.touch("creator/next.png");
  app.drag({{700, 430}, {800, 500}});
  EXPECT_EQ(storedPosition(app, 0), std::pair(800.0, 500.0));
  app.run([] { app::editor::rowElements()[0].isLocked = true; });
  app.drag({{800, 500}, {700, 430}});
  app.advance(300ms);
  EXPECT_EQ(storedPosition(app, 0), std::pair(800.0, 500.0));
  EXPECT_EQ(app.toasts(),
            Texts{"The selected item is currently pinned. If you want to move it, please unpin it."});
}

TEST(Canvas, AssignsElementsToFramesByPositionAfterALayoutChange) {
  App app;
  open(app, "Comic Book", 0, 800, 400);
  app.run([] {
    using namespace app::editor;
    auto& element = arr[0][0][0];
    element.frame = comicPageLayout[0][0][0];  // its frame was small, and is now part of a wide one
    frame[0] = comicPageLayout[3];
    showPageOverview();
    EXPECT_TRUE(std::ranges::any_of(inside::allObjects(), [&](auto& object) {
      return object.content == element.object && object.onScreen;
    }));
    element.frame = comicPageLayout[3][0][0];  // its frame was wide, and is now split
    element.frameNum = 1;
    frame[0] = comicPageLayout[0];
    showPageOverview();
    std::vector<double> empty;  // x positions of the empty frames in the upper row
    for (auto& object : inside::allObjects())
      if (object.content == "creator/empty_frame.png" && object.onScreen && object.y < centreY)
        empty.push_back(object.x);
    ASSERT_EQ(empty.size(), 1u);
    EXPECT_LT(empty[0], centreX);
  });
  doubleTap(app, 662, 235);
  app.drag({{800, 400}, {700, 400}});
  EXPECT_EQ(storedPosition(app, 0), std::pair(700.0, 400.0));
}

TEST(Canvas, KeepsElementsAndViewsConsistent) {
  App app;
  open(app, "Single Panel Book", 0, 256, 256);
  app.run([] {
    using namespace app::editor;
    auto row = [] {  // returns the element in each slot
      std::string all;
      for (std::size_t slot = 0; slot < rowElements().size(); ++slot) {
        const auto& element = rowElements()[slot];
        all += element.kind() == Kind::none ? "-"
               : element.isBorder()         ? "B"
               : element.isText             ? element.textstr
                                            : "fox";
        EXPECT_EQ(bool(elementViews[slot]), element.kind() != Kind::none);
        EXPECT_TRUE(element.kind() == Kind::none || element.index == int(slot) + 1);
      }
      return all;
    };
    addElement(sample::pictureOf("Common/Frames/gold.png", 0, 0, {}), ElementSource::picture);
    select(addElement(sample::textOf("T", 0, 0, {}), ElementSource::text));
    EXPECT_EQ(row(), "fox-TB");
    moveToFront(0);
    EXPECT_EQ(row(), "--T-foxB");
    EXPECT_EQ(selectedRecord()->textstr, "T");
    removeElement(selectedElement);
    EXPECT_EQ(selectedElement, noElement);
    EXPECT_EQ(lastFrameElement(), 4);
    showFrameEditing();
    EXPECT_EQ(row(), "foxB");
  });
}

// While one of many elements is dragged, the elements below it are cached as one picture, and those above it
// as another one.
TEST(Canvas, ADraggedElementKeepsItsZOrderAmongHundreds) {
  App app;
  open(app, "Comic Book", 0, 700, 430);
  app.run([] {
    using namespace app::editor;
    for (int i = 0; i < 100; ++i)
      arr[0][0].push_back(
          sample::textOf("T" + std::to_string(i), 30 + i / 10 * 45, 200 + i % 10 * 45, frame[0][0][0]));
  });
  doubleTap(app, 300, 200);
  auto order = [&] {
    std::string all;
    for (auto& object : app.findAll())
      if (object.content.starts_with("T") && object.content.size() < 4) all += object.content;
    return all;
  };
  const std::string before = order();
  const ObjectSnapshot dragged = app.find("T42");
  app.finger(1, Phase::began, dragged.x, dragged.y);
  app.finger(1, Phase::moved, dragged.x + 50, dragged.y);
  app.run([] { app::editor::addElement(sample::textOf("T!", 0, 0, {}), app::editor::ElementSource::text); });
  app.finger(1, Phase::moved, dragged.x + 90, dragged.y);
  EXPECT_EQ(app.find("T42").x, dragged.x + 90);
  app.finger(1, Phase::ended, dragged.x + 90, dragged.y);
  // The last "T42" is the text box: it shows the text of the selected element.
  EXPECT_EQ(order(), before + "T!T42");
}

TEST(Canvas, KeepsTheSelectionBoxOnTopAndTheSelectionDuringADrag) {
  App app;
  open(app, "Single Panel Book", 0, 100, 100);
  app.run([] {
    using namespace app::editor;
    for (int i = 0; i < 50; ++i)
      arr[0][0].push_back(sample::textOf("T" + std::to_string(i), 30 + i * 9, 450, frame[0][0][0]));
    showFrameEditing();
  });
  const ObjectSnapshot start = app.find(fox);
  app.drag({{start.x, start.y}, {start.x + 30, start.y}});
  app.run([] {  // the selection box is on top
    const auto& parts = Group(app::editor::selectedView()->shown.parent()).children();
    EXPECT_EQ(app::editor::slotOf(parts.back()), app::editor::noElement);
  });

  app.run([] {
    app::editor::copyElement();
    app::editor::pasteElement();
  });
  // The child puts a finger on the fox while the pasted copy is still growing to its full size.
  app.finger(1, Phase::began, start.x + 30, start.y);
  app.advance(800ms);
  app.finger(1, Phase::moved, start.x + 60, start.y);
  app.finger(1, Phase::ended, start.x + 60, start.y);
  EXPECT_EQ(app.run([] { return app::editor::selectedElement; }), 0);
}

TEST(Canvas, DragsOnlyWithTheLastFinger) {
  App app;
  open(app, "Comic Book", 0, 700, 430);
  app.run([] {
    app::editor::arr[0][0] = {sample::textOf("One", 100, 300, app::editor::frame[0][0][0]),
                              sample::textOf("Two", 300, 300, app::editor::frame[0][0][0])};
  });
  doubleTap(app, 300, 200);
  const ObjectSnapshot one = app.find("One"), two = app.find("Two");
  app.finger(1, Phase::began, one.x, one.y);
  app.finger(1, Phase::moved, one.x, one.y + 100);
  app.finger(2, Phase::began, two.x, two.y);
  app.finger(1, Phase::moved, one.x, one.y + 110);
  app.finger(2, Phase::moved, two.x, two.y + 50);
  for (int finger : {1, 2}) app.finger(finger, Phase::ended, one.x, one.y);
  auto heights = [] { return std::pair(app::editor::arr[0][0][0].y, app::editor::arr[0][0][1].y); };
  EXPECT_EQ(app.run(heights), std::pair(400.0, 350.0));
  EXPECT_EQ(app.find("One").y, one.y + 100);
}

TEST(Canvas, KeepsADraggedElementVisibleWhileAnotherFingerScrolls) {
  App app;
  open(app, "Greeting", 0, 512, 700);
  doubleTap(app, 512, 400);
  auto scroll = [&](double to, int finger) {
    const ObjectSnapshot knob = app.find("creator/scroll.png");
    app.drag({{knob.x, knob.y}, {knob.x, to}}, 200ms, finger);
  };
  scroll(900, 1);
  app.finger(1, Phase::began, 512, 360);
  scroll(0, 2);
  app.finger(1, Phase::moved, 512, 5);
  EXPECT_EQ(storedPosition(app, 0), std::pair(512.0, 30.0 - 70));  // a part of it can still be touched

  const ObjectSnapshot add = app.find("creator/add_new.png");
  for (auto phase : {Phase::began, Phase::ended}) app.finger(2, phase, add.x, add.y);
  app.finger(1, Phase::moved, 513, 5);
  // The shelf with new elements is still open, and hides this button.
  EXPECT_FALSE(app.find("creator/zoom_out_button.png").onScreen);
}

TEST(Canvas, ScrollsAPageThatIsHigherThanItsVisiblePart) {
  App app;
  open(app, "Greeting", 0, 512, 600);
  doubleTap(app, 512, 400);
  EXPECT_FALSE(app.find(fox).onScreen);
  ObjectSnapshot knob = app.find("creator/scroll.png");
  app.drag({{knob.x, knob.y}, {knob.x, 900}});
  EXPECT_TRUE(app.shows("creator/down.jpg"));
  EXPECT_EQ(app.find(fox).y, 172 + 600 - 512);
  EXPECT_EQ(storedPosition(app, 0), std::pair(512.0, 600.0));
  app.drag({{512, 260}, {512, 360}});
  EXPECT_EQ(storedPosition(app, 0), std::pair(512.0, 700.0));

  // A new element is placed at the top of the visible part.
  app.run([] {
    using namespace app::editor;
    int slot = addElement(sample::pictureOf("Assets/Animals/fox.png", 0, 0, {}), ElementSource::picture);
    EXPECT_EQ(rowElements()[slot].y, 512 + 10 + 70);
  });
}
