#include "app/editor/effectsHelp.h"

#include "app/look.h"

namespace app::editor {

void animationHelpSlide(const Group& shelf) {
  Group slide = group(), pages = group();
  slide.into(layers.shelves);
  look::shade(0.8).into(slide);
  picture("creator/animation_help1.png").at(centreX, centreY).scale(0.9).into(pages);
  picture("creator/animation_help2.png").at(centreX + canvasWidth, centreY).scale(0.9).into(pages);
  pages.into(slide);
  shelf.y(-200);

  Object next = picture("creator/next.png").at(982, centreY).into(slide),
         previous = picture("creator/prev.png").at(42, centreY).hide().into(slide);
  auto turn = [=](bool toSecond) {
    move(pages, {.x = toSecond ? -canvasWidth : 0}, 300ms);
    next.visible(!toSecond);
    previous.visible(toSecond);
  };
  next.onRelease([=] { turn(true); });
  previous.onRelease([=] { turn(false); });
  picture("creator/close.png").at(982, 42).into(slide).onRelease([=] {
    slide.remove();
    move(shelf, {.y = 0});
  });
}

}  // namespace app::editor
