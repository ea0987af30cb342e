#include "app/debugconsole.h"

#include <algorithm>
#include <deque>
#include <mutex>

namespace app::debugconsole {
namespace {

std::mutex writing;  // lines are printed by all threads
std::deque<std::string> lines;
std::size_t bufferLength = 100;
double consoleWidth = canvasWidth, fontSize = 32;
Colour background = white;
Group panel;
bool isShown = false;
Listener printed, shaken;

}  // namespace

void enableDebugPrint() {
  printed.remove();
  printed = onPrint([](std::string_view line) {
    std::lock_guard lock(writing);
    lines.emplace_back(line);
    while (lines.size() > bufferLength) lines.pop_front();
  });
}
void disableDebugPrint() { printed.remove(); }

void setBufferLength(double wanted) { bufferLength = std::max(1.0, wanted); }
void setFontSize(double size) { fontSize = std::max(8.0, size); }
void setBackgroundColor(double r, double g, double b) { background = {r, g, b}; }
void setConsoleWidth(double width) { consoleWidth = std::max(canvasWidth, width); }

Group showDebugConsole() {
  panel.remove();
  panel = group().floating();
  Scroll view = scrollView({.width = canvasWidth, .height = canvasHeight, .background = background})
                    .at(centreX, centreY);
  view.into(panel);
  std::unique_lock lock(writing);
  const auto recorded = lines;
  lock.unlock();
  double y = 0;
  for (auto& line : recorded) {
    Text row =
        text(line, {.size = fontSize, .width = consoleWidth, .colour = black}).anchor(topLeft).at(0, y);
    row.into(view.content());
    y += row.height();
  }
  if (y > canvasHeight) view.scrollTo(0, y - canvasHeight);
  return panel;
}
void hideDebugConsole() { panel.remove(); }

void enableDebugPrintConsole() {
  shaken.remove();
  shaken = onShake([] {
    isShown = !isShown;
    if (isShown)
      showDebugConsole();
    else
      hideDebugConsole();
  });
}
void disableDebugPrintConsole() { shaken.remove(); }

}  // namespace app::debugconsole
