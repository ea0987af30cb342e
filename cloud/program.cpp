// storymint-cloud: runs the services, or executes one admin command.
#include <fcntl.h>
#include <malloc.h>
#include <netdb.h>
#include <signal.h>
#include <sys/socket.h>
#include <unistd.h>

#include <iostream>
#include <thread>

#include "cloud/admin.h"
#include "cloud/backend.h"
#include "cloud/errors.h"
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

constexpr auto usage = R"(Usage: storymint-cloud COMMAND [--data FOLDER]

Runs the services that tablets with Storymint connect to, and manages schools, accounts and books.

Services:
  run [--host ADDRESS]      Run the services until Ctrl+C. ADDRESS is the name or IP address under which
                            tablets can reach this machine.
  move ADDRESS              Change this address. Stop the services first.
  settings                  Print the settings for the tablets, which need them as school.json.
  passwords                 Print the accounts that the first start has created, with their first passwords.

Records, such as schools and accounts:
  list CLASS [FIELD=TEXT ...]
                            List all records of a class, such as Schools or Students1, or only those with
                            these texts.
  show CLASS ID             Show one record. ID is the objectId from the list, the user name of an account,
                            or the code of a school.
  set CLASS ID FIELD=TEXT FIELD:=JSON ...
                            Change a record, or create one if ID is "new". Use := for a number, true, false
                            or null.
  delete CLASS ID           Delete a record.

Books:
  book ARCHIVE ICON title=TEXT username=AUTHOR category=NAME ...
                            Add a book to the store, or a new version of it. ICON is its cover.
  order ID [FOLDER]         Copy the books of a print order into FOLDER, and mark the order as in progress.

Options:
  --data FOLDER             Use this data folder instead of ~/.local/share/storymint/services.
)";

struct Options {
  std::string folder = usualFolder(), host;
  bool withApps = false, faults = false, empty = false;
  std::vector<std::string> words{};
};

std::optional<Options> parseOptions(const std::vector<std::string>& given) {
  Options options;
  for (auto word = given.begin(); word != given.end(); ++word) {
    bool isLast = word + 1 == given.end();
    if (*word == "--data" && !isLast)
      options.folder = *++word;
    else if (*word == "--host" && !isLast)
      options.host = *++word;
    else if (*word == "--with-apps")
      options.withApps = true;  // stop the services when the last app that uses them ends
    else if (*word == "--faults")
      options.faults = true;  // for tests: chosen requests and disk operations fail (faults.h)
    else if (*word == "--empty")
      options.empty = true;  // for tests: no people, no books
    else if (word->starts_with("--"))
      return {};
    else
      options.words.push_back(*word);
  }
  if (options.words.empty()) return {};
  // "run lion.school.org" lacks "--host", and would create services under another name than the wanted one.
  if (options.words[0] == "run" && options.words.size() > 1) return {};
  return options;
}

// File locks show which processes run: the system releases them when a process ends, for whatever reason. The
// app's counterpart is engine/net/services.cpp.
int openLock(const Path& file) {
  auto path = fullPath(file);
  return path ? open(path->c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600) : -1;
}

bool tryLock(int lock, int command) {
  struct flock whole {};
  whole.l_type = F_WRLCK;
  return lock >= 0 && fcntl(lock, command, &whole) == 0;
}

// Opens the file on which running services hold a lock. Throws HttpError if that fails: without the file
// nobody can tell whether they are running.
int openRunningFile() {
  const int file = openLock(documents / "running");
  if (file >= 0) return file;
  disk::logFailure("open the file \"running\" of the services");
  throw HttpError{500};
}

sigset_t stopSignals() {
  sigset_t signals;
  sigemptyset(&signals);
  for (int signal : {SIGTERM, SIGINT, SIGHUP}) sigaddset(&signals, signal);
  return signals;
}

// Waits until the program has to stop or, with `withApps`, until no app holds a lock on apps.lock any more.
// This process then holds that lock until it ends: an app that starts in the meantime waits for it, and then
// starts the services again.
void waitForStop(bool withApps) {
  int apps = openLock(documents / "apps.lock");  // stays valid if somebody deletes the folder
  const timespec pollInterval{0, 250'000'000};
  for (auto signals = stopSignals(); sigtimedwait(&signals, nullptr, &pollInterval) < 0;)
    if (withApps && tryLock(apps, F_OFD_SETLK)) return;
}

// The first start creates the folder "files" after the settings and the database. If the first start was
// interrupted before this point, the next start completes it.
bool isInitialized() { return folderExists(documents / "files"); }

