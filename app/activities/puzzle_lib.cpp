// A jigsaw puzzle: the picture is cut into pieces, which the child puts together again.
#include <algorithm>
#include <cmath>

#include "app/Log.h"
#include "app/activities/activities.h"
#include "app/activities/parts.h"
#include "app/toast.h"

namespace app::activities::puzzle_lib {
namespace {

struct Piece {
  Object picture;
  double x, y;  // its position in the finished picture
  bool isPlaced = false, isHeld = false;
};

Run run;
std::vector<Piece> pieces;  // in the order in which they are thrown onto the screen
double width, height;       // of a piece
Object guide, finishedPicture;

// ---- The celebration ----

void fly(const Object& star, To to, int minTime, int maxTime, int wait, Easing easing = linear) {
  to.alpha = 0;
  move(star, to, Ms(random(minTime, maxTime)), {.delay = Ms(wait), .easing = easing});
}

Object randomStar() {
  const Box box = finishedPicture.bounds();
  return run.add(picture(sketchKit / ("star" + std::to_string(random(1, 4)) + ".png")))
      .at(random(int(box.left), int(box.right)), random(int(box.top), int(box.bottom)));
}

void sparkle() {
  auto star = randomStar().scale(random(0, 1) ? 0.5 : 0.2);
  const double size = random(1, 20) / 10.;
  fly(star,
      {.x = star.x() + random(-80, 80),
       .y = star.y() + (random(0, 1) ? 1 : -1) * random(2, 100),
       .xScale = size,
       .yScale = size,
       .rotation = random(0, 460)},
      700, 2000, random(0, 100));
}

// When the puzzle is complete, stars fly over it in two waves. Each star of the second wave takes its
// movement from a random row of one of these tables. Some rows are repeated, to make their movements more
// frequent.
struct Flight {
  int across, down;  // directions
  bool grows;
  int turn;
};
constexpr Flight wide[] = {{1, 1, true, 1},   {1, 1, true, 1},   {-1, 1, true, -1}, {-1, 1, true, -1},
                           {-1, -1, true, 1}, {1, -1, true, -1}, {1, 1, false, 1},  {-1, 1, false, -1}};
constexpr Flight low[] = {{0, 1, true, 0},  {0, 1, true, 0},  {0, 1, true, 0},  {0, 1, true, 0},
                          {0, -1, true, 0}, {0, -1, true, 0}, {0, 1, false, 0}, {0, 1, false, 0}};

Object farStar() {
  const bool isWide = random(0, 1);
  auto star = randomStar().scale(isWide ? 0.5 : 0.2).hide();
  const Flight& flight = (isWide ? wide : low)[random(0, 7)];
  To to;
  if (flight.grows) to.xScale = to.yScale = random(1, 20) / 10.;
  if (isWide) {
    to.x = star.x() + flight.across * random(100, 500);
    to.y = star.y() + flight.down * random(2, 400);
    to.rotation = flight.turn * random(0, 960);
    fly(star, to, flight.grows ? 700 : 900, 1800, random(600, 1000), backIn);
  } else {
    to.x = random(int(star.x()), int(canvasWidth) - 100);
    to.y = star.y() + flight.down * random(2, flight.grows ? 100 : 60);
    to.rotation = (random(0, 1) ? 1 : -1) * random(0, 960);
    fly(star, to, 500, 1800, random(300, 800));
  }
  return star;
}

void burst() {
  std::vector<Object> second;
  for (int i = 0; i < 200; ++i) second.push_back(farStar());
  for (int i = 0; i < 200; ++i) sparkle();
  run.after(600ms, [=] {
    for (auto& star : second) star.show();
  });
}

void complete() {
  for (auto& piece : pieces) piece.picture.hide();
  guide.hide();
  finishedPicture.show();
  run.play("creator/clapping.mp3");
  burst();
}

// ---- Moving the pieces ----

// The guide is a sketch of the whole picture, behind the pieces. While the child holds a piece, the other
// loose pieces are hidden, and the placed ones become translucent, so that the child can see the guide.
void showGuideWhileHeld() {
  const bool isAnyHeld = std::ranges::any_of(pieces, &Piece::isHeld);
  for (auto& piece : pieces) {
    piece.picture.visible(!isAnyHeld || piece.isHeld || piece.isPlaced);
    piece.picture.alpha(isAnyHeld && piece.isPlaced ? 0.6 : 1);
  }
}

void drop(Piece& piece) {
  piece.isHeld = false;
  const Object& shown = piece.picture;
  if (std::abs(shown.x() - piece.x) <= width / 2 && std::abs(shown.y() - piece.y) <= height / 2) {
    shown.at(piece.x, piece.y);
    piece.isPlaced = true;
    run.play(sketchKit / "sounds/image_placed2.mp3");
  }
  showGuideWhileHeld();
  for (auto& other : pieces)
    if (!other.isPlaced) other.picture.toFront();
  if (std::ranges::all_of(pieces, &Piece::isPlaced)) complete();
}

// At least 100 units of a piece stay on the screen.
double keepOnScreen(double position, double size, double end) {
  return std::clamp(position, 100 - size / 2, end - 100 + size / 2);
}

void makeMovable(std::size_t index) {
  auto offset = std::make_shared<std::pair<double, double>>();
  pieces[index].picture.onTouch([=](const Touch& touch) {
    Piece& piece = pieces[index];
    const Object& shown = piece.picture;
    if (touch.began()) {
      if (piece.isHeld) return;  // by another finger
      touch.capture();
      stopMoves(shown.toFront());
      *offset = {shown.x() - touch.x, shown.y() - touch.y};
      piece.isHeld = true;
      piece.isPlaced = false;
      showGuideWhileHeld();
    } else if (touch.isCaptured() && touch.ended()) {
      touch.release();
      drop(piece);
    } else if (touch.isCaptured()) {
      shown.at(keepOnScreen(touch.x + offset->first, width, canvasWidth),
               keepOnScreen(touch.y + offset->second, height, canvasHeight));
    }
  });
}

// ---- Cutting and throwing ----

struct Point {
  double x, y;
};

// Returns where the i-th piece lands; `i` counts from 1. Four pieces fan out over the picture. More pieces
// gather in the corners, clear of the reader's controls.
Point landing(int i, int count) {
  if (count == 4) return {centreX - 100 + 50. * i, centreY - 70 + 40. * i};
  const int each = count / 4, corner = (i - 1) / each, step = 20 * ((i - 1) % each + 1);
  const bool isRight = corner % 2, isLow = corner / 2;
  // On the upper edge, the reader's controls leave the space between these two x positions free.
  constexpr double firstFree = 84, lastFree = 862;
  const double x = isRight ? canvasWidth - (count == 8 ? 150 : 190) : 90;
  const double y = count == 8 ? (isLow ? canvasHeight - 160 : 98) : (isLow ? canvasHeight - 140 : 40);
  if (isLow) return {x + step, y + step};
  return {isRight ? lastFree - width / 2 - 20 * each + step : firstFree + width / 2 + step, y + step};
}

void throwPieces() {
  shuffle(pieces);
  const int count = int(pieces.size());
  const Ms interval = count == 4 ? 400ms : 200ms, time = count == 4 ? 500ms : 300ms;
  for (int i = 1; i <= count; ++i) {
    makeMovable(std::size_t(i - 1));
    const Point end = landing(i, count);
    move(pieces[i - 1].picture.toFront(), {.x = end.x, .y = end.y}, time,
         {.delay = interval * i, .easing = backOut});
    run.after(interval * i, [] { run.play(sketchKit / "sounds/image_down2.mp3"); });
  }
}

// Draws a white rim and a shadow inside the edges of each piece.
void drawRims(const Group& sheet, const Box& box, int columns, int rows) {
  constexpr double rim = 4, shadow = 2;
  auto bar = [&](double left, double top, double right, double bottom, Colour colour) {
    rectangle(right - left, bottom - top).anchor(topLeft).at(left, top).fill(colour).into(sheet);
  };
  for (int i = 0; i < columns * rows; ++i) {
    const double x = box.left + i % columns * width, y = box.top + i / columns * height;
    bar(x, y, x + width, y + rim, white);
    bar(x, y, x + rim, y + height, white);
    bar(x + width - rim, y, x + width, y + height, white);
    bar(x, y + height - rim - shadow, x + width, y + height, white);
    bar(x, y + height - shadow, x + width, y + height, {0.45, 0.33, 0.22});
    bar(x + width - shadow, y + shadow, x + width, y + height, {0.45, 0.33, 0.22});
  }
}

void cut(const Path& file, const Group& whole, int count) {
  const int columns = count == 4 ? 2 : 4, rows = count / columns;
  const Box box = whole.bounds();
  width = box.width() / columns;
  height = box.height() / rows;
  drawRims(whole, box, columns, rows);
  finishedPicture = run.add(fittedPicture(file)).hide();
  guide = run.add(filteredPicture(file));
  for (int i = 0; i < count; ++i) {
    const double x = box.left + i % columns * width, y = box.top + i / columns * height;
    const std::string name = "part" + std::to_string(i + 1);
    const Path part = temporary / (name + ".png");
    if (!savePicture(whole, part, {.area = Box{x, y, x + width, y + height}, .sharp = true})) {
      guide.remove();
      finishedPicture.show();
      toast->show(freeSpaceHint("open this page again."), 4000ms);
      return;
    }
    auto shown = run.add(picture(part, width, height)).name(name).at(-300, -300);
    if (count == 4) shown.x(canvasWidth - 300. * i);
    pieces.push_back({shown, x + width / 2, y + height / 2});
  }
  whole.remove();
  run.after(1000ms, throwPieces);
}

}  // namespace

void initialize(const Effect& effect) {
  const double frameNum = effect.number("frameNum", 4);
  if (frameNum == 0) return Log::show("Nil or Insufficient Parameters passed aborting..");
  const auto file = gamePicture(effect);
  if (!file) return;
  beginGame(run);
  pieces.clear();
  const Group whole = run.add(group());
  fittedPicture(*file).into(whole);
  showBackground(run, sketchKit / "bg.jpg");
  run.after(500ms, [=] { cut(*file, whole, frameNum == 8 || frameNum == 16 ? int(frameNum) : 4); });
}

void removeItems() { run.end(); }

}  // namespace app::activities::puzzle_lib
