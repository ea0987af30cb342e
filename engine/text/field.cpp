// A field uses one of Qt's editing widgets, which is never shown. The widget gets the keys, touches and input
// method events, and is painted to a picture on the stage.
#include "engine/text/field.h"

#include <QApplication>
#include <QInputMethod>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPainter>
#include <QProxyStyle>
#include <QRegularExpression>
#include <QScrollBar>
#include <QTextBlockFormat>
#include <QTextEdit>
#include <QValidator>
#include <QWindow>
#include <deque>
#include <set>

#include "engine/base/character_count.h"
#include "engine/base/events.h"
#include "engine/stage/node.h"
#include "engine/text/characters.h"
#include "engine/text/font.h"
#include "engine/text/typing.h"
#include "engine/time/time.h"

namespace engine {
namespace {

constexpr Ms blinkTime = 530ms;
constexpr Colour border{0.76, 0.65, 0.46}, accent{0.13, 0.45, 0.85}, selectionColour{0.2, 0.55, 1, 0.35};

struct TypingState {
  Field field;  // has the focus
  Timer blink;
  bool isCursorVisible = false;
  std::deque<std::unique_ptr<QEvent>> pendingEvents;  // of an input method, not yet delivered
  bool isFinishing = false;
  QString committedWord;       // the last word that finishWord() committed
  std::set<std::string> used;  // pressed keys that a field or an alert has used
  std::function<void(const Key&)> exclusiveHandler;
};
TypingState& typingState() {
  static TypingState current;
  return current;
}

// A style that is the same on every desktop, and without a cursor: the field paints its own.
QStyle* plainStyle() {
  struct Plain : QProxyStyle {
    Plain() : QProxyStyle("fusion") {}
    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* more) const override {
      return hint == SH_LineEdit_PasswordCharacter ? 0x2022
                                                   : QProxyStyle::styleHint(hint, option, widget, more);
    }
    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
      return metric == PM_TextCursorWidth ? 0 : QProxyStyle::pixelMetric(metric, option, widget);
    }
  };
  static auto* style = new Plain;
  return style;
}

// Validates one-line fields: replaces line feeds and tabs from the clipboard, limits the length, and allows
// only numbers on the number keyboard.
struct LineValidator : QValidator {
  bool onlyNumbers;
  std::size_t longest;
  LineValidator(QObject* parent, const FieldStyle& style)
      : QValidator(parent), onlyNumbers(style.keyboard == Keyboard::number), longest(style.longest) {}

  // Removes the excess from the text before the cursor, which was typed last. The rest of the line stays.
  void shorten(QString& text, int& cursor) const {
    if (longest == 0 || characterCount(text.toStdString()) <= longest) return;
    const QString behind = text.mid(cursor);
    std::size_t room = longest - std::min(longest, characterCount(behind.toStdString()));
    QString before;
    for (auto& character : characters(text.left(cursor).toStdString())) {
      if (characterCount(character) > room) break;
      room -= characterCount(character);
      before += QString::fromStdString(character);
    }
    text = before + behind;
    cursor = int(before.size());
  }

  State validate(QString& text, int& cursor) const override {
    // Other invisible characters stay: emoji and some scripts need them.
    static const QRegularExpression breaks("\\r\\n|[\\p{Cc}\\p{Zl}\\p{Zp}]");
    text.replace(breaks, " ");
    shorten(text, cursor);
    if (!onlyNumbers) return Acceptable;
    for (QChar& letter : text) {
      if (letter.isDigit())
        letter = QChar('0' + letter.digitValue());  // a Hindi keyboard has digits of its own
      else if (!QStringView(u"+-., ").contains(letter))
        return Invalid;
    }
    return Acceptable;
  }
};

class FieldContent : public Content, public QtSource {
 public:
  FieldStyle style;
  std::function<void(Input)> inputHandler;
  Node* node = nullptr;
  std::unique_ptr<QWidget> widget;
  QLineEdit* line = nullptr;    // set if it has one line
  QTextEdit* lines = nullptr;   // set if it has many
  bool isBeingRemoved = false;  // can't get the focus any more

