#include "app/editor/pages.h"

#include <numeric>

#include "app/creator/files.h"
#include "app/creator/intermediate.h"
#include "app/editor/clipboard.h"
#include "app/toast.h"
#include "app/usage.h"

namespace app::editor {
namespace {

void openFrame(int row, int number) {
  currentRow = row;
  currentFrame = number;
  creator::helpArr.editPageZoom = 1;
  showFrameEditing();
}

// The numbers of all pages.
std::vector<int> order() {
  std::vector<int> order(arr.size());
  std::iota(order.begin(), order.end(), 0);
  return order;
}

bool voicesFollow(const std::vector<int>& order) {
  if (creator::moveVoices(order)) return true;
  toast->show("The pages could not be moved. Please make some room on this device and try again.", 5200ms);
  return false;
}

void showPage(int page) {
  currentPage = page;
  if (whichMode == Mode::fullPage) return showPageOverview();
  currentRow = currentFrame = 0;
  showFrameEditing();
}

}  // namespace

void insertPage() {
  const int place = arr.empty() ? 0 : currentPage + 1;
  auto pages = order();
  pages.insert(pages.begin() + place, creator::newPage);
  if (!voicesFollow(pages)) return;
  copiedFrameFollows(pages);
  arr.emplace(arr.begin() + place, workspace->newPage.size());
  frame.insert(frame.begin() + place, workspace->newPage);
  creator::keepUnsaved();
  if (deviceName != "Win32") ga.enterScene(analyticsTag + " New Page");
  showPage(place);
}

void deletePage() {
  if (arr.empty()) return;
  if (arr.size() == 1)
    return void(toast->show("Can't delete it as this is the only page in your book.", 3000ms));
  auto pages = order();
  pages.erase(pages.begin() + currentPage);
  if (!voicesFollow(pages)) return;
  copiedFrameFollows(pages);
  arr.erase(arr.begin() + currentPage);
  frame.erase(frame.begin() + currentPage);
  creator::keepUnsaved();
  showPage(std::max(currentPage - 1, 0));
}

void clearPage() {
  if (arr.empty()) return;
  for (auto& row : arr[currentPage]) row.clear();
  showPage(currentPage);
}

void offerDoubleTap() {
  const auto& rows = frame[currentPage];
  for (int row = 0; row < int(rows.size()); ++row)
    for (int number = 0; number < int(rows[row].size()); ++number)
      if (auto* place = workspace->placeOf(rows[row][number]))
        onDoubleTap(frameArea(*place).into(layers.page), [=] { openFrame(row, number); });
}

}  // namespace app::editor
