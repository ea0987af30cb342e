/*
 * Builds the toolbars from tables of tools and adapts them to the selection. `add` turns each
 * entry into a button or a label. A touched button asks `mayUse`, acts, and then has the selection
 * box drawn again, since the element may have changed. Controls that come and go are collected in
 * `conditionalTools`, which `refreshToolState` goes through after each selection. `buildToolBars`
 * must run before that, because it creates the bars and the buttons that are updated.
 */
#include "app/editor/tools.h"

#include <algorithm>

#include "app/creator/helpAnimation.h"
#include "app/editor/clipboard.h"
#include "app/editor/effects.h"
#include "app/editor/elementTools.h"
#include "app/editor/help.h"
#include "app/editor/shelf.h"
#include "app/editor/textBox.h"
#include "app/look.h"
#include "app/toast.h"

namespace app::editor {
namespace {

constexpr double upper = 36, middle = 86, lower = 136;

// When a tool can be used. In a workspace with `pinStopsTools`, only the tools with `always` work while a
// pinned element is selected.
enum Availability {
  usually,      // if an element is selected and its files exist
  alsoMissing,  // if an element is selected, even if its files are missing
  always        // even if nothing is selected
};

// The tables fill this struct by position, so a new field belongs at the end, with a default.
struct Tool {
  double x, y;
  const char* picture;
  const char* name = "";
  void (*act)() = nullptr;      // nullptr: only a label for other tools
  const char* filterName = "";  // its name for `isToolEnabled`; "": always enabled
  Availability availability = usually;
  bool (*isVisible)() = nullptr;  // whether it is shown now; nullptr: always
};

// False without a selection, so `isUnpinned` is then true. Exactly one of "lock" and "unlock" is
// visible at their common place.
bool isPinned() { return selectedRecord() && selectedRecord()->isLocked; }
bool isUnpinned() { return !isPinned(); }
bool hasCopy() { return isElementCopied; }
bool hasNoCopy() { return !isElementCopied; }
// Also true if no text is selected. The size tools disappear only for a text whose kind has a
// width other than 0.
bool isOneLine() {
  const auto* element = selectedRecord();
  return !element || element->kind() != Kind::text || textKindOf(element->textSizeType).width == 0;
}

// The lambdas capture nothing, so they convert to function pointers and read the selection when
// touched. A label has the filter name of its group and disappears with it. "unlock" is `always`
// because with `pinStopsTools` a pinned element could otherwise not be unpinned; `isPinned` hides
// it when nothing is selected.
std::vector<Tool> pictureTools() {
  return {
      {190, upper, "plus_button", "xyScalePlus", [] { resize(1, 1); }, "Scale"},
      {190, lower, "minus_button", "xyScaleMinus", [] { resize(-1, -1); }, "Scale"},
      {248, upper, "plus_button", "yScalePlus", [] { resize(0, 1); }, "Scale"},
      {248, middle, "scale_bar", "", nullptr, "Scale"},
      {248, lower, "minus_button", "yScaleMinus", [] { resize(0, -1); }, "Scale"},
      {306, upper, "plus_button", "xScalePlus", [] { resize(1, 0); }, "Scale"},
      {306, lower, "minus_button", "xScaleMinus", [] { resize(-1, 0); }, "Scale"},

      {392, upper, "rotate_cl", "rotate", [] { rotateBy(1); }, "Rotate"},
      {392, middle, "rotate", "", nullptr, "Rotate"},
      {392, lower, "rotate_anti_cl", "rotateMinus", [] { rotateBy(-1); }, "Rotate"},
      {476, upper, "flip_x_button", "xFlip", [] { mirror(&projectObject::xScale); }, "Flip"},
      {476, middle, "flip", "", nullptr, "Flip"},
      {476, lower, "flip_y_button", "yFlip", [] { mirror(&projectObject::yScale); }, "Flip"},
      {560, upper, "opacity_plus", "textAlphaPlus", [] { fade(1); }, "Opacity"},
      {560, middle, "opacity", "", nullptr, "Opacity"},
      {560, lower, "opacity_minus", "textAlphaMinus", [] { fade(-1); }, "Opacity"},

      {656, upper, "to_front_button", "toFront", [] { moveToFront(selectedElement); }, "ToFront"},
      {656, lower, "replace", "replaceImg", replaceOnShelf, "Replace"},
      {748, upper, "lock", "lockOff", [] { setPinned(true); }, "", usually, isUnpinned},
      {748, upper, "unlock", "lockOn", [] { setPinned(false); }, "", always, isPinned},
      {748, lower, "delete_button", "objectDelete", deleteElement, "", alsoMissing},
  };
}

std::vector<Tool> textTools() {
  std::vector<Tool> tools{
      {505, upper, "color_txt"},
      {591, upper, "opacity_plus", "textAlphaPlus", [] { fade(1); }, "Opacity"},
      {591, middle, "opacity", "", nullptr, "Opacity"},
      {591, lower, "opacity_minus", "textAlphaMinus", [] { fade(-1); }, "Opacity"},
      {677, upper, "plus_button", "xyScalePlus", [] { resize(1, 1); }, "Scale", usually, isOneLine},
      {677, middle, "text_scale", "", nullptr, "Scale", usually, isOneLine},
      {677, lower, "minus_button", "xyScaleMinus", [] { resize(-1, -1); }, "Scale", usually, isOneLine},
      {775, lower, "delete_button", "inputTextDelete", deleteElement, "", alsoMissing},
  };
  // "lock" and "unlock" need the upper place at 775. If texts can be pinned, "to_front_button"
  // therefore moves to 865, below the clipboard tools, which `buildToolBars` then puts in the
  // upper row.
  const bool canPin = workspace->pinsTexts;
  tools.push_back({canPin ? 865.0 : 775.0, canPin ? lower : upper, "to_front_button", "toFront",
                   [] { moveToFront(selectedElement); }, "ToFront"});
  if (canPin) {
    tools.push_back({775, upper, "lock", "lockOffText", [] { setPinned(true); }, "", usually, isUnpinned});
    tools.push_back({775, upper, "unlock", "lockOnText", [] { setPinned(false); }, "", always, isPinned});
  }
  return tools;
}

// Copy and paste share one place, and `isElementCopied` decides which of them is visible. Pasting
// is `always` because it needs no selected element.
std::vector<Tool> clipboardTools(double x, double y) {
  return {{x, y, workspace->copyButton, "copyAssets", [] { copyElement(); }, "Copy", usually, hasNoCopy},
          {x, y, "asset_paste", "pasteAssets", pasteElement, "Copy", always, hasCopy}};
}

// The labels of tools, by the tool's picture. Groups of tools, such as those for the size, aren't listed: a
// picture between the tools of a group is their common label.
const std::map<std::string_view, const char*> toolLabels{
    {"to_front_button", "Front"}, {"replace", "Swap"},         {"lock", "Pin"},
    {"unlock", "Unpin"},          {"delete_button", "Delete"}, {"copy_button", "Copy"},
    {"asset_copy", "Copy"},       {"asset_paste", "Paste"},    {"animate", "Effects"}};

Group pictureBar, textBar;
Object colourButton;
std::vector<std::pair<Object, bool (*)()>> conditionalTools;  // each with its `isVisible`

// Explains a refusal with a toast, except when nothing is selected. The pin is tested before
// missing files, so `alsoMissing` doesn't help a pinned element: with `pinStopsTools` it can't be
// deleted until it is unpinned.
bool mayUse(Availability availability) {
  const auto* element = selectedRecord();
  if (availability == always) return true;
  if (!element) return false;
  if (element->isLocked && workspace->pinStopsTools) {
    toast->show("The selected item is currently pinned. Please unpin it to execute this operation.", 2000ms);
    return false;
  }
  if (selectedView()->isPlaceholder && availability != alsoMissing) {
    tellMissing(*element, "Assets pack");
    return false;
  }
  return true;
}

// Returns an empty object if the course has disabled the tool.
Object add(const Tool& tool, const Group& bar) {
  if (*tool.filterName && !isToolEnabled(tool.filterName)) return {};
  const std::string file = "creator/"s + tool.picture + ".png";
  std::function<void()> use = [tool] {
    stopHelp();
    if (!mayUse(tool.availability)) return;
    tool.act();
    showSelectionBox();
  };
  // These tools change an element step by step, so both touches of a double tap count. The other tools ignore
  // the second touch.
  constexpr std::string_view steps[] = {"Scale", "Rotate", "Opacity"};
  // The names are compared as `string_view`, by their characters; comparing the pointers wouldn't
  // be reliable.
  if (!std::ranges::count(steps, tool.filterName)) use = ignoreDoubleTap({tool.x, tool.y}, use);
  const Object control =
      tool.act ? addButton(file, tool.x, tool.y, bar, use) : picture(file).at(tool.x, tool.y).into(bar);
  if (tool.act == deleteElement) ignoreAccidentalTaps(control);
  if (tool.isVisible) conditionalTools.push_back({control, tool.isVisible});
  if (auto name = toolLabels.find(tool.picture); name != toolLabels.end()) {
    // The label stands towards the middle of the bar: 36 + 35 = 71 for the upper row and 136 - 35
    // = 101 for the lower one.
    const double beside = tool.y == lower ? -35 : 35;
    Object label = text(name->second, {.size = 16, .colour = look::ink, .bold = true});
    label.at(tool.x, tool.y + beside).into(bar);
    // The label is listed as well; otherwise it would stay when its tool is hidden.
    if (tool.isVisible) conditionalTools.push_back({label, tool.isVisible});
  }
  return control.name(tool.name).keepsTyping();
}

Group newToolBar(double x, double width, const std::vector<Tool>& tools) {
  Group bar = newBar();
  picture("creator/asset_shelf.png").at(x, middle).scale(width, 1.2).swallowTouches().into(bar);
  for (auto& tool : tools) add(tool, bar);
  return bar;
}

void addToPage() {
  if (rowElements().empty()) ++creator::helpArr.addNewAsset;
  openAssetShelf();
}

}  // namespace

void buildToolBars() {
  // The old entries belong to the bars of an earlier edit view, and `add` appends to this list.
  conditionalTools.clear();
  const bool hasEffects = workspace->hasEffects;
  pictureBar = newToolBar(542, 0.98, pictureTools());
  for (auto& tool : clipboardTools(840, hasEffects ? upper : middle)) add(tool, pictureBar);
  if (hasEffects)
    add({840, lower, "animate", "animateAssets", openAnimationShelf, "", alsoMissing}, pictureBar);

  textBar = newToolBar(543, 0.995, textTools());
  buildTextBox(textBar);
  // Added outside `textTools` because its object is needed for the tint. Its filter name is empty,
  // so `add` can't return an empty object here.
  colourButton = add({505, middle, "color", "textColor", chooseTextColour, "", alsoMissing}, textBar);
  for (auto& tool : clipboardTools(865, workspace->pinsTexts ? upper : middle)) add(tool, textBar);

  addButtons = group();
  addButtons.into(layers.corners);
  addButton("creator/add_new.png", 115, 50, addButtons, addToPage).name("addAssets");
  addButton("creator/text.png", 115, 122, addButtons, openTextShelf).name("addText");
  showBar(pictureBar, 0ms);
}

// Expects the selection to be final, and can be repeated without harm, since each state is set
// anew from the selected record and `isElementCopied`.
void refreshToolState() {
  if (animationModeOn) return;  // the shelf for effects is shown
  const auto* element = selectedRecord();
  const bool isText = element && element->kind() == Kind::text;
  // The selected text's colour becomes the current one, so the button shows it and the next new
  // text gets it.
  if (isText) currentTextColor = {element->r, element->g, element->b};
  colourButton.tint(currentTextColor);
  showInTextBox(isText ? element : nullptr);
  // Dims the whole bar if nothing is selected. The loop below must come after this, because it
  // makes the paste button and its label opaque again. The text bar needs no dimming: it is shown
  // only for a selected text.
  for (auto& part : pictureBar.children()) part.alpha(element ? 1 : 0.3);
  for (auto& [tool, isVisible] : conditionalTools) {
    tool.visible(isVisible());
    if (isVisible == hasCopy) tool.alpha(1);  // pasting needs no selection
  }
  addButtons.show();
  showBar(isText ? textBar : pictureBar);
  if (element) startHelp("assetProperty");
}

}  // namespace app::editor
