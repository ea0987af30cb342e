// A switch that looks like a check box.
#pragma once

#include "engine/touch/touch.h"

namespace engine {

class Switch : public Group {
 public:
  Switch() = default;
  Switch(const Object& object) : Group(object) {}
  bool on() const;
  const Switch& on(bool value) const;  // tells nobody
  const Switch& onChange(std::function<void(bool)> changed) const;
};
Switch checkBox(bool on, double size = 44);

}  // namespace engine
