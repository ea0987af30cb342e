// Shows a message in a window.
#include <algorithm>

#include "app/controls/scroll_hint.h"
#include "app/creator/project_page/covers.h"
#include "app/creator/project_page/parts.h"
#include "app/look.h"

namespace app::creator {
namespace {

Overlay popup;
Covers cover;

void showCover(const MessageAbout& book) {
  constexpr double x = 140, y = 342;
  if (book.isSuccess) {
    popup.picture("creator/hooray.png", centreX, 136);
    popup.picture("creator/cover_stars.png", x, y);
  }
  const Group larger = group().at(x, y).scale(1.25).into(popup.group());
  cover.add({book.folder, {}}, 0, 0, larger);
}

void showText(const std::string& words) {
  constexpr double width = 500, height = 300, margin = 15;
  Scroll area = scrollView({.width = width, .height = height, .bar = true});
  area.at(centreX, centreY + 25).into(popup.group());
  TextStyle style{.size = 22, .width = width - 2 * margin, .colour = look::ink};
  const double above = (height - measure(words, style).height) / 2;
  if (above > 0) style.align = Align::centre;
  text(words, besideScrollHint(words, style, height))
      .anchor(topLeft)
      .at(margin, std::max(above, 0.))
      .into(area.content());
  showScrollHint(area, 428);  // left of the messenger's picture
}

}  // namespace

std::string joinLines(std::string message, std::string_view between) {
  for (auto at = message.find("/n"); at != message.npos; at = message.find("/n", at))
    message.replace(at, 2, between);
  return message;
}

void showMsg(const std::string& message, const std::string& objectId, const MessageAbout& book) {
  if (message.empty()) return;
  markMessageRead(objectId);

  popup.open("creator/error_page.png").scale(1.2, 1.5);
  popup.closeButton("creator/close.png", 40, 45);
  popup.picture("creator/messenger.png", 780, 486);
  if (!book.folder.empty()) showCover(book);
  showText(joinLines(message, "\n"));
}

void removeMessage() {
  cover.cancelDrawing();
  popup.remove();
}

}  // namespace app::creator
