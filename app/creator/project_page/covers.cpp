#include "app/creator/project_page/covers.h"

#include <numeric>

#include "app/creator/files.h"
#include "app/editor/element.h"

namespace app::creator {
namespace {

// A square from the middle of its frame.
Group drawFrame(std::vector<projectObject> elements, int row, const projectFrame& frame) {
  const auto& workspace = editor::workspaceOf(typeOfFrames(frame.frameHeight).type);
  const auto* place = workspace.placeOf(frame);
  if (!place || row >= int(workspace.overview.size())) return {};
  const Box& seen = place->touched;
  editor::Places places = workspace.overview[row];
  places.x -= (seen.left + seen.right) / 2;
  places.y -= (seen.top + seen.bottom) / 2;
  Group drawn = group().cut(seen.height(), seen.height());
  rectangle(seen.height(), seen.height()).fill(white).into(drawn);  // the paper
  for (auto& element : elements) {
    const auto view = editor::drawElement(element, places);
    if (view.isDeleted)
      view.remove();
    else
      view.shown.into(drawn);
  }
  drawn.scale(coverSide / seen.height());
  return drawn;
}

// As the book is read: its cover in the store shows the same one.
Object drawFirstPicture(const Pages<projectObject>& pages, const Pages<projectFrame>& frames) {
  const auto first = editor::firstPicture(pages, frames);
  if (!first) return picture("creator/covers/empty.png");
  const auto& places = frames[first->page][first->row];
  auto elements = pages[first->page][first->row];
  std::erase_if(elements, [&](auto& element) { return !editor::isInFrame(element, places, first->frame); });
  return drawFrame(elements, first->row, places[first->frame]);
}

// Each book keeps its colour.
Object closedBook(const std::string& folder) {
  constexpr unsigned colours = 4;
  const unsigned letters = std::accumulate(folder.begin(), folder.end(), 0u);
  return picture("creator/covers/" + std::to_string(letters % colours + 1) + ".png");
}

// A book's own photos are found by the project's name. The current book gets it back whatever happens: it may
// be the next to be deleted.
struct LentName {
  explicit LentName(const std::string& folder) : own(std::exchange(projectName, folder)) {}
  ~LentName() { projectName = own; }
  const std::string own;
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
  const LentName lent(next.folder);
  const std::string folder = toplevelPath + next.folder;
  drawFirstPicture(loadArrXml(folder + "/arr.xml").value_or(Pages<projectObject>()),
                   loadFrameXml(folder + "/frame.xml").value_or(Pages<projectFrame>()))
      .at(next.x, next.y)
      .into(next.into);
}

void Covers::forget() {
  drawing_.remove();
  places_.clear();
}

}  // namespace app::creator
