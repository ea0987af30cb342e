#include "app/Reader/store_main.h"

#include "app/Reader/parsehandler.h"
#include "app/Reader/search.h"
#include "app/Reader/store_main/page.h"
#include "app/Reader/turning.h"
#include "app/toast.h"
#include "app/usage.h"

namespace app::Reader {
namespace {

std::vector<Object> parts;
Object nextArrow, previousArrow;
Move slide;
Timer rest;  // one gesture turns one page

void HideUnhideNextPrev() {
  nextArrow.visible(offset + DBLimit < MAX_ROW_COUNT);
  previousArrow.visible(offset > 0 || (currentTab != "myBooks" && !serverCurrentDownloadCount.empty()));
}

void reloadGridPage() {
  slide.cancel();
  forgetIconDownloads();
  loadData();
  removeGridViewItems();
  createGridView();
  gridviewGroup.x(0);
  move(gridviewGroup, {.alpha = 1}, 300ms);
  HideUnhideNextPrev();
}

// ---- Turning pages ----

void slideTo(double x, Easing easing) {
  parseHandler->forgetQuery();  // books that come late don't take the child to another page
  slide.cancel();
  rest = after(100ms, [] {});
  slide = move(gridviewGroup, {.x = x, .alpha = 0.5}, 300ms, {.easing = easing, .then = reloadGridPage});
}

bool turnForward() {
  const bool isStillHere = std::exchange(isBackQuery, false);  // the books before have not come yet
  if (!isStillHere && offset + DBLimit >= MAX_ROW_COUNT) return false;
  if (!isStillHere) offset += DBLimit;
  slideTo(-canvasWidth, sineInOut);
  return true;
}

void turnBack() {
  if (offset > 0) {
    offset -= DBLimit;
  } else if (currentTab != "myBooks" && !serverCurrentDownloadCount.empty()) {
    isBackQuery = true;
  } else {
    toast->show("No more books present.", 2000ms);
    return;
  }
  slideTo(canvasWidth, cubicInOut);
}

void turn(Turn way) {
  if (rest.running()) return;
  if (way == Turn::forward && !turnForward())
    toast->show("No more books to display in this category.", 2000ms);
  if (way == Turn::back) turnBack();
}

// ---- Searching and leaving ----

void search() {
  forgetStorePages();
  getMaxRowsCount();
  if (currentTab == "myBooks" && MAX_ROW_COUNT == 0)
    toast->show("No book matching the search criteria.", 3000ms);
  reloadGridPage();
}

void goBack() {
  goTo("Reader.show_scene");
  showAd();
}

// ---- The desktop's keys ----

Timer keysCome;
Listener keys;

void closeTopmost() {
  if (isAppDetailsPageOpen())
    closeAppDetails();
  else if (isSearchPageShown())
    removeSearchPage();
  else
    goBack();
}

bool hear(const Key& key) {
  if (!key.down || !isStorePageOpen || rest.running()) return false;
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

template <class Kind>
Kind part(Kind object) {
  parts.push_back(object);
  return object;
}

void buildStorePage() {
  isStorePageOpen = true;
  part(turningArea(turn));
  part(picture("Reader/assets/store_bg.jpg")).at(centreX, centreY);
  part(picture("assets/back.png")).at(40, 44).onRelease(goBack);
  Object searchButton = part(picture("Reader/assets/search_button.png")).at(984, 44);
  searchButton.visible(typeSelected != "MyCreations" || currentTab == "myBooks");
  searchButton.onRelease([=] {
    move(searchButton, {.rotation = 20}, 100ms, {.easing = thereAndBack});
    showSearchPage(search);
  });
  gridviewGroup = part(group());
  // A tap on an arrow ends at the edge of the page below.
  nextArrow = part(picture("Reader/assets/next.png")).anchor(right).at(canvasWidth, centreY + 50);
  previousArrow = part(picture("Reader/assets/prev.png")).anchor(left).at(0, centreY + 50);

  if (allBooksArr.empty()) currentDownloadPointer = maxServerDownloadCount;
  getMaxRowsCount();
  reloadGridPage();
}

}  // namespace

void clearStorePage() {
  isStorePageOpen = false;
  parseHandler->forgetQuery();  // whoever comes back finds the page that was left
  removeGridViewItems();
  removeAppDetails();
  removeSearchPage();
  rest.cancel();
  for (auto& object : std::exchange(parts, {})) object.remove();
  bookData.clear();
}

void showStorePage() {
  if (!isStorePageOpen) return;
  getMaxRowsCount();
  if (currentTab == "myBooks" && offset > 0 && offset >= MAX_ROW_COUNT) offset -= DBLimit;
  reloadGridPage();
}

namespace store_main {

void load() {
  folderName = bookType = "";
  MAX_ROW_COUNT = 0;
}

void create() {
  if (output != wholeLibrary) return openCourseBook();
  if (deviceName == "Win32") keysCome = after(200ms, [] { keys = onKey(hear); });
  buildStorePage();
}

void exit() {
  keysCome.cancel();
  keys.remove();
  clearStorePage();
  helpPage.remove();
  leaveCourseBook();
}

}  // namespace store_main

}  // namespace app::Reader
