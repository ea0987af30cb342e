// Keyboard shortcuts of the desktop build, and the ways to leave a book.
#include "app/PlotGenerator/plot_generator_handler.h"
#include "app/creator/files.h"
#include "app/editor/editor.h"
#include "app/editor/effects.h"
#include "app/editor/pages.h"
#include "tests/app/editor/project.h"
#include "tests/support/app.h"

using namespace engine;

namespace {

// Sends keys and touches to the running app and checks the page, the messages, the questions and
// the stored files that result. The open function saves a book of two pages before it enters the
// workspace, so each test starts without unsaved changes. The Keys tests set the device name to
// that of the desktop build before the app starts, while the Leaving tests use only touches.
// Whether a key has an effect depends on what is open at that moment: a zoomed frame, a question,
// a text field or the plot generator.
void open(App& app, const std::string& type) {
  app.run(
      [](std::string type) {
        sample::openEmptyProject(app::editor::workspaceOf(type), 2);
        EXPECT_TRUE(app::creator::writeAllFiles());
        goTo(app::creator::bookTypeOf(app::bookType).workspace);
      },
      type);
  app.advance(1s);
}

// Waits after the key, because the app ignores a key that follows too soon after another. Tests
// that want this effect call app.key directly.
void press(App& app, const Key& key) {
  app.key(key);
  app.advance(600ms);
}
const Key controlS{.name = "s", .control = true}, next{.name = "right"}, escape{.name = "escape"};

int page(App& app) {
  // Counts from 1, like the label "Page 2" in the app.
  return app.run([] { return app::editor::currentPage + 1; });
}

}  // namespace

TEST(Keys, TurnPagesZoomOutAndSave) {
  App app({.beforeStart = [] { app::deviceName = "Win32"; }});
  open(app, "Comic Book");
  app.key(next);
  // The app ignores this key, because it follows too soon after the last one.
  app.key(Key{.name = "left"});
  app.advance(600ms);
  EXPECT_EQ(page(app), 2);
  press(app, controlS);
  EXPECT_EQ(app.toasts().size(), 1u);
  // The message about saving has to disappear first, because the next check compares the whole
  // list of toasts.
  app.advance(6s);

  // Two touches on a frame open it for editing.
  app.touch(300, 200);
  app.touch(300, 200);
  app.advance(600ms);
  EXPECT_TRUE(app.shows("creator/zoom_out_button.png"));
  press(app, controlS);
  EXPECT_EQ(app.toasts(), Texts{"You need to zoom-out for saving this project."});
  press(app, escape);
  EXPECT_TRUE(app.shows("creator/home_button.png"));
  EXPECT_TRUE(app.shows("Page 2"));
  // Changes the book without saving it. Otherwise Escape would leave without asking, and the
  // question expected below wouldn't appear.
  app.run([] { app::editor::arr.front().front().resize(1, sample::textOf("New", 99, 300, {})); });
  press(app, escape);  // for two seconds after zooming out, Escape doesn't leave the book
  EXPECT_FALSE(app.shows("creator/yes.png"));
  app.advance(2s);
  press(app, escape);
  EXPECT_TRUE(app.shows("creator/yes.png"));
  // While the question is open, the arrow keys turn no pages. Once it is closed, the same key goes
  // from page 2 to page 1.
  press(app, Key{.name = "left"});
  EXPECT_EQ(page(app), 2);
  app.touch("creator/close.png");
  press(app, Key{.name = "left"});
  EXPECT_EQ(page(app), 1);
}

TEST(Keys, DeleteNoElementWhileTheChildIsTyping) {
  App app({.beforeStart = [] { app::deviceName = "Win32"; }});
  open(app, "Single Panel Book");
  app.run([] {
    using namespace app::editor;
    addElement(sample::textOf("Hello", 0, 0, {}), ElementSource::text);
    // The picture gets index 1 and stays selected, so a Delete key that wasn't left to the text
    // field would remove it.
    select(addElement(sample::pictureOf("Assets/Gone/fox.png", 0, 0, {}), ElementSource::picture));
    openAnimationShelf();
  });
  app.advance(600ms);
  auto elementCount = [&] {
    return app.run([] {
      // Counts only the views that convert to true, so an empty entry isn't taken for an element.
      return std::ranges::count_if(app::editor::elementViews, &app::editor::ElementView::operator bool);
    });
  };
  const Key remove{.name = "deleteForward"};
  app.touch("Duration");
  press(app, remove);
  // The Home key must stay with the text field too, and not open the question about leaving.
  press(app, Key{.name = "home"});
  EXPECT_EQ(elementCount(), 2);
  EXPECT_FALSE(app.shows("creator/yes.png"));

  app.run([] {
    app::editor::endAnimations();
    // Selects the text, which has index 0. The exclamation mark then goes into it, and from then
    // on Delete belongs to the typing.
    app::editor::select(0);
  });
  app.advance(600ms);
  app.type("!");
  press(app, remove);
  EXPECT_EQ(elementCount(), 2);
  // Selecting the text again ends the typing, so now the same key removes the element, and 2
  // become 1.
  app.run([] { app::editor::select(0); });
  press(app, remove);
  EXPECT_EQ(elementCount(), 1);
}

