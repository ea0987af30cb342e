#include "app/controls/confirm.h"

#include <algorithm>

namespace app {
namespace {

constexpr double buttonsY = 510;

void showItem(Overlay& dialog, const DeletedItem& item) {
  constexpr double y = buttonsY - 68, height = 56, maxNameWidth = 420, margin = 18, iconSize = 46;
  TextStyle letters{.size = 28, .width = maxNameWidth, .colour = look::ink, .bold = true};
  letters = shrinkToFit(item.name, letters, height - 10);
  const double nameWidth =
      std::min(maxNameWidth, measure(item.name, {.size = letters.size, .bold = true}).width);
  const double iconWidth = item.picture.empty() ? 0 : iconSize + 10, width = nameWidth + iconWidth;
  roundedRectangle(width + 2 * margin, height, 14).at(centreX, y).stroke(listEdge, 2).into(dialog.group());
  if (iconWidth > 0) {
    const Object icon = dialog.picture(item.picture, centreX - width / 2 + iconSize / 2, y);
    icon.size(iconSize, iconSize);
  }
  dialog.text(item.name, centreX - width / 2 + iconWidth, y, letters).anchor(left);
}

}  // namespace

void confirm(Overlay& dialog, const Path& panel, const Path& question, std::function<void()> yes,
             const DeletedItem& deleted) {
  dialog.open(panel);
  if (!question.empty()) dialog.picture(question, centreX, 286);
  const bool isFinal = !deleted.name.empty();
  if (isFinal) showItem(dialog, deleted);
  const Path picture = isFinal ? "assets/yes_final.png" : "assets/yes.png";
  ignoreAccidentalTaps(dialog.button(picture, centreX - 90, buttonsY, [&dialog, yes = std::move(yes)] {
    dialog.remove();
    yes();
  }));
  dialog.button("assets/no.png", centreX + 90, buttonsY, [&dialog] { dialog.remove(); });
  dialog.closeButton("assets/close.png");
}

}  // namespace app
