// Helpers that the learning activities share.
#pragma once

#include "app/Reader/convertXml.h"
#include "app/run.h"
#include "engine/text/characters.h"

namespace app::activities {

using Reader::Attributes, Reader::bookFile, Reader::Effect, Reader::effectFile;

void beginGame(Run& run);  // starts the run, in a new group above the page

// ---- Attributes of the book's effect ----

// Returns true, and logs the name, if a required attribute is missing. `names`: the attributes, separated by
// blanks.
bool lacks(const Effect& effect, std::string_view names);

// A name that starts with "res/" refers to a file of the app, in a folder of the sketch kit. Any other name
// refers to a file of the book.
const Path sketchKit = "Reader/sketch_kit";
std::optional<std::string> builtInName(std::string_view name);  // the part after "res/", or nothing
Path fileOf(const std::string& name, const std::string& appFolder, const std::string& bookFolder,
            const std::string& suffix = "");
// Returns no sound if `name` is empty.
Sound soundOf(const std::string& name, const std::string& appFolder = "sounds/");

// Splits a text at each ";". The part after the last ";" is only included if its length, in characters, is
// between `minLength` and `maxLength`. A text without ";" is a single piece, or none if it is empty.
std::vector<std::string> splitList(std::string_view text, std::size_t minLength = 1,
                                   std::size_t maxLength = std::string::npos);

// ---- Pictures and animations ----

// Shows a background picture, centred unless `x` or `y` is given.
void showBackground(Run& run, const Path& file, std::optional<double> x = {}, std::optional<double> y = {});
// Shows the book's background for the game (`bgImg`), or the game's default.
void showGameBackground(Run& run, const Effect& effect, const std::string& defaultName);

// Adds a sheet of paper with a shadow, which keeps text readable on any background.
void addPaper(Run& run, double x, double y, double width, double height);

// Returns the game's picture (`pngName`). If it can't be shown, logs that and returns nothing.
std::optional<Path> gamePicture(const Effect& effect);

// A picture in the middle of the game, scaled to fit into 750 x 450. `filteredPicture` also applies a random
// filter, which makes it look like a sketch or an embossed sheet.
constexpr double pictureY = centreY + 30;
Object fittedPicture(const Path& file);
Object filteredPicture(const Path& file);

// Returns centred text. Its font size is reduced, but not below 8, until the text fits and no word is
// broken.
Text textWithin(const std::string& words, TextStyle style, double width, double height);

struct Scale {
  double x, y;
  Scale(double both) : x(both), y(both) {}
  Scale(double x, double y) : x(x), y(y) {}
};
// Animates the scale of an object.
Move animateScale(const Object& object, Scale from, Scale to, Ms time = 500ms,
                  std::function<void()> then = {});

// Animates the scale up to `scale` and back to 1.
void pulse(const Object& object, double scale = 2.075, Ms time = 200ms);

// Calls `act` when the finger that pressed the object is lifted, even outside of it. A touch that the system
// cancels doesn't count.
void onTouchUp(const Object& object, std::function<void(const Touch&)> act);
inline void onTouchUp(const Object& object, std::function<void()> act) {
  onTouchUp(object, [act = std::move(act)](const Touch&) { act(); });
}
void playOnPress(Run& run, const Object& picture, const Sound& sound);  // plays the sound on each press

// Objects that bounce between walls, without gravity or friction.
struct Wall {
  double x, y, width, height;
};
void buildBox(Run& run, std::initializer_list<Wall> walls);
void bounce(const Object& object, double radius);                   // from a random position
void flyTo(const Object& object, double x, double y, Scale scale);  // stops it and moves it there

// Stars that fall in front of everything. They belong to no run: they keep falling when the game ends.
struct StarRain {
  int stars = 50;
  int left = 100, right = 900;  // range of the starting positions
  bool turns = false;           // the stars rotate while they fall
};
void rainStars(StarRain rain = {});
void cheer(Run& run);  // praise, applause and falling stars

template <class Item>
void shuffle(std::vector<Item>& items) {
  for (int last = int(items.size()); last >= 2; --last)
    std::swap(items[last - 1], items[random(1, last) - 1]);
}

}  // namespace app::activities
