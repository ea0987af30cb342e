// lena teaches mia and tim. Each has a device of their own, and they use the real services.
#include <future>

#include "app/course/activity_panel.h"
#include "app/databases.h"
#include "tests/app/classroom/device.h"

namespace app {

TEST(Exchange, BringsStarsAndASentenceHome) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia"), tim(cloud, "tim");
  openClass(lena);
  lena.openList();
  EXPECT_TRUE(lena.shows("No student has joined this classroom yet."));
  for (Device* pupil : {&mia, &tim}) join(*pupil);

  EXPECT_EQ(mia.openWork("Not Submitted"), "creator.work_space_small_panel");
  const std::string fox = "Assets/Animals/Forest/fox.png";  // of a pack that the teacher doesn't have
  mia.run(
      [](std::string fox) {
        creator::arr[0][0].push_back(sample::pictureOf(fox, 100, 100, creator::frame[0][0][0]));
      },
      fox);
  mia.write("a snail");
  mia.settle(31s);  // unsaved changes are kept at intervals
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
  lena.settle();
  EXPECT_TRUE(lena.has("documents/" + fox));
  lena.grade("Slow & \"steady\" <3");
  EXPECT_EQ(lena.row("mia"), "Submitted, 2, Slow & \"steady\" <3");
  lena.run([] {  // a list that was opened earlier still downloads it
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

// File types and orders are recognized by endings, which also occur inside of these names.
TEST(Exchange, BringsStarsToPhuongNguyenAndLeaPrintemps) {
  Cloud cloud;
  Device lena(cloud, "lena");
  openClass(lena);
  for (std::string name : {"pnguyen", "lea_printemps"}) {
    enrol(cloud, name);
    Device pupil(cloud, name);
    joinAndMake(pupil, "a snail");
    EXPECT_EQ(pupil.send("submitActivity"), "You have submitted the activity successf");
    lena.answer("Lovely!");
    EXPECT_EQ(lena.sendAnswers(), "You have successfully submitted feedback");
    EXPECT_EQ(pupil.send("getTeacherFeedBack"), "You have received teacher feedback for t");
  }
}

// Repeats the last operation of a device. Each time the battery runs out a little later.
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
      device.dieAtDiskOperation(4 * ends + 1);  // every row takes more than four operations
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

TEST(Exchange, KeepsWhatAPupilMakesOnTwoTablets) {
  Cloud cloud;
  Device lena(cloud, "lena"), one(cloud, "mia"), two(cloud, "mia");
  openClass(lena);
  makeOnBoth(one, two);
  const std::string sent = "You have submitted the activity successf", answered = "You have received teacher",
                    ask = "getTeacherFeedBack", handIn = "submitActivity";
  const struct {
    Device& device;
    std::string does, says, one, two;
  } day[] = {
      {one, handIn, sent, "Submitted, NA, NA: snail", ": slug"},
      {lena, "What a snail!", "You have successfully", "Submitted, NA, NA: snail", ": slug"},
      {two, handIn, "Your teacher has already answered", "Submitted, NA, NA: snail",
       "Teacher Feedback, 2, What a snail!: slug"},
      {two, handIn, sent, "Submitted, NA, NA: snail", "Submitted, 2, What a snail!: slug"},
      {one, ask, "Your teacher has not sent", "Submitted, NA, NA: snail",
       "Submitted, 2, What a snail!: slug"},
      {lena, "Slow & slimy", "You have successfully", "Submitted, NA, NA: snail",
       "Submitted, 2, What a snail!: slug"},
      {one, ask, "Your teacher has answered another versio", "Teacher Feedback, 2, Slow & slimy: slug",
       "Submitted, 2, What a snail!: slug"},
      {two, ask, answered, "Teacher Feedback, 2, Slow & slimy: slug",
       "Teacher Feedback, 2, Slow & slimy: slug"},
  };
  for (auto& step : day) {
    if (&step.device == &lena) lena.answer(step.does);
    const std::string said = &step.device == &lena ? lena.sendAnswers() : step.device.send(step.does);
    EXPECT_EQ(said.substr(0, step.says.size()), step.says) << step.does;
    EXPECT_EQ(one.work(), step.one) << step.does;
    EXPECT_EQ(two.work(), step.two) << step.does;
    if (&step != &day[2]) continue;
    two.touch("2");  // the grade is in her own book, too
    EXPECT_TRUE(two.shows("assets/stars/2.png"));
    two.touch("assets/close.png");
  }
  EXPECT_FALSE(two.has("documents/Project/sch001.mia/My_Animal/arr.xml"));
  one.end();
  one.start();
  one.settle();
  one.touch("assets/create.png");
  one.settle(1s);
  one.touch("creator/open_button.png");  // her own books
  one.settle(1s);
  EXPECT_TRUE(one.shows("Not Uploaded"));
  one.touch("My animal");
  one.settle(2s);
  EXPECT_TRUE(one.words().ends_with("a snail | ")) << one.words();
}

TEST(Exchange, PrintsTheCoursesPagesFromEveryTablet) {
  Cloud cloud;
  Device lena(cloud, "lena"), one(cloud, "mia"), two(cloud, "mia");
  openClass(lena);
  for (auto& [tablet, fetched] : {std::pair(&one, 9h), {&two, 10h}}) {
    join(*tablet);
    tablet->openList();
    const std::string pages = tablet->folder() + "/documents/sch001.mia_owls/My_Animal/arr.xml";
    std::filesystem::last_write_time(pages, std::filesystem::last_write_time(pages) - fetched);
    EXPECT_EQ(tablet->send("hardcopy"), "Thank you for submitting the activity fo");
  }
}

// The work is handed in at school, and the answer is read at home.
TEST(Exchange, BringsTheStarsToEveryTablet) {
  Cloud cloud;
  Device lena(cloud, "lena"), one(cloud, "mia"), two(cloud, "mia"), three(cloud, "mia");
  openClass(lena);
  makeOnBoth(one, two);
  join(three);
  EXPECT_EQ(one.send("hardcopy"), "Thank you for submitting the activity fo");
  three.openList();
  const std::string isElsewhere = "Your work is on another tablet. Please t";
  EXPECT_EQ(three.send("hardcopy"), isElsewhere);
  change(cloud, "DELETE FROM files WHERE key LIKE '%_print.zip'");
  one.send("submitActivity");
  for (Device* home : {&two, &three}) {
    home->openList();
    EXPECT_TRUE(home->shows("Submitted before"));
    EXPECT_EQ(home->send("getTeacherFeedBack"), "Your teacher has not sent the feedback o");
  }
  EXPECT_EQ(three.send("hardcopy"), isElsewhere);
  lena.answer("What a snail!");
  lena.sendAnswers();
  for (Device* home : {&two, &three}) {
    EXPECT_EQ(home->send("getTeacherFeedBack"), "You have received teacher feedback for t");
    EXPECT_EQ(home->work(), "Teacher Feedback, 2, What a snail!: snail");
  }
  // The rows on this tablet are lost, but her work is still here.
  three.run([] { EXPECT_TRUE(userTable(ActivityTableName).run("DELETE FROM " + ActivityTableName)); });
  three.openList();
  EXPECT_EQ(three.send("hardcopy"), "Thank you for submitting the activity fo");
  EXPECT_NE(two.read("documents/Project/sch001.mia/My_Animal/arr.xml").find("a slug"), std::string::npos);
  EXPECT_FALSE(three.has("documents/Project/sch001.mia/My_Animal/arr.xml"));  // she had made nothing there
}

// A child with one tablet, whose teacher has corrected a word.
TEST(Exchange, TellsOfAnotherTabletOnlyWhenThereIsOne) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  openClass(lena);
  joinAndMake(mia, "a snail");
  auto correct = [&] {
    mia.send("submitActivity");
    lena.openWork("Submitted");
    lena.write("with a house");
    lena.grade("What a snail!");
    lena.save();
    lena.openList();
  };
  auto read = [&] {
    mia.send("getTeacherFeedBack");
    EXPECT_EQ(mia.row("mia"), "Teacher Feedback, 2, What a snail!");
    return mia.toasts().back().substr(53);
  };
  correct();
  lena.touch("selectall");
  lena.send("submit");
  EXPECT_EQ(read(), " Please close this My Activity page and open it again.");

  mia.openWork("Teacher Feedback");
  mia.write("of its own");
  mia.save();
  mia.openList();
  correct();
  lena.run([] {  // like older apps, which don't send the version that they have read
    pack({{documents / "sch001.lena_owls/My_Animal/sch001.mia", "sch001.mia.zip"}}, isWorkFile, "", [] {
      parseHandlerPBF->uploadTeacherFeedbackForActivity(
          usersessiondata, "owls", "My_Animal", Json::array({{{"studentactivityfile", "sch001.mia.zip"}}}));
    });
  });
  lena.settle();
  EXPECT_EQ(read(), " The version from this tablet is in \"Open Existing Book\".");
}

// The teacher has graded the snail, but not sent the grade, when the other tablet hands in a slug.
TEST(Exchange, SendsNoAnswerWithAWorkThatNobodyHasRead) {
  Cloud cloud;
  Device lena(cloud, "lena"), one(cloud, "mia"), two(cloud, "mia");
  openClass(lena);
  makeOnBoth(one, two);
  EXPECT_EQ(one.send("submitActivity"), "You have submitted the activity successf");
  lena.answer("What a snail!");
  lena.openList();
  lena.touch("selectall");
  for (int step : {1, 2, 3}) {  // the lookup, the download and the upload
    cloud.fail({{.service = "storage", .how = "503", .first = step, .count = 1}});
    EXPECT_EQ(two.send("submitActivity"), "ERROR - Failed to send the activity to t");
  }
  cloud.heal();
  EXPECT_EQ(two.send("submitActivity"), "You have submitted the activity successf");
  EXPECT_EQ(lena.send("submit"), "There is a newer version of the activity");
  EXPECT_EQ(lena.sendAnswers(), "Submit Feedback Failed - You have either");
  EXPECT_EQ(lena.row("mia"), "Submitted, NA, What a snail!");
  lena.openWork("Submitted");
  EXPECT_TRUE(lena.words().ends_with("a slug | ")) << lena.words();
}

// The list shows the works on the device immediately. A newer work is downloaded while the teacher reads the
// older one.
TEST(Exchange, ChangesNoWorkInATeachersHands) {
  Cloud cloud;
  Device lena(cloud, "lena"), one(cloud, "mia"), two(cloud, "mia");
  openClass(lena);
  makeOnBoth(one, two);
  one.send("submitActivity");
  lena.openList();
  lena.touch("list");
  lena.advance(1s);
  two.send("submitActivity");
  lena.touch(lena.findAll("assets/global_student_print.png").at(0));
  lena.advance(1s);  // the reply hasn't arrived yet
  lena.touch("Mia Okoro");
  lena.advance(1s);
  lena.settle(1s);
  EXPECT_TRUE(lena.words().ends_with("a snail | ")) << lena.words();
  lena.grade("What a snail!");
  lena.save();
  lena.openList();
  EXPECT_EQ(lena.row("mia"), "Submitted, NA, What a snail!");
  lena.openWork("Submitted");
  EXPECT_TRUE(lena.words().ends_with("a slug | ")) << lena.words();
}

// The other tablet has looked up the version in the storage, but not uploaded its work yet.
TEST(Exchange, KeepsAnAnswerThatComesWhileAPupilHandsIn) {
  Cloud cloud;
  Device lena(cloud, "lena"), one(cloud, "mia"), two(cloud, "mia");
  openClass(lena);
  makeOnBoth(one, two);
  one.send("submitActivity");
  lena.answer("What a snail!");
  cloud.fail({{.service = "storage", .path = "sch001.mia.zip", .how = "wait", .first = 2, .count = 1}});
  auto said = std::async(std::launch::async, [&] { return two.send("submitActivity"); });
  EXPECT_TRUE(waitUntil([&] { return cloud.hasHeldRequest(); }));
  EXPECT_EQ(lena.sendAnswers(), "You have successfully submitted feedback");
  cloud.heal();
  EXPECT_EQ(said.get(), "ERROR - Failed to send the activity to t");
  two.send("submitActivity");
  EXPECT_EQ(two.work(), "Teacher Feedback, 2, What a snail!: slug");
}

// The services don't answer when the list is opened first, but they do when it is opened again.
TEST(Exchange, WaitsForNoListThatIsClosed) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  openClass(lena);
  joinAndMake(mia, "a snail");
  mia.send("submitActivity");
  lena.answer("What a snail!");
  cloud.fail({{.service = "web", .path = "/query", .how = "silent", .count = 1}});
  for (int times = 1; times <= 2; ++times) {
    lena.touch(lena.findAll("assets/global_student_print.png").at(0));
    lena.advance(1s);
    if (times == 1) lena.touch("list");
    lena.advance(1s);
  }
  EXPECT_TRUE(lena.handleRepliesUntil(
      [&] { return !lena.shows("Loading status of all the students for this activity ... "); }));
  lena.touch("selectall");
  lena.touch("submit");
  EXPECT_TRUE(lena.shows("assets/yes.png"));
  lena.kill();  // it would continue to wait for the first reply
}

// From then on, her works are exchanged under the new name.
TEST(Exchange, FindsAPupilWhomTheDeskHasGivenAnotherName) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  openClass(lena);
  joinAndMake(mia, "a snail");
  mia.send("submitActivity");
  lena.openList();
  cloud.adminCommand({"set", "Students1", "sch001.mia", "username=sch001.mimi", "password=sunny-days"});
  lena.openList();
  lena.comeBack();
  lena.answer("What a snail!");
  EXPECT_EQ(lena.sendAnswers(), "You have successfully submitted feedback");
  EXPECT_EQ(lena.row("mimi"), "Teacher Feedback, 2, What a snail!");

