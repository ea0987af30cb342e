// Two hundred strangers ask the services for as much as they can: how long a teacher waits meanwhile.
#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <thread>

#include "cloud/answers.h"
#include "cloud/backend.h"
#include "cloud/place.h"
#include "cloud/rights.h"

using namespace cloud;
using namespace engine;

namespace {

constexpr int books = 100'000, strangers = 200, runs = 100;
constexpr double longest = 1000;  // ms

void fill(Objects& objects) {
  objects.together([&] {
    objects.create("Schools", {{"schoolname", "sch001"}, {"suffix", "1"}, {"folder", "sch001"}});
    for (int i = 0; i < books; ++i)
      objects.create("BooksPublished", {{"title", "The tale of number " + std::to_string(i)},
                                        {"description", std::string(200, 'd')},
                                        {"status", "Published"},
                                        {"language", "en"},
                                        {"isFree", true},
                                        {"downloadCount", i}});
    for (int i = 0; i < 500; ++i)
      objects.create("Students1", {{"username", "sch001.pupil" + std::to_string(i)}});
    for (int i = 0; i < 50'000; ++i)
      objects.create("ClassroomStudents" + std::to_string(i % 2),
                     {{"studentptr", "pupil" + std::to_string(i % 500)},
                      {"classroomptr", "class" + std::to_string(i / 500)}});
  });
}

// Nobody's app asks so.
Json heavyQuery() {
  Json where = Json::object();
  for (int i = 0; i < 49; ++i) where["field" + std::to_string(i)] = {{"$ne", "x"}};
  return {{"class", "BooksPublished"}, {"where", where}, {"sortField", "description"}, {"skip", books}};
}

}  // namespace

int main() {
  std::string folder = std::filesystem::temp_directory_path() / "storymint-strangers-XXXXXX";
  folder = mkdtemp(folder.data());
  if (!useFolder(folder, true)) return 1;
  Objects objects(openDatabase(documents / "cloud.db"));
  Mail mail;
  Accounts accounts(objects, mail, "");
  objects.rows("CREATE TABLE files (bucket, key, size, owner)");
  Room room(objects);
  Backend backend{objects, accounts, room, ""};
  fill(objects);
  accounts.add("_User", {{"username", "taken"}}, Accounts::hashed("x"));
  accounts.add("Teachers1", {{"username", "sch001.lena"}}, Accounts::hashed("sunny"));
  objects.rows("PRAGMA wal_checkpoint(TRUNCATE)");
  objects.openToAll(documents / "cloud.db");

  std::atomic<bool> isOver = false;
  std::atomic<int> answered = 0;
  std::vector<std::thread> threads;
  for (int number = 0; number < strangers; ++number)
    threads.emplace_back([&, number] {
      const std::string id = "stranger" + std::to_string(number);
      const Caller caller{.cls = "_User", .objectId = id, .username = id};
      const std::pair<const char*, Json> calls[] = {
          {"query", heavyQuery()},
          {"getobjects",
           {{"class", "BooksPublished"}, {"queryType", 4}, {"title", "none"}, {"downloadCount", 1e10}}},
          {"create",
           {{"class", "ClassroomStudents0"},
            {"fields", {{"studentptr", id}, {"much", std::string(9000, 'x')}}}}},
          {"register", {{"username", "taken"}, {"password", "x"}, {"email", "taken@example.org"}}},
      };
      for (int turn = number; !isOver; ++turn) try {
          auto& [call, arguments] = calls[turn % std::size(calls)];
          backend.answer(call, arguments, caller);
          ++answered;
        } catch (const HttpError&) {  // it took too long
        } catch (const Refused&) {    // there is no more room
        }
    });

  const Caller teacher{.cls = "Teachers1", .objectId = "lena", .username = "sch001.lena"};
  auto answer = [&](const char* call, const Json& arguments) {
    return [&, call, arguments] { backend.answer(call, arguments, teacher); };
  };
  const std::pair<const char*, std::function<void()>> requests[] = {
      {"signing in", answer("schoollogin", {{"username", "sch001.lena"}, {"password", "sunny"}})},
      {"her school's pupils", answer("query", {{"class", "Students1"}})},
      {"who is in her class",
       answer("query", {{"class", "ClassroomStudents1"}, {"where", {{"classroomptr", "class7"}}}})},
      {"a new class", answer("create", {{"class", "Classroom1"}, {"fields", {{"teacherptr", "lena"}}}})},
      {"whether a file is hers", [&] { mayUse(objects, teacher, "sch001", "sch001/foxes/a.zip", false); }},
  };
  std::printf("A teacher's request beside %d strangers, ms     middle  slowest\n", strangers);
  bool isQuick = true;
  for (auto& [name, ask] : requests) {
    std::vector<double> times;
    for (int run = 0; run < runs; ++run) {
      const auto start = std::chrono::steady_clock::now();
      ask();
      times.push_back(Ms(std::chrono::steady_clock::now() - start).count());
    }
    std::ranges::sort(times);
    std::printf("%-46s  %6.1f  %7.1f\n", name, times[runs / 2], times.back());
    isQuick = isQuick && times.back() < longest;
  }
  isOver = true;
  for (auto& thread : threads) thread.join();
  std::printf("The strangers got %d answers.\n", answered.load());
  std::filesystem::remove_all(folder);
  return isQuick ? 0 : 1;
}
