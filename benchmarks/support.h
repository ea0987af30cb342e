// Shared by the benchmarks: the table that they print, time measurement, and a virtual display.
#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "engine/files/files.h"

// A row of the table: a measured value and its limit.
struct Measurement {
  std::string name;
  double value, limit;
  const char* unit;
};
// Prints the table. Returns the exit code: 1 if a limit is exceeded.
int printTable(const char* title, const std::vector<Measurement>& measurements);

std::filesystem::path buildFolder();  // the build folder, which contains the app's resources

// Sets the app's folders. `dataFolder` contains documents, caches and temporary files.
void setAppFolders(const std::string& dataFolder);

// Starts the whole app in the benchmark's own data folder, as on a new device. Returns false if the settings
// can't be opened.
bool startOnNewDevice();

// Extracts a package into a folder of the app.
void extractPackage(const std::filesystem::path& package, const engine::Path& folder);

double median(std::vector<double> all);
// The time of one call, and the median of several, in milliseconds.
double timeOf(const std::function<void()>& work);
double medianTime(int times, const std::function<void()>& work);

class Stopwatch {
 public:
  double sinceLast() {  // in milliseconds
    auto now = std::chrono::steady_clock::now();
    return engine::Ms(now - std::exchange(last_, now)).count();
  }

 private:
  std::chrono::steady_clock::time_point last_ = std::chrono::steady_clock::now();
};

// A virtual X server for the programs that a benchmark starts, with a new data folder for them.
class VirtualDisplay {
 public:
  // On a screen of this default size, the app's window has one pixel a unit.
  explicit VirtualDisplay(const char* screen = "1138x760x24");
  ~VirtualDisplay();
  VirtualDisplay(const VirtualDisplay&) = delete;

 private:
  int server_ = 0;
  std::filesystem::path folder_;
};

// A program started by `startProgram`. `output` waits for its end and returns what it has printed.
struct ChildProcess {
  int id = 0, outputPipe = -1;
  std::string output();
  void end();
};
ChildProcess startProgram(const std::vector<std::string>& words);