TEST(Keys, CopyAndPasteTheSelectedText) {
  App app({.beforeStart = [] { app::deviceName = "Win32"; }});
  open(app, "Single Panel Book");
  app.run([] {
    using namespace app::editor;
    select(addElement(sample::textOf("Hello", 0, 0, {}), ElementSource::text));
  });
  // While letters are selected in the text field, Ctrl+C copies these letters and not the element.
  for (auto name : {"a", "c"}) app.key({.name = name, .control = true});
  // Ends the selection of letters, so that the next Ctrl+C copies the element.
  app.key("end");
  press(app, {.name = "c", .control = true});
  // Without Ctrl this key pastes nothing, so the row still has one element.
  press(app, {.name = "v"});
  EXPECT_EQ(app.run([] { return app::editor::rowElements().size(); }), 1u);
  press(app, {.name = "v", .control = true});
  app.run([] {
    using namespace app::editor;
    ASSERT_EQ(rowElements().size(), 2u);
    for (auto& element : rowElements()) EXPECT_EQ(element.textstr, "Hello");
  });
}

TEST(Keys, AreIgnoredWhileThePlotGeneratorIsOpen) {
  App app({.beforeStart = [] { app::deviceName = "Win32"; }});
  // Waits until the app has unpacked its built-in pictures, because the plot generator shows some of them.
  app.settle();
  open(app, "Comic Book");
  app.run([] { app::PlotGenerator::init("Creator"); });
  press(app, next);
  press(app, escape);
  EXPECT_EQ(page(app), 1);
  EXPECT_FALSE(app.shows("creator/yes.png"));
  app.touch("PlotGenerator/assets/close.png");
  // The same key works again after closing, so it was the open generator that blocked it before.
  press(app, next);
  EXPECT_EQ(page(app), 2);
}

TEST(Leaving, DoesNotAskIfEverythingIsSaved) {
  App app;
  open(app, "Comic Book");
  app.touch("creator/save_button.png");
  // A new version of a course may replace a work while a pupil looks at it.
  app.write("documents/Project/anna/Sample/arr.xml", "new pages");
  // The file on disk now differs from the open book, but there are no unsaved changes, so the app
  // goes to the project page without a question.
  app.touch("creator/home_button.png");
  app.advance(1s);
  EXPECT_EQ(app.screen(), "creator.project_page");
}

TEST(Leaving, AsksToSaveOrElseRestoresTheRecordings) {
  for (std::string type : {"Comic Book", "Single Panel Book", "Greeting"}) {
    SCOPED_TRACE(type);
    for (bool saves : {false, true}) {
      App app;
      open(app, type);
      // A recording for page 2. Inserting a page after page 1 turns page 2 into page 3, and the
      // file is renamed to match before anything is saved.
      app.write("documents/Project/anna/Sample/p2_f1.wav", "two");
      app.run([] { app::editor::insertPage(); });
      EXPECT_TRUE(app.has("documents/Project/anna/Sample/p3_f1.wav"));
      app.touch("creator/home_button.png");
      app.touch(saves ? "creator/yes.png" : "creator/no_final.png");
      app.advance(1s);
      EXPECT_EQ(app.screen(), "creator.project_page");
      // If the child doesn't save, the renaming has to be undone, or the recording would no longer
      // fit the two stored pages.
      EXPECT_EQ(app.has("documents/Project/anna/Sample/p3_f1.wav"), saves);
      EXPECT_EQ(app.run([] {
        // Loads the book from disk, so the count shows what was stored and not what was left in
        // memory.
        EXPECT_TRUE(app::creator::loadProject("Project/anna/Sample"));
        return app::editor::arr.size();
      }),
                saves ? 3u : 2u);
    }
  }
}
