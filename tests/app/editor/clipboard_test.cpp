// Copying and pasting an element, or the contents of a frame.
#include "app/editor/clipboard.h"
#include "app/editor/pages.h"
#include "tests/app/editor/project.h"
#include "tests/support/app.h"

using namespace engine;

namespace {

// These tests edit the project data directly, then copy and paste through the real buttons or
// through copyElement and pasteElement, and compare the elements of the open row as short texts.
// The open function builds a book of three pages whose first frame holds a fox and a text, show
// moves to another frame, and choose presses an option and returns its message. Page, row and
// frame are state shared inside the app, so the right frame has to be open before each copy or
// paste. Frame contents are remembered by the frame they come from, single elements by the
// selection.
constexpr auto fox = "Assets/Animals/fox.png";  // 140 units wide and high

// Opens a book in the edit view, with a flying fox and a text in the first frame.
void open(App& app, const std::string& type) {
  app.run(
      [](std::string type) {
        using namespace app::editor;
        // Three pages, so that the page with index 2 exists as a destination.
        sample::openEmptyProject(workspaceOf(type), 3);
        // The fox needs a file in the documents folder, so the content of a built-in picture is
        // stored under its name.
        EXPECT_TRUE(writeFile(documents / fox, *readFile("creator/asset_delete.png")));
        arr[0][0] = {sample::pictureOf(fox, 200, 300, frame[0][0][0]),
                     sample::textOf("Hello", 220, 400, frame[0][0][0])};
        // The effect starts at the fox's own x, 200. A pasted fox must therefore show the same
        // number for its position and for the start of its effect.
        arr[0][0][0].effect = {.isAnimated = "true", .effectName = "Fly", .startX = 200, .endX = 210};
        // The lock lets a later test check that a pasted copy is unlocked although its source is
        // locked.
        arr[0][0][0].isLocked = true;
        arr[0][0][1].r = 1;
        goTo(app::creator::bookTypeOf(app::bookType).workspace);
        showFrameEditing();
      },
      type);
  app.advance(600ms);
}

void show(App& app, int page, int row, int number) {
  app.run(
      [](int page, int row, int number) {
        using namespace app::editor;
        // These indices count from 0, while an element's frameNum counts from 1. A frame opened
        // with number 1 is listed as "in 2".
        currentPage = page, currentRow = row, currentFrame = number;
        showFrameEditing();
      },
      page, row, number);
}

// Opens the options if necessary, touches a button there, and returns the message that appears.
std::string choose(App& app, const std::string& button) {
  // Without this wait, the last toast could be one from an earlier step, and the caller would
  // compare the wrong message.
  app.advance(4s);  // until older messages have disappeared
  if (!app.shows("creator/clear_button.png")) {
    app.touch(app.run([] { return std::string(app::editor::workspace->optionsButton); }));
    app.advance(600ms);
  }
  app.touch("creator/" + button + ".png");
  app.advance(300ms);
  return app.toasts().empty() ? "" : app.toasts().back();
}

// Returns the elements of the open row, with position, frame, and the start of their effect.
Texts elements(App& app) {
  return app.run([] {
    using namespace app::editor;
    Texts all;
    // Entries without a kind are left out, so the expected lists name only real elements. The
    // "from" part appears only if the element has an effect.
    for (auto& element : rowElements())
      if (element.kind() != Kind::none)
        all.push_back((element.isText ? "text " : "fox ") + formatNumber(element.x) + " " +
                      formatNumber(element.y) + " in " + std::to_string(element.frameNum) +
                      (element.effect ? " from " + formatNumber(element.effect.startX) : ""));
    return all;
  });
}

}  // namespace

TEST(Clipboard, CopiesTheContentsOfAFrame) {
  struct Case {
    const char* type;
    int page, row, number;  // the frame into which the contents are pasted
    Texts expected;
  };
  // In the first case the destination is in the same row as the source, so the originals are
  // listed too. The copies move by 507 units, and the effect moves along: 200 becomes 707 for both
  // the fox and its start. In a greeting the pasted fox has no effect, though its source has one.
  for (auto& c : {Case{"Comic Book",
                       0,
                       0,
                       1,
                       {"fox 200 300 in 1 from 200", "text 220 400 in 1", "fox 707 300 in 2 from 707",
                        "text 727 400 in 2"}},
                  Case{"Comic Book", 1, 1, 0, {"fox 200 295 in 1 from 200", "text 220 395 in 1"}},
                  Case{"Single Panel Book", 2, 0, 0, {"fox 200 300 in 1 from 200", "text 220 400 in 1"}},
                  Case{"Greeting", 2, 0, 0, {"fox 200 300 in 1", "text 220 400 in 1"}}}) {
    SCOPED_TRACE(c.type);
    // The suffix s makes this a comparison of strings. Two plain character pointers would be
    // compared by address.
    const bool isPage = c.type == "Single Panel Book"s;
    App app;
    open(app, c.type);
    EXPECT_EQ(choose(app, "copy_button"), isPage ? "Page Copy Successful." : "Panel Copy Successful.");
    // The copied frame is still open here and full. The refusal must not use up the copy, because
    // the next paste relies on it.
    EXPECT_EQ(choose(app, "paste_button"), isPage
                                               ? "Destination page is not empty. Hence you cannot paste."
                                               : "Destination panel is not empty. Hence you cannot paste.");
    show(app, c.page, c.row, c.number);
    EXPECT_EQ(choose(app, "paste_button"), isPage ? "Page Paste Successful." : "Panel Paste Successful.");
    EXPECT_EQ(elements(app), c.expected);
    choose(app, "clear_button");
    app.advance(1s);
    app.touch("creator/yes_final.png");
    // Clearing removes just the two pasted elements. In the first case the originals in frame 1
    // remain, and in the others nothing does.
    EXPECT_EQ(elements(app), Texts(c.expected.begin(), c.expected.end() - 2));
    EXPECT_EQ(choose(app, "copy_button"), isPage ? "Source page is empty. Hence you cannot copy page."
                                                 : "Source panel is empty. Hence you cannot copy panel.");
  }
}

