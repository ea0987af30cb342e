// Classes of a teacher, lena, and her pupils, with the real services: works are submitted, graded and sent
// back, and classes are deleted and created again.
#include "tests/app/classroom/member.h"

namespace app {
namespace {

// Touches a point relative to the activity's title. The activity's picture and its status icon are above the
// title.
void touchItem(Member& member, double x, double y) {
  const Box title = member.find("My animal").bounds;
  member.run([] { forgetRecentTaps(); });
  member.touch((title.left + title.right) / 2 + x, (title.top + title.bottom) / 2 + y);
  member.settle(2s);
}
void openActivity(Member& member) { touchItem(member, 0, -95); }
void openList(Member& member) { touchItem(member, 75, -170); }
void closeList(Member& member) {
  member.touch("list");
  member.advance(1s);
}

void replaceText(Member& pupil, const std::string& before, const std::string& words) {
  pupil.touch(before);
  pupil.advance(500ms);
  pupil.fill(before, words);
  pupil.touch("creator/save_button.png");
  pupil.advance(1s);
}
void createWork(Member& pupil, const std::string& words) {
  openActivity(pupil);
  replaceText(pupil, "Show your animal at home.", words);
}
void leaveWork(Member& member) {
  member.touch("creator/home_button.png");
  member.settle(1s);
}

std::string handIn(Member& pupil) {
  openList(pupil);
  pupil.touch("assets/submit_activity.png");
  pupil.touchAndWait("assets/yes.png");
  const Texts messages = pupil.toasts();
  closeList(pupil);
  return messages.empty() ? "" : messages.back().substr(0, 45);
}

void grade(Member& teacher, const std::string& pupil, const std::string& feedback) {
  teacher.touch(pupil);
  teacher.settle(2s);
  teacher.touch("creator/give_feedback.png");
  while (teacher.shows("assets/empty_star.png")) teacher.touch("assets/empty_star.png");
  teacher.fill("Feedback", feedback);
  teacher.touch("assets/done.png");
  teacher.advance(1s);
  leaveWork(teacher);
}

// The teacher sends her feedback to all pupils whose works she has graded.
void sendFeedback(Member& teacher) {
  teacher.touch("selectall");
  teacher.touch("submit");
  teacher.touchAndWait("assets/yes.png");
}

}  // namespace

TEST(School, SubmitsAndGradesWorks) {
  Cloud cloud;
  Member lena(cloud, "sch001.lena"), mia(cloud, "sch001.mia"), tim(cloud, "sch001.tim"),
      noor(cloud, "sch001.noor");
  lena.createClass("owls", "The Owls");
  for (Member* pupil : {&mia, &tim, &noor}) {
    pupil->joinClass("owls");
    pupil->openTopic();
  }

  createWork(mia, "My turtle lives under the bed.");
  mia.kill();
  mia.start();
  mia.openTopic();
  EXPECT_EQ(handIn(mia), "You have submitted the activity successfully ");

  createWork(tim, "My dog lives everywhere.");
  leaveWork(tim);
  cloud.fail({{.service = "storage", .how = "refused"}});
  EXPECT_EQ(handIn(tim), "ERROR - Failed to send the activity to teache");
  cloud.heal();
  EXPECT_EQ(handIn(tim), "You have submitted the activity successfully ");
  EXPECT_EQ(handIn(tim), "You have already submitted this activity. Ple");
  EXPECT_EQ(handIn(noor), "You need to edit this exercise before submitt");

  lena.openTopic();
  openList(lena);
  for (auto name : {"Mia Okoro", "Tim Berg", "Noor Haddad", "Not Submitted"})
    EXPECT_TRUE(lena.shows(name)) << name;
  grade(lena, "Mia Okoro", "I would love to meet it!");
  openList(lena);
  EXPECT_TRUE(lena.shows("I would love to meet it!"));
  EXPECT_EQ(lena.findAll("assets/waits.png").size(), 1) << "only Tim's work isn't graded yet";
  sendFeedback(lena);
  EXPECT_EQ(lena.toasts().back(), "Your feedback has gone to Mia Okoro. Not graded yet: Tim Berg.");

  for (Member* pupil : {&mia, &tim}) {
    openList(*pupil);
    pupil->touchAndWait("assets/get_feedback.png");
    closeList(*pupil);
    openList(*pupil);
  }
  EXPECT_TRUE(tim.shows("Submitted"));
  EXPECT_TRUE(mia.shows("Teacher Feedback") && mia.shows("I would love to meet it!"));
  // As soon as there is feedback, the picture with the next steps is hidden: long feedback needs its place.
  EXPECT_FALSE(mia.shows("assets/steps_of_work.png"));
  EXPECT_TRUE(tim.shows("assets/steps_of_work.png"));
  mia.touch("3");
  EXPECT_TRUE(mia.shows("assets/stars/3.png"));
  mia.touch("assets/close.png");
  mia.touch("Teacher Feedback");
  mia.settle(2s);
  EXPECT_TRUE(mia.shows("My turtle lives under the bed."));

  // When a pupil hands in a work again, its old grade no longer counts. So the teacher can't send the work
  // back before she has graded the new version.
  replaceText(mia, "My turtle lives under the bed.", "It has come out.");
  leaveWork(mia);
  EXPECT_EQ(handIn(mia), "You have submitted the activity successfully ");
  closeList(lena);
  openList(lena);
  EXPECT_FALSE(lena.shows("I would love to meet it!"));
  sendFeedback(lena);
  EXPECT_EQ(lena.toasts().back().substr(0, 22), "Submit Feedback Failed");

  noor.touch("assets/back.png");
  noor.declinePacks();
  noor.touch("assets/back.png");
  longPress(noor, "The Owls");
  noor.touchAndWait("assets/yes_final.png");
  closeList(lena);
  openList(lena);
  EXPECT_TRUE(lena.shows("Tim Berg"));
  EXPECT_FALSE(lena.shows("Noor Haddad"));
}

// A pupil leaves the class. The service deletes her membership, but its reply is lost. So her tablet still
// shows the class, and she goes on working in it.
TEST(School, ListsAPupilWhoSubmitsAfterLosingTheMembership) {
  Cloud cloud;
  Member lena(cloud, "sch001.lena"), mia(cloud, "sch001.mia");
  lena.createClass("owls", "The Owls");
  mia.joinClass("owls");
  cloud.fail({{.service = "web", .path = "/delete", .how = "cut", .count = 1}});
  longPress(mia, "The Owls");
  mia.touchAndWait("assets/yes_final.png");
  cloud.heal();
  EXPECT_EQ(cloud.adminCommand({"list", "ClassroomStudents1"}), "");
  mia.openTopic();
  createWork(mia, "It lives in a shoe.");
  leaveWork(mia);
  EXPECT_EQ(handIn(mia), "You have submitted the activity successfully ");
  lena.openTopic();
  openList(lena);
  EXPECT_TRUE(lena.shows("Mia Okoro"));
}

TEST(School, AcceptsNoWorkForADeletedClass) {
  Cloud cloud;
  Member lena(cloud, "sch001.lena"), mia(cloud, "sch001.mia");
  lena.createClass("owls", "The Owls");
  mia.joinClass("owls");
  mia.openTopic();
  createWork(mia, "It lives in a shoe.");
  leaveWork(mia);
  EXPECT_EQ(handIn(mia), "You have submitted the activity successfully ");

  longPress(lena, "The Owls");
  lena.touchAndWait("assets/yes_final.png");
  lena.createClass("owls", "The New Owls");
  openList(mia);
  mia.touchAndWait("assets/get_feedback.png");
  // The class is deleted, so Mia's work no longer counts as submitted, and she can edit it again.
  EXPECT_TRUE(mia.shows("Not Submitted"));
  closeList(mia);
  openActivity(mia);
  replaceText(mia, "It lives in a shoe.", "It lives in two shoes.");
  leaveWork(mia);
  EXPECT_EQ(handIn(mia), "Your teacher has closed this class. Your work");

  mia.touch("assets/back.png");
  mia.declinePacks();
  mia.touch("assets/back.png");
  mia.joinClass("owls");
  mia.openTopic("The New Owls");
  EXPECT_EQ(handIn(mia), "You have submitted the activity successfully ");
}

// A class on five tablets: the teacher and one of the pupils have two each.
struct OwlsOnFiveTablets {
  Cloud cloud;
  Member lena{cloud, "sch001.lena"}, lenasOther{cloud, "sch001.lena"}, mia{cloud, "sch001.mia"},
      miasOther{cloud, "sch001.mia"}, tim{cloud, "sch001.tim"};

