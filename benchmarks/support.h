// Shared by the benchmarks: the table that they print, time measurement, and a virtual display.
#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/base.h"

// A line of the table: a measured value and its limit.
struct Line {
  std::string what;
  double value, limit;
  const char* unit;
};
// Prints the table. Returns the exit code: 1 if a limit is exceeded.
int table(const char* title, const std::vector<Line>& lines);

std::filesystem::path built();  // the build folder, which contains the app's resources

// Starts the whole app in the benchmark's own data folder, as on a new device. Returns false if the settings
// can't be opened.
bool startOnNewDevice();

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

class OwnDisplay {  // a virtual X server that runs during its lifetime
 public:
  OwnDisplay();
  ~OwnDisplay();
  OwnDisplay(const OwnDisplay&) = delete;

 private:
  int server_ = 0;
  std::filesystem::path folder_;
};

// Starts another program. `output` waits for its end and returns what it has printed.
struct Started {
  int id = 0, answer = -1;
  std::string output();
  void end();
};
Started startProgram(const std::vector<std::string>& words);
