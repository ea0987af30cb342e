// The creator's modal dialogs: a panel in the middle of the darkened screen.
#pragma once

#include "app/controls/overlay.h"

namespace app::creator {

// While true, the workspaces and the project page ignore keys, since a dialog or a colour picker is open.
inline bool isKeyBoardBlocked = false;

class Dialog : public Overlay {
 public:
  // `reactsOnPress`: the buttons react when a finger goes down, not when it is lifted.
  explicit Dialog(bool reactsOnPress = false) : reactsOnPress_(reactsOnPress) {}
  Object open(const Path& page = "creator/error_page.png", std::function<void()> closed = {});
  void close();
  Text say(const std::string& words, double y = 310);
  Object addButton(const Path& file, double x, double y, std::function<void()> act);
  void addYesNo(std::function<void()> yes);  // two buttons, which both close the dialog

 private:
  bool reactsOnPress_;
  std::function<void()> closed_;
};

void askToSave();    // asks whether to save the open book, before the child leaves the workspace
void closeDialog();  // closes the open dialog, if any; for a screen's exit

}  // namespace app::creator