TEST(Clipboard, FollowsACopiedPageThatMoves) {
  App app;
  open(app, "Greeting");
  // The contents move to the page with index 1, so that a page can be inserted before them.
  app.run([] { std::swap(app::editor::arr[0], app::editor::arr[1]); });
  show(app, 1, 0, 0);
  choose(app, "copy_button");
  show(app, 0, 0, 0);
  // The new page pushes the copied one from index 1 to index 2. A clipboard that had only kept the
  // number 1 would now find an empty page.
  app.run([] { app::editor::insertPage(); });
  choose(app, "paste_button");
  EXPECT_EQ(elements(app), (Texts{"fox 200 300 in 1", "text 220 400 in 1"}));
}

TEST(Clipboard, MentionsAnimationsOnlyInWorkspacesWithEffects) {
  for (std::string type : {"Single Panel Book", "Greeting"}) {
    App app;
    open(app, type);
    app.run([] {
      // Both workspaces get the same effect, so a difference in the message comes from the
      // workspace alone.
      app::editor::rowElements()[0].effect = {.isAnimated = "true", .effectName = "Blink"};
      app::editor::select(0);
      EXPECT_TRUE(app::editor::copyElement());
    });
    app.advance(300ms);
    EXPECT_EQ(app.shows("Kindly note: Only the image can be copy-pasted and not its animation."),
              type != "Greeting");
  }
}

TEST(Clipboard, RefusesDeletedFramesAndOtherWidths) {
  const std::string refused = "Destination panel is not same as the source panel, hence cannot paste.";
  App app;
  open(app, "Comic Book");
  choose(app, "copy_button");
  // Only the destination page gets another layout, so its first frame differs in width from the
  // copied one.
  app.run([] { app::editor::frame[1] = app::editor::comicPageLayout[3]; });
  show(app, 1, 0, 0);
  EXPECT_EQ(choose(app, "paste_button"), refused);
  // The paste button is still there, so the refused copy stays available and is used again below.
  EXPECT_TRUE(app.shows("creator/paste_button.png"));
  // Now the page of the copied frame gets the same layout as the other page. So the copied frame is as wide
  // as the destination, and can be pasted.
  app.run([] { app::editor::frame[0] = app::editor::comicPageLayout[3]; });
  choose(app, "paste_button");
  EXPECT_EQ(elements(app).size(), 2u);

  choose(app, "copy_button");
  show(app, 2, 0, 0);
  app.run([] {
    using namespace app::editor;
    // Only the elements change places, while the frames stay. The copied frame is then deleted
    // although its elements are still in the book.
    std::swap(arr[0], arr[1]);
    deletePage(), deletePage();
  });
  show(app, 0, 1, 0);
  EXPECT_EQ(choose(app, "paste_button"), refused);
  // Unlike after the refusal for a different width, the copy button is back: a copy whose frame is
  // gone is dropped.
  EXPECT_TRUE(app.shows("creator/copy_button.png"));
}

TEST(Clipboard, PastesAnElementOnceIntoTheMiddleOfTheFrame) {
  struct Case {
    const char* type;
    std::string fox, text;
  };
  // The positions don't depend on where the source was. None of the expected texts has a "from",
  // because a single element is pasted without its effect, even in a comic.
  for (auto& c : {Case{"Comic Book", "fox 765.5 420.5 in 2", "text 765.5 420.5 in 2"},
                  Case{"Single Panel Book", "fox 256 256 in 1", "text 256 256 in 1"},
                  Case{"Greeting", "fox 512 150 in 1", "text 512 286 in 1"}}) {
    SCOPED_TRACE(c.type);
    App app;
    open(app, c.type);
    auto copyAndPaste = [&](int slot) {
      app.run(
          [](int slot) {
            using namespace app::editor;
            currentPage = 0, currentFrame = 0;
            showFrameEditing();
            // The scale is changed before copying, so the check for 2 below shows that the copy
            // takes over the size.
            rowElements()[slot].xScale = rowElements()[slot].yScale = 2;
            select(slot);
            EXPECT_TRUE(copyElement());
            // Opens the last frame of the first row: index 1 if the row has two frames, as in the
            // comic, and index 0 if it has only one.
            currentPage = 1, currentFrame = int(frame[1][0].size()) - 1;
            showFrameEditing();
            pasteElement();
            pasteElement();  // does nothing: each copy can be pasted only once
          },
          slot);
      app.advance(1s);
      app.run([] {
        using namespace app::editor;
        // The pasted element comes last in the row and is selected at once.
        EXPECT_EQ(selectedElement, int(rowElements().size()) - 1);
        EXPECT_EQ(elementViews.back().shown.xScale(), 2);
        EXPECT_FALSE(rowElements().back().isLocked);
      });
    };
    copyAndPaste(0);
    EXPECT_EQ(elements(app), Texts{c.fox});
    // The second round pastes into the same frame, so the fox of the first round is still there.
    copyAndPaste(1);
    EXPECT_EQ(elements(app), (Texts{c.fox, c.text}));
  }
}
