// The contents of the asset shelf, and how a touch on it adds elements to the page.
#include "app/editor/shelf.h"
#include "app/creator/decryptfile.h"
#include "app/creator/parsehandler.h"
#include "app/editor/effects.h"
#include "app/editor/picking.h"
#include "tests/app/editor/project.h"
#include "tests/support/app.h"

using namespace engine;

namespace {

constexpr auto fox = "Assets/Animals/fox.png", cow = "Assets/Animals/cow.png";

// Creates the picture files, each with 140 x 140 units. Then opens an empty page and the shelf.
void open(App& app, const std::string& type, const Texts& files, const std::string& offered = "") {
  app.run(
      [](std::string type, Texts files, std::string offered) {
        for (auto& file : files)
          EXPECT_TRUE(writeFile(documents / file, *readFile("creator/asset_delete.png")));
        if (!offered.empty()) app::assetsToShow = offered;
        sample::openEmptyProject(sample::workspaceOf(type), 1);
        goTo(app::creator::bookTypeOf(app::bookType).workspace);
      },
      type, files, offered);
  app.settle(500ms);  // until the app has unpacked its own pictures
  if (type != "Single Panel Book") {
    app.touch(300, 200);
    app.touch(300, 200);
    app.advance(600ms);
  }
  app.touch("addAssets");
  app.advance(1s);
}

// Opens a folder with a double tap: first on its name, then on its icon. The first tap opens the folder. The
// second must not choose anything in it. If the folder is a pack that isn't on the device, the first tap does
// nothing, and the second opens the dialog about the download.
void openFolder(App& app, const std::string& name) {
  const Box label = app.find(name).bounds;
  for (int tap = 0; tap < 2; ++tap) {
    app.touch((label.left + label.right) / 2, label.top + (tap ? -40 : 10));
    app.advance(200ms);
  }
  app.advance(200ms);
}

// Returns the names of the folders on the shelf. If there are none, returns the names of the pictures.
std::string row(App& app, const std::string& folder = "") {
  if (!folder.empty()) app.run([](std::string folder) { app::editor::shelfFolder = folder; }, folder);
  app.run([] { app::editor::rebuildAssetShelf(); });
  std::string all;
  bool isFolder = false, hasFolders = false;
  for (auto& object : app.findAll()) {
    if (isFolder || (!hasFolders && object.content.starts_with("Assets/") && object.visible))
      all += object.content.substr(object.content.rfind('/') + 1) + " ";
    isFolder = object.content == "creator/folder.png";
    hasFolders |= isFolder;
  }
  return all;
}

// Returns the elements of the open row as "object x y scales", in z-order.
Texts elements(App& app) {
  return app.run([] {
    using namespace app::editor;
    Texts all;
    EXPECT_EQ(rowElements().size(), elementViews.size());
    for (auto& element : rowElements()) {
      std::string line = element.isText ? element.textSizeType : element.object + element.assetsPath;
      for (double number : {element.x, element.y, element.xScale, element.yScale})
        line += " " + formatNumber(number);
      all.push_back(line);
    }
    return all;
  });
}

}  // namespace

