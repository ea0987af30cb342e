// The paper on which a page is drawn, and the frames that clip its elements. The overview and the previews
// draw a small page of 600 x 600 units with its top left corner at (212, 84).
#pragma once

#include "app/editor/workspaces.h"

namespace app::editor {

void drawPaper(const Workspace& workspace, int page, const Group& into);
// Returns a picture of the empty paper for one row of a comic's page, 600 x 300 units.
Object rowPicture(int page, int row);

Object frameArea(const FrameKind& kind);  // an invisible touch area over a frame of the small page
void onDoubleTap(const Object& area, std::function<void()> act);

// A group for each frame, which clips the elements in it.
class FrameGroups {
 public:
  // Creates the groups for the whole page, drawn small, or for one row while it is edited.
  void build(const Workspace& workspace, const Group& into, const std::vector<projectFrame>* row = nullptr);
  void remove();
  Group of(const projectFrame& frame) const;  // the group for the elements of a frame

 private:
  const Workspace* workspace_ = nullptr;
  std::vector<std::pair<const FrameKind*, Group>> groups_;
  Group unclipped_;  // for elements whose frame doesn't exist in this workspace
};

}  // namespace app::editor
