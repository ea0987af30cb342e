// Editable text fields: objects like any other, in their place in the drawing order, with the editing that
// people know from their system (cursor, selection, clipboard, undo, input methods).
#pragma once

#include "engine/text/text.h"

namespace engine {

enum class Keyboard {
  text,
  exact,  // as text, but it offers no words: it would set a space behind them
  email,
  number,
  username
};

struct FieldStyle {
  double width = 200, height = 40;
  double size = 25;
  std::string placeholder{};
  std::size_t longest = 0;  // in letters, of one line: it takes no more; 0: as many as one likes
  bool lines = false;       // many lines; Return then makes a new one
  bool masked = false;      // a password
  bool bold = false;
  Keyboard keyboard = Keyboard::text;
  bool readOnly = false;
  Colour colour = black;
  Colour ground = white;  // `clear` for none
};

enum class Input {
  began,
  editing,    // the new text is already there
  submitted,  // Return: it ends nothing by itself
  ended
};

class Field : public Object {
 public:
  Field() = default;
  Field(const Object& object) : Object(object) {}

  std::string text() const;
  const Field& text(std::string_view value) const;  // raises no event and leaves the cursor at the end
  const Field& onInput(std::function<void(Input)> handler) const;
  const Field& focus() const;  // the keyboard writes here
  bool focused() const;
  const Field& selectAll() const;
  const Field& readOnly(bool value) const;
};

Field field(FieldStyle style = {});

void endTyping();  // takes the keyboard away from every field

}  // namespace engine
