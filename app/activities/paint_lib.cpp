// A picture to colour: it lies above the paint, so that its lines are never painted over.
#include "app/activities/activities.h"
#include "app/activities/pen.h"
#include "app/controls/colorPick.h"

namespace app::activities::paint_lib {
namespace {

constexpr double width = 750, height = 430;  // of the board
constexpr int many = 1000;                   // dots, after which the painting is kept as a file
constexpr Colour paper = white;              // the board, and what the eraser leaves

Run run;
FingerPen pen;
Colour paint;  // of the colour button; the eraser's is the board's
Object marker, colourButton, eraser, outlines;
int kept = 0;      // paintings, as long as the app runs
int keptDots = 0;  // of this painting

constexpr Colour first[] = {{154 / 255., 0, 220 / 255.}, {1, 0, 250 / 255.}, {0, 199 / 255., 1},
                            {0, 1, 34 / 255.},           {1, 229 / 255., 0}, {1, 34 / 255., 0}};

void takeTool(const Object& tool, Colour colour) {
  pen.pen.colour = colour;
  marker.at(tool.x(), tool.y());
}

void takePaint(Colour colour) {
  paint = {colour.r, colour.g, colour.b};
  colourButton.tint(paint);
  takeTool(colourButton, paint);
}

void clearBoard() {
  pen.wipe();
  keptDots = 0;
  takeTool(colourButton, paint);
}

Path paintingFile(int number) { return temporary / ("paintWork" + std::to_string(number) + ".png"); }

void keepPainting() {
  print("#line1 = " + std::to_string(pen.dots() - keptDots));
  keptDots = pen.dots();
  ++kept;
  Group painting = group();
  rectangle(width, height).at(centreX, pictureY).fill(paper).into(painting);
  pen.strokes().into(painting);
  const Box board{centreX - width / 2, pictureY - height / 2, centreX + width / 2, pictureY + height / 2};
  if (savePicture(painting, paintingFile(kept), {.area = board}) && fileExists(paintingFile(kept - 2)))
    removeFile(paintingFile(kept - 2));
  run.add(pen.strokes());
  painting.remove();
  outlines.toFront();
}

void touchBoard(const Touch& touch) {
  pen.follow(touch);
  if (touch.ended() && pen.dots() - keptDots > many) keepPainting();
}

}  // namespace

void initialize(const Effect& effect) {
  const auto file = gamePicture(effect);
  if (!file) return;
  beginGame(run);
  keptDots = 0;

  run.add(rectangle(710, 390)).at(centreX, pictureY).onTouch(touchBoard);
  showBackground(run, sketchKit / "bg_paint.jpg");
  run.add(rectangle(width, height)).at(centreX, pictureY).fill(paper);
  marker = run.add(picture(sketchKit / "brush.png", 250, 250)).tint({1, 0.79, 0.24});
  auto button = [](const char* name, double x) {
    return run.add(picture(sketchKit / name)).at(x, 100).scale(0.65);
  };
  button("clear_button.png", 200).onPress(clearBoard);
  eraser = button("eraser.png", 350).onPress([] { takeTool(eraser, paper); });
  colourButton = button("color.png", 500).onPress([] {
    pen.pen.colour = paint;
    Reader::colorPick::show(run.whileItRuns(takePaint), paint);
  });
  pen.begin(run, 18, paper);
  pen.slidesIn = false;
  outlines = run.add(picture(*file)).at(centreX, pictureY);
  takePaint(first[random(0, 5)]);
}

void removeItems() { run.end(); }

}  // namespace app::activities::paint_lib
