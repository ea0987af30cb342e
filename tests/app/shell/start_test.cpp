// The first start and later ones: files, databases, keys, messages and errors.
#include "app/start.h"

#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "app/main.h"
#include "app/parse/parsehandler.h"
#include "app/toast.h"
#include "tests/support/app.h"

using namespace engine;

// Simulates an unreadable block, as on a worn-out memory card.
static struct stat damagedFile;
static off64_t lostBlock = -1;
static void loseBlock(const std::string& file, off64_t at) {
  ASSERT_EQ(stat(file.c_str(), &damagedFile), 0);
  lostBlock = at;
}
extern "C" ssize_t pread64(int file, void* bytes, size_t size, off64_t at) {
  struct stat info;
  if (at != lostBlock || fstat(file, &info) != 0 || info.st_ino != damagedFile.st_ino)
    return syscall(SYS_pread64, file, bytes, size, at);
  errno = EIO;
  return -1;
}

TEST(Start, CreatesItsFilesOnlyOnce) {
  App app;
  EXPECT_EQ(app.screen(), "menu");
  const std::string message = app.read("documents/msgFromUser.txt");
  EXPECT_EQ(message,
            "2024-03-05  09:07:02:-\r\nFirst time file created on device: Android in "
            "StorymintChildrenBook.\r\n\r\n\r\n");
  EXPECT_EQ(app.read("caches/version.txt"), "17");
  app.settle();
  EXPECT_TRUE(app.has("documents/Assets/Abc/Text/input_text.png"));

  // A later start neither replaces a database nor changes its tables, but creates missing tables.
  app.run([] {
    app::StorymintGlobalDb.run("DROP TABLE competition");
    app::StorymintGlobalDb.run("ALTER TABLE user ADD COLUMN own");
    app::StorymintGlobalDb.run("INSERT INTO user (comment, own) VALUES ('it''s kept', 'yes')");
  });
  app.start();
  Json stored = app.run([](const Json&) -> Json {
    auto rows = app::StorymintGlobalDb.rows("SELECT comment, own FROM user");
    bool isCreated = !app::StorymintGlobalDb.rows("SELECT * FROM competition").failed;
    return {rows.at(0)["comment"], rows.at(0)["own"], isCreated};
  });
  EXPECT_EQ(stored, Json({"it's kept", "yes", true}));
  EXPECT_EQ(app.read("documents/msgFromUser.txt"), message);
}

// If the app is started twice, both windows create the database at the same moment.
TEST(Start, KeepsADatabaseThatAnotherWindowHasCreated) {
  App app({.script = [] {}});
  app.run([] {
    setFaultInjector([](std::string_view operation, std::string_view path) {
      const std::string file = fullPath(documents / "PBFGlobalDb_online.db").value();
      if (operation == "rename" && path.starts_with(file) && !std::ifstream(file)) {
        std::ofstream(file) << readFile("PBFGlobalDb_online.db").value();
        std::filesystem::create_hard_link(file, file + ".same");
      }
      return Fault::none;
    });
    app::startApp();
  });
  const std::string file = app.folder() + "/documents/PBFGlobalDb_online.db";
  EXPECT_TRUE(std::filesystem::equivalent(file, file + ".same"));
}

TEST(Start, LosesNothingWhereverItIsCutOff) {
  int operations = 0;
  {
    App whole;
    whole.settle();
    operations = whole.diskOperations();
  }
  for (int n = 1; n <= operations; n += std::max(1, operations / 40)) {
    App app({.script = [] {}});
    app.dieAtDiskOperation(n);
    app.run([] { app::startApp(); });
    app.settle();
    if (app.running()) app.kill();
    App again({.folder = app.folder()});
    EXPECT_EQ(again.screen(), "menu") << "cut off at " << n;
    EXPECT_TRUE(again.alerts().empty()) << "cut off at " << n;
    again.settle();
    EXPECT_TRUE(again.has("documents/Assets/Abc/Text/input_text.png")) << "cut off at " << n;
    EXPECT_EQ(again.read("caches/version.txt"), "17") << "cut off at " << n;
  }
}

