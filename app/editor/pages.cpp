#include "app/editor/pages.h"

#include "app/editor/help.h"

namespace app::editor {
namespace {

void openFrame(int row, int number) {
  currentRow = row;
  currentFrame = number;
  showFrameEditing();
}

// On the desktop build a double tap is two touches, the second of which ends within half a second of the
// first one's beginning. They may fall on different frames.
bool isSecondTouch(const Touch& touch) {
  static Timer counting;
  static bool twice = false;
  if (touch.began()) {
    touch.hold();
    twice = counting.running();
    if (!twice) counting = after(500ms, [] { twice = false; });
  }
  return touch.phase == Phase::ended && touch.held() && twice;
}

}  // namespace

void offerDoubleTap() {
  for (int row = 0; row < int(frame[currentPage].size()); ++row)
    for (int number = 0; number < int(frame[currentPage][row].size()); ++number) {
      const FramePlace* place = workspace->placeOf(frame[currentPage][row][number]);
      if (!place) continue;
      const Box& box = place->touched;
      Object area = rectangle(box.width(), box.height()).anchor(topLeft).at(box.left, box.top).fill(clear);
      area.name("frame " + std::to_string(place->slot)).into(layers.page);
      auto open = [=] { openFrame(row, number); };
      if (deviceName == "Win32")
        area.onTouch([=](const Touch& touch) {
          if (isSecondTouch(touch)) open();
        });
      else
        area.onTap([=](const Tap& tap) {
          if (tap.count >= 2) open();
        });
    }
}

void buildPageControls() {}
void refreshPageControls() {}

}  // namespace app::editor
