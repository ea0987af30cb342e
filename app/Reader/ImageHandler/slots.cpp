// The photo slots of a frame: their pictures, and the dialogs that open at a tap.
#include <algorithm>

#include "app/Reader/ImageHandler/parts.h"
#include "app/Reader/iBookEffects/parts.h"
#include "app/toast.h"

namespace app::Reader::ImageHandler {

using iBookEffects::effectPicture, iBookEffects::toInt;

namespace {

int pageNum = 0, frameNum = 0;  // 1-based
Group frame;                    // the slots, with the frame's artwork on top
Object artwork;
std::vector<Object> views;
std::map<double, std::pair<int, std::string>> newPhotos;  // by person: the slot's index, and the photo's name
bool isAdjusted = false;  // a photo was moved or resized since the list was saved
Timer closeTimer;

// Returns the slots of the open frame, or null.
Json* slotList() {
  auto elementAt = [](Json* list, int number) {
    return list && list->is_array() && number > 0 && number <= int(list->size()) ? &(*list)[number - 1]
                                                                                 : nullptr;
  };
  return elementAt(elementAt(&userImageData, pageNum), frameNum);
}

double value(const Json& slot, const char* name, double fallback = 0) {
  return numberAt(slot, name).value_or(fallback);
}
// Returns the number of the person whose photo belongs in the slot. Several slots can have the same person.
double person(const Json& slot) { return value(slot, "num"); }
bool isEmpty(const Json& slot) { return textAt(slot, "name").empty() || textAt(slot, "name") == "nil"; }

// Calls `action` for all slots of a person, on every page.
void forEachSlotOf(double personId, const std::function<void(Json&)>& action) {
  for (auto& page : userImageData)
    for (auto& slots : page)
      for (auto& slot : slots)
        if (person(slot) == personId) action(slot);
}

// Saves the photo slots of the whole book. New and removed photos are saved at once, because the app may be
// killed at any time.
bool saveList() {
  isAdjusted = false;
  const bool isSaved = writeFile(bookFile("image_data.xml"), selfImageDataXml(userImageData));
  if (!isSaved) print("The list of the book's photos could not be saved yet");
  return isSaved;
}

void draw();

// If the removal can't be saved, the slots get their photos back, so that the child can try again.
void finishRemoval(double personId, const Json& before) {
  if (saveList()) {
    newPhotos.erase(personId);
  } else {
    userImageData = before;
    toast->show(freeSpaceHint(), 4000ms);
  }
  draw();
}

void confirm(const std::string& question, std::function<void()> onYes) {
  dialog.open(assets + question, 0.4);
  dialog.closeButton(assets + "close_button.png", 40, 44);
  dialog.button(assets + "no.png", 602, 446, [] { dialog.remove(); });
  ignoreAccidentalTaps(dialog.button(assets + "yes.png", 422, 446, [=] {
    if (closeTimer.running()) return;
    onYes();
    closeTimer = after(100ms, [] { dialog.remove(); });
  }));
}

void removePhoto(int index) {
  confirm("delete_page.png", [=] {
    const Json before = userImageData;
    slot(index)["name"] = "nil";
    finishRemoval(person(slot(index)), before);
  });
}

void removePerson(int index) {
  confirm("delete_all_page.png", [=] {
    const Json before = userImageData;
    const double personId = person(slot(index));
    forEachSlotOf(personId, [](Json& slot) {
      if (textAt(slot, "name") == "nil") return;
      slot.update(
          {{"name", "nil"}, {"x", slot["defaultX"]}, {"y", slot["defaultY"]}, {"xScale", 1}, {"yScale", 1}});
    });
    finishRemoval(personId, before);
  });
}

// A mouse can drag a photo out of the window, and near the sides of the screen a tap turns the page. There
// the child could never open the photo's dialog again. But the book's own place for the photo may be there.
void keepInReach(const Object& photo, const Json& photoSlot) {
  auto clamped = [&](double position, const char* ownPlace, double size) {
    constexpr double edge = 50;
    const double own = value(photoSlot, ownPlace, edge);
    return std::clamp(position, std::min(edge, own), std::max(size - edge, own));
  };
  photo.at(clamped(photo.x(), "defaultX", canvasWidth), clamped(photo.y(), "defaultY", canvasHeight));
}

void edit(int index) {
  const Object photo = slotView(index);
  photo.onTap([] {});
  makeAdjustable(photo, [=](Change change) {
    Json& photoSlot = slot(index);
    isAdjusted = true;
    if (change == Change::position) {
      keepInReach(photo, photoSlot);
      photoSlot["x"] = photo.x();
      photoSlot["y"] = photo.y();
    } else {
      photoSlot["xScale"] = photo.xScale();
      photoSlot["yScale"] = photo.yScale();
    }
  });
  toast->show("Edit mode enabled - you can adjust your image position and scaling.", 3000ms);
}

void showPhotoDialog(int index) {
  closeHelp();
  dialog.open(assets + "image_page.png", 0.4).scale(1.3);
  dialog.closeButton(assets + "close_button.png", 52, 44);
  auto button = [=](const char* file, double x, void (*action)(int)) {
    ignoreAccidentalTaps(dialog.button(assets + file, x, 390, [=] {
      dialog.remove();
      action(index);
    }));
  };
  button("edit_user_img.png", 342, edit);
  button("delete_user_img.png", 512, removePhoto);
  button("delete_all_button.png", 682, removePerson);
}

Object drawPhoto(int index, const Path& file, double width) {
  const Json& photoSlot = slot(index);
  const Object photo = circle(width / 2).fill(Fill(file)).at(value(photoSlot, "x"), value(photoSlot, "y"));
  keepInReach(photo, photoSlot);  // earlier versions saved photos outside, too
  return photo.into(frame).onTap([=] { showPhotoDialog(index); });
}

Object drawSlot(int index) {
  const Json& photoSlot = slot(index);
  const Path file = photoFile(textAt(photoSlot, "name"));
  const Object loaded = fileExists(file) ? picture(file) : Object();
  const double width = loaded.width();
  loaded.remove();
  if (width > 0) {
    isHelpShown = true;  // a child with a photo needs no help
    return drawPhoto(index, file, width).scale(value(photoSlot, "xScale", 1), value(photoSlot, "yScale", 1));
  }
  const std::string outline = textAt(photoSlot, "defaultImg");
  const double x = value(photoSlot, "defaultX"), y = value(photoSlot, "defaultY");
  Object empty = picture(outline.starts_with("res/") ? Path(assets + outline.substr(4) + ".png")
                                                     : effectPicture(outline));
  if (!empty.loaded()) empty.picture(assets + "face.png");  // some books name pictures that the app lacks
  empty.at(x, y)
      .scale(value(photoSlot, "defaultScaleX", 1), value(photoSlot, "defaultScaleY", 1))
      .into(frame);
  return empty.onTap([=] { showSourceDialog(index); });
}

void draw() {
  for (auto& view : std::exchange(views, {})) view.remove();
  for (int i = 0; i < int(slotList()->size()); ++i) views.push_back(drawSlot(i));
  artwork.toFront();
  if (isHelpShown) return;
  const Json& first = slot(0);
  showHelp({.picture = "take_pic_help.png",
            .x = value(first, "defaultX") - 20,
            .y = value(first, "defaultY") + 150,
            .wait = 2000ms,
            .okBelow = 42});
}

}  // namespace

Json& slot(int index) { return (*slotList())[index]; }
Object slotView(int index) { return index < int(views.size()) ? views[index] : Object(); }
Path photoFile(const std::string& name) { return bookFile("recordings/" + name + ".png"); }

std::string newPhotoName(int index) {
  return "page" + std::to_string(pageNum) + "_f" + std::to_string(frameNum) + "_" +
         formatNumber(person(slot(index))) + "_" + std::to_string(unixTime());
}

bool assignPhoto(int index, const std::string& name, double width) {
  const Json before = std::exchange(slot(index)["name"], name);
  if (!saveList()) {
    slot(index)["name"] = before;
    return false;
  }
  newPhotos[person(slot(index))] = {index, name};
  // The help waits until the toast about the saved photo has disappeared.
  if (!isHelpShown)
    showHelp({.picture = "adjust_pic_help.png",
              .x = value(slot(0), "x"),
              .y = value(slot(0), "y") + 150,
              .wait = 2250ms});
  isHelpShown = true;
  views[index].remove();
  views[index] = drawPhoto(index, photoFile(name), width);
  artwork.toFront();
  return true;
}

void init(const Effect& effect) {
  removeAll();
  pageNum = toInt(effect.number("pageNum", 0));
  frameNum = toInt(effect.number("frameNum", 0));
  const Json* slots = slotList();
  if (!slots || slots->empty()) return;
  frame = group();
  artwork = picture(effectPicture(effect["bgImg"])).into(frame);
  artwork.at(effect.number("x", centreX), effect.number("y", centreY));
  artwork.scale(effect.number("xScale", 1), effect.number("yScale", 1));
  if (std::ranges::any_of(*slots, [](auto& slot) { return textAt(slot, "name") != "none"; })) draw();
}

// Before the slots are removed, new photos are put into the empty slots of the same person on all pages.
void removeAll() {
  closeTimer.cancel();
  closeHelp();
  closePhotoScreen();
  dialog.remove();
  if ((isAdjusted || !newPhotos.empty()) && slotList()) {
    for (auto& [personId, photo] : newPhotos) {
      const Json& taken = slot(photo.first);
      const double xScale = value(taken, "xScale", 1), yScale = value(taken, "yScale", 1);
      forEachSlotOf(personId, [&](Json& slot) {
        if (isEmpty(slot)) slot.update({{"name", photo.second}, {"xScale", xScale}, {"yScale", yScale}});
      });
    }
    newPhotos.clear();
    saveList();
  }
  views.clear();
  frame.remove();
}

}  // namespace app::Reader::ImageHandler
