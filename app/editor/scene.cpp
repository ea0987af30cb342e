#include "app/editor/scene.h"

#include "app/editor/editor.h"

namespace app::editor {
namespace {

Object background;

}  // namespace

void open(const Workspace& opened) {
  workspace = &opened;
  currentPage = currentRow = currentFrame = 0;
  background = picture("creator/bg.jpg").at(centreX, centreY).alpha(0.8);
  layers = {group(), group(), group(), group(), group(), group()};
  layers.corners.into(layers.controls);
  if (workspace->startsEditing && !arr.empty())
    showFrameEditing();
  else
    showPageOverview();
}

void close() {
  clearView();
  for (auto& layer : {layers.page, layers.controls, layers.bars, layers.marks, layers.shelves})
    layer.remove();
  background.remove();
}

}  // namespace app::editor
