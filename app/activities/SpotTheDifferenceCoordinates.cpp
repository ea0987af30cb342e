// A tool for authors of the game "Spot the difference". The author touches each difference in one scene and
// then in the other. When the tool is closed, it appends the XML element of the game to a file in the
// documents folder. The author can copy the element into a book.
#include "app/Log.h"
#include "app/activities/activities.h"
#include "app/activities/parts.h"

namespace app::activities::SpotTheDifferenceCoordinates {
namespace {

Run run;
std::string element, firstOfPair;

std::string attributes(const std::string& kind, const Touch& touch) {
  return kind + "X=\"" + formatNumber(touch.x) + "\" " + kind + "Y=\"" + formatNumber(touch.y) + "\" ";
}

void recordTouch(const Touch& touch) {
  Log::show("x: " + formatNumber(touch.x) + " y: " + formatNumber(touch.y));
  run.add(picture("Reader/assets/right.png")).at(touch.x, touch.y);
  if (firstOfPair.empty()) {
    firstOfPair = attributes("orig", touch);
    return;
  }
  element += "\n\t<spotCoord " + std::exchange(firstOfPair, "") + attributes("diff", touch) +
             "w=\"60\" h=\"60\" isAlreadyFound=\"false\"/>";
}

}  // namespace

void init(const Effect& effect) {
  removeItems();
  const std::string name = effect["pngName"];
  auto& entries = effect.list("coordinates");
  if (name.empty() || entries.empty()) return Log::show("Nil or Insufficient Parameters passed aborting..");
  beginGame(run);
  firstOfPair.clear();
  element =
      "<effect effectType=\"page\" effectName=\"SpotTheDifference\" pngName=\"" + escapeXml(name) + "\">";

  if (!effect["bgImg"].empty()) showBackground(run, effectFile(effect["bgImg"]));
  run.add(picture(folderName.empty() ? readerFilesPath / name : effectFile(name)))
      .anchor(left)
      .at(0, centreY);
  run.add(text("No time limit", {.size = 30, .colour = black})).anchor(topLeft).at(10, 624);
  Text count =
      run.add(text("Objects Found: 0 / " + std::to_string(entries.size()), {.size = 30, .colour = black}));
  count.anchor(topLeft).at(canvasWidth - count.width() - 10, 624);
  onTouchUp(run.add(rectangle(canvasWidth, 512)).at(centreX, centreY).alpha(0).touchableWhenClear(),
            recordTouch);
}

void removeItems() {
  if (!run.isRunning()) return;
  run.end();
  appendFile(documents / "CoOrdinateAxis.xml", element + "\n</effect>\n\n");
}

}  // namespace app::activities::SpotTheDifferenceCoordinates
