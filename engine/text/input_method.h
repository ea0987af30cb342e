// Receives text from input methods, such as Korean syllables or suggested words. For the files of this
// folder.
#pragma once

class QObject;

namespace engine {

// Returns the object that passes the queries and events of input methods on to the focused field. It is never
// destroyed.
QObject* inputMethodReceiver();

// Events of input methods are queued and reach the field later. This delivers the queued ones now, before a
// key or a touch that came after them.
void deliverInputMethodEvents();

}  // namespace engine
