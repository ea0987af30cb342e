#include "benchmarks/support.h"

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "app/start.h"

std::filesystem::path built() {
  return std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
}

bool startOnNewDevice() {
  const std::string home = engine::dataHome();
  engine::setFolders({built() / "resources", home + "/documents", home + "/caches", home + "/temporary"});
  if (!engine::openSettings(home + "/settings.json")) return false;
  app::startApp();
  return true;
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

int table(const char* title, const std::vector<Line>& lines) {
  bool fine = true;
  std::printf("%s\n", title);
  for (const Line& line : lines) {
    bool passed = line.value > line.limit;
    fine = fine && !passed;
    std::printf("  %-52s %8.2f %-4s at most %8.2f%s\n", line.what.c_str(), line.value, line.unit, line.limit,
                passed ? "   TOO MUCH" : "");
  }
  return fine ? 0 : 1;
}

Started startProgram(const std::vector<std::string>& words) {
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

std::string Started::output() {
  std::string all;
  char part[4096];
  for (ssize_t size; (size = read(answer, part, sizeof part)) > 0;) all.append(part, std::size_t(size));
  close(answer);
  waitpid(id, nullptr, 0);
  return all;
}

void Started::end() {
  kill(id, SIGTERM);
  output();
}

OwnDisplay::OwnDisplay() {
  int ends[2];
  if (pipe(ends) != 0) std::exit(1);
  server_ = fork();
  if (server_ == 0) {
    std::string answer = std::to_string(ends[1]);
    close(ends[0]);
    execlp("Xvfb", "Xvfb", "-displayfd", answer.c_str(), "-screen", "0", "2048x1368x24", "-nolisten", "tcp",
           nullptr);
    std::perror("Xvfb");
    _exit(127);
  }
  close(ends[1]);
  std::string display = ":";
  for (char digit; read(ends[0], &digit, 1) == 1 && digit != '\n';) display += digit;
  close(ends[0]);
  if (display == ":") std::exit(1);
  // The programs that run here use a data folder of their own, not the user's books.
  folder_ = std::filesystem::temp_directory_path() / ("storymint-benchmark-" + std::to_string(getpid()));
  setenv("XDG_DATA_HOME", folder_.c_str(), 1);
  setenv("DISPLAY", display.c_str(), 1);
}

OwnDisplay::~OwnDisplay() {
  kill(server_, SIGTERM);
  waitpid(server_, nullptr, 0);
  std::filesystem::remove_all(folder_);
}
