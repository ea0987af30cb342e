// Downloads: a book with the status "DOWNLOADED" can be opened, whatever the network, the disk and the child
// do.
#include "app/Reader/convertXml.h"
#include "tests/app/library/store.h"

using namespace engine;

namespace {

const std::vector<BookRecord> animals{book("Fox"), book("Owl"), book("Cat")};
const std::string cancelButton = "Reader/assets/cancel_btn.png",
                  retryButton = "Reader/assets/retry_button.png";

// Returns an archive of exactly this size, filled up with a comment at its end.
Bytes archiveOf(const std::string& name, std::size_t size) {
  Bytes archive = bookArchive(name);
  const std::size_t comment = size - archive.size();
  archive[archive.size() - 2] = char(comment % 256);
  archive[archive.size() - 1] = char(comment / 256);
  return archive + Bytes(comment, ' ');
}

// Starts to download the Fox. The download stops at 40 %.
void downloadSlowly(Child& app, Store& store) {
  app.openLibrary();
  app.openCategory("AnimalTales");
  store.cloud.fail({{.service = "web", .path = "Fox.zip", .how = "wait"}});
  app.openDetails("Fox");
  app.touch("Reader/assets/download_button.png");
  EXPECT_TRUE(app.waitFor("Downloading : 40%   (SIZE :12.34KB)"));
  app.closeDetails();
}

Texts statusesOf(Child& app, const Texts& names) {
  Texts statuses;
  for (auto& name : names) statuses.push_back(app.status(name));
  return statuses;
}

bool isComplete(const std::string& name) {
  const Path folder = caches / name;
  return fileExists(folder / "coordinates.xml") && fileExists(folder / "pages/page0.png") &&
         fileExists(folder / "pages/page1.png");
}

}  // namespace

TEST(Downloads, RunOneAfterTheOther) {
  Store store(animals, {{"Fox", archiveOf("Fox", 12345)}});
  Child app(store);
  downloadSlowly(app, store);
  for (auto name : {"Owl", "Cat"}) {
    app.touch(name);
    app.touch("Reader/assets/download_button.png");
    EXPECT_TRUE(app.shows("Your Request is in Queue"));
    app.closeDetails();
  }

  // Cancelling the current download stops the queue. The next requested download starts it again.
  app.touch("Fox");
  app.touch(cancelButton);
  EXPECT_TRUE(app.shows("Reader/assets/download_button.png"));
  store.cloud.heal();
  app.settle(1s);
  EXPECT_EQ(statusesOf(app, {"Fox", "Owl", "Cat"}), (Texts{"", "DOWNLOAD", "DOWNLOAD"}));
  app.touch("Reader/assets/download_button.png");
  app.settle(1s);
  EXPECT_EQ(statusesOf(app, {"Fox", "Owl", "Cat"}), (Texts{"DOWNLOADED", "DOWNLOADED", "DOWNLOADED"}));
  app.closeDetails();
  EXPECT_EQ(app.findAll("Reader/Icons/check.png").size(), 3u);
}

TEST(Downloads, ContinueOutsideOfTheLibrary) {
  Store store(animals, {{"Fox", archiveOf("Fox", 12345)}});
  Child app(store);
  downloadSlowly(app, store);
  app.advance(4s);
  app.touch("assets/back.png");
  app.touch("assets/back.png");
  store.cloud.heal();
  EXPECT_TRUE(waitUntil([&] { return app.has("caches/Fox.zip"); }));
  app.write("caches/Left.zip", "half an archive");
  app.write("caches/Unzipped/page", "part of a book");
  app.touch("assets/read.png");  // the Fox is downloaded, but not unpacked yet
  app.advance(1s);
  EXPECT_FALSE(app.has("caches/Left.zip"));
  EXPECT_TRUE(app.has("caches/Unzipped/page"));
  app.settle(1s);
  EXPECT_EQ(app.status("Fox"), "DOWNLOADED");
  EXPECT_FALSE(app.has("caches/Fox.zip"));
}

TEST(Downloads, CanBeRetriedAfterAnError) {
  Store store(animals);
  Child app(store);
  app.openLibrary();
  app.openCategory("AnimalTales");
  for (auto how : {"cut", "503"}) {
    store.cloud.fail({{.service = "web", .path = "Fox.zip", .how = how, .count = 1}});
    app.openDetails("Fox");
    app.touch(how == "cut"s ? "Reader/assets/download_button.png" : retryButton);
    app.settle(3s);
    EXPECT_TRUE(app.shows("Network Error")) << how;
    EXPECT_TRUE(app.shows(retryButton)) << how;
    app.closeDetails();
  }
  app.openDetails("Fox");
  app.touch(retryButton);
  app.settle(1s);
  EXPECT_TRUE(app.shows("Reader/assets/open_button.png"));
}

