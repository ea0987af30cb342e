// Receives text from input methods, such as Korean syllables or suggested words. For the files of this
// folder.
#pragma once

class QObject;

namespace engine {

// Returns the object that passes the queries and events of input methods on to the focused field. It is never
// destroyed.
QObject* inputMethodReceiver();

// Events of input methods are queued and reach the field later. This function delivers them at once. Call it
// before a later key or touch is handled, so that all input reaches the field in the right order.
void deliverInputMethodEvents();

}  // namespace engine
