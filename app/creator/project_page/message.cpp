// A message in a window of its own.
#include "app/creator/project_page/parts.h"
#include "app/look.h"

namespace app::creator {
namespace {

Overlay popup;

}  // namespace

void showMsg(const std::string& message, const std::string& objectId) {
  if (message.empty()) return;
  std::string words = message;
  for (auto at = words.find("/n"); at != words.npos; at = words.find("/n", at)) words.replace(at, 2, "\n");
  readNews(objectId);

  popup.open("creator/error_page.png").scale(1.2, 1.5);
  popup.closeButton("creator/close.png", 40, 45);
  popup.picture("creator/messenger.png", 780, 486);
  Scroll area = scrollView({.width = 500, .height = 300, .bar = true});
  area.at(centreX, centreY + 25).into(popup.group());
  text(words, {.size = 22, .width = 470, .colour = look::ink}).anchor(topLeft).into(area.content());
}

void removeMessage() { popup.remove(); }

}  // namespace app::creator