TEST(Shelf, ShowsWhatACourseOffers) {
  const Texts files{fox,
                    "Assets/Animals/fox@2x.png",
                    "Assets/Anim/a.png",
                    "Assets/Animation/a.txt",
                    "Assets/Fruits/b.png",
                    "Assets/Fruits/Apples/B.png",
                    "Assets/Fruits/Apples/a.png",
                    "Assets/Fruits/Apples/c.jpeg",
                    "Assets/Fruits/Pears/Green/c.png"};
  struct Case {
    const char *type, *offered, *top, *fruits;
  };
  for (auto& c : std::initializer_list<Case>{
           {"Comic Book", "", "Abc Anim Animals Animation CoverPage Fruits Ideas ", "Apples Pears "},
           {"Greeting", "", "Abc Anim Animals CoverPage Fruits Ideas ", "Apples Pears "},
           {"Comic Book", "Animals,Fruits/Apples", "Animals Fruits ", "Apples "},
           {"Greeting", "Animals,Fruits/Apples", "Animals ", "Apples Pears "},
           {"Comic Book", "Fruits/Plums", "Fruits ", ""},
           {"Single Panel Book", "Fruits/Plums", "Fruits ", "b.png "}}) {
    SCOPED_TRACE(c.type + " "s + c.offered);
    App app;
    open(app, c.type, files, c.offered);
    EXPECT_EQ(row(app), c.top);
    EXPECT_EQ(row(app, "Assets/Fruits"), c.fruits);
    EXPECT_EQ(row(app, "Assets/Fruits/Apples"), "B.png a.png ");
    EXPECT_EQ(row(app, "Assets/Animals"), "fox.png ");
  }
}

TEST(Shelf, SkipsUnreadablePictures) {
  App app;
  open(app, "Comic Book", {fox});
  app.write("documents/Assets/Broken/a.png", "no picture");
  row(app);
  EXPECT_FALSE(app.find("Assets/Broken/a.png"));
}

// On the desktop build, the pictures of packs are encrypted, except those that come with the app.
TEST(Shelf, DecryptsPicturesOnTheDesktop) {
  App app({.beforeStart = [] { app::deviceName = "Win32"; }});
  open(app, "Greeting", {fox, "Assets/Animals/fox@2x.png", cow});
  app.run([] {
    for (std::string file : {"Assets/Animals/fox.png", "Assets/Animals/fox@2x.png"}) {
      EXPECT_TRUE(app::creator::decryptfile::encryptFile(file, file + "e"));
      EXPECT_TRUE(removeFile(documents / file));
    }
  });
  for (int look = 0; look < 2; ++look) EXPECT_EQ(row(app, "Assets/Animals"), "cow.png fox.png ");
  // The version in double resolution has been decrypted, too.
  EXPECT_TRUE(app.has("documents/Assets/Animals/fox@2x.png"));
}

TEST(Shelf, StopsScrollingWhenBothButtonsAreReleased) {
  App app;
  Texts many;
  for (int i = 10; i < 50; ++i) many.push_back("Assets/Animals/" + std::to_string(i) + ".png");
  open(app, "Greeting", many);
  row(app, "Assets/Animals");
  for (auto phase : {Phase::began, Phase::ended}) {
    app.finger(1, phase, 110, 100);
    app.finger(2, phase, 914, 100);
  }
  app.advance(600ms);
  const double x = app.find(many[0]).bounds.left;
  app.advance(2s);
  EXPECT_EQ(app.find(many[0]).bounds.left, x);
}

TEST(Shelf, AddsTouchedItemsToTheOpenFrame) {
  const std::string large = "Assets/Abc/Text/input_text3.png";
  struct Case {
    const char *type, *picture, *text;
  };
  for (auto& c : std::initializer_list<Case>{{"Comic Book", " 258.5 430.5 1 1", "text3 258.5 428 1 1"},
                                             {"Single Panel Book", " 256 256 1 1", "text3 256 256 1 1"},
                                             {"Greeting", " 512 80 1 1", "text3 512 316 1 1"}}) {
    SCOPED_TRACE(c.type);
    App app;
    open(app, c.type, {fox, cow, large});
    openFolder(app, "Animals");
    const Box item = app.find(fox).bounds;
    app.drag({{item.left + 50, item.top + 50}, {item.left + 34, item.top + 50}});
    EXPECT_EQ(elements(app), Texts{});  // the shelf has only scrolled
    app.touch(fox);
    app.touch(fox);  // an accidental second tap
    app.advance(1s);
    EXPECT_EQ(elements(app), Texts{fox + std::string(c.picture)});
    EXPECT_EQ(app.run([] { return app::editor::selectedElement; }), 0);
    EXPECT_FALSE(app.shows(cow));  // the toolbar has replaced the shelf

    app.touch("replaceImg");
    app.advance(1s);
    app.touch(cow);
    EXPECT_EQ(elements(app), Texts{cow + std::string(c.picture)});

    app.touch("assetsPanelClose");
    app.advance(500ms);
    app.touch("addText");
    app.advance(1s);
    app.run([] { app::editor::shelfFolder = "Assets/Abc/Text"; });
    app.run([] { app::editor::rebuildAssetShelf(); });
    app.advance(400ms);
    app.touch(large);
    app.advance(1s);
    EXPECT_EQ(elements(app)[1], c.text);
    const double left = app.find("Text.").bounds.left;
    app.type("Hi you");  // replaces the default text, and grows to the right
    EXPECT_EQ(app.find("Hi you").bounds.left, left);
  }
}

