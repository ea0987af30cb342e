// What a page is drawn on, and the frames through which its elements are seen. The overview and the previews
// draw a page small, 600 units square, with its top left corner at (212, 84).
#pragma once

#include "app/editor/workspaces.h"

namespace app::editor {

void drawPaper(const Workspace& workspace, int page, const Group& into);
Object rowPicture(int page, int row);  // of a comic, 600 x 300

Object frameArea(const FramePlace& place);  // unseen, over a frame of the small page
void onDoubleTap(const Object& area, std::function<void()> act);

// A group for each frame, from the back to the front, which cuts off what stands in it.
class FrameGroups {
 public:
  // Of the whole page, drawn small; or of one row while it is edited. A frame that this row doesn't have any
  // more cuts nothing off.
  void build(const Workspace& workspace, const Group& into, const std::vector<projectFrame>* row = nullptr);
  void remove();
  Group of(const projectFrame& frame) const;  // for its elements

 private:
  struct Known {
    const FramePlace* place;
    Group group;
  };
  const Workspace* workspace_ = nullptr;
  std::vector<Known> frames_;
  Group unclipped_;  // for elements whose frame no page of this type has
};

}  // namespace app::editor
