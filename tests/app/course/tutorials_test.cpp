// Learning without a teacher. A tutorial is downloaded when it is first chosen, and stays on the device.
#include "app/course/earlier_work.h"
#include "app/databases.h"
#include "app/parse/parsehandler.h"
#include "app/progress.h"
#include "app/toast.h"
#include "tests/support/app.h"
#include "tests/support/cloud.h"

using namespace engine;

namespace app {

TEST(Tutorials, AreDownloadedOnceAndOfferPicturePacks) {
  Cloud cloud;
  App app({.cloud = &cloud});
  app.run([] { goTo("creator_option"); });
  app.touch("assets/learn.png");
  EXPECT_EQ(app.screen(), "tutorials");

  auto choose = [&] {
    const ObjectSnapshot level = app.find("assets/tutorials_basic.png");
    // The level opens even if the child's finger slips off its picture.
    app.drag({{level.x, level.y}, {level.x, level.y + 200}});
    app.settle();
    app.advance(300ms);
  };
  cloud.fail({{.service = "web", .path = "content_org_basic.zip", .how = "503"}});
  choose();
  EXPECT_EQ(app.screen(), "tutorials");
  EXPECT_EQ(app.toasts(), Texts{"FileDownload - Network error! Please try again."});
  cloud.heal();
  choose();
  EXPECT_EQ(app.screen(), "topics_layout");
  EXPECT_TRUE(app.has("documents/_content_org_basic/content_org.xml"));

  // The download of the picture packs is offered until the user accepts it.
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
  EXPECT_EQ(app.screen(), "topics_layout") << "the tutorial is already on the device";
  EXPECT_FALSE(app.shows("assets/download_all.png"));
}

TEST(Tutorials, KeepWorkThatWasMadeWithoutAnAccount) {
  // Books that were made without an account go to the first user who signs in on the device.
  struct {
    bool isFirst;
    const char* owner;
  } cases[] = {{true, "zoe2"}, {false, "anna"}};
  for (auto& [isFirst, owner] : cases) {
    Cloud cloud;
    App app({.cloud = &cloud});
    app.write("documents/_content_org_basic/My_Day/Fox/Fox.xml", "her book");
    if (!isFirst) {
      app.run(
          [](std::string password) {
            parseHandlerPBF->loginUser("global.anna", password, "Student", gAppGlobalData);
          },
          cloud.password("anna"));
      app.settle();
      app.run([] { parseHandlerPBF->logoutUser(usersessiondata); });
      app.settle();
    }
    app.run([] {
      startProgressDialog("Signing up ....");
      parseHandlerPBF->createUser("global.zoe2", "sunshine", "zoe@example.org", "Zoe", "Student", "", "",
                                  gAppGlobalData);
    });
    app.settle();
    EXPECT_EQ(app.read("documents/"s + owner + "_content_org_basic/My_Day/Fox/Fox.xml"), "her book");
  }
}

TEST(Tutorials, MoveEarlierWorkCompletelyInSpiteOfDiskErrors) {
  auto move = [](App& app) {
    app.run([] {
      toast = &generalToast;
      parseHandlerPBF = &liveClient();
      openAppDatabase();
      gAppGlobalData = {{"earlierNames", {{"", "anna"}, {"ann", "anna"}}}};
      course::moveEarlierWork();
    });
  };
  withEveryDiskFault(
      {.script = [] {}},
      [](App& app) {
        const std::string earlier = "documents/_content_org_basic/",
                          later = "documents/anna_content_org_basic/";
        app.write(earlier + "content_org.xml", "old");
        app.write(earlier + "My_Day/arr.xml", "the template");
        for (auto file :
             {"Fox/Fox.xml", "Fox/unsaved_Fox.xml", "Fox/arr.xml", "Owl/Owl.xml", "Owl/p1_f1.wav"})
          app.write(earlier + "My_Day/" + file, "earlier");
        app.write("documents/_content_org_int/My_Song/Bee/Bee.xml", "earlier");
        for (auto book : {"ann/Fox/Fox", "ann/Bee/Bee", "anna/Fox/Fox"})  // the old name of anna is ann
          app.write("documents/Project/"s + book + ".xml", book);
        app.write("documents/ann_owls/Lion/Lion.xml", "earlier");
        app.write("documents/ann_owls/Lion/arr.xml", "her pages");
        // The disk was full, so the earlier work hasn't been moved yet. Meanwhile the user has opened the
        // tutorial and the class again, which has created the next files. The last one is a new book, which
        // the user has called Fox, too.
        for (auto file : {"Lion.xml", "arr.xml"})
          app.write("documents/anna_owls/Lion/"s + file, "the course's");
        app.write(later + "content_org.xml", "new");
        app.write(later + "My_Day/arr.xml", "the template");
        app.write(later + "My_Day/Fox/Fox.xml", "later");
      },
      move,
      [&](App& app) {
        move(app);
        app.run([] {
          const Path pack = documents / "anna_content_org_basic", books = pack / "My_Day";
          EXPECT_EQ(readFile(pack / "content_org.xml"), "new");
          EXPECT_EQ(readFile(books / "Fox/Fox.xml"), "later");
          EXPECT_EQ(listFolder(books / "Owl"), (Texts{"Owl.xml", "p1_f1.wav"}));
          EXPECT_TRUE(fileExists(documents / "anna_content_org_int/My_Song/Bee/Bee.xml"));
          const Path own = documents / "Project/anna";
          EXPECT_EQ(listFolder(documents / "Project"), Texts{"anna"});
          EXPECT_EQ(listFolder(own).size(), 4u);
          EXPECT_EQ(readFile(own / "Lion/arr.xml"), "her pages");
          EXPECT_EQ(readFile(documents / "anna_owls/Lion/arr.xml"), "the course's");
          EXPECT_EQ(readFile(own / "Fox/Fox.xml"), "anna/Fox/Fox");
          EXPECT_EQ(readFile(own / "Bee/Bee.xml"), "ann/Bee/Bee");
          const auto names = listFolder(books);
          ASSERT_EQ(names.size(), 4u);  // three books, and the template's own arr.xml
          const std::string other = names[1];
          EXPECT_EQ(listFolder(books / other),
                    (Texts{other + ".xml", "arr.xml", "unsaved_" + other + ".xml"}));
          for (auto& left : listFolder(documents / "")) EXPECT_FALSE(left.starts_with('_')) << left;
        });
      });
}

}  // namespace app
