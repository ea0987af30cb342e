#include "app/creator/videoTutorial.h"

#include "app/look.h"
#include "app/toast.h"

namespace app::creator::videoTutorial {
namespace {

// The pictures of the videos, in the order in which the files are numbered on the web server.
const std::vector<std::string> videos{"types_of _books", "page_and_frame", "flip_video", "text_video",
                                      "effects"};
constexpr int tilesOfPage = 6;

Group screen, grid, more;
Object previous, next;
int pageStart = 0;
bool loading = false;

Object button(const char* file, double x, double y, std::function<void()> act) {
  return picture("creator/"s + file).at(x, y).into(screen).onRelease(std::move(act));
}

void play(int index) {
  if (std::exchange(loading, true)) return;
  toast->show("Connecting ...", 3000ms);
  const Path file = temporary / computerName() / "film.mp4";
  http({.url = setting("webAddress") + "/tutorials/" + std::to_string(index + 1) + ".mp4", .into = file},
       [file, view = screen](const HttpResponse& response) {
         loading = false;
         if (!view.exists()) return;
         if (!response.ok())
           return toast->show(downloadErrorText(response, "Network Error. Check your internet connection."),
                              3000ms);
         playFilm(file);
       });
}

void showMore() {
  more.remove();
  more = group().into(screen);
  look::shade().into(more);
  auto page = picture("creator/more_videos_page.png").at(centreX, centreY).scale(0.1).into(more);
  move(page, {.xScale = 1, .yScale = 1}, 200ms, {.then = [page] {
         page.onRelease(
             [page] { move(page, {.xScale = 0.1, .yScale = 0.1}, 200ms, {.then = [] { more.remove(); }}); });
       }});
}

void buildGrid() {
  grid.remove();
  grid = group().into(screen);
  const int count = int(videos.size());
  for (int i = 0; i < tilesOfPage && pageStart + i <= count; ++i) {
    const int index = pageStart + i;
    const std::string tile = index < count ? videos[index] : "more_videos";
    picture("creator/" + tile + ".png", 200, 250)
        .at(240 + i % 3 * 270, 200 + i / 3 * 310)
        .into(grid)
        .onRelease([=] { index < count ? play(index) : showMore(); });
  }
  previous.visible(pageStart > 0);
  next.visible(pageStart + tilesOfPage < count);
}

void turn(int by) {
  pageStart += by;
  buildGrid();
}

}  // namespace

void initialize() {
  screen.remove();
  screen = group().floating();
  pageStart = 0;
  picture("creator/video_background.png").at(centreX, centreY).swallowTouches().into(screen);
  button("close.png", canvasWidth - 34, 34, [] { screen.remove(); });
  previous = button("prev.png", 50, centreY, [] { turn(-tilesOfPage); });
  next = button("next.png", canvasWidth - 50, centreY, [] { turn(tilesOfPage); });
  buildGrid();
}

}  // namespace app::creator::videoTutorial
