// For large pictures that small hands touch.
#pragma once

#include "app/fields.h"

namespace app::course {

// Acts when a finger goes up that went down on it, wherever that is, and when one goes up on it that slid
// there.
inline const Object& easyToTouch(const Object& object, std::function<void()> act) {
  return object.onTouch([act = std::move(act)](const Touch& touch) {
    if (touch.began()) return touch.hold();
    if (!touch.ended()) return;
    touch.release();
    if (touch.phase == Phase::ended) act();
  });
}

}  // namespace app::course
