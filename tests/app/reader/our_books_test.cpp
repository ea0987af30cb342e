// Every book that the store serves, read from its cover to its last frame.
#include <filesystem>
#include <fstream>

#include "app/Reader/simple_reader/screen.h"
#include "tests/app/reader/book.h"

using namespace engine;

TEST(OurBooks, LackNothing) {
  Reading app({{"coordinates.xml", square}});
  auto built = std::filesystem::canonical("/proc/self/exe").parent_path().parent_path();
  Json records;
  for (auto& list : std::filesystem::directory_iterator(built / "world")) {
    if (list.path().extension() != ".json") continue;
    const Json all = Json::parse(std::ifstream(list.path()));
    for (auto& record : all["records"])
      if (record["class"] == "BooksPublished") records.push_back(record);
  }
  ASSERT_GT(records.size(), 1u);
  for (auto& record : records) {
    const std::string name = record["objectId"], kind = record["fields"]["bookType"];
    app.run([] { goTo("topic_contents_layout"); });
    std::filesystem::copy_file(built / "world/web/VYP/books" / (name + ".zip"),
                               app.folder() + "/caches/" + name + ".zip");
    app.run(
        [](const std::string& book) {
          unzip(caches / (book + ".zip"), caches / "", [](bool isError) { EXPECT_FALSE(isError); });
        },
        name);
    app.settle();
    const auto before = app.printed().size();
    app.run(
        [](const std::string& book, const std::string& kind) {
          app::folderName = book;
          app::bookType = kind;
          goTo("Reader.simple_reader");
        },
        name, kind);
    app.run([] { app::Reader::simple_reader::advanceFrame(1); });
    do app.pass(500ms);
    while (app.run([](const Json&) -> Json { return app::Reader::simple_reader::nextStep(); }).get<bool>());
    auto lines = app.printed();
    for (auto line = lines.begin() + long(before); line != lines.end(); ++line)
      EXPECT_FALSE(line->starts_with("Can't") || line->starts_with("Not a")) << name << ": " << *line;
  }
}
