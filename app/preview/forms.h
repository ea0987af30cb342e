// The differences between the three forms of the preview, which plays a child's project as a book. Each form
// is for certain types of books. Their pages and frames are defined in editor/workspaces.cpp.
#pragma once

#include "app/editor/workspaces.h"

namespace app::preview {

// In the preview, children can take photos of a book. The app's name is stamped on each photo, in this place.
struct Stamp {
  double x, y, scale;
};

// The zoom with which a frame, or the whole page, fills the screen.
struct Closeup {
  double x, y, scale;  // the page's position on the screen, and its scale
  Box window;          // the visible part of the screen; curtains cover the rest
  Stamp stamp;         // in the page's coordinates
};

struct Form {
  const editor::Workspace& workspace;  // defines the pages
  Closeup whole;                       // the title page, and pages with a single frame
  std::vector<Closeup> frames{};       // for each kind of comic frame; the index is `FrameKind::slot` - 1

  bool blocksButtons = true;   // whether a touch on a button blocks all buttons for a moment
  bool photographsAll = true;  // if false, only the child's greeting cards can be photographed
  const char* homeButton = "creator/home_button.png";  // the back button's picture in a read-only book
  const char* savingPhoto = "Please wait saving screen-shot to gallery";
  const char* savedPhoto = "Screen-shot has been saved in the gallery.";

  const Closeup& closeup(int slot) const { return frames.empty() || slot == 0 ? whole : frames[slot - 1]; }
};

extern const Form comic, smallPanel, singlePage;

}  // namespace app::preview
