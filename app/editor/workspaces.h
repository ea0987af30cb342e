// A table of the differences between the three workspaces, which are the editor's variants for the types of
// books. Each workspace has one row; everything else is the same in all of them. A new type of book needs a
// row in workspaces.cpp, preview/forms.cpp and creator/project.cpp, and its screens in modules.cpp.
#pragma once

#include <array>

#include "app/creator/project.h"

namespace app::editor {

using creator::Kind, creator::projectFrame, creator::projectObject, creator::arr, creator::frame;
using creator::TextKind, creator::textKinds, creator::textKindOf;

// Maps stored positions to the canvas: origin + scale * position. An element's own scales are multiplied by
// `scale`, too.
struct CanvasMapping {
  double x = 0, y = 0, scale = 1;
  double toCanvasX(double stored) const { return x + scale * stored; }
  double toCanvasY(double stored) const { return y + scale * stored; }
  double fromCanvasX(double shown) const { return (shown - x) / scale; }
  double fromCanvasY(double shown) const { return (shown - y) / scale; }
};

// The mask that clips the elements of a frame, on the canvas.
struct Mask {
  const char* picture;
  double x, y, xScale = 1, yScale = 1;
};

// A frame that pages can have, by its position and size.
struct FrameKind {
  projectFrame frame;
  int slot;           // its number in the names of voice recordings
  Mask small, large;  // small: for the overview and the previews; large: for the edit view
  Box touchArea;      // double tap area in the overview and the previews
};

// How an element is added to a page.
enum class ElementSource { picture, ownPicture, text, character, pastedPicture, pastedText };

// Where a new element is placed: its stored y, or the distance of its upper edge from the top of the visible
// part of the page.
struct StartPosition {
  double y = 0;
  bool fromTop = false;
};

struct Workspace {
  const char* type;                                // the type of its books; "": all other types
  std::vector<FrameKind> frameKinds;               // the frames that its pages can have
  std::vector<std::vector<projectFrame>> newPage;  // the rows of a new page, with their frames
  std::vector<CanvasMapping> overview;             // the mapping of each row in the overview
  CanvasMapping editing;                           // the mapping in the edit view, before scrolling

  // ---- The edit view ----
  bool startsEditing = false;      // books open in the edit view, or in the overview if they have no pages
  bool tellsItsMode = false;       // shows a message when the book opens
  bool selectsTopElement = false;  // when a page opens; else nothing is selected
  bool scrolls = false;            // the page is higher than its visible part
  bool marksEmptyTexts = true;     // a selected text has a selection box even if it is empty
  // A child can drag a picture or text over the upper or lower edge of the page. At least this much of its
  // height then stays on the page.
  double minVisibleHeight = 30;
  const char* pinnedMessage =
      "The selected item is currently pinned. If you want to move it, please unpin it.";
  bool guardsTurns = true;      // ignores a second page turn within half a second
  const char* lastPageMessage;  // shown when a child touches "next" at the end of the book
  Ms lastPageMessageTime = 8000ms;
  const char* shortLastPageMessage;  // shown instead if the child can't add pages

  // ---- The asset shelf ----
  bool keepsShelfFolder = false;    // the next book's shelf opens in the same folder; else in the top folder
  bool hasScrollButtons = true;     // at both ends of the shelf
  bool filtersInsidePacks = true;   // the course's filter `assetsToShow` can name folders inside packs
  bool hasCharacters = true;        // in the folder "Animation"
  bool showsBesideHidden = true;    // if the filter hides all subfolders, shows the pictures beside them
  bool offersSpinePictures = true;  // those in "Assets/Spine/" can be added
  bool shrinksTallPictures = false;
  // One position for each `ElementSource`. A pasted character has the same one as a new character.
  std::array<StartPosition, 6> startPositions;
  // When an own picture is added, a message says that the book can't be published any more. True: everybody
  // sees this message; false: teachers don't see it.
  bool warnsEverybody = false;

  // ---- The tools ----
  bool pinStopsTools = true;         // most tools refuse a pinned element
  bool pinsTexts = true;             // texts can be pinned
  bool replacesMoving = false;       // pictures with an effect can be replaced
  bool textHasLines = true;          // the text box has several lines
  bool hasAllColours = false;        // texts can have any colour; else only those of a palette
  bool heedsToolFilter = true;       // `buttonsToShow` can hide tools
  bool hasKeys = true;               // has keyboard shortcuts, on the desktop build
  bool hasEffects = true;            // records and plays them, and copies them with a frame
  Ms recordingMessageTime = 2000ms;  // how long messages stay when the child stops recording an effect
  const char* copyButton = "copy_button";

  // ---- The options for a frame: copy, paste, clear ----
  const char* frameName = "Panel";  // what messages call a frame
  const char* optionsButton = "creator/frame_options.png";
  bool filtersOptions = false;  // `buttonsToShow` can hide these options
  // When a child copies a frame, the app only stores the frame's position. True: this position stays the same
  // when another project opens or pages are reordered, so pasting copies the frame that is there now. False:
  // the position follows the frame when pages are reordered, and is forgotten when a project opens.
  bool keepsCopiedFrame = true;

  bool hasBorders = true;  // pages can have a border, in projects of a course that allows it

  bool isComic() const { return newPage.size() > 1; }
  const FrameKind* frameKindOf(const projectFrame& frame) const;  // nullptr if it isn't in `frameKinds`
};

// Returns the index of the frame in which an element is visible. Usually this is the frame to which the
// element was added. If the row has another layout now, it is the frame at the element's position.
int frameIn(const std::vector<projectFrame>& row, const projectObject& element);
bool isInFrame(const projectObject& element, const std::vector<projectFrame>& row, int index);

// The position of a frame in a book, from 0.
struct FramePosition {
  int page = 0, row = 0, frame = 0;
};

// Returns the first frame of a book that isn't empty. It represents the book on its cover.
std::optional<FramePosition> firstFilledFrame(const creator::Pages<projectObject>& pages,
                                              const creator::Pages<projectFrame>& frames);

extern const Workspace comic, smallPanel, singlePage;
const Workspace& workspaceOf(std::string_view bookType);

// The four layouts for a page of a comic. New pages have the first.
extern const std::vector<std::vector<std::vector<projectFrame>>> comicPageLayout;

}  // namespace app::editor
