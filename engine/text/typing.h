// What few need to know of fields and of the one that is being typed into.
#pragma once

#include "engine/touch/touch.h"

class QObject;

namespace engine {

// A key of the keyboard, with the characters that it writes in the user's layout. The field that is typed
// into gets it first; what it has no use for goes on to the key listeners. True when somebody has taken it.
bool typeKey(const Key& key, std::string_view characters = {});

// While this is set, it alone hears the keys: an open alert.
void keysGoOnlyTo(std::function<void(const Key&)> handler);

// Takes the events of input methods: what the window's focusObject() returns. Null while nobody types into a
// field.
QObject* typingTarget();

void finishWord();  // what an input method is still composing goes into its field

bool canBeTypedInto(const Object& object);  // a field that isn't only read

std::string keyName(int qtKey);  // Qt::Key_Left is "left"; empty for a key without a name

}  // namespace engine
