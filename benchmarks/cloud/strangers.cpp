// The response times for a teacher, a pupil and a family while two hundred other clients overload the
// services: with large submissions, password guesses, and queries that scan everything. All requests take the
// same path as the app's, but without the network.
#include <sys/socket.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <mutex>
#include <set>
#include <thread>

#include "cloud/backend.h"
#include "cloud/errors.h"
#include "cloud/storage.h"

using namespace cloud;
using namespace engine;

namespace {

constexpr int accounts = 400'000, books = 100'000, pupils = 300, runs = 50;
// The strangers are the clients that overload the services. Some of them use the school's address, and aren't
// signed in.
constexpr int strangers = 200, strangersAtSchool = 10;
constexpr double limit = 1000;  // ms

struct Person {
  std::string from, token;
};

struct Call {
  std::string name;
  Json arguments;
  std::string file = "";  // sent instead of the arguments
};

std::mutex pendingMutex;
std::set<int> pendingSockets;  // the clients' ends of all pending requests
std::atomic<bool> isOver = false;

// Sends a call and returns its result. Throws Refused or HttpError.
Json ask(Backend& backend, const Person& person, const Call& call) {
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0, ends) != 0) throw HttpError{503};
  Connection client(ends[0], ""), service(ends[1], person.from);
  for (auto* end : {&client, &service}) end->markActive();
  const std::string text = call.file.empty() ? call.arguments.dump() : call.file;
  {
    std::lock_guard lock(pendingMutex);
    if (isOver) throw HttpError{503};
    pendingSockets.insert(ends[0]);
  }
  std::thread sending([&] { client.write(text); });
  const std::shared_ptr<void> end(nullptr, [&](void*) {
    shutdown(ends[1], SHUT_RDWR);  // ends the thread, even if nothing has read the request
    sending.join();
    std::lock_guard lock(pendingMutex);
    pendingSockets.erase(ends[0]);
  });
  Request request{.method = "POST", .path = "/api/" + call.name, .from = person.from};
  if (!call.file.empty()) request.parameters["name"] = "Book.zip";
  request.headers = {{"X-Session-Token", person.token}, {"Content-Length", std::to_string(text.size())}};
  Response response;
  Body body(service, request);
  backend.answer(request, response, body);
  return Json::parse(response.body)["result"];
}

// Adds `count` records to a class. `fields` and `owner` are SQL, in which `i` is the record's number.
void fill(Objects& objects, int count, const std::string& cls, const std::string& fields,
          const std::string& owner = "''") {
  objects.rows("WITH RECURSIVE number(i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM number WHERE i < " +
               std::to_string(count - 1) + ") INSERT INTO objects (class, owner, fields) SELECT '" + cls +
               "', " + owner + ", json_object('objectId', '" + cls + "' || i, " + fields + ") FROM number");
}

void fill(Objects& objects) {
  objects.transaction([&] {
    objects.create("Schools", {{"schoolname", "sch001"}, {"suffix", "1"}, {"folder", "sch001"}});
    fill(objects, accounts, "_User", "'username', 'user' || i, 'email', 'user' || i || '@example.org'");
    fill(objects, books, "BooksPublished",
         "'title', 'The tale of number ' || i, 'description', printf('%.200c', 'd'), 'status', 'Published', "
         "'language', 'en', 'isFree', json('true'), 'downloadCount', i");
    fill(objects, 50'000, "ClassroomStudents1",
         "'studentptr', 'Students1' || (i % 300), 'classroomptr', 'class' || (i / 30)");
    // Ten users have already submitted 170 large books each.
    fill(objects, 1700, "BooksCreated",
         "'username', 'stranger' || (i % 10), 'status', 'Uploaded', 'description', printf('%.60000c', 'd')",
         "'_User' || (i % 10)");
    objects.rows(
        "INSERT INTO secrets (objectId, class, password) SELECT objectId, class, '' FROM objects "
        "WHERE class = '_User'");
  });
}

// An expensive query that no app sends.
Json heavyQuery() {
  Json where = Json::object();
  for (int i = 0; i < 24; ++i) where["field" + std::to_string(i)] = {{"$ne", "x"}};
  return {{"class", "BooksPublished"}, {"where", where}, {"sortField", "description"}, {"skip", books}};
}

