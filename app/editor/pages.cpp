#include "app/editor/pages.h"

#include <algorithm>
#include <numeric>

#include "app/creator/dialogs.h"
#include "app/creator/files.h"
#include "app/creator/helpAnimation.h"
#include "app/creator/voices.h"
#include "app/editor/clipboard.h"
#include "app/toast.h"
#include "app/usage.h"

namespace app::editor {
namespace {

void editFrame(int row, int index) {
  currentRow = row;
  currentFrame = index;
  creator::helpArr.editPageZoom = 1;
  showFrameEditing();
}

// Returns the indices of all pages.
std::vector<int> pageIndices() {
  std::vector<int> indices(arr.size());
  std::iota(indices.begin(), indices.end(), 0);
  return indices;
}

// Puts the pages and their voice recordings in a new order. `order` lists their old indices; `newPage`
// inserts an empty page, and omitted pages are deleted. Returns false, with nothing changed, on failure.
bool applyPageOrder(const std::vector<int>& order) {
  // `moveVoices` also writes an autosave. If the book was changed on another computer meanwhile, this
  // autosave would undo the newer changes.
  if (creator::warnIfOutdated()) return false;
  const auto elements = arr;
  const auto frames = frame;
  arr.clear();
  frame.clear();
  for (int page : order) {
    const bool isNew = page == creator::newPage;
    if (isNew)
      arr.emplace_back(workspace->newPage.size());
    else
      arr.push_back(elements[page]);
    frame.push_back(isNew ? workspace->newPage : frames[page]);
  }
  if (creator::moveVoices(order)) {
    updateCopiedFrame(order);
    return true;
  }
  arr = elements;
  frame = frames;
  toast->show("The pages could not be moved. Please make some room on this device and try again.", 5200ms);
  return false;
}

bool hasElements() {
  auto exists = [](const projectObject& element) { return element.kind() != Kind::none; };
  return !arr.empty() &&
         std::ranges::any_of(arr[currentPage], [&](auto& row) { return std::ranges::any_of(row, exists); });
}

void showPage(int page) {
  currentPage = page;
  if (whichMode == Mode::fullPage) return showPageOverview();
  currentRow = currentFrame = 0;
  showFrameEditing();
}

}  // namespace

void insertPage() {
  const int index = arr.empty() ? 0 : currentPage + 1;
  auto pages = pageIndices();
  pages.insert(pages.begin() + index, creator::newPage);
  if (!applyPageOrder(pages)) return;
  if (deviceName != "Win32") ga.enterScene(analyticsTag + " New Page");
  showPage(index);
}

void deletePage() {
  if (arr.empty()) return;
  if (arr.size() == 1) return toast->show("Can't delete it as this is the only page in your book.", 3000ms);
  auto pages = pageIndices();
  pages.erase(pages.begin() + currentPage);
  if (applyPageOrder(pages)) showPage(std::max(currentPage - 1, 0));
}

void clearPage() {
  if (arr.empty()) return;
  for (auto& row : arr[currentPage]) row.clear();
  showPage(currentPage);
}

void askBefore(const std::string& words, bool losesWork, std::function<void()> act) {
  if (!losesWork) return act();
  static creator::Dialog question;
  question.open();
  question.say(words);
  question.addYesNo(std::move(act));
}

void askToDeletePage(std::function<void()> deleted) {
  const bool losesWork = arr.size() > 1 && (hasElements() || creator::hasVoices(currentPage));
  askBefore("Do you want to delete this page and all that is on it?", losesWork, [=] {
    const auto pages = arr.size();
    deletePage();
    if (deleted && arr.size() < pages) deleted();
  });
}

void askToClearPage(std::function<void()> cleared) {
  askBefore("Do you want to remove all that is on this page?", hasElements(), [=] {
    clearPage();
    cleared();
  });
}

void openFramesOnTap() {
  const auto& rows = frame[currentPage];
  for (int row = 0; row < int(rows.size()); ++row)
    for (int index = 0; index < int(rows[row].size()); ++index) {
      auto* kind = workspace->frameKindOf(rows[row][index]);
      if (!kind) continue;
      auto open = [=] { editFrame(row, index); };
      onDoubleTap(frameArea(*kind).into(layers.page), open);
      const bool isEmpty = std::ranges::none_of(
          arr[currentPage][row], [&](auto& element) { return isInFrame(element, rows[row], index); });
      if (!isEmpty) continue;
      // A plus shows children who can't read yet where to start. One tap on it is enough.
      const Box& box = kind->touchArea;
      picture("creator/empty_frame.png")
          .at((box.left + box.right) / 2, (box.top + box.bottom) / 2)
          .into(layers.page)
          .onRelease(open);
    }
}

}  // namespace app::editor