  explicit FieldContent(FieldStyle how) : style(std::move(how)) {
    QFont font = letterFont(style.bold);
    if (style.lines) {
      widget.reset(lines = new QTextEdit);
      lines->setFrameStyle(0);
      lines->setAcceptRichText(false);
      lines->setPlaceholderText(QString::fromStdString(style.placeholder));
      lines->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
      lines->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
      lines->document()->setDocumentMargin(0);
    } else {
      widget.reset(line = new QLineEdit);
      line->setFrame(false);
      line->setPlaceholderText(QString::fromStdString(style.placeholder));
      line->setValidator(new LineValidator(line, style));
      if (style.masked) line->setEchoMode(QLineEdit::Password);
    }
    if (style.keyboard == Keyboard::exact) widget->setInputMethodHints(Qt::ImhNoPredictiveText);
    if (style.keyboard == Keyboard::email) widget->setInputMethodHints(Qt::ImhEmailCharactersOnly);
    if (style.keyboard == Keyboard::number) widget->setInputMethodHints(Qt::ImhPreferNumbers);
    if (style.keyboard == Keyboard::username)
      widget->setInputMethodHints(Qt::ImhNoAutoUppercase | Qt::ImhNoPredictiveText);
    widget->setStyle(plainStyle());
    widget->setFont(font);
    readOnly(style.readOnly);
    colour(style.colour);
    fit();
    write({});
  }

  // ---- Text and selection ----
  QString text() const { return line ? line->text() : lines->toPlainText(); }
  void write(const QString& text) {
    if (line) return line->setText(text);
    lines->setUndoRedoEnabled(false);  // so that the line height can't be undone
    lines->setPlainText(text);
    QTextBlockFormat format;
    format.setLineHeight(lineHeight * fontPixelSize, QTextBlockFormat::FixedHeight);
    QTextCursor all(lines->document());
    all.select(QTextCursor::Document);
    all.mergeBlockFormat(format);
    lines->setUndoRedoEnabled(true);
    lines->moveCursor(QTextCursor::End);
    if (!focused()) lines->verticalScrollBar()->setValue(0);  // see draw()
  }
  QVariant query(Qt::InputMethodQuery property) const { return widget->inputMethodQuery(property); }
  bool hasSelection() const { return line ? line->hasSelectedText() : lines->textCursor().hasSelection(); }
  void removeSelection() {
    if (line) return line->deselect();
    QTextCursor cursor = lines->textCursor();
    cursor.clearSelection();
    lines->setTextCursor(cursor);
  }

  // ---- Emoji: several UTF-16 units that are one visible character ----
  int cursor() const { return query(Qt::ImAbsolutePosition).toInt(); }
  static bool isOfEmoji(QChar letter) {
    return letter.isSurrogate() || QStringView(u"\u200d\ufe0f\u20e3").contains(letter);
  }
  // Returns the range of the character that contains this position or ends there.
  static std::pair<int, int> characterAt(const QString& text, int position) {
    int begin = 0, end = 0;
    for (auto& character : characters(text.toStdString())) {
      if (end >= position) break;
      begin = std::exchange(end, end + int(QString::fromStdString(character).size()));
    }
    return {begin, end};
  }
  void selectRange(int from, int to) {
    if (line) return from == to ? line->setCursorPosition(to) : line->setSelection(from, to - from);
    QTextCursor cursor = lines->textCursor();
    cursor.setPosition(from);
    cursor.setPosition(to, QTextCursor::KeepAnchor);
    lines->setTextCursor(cursor);
  }
  void selectEmoji(bool isBefore) {  // next to the cursor, to delete it as a whole
    const QString all = text();
    const int at = cursor(), neighbour = isBefore ? at - 1 : at;
    if (neighbour < 0 || neighbour >= all.size() || !isOfEmoji(all[neighbour]) || hasSelection() ||
        style.readOnly)
      return;
    const auto [begin, end] = characterAt(all, neighbour + 1);
    selectRange(isBefore ? begin : end, at);
  }
  // Next to Hindi letters Qt lets the cursor stop within an emoji.
  void moveOutOfEmoji(int from) {
    const QString all = text();
    const int at = cursor();
    if (at == 0 || at >= all.size() || !isOfEmoji(all[at])) return;
    const auto [begin, end] = characterAt(all, at);
    const int to = at < from ? begin : end;
    const int other =
        line ? line->selectionStart() + line->selectionEnd() - at : lines->textCursor().anchor();
    if (end != at) selectRange(hasSelection() ? other : to, to);
  }