  mia.signIn("sch001.mimi", "sunny-days");
  mia.openTopic();
  mia.openList();
  mia.send("submitActivity");
  EXPECT_EQ(mia.row("mimi"), "Teacher Feedback, 2, What a snail!");
}

TEST(Exchange, ShowsEveryWorkOfALargeClass) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  openClass(lena);
  joinAndMake(mia, "a snail");
  mia.send("submitActivity");
  change(cloud,
         "WITH RECURSIVE numbers(n) AS (SELECT 100 UNION ALL SELECT n + 1 FROM numbers WHERE n < 199) "
         "INSERT INTO files SELECT bucket, replace(key, '.mia', '.ali' || n), file, size, etag, "
         "modified, owner FROM files, numbers WHERE key LIKE '%.mia.zip'");
  lena.openList();
  EXPECT_TRUE(lena.shows("Submitted"));
}

// The teacher's other tablet has deleted the class meanwhile, and created a new one with its code.
TEST(Exchange, BringsWhatATeacherHasWrittenIntoAClassThatWasOpenedAnew) {
  Cloud cloud;
  Device lena(cloud, "lena"), other(cloud, "lena"), mia(cloud, "mia"), tim(cloud, "tim");
  openClass(lena);
  joinAndMake(mia, "a snail");
  joinAndMake(tim, "a slug");
  for (Device* pupil : {&mia, &tim})
    EXPECT_EQ(pupil->send("submitActivity").substr(0, 18), "You have submitted");
  lena.openWork("Mia Okoro");
  lena.grade("What a snail!");
  lena.save();
  lena.openWork("Tim Berg");
  other.closeClass("The Owls");
  other.openClass("owls", "The New Owls");
  lena.grade("What a slug!");  // she continues in the old class
  lena.save();
  EXPECT_EQ(mia.send("getTeacherFeedBack"), "Your teacher has closed this class. Your");
  for (Device* pupil : {&mia, &tim}) {
    pupil->leaveTopic();
    pupil->joinClass("owls");
    pupil->openTopic("The New Owls");
    pupil->openList();
    EXPECT_TRUE(pupil->shows("Not Submitted"));
    EXPECT_EQ(pupil->send("submitActivity").substr(0, 18), "You have submitted");
  }

  lena.openList();
  EXPECT_EQ(lena.toasts().back().substr(0, 47), "You have opened this class again on another dev");
  EXPECT_EQ(lena.screen(), "topics_layout");
  lena.fetchNoPacks();
  lena.touch("Animals");
  lena.settle(1s);
  lena.openList();
  lena.touch("selectall");
  cloud.fail({{.service = "storage", .how = "refused"}});
  EXPECT_EQ(lena.send("submit"), "ERROR - Failed to send the feedback to s");
  cloud.heal();
  for (auto pupil : {"mia", "tim"}) EXPECT_FALSE(lena.has("documents/sch001."s + pupil + ".zip"));
  EXPECT_EQ(lena.sendAnswers(), "You have successfully submitted feedback");
  for (Device* pupil : {&mia, &tim})
    EXPECT_EQ(pupil->send("getTeacherFeedBack").substr(0, 17), "You have received");
  EXPECT_EQ(mia.work(), "Teacher Feedback, 2, What a snail!: snail");
  EXPECT_EQ(tim.row("tim"), "Teacher Feedback, 2, What a slug!");
}

