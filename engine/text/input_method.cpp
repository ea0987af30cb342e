#include "engine/text/input_method.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <deque>

#include "engine/base/events.h"
#include "engine/text/field_content.h"
#include "engine/text/typing.h"

namespace engine {
namespace {

struct Composition {
  std::deque<std::unique_ptr<QEvent>> pendingEvents;  // not yet delivered
  bool isFinishing = false;                           // finishWord() is running
  QString committedWord;                              // the last word that finishWord() committed
};
Composition& composition() {
  static Composition current;
  return current;
}

FieldContent* focusedContent() { return fieldContentOf(focusedField()); }

// Returns true if an input method commits the same word twice by mistake. Korean input methods commit a
// word when finishWord() is called, and then again into the next text field. If the user really types the
// word again, it first arrives as preedit text.
bool isEcho(const QInputMethodEvent& event) {
  auto& current = composition();
  const QString& word = event.commitString();
  if (!event.preeditString().isEmpty()) current.committedWord.clear();
  if (word.isEmpty()) return false;
  if (!current.isFinishing) return std::exchange(current.committedWord, "") == word;
  current.committedWord = word;
  return false;
}

struct Receiver : QObject {
  bool event(QEvent* event) override {
    FieldContent* content = focusedContent();
    if (content && event->type() == QEvent::InputMethodQuery) return content->editor.answer(*event);
    if (!content || event->type() != QEvent::InputMethod) return QObject::event(event);
    if (isEcho(*static_cast<QInputMethodEvent*>(event))) return true;
    composition().pendingEvents.emplace_back(event->clone());
    composition().isFinishing ? deliverInputMethodEvents() : post(deliverInputMethodEvents);
    return true;
  }
};

}  // namespace

QObject* inputMethodReceiver() {
  static auto* receiver = new Receiver;
  return receiver;
}

void deliverInputMethodEvents() {
  for (auto& pendingEvents = composition().pendingEvents; !pendingEvents.empty();) {
    const auto next = std::move(pendingEvents.front());
    pendingEvents.pop_front();
    if (FieldContent* content = focusedContent()) content->deliver(*next);
  }
}

void finishWord() {
  if (!focusedContent() || std::exchange(composition().isFinishing, true)) return;
  deliverInputMethodEvents();
  QGuiApplication::inputMethod()->commit();
  composition().isFinishing = false;
}

}  // namespace engine
