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

// Held for as long as this process lives: the services end when nobody holds it any more. While they are
// ending they hold it themselves, so this waits until they are gone.
bool useFolder(const std::string& folder) {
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

// The process that holds the services' own lock, or 0; `isReady` once it has written its number into that
// file.
pid_t runningServices(const std::string& folder, bool& isReady) {
  int file = open((folder + "/running").c_str(), O_RDWR | O_CLOEXEC);
  if (file < 0) return 0;
  struct flock asked {};
  asked.l_type = F_WRLCK;
  char text[16] = "";
  bool known =
      fcntl(file, F_GETLK, &asked) == 0 && asked.l_type != F_UNLCK && read(file, text, sizeof text - 1) >= 0;
  close(file);
  if (!known) return 0;
  isReady = std::atoi(text) == asked.l_pid;
  return asked.l_pid;
}

pid_t launch(const LocalServices& services) {
  std::vector<std::string> words{services.program, "run", "--with-apps", "--data", services.folder};
  words.insert(words.end(), services.options.begin(), services.options.end());
  std::vector<char*> arguments;
  for (auto& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);

  // A session of its own: what ends the app from a terminal doesn't end the services of other apps.
  posix_spawnattr_t manner;
  posix_spawnattr_init(&manner);
  posix_spawnattr_setflags(&manner, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK);
  sigset_t none;
  sigemptyset(&none);
  posix_spawnattr_setsigmask(&manner, &none);
  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  auto log = services.folder + "/log.txt";
  posix_spawn_file_actions_addopen(&files, 0, "/dev/null", O_RDONLY, 0);
  posix_spawn_file_actions_addopen(&files, 1, log.c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600);
  posix_spawn_file_actions_adddup2(&files, 1, 2);

  pid_t process = 0;
  int error = posix_spawn(&process, services.program.c_str(), &files, &manner, arguments.data(), environ);
  posix_spawn_file_actions_destroy(&files);
  posix_spawnattr_destroy(&manner);
  if (error == 0) return process;
  errno = error;
  disk::failed("start " + services.program);
  return 0;
}

struct Found {
  std::mutex mutex;
  std::optional<LocalServices> services;
};

}  // namespace

LocalServices usualServices() {
  char place[4096] = "";
  if (readlink("/proc/self/exe", place, sizeof place - 1) < 0) place[0] = 0;
  return {disk::parent(place) + "/storymint-cloud", dataHome() + "/services"};
}

std::optional<Json> startServices(const LocalServices& services) {
  if (!disk::makeFolders(services.folder, 0700) || !useFolder(services.folder)) {
    disk::failed("use the folder " + services.folder);
    return {};
  }
  constexpr int patience = 60'000;  // ms; they may have to wait for their ports
  pid_t started = 0;
  for (int wait = 0; wait < patience; ++wait) {
    bool isReady = false;
    auto process = runningServices(services.folder, isReady);
    if (isReady) return parseJson(disk::read(services.folder + "/settings.json").value_or(""));
    // Another app may have been quicker: then the own process ends, and the other one is waited for.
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
  auto block = startServices(services);
  if (!block || !block->is_object()) return false;
  {
    auto& found = perProcess<Found>();
    std::lock_guard lock(found.mutex);
    found.services = services;
  }
  (*block)["localServices"] = "true";
  bool isKnown = true;
  for (auto& [name, value] : block->items()) isKnown = isKnown && setting(name) == textAt(*block, name);
  return isKnown || changeSettings(*block);
}

bool findServicesAgain() {
  auto& found = perProcess<Found>();
  std::lock_guard lock(found.mutex);  // many requests fail at once
  return found.services && startServices(*found.services);
}

}  // namespace engine
