#include "engine/text/edit_widget.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPainter>
#include <QProxyStyle>
#include <QRegularExpression>
#include <QScrollBar>
#include <QTextBlockFormat>
#include <QTextEdit>
#include <QValidator>

#include "engine/base/character_count.h"
#include "engine/text/characters.h"
#include "engine/text/font.h"

namespace engine {
namespace {

constexpr Colour selectionColour{0.2, 0.55, 1, 0.35};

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

QPalette palette(Colour text) {
  QPalette palette;
  palette.setColor(QPalette::Base, Qt::transparent);
  palette.setColor(QPalette::Text, toQt(text));
  palette.setColor(QPalette::PlaceholderText, toQt({text.r, text.g, text.b, text.a * 0.6}));
  palette.setColor(QPalette::Highlight, toQt(selectionColour));
  palette.setColor(QPalette::HighlightedText, Qt::black);
  return palette;
}

// Validates one-line fields: replaces line feeds and tabs from the clipboard, limits the length, and allows
// only numbers on the number keyboard.
struct LineValidator : QValidator {
  bool onlyNumbers;
  std::size_t maxLength;
  LineValidator(QObject* parent, const FieldStyle& style)
      : QValidator(parent), onlyNumbers(style.keyboard == Keyboard::number), maxLength(style.maxLength) {}

  // If the line is too long, removes characters directly before the cursor, because they were typed last. The
  // text after the cursor stays.
  void shorten(QString& text, int& cursor) const {
    if (maxLength == 0 || characterCount(text.toStdString()) <= maxLength) return;
    const QString behind = text.mid(cursor);
    std::size_t lettersLeft = maxLength - std::min(maxLength, characterCount(behind.toStdString()));
    QString before;
    for (auto& character : characters(text.left(cursor).toStdString())) {
      if (characterCount(character) > lettersLeft) break;
      lettersLeft -= characterCount(character);
      before += QString::fromStdString(character);
    }
    text = before + behind;
    cursor = int(before.size());
  }

