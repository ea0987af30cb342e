// The creator's home screen, as a child uses it.
#include "app/creator/books.h"

#include "app/creator/helpAnimation.h"
#include "app/creator/project_page/list.h"
#include "app/creator/project_page/parts.h"
#include "tests/app/sign_in.h"

namespace app::creator {
namespace {

const std::string annasBooks = "documents/Project/anna/";

void openProjectPage(App& app) {
  signIn(app);
  app.touch("assets/create.png");
  app.advance(1s);
  app.settle();  // until the built-in pictures are unpacked
  EXPECT_EQ(app.screen(), "creator.project_page");
}

void writeTitle(App& app, const std::string& title, const std::string& name = "Anna") {
  app.touch("creator/new_button.png");
  app.advance(1100ms);
  app.fill("Enter Title", title);
  app.fill("Enter Name", name);
}

// Leaves the workspace of a new or opened book.
void returnToProjectPage(App& app) {
  app.run([] { goTo("creator.project_page"); });
  app.advance(1s);
}

std::vector<std::string> folders(App& app) {
  return app.run([]() -> std::vector<std::string> { return listFolder(documents / "Project/anna"); });
}

std::string toast(App& app) {
  app.advance(300ms);
  auto shown = app.toasts();
  return shown.empty() ? "" : shown.back();
}

}  // namespace

TEST(ProjectPage, LimitsTheLengthOfTitles) {
  App app;
  openProjectPage(app);
  std::string long60;
  for (int i = 0; i < 30; ++i) long60 += "\u00e4 ";
  writeTitle(app, long60 + "and a sleeping cat on the keyboard");
  app.touch("creator/ok_button.png");
  EXPECT_EQ(app.run([] { return app::creator::book.ActualProjectName; }), long60);
}

TEST(ProjectPage, IsLeftByEscapeOnly) {
  App app({.beforeStart = [] { deviceName = "Win32"; }});
  openProjectPage(app);
  for (auto [key, screen] : {std::pair("a", "creator.project_page"), {"escape", "menu"}}) {
    app.key(key);
    EXPECT_EQ(app.screen(), screen);
  }
}

TEST(ProjectPage, LetsAChildMakeFindAndDeleteABook) {
  App app;
  // The categories for grading a pupil's work may still be set. They must not get into the child's own book.
  app.run([] { categoriesList = {"Story"}; });
  openProjectPage(app);
  app.touch("creator/delete_button.png");
  EXPECT_FALSE(app.find("creator/book.png"));
  app.touch("creator/open_button.png");
  EXPECT_EQ(toast(app), "You have not created any book on this device. Please create a new book.");

  writeTitle(app, "The Fox & the Owl", "");
  app.touch("creator/ok_button.png");
  EXPECT_EQ(toast(app), "Please enter the author name by touching the text box above.");
  app.fill("Enter Name", "Anna");
  app.touch(552, 345);
  app.touch("Single Panel Book");
  app.touch("creator/ok_button.png");
  app.touch(912, 250);  // the child touches "OK" once more
  returnToProjectPage(app);
  EXPECT_EQ(folders(app), Texts{"TheFoxtheOwl"});
  EXPECT_TRUE(app.shows("Title: The Fox , the Owl"));
  EXPECT_NE(app.read(annasBooks + "TheFoxtheOwl/frame.xml").find("frameWidth=\"502\""), std::string::npos);
  EXPECT_EQ(app.read(annasBooks + "TheFoxtheOwl/TheFoxtheOwl.xml").find("EditorRating"), std::string::npos);

  app.touch("assets/back.png");
  app.touch("assets/create.png");
  app.advance(1s);
  EXPECT_FALSE(app.shows("Title: The Fox , the Owl"));
  app.touch("creator/open_button.png");
  app.advance(1s);
  app.touch("Not Uploaded");
  EXPECT_TRUE(app.shows("creator/error_page.png"));
  app.touch("creator/close.png");
  app.touch("The Fox , the Owl");
  returnToProjectPage(app);

  app.write(annasBooks + "TheFoxtheOwl/frame1-1.wav", "a voice");
  for (auto what : {"creator/audio.png", "creator/book.png"}) {
    app.touch("creator/delete_button.png");
    app.touch(what);
    // The second tap of a double tap deletes nothing: "yes" appears in this place only half a second later.
    app.touch(430, 430);
    EXPECT_TRUE(app.has(annasBooks + "TheFoxtheOwl/arr.xml"));
    app.advance(500ms);
    app.touch("creator/yes_final.png");
    EXPECT_FALSE(app.has(annasBooks + "TheFoxtheOwl/frame1-1.wav"));
    if (app.has(annasBooks + "TheFoxtheOwl/arr.xml")) {
      app.touch("creator/open_button.png");
      app.advance(1s);
      app.touch("The Fox , the Owl");
      returnToProjectPage(app);
    }
  }
  EXPECT_EQ(toast(app), "Deleted Current Book - \"The Fox , the Owl\"");
  EXPECT_EQ(folders(app), Texts{});
}

TEST(ProjectPage, KeepsTheVoicesOnRepeatedTaps) {
  App app;
  openProjectPage(app);
  writeTitle(app, "Fox");
  app.touch("creator/ok_button.png");
  app.advance(3s);
  app.run([] { helpAnimation::initialize("saveNGoBack"); });
  app.touch("creator/yes.png");
  EXPECT_EQ(app.screen(), "creator.project_page");
  app.write(annasBooks + "Fox/frame1-1.wav", "a voice");
  // The child goes on tapping where "yes" was. The delete button has appeared there, and it ignores the taps
  // until the child pauses. Otherwise the taps would press the delete button, then "The voices" and then
  // "yes", and the recording would be deleted.
  for (int i = 0; i < 6; ++i) {
    app.advance(500ms);
    app.touch(422, 430);
  }
  EXPECT_TRUE(app.has(annasBooks + "Fox/frame1-1.wav"));
  EXPECT_FALSE(app.find("creator/error_page.png"));
  app.advance(1s);
  app.touch(422, 430);
  EXPECT_TRUE(app.shows("creator/error_page.png"));
}

TEST(ProjectPage, OpensNoBookOnRepeatedTaps) {
  App app;
  openProjectPage(app);
  for (auto title : {"Ant", "Bee", "Cat"}) {
    writeTitle(app, title);
    app.touch("creator/ok_button.png");
    returnToProjectPage(app);
  }
  // All taps hit the same place. First "Open" is there, and then a book in the list of books.
  for (int i = 0; i < 6; ++i) {
    app.touch(260, 297);
    app.advance(400ms);
  }
  EXPECT_EQ(app.screen(), "creator.project_page");
  app.advance(1s);
  app.touch(260, 297);
  EXPECT_EQ(app.screen(), "creator.work_space_comic");
}

TEST(ProjectPage, GivesEachBookAFolderOfItsOwn) {
  App app;
  openProjectPage(app);
  for (auto title : {"Frame", "A very long title of over 20 letters", "A very long title of over 20 letters",
                     "狐狸", "   ", "unsaved_arr"}) {
    writeTitle(app, title);
    app.touch("creator/ok_button.png");
    returnToProjectPage(app);
  }
  auto made = folders(app);
  ASSERT_EQ(made.size(), 6);
  for (auto& [name, seconds] : std::map<std::string, bool>{{"Averylongtitleofover", false},
                                                           {"Averylongtitleofover1", true},
                                                           {"Frame1", true},
                                                           {"unsaved_arr1", true},
                                                           {"Book1", true}})
    EXPECT_EQ(std::ranges::count_if(
                  made, [&](auto& folder) { return seconds ? folder.starts_with(name) : folder == name; }),
              name == "Book1" ? 2 : 1)
        << name;
  app.touch("creator/open_button.png");
  app.advance(1s);
  EXPECT_TRUE(app.shows("狐狸"));
}

TEST(ProjectPage, KeepsBooksWholeWhenTheDiskFails) {
  App app;
  openProjectPage(app);
  writeTitle(app, "Fox");
  app.failDiskOperation(1);
  app.touch("creator/ok_button.png");
  EXPECT_EQ(toast(app), "Your book could not be saved. Please free some space on this device and try again.");
  EXPECT_TRUE(app.shows("Fox"));
  app.touch("creator/ok_button.png");
  returnToProjectPage(app);
  EXPECT_EQ(folders(app), Texts{"Fox"});

  // A book is never deleted in part.
  app.touch("creator/delete_button.png");
  app.touch("creator/book.png");
  app.advance(5s);
  app.failDiskOperation(1);
  app.touch("creator/yes_final.png");
  EXPECT_EQ(toast(app), "Some files could not be deleted. Please try again.");
  for (auto file : {"Fox.xml", "arr.xml", "frame.xml"})
    EXPECT_TRUE(app.has(annasBooks + "Fox/" + file)) << file;

  // Deleting works even on a full disk.
  app.fillDiskAtOperation(1);
  app.run([] {
    EXPECT_FALSE(writeFile(documents / "photo", "One too many"));
    EXPECT_TRUE(removeBook("Project/anna/Fox"));
  });
  EXPECT_EQ(folders(app), Texts{});
}

// Makes a book, overwrites one of its files with `bytes`, and selects the book in the list by its `title`.
static void openHarmed(App& app, const std::string& file, const std::string& bytes,
                       const std::string& title) {
  openProjectPage(app);
  writeTitle(app, "The Owl");
  app.touch("creator/ok_button.png");
  returnToProjectPage(app);
  app.write(annasBooks + "TheOwl/" + file, bytes);
  app.touch("creator/open_button.png");
  app.advance(1s);
  app.touch(title);
  app.advance(1s);
}

TEST(ProjectPage, OpensABookThatHasLostItsTitle) {
  App app;
  openHarmed(app, "TheOwl.xml", "", "TheOwl");
  EXPECT_EQ(app.screen(), "creator.work_space_comic");
}

TEST(ProjectPage, DeletesADamagedBook) {
  App app;
  openHarmed(app, "arr.xml", "<arr>", "The Owl");
  EXPECT_TRUE(app.shows("Title: The Owl"));
  app.touch("creator/delete_button.png");
  app.touch("creator/book.png");
  app.advance(2s);
  app.touch("creator/yes_final.png");
  EXPECT_EQ(folders(app), Texts{});
}

TEST(ProjectPage, OpensNoCourseItemOutsideItsCourse) {
  App app;
  openProjectPage(app);
  app.run([] {
    toplevelPath = "anna_1/", folderName = "../Project/anna/Fox";
    goTo("menu");
    goTo("creator.project_page");
  });
  app.advance(1s);
  EXPECT_EQ(app.screen(), "menu");
}

TEST(ProjectPage, UsesTheUsersNameAsTheDefaultPenName) {
  App app;
  openProjectPage(app);
  writeTitle(app, "Fox", "Mia");
  app.touch("creator/ok_button.png");
  returnToProjectPage(app);
  std::string text = app.read(annasBooks + "Fox/Fox.xml");
  text.replace(text.find("Mia"), 3, "none");
  app.write(annasBooks + "Fox/Fox.xml", text);
  EXPECT_EQ(app.run([] {
    EXPECT_TRUE(reloadCurrentBook());
    return app::creator::book.penName;
  }),
            "Anna Lee");
}

TEST(ProjectPage, ListsManyBooksQuicklyAndAlsoDamagedOnes) {
  App app;
  openProjectPage(app);
  writeTitle(app, "Fox");
  app.touch("creator/ok_button.png");
  const int took = app.run([] {
    const auto text = [](const char* file) { return *readFile(documents / ("Project/anna/Fox/"s + file)); };
    arr[0][0].assign(10, {.object = "Assets/Farm/cow.png", .frame = frame[0][0][0], .panelType = 2});
    for (int i = 0; i < 20; ++i) arr.push_back(arr[0]), frame.push_back(frame[0]);
    EXPECT_TRUE(writeAllFiles());
    const auto cover = text("Fox.xml"), elements = text("arr.xml");
    for (int i = 100; i < 400; ++i) {
      const Path folder = documents / ("Project/anna/Fox" + std::to_string(i));
      EXPECT_TRUE(
          writeFile(folder / ("Fox" + std::to_string(i) + ".xml"), i % 100 ? cover : cover.substr(0, 900)));
      EXPECT_TRUE(writeFile(folder / "arr.xml", elements));
    }
    const auto start = std::clock();  // CPU time, which doesn't depend on other processes
    showBookList();
    return int((std::clock() - start) * 1000 / CLOCKS_PER_SEC);
  });
  EXPECT_LT(took, 1000);  // usually much less, but sanitizers slow the test down
  EXPECT_EQ(app.run([] { return int(knownBooks.size()); }), 301);
  EXPECT_TRUE(app.find("Fox100")) << "it has lost its title";
}

TEST(BookList, ShowsTheFirstPictureOfEachBook) {
  constexpr auto key = "Assets/Ideas/Things/Key.png", balloon = "Assets/Ideas/Things/Balloon.png";
  App app;
  openProjectPage(app);
  writeTitle(app, "Fox");
  app.touch("creator/ok_button.png");
  app.run([] {
    // The pictures were added when the row had only one wide frame. Now it has two frames, and each picture
    // belongs to the frame at its position: the key to the first, the balloon to the second.
    const projectFrame wide{10, 10, 1004, 497};
    arr[0][0] = {{.object = balloon, .x = 800, .y = 400, .frame = wide},
                 {.object = key, .x = 250, .y = 400, .frame = wide}};
    EXPECT_TRUE(writeAllFiles());
  });
  returnToProjectPage(app);
  app.touch("creator/open_button.png");
  app.advance(1s);
  EXPECT_TRUE(app.shows(key));
  EXPECT_FALSE(app.shows(balloon));
}

TEST(BookList, ShowsTheStoresData) {
  KnownBook fox{"Fox", {.ActualProjectName = "Fox", .isBookPublished = true}};
  BookStats stats{
      .objectId = "b1",
      .status = "Published",
      .message = "Lovely!",
      .editorRating =
          R"({"EditorRating":[{"criteria":"Art","rating":1},{"criteria":"Overall","rating":"4.5"}]})",
      .hasSeen = false,
      .rating = 7,
      .numUsersRated = 3,
      .downloads = 12};
  auto says = [&](std::optional<BookStats> of) {
    auto row = describe(fox, of);
    return row.status.text + "|" + row.editor.text + "|" + row.readers.text + "|" + row.downloads.text + "|" +
           row.objectId;
  };
  EXPECT_EQ(says(stats), "Published|4|2.3|12|b1");
  stats.status = "Rejected";
  stats.hasSeen = true;
  EXPECT_EQ(says(stats), "Needs Modification|4|-|-|none");
  EXPECT_EQ(says({}), "Pending|-|-|-|none");
  fox.details.isBookPublished = false;
  EXPECT_EQ(says({}), "Not Uploaded|-|-|-|none");
  fox.details = {.ActualProjectName = "Demo Book - Story", .isBookPublished = true};
  EXPECT_EQ(says(stats), "Demo|-|-|-|none");
}

}  // namespace app::creator
