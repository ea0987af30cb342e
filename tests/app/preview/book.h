// A small comic for the preview's tests. Page 1 has two small frames above a wide one, page 2 a wide frame
// above two small ones.
#pragma once

#include "app/preview/preview.h"
#include "tests/app/editor/project.h"
#include "tests/support/app.h"

namespace sample {

inline constexpr auto fox = "Assets/Animals/fox.png", owl = "Assets/Animals/owl.png";

// Opens the preview of this comic, or of a two-page book of another type. `fill` adds elements to the pages
// first. Returns when the title page fills the screen.
inline void play(
    App& app, const std::string& type = "Comic Book", void (*fill)() = [] {}) {
  app.run(
      [](std::string type) {
        const auto& workspace = workspaceOf(type);
        openEmptyProject(workspace, 2);
        app::bookType = type;
        app::creator::book.ActualProjectName = "The fox";
        for (auto file : {fox, owl})
          EXPECT_TRUE(writeFile(engine::documents / file, *engine::readFile("creator/asset_delete.png")));
        if (workspace.isComic()) frame = {comicPageLayout[2], comicPageLayout[1]};
        engine::useFakeMicrophone(true);
      },
      type);
  app.run(fill);
  app.run([] { engine::goTo(app::creator::bookTypeOf(app::bookType).preview); });
  app.advance(engine::Ms(600));
}

inline void doubleTap(App& app, double x, double y) {
  app.touch(x, y);
  app.touch(x, y);
}

// Returns the page and the slot (`FrameKind::slot`) of the open frame, such as "1/2", or only the page if no
// frame is open.
inline std::string position(App& app) {
  return app.run([] {
    using namespace app::preview;
    const std::string page = std::to_string(currentPage);
    return isZoomed && currentFrameKind() ? page + "/" + std::to_string(currentFrameKind()->slot) : page;
  });
}

inline constexpr auto next = "creator/next.png", previous = "creator/prev.png";

// Presses a button, and waits until buttons react again.
inline void press(App& app, const std::string& button) {
  app.touch(button);
  app.advance(engine::Ms(600));
}

}  // namespace sample
