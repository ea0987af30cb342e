// Editable text fields: objects with a z-order like any other, with the editing that people know from their
// system (cursor, selection, clipboard, undo, input methods).
#pragma once

#include "engine/text/text.h"

namespace engine {

enum class Keyboard {
  text,
  exact,  // as text, but without word suggestions, which would add a space
  email,
  number,
  username
};

struct FieldStyle {
  double width = 200, height = 40;
  double size = 25;
  std::string placeholder{};
  std::size_t maxLength = 0;  // the maximum length of a one-line field, in code points; 0: no limit
  bool multiLine = false;     // Return starts a new line
  bool masked = false;        // a password
  bool bold = false;
  Keyboard keyboard = Keyboard::text;
  bool readOnly = false;
  Colour colour = black;
  Colour background = white;  // `clear` for none
};

enum class Input {
  began,
  editing,    // the text has changed
  submitted,  // Return was pressed; the field keeps the focus
  ended
};

class Field : public Object {
 public:
  Field() = default;
  Field(const Object& object) : Object(object) {}

  std::string text() const;
  const Field& text(std::string_view value) const;  // calls no handler; the cursor is at the end
  const Field& onInput(std::function<void(Input)> handler) const;
  const Field& focus() const;  // gives it the keyboard focus
  bool focused() const;
  const Field& selectAll() const;
  const Field& readOnly(bool value) const;
};

Field field(FieldStyle style = {});

void endTyping();  // removes the focus from the current field

}  // namespace engine
