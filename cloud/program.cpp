// storymint-cloud: runs the services, or does one thing for the maker's staff.
#include <fcntl.h>
#include <malloc.h>
#include <netdb.h>
#include <signal.h>
#include <sys/socket.h>
#include <unistd.h>

#include <iostream>
#include <thread>

#include "cloud/answers.h"
#include "cloud/backend.h"
#include "cloud/desk.h"
#include "cloud/faults.h"
#include "cloud/ftp.h"
#include "cloud/mail.h"
#include "cloud/storage.h"
#include "cloud/web.h"
#include "cloud/world.h"
#include "engine/files/disk.h"

using namespace cloud;
using namespace engine;

namespace {

constexpr auto usage = R"(storymint-cloud: the services that Storymint talks to

  storymint-cloud run [--host NAME]     runs them until it is stopped; NAME is what tablets call this machine
  storymint-cloud move NAME             when this machine has got another name or address
  storymint-cloud settings              the school's part of the settings, for each tablet
  storymint-cloud passwords             the accounts that were made at the first start
  storymint-cloud list CLASS [FIELD=TEXT ...]
  storymint-cloud show CLASS ID         ID: the objectId, or the user name of an account
  storymint-cloud set CLASS ID FIELD=TEXT FIELD:=JSON ...       ID "new" makes an object
  storymint-cloud delete CLASS ID
  storymint-cloud book ARCHIVE ICON title=TEXT username=AUTHOR category=NAME ...        puts a book into the store
  storymint-cloud order ID [FOLDER]     fetches an order's archives, and marks it as under way

  --data FOLDER                         the data folder, in place of ~/.local/share/storymint/services
)";

struct Options {
  std::string folder = usualFolder(), host;
  bool withApps = false, faults = false, empty = false;
  std::vector<std::string> words{};
};

std::optional<Options> read(const std::vector<std::string>& given) {
  Options options;
  for (auto word = given.begin(); word != given.end(); ++word) {
    bool isLast = word + 1 == given.end();
    if (*word == "--data" && !isLast)
      options.folder = *++word;
    else if (*word == "--host" && !isLast)
      options.host = *++word;
    else if (*word == "--with-apps")
      options.withApps = true;  // ends with the last app that uses it
    else if (*word == "--faults")
      options.faults = true;  // for tests: faults.h
    else if (*word == "--empty")
      options.empty = true;  // for tests: no people, no books
    else if (word->starts_with("--"))
      return {};
    else
      options.words.push_back(*word);
  }
  if (options.words.empty()) return {};
  // "run lion.school.org" would make new services under another name than the wanted one.
  if (options.words[0] == "run" && options.words.size() > 1) return {};
  return options;
}

// Locks go with the process, however it ends. The app's side of them is engine/net/services.cpp.
int openLock(const Path& file) {
  auto place = onDisk(file);
  return place ? open(place->c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600) : -1;
}

bool take(int lock, int manner) {
  struct flock whole {};
  whole.l_type = F_WRLCK;
  return lock >= 0 && fcntl(lock, manner, &whole) == 0;
}

// Held by the services that run in the folder. Where it can't be opened, nobody knows whether any do.
int openRunning() {
  const int running = openLock(documents / "running");
  if (running >= 0) return running;
  disk::failed("open the file \"running\" of the services");
  throw HttpError{500};
}

sigset_t endings() {
  sigset_t signals;
  sigemptyset(&signals);
  for (int signal : {SIGTERM, SIGINT, SIGHUP}) sigaddset(&signals, signal);
  return signals;
}

// Until somebody stops the program, or until no app holds its lock any more. That lock is kept from then on:
// an app that starts just now waits for it, and then finds the place free.
void waitForTheEnd(bool withApps) {
  int apps = openLock(documents / "apps.lock");  // stays good when somebody removes the whole folder
  const timespec aMoment{0, 250'000'000};
  for (auto signals = endings(); sigtimedwait(&signals, nullptr, &aMoment) < 0;)
    if (withApps && take(apps, F_OFD_SETLK)) return;
}

// A first start makes this folder behind the settings and the database: where it ends earlier, the next one
// goes on.
bool haveBegun() { return folderExists(documents / "files"); }

