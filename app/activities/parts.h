// What the learning activities are made of.
#pragma once

#include "app/Reader/convertXml.h"
#include "app/run.h"
#include "engine/text/characters.h"

namespace app::activities {

using Reader::Attributes, Reader::bookFile, Reader::Effect, Reader::effectFile;

void beginGame(Run& run);  // on a stage of its own, above the page

// ---- What a book gives ----

// Tells what a game can't do without, when the book doesn't give it. Blanks stand between the names.
bool lacks(const Effect& effect, std::string_view names);

// A name that begins with "res/" means one of the app's own files, in a folder of the sketch kit; any other
// one a file of the book.
const Path sketchKit = "Reader/sketch_kit";
std::optional<std::string> ownName(std::string_view name);  // what follows "res/"
Path fileOf(const std::string& name, const std::string& ownFolder, const std::string& bookFolder,
            const std::string& ending = "");
Sound soundOf(const std::string& name, const std::string& ownFolder = "sounds/");  // none: silence

// Cut at each ";". What follows the last one counts when it has so many characters; a text without any is one
// piece.
std::vector<std::string> pieces(std::string_view text, std::size_t least = 1,
                                std::size_t most = std::string::npos);

// ---- What the games show ----

// The book's own background, when it gives one. It stands in the middle unless the book says where.
void showBackground(Run& run, const Path& file, std::optional<double> x = {}, std::optional<double> y = {});
void showGround(Run& run, const Effect& effect, const std::string& own);  // `bgImg`, else the game's own

// Paper with a shadow, behind words that may lie on any ground.
void layPaper(Run& run, double x, double y, double width, double height);

// The book's picture for a game that is all about it. Nothing, and a line in the log, when it can't be shown.
std::optional<Path> gamePicture(const Effect& effect);

// A picture as large as it fits into the middle, at 750 x 450. Its copy is seen as if it were drawn, or
// pressed into paper.
constexpr double pictureY = centreY + 30;
Object fitted(const Path& file);
Object fittedCopy(const Path& file);

// Centred, in letters so small that it fits and no word is cut.
Text textWithin(const std::string& words, TextStyle style, double width, double height);

struct Scale {
  double x, y;
  Scale(double both) : x(both), y(both) {}
  Scale(double x, double y) : x(x), y(y) {}
};
Move swell(const Object& object, Scale from, Scale to, Ms time = 500ms, std::function<void()> then = {});

void pulse(const Object& object, double scale = 2.075, Ms time = 200ms);  // swells so far, and back

// Acts when the finger is lifted that went down on it, wherever that is. A touch that the system ends counts
// too.
void onLift(const Object& object, std::function<void(const Touch&)> act);
inline void onLift(const Object& object, std::function<void()> act) {
  onLift(object, [act = std::move(act)](const Touch&) { act(); });
}
void speaks(Run& run, const Object& picture, const Sound& sound);  // whenever it is touched

// Light things in a box without gravity, which never slow down.
struct Wall {
  double x, y, width, height;
};
void buildBox(Run& run, std::initializer_list<Wall> walls);
void bounce(const Object& object, double radius);                     // from a place by chance
void takeOut(const Object& object, double x, double y, Scale scale);  // it flies to its place

// Stars that fall over everything. No stop ends them: they run out over whatever follows.
struct Rain {
  int stars = 50;
  int left = 100, right = 900;
  bool turns = false;
};
void letItRain(Rain rain = {});
void cheer(Run& run);  // praise and clapping, and a rain

template <class Item>
void shuffle(std::vector<Item>& items) {
  for (int last = int(items.size()); last >= 2; --last)
    std::swap(items[last - 1], items[random(1, last) - 1]);
}

}  // namespace app::activities
