#include "benchmarks/support.h"

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "app/start.h"

std::filesystem::path buildFolder() {
  return std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
}

void setAppFolders(const std::string& dataFolder) {
  engine::setFolders({buildFolder() / "resources", dataFolder + "/documents", dataFolder + "/caches",
                      dataFolder + "/temporary"});
}

bool startOnNewDevice() {
  setAppFolders(engine::dataHome());
  if (!engine::openSettings(engine::dataHome() + "/settings.json")) return false;
  app::startApp();
  return true;
}

void extractPackage(const std::filesystem::path& package, const engine::Path& folder) {
  const engine::Path copy = folder / "package.zip";
  std::filesystem::create_directories(*engine::fullPath(folder));
  std::filesystem::copy_file(package, *engine::fullPath(copy),
                             std::filesystem::copy_options::overwrite_existing);
  bool isDone = false;
  engine::unzip(copy, folder, [&](bool) { isDone = true; });
  while (!isDone) {
    engine::waitForPosted(engine::Ms(1000));
    engine::runPosted();
  }
}

double median(std::vector<double> all) {
  std::ranges::sort(all);
  return all[all.size() / 2];
}

double timeOf(const std::function<void()>& work) {
  Stopwatch watch;
  work();
  return watch.sinceLast();
}

double medianTime(int times, const std::function<void()>& work) {
  std::vector<double> all;
  for (int i = 0; i < times; ++i) all.push_back(timeOf(work));
  return median(std::move(all));
}

int printTable(const char* title, const std::vector<Measurement>& measurements) {
  bool isFine = true;
  std::printf("%s\n", title);
  for (auto& [name, value, limit, unit] : measurements) {
    const bool isExceeded = value > limit;
    isFine &= !isExceeded;
    std::printf("  %-52s %8.2f %-4s at most %8.2f%s\n", name.c_str(), value, unit, limit,
                isExceeded ? "   TOO MUCH" : "");
  }
  return isFine ? 0 : 1;
}

ChildProcess startProgram(const std::vector<std::string>& words) {
  int ends[2];
  if (pipe(ends) != 0) return {};
  int id = fork();
  if (id == 0) {
    dup2(ends[1], 1);
    close(ends[0]);
    close(ends[1]);
    std::vector<char*> raw;
    for (auto& word : words) raw.push_back(const_cast<char*>(word.c_str()));
    raw.push_back(nullptr);
    execvp(raw[0], raw.data());
    std::perror(raw[0]);
    _exit(127);
  }
  close(ends[1]);
  return {id, ends[0]};
}

std::string ChildProcess::output() {
  std::string all;
  char part[4096];
  for (ssize_t size; (size = read(outputPipe, part, sizeof part)) > 0;) all.append(part, std::size_t(size));
  close(outputPipe);
  waitpid(id, nullptr, 0);
  return all;
}

void ChildProcess::end() {
  kill(id, SIGTERM);
  output();
}

VirtualDisplay::VirtualDisplay(const char* screen) {
  int ends[2];
  if (pipe(ends) != 0) std::exit(1);
  server_ = fork();
  if (server_ == 0) {
    std::string numberPipe = std::to_string(ends[1]);  // Xvfb writes the number of its display there
    close(ends[0]);
    execlp("Xvfb", "Xvfb", "-displayfd", numberPipe.c_str(), "-screen", "0", screen, "-nolisten", "tcp",
           nullptr);
    std::perror("Xvfb");
    _exit(127);
  }
  close(ends[1]);
  std::string display = ":";
  for (char digit; read(ends[0], &digit, 1) == 1 && digit != '\n';) display += digit;
  close(ends[0]);
  if (display == ":") std::exit(1);
  // The programs that the benchmark starts get a data folder of their own, so that they don't change the
  // user's books.
  folder_ = std::filesystem::temp_directory_path() / ("storymint-benchmark-" + std::to_string(getpid()));
  setenv("XDG_DATA_HOME", folder_.c_str(), 1);
  setenv("DISPLAY", display.c_str(), 1);
}

VirtualDisplay::~VirtualDisplay() {
  kill(server_, SIGTERM);
  waitpid(server_, nullptr, 0);
  std::filesystem::remove_all(folder_);
}
