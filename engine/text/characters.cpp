#include "engine/text/characters.h"

#include <QTextBoundaryFinder>

namespace engine {
namespace {

// Returns the end of the run that begins at `from`. A run has only letters, or only other characters such as
// emojis. The runs are split into characters separately. Otherwise Qt would apply the rules of the Hindi
// script to an emoji after a Hindi letter, and break the emoji apart.
qsizetype endOfRun(const QString& text, qsizetype from) {
  std::optional<bool> areLetters;
  for (qsizetype position = from, next; position < text.size(); position = next) {
    const bool isSurrogatePair =
        text[position].isHighSurrogate() && position + 1 < text.size() && text[position + 1].isLowSurrogate();
    next = position + 1 + isSurrogatePair;
    const auto script =
        QChar::script(isSurrogatePair ? QChar::surrogateToUcs4(text[position], text[position + 1])
                                      : text[position].unicode());
    if (script == QChar::Script_Inherited) continue;  // belongs to the character before it
    const bool isLetter = script != QChar::Script_Common;
    if (areLetters.value_or(isLetter) != isLetter) return position;
    areLetters = isLetter;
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