TEST(Shelf, UsesANarrowerParagraphInANarrowFrame) {
  const std::string widest = "Assets/Abc/Paragraph/para3.png", bubble = "Assets/Abc/Clouds/round.png";
  App app;
  open(app, "Comic Book", {widest, bubble});  // the open frame is half as wide as the page
  app.run([] { app::editor::shelfFolder = "Assets/Abc/Clouds"; });
  app.run([] { app::editor::rebuildAssetShelf(); });
  app.advance(400ms);
  app.touch(bubble);  // opens the folder of paragraphs
  app.advance(1s);
  app.touch(widest);
  app.advance(1s);
  EXPECT_EQ(elements(app).back(), "para2 258.5 428 1 1");
}

TEST(Shelf, PutsACharacterIntoAFrameOnlyOnce) {
  App app;
  open(app, "Comic Book", {"SpineAnimation/Animation/Crab.png", "SpineAnimation/Animation/Ghost.png"});
  app.write("documents/SpineAnimation/Spine/Crab/Animations.txt", "\"walk;wave;");
  app.run([] { app::editor::shelfFolder = "SpineAnimation/Animation"; });
  app.run([] { app::editor::rebuildAssetShelf(); });
  app.advance(400ms);
  app.touch("SpineAnimation/Animation/Ghost.png");  // it has no list of animations, so it isn't added
  EXPECT_EQ(elements(app), Texts{});
  const Texts crab{"SpineAnimation/Spine/Crab/Images 258.5 649 1 1"};
  app.touch("SpineAnimation/Animation/Crab.png");
  EXPECT_EQ(elements(app), crab);
  app.touch("SpineAnimation/Animation/Crab.png");
  app.advance(300ms);
  EXPECT_EQ(elements(app), crab);
  EXPECT_EQ(app.toasts(),
            Texts{"In a panel, you can add a particular asset from the animation folder only once."});
}

// A new text appears enlarged and then shrinks. The child opens the shelf again before this animation ends.
TEST(Shelf, StaysOpenWhenTheAnimationOfANewTextEnds) {
  App app;
  open(app, "Comic Book", {});
  app.run([] { app::editor::pickFromShelf("Assets/Abc/Text/input_text.png"); });
  app.advance(600ms);
  app.touch("addAssets");
  app.advance(1s);
  EXPECT_TRUE(app.run([] { return app::editor::isShelfOpen(); }));
}

TEST(Shelf, KeepsItsFolderOnlyInFullPageBooks) {
  App app;
  auto folderIn = [&](const std::string& type, const std::string& next) {
    open(app, type, {fox});
    return app.run([](std::string next) { return std::exchange(app::editor::shelfFolder, next); }, next);
  };
  EXPECT_EQ(folderIn("Greeting", "Assets/Animals"), "Assets");
  EXPECT_EQ(folderIn("Comic Book", "SpineAnimation/Animation"), "Assets");
  // The shelf opens in the folder of the last greeting card. The comic's folder has not replaced it.
  EXPECT_EQ(folderIn("Greeting", "Assets/Animals"), "Assets/Animals");
  EXPECT_EQ(folderIn("Single Panel Book", ""), "Assets");
}