  void readOnly(bool value) {
    style.readOnly = value;
    widget->setProperty("readOnly", value);
  }
  void colour(Colour colour) {
    style.colour = colour;
    QPalette palette;
    palette.setColor(QPalette::Base, Qt::transparent);
    palette.setColor(QPalette::Text, toQt(colour));
    palette.setColor(QPalette::PlaceholderText, toQt({colour.r, colour.g, colour.b, colour.a * 0.6}));
    palette.setColor(QPalette::Highlight, toQt(selectionColour));
    palette.setColor(QPalette::HighlightedText, Qt::black);
    widget->setPalette(palette);
  }

  // ---- Geometry: the widget has the fixed font size of letterFont(), and is scaled by unit() ----
  double unit() const { return style.size / fontPixelSize; }
  double inset() const { return style.background == clear ? 0 : std::min(10.0, style.height / 5); }
  double insetAbove() const { return style.lines ? inset() : 0; }
  void fit() {
    width = std::max(1.0, style.width - 2 * inset());
    height = std::max(1.0, style.height - 2 * insetAbove());
    widget->resize(int(width / unit()), int(height / unit()));
    for (QWidget* part : {widget.get(), lines ? lines->viewport() : nullptr}) {
      if (!part) continue;
      QResizeEvent resized(part->size(), {});  // a hidden widget doesn't get it from Qt
      QCoreApplication::sendEvent(part, &resized);
    }
  }
  void resized(Node& node) override {
    style.width = node.width;
    style.height = node.height;
    fit();
    changed();
  }
  void changed() {
    cachedTexture = nullptr;
    node->changed();
  }

  // ---- Events ----
  void notify(Input input) {
    Object alive(node);
    if (auto handler = inputHandler) guarded([&] { handler(input); });
  }

  // Delivers an event to the widget. Returns true if the widget used it.
  bool deliver(QEvent& event) {
    Object alive(node);  // a handler may remove the field
    auto state = [&] {
      return std::tuple(text(), query(Qt::ImAbsolutePosition).toInt(), query(Qt::ImAnchorPosition).toInt());
    };
    auto before = state();
    QWidget* target = lines && dynamic_cast<QMouseEvent*>(&event) ? lines->viewport() : widget.get();
    QCoreApplication::sendEvent(target, &event);
    moveOutOfEmoji(std::get<1>(before));
    auto after = state();
    changed();
    if (focused()) {
      showCursor();
      updateInputMethod();
    }
    if (std::get<0>(before) != std::get<0>(after)) notify(Input::editing);
    return event.isAccepted() && before != after;
  }
  bool focused() const { return typingState().field.node() == node; }