// A damaged or missing database is never replaced automatically: the new one would be empty, and the files of
// the old one would be deleted as orphans.
Objects openObjects() {
  const Path file = documents / "cloud.db", aside = documents / "cloud.db.damaged";
  const auto isGone = [&] {
    return fileInfo(file).value_or(FileInfo{}).size == 0 && (fileExists(aside) || isInitialized());
  };
  auto database = isGone() ? Database() : openDatabase(file);
  // A database without tables has lost its data, too. Until the services are stopped for the first time, all
  // data may still be in the write-ahead log, which is a separate file that can get lost.
  const auto isEmpty = [&] {
    const auto tables = database.rows("SELECT name FROM sqlite_schema LIMIT 1");
    return tables.empty() && !tables.failed;
  };
  if (isGone() || (isInitialized() && database && isEmpty())) {
    const std::string folder = fullPath(documents / "").value_or("");
    throw Refused{
        "The database is damaged, so the services can't start. \"systemctl --user stop storymint-cloud\" "
        "keeps them from trying again. Then replace this folder with a backup: " +
        folder +
        ". If you have none, move cloud.db.damaged and the folder \"files\" out of it: then they start like "
        "new ones, without your accounts and books."};
  }
  return Objects(std::move(database));
}

bool wereForThisMachineOnly() {
  const auto school = openObjects().first("Schools", Json::object());
  return !school || textAt(*school, "url").starts_with("127.0.0.1:");
}

// Replaces the old addresses in all records, and sets `updatedAt`, by which tablets recognize changes.
void moveRecords(Objects& objects, const Config& before, const Config& after) {
  objects.transaction([&] {
    for (auto name : {"webAddress", "secondWebAddress", "storageHost"}) {
      const std::string oldAddress = before[name], newAddress = after[name];
      if (oldAddress == newAddress) continue;
      objects.rows(
          "UPDATE objects SET fields = json_set(replace(fields, ?, ?), '$.updatedAt', CAST(? AS INTEGER)) "
          "WHERE instr(fields, ?)",
          {oldAddress, newAddress, now(), oldAddress});
      if (!objects.rows("SELECT name FROM sqlite_schema WHERE name = 'world'").empty())
        objects.rows("UPDATE world SET fields = replace(fields, ?, ?)", {oldAddress, newAddress});
    }
  });
}

int move(const Options& options) {
  const std::string& host = options.words[1];
  int runningFile = openRunningFile();
  if (!tryLock(runningFile, F_SETLK))
    throw Refused{"The services are running. Stop them first, and close Storymint on this machine."};
  auto config = openConfig("");
  if (!config) return 1;
  if (options.faults) faults::enable();
  auto objects = openObjects();
  bool moved =
      changeHost(*config, host, [&](auto& before, auto& after) { moveRecords(objects, before, after); });
  if (!moved) return 1;
  std::cout << "The address of the services is now " << host
            << ". Copy the new settings to all tablets: storymint-cloud settings >school.json\n";
  return 0;
}

std::string portsOf(const Config& config) {
  const int ftp = config.port("ftpPort");
  return std::to_string(config.port("applicationId")) + ", " + std::to_string(config.port("storageHost")) +
         " and " + std::to_string(ftp) + " to " + std::to_string(ftp + FtpServer::dataPorts);
}

// A socket can be bound only to the machine's own addresses.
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

// At "127.0.0.1" only the apps of this machine can reach the services.
std::string listeningAddress(const Config& config) {
  return config["ftpHost"] == "127.0.0.1" ? "127.0.0.1" : "0.0.0.0";
}

template <class Server>
bool startListening(Server& server, const Config& config, const char* port, const Options& options) {
  // Services that have just ended may release their ports a moment later than the lock on their folder.
  for (int wait = 0; wait < 100; ++wait, std::this_thread::sleep_for(100ms))
    if (server.listen(listeningAddress(config), config.port(port))) return true;
  print("Another program uses port " + std::to_string(config.port(port)) + ", which the services in " +
        options.folder + " need");
  return false;
}

void printAddresses(const Config& config) {
  print("The services run at " + config["webAddress"]);
  if (listeningAddress(config) != "127.0.0.1") print("Tablets need these ports: " + portsOf(config));
  if (auto host = config["ftpHost"]; !isThisMachine(host))
    print("Tablets may not reach the services: " + host +
          " is not an address of this machine. \"hostname -I\" lists its addresses. To use one of them, stop "
          "the services, and run: storymint-cloud move ADDRESS");
}

// Copies the write-ahead log into the database file, so that a backup finds everything in one file.
void mergeLog(Objects& objects) {
  try {
    // On a slow disk another checkpoint may still be running.
    for (int wait = 0; wait < 100; ++wait, std::this_thread::sleep_for(100ms))
      if (objects.rows("PRAGMA wal_checkpoint(TRUNCATE)")[0]["busy"] == "0") break;
  } catch (const HttpError&) {  // the disk is full: the log remains
  }
}

