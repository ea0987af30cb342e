// The differences between the three previews, a row for each: what is not in this table, nor in that of the
// workspaces, is the same in all.
#pragma once

#include "app/editor/workspaces.h"

namespace app::preview {

struct Stamp {  // the app's mark on a photo
  double x, y, scale;
};

// How a frame, or the whole page, fills the screen.
struct Closeup {
  double x, y, scale;  // of the page
  Box window;          // that the curtains leave open
  Stamp stamp;         // on the page
};

struct Form {
  const editor::Workspace& workspace;  // its pages, and where they come from
  Closeup whole;                       // the title page, and pages with a single frame
  std::vector<Closeup> frames{};       // of a comic, by their slots

  // A touch on a button stops all of them for a moment. Else it only keeps taps from the page.
  bool guardsButtons = true;
  bool photographsAll = true;                       // else only the child's own greetings
  const char* wayHome = "creator/home_button.png";  // of a book that may only be looked at
  const char* savingPhoto = "Please wait saving screen-shot to gallery";
  const char* savedPhoto = "Screen-shot has been saved in the gallery.";

  const Closeup& closeup(int slot) const { return frames.empty() || slot == 0 ? whole : frames[slot - 1]; }
};

extern const Form comic, smallPanel, singlePage;

}  // namespace app::preview