  bool touched(const Touch& touch) {
    if (touch.began()) {
      touch.capture();
      Field(Object(node)).focus();
      if (!focused()) return true;
      removeSelection();  // otherwise a finger on selected text would drag it
    }
    auto type = touch.began()   ? QEvent::MouseButtonPress
                : touch.ended() ? QEvent::MouseButtonRelease
                                : QEvent::MouseMove;
    auto [x, y] = touch.target.fromCanvas(touch.x, touch.y);
    QPointF position((x - inset()) / unit(), (y - insetAbove()) / unit());
    QMouseEvent event(type, position, position, touch.moved() ? Qt::NoButton : Qt::LeftButton,
                      touch.ended() ? Qt::NoButton : Qt::LeftButton, Qt::NoModifier);
    deliver(event);
    return true;
  }
  void tapped(const Tap& tap) {
    if (tap.count == 2 && line) {
      line->cursorWordBackward(false);
      line->cursorWordForward(true);
    }
    if (tap.count == 2 && lines) {
      QTextCursor cursor = lines->textCursor();
      cursor.select(QTextCursor::WordUnderCursor);
      lines->setTextCursor(cursor);
    }
    if (tap.count == 3) QMetaObject::invokeMethod(widget.get(), "selectAll");
    changed();
  }

  void showCursor() {
    auto& current = typingState();
    current.isCursorVisible = true;
    current.blink.cancel();
    current.blink = every(blinkTime, [this] {
      typingState().isCursorVisible = !typingState().isCursorVisible;
      node->changed();
    });
  }

  // Tells the input method where the field is, so that it opens its candidate window there.
  void updateInputMethod(Qt::InputMethodQueries queries = Qt::ImQueryInput) const {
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

  // ---- Painting ----
  void paint(Painter& painter, const Node& node, const Matrix& transform, double alpha) override {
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
    if (!focused() || !typingState().isCursorVisible || style.readOnly) return;
    QPointF middle = QRectF(query(Qt::ImCursorRectangle).toRect()).center() * unit();
    Shape cursor;
    cursor.width = std::max(1.5, style.size / 14);
    cursor.height = style.size * 1.1;
    cursor.fill = style.colour;
    painter.shape(
        cursor, textTransform * Matrix::shift(middle.x() - cursor.width / 2, middle.y() - cursor.height / 2),
        alpha, node.blend);
  }
  void draw(QPainter& painter) override {
    painter.scale(unit(), unit());
    // A long text shows its beginning while the field has no focus.
    int cursor = line ? line->cursorPosition() : 0;
    bool atRest = line && !focused() && !line->hasSelectedText();
    if (atRest) line->setCursorPosition(0);
    widget->render(&painter, {}, {}, QWidget::DrawChildren);
    if (atRest) line->setCursorPosition(cursor);
  }
  // The placeholder, or else the text, but never a password: this is also written to the log.
  std::string describe() const override {
    return !style.placeholder.empty() || style.masked ? style.placeholder : text().toStdString();
  }
};

FieldContent* fieldContentOf(const Object& object) {
  return object.node() ? dynamic_cast<FieldContent*>(object.node()->content.get()) : nullptr;
}
FieldContent* focusedContent() { return fieldContentOf(typingState().field); }

template <class Change>
const Field& change(const Field& field, Change change) {
  if (auto* content = fieldContentOf(field); content && field.exists()) {
    change(*content);
    content->changed();
  }
  return field;
}

// Delivers pending input method events to the field, before any later key or touch.
void deliverPending() {
  for (auto& pendingEvents = typingState().pendingEvents; !pendingEvents.empty();) {
    const auto next = std::move(pendingEvents.front());
    pendingEvents.pop_front();
    if (FieldContent* content = focusedContent()) content->deliver(*next);
  }
}

// Korean input methods commit a syllable again that finishWord() made them commit, into the next field. Text
// that is really typed is shown while it is composed.
bool isEcho(const QInputMethodEvent& event) {
  auto& current = typingState();
  const QString& word = event.commitString();
  if (!event.preeditString().isEmpty()) current.committedWord.clear();
  if (word.isEmpty()) return false;
  if (!current.isFinishing) return std::exchange(current.committedWord, "") == word;
  current.committedWord = word;
  return false;
}

// Passes the queries and events of input methods to the focused field. It is never destroyed.
struct InputMethodReceiver : QObject {
  bool event(QEvent* event) override {
    FieldContent* content = focusedContent();
    if (content && event->type() == QEvent::InputMethodQuery)
      return QCoreApplication::sendEvent(content->widget.get(), event);
    if (!content || event->type() != QEvent::InputMethod) return QObject::event(event);
    if (isEcho(*static_cast<QInputMethodEvent*>(event))) return true;
    typingState().pendingEvents.emplace_back(event->clone());
    typingState().isFinishing ? deliverPending() : post(deliverPending);
    return true;
  }
};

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
bool usedByField(const Key& key, std::string_view characters) {
  deliverPending();
  if (!key.down) return typingState().used.erase(key.name);
  FieldContent* content = focusedContent();
  if (!content || key.name == "escape" || key.name == "back" || key.name == "tab") return false;
  if (key.name == "enter" && content->line) {
    content->notify(Input::submitted);
    return false;
  }
  Qt::KeyboardModifiers held;
  held.setFlag(Qt::ShiftModifier, key.shift)
      .setFlag(Qt::ControlModifier, key.control)
      .setFlag(Qt::AltModifier, key.alt);
  auto typedText = QString::fromUtf8(characters.data(), qsizetype(characters.size()));
  bool writes = !typedText.isEmpty() && typedText[0].isPrint() && !content->style.readOnly;
  bool copies = key.control && key.name == "c" && content->hasSelection();
  if (key.name == "deleteBack" || key.name == "deleteForward") content->selectEmoji(key.name == "deleteBack");
  QKeyEvent event(QEvent::KeyPress, qtKey(key.name), held, typedText);
  bool used = content->deliver(event) || writes || copies;
  if (used) typingState().used.insert(key.name);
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
    // If this closes the alert, nobody else must get the key's release.
    if (key.down)
      typingState().used.insert(key.name);
    else
      typingState().used.erase(key.name);
    guarded([&] { exclusive(key); });
    return true;
  }
  return usedByField(key, characters) || keyEvent(key);
}

