// The places for photos in a frame: what stands in each, and what a touch on it offers.
#include <algorithm>

#include "app/Reader/ImageHandler/parts.h"
#include "app/Reader/iBookEffects/parts.h"
#include "app/toast.h"

namespace app::Reader::ImageHandler {

using iBookEffects::effectPicture, iBookEffects::whole;

namespace {

int pageNum = 0, frameNum = 0;  // from 1 on
Group frame;                    // the places, below the frame's artwork
Object artwork;
std::vector<Object> views;
std::map<double, std::pair<int, std::string>> newPhotos;  // by person: the place, and the photo's name
bool isAdjusted = false;  // a photo has moved or grown since the list was kept
Timer closing;

// The open frame's own list, or null.
Json* slotList() {
  auto inside = [](Json* list, int number) {
    return list && list->is_array() && number > 0 && number <= int(list->size()) ? &(*list)[number - 1]
                                                                                 : nullptr;
  };
  return inside(inside(&userImageData, pageNum), frameNum);
}

double value(const Json& slot, const char* name, double otherwise = 0) {
  return numberAt(slot, name).value_or(otherwise);
}
double person(const Json& slot) { return value(slot, "num"); }
bool isEmpty(const Json& slot) { return textAt(slot, "name").empty() || textAt(slot, "name") == "nil"; }

// All places of a person, on every page.
void eachOf(double who, const std::function<void(Json&)>& act) {
  for (auto& page : userImageData)
    for (auto& slots : page)
      for (auto& slot : slots)
        if (person(slot) == who) act(slot);
}

// Now, since nobody knows how the app will end.
bool keepList() {
  isAdjusted = false;
  const bool isKept = writeFile(bookFile("image_data.xml"), selfImageDataXml(userImageData));
  if (!isKept) print("The book's photos could not be noted yet");
  return isKept;
}

void draw();

void forget(double who) {
  newPhotos.erase(who);
  keepList();
  draw();
}

void ask(const std::string& question, std::function<void()> yes) {
  dialog.open(assets + question, 0.4);
  dialog.closeButton(assets + "close_button.png", 40, 44);
  dialog.button(assets + "no.png", 602, 446, [] { dialog.remove(); });
  mustBeMeant(dialog.button(assets + "yes.png", 422, 446, [=] {
    if (closing.running()) return;
    yes();
    closing = after(100ms, [] { dialog.remove(); });
  }));
}

void removePhoto(int index) {
  ask("delete_page.png", [=] {
    slot(index)["name"] = "nil";
    forget(person(slot(index)));
  });
}

void removePerson(int index) {
  ask("delete_all_page.png", [=] {
    const double who = person(slot(index));
    eachOf(who, [](Json& slot) {
      if (textAt(slot, "name") == "nil") return;
      slot.update(
          {{"name", "nil"}, {"x", slot["defaultX"]}, {"y", slot["defaultY"]}, {"xScale", 1}, {"yScale", 1}});
    });
    forget(who);
  });
}

void edit(int index) {
  const Object photo = viewOf(index);
  photo.onTap([] {});
  adjustable(photo, [=](Change change) {
    Json& place = slot(index);
    isAdjusted = true;
    if (change == Change::place) {
      place["x"] = photo.x();
      place["y"] = photo.y();
    } else {
      place["xScale"] = photo.xScale();
      place["yScale"] = photo.yScale();
    }
  });
  toast->show("Edit mode enabled - you can adjust your image position and scaling.", 3000ms);
}

void offerChanges(int index) {
  closeHelp();
  dialog.open(assets + "image_page.png", 0.4).scale(1.3);
  dialog.closeButton(assets + "close_button.png", 52, 44);
  auto button = [=](const char* file, double x, void (*act)(int)) {
    mustBeMeant(dialog.button(assets + file, x, 390, [=] {
      dialog.remove();
      act(index);
    }));
  };
  button("edit_user_img.png", 342, edit);
  button("delete_user_img.png", 512, removePhoto);
  button("delete_all_button.png", 682, removePerson);
}

Object drawPhoto(int index, const Path& file, double width) {
  const Json& place = slot(index);
  return circle(width / 2).fill(Fill(file)).at(value(place, "x"), value(place, "y")).into(frame).onTap([=] {
    offerChanges(index);
  });
}

Object drawSlot(int index) {
  const Json& place = slot(index);
  const Path file = photoFile(textAt(place, "name"));
  const Object loaded = fileExists(file) ? picture(file) : Object();
  const double width = loaded.width();
  loaded.remove();
  if (width > 0) {
    isHelpShown = true;
    return drawPhoto(index, file, width).scale(value(place, "xScale", 1), value(place, "yScale", 1));
  }
  const std::string outline = textAt(place, "defaultImg");
  const double x = value(place, "defaultX"), y = value(place, "defaultY");
  Object empty = picture(outline.starts_with("res/") ? Path(assets + outline.substr(4) + ".png")
                                                     : effectPicture(outline));
  if (!empty.loaded()) empty.picture(assets + "face.png");  // other makers' books name pictures that we lack
  empty.at(x, y).scale(value(place, "defaultScaleX", 1), value(place, "defaultScaleY", 1)).into(frame);
  return empty.onTap([=] { offerSources(index); });
}

void draw() {
  for (auto& view : std::exchange(views, {})) view.remove();
  for (int i = 0; i < int(slotList()->size()); ++i) views.push_back(drawSlot(i));
  artwork.toFront();
  if (isHelpShown) return;
  const Json& first = slot(0);
  showHelp({"take_pic_help.png", value(first, "defaultX") - 20, value(first, "defaultY") + 150, 2000ms, 42});
}

}  // namespace

Json& slot(int index) { return (*slotList())[index]; }
Object viewOf(int index) { return index < int(views.size()) ? views[index] : Object(); }
Path photoFile(const std::string& name) { return bookFile("recordings/" + name + ".png"); }

std::string newName(int index) {
  return "page" + std::to_string(pageNum) + "_f" + std::to_string(frameNum) + "_" +
         numberText(person(slot(index))) + "_" + std::to_string(clockTime());
}

bool keepPhoto(int index, const std::string& name, double width) {
  const Json before = std::exchange(slot(index)["name"], name);
  if (!keepList()) {
    slot(index)["name"] = before;
    return false;
  }
  newPhotos[person(slot(index))] = {index, name};
  if (!isHelpShown)  // behind the bubble that tells of the saving
    showHelp({"adjust_pic_help.png", value(slot(0), "x"), value(slot(0), "y") + 150, 2250ms});
  isHelpShown = true;
  views[index].remove();
  views[index] = drawPhoto(index, photoFile(name), width);
  artwork.toFront();
  return true;
}

void init(const Effect& effect) {
  removeAll();
  pageNum = whole(effect.number("pageNum", 0));
  frameNum = whole(effect.number("frameNum", 0));
  const Json* slots = slotList();
  if (!slots || slots->empty()) return;
  frame = group();
  artwork = picture(effectPicture(effect["bgImg"])).into(frame);
  artwork.at(effect.number("x", centreX), effect.number("y", centreY));
  artwork.scale(effect.number("xScale", 1), effect.number("yScale", 1));
  if (std::ranges::any_of(*slots, [](auto& slot) { return textAt(slot, "name") != "none"; })) draw();
}

// A new photo also takes the person's places that are still empty, on all pages.
void removeAll() {
  closing.cancel();
  closeHelp();
  leaveTaking();
  dialog.remove();
  if ((isAdjusted || !newPhotos.empty()) && slotList()) {
    for (auto& [who, photo] : newPhotos) {
      const Json& taken = slot(photo.first);
      const double xScale = value(taken, "xScale", 1), yScale = value(taken, "yScale", 1);
      eachOf(who, [&](Json& slot) {
        if (isEmpty(slot)) slot.update({{"name", photo.second}, {"xScale", xScale}, {"yScale", yScale}});
      });
    }
    newPhotos.clear();
    keepList();
  }
  views.clear();
  frame.remove();
}

}  // namespace app::Reader::ImageHandler
