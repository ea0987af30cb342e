// Takes or chooses a photo, lets the child crop the face, and saves it.
#include <algorithm>

#include "app/Reader/ImageHandler/parts.h"
#include "app/toast.h"

namespace app::Reader::ImageHandler {
namespace {

Group screen;  // a black layer with the photo and the buttons

Path originalPhoto() { return bookFile("recordings/myImage.jpg"); }

void goBack(int index) {
  screen.remove();
  removeFile(originalPhoto());
  slotView(index).show();
}

void save(int index, const Object& photo, const Object& ring) {
  closeHelp();
  const std::string name = newPhotoName(index);
  const double width = ring.width() * ring.xScale(), half = 0.9 * width / 2;
  const Box face{ring.x() - half, ring.y() - half, ring.x() + half, ring.y() + half};
  const bool isSaved = savePicture(photo, photoFile(name), {.area = face});
  goBack(index);
  if (isSaved && assignPhoto(index, name, width)) {
    toast->show("Image has been saved in the gallery", 2000ms);
  } else {
    removeFile(photoFile(name));
    toast->show("Your photo could not be saved. Please free some space on this device.", 4000ms);
  }
}

void crop(int index) {
  Object photo = picture(originalPhoto()).into(screen);
  if (!photo.loaded()) return goBack(index);
  photo.at(centreX, centreY);
  photo.scale(std::min({1.0, (canvasWidth - 50) / photo.width(), (canvasHeight - 50) / photo.height()}));

  Object ring = picture(assets + "crop_area.png").at(centreX, centreY).into(screen);
  makeAdjustable(ring, [=](Change) {  // its centre stays on the photo
    const Box box = photo.bounds();
    ring.at(std::clamp(ring.x(), box.left, box.right), std::clamp(ring.y(), box.top, box.bottom));
  });
  auto button = [](const char* file, double x, std::function<void()> act) {
    picture(assets + file).at(x, 40).into(screen).onRelease(std::move(act));
  };
  button("crop_button.png", 804, [=] { save(index, photo, ring); });
  button("cancel_crop_btn.png", 944, [=] {
    closeHelp();
    goBack(index);
  });
  if (!isHelpShown)
    showHelp(
        {.picture = "adjust_crop_mask_help.png", .x = centreX, .y = centreY, .wait = 500ms, .okBelow = 46});
}

using Source = void (*)(const Path& into, std::function<void(PhotoResult)> done, int largestSide);

void getPhoto(int index, Source source) {
  const bool isCamera = source == takePhoto;
  dialog.remove();
  if (isCamera ? !hasCamera() : !hasPictureLibrary())
    return alert("Alert", "This device does not have a "s + (isCamera ? "camera." : "Image Gallery."),
                 {"OK"});

  screen = group().floating();
  rectangle(canvasWidth, canvasHeight).at(centreX, centreY).fill(black).swallowTouches().into(screen);
  Text loading = text("Loading image please wait...", {.size = 25}).at(centreX, canvasHeight - 30);
  loading.into(screen);
  if (isCamera) slotView(index).hide();
  const Path into = originalPhoto();
  source(
      into,
      [=, waiting = screen](PhotoResult result) {
        // If the child has closed the book's frame meanwhile, the photo screen is gone, and the photo isn't
        // needed.
        if (!waiting.exists()) return void(removeFile(into));
        loading.remove();
        if (result == PhotoResult::taken) return crop(index);
        goBack(index);
        if (result == PhotoResult::failed)
          toast->show(
              "This picture could not be added. Please try another one, or free some space on this device.",
              5200ms);
      },
      2048);
}

}  // namespace

void showSourceDialog(int index) {
  // A finger may still hold another photo slot when the photo screen opens. Lifting the finger then calls
  // this function again, which must not open a dialog above the screen.
  if (screen.exists()) return;
  closeHelp();
  dialog.open(assets + "image_page.png", 0.4);
  dialog.closeButton(assets + "close_button.png", 40, 34);
  ignoreAccidentalTaps(dialog.button(assets + "snap.png", 417, 372, [=] { getPhoto(index, takePhoto); }));
  ignoreAccidentalTaps(
      dialog.button(assets + "gallery_pick.png", 607, 372, [=] { getPhoto(index, choosePhoto); }));
}

void closePhotoScreen() { screen.remove(); }

bool isBusy() { return dialog.shown() || screen.exists(); }

}  // namespace app::Reader::ImageHandler
