// A tool for the authors of the activity "TraceTest", in which children trace a letter from star to star. The
// author touches the letter at each place that needs a star. At the end the tool appends the activity's XML
// element to a file in the documents folder, and the author copies the element into a book.
#include "app/activities/activities.h"
#include "app/activities/pen.h"

namespace app::activities::writeLetterCoordinatesGenerator {
namespace {

Run run;
std::string element;

// Returns the path of the letter's picture without its extension: in "test/" if the picture exists there,
// otherwise in `sketchKit`, the folder with the app's own pictures for games.
std::string stemOf(const std::string& name) {
  if (fileExists("test/" + name + ".png")) return "test/" + name;
  const char first = name[0];
  const bool isNumber = first >= '0' && first <= '9', isBig = first >= 'A' && first <= 'Z';
  return sketchKit.name + (isNumber ? "/number/" : isBig ? "/big/" : "/small/") + name;
}

}  // namespace

void init(const Effect& effect) {
  removeItems();
  if (lacks(effect, "pngName")) return;
  beginGame(run);
  playingOn(1).stop();
  const std::string name = effect["pngName"], written = escapeXml(name);
  element = "\t<effect effectType=\"page\" effectName=\"TraceTest\" bgImg=\"\" bgX=\"\" bgY=\"\" title=\"" +
            written + "\" pngName=\"" + written + ".png\" mask=\"" + written + "_mask.png\" pic=\"" +
            written + "_pic.png\" sound=\"" + written + ".mp3\">\n";
  const std::string stem = stemOf(name);
  Group letter = addLetter(run, effect, stem + ".png", stem + "_mask.png");
  addPicture(run, "test/test_pic.png");
  letter.onTouch([](const Touch& touch) {
    if (touch.began()) element += markPoint(run, touch);
  });
}

void removeItems() {
  if (!run.isRunning()) return;
  run.end();
  appendFile(documents / "starAxis.xml", element + "\t</effect>\n");
}

}  // namespace app::activities::writeLetterCoordinatesGenerator
