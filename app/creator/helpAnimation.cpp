#include "app/creator/helpAnimation.h"

#include "app/creator/dialogs.h"

namespace app::creator::helpAnimation {
namespace {

struct Pulse {  // a pulsing copy of the control to touch, in front of it
  const char* picture = nullptr;
  double x = 0, y = 0;
  int times = 0;  // how often its size changes; an odd number, so that it ends at its natural size
};
struct Caption {
  const char* picture;
  double x, y;
  Ms fadesAfter;
  double scale = 1;
};
struct Hint {
  Caption caption;
  Pulse pulse{};
  bool showsTaps = false;
};

const std::map<std::string, Hint> hints{
    {"doubleTap", {{"edit_frame", 262, 354, 6000ms}, {}, true}},
    {"doubleTapPreview", {{"preview", 262, 354, 6000ms}, {}, true}},
    {"addNewAsset", {{"add_asset", 195, 200, 4000ms}, {"add_new", 115, 50, 15}}},
    {"assetProperty", {{"asset_property", 512, 100, 4000ms}}},
    {"panelType", {{"select_pagelayout", 512, 230, 4000ms}}},
    {"newProject", {{"new_book", 158, 294, 3000ms}, {"new_button", 158, 154, 15}}},
    {"openBook", {{"existing_book", 260, 437, 4000ms, 0.9}, {"open_button", 260, 297, 9}}},
    {"iWillHelp", {{"hi", 512, 160, 2000ms}}},
    {"snapShotHelp", {{"snapshot", 812, 75, 4000ms}, {"snap", 982, 42, 11}}},
    {"startAnimation", {{"start_animation", 564, 140, 4000ms}, {"assets/play_btn", 724, 50, 11}}},
    {"stopAnimation", {{"stop_animation", 614, 75, 4000ms}, {"assets/stop_btn", 784, 50, 11}}}};

std::map<std::string, Group> shown;

Path file(const std::string& name) { return "creator/" + name + ".png"; }

void showPulse(const Pulse& pulse, const Group& into) {
  auto copy = picture(file(pulse.picture)).at(pulse.x, pulse.y).scale(1.5).into(into);
  every(300ms, pulse.times, [=](int firing) {
    double scale = firing % 2 == 1 ? 1 : 1.5;
    move(copy, {.xScale = scale, .yScale = scale}, 300ms);
  });
}

// Shows a finger that taps twice.
void showDoubleTap(const Group& into, Ms hiddenAfter) {
  auto finger = picture("creator/zoom_help.png").at(362, 234).scale(0.5).into(into);
  const To down{.xScale = 0.3, .yScale = 0.3};
  move(finger, down, 300ms, {.delay = 1500ms, .then = [=] {
                               finger.scale(0.5);
                               move(finger, down, 300ms, {.delay = 100ms});
                             }});
  after(hiddenAfter, [=] { finger.hide(); });
}

// Shows a page that explains the list of books. It slides in, and disappears by itself.
void showListHelp(const Group& into) {
  auto page = picture("creator/tras_help.png").at(centreX, -242).into(into);
  move(page, {.y = centreY}, 700ms);
  after(4000ms, [=] { into.remove(); });
}

}  // namespace

void initialize(const std::string& kind) {
  if (kind == "saveNGoBack") return askToSave();
  auto hint = hints.find(kind);
  if (hint == hints.end() && kind != "statusHelp") return;
  stop(kind);
  Group group = shown[kind] = engine::group().floating();
  if (kind == "statusHelp") return showListHelp(group);

  auto& [caption, pulse, showsTaps] = hint->second;
  if (pulse.times) showPulse(pulse, group);
  auto words = picture(file("bird_help/"s + caption.picture)).at(caption.x, caption.y).scale(caption.scale);
  words.into(group);
  move(words, {.alpha = 0}, 50ms, {.delay = caption.fadesAfter});
  if (showsTaps) showDoubleTap(group, caption.fadesAfter + 50ms);
}

void stop(const std::string& kind) {
  if (auto hint = shown.find(kind); hint != shown.end()) hint->second.remove();
}

}  // namespace app::creator::helpAnimation
