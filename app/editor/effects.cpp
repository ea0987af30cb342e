#include "app/editor/effects.h"

#include <algorithm>

#include "app/controls/choice.h"
#include "app/editor/effectsHelp.h"
#include "app/effects/recorded.h"
#include "app/look.h"
#include "app/toast.h"

namespace app::editor {
namespace {

const std::string nothingChosen = "Select Animation";

std::optional<RecordedEffects> playing;
Object recorded;  // the view whose way is being recorded
Group firstStep;  // the message that tells how a recording begins

Group shelf;
Choice chooser;
Field durationInput, delayInput;
Object startButton, stopButton;

// ---- Playing ----

// All that have an effect stand again as their records say. What still moves goes on.
void setDefaults() {
  for (std::size_t slot = 0; slot < elementViews.size(); ++slot)
    if (rowElements()[slot].effect && !playing->plays(elementViews[slot].shown))
      pose(elementViews[slot], rowElements()[slot], editPlaces());
}

void stopAnimations() {
  playing->stop();
  setDefaults();
  showSelectionBox();
}

// One of several has come to its end.
void markSelected() {
  auto* view = selectedView();
  if (view && !playing->plays(view->shown)) showSelectionBox();
}

void playAnimation(int slot) {
  const auto& element = rowElements()[slot];
  const auto& view = elementViews[slot];
  if (view.character) return playing->play(view.character, element.effect);
  hideSelectionBox();
  const OwnPose own{element.xScale, element.yScale, element.rotation, element.alpha};
  if (!playing->play(view.shown, element.effect, own, markSelected)) markSelected();
}

std::vector<int> movingElements() {  // of the open frame
  std::vector<int> slots;
  for (int slot = 0; slot < int(rowElements().size()); ++slot)
    if (rowElements()[slot].effect && isInOpenFrame(rowElements()[slot])) slots.push_back(slot);
  return slots;
}

// ---- Choosing and recording ----

bool needsWay(const projectObject& element) {
  constexpr std::string_view ways[] = {"Move", "Fly", "Float", "SpinNMove"};
  return element.kind() == Kind::character || std::ranges::count(ways, element.effect.effectName);
}

// Place, opacity and scales, as the players count them.
std::tuple<double, double, double, double, double> poseOf(const projectObject& element) {
  const Places places = editPlaces();
  return {places.toCanvasX(element.x), places.toCanvasY(element.y), element.alpha, element.xScale,
          element.yScale};
}
void setOut(projectObject& element) {
  auto& way = element.effect;
  std::tie(way.startX, way.startY, way.startAlpha, way.startScaleX, way.startScaleY) = poseOf(element);
}
void arrive(projectObject& element) {
  auto& way = element.effect;
  std::tie(way.endX, way.endY, way.endAlpha, way.endScaleX, way.endScaleY) = poseOf(element);
}

void choose(const std::string& name) {
  if (!animationModeOn) return;
  stopAnimations();
  auto* element = selectedRecord();
  if (!element) return;
  const bool isCharacter = element->kind() == Kind::character, isDeleted = selectedView()->isDeleted;
  if (!isDeleted) {
    auto& effect = element->effect;
    effect.isAnimated = "true";
    effect.animationType = isCharacter ? "Spine" : "Static";
    effect.effectName = name;
    effect.transitTime = effect.transitTime.value_or(1000);
    effect.delay = effect.delay.value_or(0);
    setOut(*element);
    arrive(*element);
  }
  refreshAnimationsList();
  if (isDeleted)
    tellMissing(*element);
  else if (isCharacter)
    firstStep = tellToRecordAWay();
  else
    playAnimation(selectedElement);
}

void startRecording() {
  auto* element = selectedRecord();
  if (!element) return;
  if (!element->effect) return toast->show("Please select the animation first.", 2000ms);
  if (isAnimationRecordingStarted) return toast->show("First stop the animation recording.", 2000ms);
  if (!needsWay(*element)) return;
  if (selectedView()->isDeleted) return tellMissing(*element);
  stopAnimations();
  setOut(*element);
  recorded = selectedView()->shown;
  isAnimationRecordingStarted = true;
  refreshAnimationsList();
  toast->destroy(firstStep);
  toast->show("Now move the character to the end position and stop animation.", 2000ms);
}

void stopRecording() {
  if (!isAnimationRecordingStarted)
    return toast->show("First start the animation recording.", workspace->recordedTime);
  isAnimationRecordingStarted = false;
  arrive(*selectedRecord());
  refreshAnimationsList();
  toast->show("Now please set the desired duration and delay.", workspace->recordedTime);
}

// ---- What the other buttons do ----

void preview(const std::vector<int>& slots) {
  if (isAnimationRecordingStarted) return toast->show("Please stop the animation for preview.", 3000ms);
  if (slots.empty()) return toast->show("No animation found.", 2000ms);
  stopAnimations();
  for (int slot : slots) playAnimation(slot);
}

// Its time and delay stay for the next effect.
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
  if (!element || !element->effect || selectedView()->isDeleted) return {};
  return {selectedElement};
}

void close() {
  stopAnimations();
  animationModeOn = isAnimationRecordingStarted = false;
  select(lastFrameElement());  // its tools come back
}

// ---- Duration and delay: typed in seconds, kept in milliseconds ----

// What isn't a number gives an effect its usual time. One that has come without any keeps its own.
void store(std::optional<double>& time, const Field& input, bool moves, double usual) {
  std::string typed = input.text();
  std::ranges::replace(typed, ',', '.');
  if (auto seconds = textNumber(typed))
    time = *seconds * 1000;
  else if (!moves)
    time.reset();
  else if (time || !typed.empty())
    time = usual;
}

std::string secondsOf(const std::optional<double>& time) { return time ? numberText(*time / 1000) : ""; }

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
    showAnimationTiming();  // as it was understood
  });
}

