// A store of 100,000 books: the response time for a page of 96, with the app's own queries.
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>

#include "cloud/backend.h"
#include "cloud/config.h"

using namespace cloud;
using namespace engine;

namespace {

constexpr int books = 100'000, runs = 50;

void fill(Objects& objects) {
  const char* categories[] = {"AnimalTales", "FairyTales", "MoralTales", "HumorTales",
                              "FolkTales",   "Science",    "Others"};
  const char* languages[] = {"en", "en", "en", "hi", "es", "fr", "de"};
  objects.transaction([&] {
    for (int i = 0; i < books; ++i) {
      auto name = std::to_string(i);
      objects.create("BooksPublished",
                     {{"title", "The tale of number " + name},
                      {"description", std::string(200, 'd')},
                      {"username", "author" + std::to_string(i % 5000)},
                      {"fullname", "Author " + std::to_string(i % 5000)},
                      {"category", categories[i * 7919LL % 7]},
                      {"language", i % 1000 ? languages[i * 104729LL % 7] : "eu"},
                      {"bookUrl", "https://127.0.0.1:21001/VYP/author/" + name + "-bk.zip"},
                      {"bookIcon", "https://127.0.0.1:21001/VYP/tallowin/icons/kmt/" + name + "-ic.jpg"},
                      {"status", "Published"},
                      {"isFree", true},
                      {"isFeatured", i % 100 == 0},
                      {"bookType", "Text"},
                      {"bookVersion", 1},
                      {"minReaderVersion", 1},
                      {"numUsersRated", i % 50},
                      {"ratingVal", i % 50 * 4},
                      {"downloadCount", i * 31LL % 9973},
                      {"createdAt", 1'700'000'000 + i},
                      {"index", i + 1}});
    }
  });
}

}  // namespace

int main() {
  std::string folder = std::filesystem::temp_directory_path() / "storymint-store-XXXXXX";
  folder = mkdtemp(folder.data());
  if (!useFolder(folder, true)) return 1;
  Objects objects(openDatabase(documents / "cloud.db"));
  fill(objects);

  const std::pair<const char*, Json> pages[] = {
      {"all books", Json::object()},
      {"newest books", {{"newbooks", true}}},
      {"deep in the list", {{"downloadCount", 50}}},
      {"one category", {{"category", "FairyTales"}}},
      {"one category and language", {{"category", "FairyTales"}, {"language", "fr"}}},
      {"a rare language", {{"language", "eu"}}},
      {"featured books", {{"isFeatured", true}}},
      {"a title that few have", {{"queryType", 4}, {"title", "number 777"}}},
      {"an author", {{"queryType", 5}, {"fullname", "Author 4711"}}},
      {"books of one user", {{"queryType", 3}, {"username", "author4711"}}},
      {"languages and categories", {{"queryType", 6}}},
  };
  std::printf("A page of 96 out of %d books, ms            median  slowest\n", books);
  for (auto& [name, more] : pages) {
    Json arguments{
        {"class", "BooksPublished"}, {"queryType", 2}, {"limitCount", 96}, {"downloadCount", 10'000'000'000}};
    arguments.update(more);
    std::vector<double> times;
    for (int run = 0; run < runs; ++run) {
      auto start = std::chrono::steady_clock::now();
      Objects::ReadConnection reader(objects);
      auto text = getobjects(reader, arguments, {}).dump();
      times.push_back(Ms(std::chrono::steady_clock::now() - start).count());
    }
    std::ranges::sort(times);
    std::printf("%-42s  %6.1f  %7.1f\n", name, times[runs / 2], times.back());
  }
  std::filesystem::remove_all(folder);
}
