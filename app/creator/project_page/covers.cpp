#include "app/creator/project_page/covers.h"

#include <numeric>

#include "app/creator/files.h"
#include "app/editor/element.h"

namespace app::creator {
namespace {

// Draws a square from the middle of the frame.
Group drawFrame(std::vector<projectObject> elements, int row, const projectFrame& frame) {
  const auto& workspace = editor::workspaceOf(typeOfFrames(frame.frameHeight).type);
  const auto* kind = workspace.frameKindOf(frame);
  if (!kind || row >= int(workspace.overview.size())) return {};
  const Box& area = kind->touchArea;
  editor::CanvasMapping mapping = workspace.overview[row];
  mapping.x -= (area.left + area.right) / 2;
  mapping.y -= (area.top + area.bottom) / 2;
  Group drawn = group().clip(area.height(), area.height());
  rectangle(area.height(), area.height()).fill(white).into(drawn);  // the paper
  for (auto& element : elements) {
    const auto view = editor::drawElement(element, mapping);
    if (view.isPlaceholder)
      view.remove();
    else
      view.shown.into(drawn);
  }
  drawn.scale(coverSide / area.height());
  return drawn;
}

// Draws the first frame in reading order that isn't empty. The book's cover in the store shows the same
// frame.
Object drawFirstPicture(const Pages<projectObject>& pages, const Pages<projectFrame>& frames) {
  const auto first = editor::firstFilledFrame(pages, frames);
  if (!first) return picture("creator/covers/empty.png");
  const auto& row = frames[first->page][first->row];
  auto elements = pages[first->page][first->row];
  std::erase_if(elements, [&](auto& element) { return !editor::isInFrame(element, row, first->frame); });
  return drawFrame(elements, first->row, row[first->frame]);
}

// The colour depends on the folder's name, so that each book keeps it.
Object closedBook(const std::string& folder) {
  constexpr unsigned colours = 4;
  const unsigned letters = std::accumulate(folder.begin(), folder.end(), 0u);
  return picture("creator/covers/" + std::to_string(letters % colours + 1) + ".png");
}

// Changes `projectName` temporarily, since the paths of a book's own pictures depend on it. Restores it even
// after an exception: otherwise the child could delete the wrong book.
struct ScopedProjectName {
  explicit ScopedProjectName(const std::string& folder) : previous(std::exchange(projectName, folder)) {}
  ~ScopedProjectName() { projectName = previous; }
  const std::string previous;
};

}  // namespace

Group coverOfOpenBook() {
  Group cover = group();
  closedBook(projectName).into(cover);
  drawFirstPicture(arr, frame).into(cover);
  return cover;
}

void Covers::add(const KnownBook& book, double x, double y, const Group& into) {
  places_.insert(places_.begin(), {book.folder, x, y, into});
  drawing_.remove();
  drawing_ = everyFrame([this] { drawNext(); });
}

void Covers::drawNext() {
  const Place next = places_.back();
  places_.pop_back();
  if (places_.empty()) drawing_.remove();
  closedBook(next.folder).at(next.x, next.y).into(next.into);
  const ScopedProjectName scopedName(next.folder);
  const std::string folder = toplevelPath + next.folder;
  drawFirstPicture(loadArrXml(folder + "/arr.xml").value_or(Pages<projectObject>()),
                   loadFrameXml(folder + "/frame.xml").value_or(Pages<projectFrame>()))
      .at(next.x, next.y)
      .into(next.into);
}

void Covers::cancelDrawing() {
  drawing_.remove();
  places_.clear();
}

}  // namespace app::creator
