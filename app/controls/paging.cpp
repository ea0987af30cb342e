#include "app/controls/paging.h"

namespace app {

Group Pager::open(Paging paging) {
  remove();
  paging_ = std::move(paging);
  all_ = group();
  strip_ = group().into(all_);
  auto arrow = [this](const char* file, Anchor side, double x, int by) {
    const auto& look = *paging_.look;
    Object button = picture(look.arrows + std::string(file)).anchor(side).at(x, look.arrowY);
    if (look.turnsByArrows) button.onRelease([this, by] { turn(by); });
    return button.scale(look.arrowScale).into(all_).hide();
  };
  next_ = arrow("next.png", right, canvasWidth, 1);
  previous_ = arrow("prev.png", left, 0, -1);
  refresh();
  return all_;
}

void Pager::remove() {
  slide_.cancel();
  cooldown_.cancel();
  pages_.clear();
  all_.remove();
}

void Pager::refresh() {
  if (!isOpen()) return;
  cooldown_.cancel();
  for (auto& [first, page] : std::exchange(pages_, {})) page.remove();
  arrangePages();
}

bool Pager::turn(int by) {
  if (by == 0 || busy() || !has(by)) return false;
  *paging_.offset += by * paging_.size;
  slide(by);
  return true;
}

void Pager::slide(int by) {
  const auto& look = *paging_.look;
  slide_.cancel();
  cooldown_ = after(look.cooldown, [] {});
  slide_ = move(strip_, {.x = -by * canvasWidth, .alpha = look.fade}, look.slide,
                {.easing = by > 0 ? look.forward : look.back, .then = [this] { arrangePages(); }});
  showArrows();
}

std::string Pager::label() const {
  auto pages = [this](int tiles) { return formatNumber((tiles + paging_.size - 1) / paging_.size); };
  return "Page : " + pages(first() + 1) + "/" + pages(paging_.count());
}

bool Pager::has(int by) const {
  if (paging_.has) return paging_.has(by);
  const int target = first() + by * paging_.size;
  return paging_.size > 0 && target >= 0 && target < paging_.count();
}

// Puts the current page in the centre. If `hasNeighbours` is set, puts the previous and the next page beside
// it. Removes all other pages.
void Pager::arrangePages() {
  slide_.cancel();
  if (paging_.count && first() >= paging_.count()) *paging_.offset = paging_.base;
  std::erase_if(pages_, [this](auto& entry) {
    auto& [at, page] = entry;
    const bool stays = paging_.look->hasNeighbours && std::abs(at - first()) <= paging_.size;
    if (!stays) page.remove();
    return !stays;
  });
  strip_.x(0);
  buildPage(0);
  if (paging_.look->hasNeighbours)
    for (int by : {-1, 1})
      if (has(by)) buildPage(by);
  move(strip_, {.alpha = 1}, 300ms);
  showArrows();
}

void Pager::buildPage(int by) {
  const int at = first() + by * paging_.size;
  Group page = pages_[at];
  if (!page.exists()) {
    page = pages_[at] = group().into(strip_);
    paging_.draw(page, at, by != 0);
  }
  page.x(by * canvasWidth);
}

void Pager::showArrows() {
  next_.visible(has(1));
  previous_.visible(has(-1));
  if (paging_.turned) paging_.turned();
}

Object pageTurnArea(std::function<void(int by)> turn) {
  auto directionOf = [](const Touch& touch) {
    constexpr double swipe = 50, edge = 100;
    const double distance = touch.x - touch.xStart;
    if (touch.phase != Phase::ended || !touch.isCaptured()) return 0;
    if (std::abs(distance) > swipe) return distance < 0 ? 1 : -1;
    if (touch.x > canvasWidth - edge) return 1;
    return touch.x < edge ? -1 : 0;
  };
  return rectangle(canvasWidth, canvasHeight)
      .at(centreX, centreY)
      .alpha(0)
      .touchableWhenClear()
      .onTouch([=](const Touch& touch) {
        if (touch.began()) touch.capture();
        if (touch.ended()) turn(directionOf(touch));
      });
}

}  // namespace app
