#include "engine/widgets/check_box.h"

#include <memory>

#include "engine/stage/node.h"

namespace engine {
namespace {

constexpr Colour green{0.13, 0.55, 0.25}, edge = grey(0.55);

struct CheckBoxState : Content {
  bool on = false;
  Object background;
  Group mark;
  std::function<void(bool)> changed;
  void paint(Painter&, const Node&, const Matrix&, double) override {}
  std::string describe() const override { return "a check box"; }

  void set(bool value) {
    on = value;
    background.fill(on ? green : white).stroke(on ? green : edge, background.width() / 16);
    mark.visible(on);
  }
};
CheckBoxState* checkBoxStateOf(const Object& object) {
  return object.node() ? dynamic_cast<CheckBoxState*>(object.node()->content.get()) : nullptr;
}

}  // namespace

CheckBox checkBox(bool on, double size) {
  CheckBox box = group();
  auto state = std::make_unique<CheckBoxState>();
  state->background = roundedRectangle(size, size, size / 5).into(box);
  state->mark = group().into(box);
  double thick = size / 8;
  roundedRectangle(size * 0.32, thick, thick / 2).rotation(45).at(-size * 0.19, size * 0.1).into(state->mark);
  roundedRectangle(size * 0.62, thick, thick / 2)
      .rotation(-50)
      .at(size * 0.09, size * -0.01)
      .into(state->mark);
  state->set(on);
  box.node()->atRemoval.push_back([state = state.get()] { state->changed = nullptr; });
  box.node()->content = std::move(state);
  box.onTap([](const Tap& tap) {
    CheckBoxState* state = checkBoxStateOf(tap.target);
    state->set(!state->on);
    if (auto changed = state->changed) changed(state->on);
  });
  return box;
}

bool CheckBox::on() const {
  CheckBoxState* state = checkBoxStateOf(*this);
  return state && state->on;
}
const CheckBox& CheckBox::on(bool value) const {
  if (CheckBoxState* state = checkBoxStateOf(*this); state && exists()) state->set(value);
  return *this;
}
const CheckBox& CheckBox::onChange(std::function<void(bool)> changed) const {
  if (CheckBoxState* state = checkBoxStateOf(*this); state && exists()) state->changed = std::move(changed);
  return *this;
}

}  // namespace engine
