// The creator's questions, and their form: a page in the middle of the darkened screen, with yes and no.
#pragma once

#include "app/controls/overlay.h"

namespace app::creator {

// Keys do nothing in the workspaces and in the project manager: a question is open. Its end takes it back.
inline bool isKeyBoardBlocked = false;

// While one is open, the keys of the screen below do nothing.
class Question : public Overlay {
 public:
  // `atOnce`: its controls act when the finger goes down, not when it is lifted.
  explicit Question(bool atOnce = false) : atOnce_(atOnce) {}
  Object open(const Path& page = "creator/error_page.png", std::function<void()> closed = {});
  void close();
  Text say(const std::string& words, double y = 310);
  Object control(const Path& file, double x, double y, std::function<void()> act);
  void answers(std::function<void()> yes);  // to what deletes or stops; both close it

 private:
  bool atOnce_;
  std::function<void()> closed_;
};

void askToSave();   // before a workspace is left
void stopAsking();  // when a screen goes: whoever comes next has nothing to do with its question

}  // namespace app::creator