TEST(Toast, HidesOlderOnesUntilItDisappears) {
  App app;
  app.run([] {
    app::toast->show("There is much to tell, and it takes its time.", 3000ms);
    app::toast->show("Oh!", 1000ms);
  });
  for (bool isLongOnTop : {false, true}) {
    app.advance(600ms);
    EXPECT_EQ(app.shows("There is much to tell, and it takes its time."), isLongOnTop);
    EXPECT_EQ(app.shows("Oh!"), !isLongOnTop);
    app.advance(700ms);
  }
}

TEST(Start, WorksWithDamagedFiles) {
  struct Case {
    const char *file, *message;
  } cases[] = {
      {"documents/PBFGlobalDb_online.db", "The list of your books was damaged. Please download them again."},
      {"documents/appglobal_online.cfg", nullptr},
      {"documents/Assets", nullptr},
      {"caches/version.txt", nullptr}};
  for (auto& [file, message] : cases) {
    App app({.script = [] {}});
    app.write(file, std::string(5000, 'x'));
    app.start();
    app.run([] { app::startApp(); });
    app.advance(300ms);
    EXPECT_EQ(app.toasts(), message ? Texts{message} : Texts{}) << file;
    EXPECT_EQ(app.has(file + ".damaged"s), message != nullptr);
    app.settle();
    EXPECT_TRUE(app.has("documents/Assets/Abc/Text/input_text.png")) << file;
    app.touch("assets/registration/signin.png");
    EXPECT_TRUE(app.shows("Please solve this.")) << file;
  }
}

TEST(Start, LosesOnlyTheDamagedTableOfADatabase) {
  const Texts lost{"The list of your books was damaged. Please download them again."};
  constexpr int block = 4096, sector = 512;
  enum { zeros, unreadable };
  struct Case {
    const char *damaged, *whole;
    int damage, size;  // the kind of damage, and the number of damaged bytes at the end of the table's block
    Texts messages;
  } cases[] = {
      {"MyLibrary", "Assets", zeros, block, lost},      {"MyLibrary", "Assets", zeros, sector, lost},
      {"MyLibrary", "Assets", unreadable, block, lost}, {"Assets", "MyLibrary", zeros, block, {}},
      {"sqlite_schema", nullptr, zeros, sector, lost},  {"sqlite_schema", nullptr, unreadable, block, lost}};
  for (auto& [damaged, whole, damage, size, messages] : cases) {
    SCOPED_TRACE(damaged + " "s + std::to_string(damage) + " " + std::to_string(size));
    App app;
    const std::string file = "documents/PBFGlobalDb_online.db";
    const int page = app.run(
        [](std::string table) {
          for (int i = 0; i < 20; ++i)
            for (auto name : {"Assets", "MyLibrary"})
              EXPECT_TRUE(app::StorymintGlobalDb.run("INSERT INTO "s + name + " (objectId) VALUES ('Sea')"));
          auto rows =
              app::StorymintGlobalDb.rows("SELECT rootpage FROM sqlite_schema WHERE name = ?", {table});
          return rows.empty() ? 1 : std::stoi(rows[0]["rootpage"]);
        },
        damaged);
    app.end();
    if (damage == zeros) app.write(file, app.read(file).replace(page * block - size, size, size, 0));
    if (damage == unreadable) loseBlock(app.folder() + "/" + file, (page - 1) * block);
    for (bool isFirst : {true, false}) {
      app.start();
      app.advance(300ms);
      EXPECT_EQ(app.toasts(), isFirst ? messages : Texts());
      if (whole)
        app.run(
            [](std::string table) {
              EXPECT_EQ(app::StorymintGlobalDb.rows("SELECT ID FROM " + table).size(), 20);
            },
            whole);
    }
    app.run([] {
      for (auto name : {"Assets", "MyLibrary"})
        EXPECT_TRUE(app::StorymintGlobalDb.run("INSERT INTO "s + name + " (objectId) VALUES ('Fox')"));
    });
  }
}

TEST(Start, SaysWhatToDoWhereNothingCanBeSaved) {
  App full({.script = [] {}});
  full.write("documents/appglobal_online.cfg/x", "in the way");
  full.run([] { app::startApp(); });
  full.advance(300ms);
  EXPECT_EQ(full.toasts(), Texts{"Please free some space on this device and start the app again."});

  App closed({.beforeStart = [] {
    setFolders({*fullPath(""), "/proc/storymint", *fullPath(caches / ""), *fullPath(temporary / "")});
  }});
  closed.advance(300ms);
  EXPECT_EQ(closed.toasts().back(),
            "Please allow the app to save files on this device and start the app again.");
}

