// A tab bar, and a switch that looks like a check box.
#pragma once

#include "engine/touch/touch.h"

namespace engine {

// A row of labelled choices, the chosen one marked. `chosen` is told the index, from 0 on.
Group tabBar(std::vector<std::string> labels, double width, double height, std::function<void(int)> chosen,
             int first = 0);

// A switch that looks like a check box.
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
