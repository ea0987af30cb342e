#include "app/controls/colorPick.h"

namespace app {
namespace {

constexpr double hiddenY = canvasHeight / 2 + 500;  // below the screen

struct Swatch {
  const char* name;
  int r, g, b;  // 0 to 255
  double x, y;  // relative to the centre of the palette
};
const std::vector<Swatch> swatches{{"grey", 170, 170, 170, 176, -38},     {"white", 255, 255, 255, 60, -82},
                                   {"voilet", 154, 0, 220, -330, -35},    {"pink", 255, 0, 250, -246, -131},
                                   {"darkblue", 58, 0, 206, -138, -190},  {"blue", 0, 199, 255, -9, -208},
                                   {"lightgreen", 0, 255, 34, 120, -189}, {"darkgreen", 4, 122, 0, 235, -142},
                                   {"yellow", 255, 229, 0, -270, 90},     {"orange", 255, 148, 0, -190, -6},
                                   {"red", 255, 34, 0, -72, -78},         {"cream", 255, 192, 124, -113, 92},
                                   {"brown", 109, 43, 0, 7, 36}};
const Swatch blackSwatch{"black", 0, 0, 0, -40, 180};

Group openPopup;
Object openBehind;  // covers the page: a dark layer, or a blurred picture of the screen
Listener keys;

struct Look {
  std::string folder;
  double y;  // centre of the palette
  double okX, okY;
  bool hasBlack;
};

void open(const Look& look, const ColourCallback& onDone, Colour start) {
  const Object dark = rectangle(canvasWidth, canvasHeight).at(centreX, centreY).fill(black).alpha(0);
  dark.floating().touchableWhenClear().swallowTouches();
  Group popup = group();
  popup.y(hiddenY).alpha(0).floating();
  picture(look.folder + "paint_pallete.png").at(centreX, look.y).into(popup);
  const Object chosen = picture(look.folder + "selected_color.png").at(699, look.y + 127).tint(start);
  chosen.into(popup);

  auto colour = std::make_shared<Colour>(start);
  auto add = [&](const Swatch& swatch) {
    const Colour swatchColour{swatch.r / 255.0, swatch.g / 255.0, swatch.b / 255.0, start.a};
    const Object circle = picture(look.folder + "color_circle.png").tint(swatchColour).name(swatch.name);
    circle.at(centreX + swatch.x, look.y + swatch.y).into(popup).onPress([=] {
      *colour = swatchColour;
      chosen.tint(swatchColour);
    });
  };
  for (auto& swatch : swatches) add(swatch);
  if (look.hasBlack) add(blackSwatch);

  const Object ok = picture(look.folder + "ok_button.png").at(look.okX, look.okY).into(popup);
  closeOnOk(ok, popup, dark, hiddenY, [=] {
    if (onDone) onDone(*colour);
  });
  move(dark, {.alpha = 0.8});
  move(popup, {.y = 0, .alpha = 1});
}

}  // namespace

void closeOnOk(const Object& okButton, const Group& popup, const Object& behind, double hiddenY,
               std::function<void()> chosen) {
  closeColourPicker();
  openPopup = popup;
  openBehind = behind;
  keys = onKey([](const Key& key) { return key.name != "back"; });
  okButton.onRelease([=] {
    if (targetValues(popup).alpha == 0) return;  // already closing
    keys.remove();
    constexpr Ms duration = 250ms;  // short, since the child wants to use the new colour
    move(behind, {.alpha = 0}, duration);
    move(popup, {.y = hiddenY, .alpha = 0}, duration, {.then = [=] {
           popup.remove();
           behind.remove();
         }});
    chosen();
  });
}

void closeColourPicker() {
  openPopup.remove();
  openBehind.remove();
  keys.remove();
}

void Reader::colorPick::show(ColourCallback onDone, Colour start) {
  open({"Reader/sketch_kit/", centreY, 884, 544, false}, onDone, start);
}
void creator::colorPick::show(ColourCallback onDone, Colour start) {
  open({"creator/", centreY + 60, 904, 594, true}, onDone, start);
}

}  // namespace app
