// The open editor: what it shows, and what all its parts work on. Pages, rows, frames and elements count from
// 0 here.
#pragma once

#include "app/editor/element.h"
#include "app/editor/paper.h"

namespace app::editor {

inline const Workspace* workspace = &comic;  // of the open project

enum class Mode {
  none,      // between the two, and while another screen is shown
  fullPage,  // the overview: the whole page, small
  onePanel   // the edit view: one row of it, where elements are changed
};
inline Mode whichMode = Mode::none;
inline int currentPage = 0, currentRow = 0, currentFrame = 0;  // a project may have no page

inline constexpr int nothing = -1;
// The i-th view shows the i-th element of the row; a deleted one leaves an empty view. Whoever changes one of
// the two lists changes the other. (A comic's overview shows both its rows, and nothing is changed there.)
inline std::vector<ElementView> elementViews;
inline int selectedElement = nothing;  // its place in both lists
inline int selections = 0;             // so far; a touch on the element that is selected already is one, too

// What stands on the screen, from the back to the front. Whoever builds a view's control puts it into one of
// these groups, and it goes with the view.
struct Layers {
  Group page;
  Group controls;  // around the page
  Group corners;   // those of them that make room when a shelf opens
  Group bars;      // along the top (controls.h)
  Group marks;     // the selection box of a comic
  Group shelves;
};
inline Layers layers;
inline FrameGroups frameGroups;  // in `layers.page`: each element's view stands in the group of its frame

// ---- The page on view (view.cpp) ----

std::vector<projectObject>& rowElements();  // of the current row
const projectFrame& openFrame();
bool isInOpenFrame(const projectObject& element);
Places editPlaces();                      // where stored places lie on the canvas at this moment
inline double scrolled = 0;               // so far has a single page moved up
inline constexpr double windowTop = 172;  // below it one looks at the page

// Both squeeze the project and draw all anew: places in the lists don't last beyond them.
void showPageOverview();  // of the current page, and its controls when they aren't there
void showFrameEditing();
void clearView();                 // removes whichever is shown, with all its controls
void drawMissingAgain();          // the pack of a placeholder may have arrived
void showCurrentFrameElements();  // draws what the row's list has got more than `elementViews`
ElementView drawForEditing(projectObject& element, bool moving = false);  // in its frame, with its touch

// ---- Selecting (selecting.cpp) ----

const ElementView* selectedView();  // nothing selected: nullptr, for both
projectObject* selectedRecord();
int slotOf(const Object& shown);        // `nothing` once it is deleted, or its view has been left
void select(int slot);                  // marks it; the tools follow, or the effects' shelf
void showChange();                      // of the selected record; some of it stays within reach
void showSelectionBox();                // around the selected element as it stands now
void hideSelectionBox();                // while something plays
int lastFrameElement();                 // the topmost element of the open frame that is no border
bool elementTouch(const Touch& touch);  // of every view: selects and drags
void tellMissing(const projectObject& element, const std::string& what = "Asset pack");  // a placeholder's

// ---- Adding, removing (adding.cpp) ----

void putIntoOpenFrame(projectObject& element);  // as the next one of its row's list
// Puts a new element into the open frame, on top of all but a border: gives it its place, its frame and its
// index, and draws it. What comes back is its place in the lists.
int addElement(projectObject element, Arrival arrival);
void redrawElement(int slot);  // after its record got another picture
// Pictures grow, lines of text shrink, the rest is there at once. `then` isn't called when the element has
// gone by that time, or the child has gone on to another frame, element or shelf.
void popIn(int slot, std::function<void()> then);
// It moves to the end of the lists and leaves an empty slot behind, as does a removed one. The selection goes
// along.
void moveToFront(int slot);
void removeElement(int slot);

}  // namespace app::editor
