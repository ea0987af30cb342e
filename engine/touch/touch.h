// Fingers, keys and what listens to them. A touch goes to the topmost object under it that listens; when its
// handler returns false, the next below gets it. Objects without a listener are air.
#pragma once

#include "engine/stage/object.h"

namespace engine {

enum class Phase { began, moved, ended, cancelled };

struct Touch {
  int id = 0;
  Phase phase = Phase::began;
  double x = 0, y = 0;            // on the canvas, also beyond its edges
  double xStart = 0, yStart = 0;  // where the finger went down
  Object target;                  // whose handler runs

  bool began() const { return phase == Phase::began; }
  bool moved() const { return phase == Phase::moved; }
  bool ended() const { return phase == Phase::ended || phase == Phase::cancelled; }
  bool movedBy(double units) const;  // further than this from its start, along x or y

  void hold() const;     // the target gets all later phases of this touch, wherever the finger goes
  void release() const;  // the later phases are looked up anew again
  bool held() const;     // by the target: for a button, the touch began on it
  bool onIt() const;     // held, and still on the target; a finger may slip a little
};

inline constexpr double tapSlack = 10;  // a finger that moves further no longer taps
inline constexpr Ms quickTap = 500ms;   // from one tap to the next

struct Tap {
  int count = 1;  // quick taps one after the other: 2 is a double tap
  double x = 0, y = 0;
  Object target;
};

void holdAllTouches(const Object& object);  // it gets every phase of every finger, later ones included
void releaseAllTouches();
void allowManyFingers(bool allow);  // false (as at the start): only the first finger counts

struct Key {
  std::string name;  // "a", "1", "left", "right", "up", "down", "enter", "escape", "home", "deleteBack",
                     // "space", "back"
  bool down = true;
  bool shift = false, control = false, alt = false;
};

// The newest listener hears a key first; one that returns true keeps it from the rest. While a text field has
// the focus, it gets the keys that it uses. Escape arrives as "back", the tablet's back key, except on the
// desktop build.
Listener onKey(std::function<bool(const Key&)> handler);

Listener onShake(std::function<void()> shaken);  // somebody shakes the device

// ---- For the window and tests ----
void shakeEvent();
void wheelEvent(double x, double y, double across, double down);  // a mouse's wheel over a scroll view
void touchEvent(int id, Phase phase, double x, double y);
void dropTouches();                 // cancels what is going on
bool isHeld(const Object& object);  // by a finger
bool keyEvent(const Key& key);
// Runs before a press is delivered, with what is going to be pressed (nothing: an empty handle).
void onBeforePress(std::function<void(const Object& pressed)> act);

}  // namespace engine