QObject* typingTarget() {
  static auto* target = new InputMethodReceiver;
  return typingState().field.exists() && !typingState().exclusiveHandler ? target : nullptr;
}

void finishWord() {
  if (!focusedContent() || std::exchange(typingState().isFinishing, true)) return;
  deliverPending();
  QGuiApplication::inputMethod()->commit();
  typingState().isFinishing = false;
}

void endTyping() {
  auto& current = typingState();
  const Field left = current.field;
  finishWord();
  FieldContent* content = focusedContent();
  if (!content || current.field != left) return;  // a handler has already changed the focus
  current.field = {};
  current.blink.cancel();
  content->removeSelection();
  content->changed();
  content->notify(Input::ended);
}

std::string Field::text() const {
  auto* content = fieldContentOf(*this);
  return content ? content->text().toStdString() : "";
}
const Field& Field::text(std::string_view value) const {
  return change(*this, [&](FieldContent& content) {
    content.write(QString::fromUtf8(value.data(), qsizetype(value.size())));
  });
}
const Field& Field::onInput(std::function<void(Input)> handler) const {
  return change(*this, [&](FieldContent& content) { content.inputHandler = std::move(handler); });
}
const Field& Field::focus() const {
  auto* content = fieldContentOf(*this);
  if (!content || !exists() || content->isBeingRemoved || focused()) return *this;
  endTyping();
  if (!exists() || typingState().field.exists()) return *this;  // changed by the other field's handler
  typingState().field = *this;
  if (content->lines) content->lines->ensureCursorVisible();
  content->showCursor();
  content->updateInputMethod(Qt::ImQueryAll);  // the last field may have had another keyboard
  if (canBeTypedInto(*this)) QGuiApplication::inputMethod()->show();
  content->changed();
  content->notify(Input::began);
  return *this;
}
bool Field::focused() const { return node() && typingState().field == *this; }
const Field& Field::selectAll() const {
  return change(*this,
                [](FieldContent& content) { QMetaObject::invokeMethod(content.widget.get(), "selectAll"); });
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
        if (up->keepsTyping || up == typingState().field.node()) return finishWord();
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