// Replaces the class by a new one, which the pupil joins.
static void recreateClass(Device& teacher, Device& pupil) {
  teacher.closeClass("The Owls");
  teacher.openClass("owls", "The New Owls");
  pupil.leaveTopic();
  pupil.joinClass("owls");
  pupil.openTopic("The New Owls");
  pupil.openList();
}

// This feedback is only in the row of her list.
TEST(Exchange, BringsWordsAboutAnOlderVersionIntoAClassThatWasOpenedAnew) {
  Cloud cloud;
  Device lena(cloud, "lena"), other(cloud, "lena"), mia(cloud, "mia"), second(cloud, "mia");
  openClass(lena);
  joinAndMake(mia, "a snail");
  mia.send("submitActivity");
  lena.openWork("Mia Okoro");
  lena.grade("What a snail!");
  lena.save();
  joinAndMake(second, "a slug");
  second.send("submitActivity");
  lena.openList();
  EXPECT_EQ(lena.row("mia"), "Submitted, NA, What a snail!");

  recreateClass(other, second);
  EXPECT_EQ(second.send("submitActivity").substr(0, 18), "You have submitted");
  lena.openList();
  EXPECT_EQ(lena.screen(), "topics_layout");
  lena.fetchNoPacks();
  lena.touch("Animals");
  lena.settle(1s);
  lena.openList();
  EXPECT_EQ(lena.row("mia"), "Submitted, NA, What a snail!");
}