TEST(Downloads, StayCancelledAfterALateReply) {
  Store store(animals);
  Child app(store);
  app.openLibrary();
  app.openCategory("AnimalTales");
  store.cloud.fail({{.service = "web", .path = "Fox.zip", .how = "silent"}});
  for (auto name : {"Fox", "Owl"}) {
    app.touch(name);
    app.touch("Reader/assets/download_button.png");
    app.closeDetails();
  }
  app.touch("Fox");
  app.touch(cancelButton);
  store.cloud.heal();
  app.settle(1s);
  EXPECT_EQ(statusesOf(app, {"Fox", "Owl"}), (Texts{"", "DOWNLOADED"}));
}

TEST(Downloads, CanBeRestartedAfterTheAppWasKilled) {
  Store store(animals, {{"Fox", archiveOf("Fox", 12345)}});
  Child app(store);
  downloadSlowly(app, store);
  app.kill();
  store.cloud.heal();
  app.start();
  app.openLibrary();
  app.openCategory("AnimalTales");
  app.openDetails("Fox");
  EXPECT_TRUE(app.shows("This download has stopped. Please cancel it."));
  app.touch(cancelButton);
  app.touch("Reader/assets/download_button.png");
  app.settle(1s);
  EXPECT_EQ(app.status("Fox"), "DOWNLOADED");
}

TEST(Downloads, LeaveNoPagesWhenCancelled) {
  Store store(animals, {{"Fox", archiveOf("Fox", 12345)}});
  Child app(store);
  app.write("caches/Fox/pages/page1.png", "half of the book stayed when it was deleted");
  app.write("caches/Fox/recordings/p1_f1.wav", "a voice");
  downloadSlowly(app, store);
  app.touch("Fox");
  app.touch(cancelButton);
  EXPECT_FALSE(app.has("caches/Fox/pages"));
  EXPECT_TRUE(app.has("caches/Fox/recordings/p1_f1.wav"));
  EXPECT_EQ(app.status("Fox"), "");
}

TEST(Downloads, UpdateTheRecordOfTheBook) {
  Store store({book("Fox"), book("Cat", {{"category", "Jokes"}})});
  Child app(store);
  app.openLibrary();
  app.openCategory("AnimalTales");
  app.download("Fox");
  app.settle(1s);
  app.touch("Reader/assets/delete_button.png");
  store.cloud.adminCommand(
      {"set", "BooksPublished", "Fox", "title=The Red Fox", "bookType=Toddler",
       "bookIcon=" + std::string(store.cloud.settings()["webAddress"]) + "/VYP/books/icons/Cat.png"});
  store.cloud.fail({{.service = "web", .path = "/api/", .how = "wait", .count = 1}});
  app.touch("Reader/assets/download_button.png");  // the details page still has the old data
  EXPECT_TRUE(app.waitFor([&] { return app.status("Fox") == "DOWNLOADED"; }));
  store.cloud.heal();
  app.settle(1s);
  const Texts stored = app.run([] {
    auto row = app::StorymintGlobalDb.rows("SELECT * FROM MyLibrary")[0];
    return Texts{row["title"], row["bookType"], row["status"]};
  });
  EXPECT_EQ(stored, (Texts{"The Red Fox", "Toddler", "DOWNLOADED"}));
  app.touch("Reader/assets/open_button.png");
  EXPECT_EQ(app.run([] { return app::bookType; }), "Toddler") << "only some types of books have narration";
  EXPECT_TRUE(app.has("temporary/Cat.png")) << "the cover is stored for use without a network";
}

TEST(Downloads, RefuseInvalidArchives) {
  Bytes pathTraversal = bookArchive("Fox", {{"UP/userdata", "taken"}});
  for (auto at = pathTraversal.find("UP/"); at != pathTraversal.npos; at = pathTraversal.find("UP/"))
    pathTraversal.replace(at, 2, "..");
  const Package archives{{"Fox", pathTraversal},
                         {"Owl", bookArchive("Owl", {{"Cat/coordinates.xml", "taken"}})},
                         {"Elk", "no archive"}};
  Store store({book("Fox"), book("Owl"), book("Elk"), book("Cat")}, archives);
  Child app(store);
  app.openLibrary();
  app.openCategory("AnimalTales");
  for (auto name : {"Fox", "Owl", "Elk"}) {
    app.download(name);
    app.settle(1s);
    EXPECT_EQ(app.status(name), "DOWNLOADING") << name;
    EXPECT_TRUE(app.shows("This download has stopped. Please cancel it.")) << name;
    for (auto suffix : {"", ".zip"}) EXPECT_FALSE(app.has("caches/"s + name + suffix));
    app.touch(cancelButton);
    app.closeDetails();
  }
  EXPECT_FALSE(app.has("caches/Cat"));
  app.download("Cat");
  EXPECT_EQ(app.status("Cat"), "DOWNLOADED");
}

// ---- Disk errors and power failures at every step ----

