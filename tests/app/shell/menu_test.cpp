// The title page: its buttons, the signed-in user, and the import from an older reader. Also the busy dialog.
#include "app/menu.h"

#include "app/PlotGenerator/plot_generator_handler.h"
#include "app/controls/colorPicker.h"
#include "app/parentalGate.h"
#include "app/parse/parsehandler.h"
#include "app/progress.h"
#include "app/session.h"
#include "app/start.h"
#include "tests/app/classroom/member.h"
#include "tests/app/sign_in.h"
#include "tests/support/cloud.h"

using namespace engine;

namespace {

// Solves the multiplication of the parental gate.
void solve(App& app) {
  for (auto& object : app.findAll())
    if (int a, b; std::sscanf(object.content.c_str(), "%d x %d", &a, &b) == 2) {
      app.touch(object.bounds.right + 50, (object.bounds.top + object.bounds.bottom) / 2);
      return app.type(std::to_string(a * b)), app.touch("creator/ok_button.png");
    }
  ADD_FAILURE() << "No question is asked";
}

}  // namespace

TEST(Menu, ShowsTheSignInOnlyAfterTheParentalGate) {
  App app;
  app.advance(1s);
  ObjectSnapshot logo = app.find("Reader/assets/logo.png");
  EXPECT_EQ(std::pair(logo.x, logo.y), std::pair(120.0, 594.0));

  app.touch("assets/create.png");
  app.touch("creator/ok_button.png");
  EXPECT_TRUE(app.shows("Please try again."));
  solve(app);
  EXPECT_TRUE(app.shows("assets/registration/login_page_global.png"));
  EXPECT_FALSE(app.shows("creator/assets/text1.png"));
  app.touch("Reader/assets/close_button.png");
  EXPECT_FALSE(app.shows("assets/registration/login_page_global.png"));
}

// Children often tap twice, even if the first tap has opened another screen.
TEST(Menu, OpensOnlyOneScreenOnADoubleTap) {
  struct Case {
    const char *from, *button, *to;
  };
  for (auto& [from, button, to] :
       std::initializer_list<Case>{{"menu", "assets/read.png", "Reader.show_scene"},
                                   {"classrooms", "assets/back.png", "menu"},
                                   {"creator_option", "assets/back.png", "menu"},
                                   {"creator_option", "assets/learn.png", "tutorials"}}) {
    App app({.settings = {{"doors", "classrooms learn"}}});
    app::signIn(app);
    app.run([](std::string screen) { goTo(screen); }, from);
    app.advance(1s);
    const ObjectSnapshot place = app.find(button);
    app.touch(button);
    app.advance(150ms);
    app.touch(place);
    app.advance(1s);
    EXPECT_EQ(app.screen(), to) << from << " " << button;
  }
}

TEST(Menu, ReactsWhileAnotherFingerRestsOnTheScreen) {
  App app;
  app.advance(1s);
  app.finger(1, Phase::began, 20, 500);
  app.advance(500ms);
  app.finger(2, Phase::began, 262, 392);
  app.finger(2, Phase::ended, 262, 392);
  app.advance(1s);
  EXPECT_EQ(app.screen(), "Reader.show_scene");
}

TEST(Menu, ShowsTheUserAndOpensTheCreator) {
  App app;
  app::signIn(app);
  EXPECT_TRUE(app.shows("anna"));
  EXPECT_FALSE(app.find("assets/registration/signin.png"));
  EXPECT_TRUE(app.has("documents/anna_global.db"));

  // The buttons are hidden while the next screen opens.
  app.finger(1, Phase::began, 742, 392);
  EXPECT_FALSE(app.shows("assets/create.png"));
  EXPECT_TRUE(app.shows("assets/loading.png"));
  app.finger(1, Phase::ended, 5, 5);
  EXPECT_EQ(app.run([](const Json&) -> Json {
    return {app::toplevelPath, app::isSubmit, app::bookType};
  }),
            Json({"Project/anna/", "true", "singlepanel"}));
  EXPECT_EQ(app.screen(), "creator.intermediate");

  app.start();
  EXPECT_TRUE(app.shows("anna"));
}

