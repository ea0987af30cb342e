#include <algorithm>
#include <cmath>
#include <set>

#include "app/Reader/ImageHandler/parts.h"

namespace app::Reader::ImageHandler {
namespace {

Group help;
Timer waiting;

struct Fingers {
  std::set<int> down{};
  std::map<int, std::pair<double, double>> places{};  // of those that still count
  double dx = 0, dy = 0;                              // from the finger that came last to the object's middle
  double apart = 0, xScale = 1, yScale = 1;           // when the second finger came

  double distance() const {
    auto &one = places.begin()->second, &other = places.rbegin()->second;
    return std::hypot(one.first - other.first, one.second - other.second);
  }
};

}  // namespace

// Lifting any finger ends it all: the next touch begins anew. Those that stay down must not turn the page, so
// the object keeps them to itself.
void adjustable(const Object& object, std::function<void(Change)> changed) {
  object.onTouch([=, fingers = Fingers()](const Touch& touch) mutable {
    const Object& object = touch.target;
    auto& places = fingers.places;
    if (touch.ended()) {
      places.clear();
      fingers.down.erase(touch.id);
      if (fingers.down.empty()) releaseAllTouches();
    } else if (touch.began()) {
      fingers.down.insert(touch.id);
      if (places.empty())
        holdAllTouches(object);
      else
        closeHelp();
      places[touch.id] = {touch.x, touch.y};
      fingers.dx = object.x() - touch.x;
      fingers.dy = object.y() - touch.y;
      if (places.size() == 2) {
        fingers.apart = fingers.distance();
        fingers.xScale = object.xScale();
        fingers.yScale = object.yScale();
      }
    } else if (auto finger = places.find(touch.id); finger != places.end()) {
      finger->second = {touch.x, touch.y};
      if (places.size() == 1) {
        object.at(touch.x + fingers.dx, touch.y + fingers.dy);
        changed(Change::place);
      } else if (const double apart = fingers.distance();
                 places.size() == 2 && fingers.apart > 0 && apart > 0) {
        const double grown = apart / fingers.apart, x = fingers.xScale * grown, y = fingers.yScale * grown;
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
  waiting = after(wanted.wait, [=] {
    help = group().floating();
    Object bubble = picture(assets + wanted.picture).into(help);
    const double halfWidth = bubble.width() / 2, halfHeight = bubble.height() / 2;
    const double x = std::clamp(wanted.x, halfWidth, canvasWidth - halfWidth),
                 y = std::clamp(wanted.y, halfHeight, canvasHeight - halfHeight);
    bubble.at(x, y);
    if (wanted.okBelow > 0)
      picture(assets + "ok.png").at(x, y + wanted.okBelow).into(help).onRelease(closeHelp);
    else
      waiting = after(4000ms, closeHelp);
  });
}

void closeHelp() {
  waiting.cancel();
  help.remove();
}

}  // namespace app::Reader::ImageHandler
