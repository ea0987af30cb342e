#include "app/editor/frameOptions.h"

#include <algorithm>

#include "app/editor/borders.h"
#include "app/editor/clipboard.h"
#include "app/editor/help.h"
#include "app/editor/pages.h"
#include "app/editor/tools.h"
#include "app/look.h"

namespace app::editor {
namespace {

Group frameOptionsBar;
Object copyButton, pasteButton;  // in the same place, only one is visible
Text copyPasteLabel;             // their label

void showFrameCopyOrPaste() {
  copyButton.visible(!isFrameCopied());
  pasteButton.visible(isFrameCopied());
  copyPasteLabel.text(isFrameCopied() ? "Paste" : "Copy");
}

void clearFrame() {
  for (int slot = 0; slot < int(rowElements().size()); ++slot)
    if (isInOpenFrame(rowElements()[slot])) removeElement(slot);
  select(noElement);
}

void askToClearFrame() {
  const bool losesWork = std::ranges::any_of(
      rowElements(), [](auto& element) { return element.kind() != Kind::none && isInOpenFrame(element); });
  askBefore("Do you want to remove all that is on this " + lowercaseFrameName() + "?", losesWork, clearFrame);
}

void openOptions() {
  select(noElement);
  endTyping();
  showFrameCopyOrPaste();
  addButtons.hide();  // `refreshToolState` shows them again
  stopHelp();         // the help may point to the hidden buttons
  showBar(frameOptionsBar);
}

}  // namespace

void buildFrameOptions() {
  frameOptionsBar = newBar();
  picture("creator/asset_shelf.png").at(centreX, 74).scale(0.85, 0.95).swallowTouches().into(frameOptionsBar);
  text(workspace->frameName + " Options (Properties)"s, {.size = 25, .colour = look::ink})
      .at(512, 30)
      .into(frameOptionsBar);
  Group tools = group();
  tools.into(frameOptionsBar);
  double x = 0;
  constexpr double y = 84;
  auto add = [&](const std::string& file, std::function<void()> act) {
    return addButton("creator/" + file + ".png", x, y, tools, std::move(act));
  };
  auto addLabel = [&](const char* word) {
    Text label = text(word, {.size = 15, .colour = look::ink, .bold = true});
    label.at(x, y + 39).into(tools);
    return label;
  };
  copyButton = add("copy_button", ignoreDoubleTap({x, y}, [] {
                     copyFrame();
                     showFrameCopyOrPaste();
                   }));
  pasteButton = add("paste_button", ignoreDoubleTap({x, y}, [] {
                      pasteFrame();
                      showFrameCopyOrPaste();
                    }));
  copyPasteLabel = addLabel("Copy");
  x += 80;
  add("clear_button", askToClearFrame);
  addLabel("Empty");
  if (workspace->startsEditing) {
    // The next two buttons show another page. They act on release, so that the other page doesn't get the
    // rest of the touch.
    x += 90;
    add("insert_button", {}).onRelease(insertPage);
    addLabel("New page");
    x += 90;
    ignoreAccidentalTaps(add("delete_button", {})).onRelease([] { askToDeletePage(); });
    addLabel("Delete");
    if (isBookFrameEnable) {
      x += 80;
      add("frame_property", showBorderOptions);
      addLabel("Frame");
    }
  }
  tools.x(centreX - x / 2);
  addButton("creator/close.png", 828, 32, frameOptionsBar, [] { select(lastFrameElement()); }).scale(0.7);
  addButton(workspace->optionsButton, 982, 42, layers.corners, openOptions)
      .visible(!workspace->filtersOptions || isToolEnabled("PageOption"));
}

}  // namespace app::editor
