// The choice between learning and creating a book.
#include "app/course/easy_touch.h"
#include "app/course/screens.h"
#include "app/features.h"
#include "app/usage.h"

namespace app::creator_option {
namespace {

Group page;

Object control(const char* file, double x, double y, std::function<void()> act) {
  return course::easyToTouch(picture(file).at(x, y).into(page), std::move(act));
}

void learn() {
  ga.enterScene(analyticsTag + " Tutorials menu.");
  goTo("tutorials");
}

}  // namespace

void create() {
  page = group();
  picture("creator/bg.jpg").at(centreX, centreY).into(page);
  control("assets/create_book.png", centreX - 190, centreY + 50, [] { openIfAllowed(openCreator); });
  control("assets/learn.png", centreX + 190, centreY + 50, learn);
  ignoreAccidentalTapsAtFirst(control("assets/back.png", 40, 44, [] { goTo("menu"); }));
}

void exit() { page.remove(); }

}  // namespace app::creator_option
