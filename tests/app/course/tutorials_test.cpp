// Learning without a teacher: the tutorials come when they are first chosen, and stay.
#include "app/databases.h"
#include "tests/support/app.h"
#include "tests/support/cloud.h"

using namespace engine;

namespace app {

TEST(Tutorials, ComeOnceAndOfferPictures) {
  Cloud cloud;
  App app({.cloud = &cloud});
  app.run([] { goTo("creator_option"); });
  app.touch("assets/learn.png");
  EXPECT_EQ(app.screen(), "tutorials");

  auto choose = [&] {
    const Seen level = app.find("assets/tutorials_basic.png");
    app.drag({{level.x, level.y}, {level.x, level.y + 200}});  // a small hand slips off
    app.settle();
    app.pass(300ms);
  };
  cloud.fail({{.service = "web", .path = "content_org_basic.zip", .how = "503"}});
  choose();
  EXPECT_EQ(app.screen(), "tutorials");
  EXPECT_EQ(app.toasts(), Texts{"FileDownload - Network error! Please try again."});
  cloud.heal();
  choose();
  EXPECT_EQ(app.screen(), "topics_layout");
  EXPECT_TRUE(app.has("documents/_content_org_basic/content_org.xml"));

  // The pictures are offered until somebody fetches them.
  app.touch("assets/download_later.png");
  app.touch("assets/close.png");
  app.touch("assets/back.png");
  choose();
  app.touch("assets/download_all.png");
  EXPECT_FALSE(app.shows("assets/download_later.png"));
  app.run([] {
    auto row = StorymintGlobalDb.rows("SELECT status FROM Assets WHERE folderName = 'Assets/Sketch'").front();
    EXPECT_NE(row["status"], "none");
  });

  cloud.stop();
  app.touch("assets/back.png");
  choose();
  EXPECT_EQ(app.screen(), "topics_layout") << "it is there already";
  EXPECT_FALSE(app.shows("assets/download_all.png"));
}

}  // namespace app
