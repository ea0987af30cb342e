// Skeletal characters: bones that carry pictures, posed by named animations. The files' fields stand in the
// README.
#pragma once

#include "engine/data/json.h"
#include "engine/stage/object.h"

namespace engine {

// Gives the picture of an attachment; an empty object leaves it undrawn.
using AttachmentPicture = std::function<Object(const std::string& attachment)>;

// Its group's origin is at the feet. It stands still until its owner moves it on, step by step.
class Character {
 public:
  explicit operator bool() const { return state != nullptr; }
  Group group() const;                      // place, scale, turn and fade it here
  void mirror(bool acrossX, bool acrossY);  // apart from the group's own scales

  // Mixes over from what it was doing. One that the character doesn't have changes nothing: false.
  bool animate(const std::string& animation, bool loop = true);
  std::string animation() const;  // "" when it stands in its first pose
  std::vector<std::string> animations() const;
  bool wear(const std::string& skin);  // another set of pictures; "default" is the first
  void step(Ms time);                  // moves it on and draws the new pose
  void onEvent(std::function<void(const std::string& name)> happened);
  void remove();

  struct State;
  std::shared_ptr<State> state;
};

struct Mixing {
  Ms time = 200ms;
};
// Throws with a plain message when the text is no skeleton.
Character character(std::string_view json, AttachmentPicture picture, Mixing mixing = {});

}  // namespace engine
