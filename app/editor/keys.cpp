#include "app/editor/keys.h"

#include "app/creator/questions.h"
#include "app/editor/clipboard.h"
#include "app/editor/controls.h"
#include "app/editor/effects.h"
#include "app/editor/elementTools.h"
#include "app/editor/leaving.h"
#include "app/editor/pages.h"
#include "app/editor/textBox.h"
#include "app/editor/walk.h"
#include "app/toast.h"

namespace app::editor {
namespace {

Timer starting;
Listener keys;

// False: there is nothing to act on, or it is pinned, and the child knows.
bool mayChange(const std::string& what) {
  auto* element = selectedRecord();
  if (!element)
    toast->show("Please select the object which you want to " + what + ".", 3000ms);
  else if (element->isLocked)
    toast->show("The selected item is currently pinned. Please unpin it to execute this operation.", 2000ms);
  return element && !element->isLocked;
}

void copy() {
  if (selectedRecord() && (isElementCopied || !isOffered("Copy")))
    return toast->show("Copy operation not available in this exercise.", 3000ms);
  if (!mayChange("copy") || !copyElement()) return;
  endTyping();  // else the text box would paste words
  toast->show("Copy Successful. Ready to paste.", 3000ms);
}

void paste() {
  if (isElementCopied && isOffered("Copy"))
    pasteElement();
  else
    toast->show("Nothing to paste. First copy the object.", 3000ms);
}

// A field had no use for the key, but the child is writing: it meant a letter, not a page or an element.
bool isForWriting(const std::string& key) {
  const bool isWay = key == "left" || key == "right" || key == "home", deletes = key == "deleteForward";
  if (isTypingTime()) return isWay || deletes;
  return textBox.focused() && (isWay || (deletes && hasWritten));
}

void turn(int by) {
  if (whichMode == Mode::fullPage) return turnPage(by);
  if (!layers.corners.visible()) return;  // a shelf is open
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
  if (workspace->startsEditing && !isEditing) return;  // the overview without a page

  if (isForWriting(key.name)) return;
  if (key.name == "right") turn(1);
  if (key.name == "left") turn(-1);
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
      if (key.down && !isControl && !creator::isKeyBoardBlocked && mayTurn()) pressed(key);
      return false;
    });
  });
}

void stopKeys() {
  starting.cancel();
  keys.remove();
}

}  // namespace app::editor
