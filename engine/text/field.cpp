// A field is one of Qt's editing widgets that is never shown: it is fed with keys, touches and input methods,
// and its picture stands on the stage like any other.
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

#include "engine/base/events.h"
#include "engine/base/letters.h"
#include "engine/stage/node.h"
#include "engine/text/characters.h"
#include "engine/text/font.h"
#include "engine/text/typing.h"
#include "engine/time/time.h"

namespace engine {
namespace {

constexpr Ms blinkTime = 530ms;
constexpr Colour border{0.76, 0.65, 0.46}, accent{0.13, 0.45, 0.85}, marked{0.2, 0.55, 1, 0.35};

struct Typing {
  Field field;  // that has the focus
  Timer blink;
  bool cursorShows = false;
  std::deque<std::unique_ptr<QEvent>> written;  // by an input method, and not yet in the field
  bool isFinishing = false;
  QString finished;            // the last word that an input method had to finish at once
  std::set<std::string> used;  // keys that are down, and which the field has used
  std::function<void(const Key&)> onlyHearer;
};
Typing& typing() {
  static Typing now;
  return now;
}

// The same on every desktop, and without a cursor: the field paints that itself.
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

// What may stand in one line: no line feed or tab from the clipboard, no more letters than it takes, and only
// numbers on their keyboard.
struct Allowed : QValidator {
  bool onlyNumbers;
  std::size_t longest;
  Allowed(QObject* parent, const FieldStyle& style)
      : QValidator(parent), onlyNumbers(style.keyboard == Keyboard::number), longest(style.longest) {}

  // What came last stands before the cursor: the rest of the line stays.
  void shorten(QString& text, int& cursor) const {
    if (longest == 0 || letters(text.toStdString()) <= longest) return;
    const QString behind = text.mid(cursor);
    std::size_t room = longest - std::min(longest, letters(behind.toStdString()));
    QString before;
    for (auto& character : characters(text.left(cursor).toStdString())) {
      if (letters(character) > room) break;
      room -= letters(character);
      before += QString::fromStdString(character);
    }
    text = before + behind;
    cursor = int(before.size());
  }