// What is damaged or gone is never made anew by itself: an empty school would take its place, and sweep away
// the files of the old one.
Objects openObjects() {
  const Path file = documents / "cloud.db", aside = documents / "cloud.db.damaged";
  const auto isGone = [&] {
    return fileInfo(file).value_or(FileInfo{}).size == 0 && (fileExists(aside) || haveBegun());
  };
  auto database = isGone() ? Database() : openDatabase(file);
  // Until they are stopped for the first time, all may stand in the log beside the file. It, too, can get
  // lost.
  const auto isEmpty = [&] {
    const auto tables = database.rows("SELECT name FROM sqlite_schema LIMIT 1");
    return tables.empty() && !tables.failed;
  };
  if (isGone() || (haveBegun() && database && isEmpty())) {
    const std::string folder = onDisk(documents / "").value_or("");
    throw Refused{
        "The database is damaged, so the services stay stopped. \"systemctl --user stop storymint-cloud\" "
        "keeps them from trying again while you put a backup in the place of " +
        folder +
        ". Or take cloud.db.damaged and the folder \"files\" out of it, and they begin without any accounts "
        "and books."};
  }
  return Objects(std::move(database));
}

bool serveThisMachineOnly() {
  const auto school = openObjects().first("Schools", Json::object());
  return !school || textAt(*school, "url").starts_with("127.0.0.1:");
}

// Replaces the old addresses in all records. Tablets learn by the time of the change that there is something
// new.
void moveRecords(Objects& objects, const Place& before, const Place& after) {
  objects.together([&] {
    for (auto name : {"webAddress", "secondWebAddress", "storageHost"}) {
      const std::string old = before[name], is = after[name];
      if (old == is) continue;
      objects.rows(
          "UPDATE objects SET fields = json_set(replace(fields, ?, ?), '$.updatedAt', CAST(? AS INTEGER)) "
          "WHERE instr(fields, ?)",
          {old, is, now(), old});
      if (!objects.rows("SELECT name FROM sqlite_schema WHERE name = 'world'").empty())
        objects.rows("UPDATE world SET fields = replace(fields, ?, ?)", {old, is});
    }
  });
}

int move(const Options& options) {
  const std::string& host = options.words[1];
  int running = openRunning();
  if (!take(running, F_SETLK))
    throw Refused{"The services are running. Stop them first; an open app uses them, too."};
  auto place = openPlace("");
  if (!place) return 1;
  if (options.faults) faults::open();
  auto objects = openObjects();
  bool moved =
      movePlace(*place, host, [&](auto& before, auto& after) { moveRecords(objects, before, after); });
  if (!moved) return 1;
  std::cout << "The services are known as " << host
            << " now. Give the tablets their new settings: storymint-cloud settings\n";
  return 0;
}

std::string portsOf(const Place& place) {
  const int ftp = place.port("ftpPort");
  return std::to_string(place.port("applicationId")) + ", " + std::to_string(place.port("storageHost")) +
         " and " + std::to_string(ftp) + " to " + std::to_string(ftp + FtpServer::dataPorts);
}

// Only a machine's own addresses can be taken there.
bool isThisMachine(const std::string& host) {
  addrinfo wanted{}, *found = nullptr;
  wanted.ai_family = AF_INET;
  wanted.ai_socktype = SOCK_STREAM;
  if (getaddrinfo(host.c_str(), nullptr, &wanted, &found) != 0) return false;
  int tried = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  bool isOwn = bind(tried, found->ai_addr, found->ai_addrlen) == 0;
  close(tried);
  freeaddrinfo(found);
  return isOwn;
}

// "127.0.0.1" is for the apps of this machine alone.
std::string listeningAddress(const Place& place) {
  return place["ftpHost"] == "127.0.0.1" ? "127.0.0.1" : "0.0.0.0";
}

template <class Server>
bool listens(Server& server, const Place& place, const char* port, const Options& options) {
  // Services that have just ended may hold their ports a moment longer than their folder.
  for (int wait = 0; wait < 100; ++wait, std::this_thread::sleep_for(100ms))
    if (server.listen(listeningAddress(place), place.port(port))) return true;
  print("Another program uses port " + std::to_string(place.port(port)) + ", which the services in " +
        options.folder + " need");
  return false;
}

void tellWhereTheyRun(const Place& place) {
  print("The services run at " + place["webAddress"]);
  if (listeningAddress(place) != "127.0.0.1") print("Tablets need these ports: " + portsOf(place));
  if (auto host = place["ftpHost"]; !isThisMachine(host))
    print("Tablets may not find them: " + host +
          " is no address of this machine. \"hostname -I\" prints those that are; to take another one, stop "
          "the services, and then: storymint-cloud move ADDRESS");
}

// All of the database stands in its one file then, for backups.
void bringTogether(Objects& objects) {
  try {
    // On a slow disk a part may still be on its way there.
    for (int wait = 0; wait < 100; ++wait, std::this_thread::sleep_for(100ms))
      if (objects.rows("PRAGMA wal_checkpoint(TRUNCATE)")[0]["busy"] == "0") break;
  } catch (const HttpError&) {  // the disk is full: it stands in two
  }
}