// Runs the services until they are stopped. `runningFile` is the file that this process has locked: it gets
// the process id as soon as the services are ready.
int serve(const Options& options, const Config& config, int runningFile) {
  auto signals = stopSignals();
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);
  signal(SIGPIPE, SIG_IGN);

  auto objects = openObjects();
  checkMailSettings();
  Accounts accounts(objects, config["passwordHashKey"]);
  Quotas quotas(objects);
  Storage storage(objects, accounts, quotas, config);
  storage.deleteOrphans();
  // A damaged database gets no new bundled content. It may have lost the table that lists the installed
  // content, and then this content would look as if it were missing.
  if (!options.empty && objects.isIntact()) installContent(objects, accounts, storage, config);
  quotas.countUsage();
  objects.allowConcurrentUse(documents / "cloud.db");
  Backend backend{objects, accounts, quotas, config["apiKey"]};

  HttpsServer web("web", config, [&](auto& request, auto& response, auto& body) {
    if (request.path.starts_with("/api/"))
      backend.answer(request, response, body);
    else
      sendWebFile(config, request, response);
  });
  HttpsServer files("storage", config, [&](auto& request, auto& response, auto& body) {
    storage.answer(request, response, body);
  });
  FtpServer ftp(accounts, config);
  if (!startListening(web, config, "applicationId", options) ||
      !startListening(files, config, "storageHost", options) ||
      !startListening(ftp, config, "ftpPort", options))
    _exit(1);  // skips the destructors, since threads may still use the objects
  printAddresses(config);
  auto ready = std::to_string(getpid()) + "\n";
  if (write(runningFile, ready.data(), ready.size()) < 0) return 1;

  waitForStop(options.withApps);
  web.stop();
  files.stop();
  for (int wait = 0; wait < 100 && HttpsServer::activeRequests(); ++wait) std::this_thread::sleep_for(10ms);
  auto lock = objects.lock();  // waits for the end of a transaction
  mergeLog(objects);
  close(runningFile);
  _exit(0);
}

int run(const Options& options) {
  int runningFile = openRunningFile();
  // The apps ask the system which process holds this lock. The system can answer this for F_SETLK, but not
  // for F_OFD_SETLK.
  if (!tryLock(runningFile, F_SETLK)) {
    print("The services are already running in " + options.folder);
    return 1;  // systemd will try again
  }
  const bool isNew = !fileExists(documents / "settings.json");
  // If settings.json is lost, the apps on this machine accept new settings automatically. But a school's
  // tablets and passwords depend on the old ones. `withApps` alone doesn't tell the two cases apart, because
  // an app on the school's server may also have started the school's services.
  if (isNew && isInitialized() && !(options.withApps && wereForThisMachineOnly()))
    throw Refused{"The services' settings.json is missing. "s + restoreAdvice};
  auto config = openConfig(options.host);
  if (!config || ftruncate(runningFile, 0) != 0) return 1;
  if (isNew) print("Creating new services in " + options.folder);
  if (options.faults) faults::enable();
  return serve(options, *config, runningFile);
}

int runCommand(const Options& options) {
  auto& words = options.words;
  if (words[0] == "run") return run(options);
  if (words[0] == "move" && words.size() == 2) return move(options);

  auto config = openConfig(options.host);
  if (!config) return 1;
  if (words[0] == "settings" && words.size() == 1) {
    Json block = config->settings;
    block["localServices"] = "false";  // otherwise the tablet would use services of its own
    block["doors"] = "classrooms learn reviews publish";
    if ((*config)["ftpHost"] == "127.0.0.1")
      print("Tablets can't reach these services yet. Stop them, and run: storymint-cloud move ADDRESS");
    std::cout << block.dump(2) << "\n";
    return 0;
  }
  if (words[0] == "passwords" && words.size() == 1) {
    std::cout << readFile(documents / "passwords.txt")
                     .value_or(
                         "There is no passwords.txt in the data folder. The first start of the services "
                         "creates it.\n");
    return 0;
  }
  if (options.faults) faults::enable();
  auto objects = openObjects();
  Accounts accounts(objects, (*config)["passwordHashKey"]);
  if (runAdminCommand(objects, accounts, *config, words)) return 0;
  std::cerr << usage;
  return 2;
}

}  // namespace

int main(int count, char** words) {
  // Returns memory to the system after a busy moment.
  mallopt(M_ARENA_MAX, 4);
  mallopt(M_MMAP_THRESHOLD, 1 << 18);
  mallopt(M_TRIM_THRESHOLD, 1 << 20);
  auto options = parseOptions({words + 1, words + count});
  if (!options) {
    std::cerr << usage;
    return 2;
  }
  try {
    return useFolder(options->folder, options->words[0] == "run") ? runCommand(*options) : 1;
  } catch (const Refused& refused) {
    std::cerr << refused.text << "\n";
  } catch (const HttpError& error) {
    std::cerr << (error.status < 500 ? "A name or value in this command is not valid, or too long.\n"
                                     : "The command has failed. The lines above say why.\n");
  }
  return 1;
}
