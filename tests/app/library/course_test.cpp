// A course opens a single book. If the book isn't on the device, it is downloaded first, ahead of all queued
// books.
#include "tests/app/library/store.h"

using namespace engine;

namespace {

// The app of a pupil who opens books from a course. An empty screen replaces the course's own screen.
struct Pupil : Child {
  explicit Pupil(const Store& store) : Child(store) {
    run([] {
      stubScreens({"topic_contents_layout"});
      engine::load("Reader.ReaderMain");
      for (auto name : {"Fox", "Owl", "Bad"})
        app::StorymintGlobalDb.run(
            "INSERT INTO Books (objectId, title, bookType, bookUrl) VALUES (?, ?, ?, ?)",
            {name, name, "Text", "books/"s + name + ".zip"});
    });
  }
  void openItem(const std::string& name) {
    run([] { goTo("topic_contents_layout"); });
    run(
        [](std::string name) {
          app::folderName = "the previous book";
          app::course::output = "books/" + name + ".zip";
          goTo("Reader.ReaderMain");
        },
        name);
    advance(500ms);
  }
  std::string bookFolder() {  // of the open book
    return run([](const Json&) -> Json { return app::folderName; }).get<std::string>();
  }
};

}  // namespace

TEST(CourseBook, OpensAfterItsDownload) {
  Store store({book("Fox"), book("Owl"), book("Cat")});
  Pupil app(store);
  app.openLibrary();
  app.openCategory("AnimalTales");
  store.cloud.fail({{.service = "web", .path = "Owl.zip", .how = "wait"}});
  for (auto name : {"Owl", "Cat"}) {
    app.touch(name);
    app.touch("Reader/assets/download_button.png");
    app.closeDetails();
  }
  app.openItem("Fox");
  EXPECT_TRUE(app.shows("Reader/assets/downloading_info.png"));
  store.cloud.fail({{.service = "web", .path = "Cat.zip", .how = "wait"}});
  EXPECT_TRUE(app.waitFor([&] { return app.screen() == "Reader.simple_reader"; }));
  EXPECT_EQ(app.bookFolder(), "Fox");
  EXPECT_EQ(app.status("Owl"), "DOWNLOADED");
  EXPECT_NE(app.status("Cat"), "DOWNLOADED");

  store.cloud.stop();
  app.openItem("Fox");
  EXPECT_EQ(app.screen(), "Reader.simple_reader");
  EXPECT_EQ(app.bookFolder(), "Fox");
}

TEST(CourseBook, OpensFromItsFolderInTheLibrary) {
  Store store({book("OlderFox")});
  Pupil app(store);
  // This device has an older record of the book, with another URL. The folder's name comes from the URL.
  app.run([] {
    app::Reader::writeDatabase("MyLibrary", {.objectId = "Fox", .bookUrl = "books/OlderFox.zip"}, "", "");
  });
  for (auto network : {"there", "gone"}) {
    app.openItem("Fox");
    app.settle(1s);
    EXPECT_EQ(app.screen(), "Reader.simple_reader") << network;
    EXPECT_EQ(app.bookFolder(), "OlderFox") << network;
    store.cloud.stop();
  }
}

TEST(CourseBook, ReturnsToTheCourseIfTheDownloadFails) {
  Store store({book("Fox"), book("Owl")}, {{"Owl", ""}});  // an empty archive
  Pupil app(store);
  const std::pair<const char*, const char*> cases[] = {
      {"Who", "Requested book not found."},
      {"Bad", "Please check your network connection try again."},
      {"Owl", "The book could not be unpacked. Perhaps this device is full."},
      {"Fox", "The book could not be unpacked. Perhaps this device is full."}};
  for (auto& [name, message] : cases) {
    if (name == "Fox"s) store.cloud.fail({{.service = "web", .path = "Fox.zip", .how = "garbage"}});
    app.openItem(name);
    app.settle(300ms);
    EXPECT_EQ(app.toasts(), Texts{message}) << name;
    app.settle(5s);
    EXPECT_EQ(app.screen(), "topic_contents_layout") << name;
  }
  store.cloud.heal();
  app.openItem("Fox");
  app.settle(500ms);
  EXPECT_EQ(app.screen(), "Reader.simple_reader") << "the failed downloads don't block it";
}

TEST(CourseBook, DoesNotWaitForOtherDownloads) {
  Store store({book("Fox"), book("Owl")});
  // The child first downloads "Owl" in the library, and then opens "Fox" in the course. With "silent", the
  // download of "Owl" fails while the child waits for "Fox". With "garbage", a damaged archive of "Owl" has
  // arrived before that. In the library, a damaged archive blocks all other downloads until the child cancels
  // its download. A book of a course must not wait for that.
  for (auto how : {"silent", "garbage"}) {
    Pupil app(store);
    app.openLibrary();
    app.openCategory("AnimalTales");
    store.cloud.fail({{.service = "web", .path = "Owl.zip", .how = how}});
    app.touch("Owl");
    app.touch("Reader/assets/download_button.png");
    if (how == "garbage"s) app.settle(1s);
    app.openItem("Fox");
    store.cloud.heal();
    app.settle(1s);
    EXPECT_EQ(app.screen(), "Reader.simple_reader") << how;
    EXPECT_EQ(app.bookFolder(), "Fox") << how;
  }
}
