// What stands above the page: arrows, the home button, the page counter, and the drawer with the jump to a
// page.
#include "app/Reader/iBookEffects.h"
#include "app/Reader/simple_reader/parts.h"
#include "app/look.h"
#include "app/toast.h"

namespace app::Reader::simple_reader {
namespace {

const std::string here = "Reader/assets/";

Object previousArrow, nextArrow, homeButton, drawerButton;
Group pageCounter;
Text pageNumber;

// The drawer comes down over the top of the screen.
constexpr double hidden = -200;
constexpr Ms drawerTime = 500ms;
Group drawer;
Text jumpLabel;
Field jumpField;

bool isDrawerShown() { return heading(drawer).y == 0; }

void openDrawer() {
  drawerButton.hide();
  drawer.show().toFront();
  if (!book.narration) return;  // it stays above the screen
  move(drawer, {.y = 0}, drawerTime);
  takeInput(false, drawerTime);  // until then the button's second tap would meet the edge of the page
  auto ordinal = frameOrdinal();
  jumpLabel.text("Page:         / " + std::to_string(ordinal.total));
  jumpField.text(std::to_string(ordinal.number));
}

void jump() {
  auto ordinal = frameOrdinal();
  auto wanted = textNumber(jumpField.text());
  bool isThere = wanted && *wanted >= 1 && *wanted <= ordinal.total && *wanted == int(*wanted);
  if (isThere) {
    closeDrawer();
    return advanceFrame(int(*wanted));
  }
  jumpField.text(std::to_string(ordinal.number));
  toast->show("Please enter a valid page number", 2000ms);
}

void buildDrawer() {
  drawer = screen.add(group()).y(hidden).hide();
  picture(here + "draw_bg.png").at(centreX, 50).into(drawer);
  drawer.swallowTouches();
  buildOwnVoice(drawer);
  jumpLabel = text("Page:         / ", {.size = 30, .colour = look::ink}).at(630, 48).into(drawer);
  jumpField = field({.width = 50, .height = 40, .size = 20, .bold = true, .keyboard = Keyboard::number});
  jumpField.at(646, 48).into(drawer);
  picture(here + "ok.png").at(782, 48).into(drawer).onRelease(jump);
  picture(here + "close_button.png").name("drawCloseBtn").at(984, 48).into(drawer).onRelease([] {
    hideRecordingHelp();
    closeDrawer();
  });
}

}  // namespace

void buildHomeButton() {
  homeButton = screen.add(picture(here + "home.png")).at(canvasWidth - 40, 40);
  mustBeMeant(homeButton).onRelease(goHome);
}

void buildControls() {
  iBookEffects::gameHasBegun = [] { refreshControls(true); };
  // A tap on an arrow is one at the edge of the page, also where a game lies in between.
  previousArrow =
      screen.add(picture(here + "prev.png")).name("prev").anchor(left).at(0, centreY - 225).alpha(0.9);
  nextArrow = screen.add(picture(here + "next.png"))
                  .name("next")
                  .anchor(right)
                  .at(canvasWidth, centreY - 225)
                  .alpha(0.9);
  for (auto& arrow : {previousArrow, nextArrow}) turnsPages(arrow);
  buildHomeButton();
  buildDrawer();
  drawerButton = screen.add(picture(here + "draw_button.png")).name("drawBtn").at(40, 40).hide();
  drawerButton.onRelease(openDrawer);
  pageCounter = screen.add(group()).at(centreX + 400, 25);
  roundedRectangle(84, 30, 15).fill(black).alpha(0.45).into(pageCounter);  // some games have a light ground
  pageNumber = text("", {.size = 20}).name("pageNum").into(pageCounter);
  pageCounter.onRelease([] {
    if (frameOrdinal().number != 0) openDrawer();
  });
  showOrdinal();
}

void refreshControls(bool keepCurtains) {
  if (!previousArrow.exists()) return;
  if (!keepCurtains) raiseCurtains();

  pageCounter.visible(book.isFrameOpen);
  const int last = book.lastPage();
  if (!book.isFrameOpen) {
    nextArrow.visible(book.page < last);
    previousArrow.visible(book.page > 0 || last < 2);
    drawer.y(hidden).hide();
    drawerButton.hide();
  } else {
    nextArrow.visible(book.page < last || book.frame < book.frameCount(last));
    previousArrow.show();
  }
  // They would cover a part of a game, where nobody reads.
  const bool isOnlyPlayed = isGameOpen() && !isNarrated(book.frame);
  showVoiceButtons(book.isFrameOpen && isRecordingMode && !isOnlyPlayed);

  if (book.kind.turnsItself && book.page > 0) {
    previousArrow.hide();
    nextArrow.hide();
  }
  raiseControls();
}

void raiseControls() {
  for (Object control :
       {previousArrow, nextArrow, homeButton, drawerButton, Object(pageCounter), Object(drawer)})
    control.toFront();
}
void showOrdinal() { pageNumber.text("Page:" + std::to_string(frameOrdinal().number)); }

void offerDrawer() {
  if (book.isFrameOpen && !book.kind.turnsItself && deviceName != "Amazon" && !isOffline && !isDrawerShown())
    drawerButton.show();
}

void closeDrawer() {
  if (!isDrawerShown()) return;
  endTyping();
  move(drawer, {.y = hidden}, drawerTime, {.then = offerDrawer});
}

}  // namespace app::Reader::simple_reader