// When a session ends, the sign-in page opens above everything that the child has open. If another user signs
// in there, all of that has to close.
TEST(Menu, ClosesAllOverlaysWhenAnotherUserSignsIn) {
  for (void (*open)() :
       {+[] { EXPECT_TRUE(app::PlotGenerator::init("PlotGenerator")); },
        +[] { app::creator::colorPick::show({}); }, +[] { app::Reader::colorPicker::show({}); },
        +[] { app::creatorGate.initialize("publish"); }}) {
    App app;
    app::signIn(app);
    app.settle();
    app.run([] { goTo("creator.intermediate"); });
    app.advance(1s);
    app.run(open);
    app.advance(1s);
    app::signIn(app, "ben");
    app.advance(1s);
    EXPECT_EQ(app.screen(), "menu");
    app.touch("ben");
    EXPECT_TRUE(app.shows("assets/registration/user_info_page.png"));
    app.touch("Reader/assets/close_button.png");
    app.key("back");
    EXPECT_EQ(app.alerts(), Texts{"ARE YOU SURE?"}) << "the title page receives keys";
    app.pressAlert("NO");
    app.touch("assets/read.png");
    EXPECT_EQ(app.screen(), "Reader.ReaderMain");
  }
}

TEST(Menu, KeepsTheUserWhenAnotherSignsInOnAnotherComputerWithTheSameHome) {
  App guest, anna({.folder = guest.folder()}), ben({.folder = guest.folder()});
  auto reopenMenu = [] {
    goTo("creator_option");
    goTo("menu");
  };
  app::signIn(anna, "anna");
  ben.run(reopenMenu);
  ben.run([] { app::parseHandlerPBF->logoutUser(app::usersessiondata); });  // Ben has found Anna signed in
  anna.run(reopenMenu);
  ben.run(reopenMenu);
  EXPECT_FALSE(ben.shows("anna"));
  app::signIn(ben, "ben");
  guest.run(reopenMenu);
  EXPECT_TRUE(guest.shows("ben"));  // nobody had signed in there
  anna.suspend();
  anna.resume();
  anna.run(reopenMenu);
  EXPECT_TRUE(anna.shows("anna"));
}

TEST(Menu, KeepsAUserSignedOutWhoChangesHerPasswordOnAnotherComputerWithTheSameHome) {
  Cloud cloud;
  app::Member here(cloud, "sch001.mia"), there(cloud, here);
  there.run([] { app::parseHandlerPBF->logoutUser(app::usersessiondata); });
  here.run(
      [](std::string old) {
        app::parseHandlerPBF->changePasswordUser(app::usersessiondata, old, "sunshine");
      },
      cloud.password("sch001.mia"));
  here.settle();
  auto expectSignedInOnlyHere = [&] {
    for (App* computer : {&here, &there}) {
      computer->run([] { app::reloadSession(); });
      EXPECT_EQ(computer->run([] { return app::user().isSignedIn(); }), computer == &here);
    }
  };
  expectSignedInOnlyHere();
  here.run([] { app::parseHandlerPBF->logoutUser(app::usersessiondata); });
  here.signIn("sch001.mia", "sunshine");
  expectSignedInOnlyHere();
}

TEST(Menu, ShowsTheIconForNewMessagesAndTheSchoolsLogo) {
  App app;
  app::signIn(app, "anna", {{"isGlobalUser", false}, {"userrole", "Teacher"}});
  app.run([] {
    app::parseHandlerPBF->writeUserComments("Hello", "new");
    EXPECT_TRUE(copyFile("assets/create.png", documents / "anna.png"));
  });
  app.start();
  EXPECT_LT(app.find("creator/notify.png").bounds.right, app.find("anna").bounds.left);
  EXPECT_GT(app.find("assets/loading.png").order, app.find("anna.png").order);
  EXPECT_TRUE(app.shows("anna.png"));
}

TEST(Menu, ImportsAnOlderReadersBooksOnceInSpiteOfDiskErrors) {
  for (int full = 0, operations = 1; full <= operations; full += std::max(1, operations / 20)) {
    App app({.script = [] {}});
    app.run([] {
      Database old = openDatabase(caches / "QZ_VYP_JubraReading_local_db.db");
      old.run(
          "CREATE TABLE Books (ID INTEGER PRIMARY KEY, title, objectId, category, language, rating, status)");
      old.run("INSERT INTO Books VALUES (1, 'The Lion''s Den', 'b1', 'Animals', 'en', '4', 'READ')");
      old.run("INSERT INTO Books VALUES (2, 'Two', 'b2', 'Animals', 'en', '5', 'READ')");
      Database now = openDatabase(documents / "PBFGlobalDb_online.db");
      now.run(
          "CREATE TABLE ReadBooksStatus (rating, language, category, status, ID INTEGER PRIMARY KEY, title, "
          "objectId)");
      now.run("INSERT INTO ReadBooksStatus (ID, title, objectId) VALUES (2, 'Another', 'b9')");
    });
    app.end();
    app.write("caches/userdata", "not signed in");
    app.write("caches/version.txt", "9");
    {
      App first({.script = [] {}, .folder = app.folder()});
      if (full > 0) first.failDiskOperation(full);
      first.run([] { app::startApp(); });
      if (full == 0) operations = first.diskOperations();
    }
    App later({.folder = app.folder()});
    Json books = later.run([](const Json&) -> Json {
      Json all;
      for (auto& row :
           app::StorymintGlobalDb.rows("SELECT title, status FROM ReadBooksStatus ORDER BY objectId"))
        all.push_back(row["title"] + row["status"]);
      return all;
    });
    // If another book already has the ID of an imported book, the imported book gets a new ID.
    EXPECT_EQ(books, Json({"The Lion's DenREAD", "TwoREAD", "Another"})) << full;
    EXPECT_EQ(later.read("caches/version.txt"), "17");
    EXPECT_FALSE(later.has("caches/QZ_VYP_JubraReading_local_db.db"));
    EXPECT_FALSE(later.has("caches/userdata"));
  }
}

