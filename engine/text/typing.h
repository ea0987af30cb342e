// What the window and tests need of the field that is being typed into.
#pragma once

#include "engine/touch/touch.h"

class QObject;

namespace engine {

// A key, with the characters that it writes (as the keyboard's layout has it). True: the field had a use for it, and
// nobody else hears of it; else it goes on to the key listeners.
bool typeKey(const Key& key, std::string_view characters);

// Takes the events of input methods: what the window's focusObject() returns. Null while no field has the focus.
QObject* typingTarget();

std::string keyName(int qtKey);  // Qt::Key_Left is "left"; empty for a key without a name

}  // namespace engine