  State validate(QString& text, int& cursor) const override {
    // Other letters that nobody sees stay: emoji and some scripts need them.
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

class Entry : public Content, public Lettering {
 public:
  FieldStyle style;
  std::function<void(Input)> heard;
  Node* node = nullptr;
  std::unique_ptr<QWidget> widget;
  QLineEdit* line = nullptr;  // one of the two
  QTextEdit* lines = nullptr;
  bool leaving = false;  // it is being removed, and takes no focus any more

  explicit Entry(FieldStyle how) : style(std::move(how)) {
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
      line->setValidator(new Allowed(line, style));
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

  // ---- What it holds ----
  QString text() const { return line ? line->text() : lines->toPlainText(); }
  void write(const QString& text) {
    if (line) return line->setText(text);
    lines->setUndoRedoEnabled(false);  // the height of its lines is nothing to undo
    lines->setPlainText(text);
    QTextBlockFormat format;
    format.setLineHeight(lineHeight * letterHeight, QTextBlockFormat::FixedHeight);
    QTextCursor all(lines->document());
    all.select(QTextCursor::Document);
    all.mergeBlockFormat(format);
    lines->setUndoRedoEnabled(true);
    lines->moveCursor(QTextCursor::End);
    if (!focused()) lines->verticalScrollBar()->setValue(0);  // see draw()
  }
  QVariant ask(Qt::InputMethodQuery query) const { return widget->inputMethodQuery(query); }
  bool hasMarked() const { return line ? line->hasSelectedText() : lines->textCursor().hasSelection(); }
  void markNothing() {
    if (line) return line->deselect();
    QTextCursor cursor = lines->textCursor();
    cursor.clearSelection();
    lines->setTextCursor(cursor);
  }

  // ---- Emoji: several letters that only together are something to see ----
  int cursor() const { return ask(Qt::ImAbsolutePosition).toInt(); }
  static bool isOfEmoji(QChar letter) {
    return letter.isSurrogate() || QStringView(u"\u200d\ufe0f\u20e3").contains(letter);
  }
  // The character that reaches up to a place, or beyond it.
  static std::pair<int, int> characterAt(const QString& text, int place) {
    int begin = 0, end = 0;
    for (auto& character : characters(text.toStdString())) {
      if (end >= place) break;
      begin = std::exchange(end, end + int(QString::fromStdString(character).size()));
    }
    return {begin, end};
  }
  void mark(int from, int to) {
    if (line) return from == to ? line->setCursorPosition(to) : line->setSelection(from, to - from);
    QTextCursor cursor = lines->textCursor();
    cursor.setPosition(from);
    cursor.setPosition(to, QTextCursor::KeepAnchor);
    lines->setTextCursor(cursor);
  }
  void markEmoji(bool isBefore) {  // beside the cursor, to be deleted whole
    const QString all = text();
    const int at = cursor(), beside = isBefore ? at - 1 : at;
    if (beside < 0 || beside >= all.size() || !isOfEmoji(all[beside]) || hasMarked() || style.readOnly)
      return;
    const auto [begin, end] = characterAt(all, beside + 1);
    mark(isBefore ? begin : end, at);
  }
  // Beside Hindi letters Qt lets the cursor stop within one.
  void leaveEmoji(int from) {
    const QString all = text();
    const int at = cursor();
    if (at == 0 || at >= all.size() || !isOfEmoji(all[at])) return;
    const auto [begin, end] = characterAt(all, at);
    const int to = at < from ? begin : end;
    const int other =
        line ? line->selectionStart() + line->selectionEnd() - at : lines->textCursor().anchor();
    if (end != at) mark(hasMarked() ? other : to, to);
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
    palette.setColor(QPalette::Highlight, toQt(marked));
    palette.setColor(QPalette::HighlightedText, Qt::black);
    widget->setPalette(palette);
  }

  // ---- Where it stands: the widget is as large in its pixels as its letters are ----
  double unit() const { return style.size / letterHeight; }
  double inset() const { return style.ground == clear ? 0 : std::min(10.0, style.height / 5); }
  double insetAbove() const { return style.lines ? inset() : 0; }
  void fit() {
    width = std::max(1.0, style.width - 2 * inset());
    height = std::max(1.0, style.height - 2 * insetAbove());
    widget->resize(int(width / unit()), int(height / unit()));
    for (QWidget* part : {widget.get(), lines ? lines->viewport() : nullptr}) {
      if (!part) continue;
      QResizeEvent resized(part->size(), {});  // a hidden widget isn't told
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
    kept = nullptr;
    node->changed();
  }

  // ---- Events ----
  void tell(Input input) {
    Object alive(node);
    if (auto handler = heard) guarded([&] { handler(input); });
  }

  // True when the widget had a use for the event.
  bool feed(QEvent& event) {
    Object alive(node);  // a handler may remove the field
    auto state = [&] {
      return std::tuple(text(), ask(Qt::ImAbsolutePosition).toInt(), ask(Qt::ImAnchorPosition).toInt());
    };
    auto before = state();
    QWidget* target = lines && dynamic_cast<QMouseEvent*>(&event) ? lines->viewport() : widget.get();
    QCoreApplication::sendEvent(target, &event);
    leaveEmoji(std::get<1>(before));
    auto after = state();
    changed();
    if (focused()) {
      showCursor();
      tellInputMethod();
    }
    if (std::get<0>(before) != std::get<0>(after)) tell(Input::editing);
    return event.isAccepted() && before != after;
  }
  bool focused() const { return typing().field.node() == node; }

  bool touched(const Touch& touch) {
    if (touch.began()) {
      touch.hold();
      Field(Object(node)).focus();
      if (!focused()) return true;
      markNothing();  // else a finger on marked text would drag it away
    }
    auto type = touch.began()   ? QEvent::MouseButtonPress
                : touch.ended() ? QEvent::MouseButtonRelease
                                : QEvent::MouseMove;
    auto [x, y] = touch.target.fromCanvas(touch.x, touch.y);
    QPointF place((x - inset()) / unit(), (y - insetAbove()) / unit());
    QMouseEvent event(type, place, place, touch.moved() ? Qt::NoButton : Qt::LeftButton,
                      touch.ended() ? Qt::NoButton : Qt::LeftButton, Qt::NoModifier);
    feed(event);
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
    auto& now = typing();
    now.cursorShows = true;
    now.blink.cancel();
    now.blink = every(blinkTime, [this] {
      typing().cursorShows = !typing().cursorShows;
      node->changed();
    });
  }

  // Where its window of choices shall stand.
  void tellInputMethod(Qt::InputMethodQueries news = Qt::ImQueryInput) const {
    QWindow* window = QGuiApplication::focusWindow();
    if (!window) return;
    double x = window->width() / canvasWidth, y = window->height() / canvasHeight;
    const Matrix place =
        Matrix::stretch(x, y) * node->toCanvas() * Matrix::pose(inset(), insetAbove(), 0, unit(), unit());
    auto* method = QGuiApplication::inputMethod();
    method->setInputItemTransform({place.a, place.b, place.c, place.d, place.tx, place.ty});
    method->update(news);
  }

  // ---- Looks ----
  void paint(Painter& painter, const Node& node, const Matrix& place, double alpha) override {
    if (style.ground != clear) {
      Shape ground;
      ground.width = node.width;
      ground.height = node.height;
      ground.radius = std::min(10.0, node.height / 4);
      ground.fill = style.ground;
      ground.stroke = focused() ? accent : border;
      ground.strokeWidth = focused() ? 3 : 1.5;
      painter.shape(ground, place, alpha, node.blend);
    }
    Matrix inside = place * Matrix::shift(inset(), insetAbove());
    painter.picture(*this, inside, {1, 1, 1, alpha}, node.blend);
    if (!focused() || !typing().cursorShows || style.readOnly) return;
    QPointF middle = QRectF(ask(Qt::ImCursorRectangle).toRect()).center() * unit();
    Shape cursor;
    cursor.width = std::max(1.5, style.size / 14);
    cursor.height = style.size * 1.1;
    cursor.fill = style.colour;
    painter.shape(cursor,
                  inside * Matrix::shift(middle.x() - cursor.width / 2, middle.y() - cursor.height / 2),
                  alpha, node.blend);
  }
  void draw(QPainter& painter) override {
    painter.scale(unit(), unit());
    // A long text shows its beginning until one types there.
    int cursor = line ? line->cursorPosition() : 0;
    bool atRest = line && !focused() && !line->hasSelectedText();
    if (atRest) line->setCursorPosition(0);
    widget->render(&painter, {}, {}, QWidget::DrawChildren);
    if (atRest) line->setCursorPosition(cursor);
  }
  // Its label, for a masked field nothing else: this also gets into log lines.
  std::string describe() const override {
    return !style.placeholder.empty() || style.masked ? style.placeholder : text().toStdString();
  }
};

Entry* entry(const Object& object) {
  return object.node() ? dynamic_cast<Entry*>(object.node()->content.get()) : nullptr;
}
Entry* typingEntry() { return entry(typing().field); }

template <class Change>
const Field& change(const Field& field, Change change) {
  if (auto* inside = entry(field); inside && field.exists()) {
    change(*inside);
    inside->changed();
  }
  return field;
}

// What an input method has written stands in its field before a later key or touch comes.
void takeWritten() {
  for (auto& written = typing().written; !written.empty();) {
    const auto next = std::move(written.front());
    written.pop_front();
    if (Entry* inside = typingEntry()) inside->feed(*next);
  }
}

// Korean keyboards write a syllable once more that they had to finish, into whatever field is next. What is
// meant shows as it is composed.
bool isEcho(const QInputMethodEvent& event) {
  auto& now = typing();
  const QString& word = event.commitString();
  if (!event.preeditString().isEmpty()) now.finished.clear();
  if (word.isEmpty()) return false;
  if (!now.isFinishing) return std::exchange(now.finished, "") == word;
  now.finished = word;
  return false;
}

// Passes on what input methods ask and write. It outlives every field.
struct Target : QObject {
  bool event(QEvent* event) override {
    Entry* inside = typingEntry();
    if (inside && event->type() == QEvent::InputMethodQuery)
      return QCoreApplication::sendEvent(inside->widget.get(), event);
    if (!inside || event->type() != QEvent::InputMethod) return QObject::event(event);
    if (isEcho(*static_cast<QInputMethodEvent*>(event))) return true;
    typing().written.emplace_back(event->clone());
    typing().isFinishing ? takeWritten() : post(takeWritten);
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

// What is typed into a field stays there. The rest is for the key listeners too.
bool usedByField(const Key& key, std::string_view characters) {
  takeWritten();
  if (!key.down) return typing().used.erase(key.name);
  Entry* inside = typingEntry();
  if (!inside || key.name == "escape" || key.name == "back" || key.name == "tab") return false;
  if (key.name == "enter" && inside->line) {
    inside->tell(Input::submitted);
    return false;
  }
  Qt::KeyboardModifiers held;
  held.setFlag(Qt::ShiftModifier, key.shift)
      .setFlag(Qt::ControlModifier, key.control)
      .setFlag(Qt::AltModifier, key.alt);
  auto written = QString::fromUtf8(characters.data(), qsizetype(characters.size()));
  bool writes = !written.isEmpty() && written[0].isPrint() && !inside->style.readOnly;
  bool copies = key.control && key.name == "c" && inside->hasMarked();
  if (key.name == "deleteBack" || key.name == "deleteForward") inside->markEmoji(key.name == "deleteBack");
  QKeyEvent event(QEvent::KeyPress, qtKey(key.name), held, written);
  bool used = inside->feed(event) || writes || copies;
  if (used) typing().used.insert(key.name);
  return used;
}

}  // namespace

std::string keyName(int key) {
  for (auto& row : keyNames)
    if (key == row.key) return row.name;
  return key > ' ' && key < 127 ? std::string(1, char(std::tolower(key))) : "";
}

void keysGoOnlyTo(std::function<void(const Key&)> handler) {
  if (handler) finishWord();
  typing().onlyHearer = std::move(handler);
}

bool typeKey(const Key& key, std::string_view characters) {
  if (auto hearer = typing().onlyHearer) {
    // When this closes the alert, the key's way up is for nobody else either.
    if (key.down)
      typing().used.insert(key.name);
    else
      typing().used.erase(key.name);
    guarded([&] { hearer(key); });
    return true;
  }
  return usedByField(key, characters) || keyEvent(key);
}

QObject* typingTarget() {
  static auto* target = new Target;
  return typing().field.exists() && !typing().onlyHearer ? target : nullptr;
}

void finishWord() {
  if (!typingEntry() || std::exchange(typing().isFinishing, true)) return;
  takeWritten();
  QGuiApplication::inputMethod()->commit();
  typing().isFinishing = false;
}

void endTyping() {
  auto& now = typing();
  const Field left = now.field;
  finishWord();
  Entry* inside = typingEntry();
  if (!inside || now.field != left) return;  // a handler has gone on already
  now.field = {};
  now.blink.cancel();
  inside->markNothing();
  inside->changed();
  inside->tell(Input::ended);
}

std::string Field::text() const {
  auto* inside = entry(*this);
  return inside ? inside->text().toStdString() : "";
}
const Field& Field::text(std::string_view value) const {
  return change(*this,
                [&](Entry& entry) { entry.write(QString::fromUtf8(value.data(), qsizetype(value.size()))); });
}
const Field& Field::onInput(std::function<void(Input)> handler) const {
  return change(*this, [&](Entry& entry) { entry.heard = std::move(handler); });
}
const Field& Field::focus() const {
  auto* inside = entry(*this);
  if (!inside || !exists() || inside->leaving || focused()) return *this;
  endTyping();
  if (!exists() || typing().field.exists()) return *this;  // the other field's handler has decided otherwise
  typing().field = *this;
  if (inside->lines) inside->lines->ensureCursorVisible();
  inside->showCursor();
  inside->tellInputMethod(Qt::ImQueryAll);  // it may want another keyboard than the last one
  if (canBeTypedInto(*this)) QGuiApplication::inputMethod()->show();
  inside->changed();
  inside->tell(Input::began);
  return *this;
}
bool Field::focused() const { return node() && typing().field == *this; }
const Field& Field::selectAll() const {
  return change(*this, [](Entry& entry) { QMetaObject::invokeMethod(entry.widget.get(), "selectAll"); });
}
const Field& Field::readOnly(bool value) const {
  return change(*this, [&](Entry& entry) { entry.readOnly(value); });
}

bool canBeTypedInto(const Object& object) {
  const Entry* field = entry(object);
  return field && !field->style.readOnly;
}

Field field(FieldStyle style) {
  [[maybe_unused]] static const bool isWatching = [] {
    onBeforePress([](const Object& pressed) {
      for (Node* up = pressed.node(); up; up = up->parent)
        if (up->keepsTyping || up == typing().field.node()) return finishWord();
      endTyping();
    });
    return true;
  }();

  auto inside = std::make_unique<Entry>(std::move(style));
  Entry* entry = inside.get();
  Field field = place(std::move(inside), entry->style.width, entry->style.height);
  entry->node = field.node();
  entry->node->atRemoval.push_back([entry] {
    entry->leaving = true;
    if (entry->focused()) endTyping();
    entry->heard = nullptr;
  });
  field.onTouch([entry](const Touch& touch) { return entry->touched(touch); });
  field.onTap([entry](const Tap& tap) { entry->tapped(tap); });
  return field;
}

}  // namespace engine