int run(const Options& options) {
  int running = openRunning();
  if (!take(running, F_SETLK)) {  // of the kind that tells apps who holds it
    print("The services run already in " + options.folder);
    return 1;  // whoever looks after them tries again
  }
  const bool isNew = !fileExists(documents / "settings.json");
  // An app at home takes over new ones by itself. A school's tablets and passwords need the old ones, also
  // when somebody opens the app on the machine that serves them.
  if (isNew && haveBegun() && !(options.withApps && serveThisMachineOnly()))
    throw Refused{"settings.json of the services is gone. "s + takeBack};
  auto place = openPlace(options.host);
  if (!place || ftruncate(running, 0) != 0) return 1;
  if (isNew) print("New services begin in " + options.folder);
  if (options.faults) faults::open();
  auto signals = endings();
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);
  signal(SIGPIPE, SIG_IGN);

  auto objects = openObjects();
  checkMail();
  Accounts accounts(objects, (*place)["passwordHashKey"]);
  Room room(objects);
  Storage storage(objects, accounts, room, *place);
  storage.sweep();
  // What it has brought before is there. Its notes may be what is damaged, and nobody else needs them.
  if (!options.empty && objects.isWhole()) bringWorld(objects, accounts, storage, *place);
  room.count();
  objects.openToAll(documents / "cloud.db");
  Backend backend{objects, accounts, room, (*place)["apiKey"]};

  HttpsServer web("web", *place, [&](auto& request, auto& response, auto& body) {
    if (request.path.starts_with("/api/"))
      backend.answer(request, response, body);
    else
      showFile(*place, request, response);
  });
  HttpsServer files("storage", *place, [&](auto& request, auto& response, auto& body) {
    storage.answer(request, response, body);
  });
  FtpServer ftp(accounts, *place);
  if (!listens(web, *place, "applicationId", options) || !listens(files, *place, "storageHost", options) ||
      !listens(ftp, *place, "ftpPort", options))
    _exit(1);  // as below: some of them may be at work already
  tellWhereTheyRun(*place);
  auto ready = std::to_string(getpid()) + "\n";
  if (write(running, ready.data(), ready.size()) < 0) return 1;

  waitForTheEnd(options.withApps);
  web.stop();
  files.stop();
  for (int wait = 0; wait < 100 && HttpsServer::running(); ++wait) std::this_thread::sleep_for(10ms);
  auto held = objects.hold();  // nothing is in the middle of a change
  bringTogether(objects);
  close(running);
  _exit(0);
}

int atWork(const Options& options) {
  auto& words = options.words;
  if (words[0] == "run") return run(options);
  if (words[0] == "move" && words.size() == 2) return move(options);

  auto place = openPlace(options.host);
  if (!place) return 1;
  if (words[0] == "settings" && words.size() == 1) {
    Json block = place->settings;
    block["localServices"] = "false";  // or the tablet would go back to its own
    block["doors"] = "classrooms learn reviews publish";
    if ((*place)["ftpHost"] == "127.0.0.1")
      print("Other machines can't reach these services. Stop them, and then: storymint-cloud move ADDRESS");
    std::cout << block.dump(2) << "\n";
    return 0;
  }
  if (words[0] == "passwords" && words.size() == 1) {
    std::cout << readFile(documents / "passwords.txt").value_or("No accounts have been made yet.\n");
    return 0;
  }
  if (options.faults) faults::open();
  auto objects = openObjects();
  Accounts accounts(objects, (*place)["passwordHashKey"]);
  if (atTheDesk(objects, accounts, *place, words)) return 0;
  std::cerr << usage;
  return 2;
}

}  // namespace

int main(int count, char** words) {
  // What a busy moment needed goes back to the system.
  mallopt(M_ARENA_MAX, 4);
  mallopt(M_MMAP_THRESHOLD, 1 << 18);
  mallopt(M_TRIM_THRESHOLD, 1 << 20);
  auto options = read({words + 1, words + count});
  if (!options) {
    std::cerr << usage;
    return 2;
  }
  try {
    return useFolder(options->folder, options->words[0] == "run") ? atWork(*options) : 1;
  } catch (const Refused& refused) {
    std::cerr << refused.text << "\n";
  } catch (const HttpError& error) {
    std::cerr << (error.status < 500 ? "That makes no sense.\n"
                                     : "That did not work; the lines above say why.\n");
  }
  return 1;
}
