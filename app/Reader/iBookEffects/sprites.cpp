// Sprite sheets that play on a page.
#include "app/Reader/iBookEffects/running.h"

namespace app::Reader {

void spriteSheet(const Effect& effect, Running& running) {
  Sprite figure = sprite(effectPicture(effect["pngName"]), *effect.number("frameW"), *effect.number("frameH"),
                         whole(*effect.number("frameNum")));
  running.pictures.push_back(figure);
  figure.at(*effect.number("x"), *effect.number("y")).rotation(effect.number("rotation", 0));
  figure.scale(effect.number("xScale", 1), effect.number("yScale", 1)).hide();
  if (effect.has("overlayPng")) {
    const bool isPlaced = effect.has("overlayPngX") && effect.has("overlayPngY");
    Object overlay = running.pictures.emplace_back(picture(effectPicture(effect["overlayPng"])));
    overlay.at(isPlaced ? effect.number("overlayPngX", 0) : 0,
               isPlaced ? effect.number("overlayPngY", 0) : 0);
    overlay.scale(effect.number("overlayPngXScale", 1), effect.number("overlayPngYScale", 1));
  }

  figure.onEnd([=] { figure.hide(); });
  auto begin = [=, time = effect.time("rateTime"), runs = whole(*effect.number("loopNum"))] {
    figure.show();
    figure.play({.time = time, .runs = runs});
  };
  if (effect.has("delay"))
    running.timers.push_back(after(effect.time("delay"), begin));
  else
    begin();
}

}  // namespace app::Reader
