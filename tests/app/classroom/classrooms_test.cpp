// The screen with the classes of a user: opening, joining, creating, leaving and deleting them.
#include "app/classrooms.h"
#include "app/parse/news.h"

#include "app/classroom_forms.h"
#include "app/course/grading.h"
#include "app/databases.h"
#include "tests/app/classroom/member.h"
#include "tests/app/sign_in.h"
#include "tests/app/stub_screens.h"

namespace app {
namespace {

// Opens the screen on a device without services. The device already has a class for each letter in `codes`.
void openClassrooms(App& app, const std::string& codes, const char* role = "Student",
                    bool hasIndividualAccount = false) {
  signIn(app, "sch001.mia", {{"userrole", role}, {"isGlobalUser", hasIndividualAccount}});
  app.run(
      [](std::string codes) {
        stubScreens({"topics_layout"});
        for (char code : codes)
          classrooms::storeClassroomRow(GlobalDbTableName, {{"objectId", std::string(1, code)},
                                                            {"fullname", "Class "s + code},
                                                            {"classcode", std::string(1, code)}});
        goTo("classrooms");
      },
      codes);
}

Texts tiles(App& app) {
  Texts shown;
  for (auto& object : app.findAll())
    if (object.onScreen && object.content.starts_with("Class ")) shown.push_back(object.content.substr(6));
  return shown;
}

std::string openedClass(App& app) {
  return app.screen() == "topics_layout" ? app.run([](const Json&) -> Json { return classCode; }) : "";
}

}  // namespace

TEST(Classrooms, HaveAButtonIfTheSettingsEnableThem) {
  // Other devices can't reach services at 127.0.0.1. The command "settings" would print a warning about this,
  // and its output wouldn't be valid JSON. So these services have another address, like those of a school.
  Cloud cloud(Cloud::empty, "127.0.0.2");
  App atHome({.cloud = &cloud});
  EXPECT_FALSE(atHome.shows("assets/door_classrooms.png"));
  const Json ofSchool = Json::parse(cloud.adminCommand({"settings"}));
  App atSchool({.cloud = &cloud, .settings = {{"doors", ofSchool["doors"]}}});
  atSchool.touch("assets/door_classrooms.png");
  EXPECT_TRUE(atSchool.shows("creator/ok_button.png"));  // the parental gate: nobody is signed in
}

TEST(Classrooms, AreShownInPagesOfEightWithCapitalsFirst) {
  App app;
  openClassrooms(app, "bZdAcefgh");
  EXPECT_EQ(tiles(app), (Texts{"A", "Z", "b", "c", "d", "e", "f", "g"}));
  EXPECT_FALSE(app.shows("assets/prev.png"));
  app.touch("assets/next.png");
  app.advance(700ms);
  app.touch("assets/back.png");  // nothing opens while the pages slide
  app.touch("Class g");
  EXPECT_EQ(app.screen(), "classrooms");
  app.advance(1s);
  EXPECT_EQ(tiles(app), Texts{"h"});
  EXPECT_FALSE(app.shows("assets/next.png"));

  app.touch("Class h");
  EXPECT_EQ(openedClass(app), "h");
  app.run([] { goTo("classrooms"); });
  EXPECT_EQ(tiles(app), Texts{"h"});  // the page that was open before
  app.run([] { goTo("menu"), goTo("classrooms"); });
  EXPECT_EQ(tiles(app).size(), 8u);
}

// A teacher gives a new class the code of last year's class. The new class must not show the old pupils and
// their works.
TEST(Classrooms, StartEmptyWithAReusedCode) {
  App app;
  openClassrooms(app, "ab");
  app.run([] {
    for (auto code : {"a", "b"}) {
      writeActivityToDatabase({"sch001.mia", "My_Animal", code, "Submitted"});
      userTable(StudentsTableName)
          .run("INSERT INTO Students (classcode, studentObjectId) VALUES (?, 'mia')", {code});
    }
    classrooms::storeClassroomRow(GlobalDbTableName,
                                  {{"objectId", "new"}, {"fullname", "Class new"}, {"classcode", "a"}});
    classrooms::redrawClassroomGrid();
    for (auto table : {"Activities", "Students"}) {
      const Rows left = PBFGlobalDb.rows("SELECT classcode FROM "s + table);
      EXPECT_TRUE(left.size() == 1 && left.front()["classcode"] == "b") << table;
    }
  });
  EXPECT_EQ(tiles(app), (Texts{"new", "b"}));
}

TEST(Classrooms, CanBeLeftOrDeletedAfterALongPress) {
  for (auto& [role, question] : {std::pair("Student", "assets/leave_classroom_bg_text.png"),
                                 {"Teacher", "assets/delete_classroom_bg_text.png"}}) {
    App app;
    openClassrooms(app, "ab", role);
    longPress(app, "Class a");
    EXPECT_TRUE(app.shows(question));
    EXPECT_EQ(app.screen(), "classrooms");
    app.touch("assets/no.png");
    EXPECT_FALSE(app.shows(question));

    // Signed-out users don't get the question.
    app.run([] { usersessiondata["isLoggedIn"] = false; });
    longPress(app, "Class a");
    EXPECT_FALSE(app.shows(question));
    EXPECT_TRUE(app.shows("assets/registration/login_page_global.png"));

    app.touch("Reader/assets/close_button.png");
    // The question appears only after one second. A shorter touch opens the class.
    longPress(app, "Class a", 900ms);
    EXPECT_EQ(openedClass(app), "a");
  }
}

TEST(Classrooms, ShowTheButtonsForTheUsersRole) {
  struct Case {
    const char* role;
    bool hasIndividualAccount;
    Texts buttons;
  };
  const Texts all{"assets/join_course.png", "assets/join_class.png", "assets/create_class.png",
                  "assets/my_classrooms.png"};
  for (auto& [role, hasIndividualAccount, buttons] : std::initializer_list<Case>{
           {"Student", false, {"assets/join_class.png"}},
           {"Teacher", false, {"assets/create_class.png", "assets/my_classrooms.png"}},
           {"Student", true, {"assets/join_course.png"}}}) {
    App app;
    openClassrooms(app, "ab", role, hasIndividualAccount);
    Texts shown;
    for (auto& button : all)
      if (app.shows(button)) shown.push_back(button);
    EXPECT_EQ(shown, buttons);
    app.run([] { usersessiondata["isLoggedIn"] = false; });
    app.touch(buttons.back());
    EXPECT_TRUE(app.shows("assets/registration/login_page_global.png"));
  }
}

TEST(Classrooms, AreCreatedOnlyWithACompleteForm) {
  App app;
  openClassrooms(app, "a", "Teacher");
  app.run([] {
    startProgressDialog("Fetching the online course list ...");
    updatelistofcourses({{{"objectId", "c1"}, {"coursename", "First Stories"}}});
  });
  app.advance(300ms);
  EXPECT_EQ(app.toasts(), Texts{"You can create the classroom now."});
  auto submit = [&] {  // returns the messages
    app.advance(7s);
    app.touch(512, 540);
    app.advance(300ms);
    return app.toasts();
  };
  EXPECT_EQ(submit(), Texts{"ERROR - Please select a course from the drop-down"});
  app.touch("Select");
  app.touch("First Stories");
  struct Case {
    const char *title, *code, *about, *message;
  };
  for (auto& [title, code, about, message] : std::initializer_list<Case>{
           {"", "", "", "ERROR - Title cannot be empty"},
           {"Owls; foxes", "", "", "ERROR - Class title cannot contain special characters."},
           {"Owls", "", "", "ERROR - Class code cannot be empty"},
           {"Owls", "CLASS-2", "", "ERROR - Class code can only contains alphabets and numbers"},
           {"Owls", "owls", "", "ERROR - Description cannot be empty"},
           {"Owls", "owls", "We <write>", "ERROR - Description cannot contain special characters."}}) {
    app.fill("Enter Title", title);
    app.fill("Enter Class Code", code);
    app.fill("Enter Description", about);
    EXPECT_EQ(submit(), Texts{message});
  }
}

TEST(Classrooms, AreCoursesForAnIndividualAccount) {
  Cloud cloud;
  Member app(cloud, "anna");
  app.touchAndWait("assets/door_classrooms.png");
  app.touchAndWait("assets/join_course.png");
  app.advance(7s);
  app.touch("assets/join.png");
  app.advance(300ms);
  EXPECT_EQ(app.toasts(), Texts{"Please select the course to join"});
  app.touch("Select Class");
  app.touch("First Stories");
  app.touchAndWait("assets/join.png");
  EXPECT_FALSE(app.shows("assets/join.png"));
  EXPECT_TRUE(app.shows("First Stories"));

  // The app has downloaded the list of courses. Then an administrator replaces one of them.
  const std::string id = textAt(
      *parseJson(cloud.adminCommand({"list", "Classroom0", "fullname=The Comic Workshop"})), "objectId");
  cloud.adminCommand({"set", "Classroom0", id, "classcode=comics2", "fullname=The New Workshop"});
  app.touchAndWait("assets/join_course.png");
  app.touch("Select Class");
  app.touch("The Comic Workshop");
  app.touchAndWait("assets/join.png");
  EXPECT_EQ(app.toasts(),
            Texts{"ERROR - This course is not there any more. Please close this page and open it again."});
  app.touch("assets/close.png");
  app.touchAndWait("assets/join_course.png");
  app.touch("Select Class");
  app.touch("The New Workshop");
  app.touchAndWait("assets/join.png");
  EXPECT_TRUE(app.shows("The New Workshop"));
}

TEST(Classrooms, AreCreatedJoinedLeftAndDeleted) {
  Cloud cloud;
  Member lena(cloud, "sch001.lena"), mia(cloud, "sch001.mia");
  cloud.fail({{.service = "web", .path = "/query", .how = "refused"}});
  for (Member* member : {&lena, &mia}) {
    member->touchAndWait("assets/door_classrooms.png");
    EXPECT_TRUE(member->shows("Your classrooms have not been loaded yet. Please come back later."));
    member->touch("assets/back.png");
  }
  cloud.heal();
  for (Member* member : {&lena, &mia}) member->touchAndWait("assets/door_classrooms.png");
  EXPECT_TRUE(lena.shows("You have not created any classroom. Please create a classroom."));
  EXPECT_TRUE(mia.shows("You have not joined any classroom. Please join a classroom."));
  EXPECT_EQ(mia.toasts(), Texts{}) << "the page shows this message";

  lena.touch("assets/my_classrooms.png");  // the empty list has a button to create a class
  lena.createClass("owls", "The Owls");
  lena.createClass("SUN7", "The Suns");
  EXPECT_TRUE(lena.shows("The Owls"));
  lena.touch("assets/my_classrooms.png");
  EXPECT_TRUE(lena.shows("owls") && lena.shows("SUN7"));
  lena.touch("assets/close.png");

  mia.joinClass("eagles");
  EXPECT_EQ(mia.toasts(),
            Texts{"ERROR - The classroom for this classcode does not exist. Please check the classcode"});
  mia.touch("assets/close.png");
  mia.joinClass("owls");
  EXPECT_FALSE(mia.shows("assets/join.png"));
  EXPECT_TRUE(mia.shows("The Owls"));

  // A damaged course is downloaded again when it is opened.
  for (auto& [member, name] : {std::pair(&mia, "mia"), {&lena, "lena"}}) {
    member->write("documents/sch001."s + name + "_owls/content_org.xml", "<pack><class></pack>");
    member->touchAndWait("The Owls");
    EXPECT_TRUE(member->shows("Animals"));
    member->declinePacks();
    member->touch("assets/back.png");
    EXPECT_EQ(member->screen(), "classrooms");
  }

  // If leaving a class fails, its tile stays.
  cloud.fail({{.service = "web", .path = "/api/", .how = "refused"}});
  longPress(mia, "The Owls");
  mia.touchAndWait("assets/yes_final.png");
  EXPECT_TRUE(mia.shows("The Owls"));
  cloud.heal();
  longPress(mia, "The Owls");
  mia.advance(7s);  // the error message disappears
  mia.touch("assets/yes_final.png");
  EXPECT_TRUE(mia.shows("Leaving the classroom ..."));
  mia.settle();
  EXPECT_FALSE(mia.shows("Leaving the classroom ..."));
  mia.advance(300ms);
  EXPECT_EQ(mia.toasts(), Texts{"You have successfully left the classroom."});
  EXPECT_FALSE(mia.shows("The Owls"));
  mia.joinClass("owls");

  longPress(lena, "The Owls");
  lena.touchAndWait("assets/yes_final.png");
  EXPECT_FALSE(lena.shows("The Owls"));
  EXPECT_TRUE(lena.shows("The Suns"));

  // The services have created the class, but the tablet's battery ran out before the tile was stored. The
  // teacher gets the class back if she creates it again with the same title, description and course.
  lena.run([] { EXPECT_TRUE(userTable(GlobalDbTableName).run("DELETE FROM Classrooms")); });
  lena.createClass("SUN7", "The Moons");
  EXPECT_TRUE(lena.shows("ERROR - Please give a different classcode."));
  lena.touch("assets/close.png");
  lena.createClass("SUN7", "The Suns");
  EXPECT_TRUE(lena.shows("The Suns"));

  // Leaving a class that no longer exists removes its tile.
  longPress(mia, "The Owls");
  mia.touchAndWait("assets/yes_final.png");
  EXPECT_FALSE(mia.shows("The Owls"));

  // The next user of the device doesn't see these classes.
  lena.signIn("sch001.tim", cloud.password("sch001.tim"));
  EXPECT_FALSE(lena.shows("The Suns"));
  EXPECT_TRUE(lena.shows("assets/join_class.png"));
}

TEST(Classrooms, AreFoundByTheirCodeInAnyCaseUnlessItIsAmbiguous) {
  Cloud cloud;
  Member lena(cloud, "sch001.lena"), mia(cloud, "sch001.mia");
  lena.createClass("SUN7", "The Suns");
  lena.createClass("sun7", "The Moons");
  EXPECT_TRUE(lena.shows("ERROR - Please give a different classcode."));

  // A school can't create two classes whose codes differ only in case. But it may still have such classes
  // from the time when this was possible.
  const Json older = Json::parse(cloud.adminCommand(
      {"set", "Classroom1", "new", "schoolname=sch001", "fullname=The Moons", "classcode=sun7"}));
  mia.joinClass("Sun7");
  EXPECT_TRUE(
      mia.shows("ERROR - The classroom for this classcode does not exist. Please check the classcode"));
  mia.touch("assets/close.png");
  cloud.adminCommand({"delete", "Classroom1", older["objectId"]});
  mia.joinClass("sun7 ");  // with the space that keyboards add
  mia.touchAndWait("The Suns");
  EXPECT_TRUE(mia.has("documents/sch001.mia_SUN7/content_org.xml"));
  EXPECT_EQ(mia.screen(), "topics_layout");
}

}  // namespace app
