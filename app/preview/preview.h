// The state of the open preview, and the functions that its source files share. Pages count from 1; page 0 is
// the title page. The frames of a page count from 0, in reading order.
#pragma once

#include "app/editor/element.h"
#include "app/editor/paper.h"
#include "app/preview/forms.h"

namespace app::preview {

inline const Form* form = &comic;  // for the type of the open book
inline int currentPage = 0, currentFrame = 0;
inline bool isZoomed = false;  // the current frame, or the title page, fills the screen

// The layers of the screen, from the back to the front.
struct Layers {
  Group page;             // moved and scaled by the zoom
  Group paper, elements;  // parts of `page`
  Group curtains;
  // Copies of the elements with a recorded effect, and of those in front of them. Shown while their frame is
  // open.
  Group moving;
  Group controls;
};
inline Layers layers;

std::vector<const editor::FrameKind*> framesOf(int page);
const editor::FrameKind* currentFrameKind();  // null on the title page
const Closeup& closeup();                     // of the current frame

// ---- The page (page.cpp) ----
void renderPage();  // draws the current page, or the title page, again

// Returns whether an element has a recorded effect, which plays while its frame is open.
bool hasRecordedEffect(const editor::projectObject& element);
// Returns the index of the frame in which an element is. `page` and `row` are those of the element.
int frameOf(const editor::projectObject& element, int page, int row);

// ---- Elements with effects (effects.cpp) ----
// If an element has a recorded effect, or is in front of such an element of its frame, creates the copy that
// is shown while the frame is open. Call this for the elements of a page from the back to the front.
// `mapping`: the coordinates of the row on the page.
void addToFrame(editor::projectObject& element, const editor::ElementView& onPage,
                const editor::CanvasMapping& mapping, int frameIndex);
void startFrameEffects();  // of the current frame
void stopAnimations();     // also shows all elements on the page again
// On the page, shows or hides the elements without an effect that the open frame shows as copies in
// `layers.moving`. A photo contains only the page: call this with `true` before it is taken, and with `false`
// afterwards.
void showStaticElements(bool isVisible);
// For the exporter: on the page, hides elements with an effect, and those in front of them.
void hideMovingElements();
void clearMovingElements();

// ---- Zoom and navigation (zoom.cpp, navigation.cpp) ----
void buildCurtains();
void onFrameDoubleTap(int onFrame);
void zoomIntoFrame();
void showWholePage();  // without an animation
// Stops the effects of the open frame. If the child has just asked for a photo, it is taken first.
void leaveFrame();

void buildButtons();
void updateNavigationButtons();
void stopButtons();
// True while a button is touched. Stays true for half a second after the button is released, or after a key
// is pressed or released.
inline bool isButtonBusy = false;

// ---- The child's own voice (voice.cpp) ----
void buildVoiceButtons();
void resetRecordingControls();  // stops recording and playback, and updates the buttons

// ---- Photos of the open frame or the title page, for the device's photo library (snapshot.cpp) ----
void takeSnapshot();    // takes a photo after a short moment
void finishSnapshot();  // takes this photo at once if it is still to come; call before the screen changes

}  // namespace app::preview
