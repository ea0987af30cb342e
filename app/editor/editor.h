// The state of the open editor, and the functions that its parts share. All indices start at 0.
#pragma once

#include "app/editor/element.h"
#include "app/editor/paper.h"

namespace app::editor {

inline const Workspace* workspace = &comic;  // of the open project

enum class Mode {
  none,      // between two views, and while another screen is open
  fullPage,  // the overview: the whole page, small
  onePanel   // the edit view: one row of the page
};
inline Mode whichMode = Mode::none;
inline int currentPage = 0, currentRow = 0, currentFrame = 0;  // a project may have no page

inline constexpr int noElement = -1;
// The view at index i shows `rowElements()[i]`, and is empty if that element was deleted. Always change both
// lists. (A comic's overview, where elements can't be changed, has the views of both rows.)
inline std::vector<ElementView> elementViews;
inline int selectedElement = noElement;  // index in both lists
inline int selectionCount = 0;           // number of calls of `select`, also for the same element

// The layers of the screen from back to front. The controls of a view belong in one of these groups, and are
// removed with the view.
struct Layers {
  Group page;
  Group controls;  // the controls around the page
  Group corners;   // those of them that are hidden while a shelf is open
  Group bars;      // toolbars along the top (controls.h)
  Group marks;     // the selection box of a comic
  Group shelves;
};
inline Layers layers;
inline FrameGroups frameGroups;  // in `layers.page`; each view is in the group of its frame

// ---- The visible page (view.cpp) ----

std::vector<projectObject>& rowElements();  // of the current row
const projectFrame& openFrame();            // the frame whose elements can be changed
bool isInOpenFrame(const projectObject& element);
CanvasMapping editMapping();              // maps stored positions to the canvas
inline double scrollOffset = 0;           // scroll offset of a single page
inline constexpr double windowTop = 172;  // upper edge of the visible part of a page

// Both remove the empty slots of deleted elements and redraw everything, so indices become invalid.
void showPageOverview();  // the current page, with its controls
void showFrameEditing();
void clearView();                 // removes the current view with all its controls
void redrawPlaceholders();        // redraws placeholders, whose pack may have arrived
void showCurrentFrameElements();  // draws the elements that were added to the row's list
// Draws an element in its frame, with touch handling.
ElementView drawForEditing(projectObject& element, CharacterMotion motion = CharacterMotion::none);

// ---- Selecting (selecting.cpp) ----

// Both return nullptr if nothing is selected.
const ElementView* selectedView();
projectObject* selectedRecord();
int slotOf(const Object& shown);        // `noElement` if it was deleted, or the edit view was left
void select(int slot);                  // also updates the tools, or the shelf for effects
void showChange();                      // redraws the selected element; part of it always stays visible
void showSelectionBox();                // around the selected element
void hideSelectionBox();                // while an effect plays
int lastFrameElement();                 // the topmost element of the open frame, except a border
bool elementTouch(const Touch& touch);  // for every view: selects and drags
// Tells the child why a placeholder is shown.
void tellMissing(const projectObject& element, const std::string& what = "Asset pack");

// ---- Adding, removing (adding.cpp) ----

void putIntoOpenFrame(projectObject& element);  // sets its index and its frame
// Adds a new element to the open frame, above all others except a border. Sets its position, frame and index,
// and draws it. Returns its index in the lists.
int addElement(projectObject element, ElementSource source);
void redrawElement(int slot);  // call after its picture was replaced
// Animates a new element: pictures grow, single lines of text shrink, others appear at once. `then` isn't
// called if the element was deleted meanwhile, or another frame, element or shelf was opened.
void popIn(int slot, std::function<void()> then);
// Moves an element, and the selection, to the end of the lists. Like removing, it leaves an empty slot.
void moveToFront(int slot);
void removeElement(int slot);

}  // namespace app::editor
