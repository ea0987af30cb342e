// The real program: the time from its start to the title page, and its memory and CPU time at rest.
#include <signal.h>
#include <unistd.h>

#include <QGuiApplication>
#include <QImage>
#include <QPixmap>
#include <QScreen>
#include <filesystem>
#include <fstream>
#include <thread>

#include "benchmarks/support.h"

using namespace engine;

static bool isPageShown() {
  QImage screen = QGuiApplication::primaryScreen()->grabWindow(0).toImage();
  int painted = 0, checked = 0;
  for (int y = 0; y < screen.height(); y += 20)
    for (int x = 0; x < screen.width(); x += 20, ++checked)
      if (qGray(screen.pixel(x, y)) > 30) ++painted;
  return painted * 2 > checked;
}

static double statusValue(int process, const char* name) {
  std::ifstream status("/proc/" + std::to_string(process) + "/status");
  for (std::string word; status >> word;)
    if (double value; word == name && status >> value) return value;
  return 1e9;
}

static double processorSeconds(int process) {
  std::ifstream stat("/proc/" + std::to_string(process) + "/stat");
  std::string word;
  for (int i = 0; i < 13; ++i) stat >> word;
  double own = 0, system = 0;
  stat >> own >> system;
  return (own + system) / double(sysconf(_SC_CLK_TCK));
}

int main(int argc, char** argv) {
  VirtualDisplay display;
  QGuiApplication qt(argc, argv);

  std::vector<Measurement> measurements;
  for (bool second : {false, true}) {
    auto began = std::chrono::steady_clock::now();
    auto since = [&] { return Ms(std::chrono::steady_clock::now() - began); };
    ChildProcess app = startProgram({buildFolder() / "storymint"});
    while (!isPageShown() && since() < 20s) std::this_thread::sleep_for(2ms);
    if (second) {
      measurements.push_back({"the second start, until the title page is shown", since().count(), 400, "ms"});
      std::this_thread::sleep_for(3s);
      measurements.push_back({"its own memory (RssAnon)", statusValue(app.id, "RssAnon:") / 1024, 90, "MB"});
      double before = processorSeconds(app.id);
      std::this_thread::sleep_for(10s);
      measurements.push_back(
          {"at rest, share of one core", (processorSeconds(app.id) - before) * 10, 1, "%"});
    }
    app.end();
    while (isPageShown()) std::this_thread::sleep_for(10ms);
  }
  return printTable("The title page", measurements);
}
