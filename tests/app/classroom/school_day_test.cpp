// A day at school, each with a device of their own: lena opens a class, the children make a book for it, and
// get it back with stars. The network comes and goes, and a battery runs out.
#include "tests/app/classroom/member.h"

namespace app {
namespace {

void fetchNoPacks(Member& member) {
  if (!member.shows("assets/download_later.png")) return;
  member.touch("assets/download_later.png");
  member.touch("assets/close.png");
}

void openTopic(Member& member) {
  member.ask("assets/door_classrooms.png");
  member.ask("The Owls");
  fetchNoPacks(member);
  member.touch("Animals");
}

// By its title, from which its picture and its status icon stand apart.
void touchItem(Member& member, double x, double y) {
  const Box title = member.find("My animal").bounds;
  member.run([] { restFingers(); });
  member.touch((title.left + title.right) / 2 + x, (title.top + title.bottom) / 2 + y);
  member.settle(2s);
}
void openActivity(Member& member) { touchItem(member, 0, -95); }
void openList(Member& member) { touchItem(member, 75, -170); }

void write(Member& pupil, const std::string& words) {
  openActivity(pupil);
  pupil.touch("Show your animal at home.");
  pupil.pass(500ms);
  pupil.fill("Show your animal at home.", words);
  pupil.touch("creator/save_button.png");
  pupil.pass(1s);
}

std::string handIn(Member& pupil) {
  openList(pupil);
  pupil.touch("assets/submit_activity.png");
  pupil.ask("assets/yes.png");
  const Texts said = pupil.toasts();
  pupil.touch("list");  // closes it
  pupil.pass(1s);
  return said.empty() ? "" : said.back().substr(0, 45);
}

void grade(Member& teacher, const std::string& pupil, const std::string& feedback) {
  teacher.touch(pupil);
  teacher.settle(2s);
  teacher.touch("creator/give_feedback.png");
  while (teacher.shows("assets/empty_star.png")) teacher.touch("assets/empty_star.png");
  teacher.fill("Feedback", feedback);
  teacher.touch("assets/done.png");
  teacher.pass(1s);
  teacher.touch("creator/home_button.png");
  teacher.settle(1s);
}

}  // namespace

TEST(School, LivesThroughADay) {
  Cloud cloud;
  Member lena(cloud, "sch001.lena"), mia(cloud, "sch001.mia"), tim(cloud, "sch001.tim"),
      noor(cloud, "sch001.noor");
  lena.ask("assets/door_classrooms.png");
  lena.openClass("First Stories", "owls", "The Owls");
  lena.touch("assets/back.png");
  for (Member* pupil : {&mia, &tim, &noor}) {
    pupil->ask("assets/door_classrooms.png");
    pupil->joinClass("owls");
    pupil->touch("assets/back.png");
    openTopic(*pupil);
  }

  write(mia, "My turtle lives under the bed.");
  mia.kill();
  mia.start();
  openTopic(mia);
  EXPECT_EQ(handIn(mia), "You have submitted the activity successfully ");

  write(tim, "My dog lives everywhere.");
  tim.touch("creator/home_button.png");
  tim.settle(1s);
  cloud.fail({{.service = "storage", .how = "refused"}});
  EXPECT_EQ(handIn(tim), "ERROR - Failed to send the activity to teache");
  cloud.heal();
  EXPECT_EQ(handIn(tim), "You have submitted the activity successfully ");
  EXPECT_EQ(handIn(tim), "You have already submitted this activity. Ple");
  EXPECT_EQ(handIn(noor), "You need to edit this exercise before submitt");

  openTopic(lena);
  openList(lena);
  for (auto name : {"Mia Okoro", "Tim Berg", "Noor Haddad", "Not Submitted"})
    EXPECT_TRUE(lena.shows(name)) << name;
  grade(lena, "Mia Okoro", "I would love to meet it!");
  openList(lena);
  EXPECT_TRUE(lena.shows("I would love to meet it!"));
  lena.touch("selectall");
  lena.touch("submit");
  lena.ask("assets/yes.png");

  for (Member* pupil : {&mia, &tim}) {
    openList(*pupil);
    pupil->ask("assets/get_feedback.png");
    pupil->touch("list");
    pupil->pass(1s);
    openList(*pupil);
  }
  EXPECT_TRUE(tim.shows("Submitted"));
  EXPECT_TRUE(mia.shows("Teacher Feedback") && mia.shows("I would love to meet it!"));
  EXPECT_FALSE(mia.shows("assets/steps_of_work.png"));  // the sentence may need their room
  EXPECT_TRUE(tim.shows("assets/steps_of_work.png"));
  mia.touch("3");
  EXPECT_TRUE(mia.shows("assets/stars/3.png"));
  mia.touch("assets/close.png");
  mia.touch("Teacher Feedback");
  mia.settle(2s);
  EXPECT_TRUE(mia.shows("My turtle lives under the bed."));

  // What comes again has no stars yet, and never goes back unread with the old ones.
  mia.touch("My turtle lives under the bed.");
  mia.pass(500ms);
  mia.fill("My turtle lives under the bed.", "It has come out.");
  mia.touch("creator/save_button.png");
  mia.pass(1s);
  mia.touch("creator/home_button.png");
  mia.settle(1s);
  EXPECT_EQ(handIn(mia), "You have submitted the activity successfully ");
  lena.touch("list");
  lena.pass(1s);
  openList(lena);
  EXPECT_FALSE(lena.shows("I would love to meet it!"));
  lena.touch("selectall");
  lena.touch("submit");
  lena.ask("assets/yes.png");
  EXPECT_EQ(lena.toasts().back().substr(0, 22), "Submit Feedback Failed");

  noor.touch("assets/back.png");
  fetchNoPacks(noor);
  noor.touch("assets/back.png");
  hold(noor, "The Owls");
  noor.ask("assets/yes.png");
  lena.touch("list");
  lena.pass(1s);
  openList(lena);
  EXPECT_TRUE(lena.shows("Tim Berg"));
  EXPECT_FALSE(lena.shows("Noor Haddad"));
}

TEST(School, SendsNoWorkToAClassThatIsGone) {
  Cloud cloud;
  Member lena(cloud, "sch001.lena"), mia(cloud, "sch001.mia");
  lena.ask("assets/door_classrooms.png");
  lena.openClass("First Stories", "owls", "The Owls");
  mia.ask("assets/door_classrooms.png");
  mia.joinClass("owls");
  mia.touch("assets/back.png");
  openTopic(mia);
  write(mia, "It lives in a shoe.");
  mia.touch("creator/home_button.png");
  mia.settle(1s);

  hold(lena, "The Owls");
  lena.ask("assets/yes.png");
  lena.openClass("First Stories", "owls", "The New Owls");
  EXPECT_EQ(handIn(mia), "ERROR - Your teacher has closed this class. P");

  mia.touch("assets/back.png");
  fetchNoPacks(mia);
  mia.touch("assets/back.png");
  mia.joinClass("owls");
  mia.ask("The New Owls");
  fetchNoPacks(mia);
  mia.touch("Animals");
  EXPECT_EQ(handIn(mia), "You have submitted the activity successfully ");
}

TEST(School, TellsWhatBecomesOfAnOrder) {
  Cloud cloud;
  Member mia(cloud, "sch001.mia");
  cloud.desk({"set", "Sales", "new", "username=sch001.mia", "activityname=My_Animal", "status=InProgress",
              "msg2user=It is at the printer."});
  mia.touch("assets/registration/user_icon.png");
  mia.ask("assets/sales_status_btn.png");
  mia.touch("InProgress");
  EXPECT_EQ(mia.alerts(), Texts{"It is at the printer.\n"});
}

// A session ends, and somebody else signs in where it was.
TEST(School, ShowsATeachersListsToNobodyElse) {
  Cloud cloud;
  Member tablet(cloud, "sch001.lena");
  tablet.ask("assets/door_classrooms.png");
  tablet.openClass("First Stories", "owls", "The Owls");
  tablet.touch("assets/back.png");
  openTopic(tablet);
  openList(tablet);
  EXPECT_TRUE(tablet.shows("selectall"));
  tablet.signIn("sch001.lena", cloud.password("sch001.lena"));
  EXPECT_TRUE(tablet.shows("selectall"));
  tablet.signIn("sch001.mia", cloud.password("sch001.mia"));
  EXPECT_FALSE(tablet.shows("selectall"));
  EXPECT_EQ(tablet.screen(), "menu");
}

}  // namespace app
