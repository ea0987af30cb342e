// Turning the pages of the home and the store: the finger swipes, or taps near an edge.
#pragma once

#include "app/fields.h"

namespace app::Reader {

enum class Turn { none, forward, back };

inline Turn turnOf(const Touch& touch) {
  constexpr double swipe = 50, edge = 100;
  const double way = touch.x - touch.xStart;
  if (touch.phase != Phase::ended || !touch.held()) return Turn::none;
  if (way < -swipe) return Turn::forward;
  if (way > swipe) return Turn::back;
  if (touch.x > canvasWidth - edge) return Turn::forward;
  return touch.x < edge ? Turn::back : Turn::none;
}

// Takes the touches that nothing else on the page wants.
inline Object turningArea(std::function<void(Turn)> turn) {
  return rectangle(canvasWidth, canvasHeight)
      .at(centreX, centreY)
      .alpha(0)
      .touchableWhenClear()
      .onTouch([=](const Touch& touch) {
        if (touch.began()) touch.hold();
        if (touch.ended()) turn(turnOf(touch));
      });
}

}  // namespace app::Reader
