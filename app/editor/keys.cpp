#include "app/editor/keys.h"

#include "app/creator/dialogs.h"
#include "app/editor/clipboard.h"
#include "app/editor/controls.h"
#include "app/editor/effects.h"
#include "app/editor/elementTools.h"
#include "app/editor/leaving.h"
#include "app/editor/navigation.h"
#include "app/editor/pages.h"
#include "app/editor/textBox.h"
#include "app/toast.h"

namespace app::editor {
namespace {

Timer starting;
Listener keys;

// Returns whether an element is selected and not pinned. Otherwise tells the child what to do first.
bool mayChange(const std::string& what) {
  auto* element = selectedRecord();
  if (!element)
    toast->show("Please select the object which you want to " + what + ".", 3000ms);
  else if (element->isLocked)
    toast->show("The selected item is currently pinned. Please unpin it to execute this operation.", 2000ms);
  return element && !element->isLocked;
}

void copy() {
  if (selectedRecord() && (isElementCopied || !isToolEnabled("Copy")))
    return toast->show("Copy operation not available in this exercise.", 3000ms);
  if (!mayChange("copy") || !copyElement()) return;
  endTyping();  // otherwise the text box would receive the paste
  toast->show("Copy Successful. Ready to paste.", 3000ms);
}

void paste() {
  if (isElementCopied && isToolEnabled("Copy"))
    pasteElement();
  else
    toast->show("Nothing to paste. First copy the object.", 3000ms);
}

// Returns whether the child is typing and meant the key for the text. Then the key must not turn the page or
// delete the element, even if the text field has ignored it.
bool isForWriting(const std::string& key) {
  const bool isNavigation = key == "left" || key == "right" || key == "home",
             deletes = key == "deleteForward";
  if (isTypingEffectTime()) return isNavigation || deletes;
  return textBox.focused() && (isNavigation || (deletes && hasWritten));
}

void turnPageOrFrame(int by) {
  if (whichMode == Mode::fullPage) return turnPage(by);
  if (!layers.corners.visible()) return;  // a shelf with pictures, texts or effects is open
  if (by > 0)
    nextFrame();
  else
    previousFrame();
}

void pressed(const Key& key) {
  const bool isEditing = whichMode == Mode::onePanel;
  if (key.control && key.name == "s") {
    if (isEditing && !workspace->startsEditing)
      toast->show("You need to zoom-out for saving this project.", 3000ms);
    else
      save();
  }
  // In a workspace with `startsEditing`, only a book without pages opens in the overview. Then no key except
  // Ctrl+S works.
  if (workspace->startsEditing && !isEditing) return;

  if (isForWriting(key.name)) return;
  if (key.name == "right") turnPageOrFrame(1);
  if (key.name == "left") turnPageOrFrame(-1);
  if (key.name == "home" || key.name == "escape") {
    if (isEditing && !workspace->startsEditing)
      zoomOut();
    else
      goHome();
  }
  if (!isEditing) return;
  if (key.control && key.name == "c") copy();
  if (key.control && key.name == "v") paste();
  if (key.name == "deleteForward" && mayChange("delete")) deleteElement();
}

}  // namespace

void listenToKeys() {
  starting = after(200ms, [] {
    keys = onKey([](const Key& key) {
      const bool isControl = key.name == "control";
      if (key.down && !isControl && !creator::isKeyBoardBlocked && allowPageTurn()) pressed(key);
      return false;
    });
  });
}

void stopKeys() {
  starting.cancel();
  keys.remove();
}

}  // namespace app::editor