TEST(Shelf, RedrawsPlaceholdersWhenTheirPackArrives) {
  for (bool isOverview : {true, false}) {
    App app;
    app.run([] {
      sample::openEmptyProject(sample::comic, 1);
      sample::arr[0][0] = {sample::pictureOf(fox, 200, 300, sample::frame[0][0][0])};
      goTo("creator.work_space_comic");
    });
    if (!isOverview) app.run([] { app::editor::showFrameEditing(); });
    app.advance(600ms);
    EXPECT_TRUE(app.shows("creator/asset_delete.png"));
    app.run([] {
      EXPECT_TRUE(writeFile(documents / fox, *readFile("creator/asset_delete.png")));
      app::editor::rebuildAssetShelf();
    });
    EXPECT_FALSE(app.shows("creator/asset_delete.png"));
    EXPECT_TRUE(app.shows(fox));
  }
}

TEST(Shelf, ShowsTheStatusOfPacks) {
  App app;
  open(app, "Greeting", {fox, "Assets/Sea/crab.png", "Assets/Space/moon.png", "Assets/Toys/car.png"});
  app.run([] {
    for (auto [name, status, isUpdateAvailable] :
         std::initializer_list<std::array<std::string, 3>>{{"Animals", "DOWNLOADED", "true"},
                                                           {"Sea", "NETWORK_ERR", "false"},
                                                           {"Space", "DOWNLOADING", "false"},
                                                           {"Toys", "DOWNLOADING", "true"}})
      app::StorymintGlobalDb.run(
          "INSERT INTO Assets (objectId, folderName, status, isUpdateAvailable) VALUES (?, ?, ?, ?)",
          {name, "Assets/" + name, status, isUpdateAvailable});
    app::editor::rebuildAssetShelf();
  });
  EXPECT_EQ(app.findAll("creator/download_show.png").size(), 1u);
  EXPECT_EQ(app.findAll("creator/downloading.png").size(), 1u);
  const Box badge = app.find("creator/download_show.png").bounds;
  // Dragging a folder only scrolls the shelf.
  app.drag({{badge.left + 40, badge.top + 20}, {badge.left + 15, badge.top + 20}});
  app.advance(2s);
  EXPECT_LT(app.find("creator/download_show.png").bounds.left, badge.left);
  EXPECT_FALSE(app.shows("Asset Pack: \"Sea\""));
  openFolder(app, "Sea");
  EXPECT_TRUE(app.shows("Asset Pack: \"Sea\""));
  app.touch("creator/no.png");
  app.advance(1s);

  const Box animals = app.find("Animals").bounds;
  app.finger(1, Phase::began, animals.left + 20, animals.top - 40);
  app.advance(1100ms);
  app.finger(1, Phase::ended, animals.left + 20, animals.top - 40);
  EXPECT_TRUE(app.shows("Do you want to delete Asset pack \"Animals\" from your device?"));
  app.touch("creator/no.png");
  app.advance(1s);
  // A finished download rebuilds the shelf while a finger is down.
  app.finger(1, Phase::began, animals.left + 20, animals.top - 40);
  app.run([] { app::editor::rebuildAssetShelf(); });
  app.finger(1, Phase::ended, animals.left + 20, animals.top - 40);
  app.advance(1500ms);
  EXPECT_FALSE(app.shows("Do you want to delete Asset pack \"Animals\" from your device?"));
  app.advance(1s);
  EXPECT_TRUE(app.shows("Animals"));  // the folder didn't open

  app.touch("assetsPanelClose");
  auto packArrives = [] { app::editor::rebuildAssetShelf(); };
  app.run(packArrives);
  app.advance(1s);
  EXPECT_FALSE(app.shows("Animals"));
  app.touch("addAssets");
  app.advance(100ms);
  app.run(packArrives);
  app.advance(1s);
  openFolder(app, "Animals");
  EXPECT_TRUE(app.shows(fox));
}
