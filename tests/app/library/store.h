// A store that contains a test's own small books, and the app of a child who uses it:
//   Store store({book("Fox"), book("Owl", {{"category", "Jokes"}})});
//   Child anna(store);
//   anna.openLibrary();
//   anna.openCategory("AnimalTales");
#pragma once

#include <filesystem>
#include <fstream>

#include "app/Reader/ReaderMain.h"
#include "engine/base/events.h"
#include "tests/app/reader/book.h"
#include "tests/support/cloud.h"
#include "tests/support/folder.h"

// The store's record of a book.
struct BookRecord {
  std::string name;
  engine::Json fields;
};
inline BookRecord book(const std::string& name, const engine::Json& more = engine::Json::object()) {
  engine::Json fields{{"title", "The " + name},
                      {"fullname", "Ann O'Neil"},
                      {"username", "ann"},
                      {"category", "AnimalTales"},
                      {"language", "en"},
                      {"description", "A story."},
                      {"bookType", "Text"},
                      {"isFree", true},
                      {"isFeatured", false},
                      {"bookVersion", 1},
                      {"minReaderVersion", 1},
                      {"status", "Published"},
                      {"downloadCount", 0},
                      {"numUsersRated", 0},
                      {"ratingVal", 0},
                      {"bookUrl", "/VYP/books/" + name + ".zip"},
                      {"bookIcon", "/VYP/books/icons/" + name + ".png"}};
  fields.update(more);
  return {name, fields};
}

// Returns a book's package with a cover and one page. `more`: further files by their paths in the archive,
// such as {"Fox/image_data.xml", "..."}.
inline engine::Bytes bookArchive(const std::string& name, const Package& more = {}) {
  using namespace engine;
  Package files{{name + "/coordinates.xml", oneSquareFrame},
                {name + "/pages/page0.png", dot()},
                {name + "/pages/page1.png", dot()}};
  files.insert(more.begin(), more.end());
  App packer({.script = [] {}});
  for (auto& [member, bytes] : files) {
    packer.run(
        [](std::string member, Bytes bytes) {
          EXPECT_TRUE(writeFile(documents / "member", bytes));
          addToZip(documents / "book.zip", documents / "member", member,
                   [](bool isError) { EXPECT_FALSE(isError); });
        },
        member, bytes);
    packer.settle();
  }
  return packer.read("documents/book.zip");
}

// The cloud services with only these books. `archives` contains the packages of some books, by the names of
// the books. The first eight books get a small package if they have none in `archives`. Further books without
// a package can't be downloaded.
class Store {
 public:
  explicit Store(const std::vector<BookRecord>& books, const Package& archives = {})
      : cloud(Cloud::full, "127.0.0.1", prepare(books, archives)) {}
  ~Store() { std::filesystem::remove_all(folder_); }

 private:
  std::string prepare(const std::vector<BookRecord>& books, const Package& archives) {
    const auto built = builtFolder();
    std::filesystem::copy(built / "storymint-cloud", folder_);
    write("drawn/school/schoollogo.png", "logo");
    engine::Json files = engine::Json::object(), records;
    auto serve = [&](const std::string& path, const engine::Bytes& bytes) {
      write("web" + path, bytes);
      files[path] = "1";
    };
    int packagesLeft = 8;
    for (auto& [name, fields] : books) {
      records.push_back({{"class", "BooksPublished"}, {"objectId", name}, {"fields", fields}});
      serve(fields["bookIcon"], dot());
      if (auto given = archives.find(name); packagesLeft-- > 0 || given != archives.end())
        serve(fields["bookUrl"], given == archives.end() ? bookArchive(name) : given->second);
    }
    write("books.json", engine::Json{{"files", files}, {"records", records}}.dump());
    return folder_ + "/storymint-cloud";
  }
  void write(const std::string& file, const engine::Bytes& bytes) {
    const std::filesystem::path path = folder_ + "/world/" + file;
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary) << bytes;
  }
  std::string folder_ = [] {
    std::string path = "/tmp/storymint-store-XXXXXX";
    return std::string(mkdtemp(path.data()));
  }();

 public:
  Cloud cloud;
};

// The app, with functions for the child's usual steps in the library.
struct Child : App {
  explicit Child(const Store& store, AppOptions options = {})
      : App((options.cloud = &store.cloud, options)) {}

  void openLibrary() {
    touch("assets/read.png");
    settle(engine::Ms(100));
  }
  void openCategory(const std::string& category) {
    touch(category);
    settle(engine::Ms(400));
  }
  void turn(bool forward = true) {  // with a tap on the edge of the screen
    touch(forward ? 1000 : 20, 640);
    settle(engine::Ms(700));
  }
  void openDetails(const std::string& name) {
    touch(name);
    settle(engine::Ms(10));
  }
  void download(const std::string& name) {
    openDetails(name);
    touch("Reader/assets/download_button.png");
    settle(engine::Ms(10));
  }
  void closeDetails() { touch("Reader/assets/close_button.png"); }

  // Runs posted callbacks until the condition is true or the target is visible. Unlike `settle`, it doesn't
  // wait for requests that the cloud holds back.
  bool waitFor(const std::function<bool()>& condition) {
    return waitUntil([&] {
      run([] { engine::runPosted(); });
      return condition();
    });
  }
  bool waitFor(const std::string& target) {
    return waitFor([&] { return shows(target); });
  }
  Texts books() {  // the objectIds of the books on the page
    Texts names;
    for (auto& frame : findAll())
      if (frame.content.starts_with("Reader/assets/book_cloud")) names.push_back(frame.name);
    return names;
  }
  std::string status(const std::string& name) {
    return run([](std::string name) { return app::Reader::getBookStatus(name).value_or("none"); }, name);
  }
};
