// The state of the open editor, and the functions that its parts share. All indices start at 0.
#pragma once

#include "app/editor/element.h"
#include "app/editor/paper.h"

namespace app::editor {

inline const Workspace* workspace = &comic;  // of the open project

enum class Mode {
  none,      // while switching views, and while another screen is open
  fullPage,  // the overview: the whole page, small
  onePanel   // the edit view: one row of the page
};
inline Mode whichMode = Mode::none;
inline int currentPage = 0, currentRow = 0, currentFrame = 0;  // a project may have no page

inline constexpr int noElement = -1;
// The view at index i shows `rowElements()[i]`, and is empty if that element was deleted. Always change
// `elementViews` and `rowElements()` together. (A comic's overview, where elements can't be changed, has the
// views of both rows.)
inline std::vector<ElementView> elementViews;
inline int selectedElement = noElement;  // index in both lists
inline int selectionCount = 0;           // number of calls of `select`, also for the same element

// The layers of the screen from back to front. All controls belong in one of these groups, so that
// `clearView` removes them.
struct Layers {
  Group page;
  Group controls;  // the controls around the page
  Group corners;   // the part of `controls` that is hidden while a shelf is open
  Group bars;      // toolbars along the top (controls.h)
  Group marks;     // the selection box of a comic, and the cloud that appears when an element is deleted
  Group shelves;
};
inline Layers layers;
inline FrameGroups frameGroups;  // in `layers.page`; each view is in the group of its frame

// ---- The visible page (view.cpp) ----

std::vector<projectObject>& rowElements();  // of the current row
const projectFrame& openFrame();            // the frame whose elements can be changed
bool isInOpenFrame(const projectObject& element);
CanvasMapping editMapping();              // maps stored positions to the canvas
inline double scrollOffset = 0;           // how far the page is scrolled, if the workspace `scrolls`
inline constexpr double windowTop = 172;  // upper edge of the visible part of a page

// `showPageOverview` and `showFrameEditing` remove the empty slots of deleted elements and redraw everything,
// so indices become invalid.
void showPageOverview();  // the current page, with its controls
void showFrameEditing();
void clearView();           // removes the current view with all its controls
void redrawPlaceholders();  // redraws elements whose files were missing
// Draws the elements that were added to `rowElements()` but have no view yet. Then selects the topmost
// element.
void showCurrentFrameElements();
// Draws an element in its frame, with touch handling.
ElementView drawForEditing(projectObject& element, CharacterMotion motion = CharacterMotion::none);

// ---- Selecting (selecting.cpp) ----

// Both return nullptr if nothing is selected.
const ElementView* selectedView();
projectObject* selectedRecord();
// Returns the index of the element that this object shows, or `noElement` if the object is no longer in the
// edit view.
int slotOf(const Object& shown);
// Selects an element, or nothing if `slot` is `noElement`. Then updates the tools, or the shelf for effects
// if it is open instead of the tools.
void select(int slot);
// Updates the view of the selected element after its record has changed. If necessary, moves the element so
// that a part of it stays in its frame: otherwise the child couldn't touch it any more.
void showChange();
void showSelectionBox();                // around the selected element
void hideSelectionBox();                // while an effect plays
int lastFrameElement();                 // the topmost element of the open frame, except a border
bool elementTouch(const Touch& touch);  // the views' touch handler: selects and drags
// Tells the child why a placeholder is shown.
void tellMissing(const projectObject& element, const std::string& what = "Asset pack");

// ---- Adding, removing (adding.cpp) ----

// Sets the index and the frame of an element that the caller adds to the lists, and narrows a paragraph that
// is wider than the frame.
void assignToOpenFrame(projectObject& element);
// Adds a new element to the open frame, above all others except a border. Sets its position, frame and index,
// and draws it. Returns its index in the lists.
int addElement(projectObject element, ElementSource source);
void redrawElement(int slot);  // replaces its view, after its picture has changed
// Animates a new element: pictures grow, single lines of text shrink, others appear at once. Then calls
// `then`, unless the child has meanwhile selected or deleted an element, opened or closed a shelf, or left
// the frame.
void popIn(int slot, std::function<void()> then);
// Moves an element above all others except a border. If it was selected, it stays selected. Like
// `removeElement`, this leaves an empty slot at its old index.
void moveToFront(int slot);
void removeElement(int slot);

}  // namespace app::editor
