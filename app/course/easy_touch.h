// For large pictures that small children touch.
#pragma once

#include "app/globals.h"

namespace app::course {

// Calls `act` when a finger that went down on the object is lifted anywhere, or when a finger that slid onto
// the object is lifted there.
inline const Object& easyToTouch(const Object& object, std::function<void()> act) {
  return object.onTouch([act = std::move(act)](const Touch& touch) {
    if (touch.began()) return touch.capture();
    if (!touch.ended()) return;
    touch.release();
    if (touch.phase == Phase::ended) act();
  });
}

}  // namespace app::course
