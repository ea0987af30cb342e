// The child connects numbered dots in their order, and a picture appears. In a second mode, for authors, the
// game records the points where a picture is touched.
#include <cmath>

#include "app/activities/activities.h"
#include "app/activities/pen.h"
#include "app/main.h"

namespace app::activities::connect_dots_lib {
namespace {

constexpr Colour lilac{221 / 255., 181 / 255., 228 / 255.}, red{1, 0, 0}, green{0, 0.6, 0};

Run run;
Object area, finishedPicture;
Sound pictureSound;
Group lines, dotsAndNumbers;
std::vector<Object> dots;
std::size_t current = 0;    // the index of the dot where the next line starts
std::optional<int> finger;  // the id of the finger that draws this line
Object band;                // the line from this dot to the finger

bool isNear(const Object& dot, const Touch& touch, double reach) {
  return std::abs(dot.x() - touch.x) <= reach && std::abs(dot.y() - touch.y) <= reach;
}

Object join(const Object& dot, double x, double y) {
  auto drawn = line(dot.x(), dot.y(), x, y, 5).fill(red);
  drawn.into(lines);
  return drawn;
}

void stretchBand(const Touch& touch) {
  band.remove();
  band = join(dots[current], touch.x, touch.y);
  dots[current].stroke(green, 4);
}

void complete() {
  print("done all");
  StarEffect();
  area.onTouch({});
  finishedPicture.show().toFront();
  move(finishedPicture, {.xScale = 2.075, .yScale = 2.075}, 500ms, {.delay = 1000ms, .easing = thereAndBack});
  run.after(3500ms, [] {
    lines.remove();
    dotsAndNumbers.remove();
  });
  run.after(3600ms, [] { run.playWithPriority(pictureSound); });
}

void draw(const Touch& touch) {
  stretchBand(touch);
  if (current + 1 == dots.size()) return complete();
  if (!isNear(dots[current + 1], touch, 10)) return;
  join(dots[current], dots[current + 1].x(), dots[current + 1].y());
  dots[current].stroke(red, 4).fill(red);
  dots[++current].fill(red);
  stretchBand(touch);
  run.play(sketchKit / "sounds/image_placed2.mp3");
}

void touchArea(const Touch& touch) {
  if (touch.began()) {
    touch.capture();
    if (finger || !isNear(dots[current], touch, 15)) return;
    finger = touch.id;
    stretchBand(touch);
    dots[current].fill(red);
  } else if (finger != touch.id) {
    return;
  } else if (touch.moved()) {
    draw(touch);
  } else {
    finger.reset();
    band.remove();
    dots[current].fill(lilac);
  }
}

void addDots(const std::vector<Attributes>& points) {
  lines = run.add(group());
  dotsAndNumbers = run.add(group());
  for (auto& point : points) {
    const double x = point.number("x", 0), y = point.number("y", 0);
    dots.push_back(circle(8).at(x, y).fill(lilac).stroke(dots.empty() ? green : red, 4));
    dots.back().into(dotsAndNumbers);
    text(std::to_string(dots.size()), {.size = 18, .colour = black})
        .at(x + (x >= centreX ? 17 : -17), y + (y >= centreY ? 12 : -12))
        .into(dotsAndNumbers);
  }
}

// ---- The author's mode ----

// The XML of all points that were recorded since the app was started. Each time this mode is opened, it
// begins a new <letter> element for the points.
std::string recorded;

void recordPoints() {
  recorded += "\t<letter image=\"apple.png\" sound=\"apple.mp3\">\n";
  run.atEnd([] {
    recorded += "\t</letter>";
    // If the file can't be written, the points remain in `recorded`. They are written when this mode is
    // closed the next time, but they are lost if the app ends before.
    if (!writeFile(documents / "starAxis.xml", recorded)) return;
  });
  area =
      run.add(rectangle(finishedPicture.width() + 100, finishedPicture.height() + 100)).at(centreX, centreY);
  area.fill(Colour{0.3, 0.7, 0.4});
  finishedPicture.show().toFront();
  area.onTouch([](const Touch& touch) {
    if (touch.began()) recorded += markPoint(run, touch, {1, 1, 0});
  });
}

}  // namespace

void initialize(const Effect& effect) {
  removeItems();
  print("startconnectingDotsEffect");
  const std::string type = effect.has("drawType") ? effect["drawType"] : "trace";
  auto& points = effect.list("traceArr");
  if (lacks(effect, "pngName")) return;
  if (type == "trace" && points.size() < 2) return print("ConnectTheDots needs at least two dots");
  beginGame(run);
  area =
      run.add(rectangle(canvasWidth - 150, canvasHeight)).at(centreX, centreY).alpha(0).touchableWhenClear();
  showGameBackground(run, effect, "dots");
  finishedPicture = run.add(picture(effectFile(effect["pngName"]))).at(centreX, centreY).hide();
  if (!effect["sound"].empty()) pictureSound = loadSound(bookFile(effect["sound"]));
  if (type == "star") return recordPoints();
  if (type != "trace") return;
  addDots(points);
  area.onTouch(touchArea);
}

void removeItems() {
  run.end();
  dots.clear();
  current = 0;
  finger.reset();
  pictureSound = {};
}

}  // namespace app::activities::connect_dots_lib
