// The open preview: what it shows, and what its parts call of each other. Pages count from 1 here, and page 0
// is the title page; the frames of a page count from 0, in the order in which they are read.
#pragma once

#include "app/editor/element.h"
#include "app/editor/paper.h"
#include "app/preview/forms.h"

namespace app::preview {

inline const Form* form = &comic;  // of the open book
inline int currentPage = 0, currentFrame = 0;
inline bool isZoomed = false;  // the current frame, or the title page, fills the screen

// What stands on the screen, from the back to the front.
struct Layers {
  Group page;             // moves and grows with the zoom
  Group paper, elements;  // on it
  Group curtains;
  Group moving;  // elements with a recorded effect, and what is before them, while their frame is open
  Group controls;
};
inline Layers layers;

std::vector<const editor::FramePlace*> framesOf(int page);
const editor::FramePlace* openFrame();  // of the title page there is none
const Closeup& closeup();               // of the current frame

// ---- The page (page.cpp) ----
void renderPage();  // the current one, or the title page, in place of what was there

// An element with a recorded effect stands on the page as long as its frame isn't open.
bool moves(const editor::projectObject& element);
// The frame of a page in which an element of this row plays.
int frameOf(const editor::projectObject& element, int page, int row);

// ---- What moves on it (effects.cpp) ----
// From the back to the front. `places`: where those of its row lie on the page.
void addToFrame(editor::projectObject& element, const editor::ElementView& onPage,
                const editor::Places& places, int ofFrame);
void startFrameEffects();        // of the current frame
void stopAnimations();           // all that moves stands on the page again
void showStanding(bool onPage);  // what stands still before it, for a photo of the page
void leaveOutMoving();           // of the page, with what stands before it
void forgetMoving();

// ---- Zooming and walking (zoom.cpp, walk.cpp) ----
void buildCurtains();
void onFrameDoubleTap(int onFrame);
void zoomIntoFrame();
void showWholePage();  // at once
void stopZoom();

void buildButtons();
void updateNavigationButtons();
void stopButtons();
inline bool isButtonBusy = false;  // since a press, and for half a second after it

// ---- The child's own voice (voice.cpp) ----
void buildVoiceButtons();
void resetRecordingControls();  // for what fills the screen now; what was recorded or heard ends

// ---- Photos (snapshot.cpp) ----
void takeSnapshot();
void finishSnapshot();  // before anything else is shown

}  // namespace app::preview
