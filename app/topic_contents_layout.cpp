// The items of a topic: books to read, projects and quizzes.
#include "app/course/grid.h"
#include "app/course/screens.h"
#include "app/list_handler.h"
#include "app/list_handler_student.h"
#include "app/look.h"
#include "app/user.h"

namespace app::topic_contents_layout {
namespace {

Group banner;

void choose(const course::Item& item, void (*open)()) {
  course::index = item.number;
  open();
}

course::Tile tileOf(const course::Item& item, bool hasTeacher) {
  course::Tile tile{.icon = item.icon, .title = item.name};
  if (item.isOverview()) {
    tile.open = [item] { alert("Overview", item.description, {"OK"}); };
    return tile;
  }
  tile.showsLoading = user().isStudent();
  tile.open = [item] { choose(item, [] { goTo("launch_activity"); }); };
  if (hasTeacher && item.isSubmit && !item.dir.empty() && !isOffline)
    tile.openStatus = [item] {
      choose(item, user().isTeacher() ? list_handler::init : list_handler_student::init);
    };
  return tile;
}

std::optional<std::vector<course::Tile>> tiles() {
  auto items = course::itemsOfTopic();
  if (!items) return std::nullopt;
  const bool hasTeacher = user().isSignedIn() && course::isInClass();
  std::vector<course::Tile> tiles;
  for (auto& item : *items) tiles.push_back(tileOf(item, hasTeacher));
  return tiles;
}

void showBanner() {
  banner = group();
  Object background = picture(documents / (course::packFolder() + "Images/topic_name.png")).into(banner);
  if (!background.loaded()) background = roundedRectangle(560, 72, 30).fill(white).into(banner);
  background.at(centreX, background.height() / 2 + 4);
  TextStyle letters{.size = 30, .width = background.width() - 5, .colour = look::ink, .align = Align::centre};
  text(course::title, shrinkToFit(course::title, letters, background.height() - 10))
      .at(centreX, background.y())
      .into(banner);
}

}  // namespace

void create() {
  course::openGrid(course::itemGrid, TopicContentOffset, tiles(), "topics_layout");
  showBanner();
}

void exit() {
  list_handler::close();
  list_handler_student::close();
  banner.remove();
  course::closeGrid();
}

}  // namespace app::topic_contents_layout
