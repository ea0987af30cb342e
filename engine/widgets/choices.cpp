#include "engine/widgets/choices.h"

#include <memory>

#include "engine/stage/node.h"

namespace engine {
namespace {

constexpr Colour green{0.13, 0.55, 0.25}, edge = grey(0.55);

struct Check : Content {
  bool on = false;
  Object ground;
  Group mark;
  std::function<void(bool)> changed;
  void paint(Painter&, const Node&, const Matrix&, double) override {}
  std::string describe() const override { return "a check box"; }

  void set(bool value) {
    on = value;
    ground.fill(on ? green : white).stroke(on ? green : edge, ground.width() / 16);
    mark.visible(on);
  }
};
Check* check(const Object& object) {
  return object.node() ? dynamic_cast<Check*>(object.node()->content.get()) : nullptr;
}

}  // namespace

Switch checkBox(bool on, double size) {
  Switch made = group();
  auto state = std::make_unique<Check>();
  state->ground = roundedRectangle(size, size, size / 5).into(made);
  state->mark = group().into(made);
  double thick = size / 8;
  roundedRectangle(size * 0.32, thick, thick / 2).rotation(45).at(-size * 0.19, size * 0.1).into(state->mark);
  roundedRectangle(size * 0.62, thick, thick / 2)
      .rotation(-50)
      .at(size * 0.09, size * -0.01)
      .into(state->mark);
  state->set(on);
  made.node()->atRemoval.push_back([state = state.get()] { state->changed = nullptr; });
  made.node()->content = std::move(state);
  made.onTap([](const Tap& tap) {
    Check* self = check(tap.target);
    self->set(!self->on);
    if (auto changed = self->changed) changed(self->on);
  });
  return made;
}

bool Switch::on() const {
  Check* self = check(*this);
  return self && self->on;
}
const Switch& Switch::on(bool value) const {
  if (Check* self = check(*this); self && exists()) self->set(value);
  return *this;
}
const Switch& Switch::onChange(std::function<void(bool)> changed) const {
  if (Check* self = check(*this); self && exists()) self->changed = std::move(changed);
  return *this;
}

}  // namespace engine
