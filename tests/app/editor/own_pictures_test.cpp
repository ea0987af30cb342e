// The child's own photos on a page.
#include "app/creator/project_page/parts.h"
#include "app/editor/ownPictures.h"
#include "tests/app/editor/project.h"
#include "tests/support/app.h"

using namespace engine;

namespace {

void open(App& app, const std::string& type) {
  app.run(
      [](std::string type) {
        sample::openEmptyProject(sample::workspaceOf(type), 1);
        const auto& in = sample::frame[0][0][0];
        sample::arr[0][0] = {sample::textOf("Hello", 250, 300, in)};
        goTo(app::creator::bookTypeOf(app::bookType).workspace);
        app::usersessiondata["userrole"] = "Teacher";
        setPhotoSources({.library = [](auto answer) { answer(readFile("creator/2.jpg")); }});
      },
      type);
  app.settle(500ms);
  if (type == "Single Panel Book") return;
  app.touch(300, 200);
  app.touch(300, 200);
  app.advance(600ms);
}

void choose(App& app) {
  app.run([] { app::editor::pickFromGallery(); });
  app.settle();
}

Texts pictures(App& app) {
  return app.run([] {
    Texts all;
    for (auto& element : app::editor::rowElements())
      if (!element.isText) all.push_back(element.object);
    for (auto& view : app::editor::elementViews) EXPECT_FALSE(view.isPlaceholder);
    return all;
  });
}

}  // namespace

TEST(OwnPictures, ComeFromThePhotoLibraryEachUnderItsOwnName) {
  for (std::string type : {"Comic Book", "Single Panel Book", "Greeting"}) {
    SCOPED_TRACE(type);
    App app;
    open(app, type);
    app.run([] { app::editor::select(app::editor::noElement); });
    choose(app);
    choose(app);
    const Texts all = pictures(app);
    ASSERT_EQ(all.size(), 2u);
    EXPECT_NE(all[0], all[1]);
    app.advance(300ms);
    // The user is a teacher. Only the workspace for the type "Greeting" shows this warning to teachers, too.
    EXPECT_EQ(app.shows("Note: You won't be able to publish this book to Jubra N Grow Store, as you are "
                        "using your own images. However, you can export your book as images to the gallery."),
              type == "Greeting");

    app.run([] { app::editor::select(0); });
    choose(app);  // a text can't be replaced
    EXPECT_EQ(pictures(app), all);
    app.run([] { app::editor::select(2); });
    choose(app);
    EXPECT_NE(pictures(app)[1], all[1]);
    EXPECT_EQ(pictures(app)[0], all[0]);

    app.run([] { setPhotoSources({}); });
    choose(app);
    EXPECT_EQ(app.alerts(), Texts{"This device does not have a Image Gallery."});
  }
}

TEST(OwnPictures, ReplaceNoPictureThatIsTouchedBeforeTheyArrive) {
  App app;
  open(app, "Comic Book");
  app.run([] { app::editor::select(app::editor::noElement); });
  choose(app);
  const Texts before = pictures(app);
  app.run([] {
    app::editor::select(app::editor::noElement);
    static std::function<void()> arrive;
    setPhotoSources({.library = [](auto answer) { arrive = [=] { answer(readFile("creator/2.jpg")); }; }});
    app::editor::pickFromGallery();
    after(1s, arrive);
  });
  const auto [x, y] = app.run([] {
    auto& shown = app::editor::elementViews[1].shown;
    return std::pair(shown.x(), shown.y());
  });
  app.touch(x, y);
  app.advance(1s);
  app.settle();
  const Texts now = pictures(app);
  ASSERT_EQ(now.size(), 2u);
  EXPECT_EQ(now[0], before[0]);
}

// On the desktop build, children put their own pictures into the folder Assets/User, and the editor copies
// them into the project. A different picture with the name of an earlier one gets a new name.
TEST(OwnPictures, OfTheDesktopAreCopiedOnce) {
  App app({.beforeStart = [] { app::deviceName = "Win32"; }});
  open(app, "Comic Book");
  for (std::string from : {"2.jpg", "2.jpg", "1.jpg", "1.jpg"}) {
    app.run(
        [](std::string from) {
          EXPECT_TRUE(writeFile(documents / "Assets/User/me.jpg", *readFile("creator/" + from)));
          app::editor::copyUserPicture("Assets/User/me.jpg");
        },
        from);
  }
  EXPECT_EQ(pictures(app),
            (Texts{"Project/me.jpg", "Project/me.jpg", "Project/me (2).jpg", "Project/me (2).jpg"}));
  app.run([] { EXPECT_TRUE(writeFile(documents / "Assets/User/you.jpg", *readFile("creator/1.jpg"))); });
  app.failDiskOperation(1);
  app.run([] { app::editor::copyUserPicture("Assets/User/you.jpg"); });
  EXPECT_EQ(pictures(app).size(), 4u);
  app.advance(300ms);
  EXPECT_TRUE(app.toasts().back().starts_with("This picture could not be added."));
}

// The app tells children that a book with own photos can't be published. So a child may discard her changes,
// and publish the saved book. The photo must not be sent with it.
TEST(OwnPictures, AreNotSentIfTheChildHasDiscardedThem) {
  App app;
  open(app, "Single Panel Book");
  app.run([] { EXPECT_TRUE(app::creator::writeAllFiles()); });
  choose(app);
  app.touch("creator/home_button.png");
  app.touch("creator/no_final.png");
  app.run([] {
    app::projectName = "Sample";
    app::creator::showPublishingRules();
    app::creator::publishBook();
    EXPECT_EQ(listFolder(app::creator::projectFolder()),
              (Texts{"Sample.xml", "arr.xml", "frame.xml", "revision.txt"}));
  });
}
