#include "app/Reader/store_main.h"

#include "app/Reader/parsehandler.h"
#include "app/Reader/recommendation.h"
#include "app/Reader/search.h"
#include "app/Reader/store_main/parts.h"
#include "app/controls/paging.h"
#include "app/run.h"
#include "app/toast.h"

namespace app::Reader {
namespace {

Run screen;
Pager pager;

bool hasPage(int by) {
  if (by > 0) return offset + DBLimit < MAX_ROW_COUNT;
  return offset > 0 || (currentTab != "myBooks" && !serverCurrentDownloadCount.empty());
}

void drawPage(const Group& page, int, bool) {
  cancelIconDownloads();
  loadData();
  removeGridViewItems();
  gridviewGroup = page;
  createGridView();
}

// ---- Turning pages ----

void slide(int by) {
  parseHandler->ignorePendingReply();  // a late reply must not change the page
  pager.slide(by);
}

bool turnForward() {
  // If the child has turned back, but the store hasn't sent the previous books yet, `offset` still belongs to
  // the page that was shown before. Turning forward returns to that page, so `offset` doesn't change.
  const bool isBatchPending = std::exchange(isBackQuery, false);
  if (!isBatchPending && !hasPage(1)) return false;
  if (!isBatchPending) offset += DBLimit;
  slide(1);
  return true;
}

void turnBack() {
  if (!hasPage(-1)) return toast->show("No more books present.", 2000ms);
  if (offset > 0)
    offset -= DBLimit;
  else
    isBackQuery = true;
  slide(-1);
}

void turn(int by) {
  if (pager.busy()) return;
  if (by > 0 && !turnForward()) toast->show("No more books to display in this category.", 2000ms);
  if (by < 0) turnBack();
}

// ---- Searching and leaving ----

void search() {
  discardStorePages();
  getMaxRowsCount();
  if (currentTab == "myBooks" && MAX_ROW_COUNT == 0)
    toast->show("No book matching the search criteria.", 3000ms);
  pager.refresh();
}

void goBack() {
  goTo("Reader.show_scene");
  showAd();
}

// ---- The desktop's keys ----

void closeTopmost() {
  if (isAppDetailsPageOpen())
    closeAppDetails();
  else if (isSearchPageShown())
    removeSearchPage();
  else
    goBack();
}

bool handleKey(const Key& key) {
  if (!key.down || !isStorePageOpen || pager.busy()) return false;
  if (key.name == "left")
    turnBack();
  else if (key.name == "right")
    turnForward();
  else if (key.name == "enter" && isAppDetailsPageOpen())
    openShownBook();
  else if (key.name == "enter" && isSearchPageShown())
    runSearch();
  else if (key.name == "escape" || key.name == "home")
    closeTopmost();
  else
    return false;
  return true;
}

// ---- The page ----

void buildStorePage() {
  isStorePageOpen = true;
  screen.add(pageTurnArea(turn));
  screen.add(picture("Reader/assets/store_bg.jpg")).at(centreX, centreY);
  ignoreAccidentalTapsAtFirst(screen.add(picture("assets/back.png")).at(40, 44).onRelease(goBack));
  Object searchButton = screen.add(picture("Reader/assets/search_button.png")).at(984, 44);
  searchButton.visible(typeSelected != "MyCreations" || currentTab == "myBooks");
  searchButton.onRelease([=] {
    move(searchButton, {.rotation = 20}, 100ms, {.easing = thereAndBack});
    showSearchPage(search);
  });
  if (allBooksArr.empty()) currentDownloadPointer = maxServerDownloadCount;
  getMaxRowsCount();
  // Taps on the arrows are handled by the `pageTurnArea` below them.
  screen.add(
      pager.open({.look = &shelves, .size = DBLimit, .offset = &offset, .has = hasPage, .draw = drawPage}));
}

}  // namespace

void clearStorePage() {
  isStorePageOpen = false;
  // If the child is opening a book, the same page of the store is shown again afterwards. A late reply would
  // replace the books on it.
  parseHandler->ignorePendingReply();
  removeGridViewItems();
  removeAppDetails();
  removeSearchPage();
  pager.remove();
  screen.end();
  bookData.clear();
}

void showStorePage() {
  if (!isStorePageOpen) return;
  getMaxRowsCount();
  if (currentTab == "myBooks" && offset > 0 && offset >= MAX_ROW_COUNT) offset -= DBLimit;
  pager.refresh();
}

namespace store_main {

void load() {
  showNewBooks = showStorePage;
  folderName = bookType = "";
  MAX_ROW_COUNT = 0;
}

void create() {
  if (course::output != wholeLibrary) return openCourseBook();
  screen.begin();
  screen.listenToKeys(handleKey);
  buildStorePage();
}

void exit() {
  clearStorePage();
  helpPage.remove();
  leaveCourseBook();
}

}  // namespace store_main

}  // namespace app::Reader
