// A confirmation dialog for actions that can't be undone.
#pragma once

#include "app/controls/overlay.h"

namespace app {

// What the user would lose: something that the action deletes, or the class that a pupil leaves. It is shown
// above the buttons, and the "yes" button is red.
struct DeletedItem {
  std::string name{};  // such as "Class 3b"; "": nothing is lost
  Path picture{};
};

// Opens the dialog with "yes", "no" and a close button; each of them closes it. `question`: a picture of the
// text, empty if `panel` includes it.
void confirm(Overlay& dialog, const Path& panel, const Path& question, std::function<void()> yes,
             const DeletedItem& deleted = {});

}  // namespace app