  OwlsOnFiveTablets() {
    lena.createClass("owls", "The Owls");
    lenasOther.goToClassrooms();
    for (Member* pupil : {&mia, &miasOther, &tim}) pupil->joinClass("owls");
  }
};

// A class is deleted, and created again with the same code. Other tablets show the old class until somebody
// opens it there. Then a member of the new class gets the new class and its course.
TEST(School, UpdatesARecreatedClassOnEveryTablet) {
  OwlsOnFiveTablets owls;
  auto& [cloud, lena, lenasOther, mia, miasOther, tim] = owls;
  lena.removeClass("The Owls");
  lena.createClass("owls", "The New Owls", "The Comic Workshop");
  mia.joinClass("owls");
  for (Member* member : {&mia, &miasOther}) {
    member->touchAndWait(member == &mia ? "The New Owls" : "The Owls");
    EXPECT_TRUE(member->shows("Near and far") && !member->shows("Animals"));
  }
  tim.touchAndWait("The Owls");
  EXPECT_EQ(tim.toasts().back().substr(0, 35), "Your teacher has closed this class.");

  // Deleting the old class doesn't delete the new one.
  lenasOther.removeClass("The Owls");
  EXPECT_TRUE(lenasOther.shows("The New Owls"));
  EXPECT_NE(cloud.adminCommand({"list", "Classroom1"}).find("The New Owls"), std::string::npos);
}

// When a teacher deletes the last class on a tablet, the app asks the services for her other classes.
TEST(School, ShowsAClassThatWasCreatedOnAnotherTablet) {
  Cloud cloud;
  Member lena(cloud, "sch001.lena"), lenasOther(cloud, "sch001.lena");
  lena.createClass("owls", "The Owls");
  lenasOther.goToClassrooms();
  lena.removeClass("The Owls");
  lena.createClass("foxes", "The Foxes");
  lenasOther.removeClass("The Owls");
  EXPECT_TRUE(lenasOther.shows("The Foxes"));
}

// A teacher deletes a class, and creates it again with another course. The topics of the new course don't
// show works that were made for the old course. So these works are copied to the user's own books. They also
// stay in the folder of the class: the teacher may have chosen the new course by mistake, and may go back to
// the old one.
TEST(School, KeepsWorksThatANewCourseLacks) {
  Cloud cloud;
  Member lena(cloud, "sch001.lena"), lenasOther(cloud, "sch001.lena"), mia(cloud, "sch001.mia");
  lena.createClass("owls", "The Owls");
  mia.joinClass("owls");
  for (Member* member : {&lenasOther, &mia}) member->openTopic();
  createWork(lenasOther, "It lives in a shoe.");  // the teacher makes an example of her own
  openActivity(mia);
  mia.touch("Show your animal at home.");
  mia.advance(500ms);
  mia.fill("Show your animal at home.", "It lives in two shoes.");
  mia.settle(31s);  // the autosave runs every 30 seconds
  lena.removeClass("The Owls");
  lena.createClass("owls", "The New Owls", "The Comic Workshop");

  for (Member* member : {&lenasOther, &mia}) {
    member->kill();
    member->start();
    if (member == &mia) mia.joinClass("owls");
    member->goToClassrooms();
    member->touchAndWait(member == &mia ? "The New Owls" : "The Owls");
    EXPECT_EQ(member->toasts().back().substr(0, 34), "This class has another course now.");
  }
  auto contains = [](Member& member, const std::string& folder, const std::string& words) {
    return member.read("documents/" + folder + "/My_Animal/arr.xml").find(words) != std::string::npos;
  };
  EXPECT_TRUE(contains(lenasOther, "Project/sch001.lena", "in a shoe"));
  EXPECT_TRUE(contains(mia, "Project/sch001.mia", "in two shoes"));
  EXPECT_EQ(mia.run([] { return int(listFolder(documents / "Project/sch001.mia").size()); }), 1);

  mia.run([] { EXPECT_TRUE(removeTree(documents / "Project/sch001.mia/My_Animal")); });
  mia.declinePacks();
  mia.touch("assets/back.png");
  mia.touchAndWait("The New Owls");
  EXPECT_FALSE(contains(mia, "Project/sch001.mia", "in two shoes")) << "she has deleted this copy";

  lena.removeClass("The New Owls");
  lena.createClass("owls", "The Owls");
  mia.declinePacks();
  mia.touch("assets/back.png");
  mia.joinClass("owls");
  mia.openTopic();
  EXPECT_EQ(handIn(mia), "You have submitted the activity successfully ");
}

// Before a user leaves or deletes a class, the app warns that the works in it are deleted, too. They are also
// deleted if the class was already left or deleted on another tablet.
TEST(School, DeletesTheWorksWithTheClass) {
  OwlsOnFiveTablets owls;
  auto& [cloud, lena, lenasOther, mia, miasOther, tim] = owls;
  for (Member* member : {&mia, &miasOther, &lena, &lenasOther, &tim}) {
    auto works = [&] {
      return member->run([] { return int(listFolder(documents / (user().name() + "_owls")).size()); });
    };
    EXPECT_GT(works(), 0);
    member->removeClass("The Owls");
    EXPECT_EQ(member->toasts().back().substr(0, 21), "You have successfully");
    EXPECT_EQ(works(), 0);
  }
}

// After a teacher has deleted a class, her pupils still see its tile, since only the tile leads to their
// works in it. This must also be so for a pupil whose user name has changed.
TEST(School, KeepsADeletedClassForARenamedPupil) {
  Cloud cloud;
  Member lena(cloud, "sch001.lena"), mia(cloud, "sch001.mia");
  lena.createClass("owls", "The Owls");
  mia.joinClass("owls");
  mia.openTopic();
  createWork(mia, "It lives in a shoe.");
  leaveWork(mia);
  lena.removeClass("The Owls");
  cloud.adminCommand({"set", "Students1", "sch001.mia", "username=sch001.mimi", "password=sunny-days"});
  mia.signIn("sch001.mimi", "sunny-days");
  mia.openTopic();
  EXPECT_EQ(handIn(mia), "Your teacher has closed this class. Your work");
}

// The full name of an account can change: the old one may have had a typo, or another child may use the
// account now.
TEST(School, ShowsTheTeacherAPupilsNewName) {
  Cloud cloud;
  Member lena(cloud, "sch001.lena"), mia(cloud, "sch001.mia");
  lena.createClass("owls", "The Owls");
  mia.joinClass("owls");
  lena.openTopic();
  openList(lena);
  EXPECT_TRUE(lena.shows("Mia Okoro"));
  closeList(lena);
  cloud.adminCommand({"set", "Students1", "sch001.mia", "fullname=Ida Adler"});
  openList(lena);
  EXPECT_TRUE(lena.shows("Ida Adler"));
}

TEST(School, ShowsTheStatusOfAnOrder) {
  Cloud cloud;
  Member mia(cloud, "sch001.mia");
  cloud.adminCommand({"set", "Sales", "new", "username=sch001.mia", "activityname=My_Animal",
                      "status=InProgress", "msg2user=It is at the printer."});
  mia.touch("assets/registration/user_icon.png");
  mia.touchAndWait("assets/sales_status_btn.png");
  mia.touch("InProgress");
  EXPECT_EQ(mia.alerts(), Texts{"It is at the printer.\n"});
}

// A session ends, and another user signs in on the same screen.
TEST(School, HidesATeachersListsWhenAnotherUserSignsIn) {
  Cloud cloud;
  Member tablet(cloud, "sch001.lena");
  tablet.createClass("owls", "The Owls");
  tablet.openTopic();
  openList(tablet);
  EXPECT_TRUE(tablet.shows("selectall"));
  tablet.signIn("sch001.lena", cloud.password("sch001.lena"));
  EXPECT_TRUE(tablet.shows("selectall"));
  tablet.signIn("sch001.mia", cloud.password("sch001.mia"));
  EXPECT_FALSE(tablet.shows("selectall"));
  EXPECT_EQ(tablet.screen(), "menu");
}

// The teacher's other tablet is downloading the course when another user signs in there.
TEST(School, AddsARecreatedClassToNoOtherUser) {
  Cloud cloud;
  Member lena(cloud, "sch001.lena"), other(cloud, "sch001.lena");
  lena.createClass("owls", "The Owls");
  other.goToClassrooms();
  lena.removeClass("The Owls");
  lena.createClass("owls", "The New Owls");
  cloud.fail({{.service = "storage", .path = "content_org.zip", .how = "wait", .count = 1}});
  other.touch("The Owls");
  EXPECT_TRUE(other.handleRepliesUntil([&] { return cloud.hasHeldRequest(); }));
  other.run([] { usersessiondata["username"] = "sch001.noor"; });
  cloud.heal();
  other.settle();
  other.run([] {
    const Rows tiles = PBFGlobalDb.rows("SELECT fullname FROM " + GlobalDbTableName);
    ASSERT_EQ(tiles.size(), 1u);
    EXPECT_EQ(tiles[0]["fullname"], "The Owls");
  });
}

}  // namespace app
