#include "app/editor/effects.h"

#include <algorithm>

#include "app/controls/drop_down.h"
#include "app/editor/effectsHelp.h"
#include "app/effects/recorded.h"
#include "app/look.h"
#include "app/toast.h"

namespace app::editor {
namespace {

const std::string nothingChosen = "Select Animation";

std::optional<RecordedEffects> player;
Object recordedView;  // the view whose movement is being recorded
Group startHint;      // the message that explains how to start a recording

Group shelf;
DropDown chooser;
Field durationInput, delayInput;
Object startButton, stopButton;

// ---- Playing ----

// Moves all elements that have an effect back to their stored positions, and restores their size, rotation
// and opacity. Elements that are still moving don't change.
void setDefaults() {
  for (std::size_t slot = 0; slot < elementViews.size(); ++slot)
    if (rowElements()[slot].effect && !player->isPlaying(elementViews[slot].shown))
      pose(elementViews[slot], rowElements()[slot], editMapping());
}

void stopAnimations() {
  player->stop();
  setDefaults();
  showSelectionBox();
}

// Shows the selection box again after an effect has ended, unless the selected element is still moving.
void markSelected() {
  auto* view = selectedView();
  if (view && !player->isPlaying(view->shown)) showSelectionBox();
}

void playAnimation(int slot) {
  const auto& element = rowElements()[slot];
  const auto& view = elementViews[slot];
  if (view.character) return player->play(view.character, element.effect);
  hideSelectionBox();
  const ElementPose startPose{element.xScale, element.yScale, element.rotation, element.alpha};
  if (!player->play(view.shown, element.effect, startPose, markSelected)) markSelected();
}

std::vector<int> movingElements() {  // of the open frame
  std::vector<int> slots;
  for (int slot = 0; slot < int(rowElements().size()); ++slot)
    if (rowElements()[slot].effect && isInOpenFrame(rowElements()[slot])) slots.push_back(slot);
  return slots;
}

// ---- Choosing and recording ----

bool needsPath(const projectObject& element) {
  constexpr std::string_view pathEffects[] = {"Move", "Fly", "Float", "SpinNMove"};
  return element.kind() == Kind::character || std::ranges::count(pathEffects, element.effect.effectName);
}

// Returns the position on the canvas, opacity and scales, as the player expects them.
std::tuple<double, double, double, double, double> poseOf(const projectObject& element) {
  const CanvasMapping mapping = editMapping();
  return {mapping.toCanvasX(element.x), mapping.toCanvasY(element.y), element.alpha, element.xScale,
          element.yScale};
}
void setStart(projectObject& element) {
  auto& path = element.effect;
  std::tie(path.startX, path.startY, path.startAlpha, path.startScaleX, path.startScaleY) = poseOf(element);
}
void setEnd(projectObject& element) {
  auto& path = element.effect;
  std::tie(path.endX, path.endY, path.endAlpha, path.endScaleX, path.endScaleY) = poseOf(element);
}

void choose(const std::string& name) {
  if (!animationModeOn) return;
  stopAnimations();
  auto* element = selectedRecord();
  if (!element) return;
  const bool isCharacter = element->kind() == Kind::character, isPlaceholder = selectedView()->isPlaceholder;
  if (!isPlaceholder) {
    auto& effect = element->effect;
    effect.isAnimated = "true";
    effect.animationType = isCharacter ? "Spine" : "Static";
    effect.effectName = name;
    effect.transitTime = effect.transitTime.value_or(1000);
    effect.delay = effect.delay.value_or(0);
    setStart(*element);
    setEnd(*element);
  }
  refreshAnimationsList();
  if (isPlaceholder)
    tellMissing(*element);
  else if (isCharacter)
    startHint = showPathHint();
  else
    playAnimation(selectedElement);
}

void startRecording() {
  auto* element = selectedRecord();
  if (!element) return;
  if (!element->effect) return toast->show("Please select the animation first.", 2000ms);
  if (isAnimationRecordingStarted) return toast->show("First stop the animation recording.", 2000ms);
  if (!needsPath(*element)) return;
  if (selectedView()->isPlaceholder) return tellMissing(*element);
  stopAnimations();
  setStart(*element);
  recordedView = selectedView()->shown;
  isAnimationRecordingStarted = true;
  refreshAnimationsList();
  toast->destroy(startHint);
  toast->show("Now move the character to the end position and stop animation.", 2000ms);
}

void stopRecording() {
  if (!isAnimationRecordingStarted)
    return toast->show("First start the animation recording.", workspace->recordingMessageTime);
  isAnimationRecordingStarted = false;
  setEnd(*selectedRecord());
  refreshAnimationsList();
  toast->show("Now please set the desired duration and delay.", workspace->recordingMessageTime);
}

// ---- What the other buttons do ----

void preview(const std::vector<int>& slots) {
  if (isAnimationRecordingStarted) return toast->show("Please stop the animation for preview.", 3000ms);
  if (slots.empty()) return toast->show("No animation found.", 2000ms);
  stopAnimations();
  for (int slot : slots) playAnimation(slot);
}

// Removes the effects of these elements. Their durations and delays are kept for the next effects.
void clearAnimations(const std::vector<int>& slots, const std::string& done) {
  stopAnimations();
  for (int slot : slots) {
    auto& effect = rowElements()[slot].effect;
    effect = {.transitTime = effect.transitTime, .delay = effect.delay};
  }
  isAnimationRecordingStarted = false;
  refreshAnimationsList();
  toast->show(done, 2000ms);
}

std::vector<int> selectedIfMoving() {
  auto* element = selectedRecord();
  if (!element || !element->effect || selectedView()->isPlaceholder) return {};
  return {selectedElement};
}

void close() {
  stopAnimations();
  animationModeOn = isAnimationRecordingStarted = false;
  select(lastFrameElement());  // shows the tools again
}

// ---- Duration and delay: typed in seconds, stored in milliseconds ----

// Stores the typed time. If it is invalid or was deleted, an effect gets the default time.
void store(std::optional<double>& time, const Field& input, bool hasEffect, double defaultTime) {
  std::string typed = input.text();
  std::ranges::replace(typed, ',', '.');
  if (auto seconds = parseNumber(typed))
    time = *seconds * 1000;
  else if (!hasEffect)
    time.reset();
  else if (time || !typed.empty())
    time = defaultTime;
}

std::string secondsOf(const std::optional<double>& time) { return time ? formatNumber(*time / 1000) : ""; }

void storeAnimationTiming() {
  auto* element = selectedRecord();
  if (!element) return;
  auto& effect = element->effect;
  store(effect.transitTime, durationInput, bool(effect), 1000);
  store(effect.delay, delayInput, bool(effect), 0);
}

void showAnimationTiming() {
  const auto* element = selectedRecord();
  const objectAnimation effect = element ? element->effect : objectAnimation();
  durationInput.text(secondsOf(effect.transitTime));
  delayInput.text(secondsOf(effect.delay));
}

Field timeInput(const char* name, double x) {
  text(name, {.size = 26, .colour = look::ink, .bold = true}).at(x, 40).into(shelf);
  Field input = field({.width = 100,
                       .height = 40,
                       .size = deviceName == "Apple" ? 24.0 : 20.0,
                       .placeholder = "Secs",
                       .bold = true,
                       .keyboard = Keyboard::number});
  input.name(name).at(x, 100).into(shelf);
  return input.onInput([](Input phase) {
    if (phase == Input::submitted) endTyping();
    if (phase != Input::ended) return;
    storeAnimationTiming();
    showAnimationTiming();  // replaces the typed text by the stored values
  });
}

// ---- The shelf ----

Object button(const std::string& name, double x, double y, std::function<void()> act) {
  Object control = picture("creator/animation_" + name + ".png").at(x, y).onRelease([act = std::move(act)] {
    if (!animationModeOn) return;  // the shelf was closed, and is still sliding away
    storeAnimationTiming();
    act();
  });
  return control.into(shelf);
}

// Lists what the selected element can do. A character has its own animations, which have no pictures.
void buildChooser(const projectObject& element) {
  const bool isCharacter = element.kind() == Kind::character;
  // The character's folder is the parent of the folder with its pictures.
  const auto names =
      getAnimations(isCharacter ? element.assetsPath.substr(0, element.assetsPath.rfind('/')) : "");
  chooser.remove();
  chooser = dropDown({.x = 190,
                      .y = 50,
                      .width = 250,
                      .box = white,
                      .listHeight = 140,  // four rows
                      .rowHeight = 35,
                      .letters = {.size = 28, .colour = look::ink},
                      .pictures = isCharacter ? "" : "creator/effects/"},
                     element.effect ? element.effect.effectName : nothingChosen, names,
                     [=](int row) { choose(names[std::size_t(row)]); });
  chooser.into(shelf);
}

}  // namespace

std::vector<std::string> getAnimations(const std::string& folder) {
  if (folder.empty()) return objectEffects;
  std::vector<std::string> names;
  std::string all = readFile(documents / (folder + "/Animations.txt")).value_or("");
  for (std::size_t end; (end = all.find(';')) != all.npos; all.erase(0, end + 1)) {
    const std::string name = all.substr(0, end);
    names.push_back(name.substr(name.rfind('"') + 1));  // without the quotation mark that some names have
  }
  return names;
}

void buildAnimationShelf() {
  player.emplace(workspace->isComic() ? PlaybackPlace::comicWorkspace : PlaybackPlace::smallPanelWorkspace);
  // A project can't store effects of texts. So the texts lose their effects each time the edit view opens.
  for (auto& element : rowElements())
    if (element.isText) element.effect = {};

  shelf = newShelf();
  picture("creator/asset_shelf.png").at(512, 86).scale(1.2).swallowTouches().into(shelf);
  durationInput = timeInput("Duration", 395);
  delayInput = timeInput("Delay", 525);
  startButton = button("start", 655, 48, ignoreDoubleTap({655, 48}, startRecording));
  stopButton = button("stop", 655, 48, ignoreDoubleTap({655, 48}, stopRecording));
  button("help", 655, 122, [] { animationHelpSlide(shelf); });
  ignoreAccidentalTaps(button("clear", 775, 48, [] {
    if (auto slots = selectedIfMoving(); !slots.empty())
      clearAnimations(slots, "Cleared the animations for this character.");
  }));
  ignoreAccidentalTaps(button("clear_all", 775, 122, [] {
    auto slots = movingElements();
    clearAnimations(slots,
                    slots.empty() ? "No animation found." : "Cleared all the animations in this frame.");
  }));
  button("preview", 895, 48, [] { preview(selectedIfMoving()); });
  button("preview_all", 895, 122, [] { preview(movingElements()); });
  picture("creator/close.png").at(990, 34).onRelease(close).into(shelf);
}

void openAnimationShelf() {
  if (!selectedRecord()) return;
  animationModeOn = true;
  endTyping();
  refreshAnimationsList();
  showBar(shelf);
}

void refreshAnimationsList() {
  auto* view = selectedView();
  if (view) player->stop(view->shown);  // the child may drag it now
  setDefaults();
  showSelectionBox();
  if (!view || !(view->shown == recordedView)) isAnimationRecordingStarted = false;

  const projectObject element = view ? *selectedRecord() : projectObject();
  buildChooser(element);
  startButton.visible(!isAnimationRecordingStarted).alpha(element.effect && needsPath(element) ? 1 : 0.5);
  stopButton.visible(isAnimationRecordingStarted);
  showAnimationTiming();
}

// When an element is moved, the path of its effect moves with it. There are two exceptions. During a
// recording only the end of the path moves. While the animation shelf is open, a recorded path stays where it
// is, so that the child can move the element back to the start of the path.
void updateEffect(projectObject& element, double across, double down) {
  auto& path = element.effect;
  if (!path || !workspace->hasEffects) return;
  const objectAnimation before = path;
  setEnd(element);
  if (isAnimationRecordingStarted) return;
  setStart(element);
  if (before.startX == before.endX && before.startY == before.endY) return;
  if (animationModeOn) across = down = 0;
  path.startX = before.startX + across;
  path.startY = before.startY + down;
  path.endX = before.endX + across;
  path.endY = before.endY + down;
}

bool isTypingEffectTime() { return durationInput.focused() || delayInput.focused(); }

void endAnimations() {
  endTyping();
  animationModeOn = isAnimationRecordingStarted = false;
  player.reset();
}

}  // namespace app::editor
