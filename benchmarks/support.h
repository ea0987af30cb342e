// What the benchmarks share: the table that they print, and a display of their own.
#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/base.h"

// One line of the table: what was measured, against what it must not pass.
struct Line {
  std::string what;
  double value, limit;
  const char* unit;
};
int table(const char* title,
          const std::vector<Line>& lines);  // gives the exit code: 1 when a limit is passed

std::filesystem::path built();  // the build's folder, with all that the app brings along

// Starts the whole app in this program's own data folder, as on a new device. False: the disk doesn't let it.
bool startOnNewDevice();

double middle(std::vector<double> all);
// In milliseconds: how long it takes, once and usually.
double timeOf(const std::function<void()>& work);
double middleTime(int times, const std::function<void()>& work);

class Stopwatch {
 public:
  double sinceLast() {  // in milliseconds
    auto now = std::chrono::steady_clock::now();
    return engine::Ms(now - std::exchange(last_, now)).count();
  }

 private:
  std::chrono::steady_clock::time_point last_ = std::chrono::steady_clock::now();
};

class OwnDisplay {  // an X server without a screen, for as long as this stands
 public:
  OwnDisplay();
  ~OwnDisplay();
  OwnDisplay(const OwnDisplay&) = delete;

 private:
  int server_ = 0;
  std::filesystem::path folder_;
};

// Starts a program beside. `output` gives what it has printed when it is done.
struct Started {
  int id = 0, answer = -1;
  std::string output();
  void end();
};
Started startProgram(const std::vector<std::string>& words);
