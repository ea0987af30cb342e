// Touch and key input. A touch is delivered to the topmost object under it that has a listener. If its
// handler returns false, the next one below gets it. An object without a listener lets touches pass to the
// objects below it. After `swallowTouches`, an object lets no touches pass, with or without a listener.
#pragma once

#include "engine/stage/object.h"

namespace engine {

enum class Phase { began, moved, ended, cancelled };

struct Touch {
  int id = 0;  // 0 for the mouse, -1 for a pen
  Phase phase = Phase::began;
  double x = 0, y = 0;            // on the canvas, possibly beyond its edges
  double xStart = 0, yStart = 0;  // where the finger went down
  Object target;                  // the object whose handler is running

  bool began() const { return phase == Phase::began; }
  bool moved() const { return phase == Phase::moved; }
  bool ended() const { return phase == Phase::ended || phase == Phase::cancelled; }
  bool movedBy(double units) const;  // whether x or y has changed by more than `units` since the start

  void capture() const;     // captures the touch: the target gets all its later phases
  void release() const;     // ends the capture: later phases are hit-tested again
  bool isCaptured() const;  // whether the target has captured the touch
  bool isOnTarget() const;  // captured, and still on the target or close to (xStart, yStart)
};

inline constexpr double tapSlack = 10;  // a touch that moves further is no tap
inline constexpr Ms quickTap = 500ms;   // the longest time between the taps of a double tap

struct Tap {
  int count = 1;  // 2 for a double tap, and so on
  double x = 0, y = 0;
  Object target;
};

void captureAllTouches(const Object& object);  // captures all touches, including later ones
void releaseAllTouches();
void allowMultiTouch(bool allow);  // false (the default): only the first finger counts

struct Key {
  std::string name;  // such as "a", "1", "left" or "deleteBack"; text/typing.cpp lists the others
  bool down = true;
  bool shift = false, control = false, alt = false;
};

// Adds a key listener. The newest one is called first; if it returns true, the others aren't called. A
// focused text field takes the keys that it uses before the listeners get them. Escape arrives as "back", the
// tablet's back key, except on the platform "Win".
Listener onKey(std::function<bool(const Key&)> handler);

Listener onShake(std::function<void()> shaken);  // called when the device is shaken

// ---- Mainly for other parts of the engine, and for tests ----
void shakeEvent();
void wheelEvent(double x, double y, double across, double down);  // a mouse's wheel over a scroll view
void touchEvent(int id, Phase phase, double x, double y);
void cancelTouches();                         // cancels all current touches
bool hasCapturedTouch(const Object& object);  // whether it has captured a touch
bool keyEvent(const Key& key);
// Sets a callback that is called before each press is delivered. `pressed` is the object that will get the
// press. It is an empty handle if there is no such object.
void onBeforePress(std::function<void(const Object& pressed)> act);

}  // namespace engine