// The pupil hands in a work, and the teacher answers it. The pupil hasn't read the answer yet.
static void exchangeSnail(Device& teacher, Device& pupil) {
  openClass(teacher);
  joinAndMake(pupil, "a snail");
  pupil.send("submitActivity");
  teacher.answer("What a snail!");
  teacher.sendAnswers();
}

// The work is handed in unchanged, and its old answer doesn't count in the new class.
TEST(Exchange, HandsInAgainWhatAnOlderClassHasAnswered) {
  Cloud cloud;
  Device lena(cloud, "lena"), other(cloud, "lena"), mia(cloud, "mia");
  exchangeSnail(lena, mia);
  EXPECT_EQ(mia.send("getTeacherFeedBack"), "You have received teacher feedback for t");
  recreateClass(other, mia);
  EXPECT_EQ(mia.send("submitActivity"), "You have submitted the activity successf");
  lena.openList();
  lena.openTopic("The New Owls");
  lena.openList();
  EXPECT_EQ(lena.row("mia"), "Submitted, NA, NA");
}

// Feedback that she has sent under her old name doesn't count as unsent.
TEST(Exchange, ShowsATeacherWithANewNameNoOldAnswerBesideANewWork) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  exchangeSnail(lena, mia);
  mia.send("getTeacherFeedBack");
  mia.improve("a slug");
  mia.send("submitActivity");
  cloud.adminCommand({"set", "Teachers1", "sch001.lena", "username=sch001.lina", "password=sunny-days"});
  lena.kill();
  lena.start();
  lena.signIn("sch001.lina", "sunny-days");
  lena.openTopic();
  lena.openList();
  EXPECT_EQ(lena.row("mia"), "Submitted, NA, NA");
}

