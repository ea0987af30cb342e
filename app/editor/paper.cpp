#include "app/editor/paper.h"

#include <algorithm>

namespace app::editor {
namespace {

// On the desktop build, a double tap is two touches, even on different frames. The second has to end within
// half a second after the first began.
bool isSecondTouch(const Touch& touch) {
  static Timer counting;
  static bool twice = false;
  if (touch.began()) {
    touch.capture();
    twice = counting.running();
    if (!twice) counting = after(500ms, [] { twice = false; });
  }
  return touch.phase == Phase::ended && touch.isCaptured() && twice;
}

}  // namespace

void drawPaper(const Workspace& workspace, int page, const Group& into) {
  picture("creator/1.jpg").at(512, 384).into(into);
  if (!workspace.isComic()) {
    picture("creator/2.jpg").at(512, 384).scale(0.586).into(into);
    return;
  }
  for (int row : {0, 1}) rowPicture(page, row).at(512, row == 0 ? 234 : 534).into(into);
}

Object rowPicture(int page, int row) {
  return picture("creator/templates/"s + (row == 0 ? "upper" : "lower") +
                 (frame[page][row].size() == 1 ? "_single" : "_divided") + "_panel.png");
}

Object frameArea(const FramePlace& place) {
  const Box& box = place.touched;
  return rectangle(box.width(), box.height())
      .anchor(topLeft)
      .at(box.left, box.top)
      .fill(clear)
      .name("frame " + std::to_string(place.slot));
}

void onDoubleTap(const Object& area, std::function<void()> act) {
  if (deviceName == "Win32")
    area.onTouch([=](const Touch& touch) {
      if (isSecondTouch(touch)) act();
    });
  else
    area.onTap([=](const Tap& tap) {
      if (tap.count >= 2) act();
    });
}

void FrameGroups::build(const Workspace& workspace, const Group& into, const std::vector<projectFrame>* row) {
  remove();
  workspace_ = &workspace;
  unclipped_ = into;
  for (auto& place : workspace.places) {
    if (row && (row->empty() || place.frame.frameY != row->front().frameY)) continue;
    Group cut = group();
    cut.into(into);
    const Mask& mask = row ? place.large : place.small;
    if (!row || std::ranges::count(*row, place.frame))
      cut.mask(mask.picture, mask.x, mask.y, mask.xScale, mask.yScale);
    frames_.push_back({&place, cut});
  }
}

void FrameGroups::remove() {
  for (auto& known : frames_) known.group.remove();
  frames_.clear();
}

Group FrameGroups::of(const projectFrame& frame) const {
  auto* place = workspace_ ? workspace_->placeOf(frame) : nullptr;
  for (auto& known : frames_)
    if (known.place == place) return known.group;
  return unclipped_;
}

}  // namespace app::editor
