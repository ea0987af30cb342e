// Films about making books.
#include "app/creator/videoTutorial.h"

#include "tests/support/app.h"
#include "tests/support/cloud.h"

namespace app {

TEST(Films, ComeFromTheServicesAndPlay) {
  Cloud cloud;
  App app({.cloud = &cloud});
  app.run([] {
    setFilmPlayer([](auto& file, auto) { print("plays " + file); });
    creator::videoTutorial::initialize();
  });
  EXPECT_FALSE(app.shows("creator/next.png"));
  cloud.fail({{.service = "web", .path = "1.mp4", .how = "404", .count = 1}});
  for (int i = 0; i < 2; ++i) {
    EXPECT_FALSE(app.printed("film.mp4"));
    app.touch("creator/types_of _books.png");
    app.settle();
  }
  EXPECT_TRUE(app.printed("film.mp4"));
  EXPECT_FALSE(app.read("temporary/" + computerName() + "/film.mp4").empty());
  app.touch("creator/more_videos.png");
  app.advance(300ms);
  app.touch("creator/more_videos_page.png");
  app.advance(300ms);
  app.touch("creator/close.png");
  EXPECT_FALSE(app.find("creator/video_background.png"));
}

}  // namespace app
