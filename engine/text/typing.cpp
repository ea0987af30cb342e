// Stores which field has the keyboard focus. Passes each key to the open alert, to this field, or to the key
// listeners.
#include "engine/text/typing.h"

#include <QKeyEvent>
#include <set>

#include "engine/base/events.h"
#include "engine/text/field_content.h"
#include "engine/text/input_method.h"

namespace engine {
namespace {

struct TypingState {
  Field field;                     // has the focus
  std::set<std::string> usedKeys;  // pressed keys that a field or an alert has used
  std::function<void(const Key&)> exclusiveHandler;
};
TypingState& typingState() {
  static TypingState current;
  return current;
}

struct KeyName {
  const char* name;
  int key;
};
constexpr KeyName keyNames[] = {
    {"left", Qt::Key_Left},
    {"right", Qt::Key_Right},
    {"up", Qt::Key_Up},
    {"down", Qt::Key_Down},
    {"home", Qt::Key_Home},
    {"end", Qt::Key_End},
    {"pageUp", Qt::Key_PageUp},
    {"pageDown", Qt::Key_PageDown},
    {"enter", Qt::Key_Return},
    {"enter", Qt::Key_Enter},
    {"escape", Qt::Key_Escape},
    {"back", Qt::Key_Back},
    {"tab", Qt::Key_Tab},
    {"tab", Qt::Key_Backtab},
    {"space", Qt::Key_Space},
    {"deleteBack", Qt::Key_Backspace},
    {"deleteForward", Qt::Key_Delete},
    {"control", Qt::Key_Control},
    {"shift", Qt::Key_Shift},
    {"alt", Qt::Key_Alt},
};

int qtKey(const std::string& name) {
  if (name.size() == 1) return std::toupper(static_cast<unsigned char>(name[0]));
  for (auto& row : keyNames)
    if (name == row.name) return row.key;
  return 0;
}

// Offers a key to the focused field. Returns false if the key listeners should get it.
bool deliverToField(const Key& key, std::string_view characters) {
  deliverInputMethodEvents();
  if (!key.down) return typingState().usedKeys.erase(key.name);
  FieldContent* content = fieldContentOf(focusedField());
  if (!content || key.name == "escape" || key.name == "back" || key.name == "tab") return false;
  if (key.name == "enter" && !content->style.multiLine) {
    content->notify(Input::submitted);
    return false;
  }
  Qt::KeyboardModifiers held;
  held.setFlag(Qt::ShiftModifier, key.shift)
      .setFlag(Qt::ControlModifier, key.control)
      .setFlag(Qt::AltModifier, key.alt);
  auto typedText = QString::fromUtf8(characters.data(), qsizetype(characters.size()));
  bool writes = !typedText.isEmpty() && typedText[0].isPrint() && !content->style.readOnly;
  bool copies = key.control && key.name == "c" && content->editor.hasSelection();
  QKeyEvent event(QEvent::KeyPress, qtKey(key.name), held, typedText);
  bool used = content->deliver(event) || writes || copies;
  if (used) typingState().usedKeys.insert(key.name);
  return used;
}

}  // namespace

std::string keyName(int key) {
  for (auto& row : keyNames)
    if (key == row.key) return row.name;
  return key > ' ' && key < 127 ? std::string(1, char(std::tolower(key))) : "";
}

void setExclusiveKeyHandler(std::function<void(const Key&)> handler) {
  if (handler) finishWord();
  typingState().exclusiveHandler = std::move(handler);
}

bool typeKey(const Key& key, std::string_view characters) {
  if (auto exclusive = typingState().exclusiveHandler) {
    // The exclusive handler belongs to an alert. If this key closes the alert, nobody else must be told when
    // the key is released.
    if (key.down)
      typingState().usedKeys.insert(key.name);
    else
      typingState().usedKeys.erase(key.name);
    guarded([&] { exclusive(key); });
    return true;
  }
  return deliverToField(key, characters) || keyEvent(key);
}

QObject* typingTarget() {
  return focusedField().exists() && !typingState().exclusiveHandler ? inputMethodReceiver() : nullptr;
}

// ---- The focus ----
const Object& focusedField() { return typingState().field; }
bool Field::focused() const { return node() && focusedField() == *this; }

const Field& Field::focus() const {
  auto* content = fieldContentOf(*this);
  if (!content || !exists() || content->isBeingRemoved || focused()) return *this;
  endTyping();
  // The previous field's handler may have removed this field, or given the focus to another one.
  if (!exists() || focusedField().exists()) return *this;
  typingState().field = *this;
  content->editor.scrollToCursor();
  content->showCursor();
  content->updateInputMethod(Qt::ImQueryAll);  // this field may need another on-screen keyboard
  content->changed();
  content->notify(Input::began);
  return *this;
}

void endTyping() {
  const Object left = focusedField();
  finishWord();
  FieldContent* content = fieldContentOf(focusedField());
  if (!content || focusedField() != left) return;  // a handler has already changed the focus
  typingState().field = {};
  content->stopBlinking();
  content->editor.removeSelection();
  content->changed();
  content->notify(Input::ended);
}

}  // namespace engine
