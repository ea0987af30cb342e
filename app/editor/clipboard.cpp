#include "app/editor/clipboard.h"

#include <algorithm>

#include "app/editor/tools.h"
#include "app/toast.h"

namespace app::editor {
namespace {

projectObject elementClipboard;

std::map<const Workspace*, FramePosition> frameClipboard;

std::string frameName() { return workspace->frameName; }

// Returns whether the open project has a frame at this position. Since the frame was copied, the child may
// have deleted its page, changed the page's layout, or opened another project.
bool exists(const FramePosition& at) {
  return at.page < int(frame.size()) && at.row < int(frame[at.page].size()) &&
         at.frame < int(frame[at.page][at.row].size());
}
const projectFrame& frameAt(const FramePosition& at) { return frame[at.page][at.row][at.frame]; }

void showMessage(const std::string& message) { toast->show(message, 3600ms); }

}  // namespace

std::string lowercaseFrameName() {
  return char(std::tolower(workspace->frameName[0])) + frameName().substr(1);
}

// ---- One element ----

bool copyElement() {
  const auto* element = selectedRecord();
  if (!element) return false;
  if (selectedView()->isPlaceholder) {
    tellMissing(*element, "Assets pack");
    return false;
  }
  if (element->effect && workspace->hasEffects)
    toast->show("Kindly note: Only the image can be copy-pasted and not its animation.", 3000ms);
  elementClipboard = *element;
  elementClipboard.effect = {};
  elementClipboard.isLocked = false;
  elementClipboard.alpha = 1;
  isElementCopied = true;
  refreshToolState();
  return true;
}

void pasteElement() {
  if (!isElementCopied) return;
  projectObject element = elementClipboard;
  if (element.kind() == Kind::character && characterInFrame(element.assetsPath))
    return toast->show("You cannot paste this character because in a " + lowercaseFrameName() +
                           ", you can include a particular asset from the animation folder only once.",
                       4000ms);
  if (element.isText) {
    element.r = currentTextColor.r;
    element.g = currentTextColor.g;
    element.b = currentTextColor.b;
  }
  isElementCopied = false;
  const ElementSource source = element.isText                      ? ElementSource::pastedText
                               : element.kind() == Kind::character ? ElementSource::character
                                                                   : ElementSource::pastedPicture;
  popIn(addElement(element, source), [] { select(lastFrameElement()); });
  refreshToolState();
}

bool characterInFrame(const std::string& assetsPath) {
  return std::ranges::any_of(rowElements(), [&](auto& element) {
    return element.kind() == Kind::character && element.assetsPath == assetsPath && isInOpenFrame(element);
  });
}

// ---- A whole frame ----

bool isFrameCopied() { return frameClipboard.contains(workspace); }

void copyFrame() {
  if (std::ranges::none_of(rowElements(), isInOpenFrame))
    return showMessage("Source " + lowercaseFrameName() + " is empty. Hence you cannot copy " +
                       lowercaseFrameName() + ".");
  frameClipboard[workspace] = {currentPage, currentRow, currentFrame};
  showMessage(frameName() + " Copy Successful.");
}

void pasteFrame() {
  const auto copied = frameClipboard.find(workspace);
  const bool isAvailable = copied != frameClipboard.end() && exists(copied->second);
  const projectFrame to = openFrame();
  if (!isAvailable || frameAt(copied->second).frameWidth != to.frameWidth) {
    if (!isAvailable) frameClipboard.erase(workspace);
    return showMessage("Destination " + lowercaseFrameName() + " is not same as the source " +
                       lowercaseFrameName() + ", hence cannot paste.");
  }
  if (std::ranges::any_of(rowElements(), isInOpenFrame))
    return showMessage("Destination " + lowercaseFrameName() + " is not empty. Hence you cannot paste.");

  const auto [page, row, index] = copied->second;
  const projectFrame from = frameAt(copied->second);
  // The edit view shows one row at a time. It draws the lower row of a comic's page 5 units higher on the
  // screen than the upper row.
  const double across = to.frameX - from.frameX, down = to.frameY == from.frameY  ? 0
                                                        : to.frameY > from.frameY ? -5
                                                                                  : 5;
  // Goes through a copy of the row: the loop adds elements to the open row, which may be the same row.
  for (projectObject element : std::vector(arr[page][row])) {
    if (!isInFrame(element, frame[page][row], index)) continue;
    if (element.kind() == Kind::character && !workspace->hasCharacters) continue;
    auto& effect = element.effect;
    if (!effect || element.isText || !workspace->hasEffects) effect = {};
    for (double* x : {&element.x, &effect.startX, &effect.endX}) *x += across;
    for (double* y : {&element.y, &effect.startY, &effect.endY}) *y += down;
    assignToOpenFrame(element);
    rowElements().push_back(element);
  }
  frameClipboard.erase(workspace);
  showCurrentFrameElements();
  showMessage(frameName() + " Paste Successful.");
}

void updateCopiedFrame(const std::vector<int>& order) {
  const auto copied = frameClipboard.find(workspace);
  if (workspace->keepsCopiedFrame || copied == frameClipboard.end()) return;
  const auto page = std::ranges::find(order, copied->second.page);
  if (page == order.end())
    frameClipboard.erase(copied);
  else
    copied->second.page = int(page - order.begin());
}

void resetClipboards() {
  isElementCopied = false;
  currentTextColor = black;
  if (!workspace->keepsCopiedFrame) frameClipboard.erase(workspace);
}

}  // namespace app::editor