// The services were restored from a backup that is older than the work, or older than its improved version.
TEST(Exchange, HandsInAgainWhatTheServicesHaveLost) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  exchangeSnail(lena, mia);
  change(cloud, "DELETE FROM files WHERE key LIKE '%.mia.zip'");
  EXPECT_EQ(mia.send("getTeacherFeedBack"), "What you have handed in is not there any");
  EXPECT_EQ(mia.send("submitActivity"), "You have submitted the activity successf");
  lena.openList();
  EXPECT_EQ(lena.row("mia"), "Submitted, 2, What a snail!") << "she has to write nothing again";
  lena.sendAnswers();
  EXPECT_EQ(mia.send("getTeacherFeedBack"), "You have received teacher feedback for t");

  const std::string files = cloud.folder() + "/files", backup = cloud.folder() + "/backup";
  constexpr auto missing =
      std::filesystem::copy_options::recursive | std::filesystem::copy_options::skip_existing;
  change(cloud, "CREATE TABLE backup AS SELECT * FROM files");
  std::filesystem::copy(files, backup, missing);
  mia.improve("a slug");
  mia.send("submitActivity");
  change(cloud, "INSERT OR REPLACE INTO files SELECT * FROM backup");
  std::filesystem::copy(backup, files, missing);
  EXPECT_EQ(mia.send("getTeacherFeedBack"), "What you have handed in is not there any");
  EXPECT_EQ(mia.work(), "Teacher Feedback, 2, What a snail!: snail: slug");
  EXPECT_EQ(mia.send("submitActivity"), "You have submitted the activity successf");
}

