#include "app/Reader/screen_background.h"

#include "app/look.h"

namespace app::Reader {

Group screenBackground(const std::string& words) {
  const Group sky = group();
  picture("Reader/assets/categories_bg.jpg").at(centreX, centreY).into(sky);
  text(words, {.size = 35, .colour = look::ink}).at(centreX, canvasHeight - 50).into(sky);
  return sky;
}

}  // namespace app::Reader
