// A check box.
#pragma once

#include "engine/touch/touch.h"

namespace engine {

class CheckBox : public Group {
 public:
  CheckBox() = default;
  CheckBox(const Object& object) : Group(object) {}
  bool on() const;
  const CheckBox& on(bool value) const;  // doesn't call the handler
  const CheckBox& onChange(std::function<void(bool)> changed) const;
};
CheckBox checkBox(bool on, double size = 44);

}  // namespace engine
