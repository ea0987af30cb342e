// Lena teaches mia and tim, each on a device of their own, with the real services between them.
#include "app/course/grading.h"
#include "app/creator/project.h"
#include "tests/app/classroom/member.h"
#include "tests/app/editor/project.h"

namespace app {
namespace {

class Device : public Member {
 public:
  Device(const Cloud& cloud, const std::string& name) : Member(cloud, "sch001." + name) {}

  // The battery runs out, and the next lesson begins.
  void comeBack() {
    kill();
    start();
    settle();
    openTopic();
  }

  void openList() {  // of the topic's first activity
    if (shows("list")) {
      touch("list");
      pass(1s);
    }
    touch(all("assets/global_student_print.png").at(0));
    settle(2s);
    pass(2s);
  }
  std::string openWork(const std::string& row) {  // gives its screen
    openList();
    touch(row);
    settle(2s);
    return screen();
  }
  void save() {  // and leave
    touch("creator/save_button.png");
    touch("creator/home_button.png");
    pass(1s);
    EXPECT_EQ(screen(), "topic_contents_layout");
  }
  void grade(const std::string& words) {  // with two stars for everything
    touch("creator/give_feedback.png");
    for (double y : {140.0, 196.0, 252.0}) touch(607, y);
    fill("Feedback", words);
    touch("assets/done.png");
  }

  // Answers the question, and gives what the app then says.
  std::string send(const std::string& control) {
    pass(8s);
    touch(control);
    if (running() && shows("assets/yes.png")) touch("assets/yes.png");
    settle(500ms);
    return toasts().empty() ? "" : toasts().back().substr(0, 40);
  }

  std::string row(const std::string& pupil) {
    return run(
        [](std::string pupil) {
          for (auto& work : worksOn("My_Animal"))
            if (work.username == pupil) return work.status + ", " + work.grade + ", " + work.feedback;
          return ""s;
        },
        "sch001." + pupil);
  }
  void write(const std::string& words) {
    run(
        [](std::string words) {
          creator::arr[0][0].push_back(sample::textOf(words, 100, 100, creator::frame[0][0][0]));
        },
        words);
  }
  std::string words() {  // on the open work's first page
    return run([] {
      std::string all;
      for (auto& element : creator::arr[0][0]) all += element.textstr + " | ";
      return all;
    });
  }

  // From the list and back.
  void make(const std::string& words) {
    openWork("Not Submitted");
    write(words);
    save();
  }
  void answer(const std::string& words) {
    openWork("Submitted");
    grade(words);
    save();
  }
};

void openClass(Device& lena) {
  lena.openClass("owls", "The Owls");
  lena.openTopic();
}
void join(Device& pupil) {
  pupil.joinClass("owls");
  pupil.openTopic();
}

}  // namespace

TEST(Exchange, BringsStarsAndASentenceHome) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia"), tim(cloud, "tim");
  openClass(lena);
  lena.openList();
  EXPECT_TRUE(lena.shows("No student has joined this classroom yet."));
  for (Device* pupil : {&mia, &tim}) join(*pupil);

  EXPECT_EQ(mia.openWork("Not Submitted"), "creator.work_space_small_panel");
  mia.write("a snail");
  mia.settle(31s);  // what she hasn't saved is kept now and then
  mia.comeBack();
  mia.openList();
  cloud.fail({{.service = "storage", .how = "refused"}});
  EXPECT_EQ(mia.send("submitActivity"), "ERROR - Failed to send the activity to t");
  EXPECT_EQ(mia.row("mia"), "");
  cloud.heal();
  EXPECT_EQ(mia.send("submitActivity"), "You have submitted the activity successf");
  EXPECT_TRUE(mia.shows("Submitted"));
  EXPECT_EQ(mia.openWork("Submitted"), "creator.preview_small_panel");
  mia.comeBack();

  cloud.fail({{.service = "storage", .how = "refused"}});
  lena.openList();
  EXPECT_TRUE(lena.shows("Not known"));
  EXPECT_EQ(lena.toasts().back(),
            "ERROR - Failed to fetch all activities of your students. Please try again.");
  lena.comeBack();
  cloud.heal();
  EXPECT_EQ(lena.openWork("Submitted"), "creator.work_space_small_panel");
  EXPECT_TRUE(lena.words().ends_with("a snail | ")) << lena.words();
  lena.grade("Slow & \"steady\" <3");
  EXPECT_EQ(lena.row("mia"), "Submitted, 2, Slow & \"steady\" <3");
  lena.run([] {  // a list that was opened before still brings it
    parseHandlerPBF->checkClassActivity(usersessiondata, "owls", "My_Animal", Json::array());
  });
  lena.settle(31s);
  lena.comeBack();
  lena.openList();
  lena.touch("selectall");
  EXPECT_EQ(lena.send("submit"), "You have successfully submitted feedback");
  EXPECT_EQ(lena.row("mia"), "Teacher Feedback, 2, Slow & \"steady\" <3");
  EXPECT_EQ(lena.send("submit"), "Submit Feedback Failed - You have either");

