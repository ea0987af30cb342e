// Pages and frames: turning pages, zooming in and out, and the gestures for it.
#include <algorithm>
#include <cmath>

#include "app/Reader/decryptfile.h"
#include "app/Reader/simple_reader/parts.h"

namespace app::Reader::simple_reader {
namespace {

constexpr double pageSide = 1024;
constexpr double edge = 50;  // width of the areas at the sides of the screen where a tap turns the page
constexpr double swipeLength = 50;  // longer movements are swipes, shorter ones taps
constexpr Ms zoomTime = 300ms;

Object background, swipeArea, pagePicture;
std::vector<Object> frameAreas;
double fitScale = 1;  // of the page while no frame is open

double previousZoomScale = 1;  // of the frame that was opened last, even if that was in another book
Timer inputPause;

// ---- Four curtains around an open frame ----

struct Curtains {
  Object top, bottom, left, right;
};
Curtains curtains;

struct Edges {
  double top, bottom, left, right;
};
constexpr Edges parked{-canvasHeight / 4, canvasHeight * 5 / 4, -canvasWidth / 4, canvasWidth * 5 / 4};

Edges edgesAround(double width, double height) {
  return {(canvasHeight - height) / 2, (canvasHeight + height) / 2, (canvasWidth - width) / 2,
          (canvasWidth + width) / 2};
}

void moveCurtains(const Edges& to) {
  move(curtains.top, {.y = to.top}, zoomTime, {.easing = quadInOut});
  move(curtains.bottom, {.y = to.bottom}, zoomTime, {.easing = quadInOut});
  move(curtains.left, {.x = to.left}, zoomTime, {.easing = quadInOut});
  move(curtains.right, {.x = to.right}, zoomTime, {.easing = quadInOut});
}

void buildCurtains() {
  auto curtain = [](const char* side, double width, double height, Anchor anchor, double x, double y) {
    const Path file = "Reader/assets/curtain_"s + side + ".jpg";
    return screen.add(picture(file, width, height)).name("curtain").anchor(anchor).at(x, y);
  };
  curtains = {curtain("top", canvasWidth, canvasHeight / 2, bottom, centreX, parked.top),
              curtain("bottom", canvasWidth, canvasHeight / 2, top, centreX, parked.bottom),
              curtain("left", canvasWidth / 2, canvasHeight, right, parked.left, centreY),
              curtain("right", canvasWidth / 2, canvasHeight, left, parked.right, centreY)};
}

// ---- The pages' pictures ----

std::string pictureName(int page) { return "pages/page" + std::to_string(page) + book.pictureExtension; }

// Returns the page's second picture, if it has one. It includes the objects that effects animate in the
// frames, and is shown while no frame is open.
std::optional<Path> stillPicture(int page) {
  const Path file = bookFile("pages/page" + std::to_string(page) + "_still.jpg");
  return fileExists(file) ? std::optional(file) : std::nullopt;
}

void showStill(bool isStill) {
  if (auto still = stillPicture(book.page))
    pagePicture.picture(isStill ? *still : bookFile(pictureName(book.page)));
}

// The pages of the offline edition are encrypted. Only the page on the screen exists as a decrypted file.
Timer cleanupTimer;

void removeDecryptedPages(const std::string& except) {
  const Path pages = bookFile("pages");
  auto names = listFolder(pages);
  for (auto& name : names)
    if (name != except && std::ranges::binary_search(names, name + "e")) removeFile(pages / name);
}

void decryptPage(int page) {
  const std::string name = pictureName(page);
  decryptfile::decryptFile(folderName + "/" + name + "e", folderName + "/" + name);
  cleanupTimer.cancel();
  cleanupTimer = after(20ms, [=] { removeDecryptedPages(name.substr(name.rfind('/') + 1)); });
}

// The pictures that are likely to be shown next, decoded in the background: the page at the higher resolution
// that its frames need, and the neighbouring pages. While the still picture is shown instead of the page, the
// page is decoded at its usual resolution, because the zoom into a frame starts with that.
std::vector<PreloadedPicture> preloadedPictures;

void preloadNeighbours(int page) {
  std::vector<PreloadedPicture> next;
  if (!book.isFrameOpen)
    for (int other : {page, page + 1, page - 1})
      if (auto still = stillPicture(other)) next.push_back(preloadPicture(*still, false));
  const bool isShown = book.isFrameOpen || !stillPicture(page);
  for (int other : {page, page + 1, page - 1})
    if (const Path file = bookFile(pictureName(other)); fileExists(file))
      next.push_back(preloadPicture(file, other == page && isShown));
  preloadedPictures = std::move(next);
}

// The current page has priority: it is decoded while the rest of the screen is built. The neighbouring pages
// follow two frames of the animation loop later, when the current page is visible.
Timer neighboursTimer;

void preloadPage(int page) {
  const Path file = bookFile(pictureName(page));
  preloadedPictures.push_back(preloadPicture(book.isFrameOpen ? file : stillPicture(page).value_or(file)));
  neighboursTimer.cancel();
  neighboursTimer = after(0ms, [=] { neighboursTimer = after(0ms, [=] { preloadNeighbours(page); }); });
}

Object loadPage(int page) {
  if (isOffline) decryptPage(page);
  Object shown = picture(bookFile(pictureName(page)));
  if (shown.loaded()) return shown;
  shown.remove();
  return rectangle(pageSide, pageSide);
}

void removePage() {
  pagePicture.remove();
  for (auto& area : frameAreas) area.remove();
  frameAreas.clear();
}

// ---- Gestures that turn the page: a swipe, or a tap near the edge ----

// The touch that may become a swipe: the finger's id, and the point where the touch started. The id alone
// isn't enough: if the finger is lifted over a game, `currentSwipe` isn't cleared, and a later touch may have
// the same id.
using TouchStart = std::tuple<int, double, double>;
std::optional<TouchStart> currentSwipe;
Ms touchedAt{0};
Timer tapTimer;  // a double tap turns only one page

void turn(const Touch& touch) {
  if (isInputPaused() || touch.phase != Phase::ended) return;
  if (isRecording) return;  // the touch may come from the hand that holds the tablet
  const double end = touch.x, start = touch.xStart;
  const bool isTap = !touch.movedBy(swipeLength);
  if (isGameOpen() && !isTap) return;  // in games fingers move a lot, so only taps count
  if (isTap && (end < edge || end > canvasWidth - edge)) {
    if (tapTimer.running()) return;
    tapTimer = after(400ms, [] {});
  }
  if (end < start - swipeLength)
    nextStep();
  else if (end > start + swipeLength)
    previousStep();
  else if (end > canvasWidth - edge)
    nextStep();
  else if (end < edge)
    previousStep();
  pauseInput();
}

void swipe(const Touch& touch) {
  const TouchStart touchStart{touch.id, touch.xStart, touch.yStart};
  if (touch.began()) {
    currentSwipe = touchStart;
    touchedAt = now();
  }
  if (!touch.ended() || currentSwipe != touchStart) return;
  currentSwipe.reset();
  // A thumb that rested on the edge while holding the tablet turns no page when it is lifted. A long press on
  // an arrow does.
  const bool hasRested = now() - touchedAt > 1s && !touch.movedBy(swipeLength) && touch.target == swipeArea;
  if (!hasRested) turn(touch);
}

// ---- Gestures on a frame: a double tap opens or closes it, a swipe turns the page ----

int taps = 0;
Timer tapWindow;

void onDoubleTap(int frame) {
  if (isRecording) return;
  if (!book.isFrameOpen) {
    book.frame = frame;
    openFrame();
  } else if (book.kind.autoOpen == AutoOpen::never) {
    book.isFrameOpen = false;
    closeFrame();
  }
}

bool isAtEdge(double x) { return x < edge || x > canvasWidth - edge; }

void touchFrame(const Touch& touch, int frame) {
  if (touch.began()) {
    // While a game is open, the frame doesn't capture the touch, so that the finger can slide into the game.
    if (!isGameOpen()) touch.capture();
    if (!tapWindow.running()) {
      taps = 0;
      tapWindow = after(500ms, [] { taps = 0; });
    }
    taps = std::min(taps + 1, 2);
  } else if (touch.ended()) {
    touch.release();
    if (std::abs(touch.x - touch.xStart) > swipeLength) {
      taps = 0;
      return turn(touch);
    }
    if (taps < 2 || touch.phase != Phase::ended) return;
    tapWindow.cancel();
    taps = 0;
    onDoubleTap(frame);
  }
}

// ---- Zooming into a frame ----

void stopFrame() {
  stopNarration();
  stopOwnVoice();
  stopEffects();
}

// Returns the scale at which a frame fits the screen, but at most about 2.5. If the last opened frame had the
// same scale, adds a tiny random amount, so that `pageScale` always changes. The app doesn't need this at
// present.
double scaleOf(const FrameRectangle& frame) {
  constexpr double maxScale = 2.5;
  const double fitToScreen = std::min(canvasWidth / frame.w, canvasHeight / frame.h);
  double scale = std::min(fitToScreen, maxScale);
  while (scale == previousZoomScale || (fitToScreen > maxScale && scale == maxScale))
    scale = std::min(fitToScreen, maxScale) + random(1, 100'000) / 1e10;
  return scale;
}

void movePageTo(const FrameRectangle& frame, double scale) {
  auto [x, y] = pageCorner(frame, scale, fitScale);
  if (pagePicture.width() != pageSide || pagePicture.height() != pageSide) {  // another size, e.g. a photo
    x = centreX - (frame.x + frame.w / 2) * scale;
    y = centreY - (frame.y + frame.h / 2) * scale;
  }
  pagePicture.toBack();
  background.toBack();
  move(pagePicture, {.x = x, .y = y, .xScale = scale, .yScale = scale}, zoomTime,
       {.delay = 1ms, .easing = quadInOut});
}

// ---- Moving from frame to frame ----

// These functions return the number of a frame on the given page, or 0 if there is none. Frames without a
// size are skipped, since they can't be opened.
int neighbourFrame(int page, int frame, int direction) {
  do frame += direction;
  while (frame >= 1 && frame <= book.frameCount(page) && !book.frameRectangle(page, frame).hasSize());
  return frame >= 1 && frame <= book.frameCount(page) ? frame : 0;
}
int nextFrame(int page, int frame) { return neighbourFrame(page, frame, 1); }
int previousFrame(int page, int frame) { return neighbourFrame(page, frame, -1); }
int firstFrame(int page) { return nextFrame(page, 0); }
int lastFrame(int page) { return previousFrame(page, book.frameCount(page) + 1); }

// Frame 0 shows the whole page.
void goToFrame(int page, int frame) {
  book.isFrameOpen = frame > 0;
  if (frame == 0) releaseBackgroundLoop();
  if (page != book.page || frame == 0) showPage(page);
  book.frame = frame;
  if (frame > 0) openFrame();
}

}  // namespace

const std::vector<Segment>& OpenBook::segments(int frame) const {
  static const std::vector<Segment> none;
  if (!narration || page >= int(narration->size()) || frame < 1 || frame > int((*narration)[page].size()))
    return none;
  return (*narration)[page][frame - 1];
}

void enablePageTurning(const Object& object) { object.onTouch(swipe); }

void buildPages() {
  const Path backgroundFile = "Reader/assets/reading_room.jpg";
  background = screen.add(picture(backgroundFile)).at(centreX, centreY);
  preloadPicture(backgroundFile);
  swipeArea = screen.add(rectangle(pageSide, pageSide)).at(centreX, centreY).alpha(0).touchableWhenClear();
  enablePageTurning(swipeArea);
  currentSwipe.reset();
  showPage(0);
  buildCurtains();
}

void showPage(int page) {
  stopFrame();
  removePage();
  if (curtains.top.exists()) moveCurtains(parked);

  book.page = page;
  pagePicture = loadPage(page).anchor(topLeft).name("page");
  if (pagePicture.loaded()) preloadPage(page);
  const double width = pagePicture.width(), height = pagePicture.height();
  if (!book.isFrameOpen) showStill(true);
  fitScale = std::min({1., (canvasWidth - 2 * edge) / width, canvasHeight / height});  // room for the arrows
  pagePicture.scale(fitScale).at(centreX - width * fitScale / 2, centreY - height * fitScale / 2);

  for (int frame = 1; frame <= book.frameCount(page); ++frame) {
    auto& bounds = book.frameRectangle(page, frame);
    if (!bounds.hasSize()) continue;
    Object area = rectangle(bounds.w, bounds.h).anchor(topLeft).scale(fitScale).alpha(0).touchableWhenClear();
    area.at(pagePicture.x() + bounds.x * fitScale, pagePicture.y() + bounds.y * fitScale);
    area.onTouch([=](const Touch& touch) {
      // A frame can extend beyond the page's picture to the screen's edges, where taps turn the page.
      if (isAtEdge(touch.xStart) && isAtEdge(touch.x)) return false;
      touchFrame(touch, frame);
      return true;
    });
    frameAreas.push_back(area);
  }
  bringCurtainsToFront();
  refreshControls();

  if (page == 0 || !book.narration) return;
  loadPageNarration();
  const bool opensItself =
      book.kind.autoOpen == AutoOpen::always || (book.kind.autoOpen == AutoOpen::onFirstPage && page == 1);
  if (int first = firstFrame(page); opensItself && first) goToFrame(page, first);
}

std::pair<double, double> pageCorner(const FrameRectangle& frame, double scale, double fitScale) {
  // Frames are usually 497 or 1004 units wide and high. The offsets depend on the number of long sides.
  constexpr double offsetX[] = {40, 162, 280}, offsetY[] = {-130, -10, 110};
  const int longSides = (frame.w >= 1004) + (frame.h >= 1004);
  const double middle = pageSide * fitScale / 2;
  return {(middle - frame.x - frame.w / 2) * scale + offsetX[longSides],
          (middle - frame.y - frame.h / 2) * scale + offsetY[longSides]};
}

void openFrame() {
  if (book.frame < 1 || book.frame > book.frameCount(book.page)) return;
  auto& frame = book.frameRectangle(book.page, book.frame);
  if (!frame.hasSize()) return;
  stopFrame();

  showStill(false);
  const double scale = scaleOf(frame);
  pageScale = previousZoomScale = scale;
  movePageTo(frame, scale);
  moveCurtains(edgesAround(frame.w * scale, frame.h * scale));

  book.isFrameOpen = true;
  if (book.narration) {
    playBackgroundLoop(book.frame);
    pendingStart = after(1ms, [] {
      if (!isMuted) playFrameNarration(book.frame);
      startPageEffects(book.frame);
    });
    closeDrawer();  // it still shows the previous frame's number
    showDrawerButton();
  }
  refreshControls();
  showOrdinal();
}

void closeFrame() {
  releaseBackgroundLoop();
  stopFrame();
  showStill(true);
  const double width = pagePicture.width() * fitScale, height = pagePicture.height() * fitScale;
  move(pagePicture,
       {.x = centreX - width / 2, .y = centreY - height / 2, .xScale = fitScale, .yScale = fitScale},
       zoomTime, {.delay = 1ms, .easing = quadInOut});
  moveCurtains(edgesAround(width, height));
  bringCurtainsToFront();
  refreshControls();
}

bool nextStep() {
  const int next = book.isFrameOpen ? nextFrame(book.page, book.frame) : 0;
  if (next) {
    goToFrame(book.page, next);
  } else if (book.page >= book.lastPage()) {
    return false;
  } else if (book.isFrameOpen) {
    goToFrame(book.page + 1, firstFrame(book.page + 1));
  } else {
    showPage(book.page + 1);
  }
  bringCurtainsToFront();
  refreshControls();
  return true;
}

void previousStep() {
  const int previous = book.isFrameOpen ? previousFrame(book.page, book.frame) : 0;
  if (previous) {
    goToFrame(book.page, previous);
  } else if (book.page == 0) {
    return;
  } else if (book.isFrameOpen) {
    goToFrame(book.page - 1, lastFrame(book.page - 1));
  } else {
    showPage(book.page - 1);
  }
  bringCurtainsToFront();
  refreshControls();
}

void advanceFrame() {
  const int next = nextFrame(book.page, book.frame);
  if (next)
    goToFrame(book.page, next);
  else if (book.page < book.lastPage())
    goToFrame(book.page + 1, firstFrame(book.page + 1));
  refreshControls();
}

void advanceFrame(int ordinal) {
  int page = 1, frame = ordinal;
  while (page < book.lastPage() && frame > book.frameCount(page)) frame -= book.frameCount(page++);
  const int next = nextFrame(page, frame - 1);  // the frame itself, unless it has no size
  goToFrame(page, next ? next : previousFrame(page, frame));
}

Ordinal frameOrdinal() {
  Ordinal ordinal;
  for (int page = 1; page <= book.lastPage(); ++page) {
    const int count = book.frameCount(page);
    ordinal.total += count;
    if (page < book.page) ordinal.number += count;
    if (page == book.page) ordinal.number += book.frame >= 1 && book.frame <= count ? book.frame : count;
  }
  return ordinal;
}

void pauseInput(Ms time) {
  inputPause.cancel();
  inputPause = after(time, [] {});
}
bool isInputPaused() { return inputPause.running(); }

void bringCurtainsToFront() {
  for (auto& curtain : {curtains.top, curtains.bottom, curtains.left, curtains.right}) curtain.toFront();
}

void releasePages() {
  inputPause.cancel();
  cleanupTimer.cancel();
  neighboursTimer.cancel();
  if (isOffline) removeDecryptedPages("");
  preloadedPictures.clear();
  removePage();
}

}  // namespace app::Reader::simple_reader