TEST(Start, SaysThatItsSettingsCannotBeRead) {
  App app;
  EXPECT_TRUE(app.alerts().empty());
  // Before the services' first start, `storymint-cloud settings >school.json` fails and leaves an empty file.
  std::ofstream(app.folder() + "/school.json");
  app.start();
  ASSERT_EQ(app.alerts().size(), 1);
  EXPECT_NE(app.alerts()[0].find(app.folder() + " can't be read"), std::string::npos);
}

TEST(Start, LeavesCharactersReadableWhenTheTabletGetsOtherServices) {
  // `startApp` saves a list of the keys for characters. At the first start, the empty `script` runs instead
  // of `startApp`. So the first character is fetched without such a list, as in an older app.
  App app({.script = [] {}, .settings = {{"skeletonKey", "sea"}}});
  const auto fetchCharacter = [] {
    const std::string key = setting("skeletonKey");
    EXPECT_TRUE(writeFile(documents / (key + "/skeleton"), toBase64(encryptDes("\n{}", key))));
  };
  app.run(fetchCharacter);
  for (std::string school : {"seaside", "lion"}) {
    app.end();
    app.write("school.json", Json{{"skeletonKey", school}}.dump());
    app.start();
    app.run([] { app::startApp(); });
    app.run(fetchCharacter);
  }
  for (std::string key : {"sea", "seaside", "lion"})
    EXPECT_EQ(
        app.run(
            [](std::string key) {
              return app::parseHandlerPBF->decryptJsonData(key + "/skeleton.json", documents).value_or("");
            },
            key),
        "\n{}")
        << key;
}

TEST(Start, AsksBeforeTheBackKeyClosesTheApp) {
  App app;
  app.key("escape");
  EXPECT_EQ(app.alerts(), Texts{"ARE YOU SURE?"});
  app.pressAlert("NO");
  EXPECT_TRUE(app.running());
  app.key("escape");
  app.pressAlert("YES");
  EXPECT_FALSE(app.running());
}

TEST(Start, ShowsAnErrorAndContinues) {
  App app;
  app.run([] { every(20ms, [] { throw std::runtime_error("a page is missing"); }); });
  app.advance(50ms);
  ASSERT_EQ(app.alerts().size(), 1u);
  EXPECT_EQ(app.alerts()[0].find("a page is missing \nStackTrace: "), 0u);
  app.pressAlert("OK");
  app.touch("assets/registration/signin.png");
  app.advance(1s);
  EXPECT_TRUE(app.shows("Please solve this."));
  EXPECT_TRUE(app.alerts().empty());
  EXPECT_GT(app.errors().size(), 50u);
}

TEST(Stars, FallForAFinishedTask) {
  App app;
  auto stars = [&] {
    int count = 0;
    for (auto& object : app.findAll()) count += object.content.find("creator/star") == 0 && object.alpha > 0;
    return count;
  };
  app.run(app::StarEffect);
  app.advance(999ms);
  EXPECT_EQ(stars(), 49);
  app.advance(2s);
  EXPECT_EQ(stars(), 0);
  app.run(app::stopStarEffect);
  EXPECT_FALSE(app.find("creator/star1.png"));
}

TEST(StringFunctions, ValidateTextsAndFindFolderNames) {
  struct Case {
    const char *text, *kind;
    std::optional<bool> valid;
  } texts[] = {{"", "AlphaNumeric", true},
               {"ab1", "AlphaNumeric", true},
               {"ab 1", "AlphaNumeric", false},
               {"\xc3\xa4", "AlphaNumeric", false},
               {"", "Others", true},
               {"a b", "Others", true},
               {"a;b", "Others", false},
               {"a/b", "Others", false},
               {"a", "Else", std::nullopt}};
  for (auto& [text, kind, valid] : texts)
    EXPECT_EQ(app::stringDelimiter(text, kind), valid) << text << " " << kind;

  EXPECT_EQ(app::getFolderNameFromUrl("books/en/TheLion.zip", "/"), "TheLion");
  EXPECT_EQ(app::getFolderNameFromUrl("my book.zip"), "book");
  EXPECT_EQ(app::getFolderNameFromUrl("a/.zip", "/"), "");
  EXPECT_EQ(app::getFolderNameFromUrl(""), std::nullopt);
}

