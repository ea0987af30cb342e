#include "app/editor/folderRow.h"

#include <algorithm>

#include "app/editor/element.h"
#include "app/look.h"

namespace app::editor {
namespace {

constexpr double side = 100;  // length of an item's longer side
// For this long, a new item ignores touches. Otherwise the second tap of a double tap on a folder would hit
// an item of the folder that the first tap has just opened.
constexpr Ms doubleTapTime = 350ms;

std::string firstPicture(const std::string& folder) {
  for (auto& name : listFolder(documents / folder)) {
    const std::string path = folder + "/" + name;
    const std::string found = folderExists(documents / path) ? firstPicture(path) : shelfPicture(path);
    if (!found.empty()) return found;
  }
  return "";
}

// Returns the picture that a folder shows. For most packs, the app contains one, because a pack that isn't
// downloaded yet has no pictures. Other folders show their first picture.
Path pictureOf(const std::string& folder, const std::string& name) {
  const Path builtIn = "creator/packs/" + name + ".png";
  if (folder == "Assets/" + name && fileExists(builtIn)) return builtIn;
  const std::string first = firstPicture(folder);
  return first.empty() ? Path() : pictureFile(first);
}

}  // namespace

FolderRow::FolderRow(const Group& shelf)
    : view(scrollView({.width = canvasWidth - 260, .height = 130, .scrolls = Scrolls::across, .room = 30})) {
  view.anchor(topLeft).at(130, 45).into(shelf);
}

Object FolderRow::add(const Object& item, double roomAfter, std::function<void()> act,
                      std::function<void()> longPressed) {
  x_ += side;
  item.at(x_, 50).scale(side / std::max(item.width(), item.height())).into(view.content());
  x_ += roomAfter;
  if (act) listen(item, std::move(act), std::move(longPressed));
  return item;
}

void FolderRow::listen(Object item, std::function<void()> act, std::function<void()> longPressed) const {
  item.onTouch([=, view = view, shownAt = now(), holdTimer = Timer()](const Touch& touch) mutable {
    if (touch.began()) {
      if (now() - shownAt < doubleTapTime) return;
      touch.capture();
      // If the row is rebuilt while the finger is down, the item no longer exists, and the long press is
      // ignored.
      if (longPressed)
        holdTimer = after(1000ms, [=, item = touch.target] {
          if (item.exists()) longPressed();
        });
      return;
    }
    const bool isLongPress = longPressed && !holdTimer.running(), scrolls = touch.movedBy(15);
    if (touch.ended() || scrolls) holdTimer.cancel();
    if (touch.isCaptured() && touch.moved() && scrolls) view.takeOver(touch);
    if (touch.isCaptured() && touch.phase == Phase::ended && !scrolls && !isLongPress) act();
  });
}

Object FolderRow::addFolder(const std::string& folder, std::function<void()> open,
                            std::function<void()> longPressed) {
  Object icon = add(picture("creator/folder.png"), 20, open, longPressed);
  const std::string name = folder.substr(folder.rfind('/') + 1);
  const Text label = text(name, {.size = 20, .colour = look::ink}).at(icon.x(), 110).into(view.content());
  if (open) listen(label, std::move(open), std::move(longPressed));
  const Path file = pictureOf(folder, name);
  if (file.name.empty()) return icon;  // the folder has no pictures
  const Object inside = picture(file);
  if (inside.loaded())
    inside.scale(std::min(82 / inside.width(), 52 / inside.height())).at(icon.x(), 57).into(view.content());
  else
    inside.remove();
  return icon;
}

Object FolderRow::addPicture(const Path& file, std::function<void()> choose) {
  Object icon = picture(file);
  if (icon.loaded()) return add(icon, 5, std::move(choose));
  icon.remove();
  return {};
}

void showFolderPath(const Group& shelf, const TopFolder& top, const std::string& folder,
                    std::function<void(const std::string&)> open) {
  std::vector<std::string> folders;
  double x = top.x;
  auto add = [&](const std::string& name, const std::string& leadsTo) {
    Object label = text(name, {.size = 30, .colour = look::ink});
    if (!folders.empty()) x += label.width() / 2;
    label.at(x, 20).into(shelf).onRelease([=] { open(leadsTo); });
    x += label.width() / 2;
    folders.push_back(leadsTo);
  };
  add(top.name, top.folder);
  for (auto slash = folder.find('/'); slash != folder.npos;) {
    const auto next = folder.find('/', slash + 1);
    const bool isLast = next == folder.npos;
    add(folder.substr(slash + 1, next - slash - 1) + (isLast ? "" : "/"), folder.substr(0, next));
    slash = next;
  }
  if (folders.size() > 1)
    picture("creator/back_button.png").at(100, 30).scale(1.3).into(shelf).onRelease([=] {
      open(folders[folders.size() - 2]);
    });
}

}  // namespace app::editor