// ---- The shelf ----

Object button(const std::string& name, double x, double y, std::function<void()> act) {
  Object made = picture("creator/animation_" + name + ".png").at(x, y).onRelease([act = std::move(act)] {
    if (!animationModeOn) return;  // the shelf is on its way out
    storeAnimationTiming();
    act();
  });
  return made.into(shelf);
}

// What the selected element can do. A character brings its own animations, which have no pictures.
void buildChooser(const projectObject& element) {
  const bool isCharacter = element.kind() == Kind::character;
  // A character's folder holds that of its pictures.
  const auto names =
      getAnimations(isCharacter ? element.assetsPath.substr(0, element.assetsPath.rfind('/')) : "");
  chooser.remove();
  chooser = choice({.x = 190,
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
    names.push_back(name.substr(name.rfind('"') + 1));  // without a quote, from its start
  }
  return names;
}

void buildAnimationShelf() {
  playing.emplace(workspace->isComic() ? PlayedIn::comicWorkspace : PlayedIn::smallPanelWorkspace);
  for (auto& element : rowElements())
    if (element.isText) element.effect = {};  // texts move only while the child plays with them

  shelf = newShelf();
  picture("creator/asset_shelf.png").at(512, 86).scale(1.2).swallowTouches().into(shelf);
  durationInput = timeInput("Duration", 395);
  delayInput = timeInput("Delay", 525);
  startButton = button("start", 655, 48, once({655, 48}, startRecording));
  stopButton = button("stop", 655, 48, once({655, 48}, stopRecording));
  button("help", 655, 122, [] { animationHelpSlide(shelf); });
  mustBeMeant(button("clear", 775, 48, [] {
    if (auto slots = selectedIfMoving(); !slots.empty())
      clearAnimations(slots, "Cleared the animations for this character.");
  }));
  mustBeMeant(button("clear_all", 775, 122, [] {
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
  if (view) playing->stop(view->shown);  // the child takes it
  setDefaults();
  showSelectionBox();
  if (!view || !(view->shown == recorded)) isAnimationRecordingStarted = false;

  const projectObject element = view ? *selectedRecord() : projectObject();
  buildChooser(element);
  startButton.visible(!isAnimationRecordingStarted).alpha(element.effect && needsWay(element) ? 1 : 0.5);
  stopButton.visible(isAnimationRecordingStarted);
  showAnimationTiming();
}

// An effect goes along with its element, and while a way is recorded, its end does. A recorded way stays
// where it is as long as the shelf is open: the child takes the element back to let it go again.
void keepEffect(projectObject& element, double across, double down) {
  auto& way = element.effect;
  if (!way || !workspace->hasEffects) return;
  const objectAnimation before = way;
  arrive(element);
  if (isAnimationRecordingStarted) return;
  setOut(element);
  if (before.startX == before.endX && before.startY == before.endY) return;
  if (animationModeOn) across = down = 0;
  way.startX = before.startX + across;
  way.startY = before.startY + down;
  way.endX = before.endX + across;
  way.endY = before.endY + down;
}

bool isTypingTime() { return durationInput.focused() || delayInput.focused(); }

void endAnimations() {
  endTyping();
  animationModeOn = isAnimationRecordingStarted = false;
  playing.reset();
}

}  // namespace app::editor