  mia.openList();
  EXPECT_EQ(mia.send("getTeacherFeedBack"), "You have received teacher feedback for t");
  EXPECT_TRUE(mia.shows("Slow & \"steady\" <3"));
  mia.touch("2");
  EXPECT_TRUE(mia.shows("Overall"));
  mia.touch("assets/close.png");
  EXPECT_EQ(mia.openWork("Teacher Feedback"), "creator.work_space_small_panel");
  mia.write("and a slug");
  mia.save();
  mia.openList();
  EXPECT_EQ(mia.send("submitActivity"), "You have submitted the activity successf");
  EXPECT_EQ(lena.openWork("Submitted"), "creator.work_space_small_panel");
  EXPECT_TRUE(lena.words().ends_with("and a slug | ")) << lena.words();
}

// The last thing that a device did, done again and again while its battery runs out a little later each time.
TEST(Exchange, GetsThroughWhereverTheAppEnds) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  openClass(lena);
  join(mia);
  mia.make("a snail");
  auto send = [](Device& device, const std::string& control, const std::string& wanted) {
    int ends = 0;
    for (; device.row("mia").substr(0, wanted.size()) != wanted && ends < 100; ++ends) {
      device.openList();
      if (control == "submit") device.touch("selectall");
      device.dieAtOperation(4 * ends + 1);  // every row takes more of them than four
      device.send(control);
      if (!device.running()) device.comeBack();
    }
    EXPECT_GT(ends, 1) << control;
    EXPECT_LT(ends, 100) << control;
  };
  send(mia, "submitActivity", "Submitted");
  lena.answer("What a snail!");
  send(lena, "submit", "Teacher Feedback");
  send(mia, "getTeacherFeedBack", "Teacher Feedback, 2");
  EXPECT_EQ(mia.openWork("Teacher Feedback"), "creator.work_space_small_panel");
  EXPECT_TRUE(mia.words().ends_with("a snail | ")) << mia.words();
}

// The battery may run out when a work has arrived and its row isn't written yet.
TEST(Exchange, SendsNothingOverWhatIsNewer) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  openClass(lena);
  join(mia);
  mia.openWork("Not Submitted");
  mia.save();
  mia.openList();
  mia.send("submitActivity");
  mia.run([] { EXPECT_TRUE(PBFGlobalDb.run("DELETE FROM Activities")); });
  lena.answer("What a snail!");
  lena.openList();
  lena.touch("selectall");
  lena.send("submit");

  mia.send("submitActivity");
  EXPECT_EQ(mia.send("getTeacherFeedBack"), "You have received teacher feedback for t");
  mia.openWork("Teacher Feedback");
  mia.write("and a slug");
  mia.save();
  mia.openList();
  mia.send("submitActivity");
  lena.run([] { EXPECT_TRUE(PBFGlobalDb.run("UPDATE Activities SET status = 'Submitted'")); });
  EXPECT_EQ(lena.send("submit"), "There is a newer version of the activity");
  EXPECT_EQ(lena.send("submit"), "There is a newer version of the activity");
  lena.openWork("Submitted");
  EXPECT_TRUE(lena.words().ends_with("and a slug | ")) << lena.words();
}

// What lies in the storage may have come from another tablet of hers.
TEST(Exchange, SendsAWorkUntilItHasArrived) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia"), tablet(cloud, "mia");
  openClass(lena);
  for (Device* device : {&mia, &tablet}) {
    join(*device);
    device->make(device == &mia ? "a snail" : "a slug");
    device->openList();
  }
  EXPECT_EQ(mia.send("submitActivity"), "You have submitted the activity successf");
  for (int step : {1, 2}) {
    cloud.fail({{.service = "storage", .how = "503", .first = step, .count = 1}});
    EXPECT_EQ(tablet.send("submitActivity"), "ERROR - Failed to send the activity to t");
  }
  cloud.heal();
  EXPECT_EQ(tablet.send("submitActivity"), "You have submitted the activity successf");
  lena.openWork("Submitted");
  EXPECT_TRUE(lena.words().ends_with("a slug | ")) << lena.words();
}

}  // namespace app
