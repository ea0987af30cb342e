// Shared by the shelves for pictures and for borders: the path to a folder, and a row with its contents.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

// A row of items. A finger that moves by more than 15 units scrolls it. A finger that stays on an item for a
// second calls `longPressed`, and not the item's action.
class FolderRow {
 public:
  FolderRow() = default;
  explicit FolderRow(const Group& shelf);

  // Adds a folder icon with a picture of what is in it. Without `open`, the icon ignores touches.
  Object addFolder(const std::string& folder, std::function<void()> open,
                   std::function<void()> longPressed = {});
  Object addPicture(const Path& file, std::function<void()> choose);  // empty if the file can't be read

  Scroll view;

 private:
  Object add(const Object& item, double roomAfter, std::function<void()> act,
             std::function<void()> longPressed = {});
  void listen(Object item, std::function<void()> act, std::function<void()> longPressed) const;
  double x_ = -30;
};

struct TopFolder {
  const char *name, *folder;
  double x;  // centre of its name
};
// Shows the path to a folder as a line of names, with the top folder on the left. Each name opens its folder.
// There is a back button, too, except for the top folder.
void showFolderPath(const Group& shelf, const TopFolder& top, const std::string& folder,
                    std::function<void(const std::string& folder)> open);

}  // namespace app::editor
