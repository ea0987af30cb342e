// The differences between the three workspaces, a row for each: what is not in this table is the same in all.
// A further type of book is a row here, one in preview/forms.h, and one in creator/project.h.
#pragma once

#include <array>

#include "app/creator/project.h"

namespace app::editor {

using creator::Kind, creator::projectFrame, creator::projectObject, creator::arr, creator::frame;
using creator::TextKind, creator::textKinds, creator::textKindOf;

// Stored places lie on the canvas at origin + scale x place. Scales are multiplied too; rotations stay.
struct Places {
  double x = 0, y = 0, scale = 1;
  double toCanvasX(double stored) const { return x + scale * stored; }
  double toCanvasY(double stored) const { return y + scale * stored; }
  double fromCanvasX(double shown) const { return (shown - x) / scale; }
  double fromCanvasY(double shown) const { return (shown - y) / scale; }
};

// What is seen of the elements of a frame, on the canvas.
struct Mask {
  const char* picture;
  double x, y, xScale = 1, yScale = 1;
};

// A place that a frame can have on a page.
struct FramePlace {
  projectFrame frame;
  int slot;           // in the names of its voice recordings
  Mask small, large;  // in the overview (and in the previews), and while it is edited
  Box touched;        // in the overview: a double tap opens it
};

// How an element comes onto a page, and where it then stands: its stored y, or the distance from the top edge
// of the window on the page to its own.
enum class Arrival { picture, ownPicture, text, character, pastedPicture, pastedText };
struct Start {
  double y = 0;
  bool fromTop = false;
};

struct Workspace {
  const char* type;  // of the books; "": all others
  std::vector<FramePlace> places;
  std::vector<std::vector<projectFrame>> newPage;  // its rows
  std::vector<Places> overview;                    // of each row
  Places editing;  // the single page scrolls: it moves up by as much as `scrolled` says (editor.h)

  // ---- The edit view ----
  bool startsEditing = false;      // the overview is only for a book without pages
  bool tellsItsMode = false;       // when the book opens
  bool selectsTopElement = false;  // when a page opens; else nothing is selected
  bool scrolls = false;            // the page is higher than the window on it
  bool marksEmptyTexts = true;     // the selection box shows where they stand
  double staysInside = 30;         // so much of a dragged picture, at the top and the bottom
  const char* pinned = "The selected item is currently pinned. If you want to move it, please unpin it.";
  bool guardsTurns = true;  // a second touch within half a second doesn't turn another page
  const char* lastPage;     // what "next" says at the end of the book, and for how long
  Ms lastPageTime = 8000ms;
  const char* lastPageShort;  // where pages can't be added

  // ---- The asset shelf ----
  bool keepsShelfFolder = false;    // for the run; else it starts from the top each time
  bool hasScrollButtons = true;     // beside the shelf
  bool filtersInsidePacks = true;   // `assetsToShow` may name a folder inside a pack
  bool hasCharacters = true;        // a folder "Animation" leads to them
  bool showsBesideHidden = true;    // pictures beside folders that the filter hides
  bool offersSpinePictures = true;  // those under "Assets/Spine/"
  bool shrinksTallPictures = false;
  std::array<Start, 6> starts;  // of new elements, by `Arrival`; pasted characters as new ones
  bool warnsEverybody = false;  // that books with own pictures can't be published; else not teachers

  // ---- The tools ----
  bool pinStopsTools = true;       // a pinned element refuses all but a few
  bool pinsTexts = true;           // there is a control for it
  bool replacesMoving = false;     // a picture that has an effect may be replaced
  bool textHasLines = true;        // the text box
  bool hasAllColours = false;      // for texts; else those of a palette
  bool heedsToolFilter = true;     // `buttonsToShow`
  bool hasKeys = true;             // on the desktop build
  bool hasEffects = true;          // records and plays them, and copies them with a page
  Ms recordedTime = 2000ms;        // of what it says after a recording
  const char* copyButton = "copy_button";

  // ---- Its options: what copies, pastes and clears ----
  const char* part = "Panel";  // what the messages call it
  const char* optionsButton = "creator/frame_options.png";
  bool filtersOptions = false;   // `buttonsToShow` can take them away
  bool keepsCopiedFrame = true;  // for the run, also into other projects

  bool hasBorders = true;  // where a course allows them

  bool isComic() const { return newPage.size() > 1; }
  const FramePlace* placeOf(const projectFrame& frame) const;  // none: it is drawn unclipped
};

// The frame of its row, from 0 on, in which an element is seen. The row may have had other ones when it was
// added: then it is the one where it stands.
int frameIn(const std::vector<projectFrame>& row, const projectObject& element);
bool isInFrame(const projectObject& element, const std::vector<projectFrame>& row, int number);

// The first frame of a book that holds anything: it stands for the book on its cover.
struct FrameNumber {
  int page = 0, row = 0, frame = 0;
};
std::optional<FrameNumber> firstPicture(const creator::Pages<projectObject>& pages,
                                        const creator::Pages<projectFrame>& frames);

extern const Workspace comic, smallPanel, singlePage;
const Workspace& workspaceOf(std::string_view bookType);

// The four layouts that a comic's page can have. New pages have the first.
extern const std::vector<std::vector<std::vector<projectFrame>>> comicPageLayout;

}  // namespace app::editor
