#include "app/PlotGenerator/plot_generator_handler.h"

#include <algorithm>
#include <array>

#include "app/course/grading.h"
#include "app/look.h"
#include "app/main.h"
#include "app/toast.h"

namespace app::PlotGenerator {
namespace {

const std::string assets = "PlotGenerator/assets/";

struct Entry {
  std::string image, path;  // the picture in the documents folder, and its path on the creator's shelf
  std::string about;        // the description of a hero
  std::string text;         // the words of a situation, which has no picture
};

enum Kind { background, character, situation, object };  // in the order of the slots
struct Slot {
  const char *list, *index;  // the slot's names in plot_generator.xml and in a saved plot
  double x, y;
  std::vector<int> frames;  // the order of the frames in the spinning animation
};
const std::array<Slot, 4> slots{Slot{"backgrounds", "bgIndex", 234, 182, {1, 2, 3, 4}},
                                {"characters", "charIndex", 234, 498, {3, 4, 1, 2}},
                                {"situation", "situationIndex", 790, 182, {4, 1, 3, 2}},
                                {"objects", "objIndex", 790, 498, {2, 3, 4, 1}}};

std::array<std::vector<Entry>, 4> lists;  // without entries whose pictures aren't on this device
std::array<int, 4> chosen;                // the numbers of the selected entries, from 1
std::array<Object, 4> views;              // the selected entries on the screen
std::string plotCaller;
bool canSpin = true;
Group machine, card, popup;
Listener keys;

void loadPlotLists() {
  lists = {};
  auto text = readFile("PlotGenerator/plot_generator.xml");
  auto file = text ? parseXml(*text) : std::nullopt;
  if (!file) return print("Error: Wrong name of input XML file file. Please check");
  for (auto& list : file->child) {
    auto slot = std::ranges::find(slots, list.name, &Slot::list);
    if (slot == slots.end()) continue;
    for (auto& entry : list.child)
      if (entry.has("text") || fileExists(documents / entry["image"]))
        lists[slot - slots.begin()].push_back({entry["image"], entry["path"], entry["about"], entry["text"]});
  }
}

void loadSavedPlot() {
  const Json saved = loadPlotData(getPlotDataString());
  for (int kind = 0; kind < 4; ++kind)  // the lists may be shorter than when the plot was saved
    chosen[kind] =
        std::clamp(int(numberAt(saved, slots[kind].index).value_or(1)), 1, int(lists[kind].size()));
}

void storePlot() {
  previousPlotData = "{";
  for (auto kind : {background, character, situation, object})
    previousPlotData += (kind == background ? "" : " ") + std::string(slots[kind].index) + ":" +
                        std::to_string(chosen[kind]) + ";";
  previousPlotData += "}";
}

const Entry& choice(Kind kind) { return lists[kind][chosen[kind] - 1]; }

Object pictureOf(const Entry& entry, double width, double height) {
  Object image = picture(documents / entry.image);
  return image.scale(std::min(width / image.width(), height / image.height()));
}

Object control(const char* file, double x, double y, const Group& into, std::function<void()> act) {
  return picture(assets + file).at(x, y).into(into).onRelease(std::move(act));
}

Group screen(const char* background) {
  Group page = group().floating();
  picture(assets + background).at(centreX, centreY).swallowTouches().into(page);
  return page;
}

// ---- The result card, with the whole plot ----

void showPopup(const char* page) {
  popup.remove();
  popup = group().into(card);
  look::shade().into(popup);
  Box box = picture(assets + page).at(centreX, centreY).into(popup).bounds();
  control("close.png", box.right - 40, box.top + 40, popup, [] { popup.remove(); });
}

// Shows an entry's path, and below it the folders as they look on the shelf.
void showLocation(const Entry& entry) {
  showPopup("image_path_bg.png");
  text(entry.path, {.size = 30, .width = 500, .colour = look::ink, .align = Align::centre})
      .at(centreX, 300)
      .into(popup);
  const auto folders = split(entry.path, "/");  // the first one is the shelf
  double x = centreX - 65 * double(folders.size() - 2);
  for (std::size_t i = 1; i < folders.size(); ++i, x += 130) {
    picture("creator/folder.png").at(x, 400).into(popup);
    const Path known = "creator/packs/" + folders[i] + ".png";
    const Object inside = i == 1 && fileExists(known) ? picture(known) : pictureOf(entry, 82, 52);
    inside.at(x, 407).into(popup);
  }
}

// Returns a value from a hero's description, such as "Name:Rosa;Strength:...".
std::string descriptionValue(const std::string& about, const std::string& key) {
  const auto start = about.find(key);
  if (start == about.npos) return "";
  return about.substr(start + key.size(), about.find(';', start) - start - key.size());
}

void showDescription(const Entry& hero) {
  showPopup("about_char_page.png");
  pictureOf(hero, 220, 220).at(290, 330).into(popup);
  text(descriptionValue(hero.about, "Name:"),
       {.size = 40, .width = 460, .colour = look::ink, .align = Align::centre})
      .at(620, 200)
      .into(popup);
  double y = 290;
  for (auto key : {"Strength:", "Weakness:", "InterestingTrivia:"}) {
    text(descriptionValue(hero.about, key), {.size = 25, .width = 360, .colour = look::ink})
        .anchor(left)
        .at(500, y)
        .into(popup);
    y += 100;
  }
}

void showResultCard() {
  card.remove();
  card = screen("plot_result_bg.png");
  const std::pair<Kind, double> columns[]{{character, 232}, {background, 512}, {object, 792}};
  for (auto& [kind, x] : columns) {
    auto& entry = choice(kind);
    Object image = pictureOf(entry, 200, 200).at(x, 250).into(card);
    rectangle(80, 80).fill(clear).at(x, 402).into(card).onRelease([&entry] { showLocation(entry); });
    if (entry.about.empty()) continue;
    image.onRelease([&entry] { showDescription(entry); });
    control("about_button.png", 340, 160, card, [&entry] { showDescription(entry); });
  }
  text(choice(situation).text, {.size = 30, .width = 640, .colour = look::ink, .align = Align::centre})
      .at(512, 560)
      .into(card);
  control("close.png", 984, 40, card, [] { card.remove(); });
  if (plotCaller == "Creator") return;
  // The machine has a "next" and a close button at the same places, so a double tap could press both.
  ignoreAccidentalTaps(control("next.png", 980, 634, card, [] {
    newPlot = previousPlotData;
    after(50ms, [] {
      goTo("creator.intermediate");
      machine.remove();
      card.remove();
    });
  }));
}

// ---- The machine ----

void showChoice(int kind) {
  auto& [name, index, x, y, frames] = slots[kind];
  auto& entry = choice(Kind(kind));
  views[kind].remove();
  views[kind] =
      entry.text.empty()
          ? pictureOf(entry, 260, 150)
          : Object(text(entry.text, {.size = 25, .width = 250, .colour = look::ink, .align = Align::centre}));
  views[kind].at(x, y - 28).into(machine);
}

// Plays the spinning animation for a second, and then shows a new random entry.
void spin(std::vector<int> kinds) {
  if (!std::exchange(canSpin, false)) return;
  for (int kind : kinds) {
    auto& slot = slots[kind];
    views[kind].hide();
    Sprite spinner = sprite(assets + "spin_sprite.png", 100, 100, 4).at(slot.x, slot.y - 28).into(machine);
    spinner.onEnd([=] {
      spinner.remove();
      chosen[kind] = random(1, int(lists[kind].size()));
      showChoice(kind);
      storePlot();
      canSpin = true;
    });
    spinner.play({.frames = slot.frames, .time = 250ms, .runs = 4});
  }
}

void showSpinner() {
  machine.remove();
  machine = screen("bg.png");
  for (int kind = 0; kind < 4; ++kind) {
    auto& slot = slots[kind];
    picture(assets + "plot_holder_" + std::to_string(kind + 1) + ".png").at(slot.x, slot.y).into(machine);
    rectangle(150, 110).fill(clear).at(slot.x, slot.y + 92).into(machine).onRelease([kind] { spin({kind}); });
    showChoice(kind);
  }
  control("spin_all.png", 512, 330, machine, [] { spin({0, 1, 2, 3}); });
  control("next.png", 980, 634, machine, [] {
    if (canSpin) showResultCard();  // while spinning, the card would show the old plot
  });
  ignoreAccidentalTaps(control("close.png", 984, 40, machine, [] {
    if (plotCaller != "Creator") goTo("topic_contents_layout");
    machine.remove();
  }));
}

}  // namespace

bool init(const std::string& from, const std::string& mode) {
  loadPlotLists();
  plotCaller = from;
  canSpin = true;
  if (std::ranges::any_of(lists, [](auto& list) { return list.empty(); })) {
    toast->show("You need to download the asset packs to use the Plot Generator.", 3000ms);
    return false;
  }
  loadSavedPlot();
  storePlot();
  if (mode == "generate") showSpinner();
  if (mode == "show") showResultCard();
  // Keeps keys from the screen below, which would turn its pages or close. Only the back key still works:
  // with it, the app asks whether to quit.
  keys.remove();
  keys = onKey([](const Key& key) { return key.name != "back" && (machine.exists() || card.exists()); });
  return true;
}

void close() {
  machine.remove();
  card.remove();
}

}  // namespace app::PlotGenerator
