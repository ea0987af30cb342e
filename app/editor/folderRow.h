// What the shelves for pictures and for borders share: the way to a folder, and below it a row of what stands
// in it.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

// One item beside the other. A finger that moves more than 15 units from where it went down scrolls; one that
// stays for a second does what `held` says, and no more.
class FolderRow {
 public:
  FolderRow() = default;
  explicit FolderRow(const Group& shelf);

  // With a picture of what is in it. Nothing to open: it takes no touches.
  Object addFolder(const std::string& folder, std::function<void()> open, std::function<void()> held = {});
  Object addPicture(const Path& file, std::function<void()> choose);  // empty when it can't be read

  Scroll view;

 private:
  Object add(const Object& item, double roomAfter, std::function<void()> act,
             std::function<void()> held = {});
  void listen(Object item, std::function<void()> act, std::function<void()> held) const;
  double x_ = -30;
};

struct Top {
  const char *name, *folder;
  double x;  // of the middle of its name
};
// Names the folders on the way, from the top down, each of which opens. With two or more there is an arrow
// back as well.
void showWay(const Group& shelf, const Top& top, const std::string& folder,
             std::function<void(const std::string& folder)> open);

}  // namespace app::editor