std::vector<Call> attacksOf(int number) {
  const std::string name = "stranger" + std::to_string(number);
  // Nobody at school guesses the teacher's password: guesses from her own network would delay her for
  // seconds, since the services can't tell her from the guesser.
  const std::string guessed =
      number % 2 && number >= strangersAtSchool ? "lena" : "pupil" + std::to_string(number % pupils);
  return {
      {"query", heavyQuery()},
      {"create",
       {{"class", "BooksCreated"},
        {"fields", {{"username", name}, {"status", "Uploaded"}, {"description", std::string(60'000, 'x')}}}}},
      {"upload", {}, std::string(1'000'000, 'x')},
      {"getobjects",
       {{"class", "BooksPublished"}, {"queryType", 4}, {"title", "no"}, {"downloadCount", 1e10}}},
      {"schoollogin", {{"username", "sch001." + guessed}, {"password", "guess"}}},
      {"register", {{"username", "user1"}, {"password", "x"}, {"email", "new@example.org"}}},
  };
}

struct Timing {
  double median, slowest;
};

Timing measure(const std::function<void()>& answer) {
  std::vector<double> times;
  for (int run = 0; run < runs; ++run) {
    const auto start = std::chrono::steady_clock::now();
    answer();
    times.push_back(Ms(std::chrono::steady_clock::now() - start).count());
  }
  std::ranges::sort(times);
  return {times[runs / 2], times.back()};
}

}  // namespace

int main() {
  std::string folder = std::filesystem::temp_directory_path() / "storymint-strangers-XXXXXX";
  folder = mkdtemp(folder.data());
  if (!useFolder(folder, true)) return 1;
  Objects objects(openDatabase(documents / "cloud.db"));
  Accounts accounts(objects, "");
  Quotas quotas(objects);
  Storage storage(objects, accounts, quotas, {});
  Backend backend{objects, accounts, quotas, ""};
  fill(objects);
  const auto password = Accounts::hashPassword("sunny");
  for (int i = 0; i < pupils; ++i)
    accounts.add("Students1", {{"username", "sch001.pupil" + std::to_string(i)}}, password);
  accounts.add("Teachers1", {{"username", "sch001.lena"}}, password);
  accounts.add("_User", {{"username", "anna"}, {"email", "anna@example.org"}}, password);
  quotas.countUsage();
  objects.rows("PRAGMA wal_checkpoint(TRUNCATE)");
  objects.allowConcurrentUse(documents / "cloud.db");

  const Person atSchool{"school", ""}, atHome{"home", ""};
  const std::vector<Call> teacherSignsIn = {{"query",
                                             {{"class", "Schools"}, {"where", {{"schoolname", "sch001"}}}}},
                                            {"schoollogin",
                                             {{"username", "sch001.lena"}, {"password", "sunny"}}}},
                          pupilSignsIn = {teacherSignsIn[0],
                                          {"schoollogin",
                                           {{"username", "sch001.pupil7"}, {"password", "sunny"}}}},
                          familySignsIn = {{"getusers", {{"username", "anna"}}},
                                           {"login", {{"email", "anna@example.org"}, {"password", "sunny"}}}};
  const auto signIn = [&](const Person& person, const std::vector<Call>& calls) {
    const auto account = ask(backend, person, calls.back());
    return std::pair(Person{person.from, account["sessionToken"]}, account["objectId"]);
  };
  const auto [teacher, teacherId] = signIn(atSchool, teacherSignsIn);
  const auto [pupil, pupilId] = signIn(atSchool, pupilSignsIn);
  const auto [family, familyId] = signIn(atHome, familySignsIn);
  const Json page{{"class", "BooksPublished"}, {"queryType", 2}, {"limitCount", 96}, {"downloadCount", 1e10}};
  struct Task {
    const char* name;
    const Person& person;
    std::vector<Call> calls;
    Timing alone{};
  };
  std::vector<Task> tasks = {
      {"A teacher signs in", atSchool, teacherSignsIn},
      {"  sees her school's pupils", teacher, {{"query", {{"class", "Students1"}}}}},
      {"  sees who is in her class",
       teacher,
       {{"query", {{"class", "ClassroomStudents1"}, {"where", {{"classroomptr", "class7"}}}}}}},
      {"  opens a class",
       teacher,
       {{"create", {{"class", "Classroom1"}, {"fields", {{"teacherptr", teacherId}}}}}}},
      {"A pupil signs in", atSchool, pupilSignsIn},
      {"  sees his classes",
       pupil,
       {{"query", {{"class", "ClassroomStudents1"}, {"where", {{"studentptr", pupilId}}}}}}},
      {"  opens the store", pupil, {{"getobjects", page}}},
      {"  writes a letter", pupil, {{"updateuser", {{"objectId", pupilId}, {"msgfromuser", "Hello"}}}}},
      {"A family signs in", atHome, familySignsIn},
      {"  opens the store", family, {{"getobjects", page}}},
      {"  submits a book",
       family,
       {{"create", {{"class", "BooksCreated"}, {"fields", {{"username", "anna"}, {"status", "Uploaded"}}}}}}},
  };
  const auto timingOf = [&](const Task& task) {
    return measure([&] {
      for (auto& call : task.calls) ask(backend, task.person, call);
    });
  };
  for (auto& task : tasks) task.alone = timingOf(task);

  std::atomic<int> ready = 0, answered = 0;
  std::vector<std::thread> threads;
  for (int number = 0; number < strangers; ++number)
    threads.emplace_back([&, number] {
      const std::string name = "stranger" + std::to_string(number);
      const auto account =
          accounts.signUp("_User", {{"username", name}, {"password", "x"}, {"email", name + "@example.org"}});
      const Person stranger = number < strangersAtSchool
                                  ? atSchool
                                  : Person{"address" + std::to_string(number / 10), account["sessionToken"]};
      const auto attacks = attacksOf(number);
      ++ready;
      for (int turn = number; !isOver; ++turn) try {
          ask(backend, stranger, attacks[turn % attacks.size()]);
          ++answered;
        } catch (const HttpError&) {  // such as a timeout
        } catch (const Refused&) {
        }
    });
  while (ready < strangers) std::this_thread::sleep_for(10ms);

  std::printf("Response times in ms                   alone    among %d strangers\n", strangers);
  std::printf("                                      median    median  slowest\n");
  bool isQuick = true;
  for (auto& task : tasks) {
    const auto timing = timingOf(task);
    std::printf("%-36s  %6.1f    %6.1f  %7.1f\n", task.name, task.alone.median, timing.median,
                timing.slowest);
    isQuick = isQuick && timing.slowest < limit;
  }
  {
    std::lock_guard lock(pendingMutex);
    isOver = true;
    for (int socket : pendingSockets) shutdown(socket, SHUT_RDWR);
  }
  for (auto& thread : threads) thread.join();
  std::printf("The strangers got %d answers.\n", answered.load());
  std::filesystem::remove_all(folder);
  return isQuick ? 0 : 1;
}
