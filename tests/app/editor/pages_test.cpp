// Turning, inserting, deleting and clearing pages; navigation; and leaving the book.
#include "app/editor/pages.h"
#include "app/creator/files.h"
#include "app/editor/editor.h"
#include "tests/app/editor/project.h"
#include "tests/support/app.h"

using namespace engine;

namespace {

// Opens a book whose pages say their number.
void open(App& app, const std::string& type, int pages) {
  app.run(
      [](std::string type, int pages) {
        sample::openEmptyProject(app::editor::workspaceOf(type), pages);
        for (int page = 0; page < pages; ++page)
          app::editor::arr[page][0] = {sample::textOf("This is page " + std::to_string(page + 1), 200, 300,
                                                      app::editor::frame[page][0][0])};
        goTo(app::creator::bookTypeOf(app::bookType).workspace);
      },
      type, pages);
  app.advance(600ms);
}

std::string position(App& app) {
  return app.run([] {
    using namespace app::editor;
    return std::to_string(currentPage + 1) + "." + std::to_string(currentRow + 1) + "." +
           std::to_string(currentFrame + 1);
  });
}

void doubleTap(App& app, double x, double y) {
  app.touch(x, y);
  app.touch(x, y);
  app.advance(600ms);
}

}  // namespace

TEST(Pages, AreTurnedInsertedAndDeleted) {
  App app;
  open(app, "Comic Book", 8);
  EXPECT_FALSE(app.shows("creator/prev.png"));
  app.touch("creator/next.png");
  app.touch("creator/next.png");  // too early after the last touch
  EXPECT_TRUE(app.shows("This is page 2"));
  EXPECT_LT(app.find("Page 3").bounds.right, app.find("Page 4").bounds.left);
  app.touch("Page 4");
  EXPECT_TRUE(app.shows("This is page 4"));

  app.touch("creator/page_options.png");
  app.advance(600ms);
  app.touch("creator/insert_button.png");
  app.touch("creator/insert_button.png");  // an accidental second tap
  app.advance(600ms);
  EXPECT_EQ(position(app), "5.1.1");
  app.touch("creator/templates/icon4.png");
  app.touch("creator/templates/icon4.png");  // must not count as a double tap on the frame below
  app.touch("creator/close.png");
  app.advance(600ms);
  app.touch("creator/next.png");
  EXPECT_TRUE(app.shows("This is page 5"));
  app.advance(600ms);
  EXPECT_TRUE(app.shows("Page 6"));  // the page strip has scrolled

  app.touch("creator/prev.png");
  app.touch("creator/page_options.png");
  app.advance(600ms);
  app.touch("creator/delete_button.png");  // an empty page, deleted without a question
  app.touch("creator/delete_button.png");
  app.advance(600ms);
  EXPECT_TRUE(app.shows("This is page 4"));
  app.touch("creator/page_options.png");
  app.advance(600ms);
  app.touch("creator/clear_button.png");
  app.advance(1200ms);
  app.touch("creator/yes_final.png");
  EXPECT_FALSE(app.shows("This is page 4"));

  // Waits until the pictures are unpacked. Otherwise the failure could hit one of their files.
  app.settle();
  app.failDiskOperation(1);
  app.run([] { app::editor::insertPage(); });
  EXPECT_EQ(app.run([] { return app::editor::arr.size(); }), 8u);
  app.advance(300ms);
  EXPECT_TRUE(app.toasts().back().starts_with("The pages could not be moved."));
}

TEST(Pages, AskBeforeWorkIsLost) {
  for (std::string type : {"Comic Book", "Single Panel Book", "Greeting"}) {
    for (std::string button : {"creator/delete_button.png", "creator/clear_button.png"}) {
      SCOPED_TRACE(type + " " + button);
      App app;
      open(app, type, 2);
      auto answer = [&](const std::string& word) {
        if (!app.shows("creator/insert_button.png"))
          app.touch(app.shows("creator/page_options.png") ? "creator/page_options.png" : app.run([] {
            return std::string(app::editor::workspace->optionsButton);
          }));
        app.advance(600ms);
        app.touch(button);
        app.advance(1200ms);
        EXPECT_TRUE(app.shows("This is page 1"));
        app.touch("creator/" + word + ".png");
        app.advance(600ms);
      };
      answer("no");
      EXPECT_TRUE(app.shows("This is page 1"));
      answer("yes_final");
      EXPECT_FALSE(app.shows("This is page 1"));
    }
  }
}

