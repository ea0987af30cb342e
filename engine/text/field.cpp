#include "engine/text/field.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QMouseEvent>
#include <QPainter>
#include <QWindow>

#include "engine/base/events.h"
#include "engine/text/field_content.h"
#include "engine/text/typing.h"

namespace engine {
namespace {

constexpr Ms blinkTime = 530ms;
constexpr Colour border{0.76, 0.65, 0.46}, accent{0.13, 0.45, 0.85};

}  // namespace

FieldContent::FieldContent(FieldStyle how) : style(std::move(how)), editor(style) {
  fit();
  write({});  // sets the line height
}

void FieldContent::write(const QString& text) {
  editor.text(text);
  if (!focused()) editor.scrollToTop();
}
void FieldContent::readOnly(bool value) {
  style.readOnly = value;
  editor.readOnly(value);
}
bool FieldContent::focused() const { return focusedField().node() == node; }
void FieldContent::changed() {
  cachedTexture = nullptr;
  node->changed();
}

// ---- Events ----
void FieldContent::notify(Input input) {
  Object alive(node);
  if (auto handler = inputHandler) guarded([&] { handler(input); });
}

bool FieldContent::deliver(QEvent& event) {
  Object alive(node);  // a handler may remove the field
  const auto effect = editor.deliver(event);
  changed();
  if (focused()) {
    showCursor();
    updateInputMethod();
  }
  if (effect.isTextChanged) notify(Input::editing);
  return effect.isUsed;
}

bool FieldContent::touched(const Touch& touch) {
  if (touch.began()) {
    touch.capture();
    editor.removeSelection();  // otherwise a finger on selected text would drag it
  }
  if (!touch.isCaptured()) return true;  // the finger went down elsewhere, and only passes over the field
  // A finger is never quite still. A tap must not select a letter, since typing would replace it. A mouse
  // moves less during a click, and can select a single narrow letter.
  const bool isMouse = touch.id == 0;
  isDragging_ = !touch.began() && (isDragging_ || touch.movedBy(isMouse ? 3 : tapSlack));
  if (touch.moved() && !isDragging_) return true;
  auto type = touch.began()   ? QEvent::MouseButtonPress
              : touch.ended() ? QEvent::MouseButtonRelease
                              : QEvent::MouseMove;
  auto [x, y] = touch.target.fromCanvas(touch.x, touch.y);
  QPointF position((x - inset()) / unit(), (y - insetAbove()) / unit());
  // Events that come from the mouse itself would start a timer when they leave the field. It would scroll and
  // select by the position of the desktop's pointer, which means nothing to a hidden widget.
  QMouseEvent event(type, position, position, position, touch.moved() ? Qt::NoButton : Qt::LeftButton,
                    touch.ended() ? Qt::NoButton : Qt::LeftButton, Qt::NoModifier,
                    Qt::MouseEventSynthesizedByApplication);
  deliver(event);
  // The field gets the focus after the event has moved the cursor. Otherwise it would scroll to the cursor's
  // old position, away from the touched one.
  if (touch.began()) Field(Object(node)).focus();
  if (touch.ended()) editor.scrollToCursor();  // the finger may have selected lines beyond the edge
  return true;
}
void FieldContent::tapped(const Tap& tap) {
  if (tap.count == 2) editor.selectWord();
  if (tap.count == 3) editor.selectAll();
  changed();
}

void FieldContent::updateInputMethod(Qt::InputMethodQueries queries) const {
  QWindow* window = QGuiApplication::focusWindow();
  if (!window) return;
  double x = window->width() / canvasWidth, y = window->height() / canvasHeight;
  const Matrix transform =
      Matrix::stretch(x, y) * node->toCanvas() * Matrix::pose(inset(), insetAbove(), 0, unit(), unit());
  auto* method = QGuiApplication::inputMethod();
  method->setInputItemTransform(
      {transform.a, transform.b, transform.c, transform.d, transform.tx, transform.ty});
  method->update(queries);
}

// ---- Size and painting ----
void FieldContent::fit() {
  width = std::max(1.0, style.width - 2 * inset());
  height = std::max(1.0, style.height - 2 * insetAbove());
  editor.resize(int(width / unit()), int(height / unit()));
}
void FieldContent::resized(Node& node) {
  style.width = node.width;
  style.height = node.height;
  fit();
  changed();
}

void FieldContent::showCursor() {
  isCursorVisible_ = true;
  blink_.cancel();
  blink_ = every(blinkTime, [this] {
    isCursorVisible_ = !isCursorVisible_;
    node->changed();
  });
}

void FieldContent::paint(Painter& painter, const Node& node, const Matrix& transform, double alpha) {
  if (style.background != clear) {
    Shape background;
    background.width = node.width;
    background.height = node.height;
    background.radius = std::min(10.0, node.height / 4);
    background.fill = style.background;
    background.stroke = focused() ? accent : border;
    background.strokeWidth = focused() ? 3 : 1.5;
    painter.shape(background, transform, alpha, node.blend);
  }
  Matrix textTransform = transform * Matrix::shift(inset(), insetAbove());
  painter.picture(*this, textTransform, {1, 1, 1, alpha}, node.blend);
  if (!focused() || !isCursorVisible_ || style.readOnly) return;
  QPointF middle = QRectF(editor.cursorBox()).center() * unit();
  Shape cursor;
  cursor.width = std::max(1.5, style.size / 14);
  cursor.height = style.size * 1.1;
  cursor.fill = style.colour;
  painter.shape(cursor,
                textTransform * Matrix::shift(middle.x() - cursor.width / 2, middle.y() - cursor.height / 2),
                alpha, node.blend);
}
void FieldContent::draw(QPainter& painter) {
  painter.scale(unit(), unit());
  editor.paint(painter, focused());
}

// Returns the placeholder, or the text if the field has no placeholder. Never returns a password, because the
// description is also written to the log.
std::string FieldContent::describe() const {
  return !style.placeholder.empty() || style.masked ? style.placeholder : editor.text().toStdString();
}

// ---- Field, the handle to a text field on the stage ----
FieldContent* fieldContentOf(const Object& object) {
  return object.node() ? dynamic_cast<FieldContent*>(object.node()->content.get()) : nullptr;
}

namespace {

template <class Change>
const Field& change(const Field& field, Change change) {
  if (auto* content = fieldContentOf(field); content && field.exists()) {
    change(*content);
    content->changed();
  }
  return field;
}

}  // namespace

std::string Field::text() const {
  auto* content = fieldContentOf(*this);
  return content ? content->editor.text().toStdString() : "";
}
const Field& Field::text(std::string_view value) const {
  return change(*this, [&](FieldContent& content) {
    content.write(QString::fromUtf8(value.data(), qsizetype(value.size())));
  });
}
const Field& Field::onInput(std::function<void(Input)> handler) const {
  return change(*this, [&](FieldContent& content) { content.inputHandler = std::move(handler); });
}
const Field& Field::selectAll() const {
  return change(*this, [](FieldContent& content) { content.editor.selectAll(); });
}
const Field& Field::readOnly(bool value) const {
  return change(*this, [&](FieldContent& content) { content.readOnly(value); });
}

bool canBeTypedInto(const Object& object) {
  const FieldContent* field = fieldContentOf(object);
  return field && !field->style.readOnly;
}

Field field(FieldStyle style) {
  [[maybe_unused]] static const bool isRegistered = [] {
    onBeforePress([](const Object& pressed) {
      for (Node* up = pressed.node(); up; up = up->parent)
        if (up->keepsTyping || up == focusedField().node()) return finishWord();
      endTyping();
    });
    return true;
  }();

  auto newContent = std::make_unique<FieldContent>(std::move(style));
  FieldContent* content = newContent.get();
  Field field = createNode(std::move(newContent), content->style.width, content->style.height);
  content->node = field.node();
  content->node->atRemoval.push_back([content] {
    content->isBeingRemoved = true;
    if (content->focused()) endTyping();
    content->inputHandler = nullptr;
  });
  field.onTouch([content](const Touch& touch) { return content->touched(touch); });
  field.onTap([content](const Tap& tap) { content->tapped(tap); });
  return field;
}

}  // namespace engine
