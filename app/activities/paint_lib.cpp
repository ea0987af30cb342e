// A picture to colour. It is drawn above the paint, so its outlines always stay visible.
#include "app/activities/activities.h"
#include "app/activities/pen.h"
#include "app/controls/colorPick.h"

namespace app::activities::paint_lib {
namespace {

constexpr double width = 750, height = 430;  // of the board
constexpr int dotsPerFile = 1000;            // new dots after which the painting is saved to a file
constexpr Colour paper = white;              // the colour of the board and of the eraser

Run run;
FingerPen brush;
Colour paint;  // the colour of the colour button
Object marker, colourButton, eraser, outlines;
int savedPaintings = 0;  // since the app has started
int savedDots = 0;       // the number of dots when this painting was last saved

constexpr Colour startColours[] = {{154 / 255., 0, 220 / 255.}, {1, 0, 250 / 255.}, {0, 199 / 255., 1},
                                   {0, 1, 34 / 255.},           {1, 229 / 255., 0}, {1, 34 / 255., 0}};

void selectTool(const Object& tool, Colour colour) {
  brush.pen.colour = colour;
  marker.at(tool.x(), tool.y());
}

void selectPaint(Colour colour) {
  paint = {colour.r, colour.g, colour.b};
  colourButton.tint(paint);
  selectTool(colourButton, paint);
}

void clearBoard() {
  brush.wipe();
  savedDots = 0;
  selectTool(colourButton, paint);
}

Path paintingFile(int number) { return temporary / ("paintWork" + std::to_string(number) + ".png"); }

// Saves the painting to a new file. Only the last two files are kept.
void savePainting() {
  print("#line1 = " + std::to_string(brush.dots() - savedDots));
  savedDots = brush.dots();
  ++savedPaintings;
  Group painting = group();
  rectangle(width, height).at(centreX, pictureY).fill(paper).into(painting);
  brush.strokes().into(painting);
  const Box board{centreX - width / 2, pictureY - height / 2, centreX + width / 2, pictureY + height / 2};
  if (savePicture(painting, paintingFile(savedPaintings), {.area = board}) &&
      fileExists(paintingFile(savedPaintings - 2)))
    removeFile(paintingFile(savedPaintings - 2));
  run.add(brush.strokes());
  painting.remove();
  outlines.toFront();
}

void touchBoard(const Touch& touch) {
  brush.follow(touch);
  if (touch.ended() && brush.dots() - savedDots > dotsPerFile) savePainting();
}

}  // namespace

void initialize(const Effect& effect) {
  const auto file = gamePicture(effect);
  if (!file) return;
  beginGame(run);
  savedDots = 0;

  run.add(rectangle(710, 390)).at(centreX, pictureY).onTouch(touchBoard);
  showBackground(run, sketchKit / "bg_paint.jpg");
  run.add(rectangle(width, height)).at(centreX, pictureY).fill(paper);
  marker = run.add(picture(sketchKit / "brush.png", 250, 250)).tint({1, 0.79, 0.24});
  auto button = [](const char* name, double x) {
    return run.add(picture(sketchKit / name)).at(x, 100).scale(0.65);
  };
  button("clear_button.png", 200).onPress(clearBoard);
  eraser = button("eraser.png", 350).onPress([] { selectTool(eraser, paper); });
  colourButton = button("color.png", 500).onPress([] {
    brush.pen.colour = paint;
    Reader::colorPick::show(run.ifStillRunning(selectPaint), paint);
  });
  brush.begin(run, 18, paper);
  brush.canStartOutside = false;
  outlines = run.add(picture(*file)).at(centreX, pictureY);
  selectPaint(startColours[random(0, 5)]);
}

void removeItems() { run.end(); }

}  // namespace app::activities::paint_lib