TEST(Menu, ImportsAnOlderReaderWithAnExpiredSession) {
  Cloud cloud;
  App app({.cloud = &cloud});
  app.run([] {
    const Json session{{"username", "anna"}, {"sessionToken", "ended long ago"}};
    Database old = openDatabase(caches / "QZ_VYP_JubraReading_local_db.db");
    old.run("CREATE TABLE Books (ID, title, objectId, category, language, rating, status)");
    old.run("INSERT INTO Books VALUES (1, 'The Lion', 'b1', 'Animals', 'en', '4', 'READ')");
    old.run("INSERT INTO Books VALUES (NULL, 'The Owl', 'b2', 'Animals', 'en', '4', 'READ')");
    EXPECT_TRUE(
        writeFile(caches / "userdata", toBase64(encryptDes(session.dump(), setting("librarySessionKey")))) &&
        writeFile(caches / "version.txt", "9"));
  });
  app.start();
  app.fill("New Password", "starlight");
  app.fill("Confirm Password", "starlight");
  app.touch("Select Age");
  app.touch("Less than 9");
  app.touch("Reader/assets/ok_button.png");
  app.settle();
  EXPECT_FALSE(app.find("New Password"));
  EXPECT_EQ(app.run([] { return app::StorymintGlobalDb.rows("SELECT * FROM ReadBooksStatus").size(); }), 2u);
  EXPECT_EQ(app.read("caches/version.txt"), "17");
  app.pressAlert("OK");
  solve(app);
  EXPECT_TRUE(app.shows("assets/registration/login_page_global.png"));
}

TEST(Menu, KeepsTheVersionOfANewerReaderAndReplacesAnUnreadableOne) {
  for (auto [stored, after] : {std::pair("12", "12"), std::pair("", "17"), std::pair("9\nx", "17")}) {
    App app({.script = [] {}});
    app.write("caches/version.txt", stored);
    app.end();
    App later({.folder = app.folder()});
    EXPECT_EQ(later.read("caches/version.txt"), after);
  }
}

TEST(Progress, BlocksTheScreenAndDeliversResults) {
  App app;
  app.run([] { app::stopProgressDialog("not shown: the dialog is closed"); });
  app.run([] {
    app::startProgressDialog("One");
    app::startProgressDialog("Two");
  });
  app.advance(390ms);
  EXPECT_EQ(app.find("assets/loading_circle.png").rotation, 90);
  EXPECT_TRUE(app.shows("Two"));
  app.touch(960, 28);
  EXPECT_FALSE(app.find("Please solve this."));
  app.run([] { app::stopProgressDialog("LeftClassroom"); });
  app.advance(300ms);
  EXPECT_FALSE(app.shows("Two"));
  EXPECT_EQ(app.toasts(), Texts{"You have successfully left the classroom."});
  app.advance(3s);
  app.run([] { app::stopProgressDialog("ERROR - Please try again."); });
  app.advance(5900ms);
  EXPECT_EQ(app.toasts(), Texts{"ERROR - Please try again."});
  app.run([] { app::stopProgressDialog("ERROR - Wrong password"); });
  app.run([] { app::startProgressDialog("The next try"); });
  app.advance(300ms);
  EXPECT_TRUE(app.toasts().empty());  // the old error is outdated
  app.run([] { app::stopProgressDialog("Your book is on its way."); });
  app.run([] { app::startProgressDialog("The next order"); });
  app.advance(300ms);
  EXPECT_EQ(app.toasts(), Texts{"Your book is on its way."});
}
