// The database's write-ahead log, from which changes are copied into the database file later.
#include <gtest/gtest.h>

#include <thread>

#include "cloud/errors.h"
#include "cloud/incoming.h"
#include "cloud/objects.h"
#include "engine/files/faults.h"
#include "tests/support/folder.h"

namespace engine {

TEST(DatabaseLog, StaysShortUnderConstantReadsAndWrites) {
  const auto folder = freshFolder("storymint-log");
  setFolders({.resources = "", .documents = folder, .caches = "", .temporary = ""});
  cloud::Objects objects(openDatabase(documents / "cloud.db"));
  constexpr int books = 1000;
  for (int i = 0; i < books; ++i)
    objects.create("BooksPublished", {{"downloadCount", i}}, "", std::to_string(i));
  setFaultInjector([](std::string_view what, std::string_view) {
    if (what == "sync") std::this_thread::sleep_for(20ms);
    return Fault::none;
  });
  objects.allowConcurrentUse(documents / "cloud.db");

  std::vector<std::jthread> threads;
  for (int number = 0; number < 8; ++number)
    threads.emplace_back([&, number](const std::stop_token& end) {
      for (int i = number; !end.stop_requested(); ++i) {
        objects.increment("BooksPublished", std::to_string(i * 7 % books), {{"downloadCount", 500}});
        if (i % 4 == 0) objects.syncToDisk();
      }
    });
  for (int number = 0; number < 4; ++number)
    threads.emplace_back([&](const std::stop_token& end) {
      while (!end.stop_requested()) {
        cloud::Objects::ReadConnection reader(objects);
        try {
          reader.rows(
              "SELECT count(*) FROM objects AS one, objects AS other WHERE one.fields < other.fields");
        } catch (const cloud::HttpError&) {  // a timeout, on a slow machine
        }
      }
    });

  // Waits until the log has been emptied, or is too long.
  const auto size = [] { return fileInfo(documents / "cloud.db-wal").value_or(FileInfo{}).size; };
  std::uint64_t longest = 0;
  for (; size() >= longest && longest < cloud::IncomingFile::reservedSpace; std::this_thread::sleep_for(10ms))
    longest = size();
  EXPECT_LT(longest, cloud::IncomingFile::reservedSpace);
  threads.clear();
  setFaultInjector(nullptr);
  std::filesystem::remove_all(folder);
}

// For example, a backup program reads the database while the services run.
TEST(DatabaseLog, DelaysNobodyForLongWhileAnotherProgramReads) {
  const auto folder = freshFolder("storymint-log");
  setFolders({.resources = "", .documents = folder, .caches = "", .temporary = ""});
  cloud::Objects objects(openDatabase(documents / "cloud.db"));
  objects.rows("CREATE TABLE others (what)");
  objects.allowConcurrentUse(documents / "cloud.db");
  auto reader = openDatabase(documents / "cloud.db");
  ASSERT_TRUE(reader.run("BEGIN"));
  reader.rows("SELECT count(*) FROM objects");

  const auto size = [] { return fileInfo(documents / "cloud.db-wal").value_or(FileInfo{}).size; };
  using Clock = std::chrono::steady_clock;
  for (const auto end = Clock::now() + 8s; Clock::now() < end; std::this_thread::sleep_for(10ms)) {
    const auto began = Clock::now();
    objects.rows("INSERT INTO others VALUES (zeroblob(?))", {size() < 60'000'000 ? 3'000'000 : 1});
    EXPECT_LT(Clock::now() - began, 4s);
  }
  EXPECT_GT(size(), 50'000'000);
  reader.close();
  for (int i = 0; i < 500 && size() > 0; ++i) std::this_thread::sleep_for(10ms);
  EXPECT_LT(size(), 4'000'000);
  std::filesystem::remove_all(folder);
}

}  // namespace engine
