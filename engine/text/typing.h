// Keyboard input and input methods, for the window, alerts and tests.
#pragma once

#include "engine/touch/touch.h"

class QObject;

namespace engine {

// Handles a key of the keyboard, with the characters that it types in the user's layout. The focused field
// gets it first, then the key listeners. Returns true if it was used.
bool typeKey(const Key& key, std::string_view characters = {});

// Sets an exclusive key handler: it gets all keys, and fields and key listeners get none. An open alert needs
// this. An empty handler removes it.
void setExclusiveKeyHandler(std::function<void(const Key&)> handler);

// Returns the receiver of input method events, for the window's focusObject(). Null if no field has the
// focus, or while there is an exclusive key handler.
QObject* typingTarget();

const Object& focusedField();  // has the keyboard focus; empty if none has it

void finishWord();  // commits the text that an input method is still composing

bool canBeTypedInto(const Object& object);  // a field that isn't read-only

std::string keyName(int qtKey);  // Qt::Key_Left is "left"; empty for a key without a name

}  // namespace engine
