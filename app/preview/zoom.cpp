// A double tap zooms into a frame, with curtains around it. Another double tap shows the whole page again.
#include "app/preview/preview.h"

namespace app::preview {
namespace {

constexpr Box open{0, 0, canvasWidth, canvasHeight};

struct Curtains {
  Object top, bottom, left, right;
};
Curtains curtains;

// The frame that the preview has zoomed into, or is zooming into. Null while the whole page or the title page
// is shown.
const editor::FrameKind* zoomedFrame = nullptr;
Timer effectsTimer;

void moveCurtains(const Box& window, Ms time) {
  move(curtains.top, {.y = window.top - canvasHeight / 4}, time);
  move(curtains.bottom, {.y = window.bottom + canvasHeight / 4}, time);
  move(curtains.left, {.x = window.left - canvasWidth / 4}, time);
  move(curtains.right, {.x = window.right + canvasWidth / 4}, time);
}

// Returns the duration of a zoom. Moving from one frame to a frame in another row takes longer if one of the
// two frames is small.
Ms zoomTime(const editor::FrameKind* from, const editor::FrameKind* to) {
  constexpr Ms usual = 200ms;
  if (!from || !to || from->frame.frameY == to->frame.frameY) return usual;
  auto extra = [](auto* kind) { return kind->frame.frameWidth < 500 ? 50ms : 0ms; };
  return usual + extra(from) + extra(to);
}

void zoomOut() {
  isZoomed = false;
  zoomedFrame = nullptr;
  leaveFrame();
  resetRecordingControls();
  move(layers.page, {.x = 0, .y = 0, .xScale = 1, .yScale = 1}, 200ms);
  moveCurtains(open, 200ms);
}

}  // namespace

void buildCurtains() {
  auto curtain = [](const char* side, double width, double height, double x, double y) {
    return picture("Reader/assets/curtain_"s + side + ".jpg", width, height).at(x, y).into(layers.curtains);
  };
  constexpr double width = canvasWidth, height = canvasHeight;
  curtains = {curtain("top", width, height / 2, centreX, -height / 4),
              curtain("bottom", width, height / 2, centreX, height * 1.25),
              curtain("left", width / 2, height, -width / 4, centreY),
              curtain("right", width / 2, height, width * 1.25, centreY)};
}

void onFrameDoubleTap(int onFrame) {
  if (isButtonBusy && deviceName != "Win32") return;
  if (isZoomed) {
    zoomOut();
  } else {
    currentFrame = onFrame;
    zoomIntoFrame();
  }
  updateNavigationButtons();
}

void zoomIntoFrame() {
  leaveFrame();
  isZoomed = true;
  const Closeup& to = closeup();
  const Ms time = zoomTime(std::exchange(zoomedFrame, currentFrameKind()), currentFrameKind());
  move(layers.page, {.x = to.x, .y = to.y, .xScale = to.scale, .yScale = to.scale}, time);
  moveCurtains(to.window, time);
  effectsTimer = after(time + 50ms, startFrameEffects);
  resetRecordingControls();
}

void showWholePage() {
  layers.page.at(0, 0).scale(1);
  zoomedFrame = nullptr;
}

void leaveFrame() {
  finishSnapshot();
  effectsTimer.cancel();  // the effects may not have started yet
  stopAnimations();
}

}  // namespace app::preview
