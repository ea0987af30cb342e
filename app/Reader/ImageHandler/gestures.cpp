#include <algorithm>
#include <cmath>
#include <set>

#include "app/Reader/ImageHandler/parts.h"

namespace app::Reader::ImageHandler {
namespace {

Group help;
Timer helpTimer;

struct Gesture {
  std::set<int> down{};
  std::map<int, std::pair<double, double>> positions{};  // of the fingers that take part in the gesture
  double dx = 0, dy = 0;                                 // from the latest finger to the object's centre
  // The distance between the two fingers, and the object's scales, when the second finger went down.
  double spread = 0, xScale = 1, yScale = 1;

  double distance() const {
    auto &one = positions.begin()->second, &other = positions.rbegin()->second;
    return std::hypot(one.first - other.first, one.second - other.second);
  }
};

}  // namespace

// One finger moves the object, and two fingers resize it. Lifting any finger ends the gesture, and the next
// touch starts a new one. The object captures all touches until the last finger is lifted, so that the
// remaining fingers don't turn the page.
void makeAdjustable(const Object& object, std::function<void(Change)> changed) {
  object.onTouch([=, gesture = Gesture()](const Touch& touch) mutable {
    const Object& object = touch.target;
    auto& positions = gesture.positions;
    if (touch.ended()) {
      positions.clear();
      gesture.down.erase(touch.id);
      if (gesture.down.empty()) releaseAllTouches();
    } else if (touch.began()) {
      gesture.down.insert(touch.id);
      if (positions.empty())
        captureAllTouches(object);
      else
        closeHelp();
      positions[touch.id] = {touch.x, touch.y};
      gesture.dx = object.x() - touch.x;
      gesture.dy = object.y() - touch.y;
      if (positions.size() == 2) {
        gesture.spread = gesture.distance();
        gesture.xScale = object.xScale();
        gesture.yScale = object.yScale();
      }
    } else if (auto finger = positions.find(touch.id); finger != positions.end()) {
      finger->second = {touch.x, touch.y};
      if (positions.size() == 1) {
        object.at(touch.x + gesture.dx, touch.y + gesture.dy);
        changed(Change::position);
      } else if (const double spread = gesture.distance();
                 positions.size() == 2 && gesture.spread > 0 && spread > 0) {
        const double factor = spread / gesture.spread, x = gesture.xScale * factor,
                     y = gesture.yScale * factor;
        const bool isTooSmall = x < 0.5 && y < 0.5;
        object.scale(isTooSmall ? 0.5 : x, isTooSmall ? 0.5 : y);
        changed(Change::size);
      }
    }
  });
  object.swallowTouches();
}

void showHelp(Help wanted) {
  closeHelp();
  helpTimer = after(wanted.wait, [=] {
    help = group().floating();
    Object bubble = picture(assets + wanted.picture).into(help);
    const double halfWidth = bubble.width() / 2, halfHeight = bubble.height() / 2;
    const double x = std::clamp(wanted.x, halfWidth, canvasWidth - halfWidth),
                 y = std::clamp(wanted.y, halfHeight, canvasHeight - halfHeight);
    bubble.at(x, y);
    if (wanted.okBelow > 0)
      picture(assets + "ok.png").at(x, y + wanted.okBelow).into(help).onRelease(closeHelp);
    else
      helpTimer = after(4000ms, closeHelp);
  });
}

void closeHelp() {
  helpTimer.cancel();
  help.remove();
}

}  // namespace app::Reader::ImageHandler