  State validate(QString& text, int& cursor) const override {
    // Replaces only line breaks and control characters. Other invisible characters stay, because emoji and
    // some scripts need them.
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

}  // namespace

EditWidget::EditWidget(const FieldStyle& style) {
  const QFont font = letterFont(style.bold);  // also creates Qt's application object, which widgets need
  const QString placeholder = QString::fromStdString(style.placeholder);
  if (style.multiLine) {
    widget_.reset(textEdit_ = new QTextEdit);
    textEdit_->setFrameStyle(0);
    textEdit_->setAcceptRichText(false);
    textEdit_->setPlaceholderText(placeholder);
    textEdit_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    textEdit_->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    textEdit_->document()->setDocumentMargin(0);
  } else {
    widget_.reset(lineEdit_ = new QLineEdit);
    lineEdit_->setFrame(false);
    lineEdit_->setPlaceholderText(placeholder);
    lineEdit_->setValidator(new LineValidator(lineEdit_, style));
    if (style.masked) lineEdit_->setEchoMode(QLineEdit::Password);
  }
  if (style.keyboard == Keyboard::exact) widget_->setInputMethodHints(Qt::ImhNoPredictiveText);
  if (style.keyboard == Keyboard::email) widget_->setInputMethodHints(Qt::ImhEmailCharactersOnly);
  if (style.keyboard == Keyboard::number) widget_->setInputMethodHints(Qt::ImhPreferNumbers);
  if (style.keyboard == Keyboard::username)
    widget_->setInputMethodHints(Qt::ImhNoAutoUppercase | Qt::ImhNoPredictiveText);
  widget_->setStyle(plainStyle());
  widget_->setFont(font);
  widget_->setPalette(palette(style.colour));
  readOnly(style.readOnly);
}

QString EditWidget::text() const { return lineEdit_ ? lineEdit_->text() : textEdit_->toPlainText(); }
void EditWidget::text(const QString& text) {
  if (lineEdit_) return lineEdit_->setText(text);
  textEdit_->setUndoRedoEnabled(false);  // so that the line height can't be undone
  textEdit_->setPlainText(text);
  QTextBlockFormat format;
  format.setLineHeight(lineHeight * fontPixelSize, QTextBlockFormat::FixedHeight);
  QTextCursor all(textEdit_->document());
  all.select(QTextCursor::Document);
  all.mergeBlockFormat(format);
  textEdit_->setUndoRedoEnabled(true);
  textEdit_->moveCursor(QTextCursor::End);
}
void EditWidget::readOnly(bool value) { widget_->setProperty("readOnly", value); }

void EditWidget::resize(int width, int height) {
  widget_->resize(width, height);
  for (QWidget* part : {widget_.get(), textEdit_ ? textEdit_->viewport() : nullptr}) {
    if (!part) continue;
    QResizeEvent resized(part->size(), {});  // Qt doesn't send this event to a hidden widget
    QCoreApplication::sendEvent(part, &resized);
  }
}

void EditWidget::paint(QPainter& painter, bool hasFocus) {
  // A long line shows its beginning while the field has no focus.
  const bool showsBeginning = lineEdit_ && !hasFocus && !hasSelection();
  const int position = cursor();
  if (showsBeginning) lineEdit_->setCursorPosition(0);
  widget_->render(&painter, {}, {}, QWidget::DrawChildren);
  if (showsBeginning) lineEdit_->setCursorPosition(position);
}

// ---- Cursor and selection ----
int EditWidget::cursor() const {
  return lineEdit_ ? lineEdit_->cursorPosition() : textEdit_->textCursor().position();
}
int EditWidget::anchor() const {
  return lineEdit_ ? lineEdit_->inputMethodQuery(Qt::ImAnchorPosition).toInt()
                   : textEdit_->textCursor().anchor();
}
QRect EditWidget::cursorBox() const { return widget_->inputMethodQuery(Qt::ImCursorRectangle).toRect(); }
void EditWidget::scrollToTop() {
  if (textEdit_) textEdit_->verticalScrollBar()->setValue(0);
}
void EditWidget::scrollToCursor() {
  if (textEdit_) textEdit_->ensureCursorVisible();
}

bool EditWidget::hasSelection() const {
  return lineEdit_ ? lineEdit_->hasSelectedText() : textEdit_->textCursor().hasSelection();
}
void EditWidget::select(int from, int to) {
  if (lineEdit_)
    return from == to ? lineEdit_->setCursorPosition(to) : lineEdit_->setSelection(from, to - from);
  QTextCursor cursor = textEdit_->textCursor();
  cursor.setPosition(from);
  cursor.setPosition(to, QTextCursor::KeepAnchor);
  textEdit_->setTextCursor(cursor);
}
void EditWidget::selectAll() { QMetaObject::invokeMethod(widget_.get(), "selectAll"); }
void EditWidget::selectWord() {
  // QLineEdit has no function for this, so the word is searched in a copy of what the field shows.
  const QString shown = lineEdit_ ? lineEdit_->displayText() : text();
  QTextDocument copy(shown);
  QTextCursor word(&copy);
  const int at = cursor();
  word.setPosition(at);
  // A touch on the right half of a word's last letter puts the cursor behind the word. Qt would then select a
  // punctuation mark that follows.
  if (at > 0 && at < shown.size() && shown[at].isPunct() && !shown[at - 1].isSpace())
    word.movePosition(QTextCursor::PreviousCharacter);
  word.select(QTextCursor::WordUnderCursor);
  select(word.anchor(), word.position());
}
void EditWidget::removeSelection() {
  if (lineEdit_) return lineEdit_->deselect();
  if (!hasSelection()) return;  // setTextCursor() would scroll to the cursor
  QTextCursor cursor = textEdit_->textCursor();
  cursor.clearSelection();
  textEdit_->setTextCursor(cursor);
}

// ---- Emoji: several UTF-16 units that are one visible character ----
namespace {

bool isOfEmoji(QChar letter) {
  return letter.isSurrogate() || QStringView(u"\u200d\ufe0f\u20e3").contains(letter);
}

// Returns the range of the character that contains this position or ends there.
std::pair<int, int> characterAt(const QString& text, int position) {
  int begin = 0, end = 0;
  for (auto& character : characters(text.toStdString())) {
    if (end >= position) break;
    begin = std::exchange(end, end + int(QString::fromStdString(character).size()));
  }
  return {begin, end};
}

}  // namespace

// Selects the emoji before or after the cursor, so that Backspace or Delete removes it as a whole.
void EditWidget::selectEmoji(bool isBefore) {
  const QString all = text();
  const int position = cursor(), neighbour = isBefore ? position - 1 : position;
  if (neighbour < 0 || neighbour >= all.size() || !isOfEmoji(all[neighbour]) || hasSelection()) return;
  const auto [begin, end] = characterAt(all, neighbour + 1);
  select(isBefore ? begin : end, position);
}

// Next to Hindi letters Qt lets the cursor stop within an emoji. This function then moves the cursor out of
// the emoji, in the same direction.
void EditWidget::moveOutOfEmoji(int from) {
  const QString all = text();
  const int position = cursor();
  if (position == 0 || position >= all.size() || !isOfEmoji(all[position])) return;
  const auto [begin, end] = characterAt(all, position);
  const int to = position < from ? begin : end;
  if (end != position) select(hasSelection() ? anchor() : to, to);
}

// ---- Events ----
EditWidget::Effect EditWidget::deliver(QEvent& event) {
  if (event.type() == QEvent::KeyPress && !widget_->property("readOnly").toBool()) {
    const int key = static_cast<QKeyEvent&>(event).key();
    if (key == Qt::Key_Backspace || key == Qt::Key_Delete) selectEmoji(key == Qt::Key_Backspace);
  }
  const auto state = [&] { return std::tuple(text(), cursor(), anchor()); };
  const auto before = state();
  QWidget* target = textEdit_ && dynamic_cast<QMouseEvent*>(&event) ? textEdit_->viewport() : widget_.get();
  // Blanks and line breaks around a copied password would be invisible, and make it a wrong one.
  const auto* key = dynamic_cast<QKeyEvent*>(&event);
  if (key && key->matches(QKeySequence::Paste) && lineEdit_ && lineEdit_->echoMode() == QLineEdit::Password)
    lineEdit_->insert(QGuiApplication::clipboard()->text().trimmed());
  else
    QCoreApplication::sendEvent(target, &event);
  moveOutOfEmoji(std::get<1>(before));
  const auto after = state();
  return {event.isAccepted() && before != after, std::get<0>(before) != std::get<0>(after)};
}

bool EditWidget::answer(QEvent& query) { return QCoreApplication::sendEvent(widget_.get(), &query); }

}  // namespace engine
