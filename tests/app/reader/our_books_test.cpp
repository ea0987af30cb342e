// Reads every book of the store from its cover to its last frame.
#include <filesystem>
#include <fstream>

#include "app/Reader/simple_reader/parts.h"
#include "tests/app/reader/book.h"
#include "tests/support/folder.h"

using namespace engine;

// The books are split among eight tests, which can run in parallel.
constexpr int readers = 8;
using OurBooks = testing::TestWithParam<int>;
INSTANTIATE_TEST_SUITE_P(Reader, OurBooks, testing::Range(0, readers));

namespace {

const auto built = builtFolder();

void open(Reading& app, const std::string& name, const std::string& kind) {
  app.run([] { goTo("topic_contents_layout"); });
  std::filesystem::copy_file(built / "world/web/VYP/books" / (name + ".zip"),
                             app.folder() + "/caches/" + name + ".zip");
  app.run(
      [](const std::string& book) {
        unzip(caches / (book + ".zip"), caches / "", [](bool isError) { EXPECT_FALSE(isError); });
      },
      name);
  app.settle();
  app.run(
      [](const std::string& book, const std::string& kind) {
        app::folderName = book;
        app::bookType = kind;
        goTo("Reader.simple_reader");
      },
      name, kind);
}

}  // namespace

TEST_P(OurBooks, HaveAllTheirFiles) {
  Reading app({{"coordinates.xml", oneSquareFrame}});
  std::map<std::string, std::string> kinds;
  for (auto& list : std::filesystem::directory_iterator(built / "world")) {
    if (list.path().extension() != ".json") continue;
    const Json all = Json::parse(std::ifstream(list.path()));
    for (auto& record : all["records"])
      if (record["class"] == "BooksPublished") kinds[record["objectId"]] = record["fields"]["bookType"];
  }
  ASSERT_GT(kinds.size(), 1u);
  int number = 0;
  for (auto& [name, kind] : kinds) {
    if (number++ % readers != GetParam()) continue;
    const auto before = app.printed().size();
    open(app, name, kind);
    app.run([] { app::Reader::simple_reader::advanceFrame(1); });
    do app.advance(500ms);
    while (app.run([](const Json&) -> Json { return app::Reader::simple_reader::nextStep(); }).get<bool>());
    auto lines = app.printed();
    for (auto line = lines.begin() + long(before); line != lines.end(); ++line)
      EXPECT_FALSE(line->starts_with("Can't") || line->starts_with("Not a")) << name << ": " << *line;
  }
}

// In this book, the child's photo is the face of the captain. A touch on the captain's body plays his words.
// A touch on his face lets the child take the photo.
TEST(OurPhotoBook, KeepsThePhotoSlotTouchable) {
  Reading app({{"coordinates.xml", oneSquareFrame}});
  open(app, "My_Trip_to_the_Moon", "MyFaceBooks");
  app.openFrame();
  const double captain = 634, face = 375, feet = 625;
  app.advance(10s);  // until the narration has ended
  app.touch(captain, feet);
  EXPECT_EQ(app.sounds().size(), 1u);
  app.touch(captain, face);
  EXPECT_TRUE(app.find("Reader/assets/snap.png").onScreen);
}
