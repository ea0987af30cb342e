#include "app/editor/paper.h"

#include <algorithm>

namespace app::editor {
namespace {

// Detects double taps on the desktop build: returns true when a touch ends within half a second after the
// previous one began. The two touches may be on different frames of the page.
bool detectDoubleTap(const Touch& touch) {
  static Timer doubleTapTimer;
  static bool isSecond = false;
  if (touch.began()) {
    touch.capture();
    isSecond = doubleTapTimer.running();
    if (!isSecond) doubleTapTimer = after(500ms, [] { isSecond = false; });
  }
  return touch.phase == Phase::ended && touch.isCaptured() && isSecond;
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

Object frameArea(const FrameKind& kind) {
  const Box& box = kind.touchArea;
  return rectangle(box.width(), box.height())
      .anchor(topLeft)
      .at(box.left, box.top)
      .fill(clear)
      .name("frame " + std::to_string(kind.slot));
}

void onDoubleTap(const Object& area, std::function<void()> act) {
  if (deviceName == "Win32")
    area.onTouch([=](const Touch& touch) {
      if (detectDoubleTap(touch)) act();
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
  for (auto& kind : workspace.frameKinds) {
    if (row && (row->empty() || kind.frame.frameY != row->front().frameY)) continue;
    Group clipped = group();
    clipped.into(into);
    const Mask& mask = row ? kind.large : kind.small;
    if (!row || std::ranges::count(*row, kind.frame))
      clipped.mask(mask.picture, mask.x, mask.y, mask.xScale, mask.yScale);
    groups_.push_back({&kind, clipped});
  }
}

void FrameGroups::remove() {
  for (auto& [_, group] : groups_) group.remove();
  groups_.clear();
}

Group FrameGroups::of(const projectFrame& frame) const {
  auto* kind = workspace_ ? workspace_->frameKindOf(frame) : nullptr;
  for (auto& [other, group] : groups_)
    if (other == kind) return group;
  return unclipped_;
}

}  // namespace app::editor
