#include "engine/text/characters.h"

#include <QTextBoundaryFinder>

namespace engine {

std::vector<std::string> characters(std::string_view text) {
  const QString whole = QString::fromUtf8(text.data(), qsizetype(text.size()));
  QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, whole);
  std::vector<std::string> found;
  for (qsizetype from = 0, to; (to = finder.toNextBoundary()) >= 0; from = to)
    found.push_back(whole.sliced(from, to - from).toStdString());
  return found;
}

}  // namespace engine