// The reply to the first tablet's upload was lost. So this tablet hands in the work again, after the pupil
// has read the answer on the other one and continued there.
TEST(Exchange, BringsASecondAnswerToAnOlderVersion) {
  Cloud cloud;
  Device lena(cloud, "lena"), one(cloud, "mia"), two(cloud, "mia");
  openClass(lena);
  joinAndMake(one, "a snail");
  cloud.fail({{.service = "storage", .path = "sch001.mia.zip", .how = "lost", .first = 2}});
  EXPECT_EQ(one.send("submitActivity"), "ERROR - Failed to send the activity to t");
  cloud.heal();
  lena.answer("What a snail!");
  lena.sendAnswers();
  join(two);
  two.openList();
  two.send("getTeacherFeedBack");
  two.improve("a slug");
  for (Device* tablet : {&two, &one})
    EXPECT_EQ(tablet->send("submitActivity"), "You have submitted the activity successf");
  lena.answer("Slow & slimy");
  lena.sendAnswers();
  EXPECT_EQ(two.send("getTeacherFeedBack"), "Your teacher has answered another versio");
  EXPECT_EQ(two.work(), "Teacher Feedback, 2, Slow & slimy: snail");
}

// She has read the answer and continued, but her new list has no row for it.
TEST(Exchange, BringsTheStarsOnceMoreToAPupilWithANewName) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  exchangeSnail(lena, mia);
  mia.send("getTeacherFeedBack");
  mia.improve("a slug");
  cloud.adminCommand({"set", "Students1", "sch001.mia", "username=sch001.mimi", "password=sunny-days"});
  mia.signIn("sch001.mimi", "sunny-days");
  mia.openTopic();
  mia.openList();
  EXPECT_EQ(mia.send("getTeacherFeedBack"), "You have received teacher feedback for t");
  EXPECT_EQ(mia.row("mimi"), "Teacher Feedback, 2, What a snail!");
}

// On a full disk, the messages have to match the list.
TEST(Exchange, TellsTheTruthOnAFullDisk) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  openClass(lena);
  joinAndMake(mia, "a snail");
  auto fill = [&](const std::string& size) {  // her quota in the storage
    change(cloud, "INSERT OR REPLACE INTO files (bucket, key, file, size, owner) SELECT '', 'much', '', " +
                      size + ", objectId FROM objects WHERE class = 'Students1' AND username = 'sch001.mia'");
  };
  fill("2e9");
  mia.send("submitActivity");
  EXPECT_EQ(mia.toasts().back(),
            "ERROR - Failed to send the activity to teacher. Your account is full: you have already sent "
            "2 GB.");
  fill("0");
  auto send = [](Device& device, const std::string& control, const std::string& wanted) {
    int faults = 0;
    for (bool isThere = false; !isThere && faults < 100; ++faults) {
      device.openList();
      if (control == "submit") device.touch("selectall");
      device.failDiskOperation(3 * faults + 1);
      const std::string said = device.send(control);
      isThere = device.row("mia").starts_with(wanted);
      EXPECT_EQ(said.starts_with("You have"), isThere) << control << " " << faults << ": " << said;
      EXPECT_TRUE(isThere || device.toasts().back().find("free some space") != std::string::npos) << said;
      device.clearDiskFault();
    }
    EXPECT_GT(faults, 1) << control;
    EXPECT_LT(faults, 100) << control;
  };
  send(mia, "submitActivity", "Submitted");
  int faults = 0;
  for (; lena.row("mia").empty() && faults < 100; ++faults) {
    lena.fillDiskAtOperation(3 * faults + 1);
    lena.openList();
    for (auto untrue : {"Not Submitted", "No student has joined this classroom yet."})
      EXPECT_FALSE(lena.shows(untrue)) << faults;
    EXPECT_TRUE(lena.shows("Submitted") || lena.toasts().back().find("free some space") != std::string::npos);
    lena.clearDiskFault();
  }
  EXPECT_GT(faults, 1);
  lena.openWork("Submitted");
  lena.rate("What a snail!");
  faults = 0;
  for (bool isGraded = false; !isGraded && faults < 100; ++faults) {
    lena.failDiskOperation(faults + 1);
    lena.touch("assets/done.png");
    lena.clearDiskFault();
    isGraded = lena.row("mia") == "Submitted, 2, What a snail!";
    EXPECT_EQ(lena.shows("assets/done.png"), !isGraded) << faults;
  }
  EXPECT_GT(faults, 1);
  lena.save();
  send(lena, "submit", "Teacher Feedback");
  send(mia, "getTeacherFeedBack", "Teacher Feedback, 2, What a snail!");
}

}  // namespace app
