// Draws the current page, or the title page.
#include "app/preview/preview.h"

namespace app::preview {
namespace {

// Draws a title or a name. Its font size is reduced until it isn't higher than `height`.
void drawText(const std::string& words, double x, double y, double height, TextStyle style) {
  style.colour = black;
  style.align = Align::centre;
  text(words, shrinkToFit(words, style, height)).at(x, y).into(layers.elements);
}

void drawTitlePage() {
  Object book = picture("creator/depth.png").at(488, 367).into(layers.paper);
  editor::onDoubleTap(book, [] { onFrameDoubleTap(0); });
  picture("creator/title_page_preview.png").anchor(bottom).at(centreX, canvasHeight).into(layers.paper);

  const std::string &title = creator::book.ActualProjectName, &penName = creator::book.penName;
  const double width = measure(title, {.size = 35}).width;
  constexpr double room = 430;  // within the title's frame
  const bool wraps = width >= room;
  drawText(title, width > 500 ? 562 : 552, 153, 100, {.size = 35, .width = wraps ? room : 0, .bold = !wraps});
  if (penName != "Anonymous") drawText(penName, 562, 251, 60, {.size = 25, .width = 300});
}

void drawPage() {
  const auto& workspace = form->workspace;
  const auto& rows = editor::frame[currentPage - 1];
  editor::drawPaper(workspace, currentPage - 1, layers.paper);
  editor::FrameGroups frameGroups;
  frameGroups.build(workspace, layers.elements);

  const auto frames = framesOf(currentPage);
  for (int i = 0; i < int(frames.size()); ++i)
    editor::onDoubleTap(editor::frameArea(*frames[i]).into(layers.paper), [=] { onFrameDoubleTap(i); });

  for (int row = 0; row < int(rows.size()); ++row)
    for (auto& element : editor::arr[currentPage - 1][row]) {
      if (element.kind() == editor::Kind::character && !workspace.hasCharacters) continue;
      const editor::CanvasMapping& mapping = workspace.overview[row];
      const auto view = drawElement(element, mapping);
      view.shown.into(frameGroups.of(rows[row][editor::frameIn(rows[row], element)]));
      addToFrame(element, view, mapping, frameOf(element, currentPage, row));
    }
}

}  // namespace

std::vector<const editor::FrameKind*> framesOf(int page) {
  std::vector<const editor::FrameKind*> frames;
  if (page == 0) return {nullptr};
  for (auto& row : editor::frame[page - 1])
    for (auto& frame : row) {
      auto* kind = form->workspace.frameKindOf(frame);
      frames.push_back(kind ? kind : &form->workspace.frameKinds.front());
    }
  return frames;
}

const editor::FrameKind* currentFrameKind() { return framesOf(currentPage)[currentFrame]; }

const Closeup& closeup() { return form->closeup(currentFrameKind() ? currentFrameKind()->slot : 0); }

bool hasRecordedEffect(const editor::projectObject& element) {
  return element.effect && element.kind() != editor::Kind::text && form->workspace.hasEffects;
}

int frameOf(const editor::projectObject& element, int page, int row) {
  const auto& rows = editor::frame[page - 1];
  int before = 0;
  for (int above = 0; above < row; ++above) before += int(rows[above].size());
  return before + editor::frameIn(rows[row], element);
}

void renderPage() {
  clearMovingElements();
  for (auto* layer : {&layers.paper, &layers.elements}) {
    layer->remove();
    *layer = group();
    layer->into(layers.page);
  }
  currentPage == 0 ? drawTitlePage() : drawPage();
}

}  // namespace app::preview
