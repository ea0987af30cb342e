// Saves photos of the open frame, or of the book's title page, to the device's photo library.
#include "app/creator/helpAnimation.h"
#include "app/creator/shared.h"
#include "app/preview/preview.h"
#include "app/toast.h"

namespace app::preview {
namespace {

Timer saveTimer;

void flash() {
  Object light = rectangle(canvasWidth, canvasHeight).at(centreX, centreY).alpha(0.8).into(layers.controls);
  move(light, {.alpha = 0}, 145ms, {.delay = 50ms, .then = [=] { light.remove(); }});
}

// Returns the area of a photo on the page: the visible part of the open frame, or the book's title page.
Box photoArea() {
  if (!currentFrameKind()) return {164, 50, 812, 684};
  const auto& [frame, slot, mask, large, touchArea] = *currentFrameKind();
  const double scale = form->workspace.overview[0].scale;
  const double across = scale * frame.frameWidth / 2 - 1, down = scale * frame.frameHeight / 2 - 1;
  return {mask.x - across, mask.y - down, mask.x + across, mask.y + down};
}

bool save(const Object& shown, const SaveOptions& how) {
  static int number = 0;
  if (!platform().simulator) return saveToLibrary(shown, how);
  return savePicture(shown, temporary / ("hello" + std::to_string(++number) + ".jpg"), how);
}

void savePhoto() {
  const Box box = photoArea();
  // The photo gets a white background. On a page of the book, the white rectangle covers the page's paper.
  // The title page has no paper, but its pictures are in the same layer, so the rectangle goes behind them.
  Object background = rectangle(box.width(), box.height()).anchor(topLeft).at(box.left, box.top);
  background.into(layers.paper);
  if (currentPage == 0) background.toBack();
  const auto& [x, y, scale] = closeup().stamp;
  Object stamp = picture("creator/snap_copyright.png").at(x, y).scale(scale).into(layers.page);

  const auto [left, top] = layers.page.toCanvas(box.left, box.top);
  const auto [right, bottom] = layers.page.toCanvas(box.right, box.bottom);
  showStaticElements(true);
  const bool saved = save(layers.page, {.area = Box{left, top, right, bottom}, .sharp = true});
  showStaticElements(false);
  background.remove();
  stamp.remove();
  toast->showInstead(saved ? form->savedPhoto : "The picture could not be saved. " + freeSpaceHint(), 3000ms);
}

}  // namespace

void takeSnapshot() {
  finishSnapshot();
  creator::helpArr.snapShot = 1;
  creator::playMySound("snap");
  flash();
  toast->showInstead(form->savingPhoto, 3000ms);
  saveTimer = after(200ms, savePhoto);
}

void finishSnapshot() {
  if (!saveTimer.running()) return;
  saveTimer.cancel();
  savePhoto();
}

}  // namespace app::preview
