// The content of a text field: paints the text, the frame and the cursor, and handles touches.
#pragma once

#include "engine/stage/node.h"
#include "engine/text/edit_widget.h"
#include "engine/text/font.h"
#include "engine/time/time.h"
#include "engine/touch/touch.h"

namespace engine {

class FieldContent : public Content, public QtSource {
 public:
  FieldStyle style;
  EditWidget editor;
  std::function<void(Input)> inputHandler;
  Node* node = nullptr;         // the node that has this content; null until the node is created
  bool isBeingRemoved = false;  // can't get the focus any more

  explicit FieldContent(FieldStyle style);

  void write(const QString& text);
  void readOnly(bool value);
  bool focused() const;
  void notify(Input input);  // calls the input handler, which may remove the field
  // Passes the event to the editor, and returns whether the editor has used it. May call the input handler.
  bool deliver(QEvent& event);
  void changed();  // requests a repaint

  void showCursor();  // and starts its blinking
  void stopBlinking() { blink_.cancel(); }
  // Tells the input method where the field is, so that it opens its candidate window there.
  void updateInputMethod(Qt::InputMethodQueries queries = Qt::ImQueryInput) const;

  bool touched(const Touch& touch);
  void tapped(const Tap& tap);

  void resized(Node& node) override;
  void paint(Painter& painter, const Node& node, const Matrix& transform, double alpha) override;
  void draw(QPainter& painter) override;
  std::string describe() const override;

 private:
  // The editor has the fixed font size of letterFont(), and is scaled by unit().
  double unit() const { return style.size / fontPixelSize; }
  double inset() const { return style.background == clear ? 0 : std::min(10.0, style.height / 5); }
  double insetAbove() const { return style.multiLine ? inset() : 0; }
  void fit();

  Timer blink_;
  bool isCursorVisible_ = false;
  bool isDragging_ = false;  // the finger has moved too far for a tap, and selects text
};

FieldContent* fieldContentOf(const Object& object);  // null if it isn't a field

}  // namespace engine
