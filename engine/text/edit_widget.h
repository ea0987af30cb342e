// The editing part of a text field: its text, cursor, selection, clipboard and undo steps. It uses a Qt
// widget without a window: the field passes events to the widget, paints it on the stage, and scales it.
// Sizes and positions in this file are those of the unscaled widget, in pixels.
#pragma once

#include <QWidget>
#include <memory>

#include "engine/text/field.h"

class QLineEdit;
class QPainter;
class QTextEdit;

namespace engine {

class EditWidget {
 public:
  explicit EditWidget(const FieldStyle& style);

  QString text() const;
  void text(const QString& text);  // moves the cursor to the end and clears the undo steps
  void readOnly(bool value);
  void resize(int width, int height);
  void paint(QPainter& painter, bool hasFocus);

  QRect cursorBox() const;
  bool hasSelection() const;
  void selectAll();
  void selectWord();  // at the cursor
  void removeSelection();

  // These scroll a multi-line field. They do nothing for a field with a single line, which scrolls by itself:
  // with the focus it shows the cursor, and without the focus the beginning of the text.
  void scrollToTop();
  void scrollToCursor();

  struct Effect {
    bool isUsed;  // the event was accepted, and has changed the text, the cursor or the selection
    bool isTextChanged;
  };
  Effect deliver(QEvent& event);  // a key, a mouse event or an input method event
  bool answer(QEvent& query);     // a query of an input method

 private:
  int cursor() const;
  int anchor() const;  // the other end of the selection
  void select(int from, int to);
  void selectEmoji(bool isBefore);
  void moveOutOfEmoji(int from);

  std::unique_ptr<QWidget> widget_;
  QLineEdit* lineEdit_ = nullptr;  // the widget if it has one line, else null
  QTextEdit* textEdit_ = nullptr;  // the widget if it is multi-line, else null
};

}  // namespace engine
