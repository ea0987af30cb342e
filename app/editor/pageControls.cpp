// The controls of the overview: the page strip, the page options, and the layouts of a comic.
#include "app/creator/helpAnimation.h"
#include "app/editor/borders.h"
#include "app/editor/controls.h"
#include "app/editor/help.h"
#include "app/editor/leaving.h"
#include "app/editor/navigation.h"
#include "app/editor/pages.h"
#include "app/look.h"

namespace app::editor {
namespace {

constexpr double pageWidth = 120;  // in the strip
constexpr int pagesInView = 5;

Object nextButton, previousButton;
Group pageStrip, pageOptions, layoutChooser;
Scroll strip;
struct Label {
  Object background;
  Text name;
};
std::vector<Label> labels;

void fillStrip() {
  strip.remove();
  labels.clear();
  strip = scrollView({.width = 600, .height = 70, .scrolls = Scrolls::across, .room = 20});
  strip.anchor(topLeft).at(210, 5).into(pageStrip);
  for (int page = 0; page < int(arr.size()); ++page) {
    const double x = 60 + pageWidth * page;
    Object item = picture("creator/page2.png").at(x, 30).into(strip.content());
    labels.push_back({item, text("Page " + std::to_string(page + 1), {.size = 20})});
    labels.back().name.at(x, 30).into(strip.content());
    strip.onRelease(item, [page] {
      if (page == currentPage) return;
      currentPage = page;
      showPageOverview();
    });
  }
}

void bringIntoView() {
  const int beyond = currentPage + 1 - pagesInView;
  if (beyond > 0)
    strip.scrollTo(pageWidth * beyond, 0, 500ms);
  else if (strip.across() > 10)
    strip.scrollTo(0, 0, 500ms);
}

void buildStrip() {
  // The labels of an earlier overview are no longer on the screen. `refreshPageControls` adds new ones.
  labels.clear();
  pageStrip = newBar();
  picture("creator/asset_shelf2.png").at(507, 38).scale(0.8, 0.48).swallowTouches().into(pageStrip);
}

void buildPageOptions() {
  pageOptions = newBar();
  picture("creator/asset_shelf2.png").at(507, 38).scale(0.8, 0.48).swallowTouches().into(pageOptions);
  text("Page Options (Properties)", {.size = 18, .colour = look::ink}).at(centreX, 15).into(pageOptions);
  double x = isBookFrameEnable ? 250 : 330;
  auto add = [&](const std::string& file, const char* name, std::function<void()> act) {
    const Object button = addButton("creator/" + file + ".png", x, 57, pageOptions, std::move(act));
    x += button.width() / 2 + 6;
    Text word = text(name, {.size = 18, .colour = look::ink, .bold = true});
    word.anchor(left).at(x, 57).into(pageOptions);
    x += word.width() + 50;
    return button;
  };
  add("insert_button", "New page", [] {
    const auto pages = arr.size();
    insertPage();
    if (arr.size() == pages) return;
    if (workspace->isComic()) return showBar(layoutChooser);
    if (isBookFrameEnable)
      showBorderShelf();
    else
      showPageStrip();
  });
  add("clear_button", "Empty", [] { askToClearPage(showPageStrip); });
  ignoreAccidentalTaps(add("delete_button", "Delete", [] { askToDeletePage(showPageStrip); }));
  if (isBookFrameEnable) add("frame_property", "Frame", showBorderOptions);
  addButton("creator/close.png", 896, 26, pageOptions, showPageStrip).scale(0.7);
}

void chooseLayout(int number) {
  creator::helpArr.selectPanelType = 1;
  frame[currentPage] = comicPageLayout[number];
  showPageOverview();
}

void buildLayoutChooser() {
  layoutChooser = newBar();
  picture("creator/asset_shelf.png").at(centreX, 74).scale(0.85, 0.95).swallowTouches().into(layoutChooser);
  for (int number = 0; number < int(comicPageLayout.size()); ++number)
    addButton("creator/templates/icon" + std::to_string(number + 1) + ".png", 287 + 150 * number, 74,
              layoutChooser, [=] { chooseLayout(number); });
  addButton("creator/close.png", 838, 24, layoutChooser, [] {
    creator::isItANewProject = false;
    showPageStrip();
    if (!arr.empty()) startHelp("doubleTap");
  });
}

}  // namespace

void buildPageControls() {
  buildBookControls();
  previousButton = addButton("creator/prev.png", 42, 130, layers.controls, [] {
    if (allowPageTurn()) turnPage(-1);
  });
  nextButton = addButton("creator/next.png", 982, 130, layers.controls, [] {
    if (allowPageTurn()) turnPage(1);
  });
  if (isSubmit == "true" && (!workspace->isComic() || isToolEnabled("PageOption")))
    addButton("creator/page_options.png", 982, 42, layers.controls, [] { showBar(pageOptions); });
  buildStrip();
  buildPageOptions();
  if (workspace->isComic()) buildLayoutChooser();
  buildBorderTools();
  refreshPageControls();
  if (arr.empty()) return;
  if (!creator::isItANewProject) return showPageStrip();
  showBar(layoutChooser);
  startHelp("panelType");
}

void refreshPageControls() {
  previousButton.visible(currentPage > 0);
  nextButton.visible(currentPage + 1 < int(arr.size()));
  if (labels.size() != arr.size()) {
    fillStrip();
    bringIntoView();
  }
  for (int page = 0; page < int(labels.size()); ++page) {
    const bool isOpen = page == currentPage;
    labels[page].background.picture(isOpen ? "creator/page2_open.png" : "creator/page2.png");
    labels[page].name.colour(isOpen ? look::ink : white);
  }
  refreshBorderOptions();
}

void turnPage(int by) {
  const int page = currentPage + by;
  if (page < 0 || page >= int(arr.size())) return;
  currentPage = page;
  showPageOverview();
  bringIntoView();
}

void showPageStrip() { showBar(pageStrip); }

}  // namespace app::editor
