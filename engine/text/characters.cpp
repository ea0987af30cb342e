#include "engine/text/characters.h"

#include <QTextBoundaryFinder>

namespace engine {
namespace {

// Returns the end of the run that begins at `from`. A run has only letters, only flags, or only other
// characters such as emojis. The runs are split into characters separately. Otherwise Qt would apply the
// rules of the Hindi script to an emoji after a Hindi letter, and break the emoji apart. It would also break
// a flag apart after another emoji.
qsizetype endOfRun(const QString& text, qsizetype from) {
  enum class Kind { letter, flag, other };
  std::optional<Kind> kindOfRun;
  for (qsizetype position = from, next; position < text.size(); position = next) {
    const bool isSurrogatePair =
        text[position].isHighSurrogate() && position + 1 < text.size() && text[position + 1].isLowSurrogate();
    next = position + 1 + isSurrogatePair;
    const char32_t code = isSurrogatePair ? QChar::surrogateToUcs4(text[position], text[position + 1])
                                          : text[position].unicode();
    const auto script = QChar::script(code);
    if (script == QChar::Script_Inherited) continue;  // belongs to the character before it

    const bool isHalfFlag = code >= 0x1f1e6 && code <= 0x1f1ff;
    const Kind kind = script != QChar::Script_Common ? Kind::letter : isHalfFlag ? Kind::flag : Kind::other;
    if (kindOfRun.value_or(kind) != kind) return position;
    kindOfRun = kind;
  }
  return text.size();
}

}  // namespace

std::vector<std::string> characters(std::string_view text) {
  const QString whole = QString::fromUtf8(text.data(), qsizetype(text.size()));
  std::vector<std::string> found;
  for (qsizetype begin = 0, end; begin < whole.size(); begin = end) {
    end = endOfRun(whole, begin);
    const QString part = whole.sliced(begin, end - begin);
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, part);
    for (qsizetype from = 0, to; (to = finder.toNextBoundary()) >= 0; from = to)
      found.push_back(part.sliced(from, to - from).toStdString());
  }
  return found;
}

std::string composed(std::string_view text) {
  return QString::fromUtf8(text.data(), qsizetype(text.size()))
      .normalized(QString::NormalizationForm_C)
      .toStdString();
}

}  // namespace engine
