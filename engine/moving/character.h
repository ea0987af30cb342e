// Skeletal characters: bones that carry pictures, posed by named animations. The README describes the file
// format.
#pragma once

#include "engine/data/json.h"
#include "engine/stage/object.h"

namespace engine {

// Creates an attachment's picture from the picture's name in the character's file. If it returns an empty
// object, nothing is drawn.
using AttachmentPicture = std::function<Object(const std::string& pictureName)>;

// A character's group has its origin at the feet. The character only moves when its owner calls `step`.
class Character {
 public:
  explicit operator bool() const { return state != nullptr; }
  Group group() const;                              // for its position, scale, rotation and opacity
  void mirror(bool horizontally, bool vertically);  // independent of the group's scale

  // Starts an animation with a smooth transition from the current one. Returns false and does nothing if the
  // character doesn't have it.
  bool animate(const std::string& animation, bool loop = true);
  std::string animation() const;  // "" in the initial pose
  std::vector<std::string> animations() const;
  // Selects a set of pictures. A new character wears "default". Returns false and does nothing if the
  // character doesn't have this set.
  bool wear(const std::string& skin);
  void step(Ms time);  // advances the animation and draws the new pose
  void onEvent(std::function<void(const std::string& name)> happened);
  void remove();

  struct State;
  std::shared_ptr<State> state;
};

struct Mixing {
  Ms time = 200ms;  // the duration of the transition between two animations
};
// Creates a character from the text of its file. Throws an exception with a readable message if the text is
// invalid.
Character character(std::string_view json, AttachmentPicture picture, Mixing mixing = {});

}  // namespace engine
