// Pages and frames: turning, zooming in and out, and the fingers and keys that do it.
#include <algorithm>
#include <cmath>

#include "app/Reader/decryptfile.h"
#include "app/Reader/simple_reader/parts.h"

namespace app::Reader::simple_reader {
namespace {

constexpr double pageSide = 1024, edge = 50;
constexpr Ms zoomTime = 300ms;

Object room, swipeArea, pagePicture;
std::vector<Object> frameAreas;
double fitScale = 1;  // of the page while no frame is open

// ---- Kept from one book to the next ----
double previousZoomScale = 1;
bool isInputArmed = true;
Timer inputRest;

// ---- Four curtains around an open frame ----

struct Curtains {
  Object top, bottom, left, right;
};
Curtains curtains;

struct Edges {
  double top, bottom, left, right;
};
constexpr Edges parked{-canvasHeight / 4, canvasHeight * 5 / 4, -canvasWidth / 4, canvasWidth * 5 / 4};

Edges around(double width, double height) {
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

std::string pictureName(int page) { return "pages/page" + std::to_string(page) + book.pictureEnding; }

// A book may have a second picture of a page. It also shows what moves in the frames, and stands there while
// none is open.
std::optional<Path> stillPicture(int page) {
  const Path file = bookFile("pages/page" + std::to_string(page) + "_still.jpg");
  return fileExists(file) ? std::optional(file) : std::nullopt;
}

void showStill(bool isStill) {
  if (auto still = stillPicture(book.page))
    pagePicture.picture(isStill ? *still : bookFile(pictureName(book.page)));
}

// The offline edition keeps its pages enciphered: only the one on the screen lies there plain.
Timer plainPagesGo;

void removePlainPages(const std::string& but) {
  const Path pages = bookFile("pages");
  auto names = listFolder(pages);
  for (auto& name : names)
    if (name != but && std::ranges::binary_search(names, name + "e")) removeFile(pages / name);
}

void decipher(int page) {
  const std::string name = pictureName(page);
  decryptfile::decryptFile(folderName + "/" + name + "e", folderName + "/" + name);
  plainPagesGo.cancel();
  plainPagesGo = after(20ms, [=] { removePlainPages(name.substr(name.rfind('/') + 1)); });
}

// What is likely to be seen next is made ready beside: the page's sharper twin for its frames, and the
// neighbours.
std::vector<Prepared> prepared;

void prepareNeighbours(int page) {
  std::vector<Prepared> next;
  if (!book.isFrameOpen)
    for (int other : {page, page + 1, page - 1})
      if (auto still = stillPicture(other)) next.push_back(preparePicture(*still, false));
  for (int other : {page, page + 1, page - 1})
    if (const Path file = bookFile(pictureName(other)); fileExists(file))
      next.push_back(preparePicture(file, other == page));
  prepared = std::move(next);
}

// The page comes first: it is decoded while the rest of the screen is made. In the second frame it shows.
Timer pageShows;

void prepare(int page) {
  const Path file = bookFile(pictureName(page));
  prepared.push_back(preparePicture(book.isFrameOpen ? file : stillPicture(page).value_or(file)));
  pageShows.cancel();
  pageShows = after(0ms, [=] { pageShows = after(0ms, [=] { prepareNeighbours(page); }); });
}

Object loadPage(int page) {
  if (isOffline) decipher(page);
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

// ---- A finger turns the page: it swipes, or taps at an edge ----

// Which finger, and where it went down: it may be lifted over a game, which keeps that to itself.
using Beginning = std::tuple<int, double, double>;
std::optional<Beginning> swiping;
Ms touchedAt{0};
Timer turnedByTap;  // children tap twice, and want one page

void turn(const Touch& touch) {
  if (!isInputArmed || touch.phase != Phase::ended) return;
  if (isRecording) return;  // the other hand only holds the tablet
  const double end = touch.x, start = touch.xStart;
  const bool isTap = !touch.movedBy(edge);
  if (isGameOpen() && !isTap) return;  // there fingers move a lot: only taps count
  if (isTap && (end < edge || end > canvasWidth - edge)) {
    if (turnedByTap.running()) return;
    turnedByTap = after(400ms, [] {});
  }
  if (end < start - edge)
    nextStep();
  else if (end > start + edge)
    previousStep();
  else if (end > canvasWidth - edge)
    nextStep();
  else if (end < edge)
    previousStep();
  takeInput(false);
}

void swipe(const Touch& touch) {
  const Beginning beginning{touch.id, touch.xStart, touch.yStart};
  if (touch.began()) {
    swiping = beginning;
    touchedAt = now();
  }
  if (!touch.ended() || swiping != beginning) return;
  swiping.reset();
  // A thumb that has held the tablet by its edge turns nothing when it goes; an arrow may be pressed long.
  const bool hasRested = now() - touchedAt > 1s && !touch.movedBy(edge) && touch.target == swipeArea;
  if (!hasRested) turn(touch);
}

// ---- A double tap opens a frame, or closes it; a swipe over it turns the page as well ----

int taps = 0;
Timer tapWindow;

void tapped(int frame) {
  if (isRecording) return;
  if (!book.isFrameOpen) {
    book.frame = frame;
    openFrame();
  } else if (book.kind.opens == Opens::never) {
    book.isFrameOpen = false;
    closeFrame();
  }
}

bool isAtEdge(double x) { return x < edge || x > canvasWidth - edge; }

void touchFrame(const Touch& touch, int frame) {
  if (touch.began()) {
    if (!isGameOpen()) touch.hold();  // into a game a finger may slide from beside it
    if (!tapWindow.running()) {
      taps = 0;
      tapWindow = after(500ms, [] { taps = 0; });
    }
    taps = std::min(taps + 1, 2);
  } else if (touch.ended()) {
    touch.release();
    if (std::abs(touch.x - touch.xStart) > edge) {
      taps = 0;
      return turn(touch);
    }
    if (taps < 2 || touch.phase != Phase::ended) return;
    tapWindow.cancel();
    taps = 0;
    tapped(frame);
  }
}

// ---- An open frame fills the screen ----

void stopFrame() {
  stopNarration();
  stopOwnVoice();
  stopEffects();
}

// No two openings in a row have the same scale.
double zoomTo(const FrameRectangle& place) {
  constexpr double largest = 2.5;
  const double fitting = std::min(canvasWidth / place.w, canvasHeight / place.h);
  double scale = std::min(fitting, largest);
  while (scale == previousZoomScale || (fitting > largest && scale == largest))
    scale = std::min(fitting, largest) + random(1, 100'000) / 1e10;
  return pageScale = previousZoomScale = scale;
}

void movePageTo(const FrameRectangle& place, double scale) {
  auto [x, y] = pageCorner(place, scale, fitScale);
  if (pagePicture.width() != pageSide || pagePicture.height() != pageSide) {  // a photo
    x = centreX - (place.x + place.w / 2) * scale;
    y = centreY - (place.y + place.h / 2) * scale;
  }
  pagePicture.toBack();
  room.toBack();
  move(pagePicture, {.x = x, .y = y, .xScale = scale, .yScale = scale}, zoomTime,
       {.delay = 1ms, .easing = quadInOut});
}

// ---- Steps from frame to frame ----

// The next frame that can be opened in this direction, or 0: one without a size can't.
int frameFrom(int page, int frame, int direction) {
  do frame += direction;
  while (frame >= 1 && frame <= book.frameCount(page) && !book.frames[page][frame - 1].hasSize());
  return frame >= 1 && frame <= book.frameCount(page) ? frame : 0;
}

// Frame 0 shows the whole page.
void openIn(int page, int frame) {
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

void turnsPages(const Object& place) { place.onTouch(swipe); }

void buildPages() {
  const Path wall = "Reader/assets/reading_room.jpg";
  room = screen.add(picture(wall)).at(centreX, centreY);
  preparePicture(wall);
  swipeArea = screen.add(rectangle(pageSide, pageSide)).at(centreX, centreY).alpha(0).touchableWhenClear();
  turnsPages(swipeArea);
  swiping.reset();
  showPage(0);
  buildCurtains();
}

void showPage(int page) {
  stopFrame();
  removePage();
  if (curtains.top.exists()) moveCurtains(parked);

  book.page = page;
  pagePicture = loadPage(page).anchor(topLeft).name("page");
  if (pagePicture.loaded()) prepare(page);
  const double width = pagePicture.width(), height = pagePicture.height();
  if (!book.isFrameOpen) showStill(true);
  fitScale = std::min({1., (canvasWidth - 2 * edge) / width, canvasHeight / height});  // the arrows stay free
  pagePicture.scale(fitScale).at(centreX - width * fitScale / 2, centreY - height * fitScale / 2);

  for (int frame = 1; frame <= book.frameCount(page); ++frame) {
    auto& place = book.frames[page][frame - 1];
    if (!place.hasSize()) continue;
    Object area = rectangle(place.w, place.h).anchor(topLeft).scale(fitScale).alpha(0).touchableWhenClear();
    area.at(pagePicture.x() + place.x * fitScale, pagePicture.y() + place.y * fitScale);
    area.onTouch([=](const Touch& touch) {
      // Where a frame is larger than its photo, the edge turns the page as it does beside others.
      if (isAtEdge(touch.xStart) && isAtEdge(touch.x)) return false;
      touchFrame(touch, frame);
      return true;
    });
    frameAreas.push_back(area);
  }
  refreshControls();

  if (page == 0 || !book.narration) return;
  loadPageNarration();
  const bool opensItself =
      book.kind.opens == Opens::always || (book.kind.opens == Opens::onFirstPage && page == 1);
  if (int first = frameFrom(page, 0, 1); opensItself && first) openIn(page, first);
}

// The offsets are made for frames of 497 and 1004 units on a page of 1024.
std::pair<double, double> pageCorner(const FrameRectangle& frame, double scale, double fitScale) {
  const bool isWide = frame.w >= 1004, isHigh = frame.h >= 1004;
  const double right = isWide && isHigh   ? 280
                       : isWide || isHigh ? 162
                                          : 40,
               down = isWide && isHigh   ? 110
                      : isWide || isHigh ? -10
                                         : -130;
  const double middle = pageSide * fitScale / 2;
  return {(middle - frame.x - frame.w / 2) * scale + right, (middle - frame.y - frame.h / 2) * scale + down};
}

void openFrame() {
  if (book.frame < 1 || book.frame > book.frameCount(book.page)) return;
  auto& place = book.frames[book.page][book.frame - 1];
  if (!place.hasSize()) return;
  stopFrame();

  showStill(false);
  const double scale = zoomTo(place);
  movePageTo(place, scale);
  moveCurtains(around(place.w * scale, place.h * scale));

  book.isFrameOpen = true;
  if (book.narration) {
    playBackgroundLoop(book.frame);
    pendingStart = after(1ms, [] {
      if (!isMuted) playFrameNarration(book.frame);
      startPageEffects(book.frame);
    });
    closeDrawer();  // it tells the number of the frame before
    offerDrawer();
  }
  refreshControls(true);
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
  moveCurtains(around(width, height));
  refreshControls();
}

bool nextStep() {
  const int next = book.isFrameOpen ? frameFrom(book.page, book.frame, 1) : 0;
  if (next) {
    openIn(book.page, next);
  } else if (book.page >= book.lastPage()) {
    return false;
  } else if (book.isFrameOpen) {
    openIn(book.page + 1, frameFrom(book.page + 1, 0, 1));
  } else {
    showPage(book.page + 1);
  }
  refreshControls();
  return true;
}

void previousStep() {
  const int previous = book.isFrameOpen ? frameFrom(book.page, book.frame, -1) : 0;
  if (previous) {
    openIn(book.page, previous);
  } else if (book.page == 0) {
    return;
  } else if (book.isFrameOpen) {
    openIn(book.page - 1, frameFrom(book.page - 1, book.frameCount(book.page - 1) + 1, -1));
  } else {
    showPage(book.page - 1);
  }
  refreshControls();
}

void advanceFrame(std::optional<int> ordinal) {
  if (!ordinal) {
    const int next = frameFrom(book.page, book.frame, 1);
    if (next)
      openIn(book.page, next);
    else if (book.page < book.lastPage())
      openIn(book.page + 1, frameFrom(book.page + 1, 0, 1));
    return refreshControls(true);
  }
  int page = 1, frame = *ordinal;
  while (page < book.lastPage() && frame > book.frameCount(page)) frame -= book.frameCount(page++);
  const int next = frameFrom(page, frame - 1, 1);  // itself, unless it has no size
  openIn(page, next ? next : frameFrom(page, frame, -1));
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

void takeInput(bool now, Ms rest) {
  isInputArmed = now;
  inputRest.cancel();
  if (!now) inputRest = after(rest, [] { isInputArmed = true; });
}
bool takesInput() { return isInputArmed; }

void raiseCurtains() {
  for (auto& curtain : {curtains.top, curtains.bottom, curtains.left, curtains.right}) curtain.toFront();
}

void forgetPages() {
  takeInput(true);
  plainPagesGo.cancel();
  pageShows.cancel();
  if (isOffline) removePlainPages("");
  prepared.clear();
  removePage();
}

}  // namespace app::Reader::simple_reader
