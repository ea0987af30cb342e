#include "engine/net/services.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <mutex>
#include <thread>

#include "engine/base/process.h"
#include "engine/data/settings.h"
#include "engine/files/disk.h"

namespace engine {
namespace {

// Takes a shared lock that this process holds until it ends. The services end when no process holds it. While
// they shut down they hold it exclusively, so this call waits until they have ended.
bool lockFolder(const std::string& folder) {
  static auto& mutex = *new std::mutex;
  static auto& held = *new std::map<std::string, int>;
  std::lock_guard lock(mutex);
  if (held.contains(folder)) return true;
  int file = open((folder + "/apps.lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  struct flock shared {};
  shared.l_type = F_RDLCK;
  if (file < 0 || fcntl(file, F_OFD_SETLKW, &shared) != 0) return false;
  held[folder] = file;
  return true;
}

// Returns the process id of the services, or 0 if they don't run. While they run, they lock the file
// "running". When they are ready, they write their process id into this file. Then `isReady` becomes true.
pid_t runningServices(const std::string& folder, bool& isReady) {
  int file = open((folder + "/running").c_str(), O_RDWR | O_CLOEXEC);
  if (file < 0) return 0;
  struct flock query {};
  query.l_type = F_WRLCK;
  char text[16] = "";
  bool known =
      fcntl(file, F_GETLK, &query) == 0 && query.l_type != F_UNLCK && read(file, text, sizeof text - 1) >= 0;
  close(file);
  if (!known) return 0;
  isReady = std::atoi(text) == query.l_pid;
  return query.l_pid;
}

pid_t launch(const LocalServices& services) {
  std::vector<std::string> words{services.program, "run", "--with-apps", "--data", services.folder};
  words.insert(words.end(), services.options.begin(), services.options.end());
  std::vector<char*> arguments;
  for (auto& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);

  // A separate session: a signal from the app's terminal doesn't end the services, which other apps may use.
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK);
  sigset_t none;
  sigemptyset(&none);
  posix_spawnattr_setsigmask(&attributes, &none);
  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  auto log = services.folder + "/log.txt";
  posix_spawn_file_actions_addopen(&files, 0, "/dev/null", O_RDONLY, 0);
  posix_spawn_file_actions_addopen(&files, 1, log.c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600);
  posix_spawn_file_actions_adddup2(&files, 1, 2);

  pid_t process = 0;
  int error = posix_spawn(&process, services.program.c_str(), &files, &attributes, arguments.data(), environ);
  posix_spawn_file_actions_destroy(&files);
  posix_spawnattr_destroy(&attributes);
  if (error == 0) return process;
  errno = error;
  disk::logFailure("start " + services.program);
  return 0;
}

struct FoundServices {
  std::mutex mutex;
  std::optional<LocalServices> services;
};

}  // namespace

LocalServices defaultServices() {
  char program[4096] = "";
  if (readlink("/proc/self/exe", program, sizeof program - 1) < 0) program[0] = 0;
  return {disk::parent(program) + "/storymint-cloud", dataHome() + "/services"};
}

std::optional<Json> startServices(const LocalServices& services) {
  if (!disk::makeFolders(services.folder, 0700) || !lockFolder(services.folder)) {
    disk::logFailure("use the folder " + services.folder);
    return {};
  }
  constexpr int timeout = 60'000;  // ms; long, since the services may have to wait for their ports
  pid_t started = 0;
  for (int wait = 0; wait < timeout; ++wait) {
    bool isReady = false;
    auto process = runningServices(services.folder, isReady);
    if (isReady) return parseJson(disk::read(services.folder + "/settings.json").value_or(""));
    // If another app has started the services at the same time, the process that we have started ends by
    // itself. Then we wait until the services of the other app are ready.
    if (started && waitpid(started, nullptr, WNOHANG) == started) {
      if (!process) break;
      started = 0;
    }
    if (!process && !started && !(started = launch(services))) return {};
    std::this_thread::sleep_for(1ms);
  }
  print("The services don't start; " + services.folder + "/log.txt says why");
  return {};
}

bool findServices(const LocalServices& services) {
  if (!setting("unreadableSettings").empty()) return false;
  if (!setting("applicationId").empty() && setting("localServices") != "true") return true;
  auto newSettings = startServices(services);
  if (!newSettings || !newSettings->is_object()) return false;
  {
    auto& found = perProcess<FoundServices>();
    std::lock_guard lock(found.mutex);
    found.services = services;
  }
  (*newSettings)["localServices"] = "true";
  bool isKnown = true;
  for (auto& [name, value] : newSettings->items())
    isKnown = isKnown && setting(name) == textAt(*newSettings, name);
  return isKnown || changeSettings(*newSettings);
}

bool restartServices() {
  auto& found = perProcess<FoundServices>();
  // When the services have ended, many requests may fail at once, and each of them calls this function.
  std::lock_guard lock(found.mutex);
  return found.services && startServices(*found.services);
}

}  // namespace engine