TEST(Pages, IgnoreATapOnADeleteButtonThatHasJustAppeared) {
  App app;
  open(app, "Greeting", 2);
  app.touch("creator/page_options.png");
  app.advance(600ms);
  const ObjectSnapshot at = app.find("creator/delete_button.png");
  app.touch("creator/close.png");
  app.advance(1500ms);
  // The child taps on the page strip, and opens the page options. They replace the strip, so the next tap in
  // the same place hits the delete button.
  app.touch(at.x, at.y);
  app.touch(982, 42);
  app.advance(600ms);
  app.touch(at.x, at.y);
  app.advance(600ms);
  EXPECT_FALSE(app.shows("creator/yes_final.png"));
  app.advance(1s);
  app.touch(at.x, at.y);
  app.advance(600ms);
  EXPECT_TRUE(app.shows("creator/yes_final.png"));
}

TEST(Pages, CanBeInsertedIntoAnEmptyBook) {
  for (std::string type : {"Comic Book", "Single Panel Book", "Greeting"}) {
    SCOPED_TRACE(type);
    App app;
    open(app, type, 0);
    app.touch("creator/save_button.png");
    app.touch("creator/page_options.png");
    app.advance(600ms);
    app.touch("creator/insert_button.png");
    app.advance(600ms);
    EXPECT_EQ(position(app), "1.1.1");
    doubleTap(app, 300, 300);
    EXPECT_EQ(app.run([] { return app::editor::whichMode == app::editor::Mode::onePanel; }), true);
  }
}

TEST(Pages, CannotAllBeDeleted) {
  App app;
  open(app, "Greeting", 2);
  app.run([] { app::editor::deletePage(); });
  EXPECT_TRUE(app.shows("This is page 2"));
  app.run([] { app::editor::deletePage(); });
  app.advance(300ms);
  EXPECT_TRUE(app.shows("Can't delete it as this is the only page in your book."));
  EXPECT_TRUE(app.shows("This is page 2"));
}

TEST(Pages, AreNavigatedFrameByFrame) {
  struct Case {
    const char* type;
    Texts positions;
  };
  for (auto [type, positions] :
       {Case{"Comic Book", {"1.1.1", "1.1.2", "1.2.1", "2.1.1", "2.1.2", "2.2.1"}},
        Case{"Single Panel Book", {"1.1.1", "2.1.1"}}, Case{"Greeting", {"1.1.1", "2.1.1"}}}) {
    SCOPED_TRACE(type);
    App app;
    open(app, type, 2);
    app.run([] {
      using namespace app::editor;
      if (!workspace->isComic()) return;
      for (auto& page : frame) page = comicPageLayout[2];
      showPageOverview();
    });
    if (type != "Single Panel Book"s) doubleTap(app, 300, 200);
    Texts seen;
    for (std::size_t i = 0; i < positions.size(); ++i) {
      seen.push_back(position(app));
      app.touch("creator/next.png");
      app.advance(600ms);
    }
    EXPECT_EQ(seen, positions);
    EXPECT_EQ(position(app), positions.back());
    EXPECT_TRUE(app.toasts().back().starts_with("This is the last"));
    while (app.shows("creator/prev.png")) {
      EXPECT_EQ(position(app), positions.back());
      positions.pop_back();
      app.touch("creator/prev.png");
      app.advance(600ms);
    }
    EXPECT_EQ(position(app), "1.1.1");
    if (type == "Single Panel Book"s) continue;
    app.touch("creator/zoom_out_button.png");
    app.advance(600ms);
    EXPECT_TRUE(app.shows("Page 2"));
  }
}

TEST(Pages, AreSavedWhenTheAppExits) {
  for (std::string left : {"", "creator/preview_button.png"}) {
    App app;
    open(app, "Comic Book", 2);
    app.touch(left.empty() ? "Page 2" : left);
    app.advance(1s);
    app.end();
    app.start();
    EXPECT_TRUE(app.run([] {
      using namespace app;
      return creator::loadProject("Project/anna/Sample") && editor::arr.size() == 2 &&
             editor::arr[1][0].at(0).textstr == "This is page 2";
    })) << left;
  }
}

TEST(Pages, OpenAnEmptyFrameWithOneTap) {
  App app;
  open(app, "Comic Book", 1);
  app.touch(367, 235);  // this frame has a text, so it needs a double tap
  app.advance(600ms);
  ASSERT_TRUE(app.shows("creator/empty_frame.png"));
  app.touch(661, 533);
  app.advance(600ms);
  EXPECT_EQ(position(app), "1.2.2");
  EXPECT_FALSE(app.shows("creator/empty_frame.png"));
}
