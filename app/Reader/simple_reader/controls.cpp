// The controls above the page: arrows, home button, page counter, and the drawer with the voice buttons and
// the jump to a page.
#include "app/Reader/iBookEffects.h"
#include "app/Reader/simple_reader/parts.h"
#include "app/look.h"
#include "app/toast.h"

namespace app::Reader::simple_reader {
namespace {

const std::string assets = "Reader/assets/";

Object previousArrow, nextArrow, homeButton, drawerButton;
Group pageCounter;
Text pageNumber;

// The drawer slides down from the top of the screen.
constexpr double hiddenY = -200;
constexpr Ms drawerTime = 500ms;
Group drawer;
Text jumpLabel;
Field jumpField;

bool isDrawerShown() { return targetValues(drawer).y == 0; }

void openDrawer() {
  drawerButton.hide();
  drawer.show().toFront();
  // In a book without narration, the drawer doesn't open: it stays above the screen.
  if (!book.narration) return;
  move(drawer, {.y = 0}, drawerTime);
  // The button is hidden now. Without this pause, a second tap at its place would turn the page, like any tap
  // near the edge of the screen.
  pauseInput(drawerTime);
  auto ordinal = frameOrdinal();
  jumpLabel.text("Page:         / " + std::to_string(ordinal.total));
  jumpField.text(std::to_string(ordinal.number));
}

void jump() {
  auto ordinal = frameOrdinal();
  auto wanted = parseNumber(jumpField.text());
  bool isValid = wanted && *wanted >= 1 && *wanted <= ordinal.total && *wanted == int(*wanted);
  if (isValid) {
    closeDrawer();
    return advanceFrame(int(*wanted));
  }
  jumpField.text(std::to_string(ordinal.number));
  toast->show("Please enter a valid page number", 2000ms);
}

void buildDrawer() {
  drawer = screen.add(group()).y(hiddenY).hide();
  picture(assets + "draw_bg.png").at(centreX, 50).into(drawer);
  drawer.swallowTouches();
  buildOwnVoice(drawer);
  jumpLabel = text("Page:         / ", {.size = 30, .colour = look::ink}).at(630, 48).into(drawer);
  jumpField = field({.width = 50, .height = 40, .size = 20, .bold = true, .keyboard = Keyboard::number});
  jumpField.at(646, 48).into(drawer);
  picture(assets + "ok.png").at(782, 48).into(drawer).onRelease(jump);
  picture(assets + "close_button.png").name("drawCloseBtn").at(984, 48).into(drawer).onRelease([] {
    hideRecordingHelp();
    closeDrawer();
  });
}

}  // namespace

void buildHomeButton() {
  homeButton = screen.add(picture(assets + "home.png")).at(canvasWidth - 40, 40);
  ignoreAccidentalTaps(homeButton).onRelease(goHome);
}

void buildControls() {
  iBookEffects::onGameStarted = refreshControls;
  // The arrows are at the edges of the screen, where a tap turns the page. During a game, they are in front
  // of it, so the child can still turn the page.
  previousArrow =
      screen.add(picture(assets + "prev.png")).name("prev").anchor(left).at(0, centreY - 225).alpha(0.9);
  nextArrow = screen.add(picture(assets + "next.png"))
                  .name("next")
                  .anchor(right)
                  .at(canvasWidth, centreY - 225)
                  .alpha(0.9);
  for (auto& arrow : {previousArrow, nextArrow}) enablePageTurning(arrow);
  buildHomeButton();
  buildDrawer();
  drawerButton = screen.add(picture(assets + "draw_button.png")).name("drawBtn").at(40, 40).hide();
  drawerButton.onRelease(openDrawer);
  pageCounter = screen.add(group()).at(centreX + 400, 25);
  // The dark background keeps the number readable in games with light colours.
  roundedRectangle(84, 30, 15).fill(black).alpha(0.45).into(pageCounter);
  pageNumber = text("", {.size = 20}).name("pageNum").into(pageCounter);
  pageCounter.onRelease([] {
    if (frameOrdinal().number != 0) openDrawer();
  });
  showOrdinal();
}

void refreshControls() {
  if (!previousArrow.exists()) return;
  pageCounter.visible(book.isFrameOpen);
  const int last = book.lastPage();
  if (!book.isFrameOpen) {
    nextArrow.visible(book.page < last);
    previousArrow.visible(book.page > 0 || last < 2);
    drawer.y(hiddenY).hide();
    drawerButton.hide();
  } else {
    nextArrow.visible(book.page < last || book.frame < book.frameCount(last));
    previousArrow.show();
  }
  // In a game without narration, the voice buttons would only cover a part of it.
  const bool isSilentGame = isGameOpen() && !isNarrated(book.frame);
  showVoiceButtons(book.isFrameOpen && isRecordingMode && !isSilentGame);

  if (book.kind.isAutoPlay && book.page > 0) {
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

void showDrawerButton() {
  if (book.isFrameOpen && !book.kind.isAutoPlay && deviceName != "Amazon" && !isOffline && !isDrawerShown())
    drawerButton.show();
}

void closeDrawer() {
  if (!isDrawerShown()) return;
  endTyping();
  move(drawer, {.y = hiddenY}, drawerTime, {.then = showDrawerButton});
}

}  // namespace app::Reader::simple_reader