TEST(Toast, WrapsLongTextsAndDisappearsInTime) {
  App app;
  app.run([] {
    app::toast->show("Hello", 2000ms);
    app::toast->show(std::string(200, 'm'), 3000ms);
  });
  app.advance(250ms);
  EXPECT_EQ(app.toasts().size(), 2u);
  auto bubbles = app.findAll("toast");
  EXPECT_DOUBLE_EQ(bubbles[0].y, 629.28);
  EXPECT_NEAR(bubbles[1].bounds.width(), 824, 0.01);
  EXPECT_GT(bubbles[1].bounds.height(), 2 * 26.4 + 23);
  app.advance(1751ms + 250ms);
  EXPECT_EQ(app.findAll("toast").size(), 1u);
  app.advance(1s);
  EXPECT_TRUE(app.findAll("toast").empty());
}

TEST(Toast, StaysOnTheScreenWithAVeryLongText) {
  App app;
  app.run([] { app::toast->show(std::string(1000, 'm'), 1000ms); });
  app.advance(300ms);
  EXPECT_LT(app.find("toast").bounds.bottom, 684);
}

TEST(Toast, MovesAwayFromControlsOnceOnEachScreen) {
  App app;
  app.run([] { app::toast->show("Well done!", 5000ms); });
  app.advance(900ms);
  EXPECT_NEAR(app.find("toast").y, 629.28, 0.01);
  auto showButton = [&](double y) {
    app.run(
        [](double y) {
          static Object button;
          button.remove();
          button = rectangle(200, 50).at(512, y).onRelease([] {});
        },
        y);
    app.advance(600ms);
  };
  // The toast moves up when a button appears in its place, such as "Start" in a quiz. When the next button
  // appears at the top, the toast stays there, because it has already moved on this screen.
  for (double y : {620.0, 60.0}) {
    showButton(y);
    EXPECT_NEAR(app.find("toast").y, 684 - 629.28, 0.01);
  }
  app.run([] { goTo("creator.project_page"); });
  showButton(60);  // on another screen, the toast can move again
  EXPECT_NEAR(app.find("toast").y, 629.28, 0.01);
}

TEST(Toast, IsAppendedToTheMessagesBeforeIt) {
  App app;
  app.run([] {
    app::toast->showAppended("Mia", 2000ms);
    app::toast->showAppended("Tim", 2000ms);
  });
  app.advance(300ms);
  EXPECT_EQ(app.toasts(), Texts{"Mia\nTim"});
  app.run([] {
    for (int n = 1; n <= 30; ++n) app::toast->showAppended("Pupil " + std::to_string(n), 2000ms);
  });
  app.advance(300ms);
  EXPECT_GT(app.find("toast").bounds.top, 250) << "it covers at most half of the screen";
  EXPECT_TRUE(app.toasts().back().ends_with("\nPupil 29\nPupil 30"));
  app.advance(3s);
  app.run([] { app::toast->showAppended("Noor", 2000ms); });
  app.advance(300ms);
  EXPECT_EQ(app.toasts(), Texts{"Noor"});
}

TEST(Toast, MovesWhereItCoversLess) {
  for (auto [below, above, goesUp] :
       {std::tuple(0, 0, false), {200, 0, true}, {0, 200, false}, {200, 100, true}, {100, 200, false}}) {
    App app;
    app.run(
        [](int below, int above) {
          app::toast->show("Nothing could be saved.", 1000ms);
          // Buttons of the screen that opens together with the message.
          if (below > 0) rectangle(below, 50).at(512, 620).onRelease([] {});
          if (above > 0) rectangle(above, 50).at(512, 60).onRelease([] {});
        },
        below, above);
    app.advance(300ms);
    EXPECT_NEAR(app.find("toast").y, goesUp ? 684 - 629.28 : 629.28, 0.01) << below << " " << above;
  }
}