namespace {

// In some books, children can put photos of themselves and of friends into slots. Returns a book's list of
// these slots: one for the hero, and one for a friend. `hero` and `friends` are the names of the photos in
// them, or "nil" for no photo.
std::string photoSlots(const std::string& hero, const std::string& friends, int friendsX = 500) {
  auto slot = [](int num, const std::string& name, int x) {
    return "<i num=\"" + std::to_string(num) + "\" name=\"" + name + "\" defaultX=\"" + std::to_string(x) +
           "\"/>";
  };
  return "<b><p><f>" + slot(1, hero, 300) + slot(2, friends, friendsX) + "</f></p></b>";
}
Texts photos(const Path& list) {
  Texts names;
  const Json pages = app::Reader::readPhotoSlots(list).value();
  for (auto& slot : pages[0][0]) names.push_back(textAt(slot, "name"));
  return names;
}
Bytes foxWithPhotos() { return bookArchive("Fox", {{"Fox/image_data.xml", photoSlots("nil", "nil")}}); }

void loadLibrary(App& app) {
  app.settle();
  app.run([] {
    engine::load("Reader.ReaderMain");
    app::course::output = app::wholeLibrary;
  });
}
void addPhotoAndRecording(App& app) {
  app.write("caches/Fox/image_data.xml", photoSlots("me", "nil"));
  app.write("caches/Fox/recordings/p1_f1.wav", "a voice");
}
void download(App& app) {
  app.run([] {
    app::Reader::scheduleDownloads({.objectId = "Fox", .title = "Fox", .bookUrl = "books/Fox.zip"});
  });
  app.settle(100ms);
}
void checkIsComplete(App& app) {
  app.run([] { EXPECT_TRUE(app::Reader::getBookStatus("Fox") != "DOWNLOADED" || isComplete("Fox")); });
}
void checkChildData(App& app) {
  app.run([] {
    const Path folder = caches / "Fox", backup = folder / "recordings/image_data.xml";
    EXPECT_EQ(photos(fileExists(backup) ? backup : folder / "image_data.xml"), (Texts{"me", "nil"}));
    EXPECT_TRUE(fileExists(folder / "recordings/p1_f1.wav"));
  });
}

}  // namespace

TEST(Downloads, LeaveNoIncompleteBookOnDiskErrors) {
  Store store({book("Fox")});
  withEveryDiskFault({.cloud = &store.cloud}, loadLibrary, download, checkIsComplete);
}

TEST(BookDetails, DeleteABookButNotTheChildsDataOnDiskErrors) {
  Store store({book("Fox")}, {{"Fox", foxWithPhotos()}});
  auto openDetails = [](App& app) {
    loadLibrary(app);
    download(app);
    addPhotoAndRecording(app);
    app.run([] {
      app::Reader::currentTab = "myBooks";
      goTo("Reader.store_main");
    });
    app.touch("Fox");
  };
  auto remove = [](App& app) { app.touch("Reader/assets/delete_button.png"); };
  withEveryDiskFault({.cloud = &store.cloud}, openDetails, remove, [](App& app) {
    checkIsComplete(app), checkChildData(app);
    loadLibrary(app);
    app.run([] {  // a deleted book takes up no disk space
      goTo("Reader.ReaderMain");
      EXPECT_EQ(fileExists(caches / "Fox/pages/page0.png"),
                app::Reader::getBookStatus("Fox") == "DOWNLOADED");
    });
  });

  App app({.cloud = &store.cloud});
  openDetails(app);
  remove(app);
  download(app);
  checkIsComplete(app);
  checkChildData(app);
  EXPECT_FALSE(app.has("caches/Fox/recordings/image_data.xml"));
}

TEST(BookDetails, DeleteABookOnAFullDisk) {
  Store store({book("Fox")});
  Child app(store);
  app.openLibrary();
  app.openCategory("AnimalTales");
  app.download("Fox");
  app.settle(1s);
  app.fillDiskAtOperation(1);
  app.touch("Reader/assets/delete_button.png");
  EXPECT_FALSE(app.has("caches/Fox"));
}

// Runs the steps of a download before and after unpacking. Unpacking itself, which replaces the photo list by
// one without photos, is simulated.
TEST(Downloads, RestorePhotosOnDiskErrors) {
  auto replace = [](App& app) {
    app.run([] {
      const Path folder = caches / "Fox";
      const bool isReplaced = app::Reader::backUpPhotoList(folder) &&
                              writeFile(folder / "image_data.xml", photoSlots("nil", "nil")) &&
                              app::Reader::restorePhotoList(folder);
      EXPECT_TRUE(!isReplaced || !fileExists(folder / "recordings/image_data.xml"));
    });
  };
  withEveryDiskFault({.script = [] {}}, addPhotoAndRecording, replace, checkChildData);
}

TEST(Downloads, RestorePhotosInANewerVersion) {
  inApp([] {
    const Path folder = caches / "Fox", list = folder / "image_data.xml";
    EXPECT_TRUE(writeFile(list, photoSlots("me", "Tim")));
    EXPECT_TRUE(app::Reader::backUpPhotoList(folder));
    EXPECT_TRUE(writeFile(list, photoSlots("nil", "nil", 700)));
    EXPECT_TRUE(app::Reader::restorePhotoList(folder));
    EXPECT_EQ(photos(list), (Texts{"me", "Tim"}));
    EXPECT_TRUE(listFolder(folder / "recordings").empty());
  });
}
