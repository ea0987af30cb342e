// Lena teaches Mia and Tim. Each of them has one or more tablets, and all tablets use the real services.
#include <future>

#include "app/course/activity_panel.h"
#include "app/databases.h"
#include "tests/app/classroom/device.h"

namespace app {

TEST(Exchange, DeliversWorksAndTheirFeedback) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia"), tim(cloud, "tim");
  createClass(lena);
  lena.openList();
  EXPECT_TRUE(lena.shows("No student has joined this classroom yet."));
  for (Device* pupil : {&mia, &tim}) join(*pupil);

  EXPECT_EQ(mia.openWork("Not Submitted"), "creator.work_space_small_panel");
  // The teacher's tablet doesn't have this picture yet.
  const std::string fox = "Assets/Animals/Forest/fox.png";
  mia.run(
      [](std::string fox) {
        creator::arr[0][0].push_back(sample::pictureOf(fox, 100, 100, creator::frame[0][0][0]));
      },
      fox);
  mia.addText("a snail");
  mia.settle(31s);  // the autosave runs every 30 seconds
  mia.restartAndOpenTopic();
  mia.openList();
  // "garbage" and "page" are like the page of a school's web filter. The second request is the upload.
  for (auto [how, first] : {std::pair("refused", 1), {"garbage", 1}, {"page", 2}}) {
    cloud.fail({{.service = "storage", .how = how, .first = first}});
    EXPECT_EQ(mia.send("submitActivity"), "ERROR - Failed to send the activity to t") << how;
    EXPECT_EQ(mia.row("mia"), "") << how;
  }
  cloud.heal();
  EXPECT_EQ(mia.send("submitActivity"), "You have submitted the activity successf");
  EXPECT_TRUE(mia.shows("Submitted"));
  EXPECT_EQ(mia.openWork("Submitted"), "creator.preview_small_panel");
  mia.restartAndOpenTopic();

  for (auto [path, how] : {std::pair("", "refused"), {"sch001.mia.zip", "garbage"}}) {
    cloud.fail({{.service = "storage", .path = path, .how = how}});
    lena.openList();
    EXPECT_TRUE(lena.shows("Not known")) << how;
    EXPECT_EQ(lena.toasts().back(),
              "ERROR - Failed to fetch all activities of your students. Please try again.");
    lena.restartAndOpenTopic();
  }
  cloud.heal();
  EXPECT_EQ(lena.openWork("Submitted"), "creator.work_space_small_panel");
  EXPECT_TRUE(lena.pageTexts().ends_with("a snail | ")) << lena.pageTexts();
  lena.settle();
  EXPECT_TRUE(lena.has("documents/" + fox));
  lena.grade("Slow & \"steady\" <3");
  EXPECT_EQ(lena.row("mia"), "Submitted, 2, Slow & \"steady\" <3");
  // A slow download may bring the same work again after the teacher has graded it. She must not lose her
  // grade. The empty array says that this tablet has no works yet, so it downloads all of them.
  lena.run([] { parseHandlerPBF->checkClassActivity(usersessiondata, "owls", "My_Animal", Json::array()); });
  lena.settle(31s);
  lena.restartAndOpenTopic();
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
  mia.addText("and a slug");
  mia.saveAndLeave();
  mia.openList();
  EXPECT_EQ(mia.send("submitActivity"), "You have submitted the activity successf");
  EXPECT_EQ(lena.openWork("Submitted"), "creator.work_space_small_panel");
  EXPECT_TRUE(lena.pageTexts().ends_with("and a slug | ")) << lena.pageTexts();
}

// Names of pictures end in "png", and names of print orders in "_print". These names of pupils contain the
// same letters.
TEST(Exchange, AcceptsNamesThatContainFileEndings) {
  Cloud cloud;
  Device lena(cloud, "lena");
  createClass(lena);
  for (std::string name : {"pnguyen", "lea_printemps"}) {
    addPupil(cloud, name);
    Device pupil(cloud, name);
    joinAndCreateWork(pupil, "a snail");
    EXPECT_EQ(pupil.send("submitActivity"), "You have submitted the activity successf");
    lena.answer("Lovely!");
    EXPECT_EQ(lena.sendAnswers(), "You have successfully submitted feedback");
    EXPECT_EQ(pupil.send("getTeacherFeedBack"), "You have received teacher feedback for t");
    // These accounts have no full name. The teacher's name must not appear in its place.
    const std::string book = pupil.read("documents/sch001." + name + "_owls/My_Animal/My_Animal.xml");
    EXPECT_NE(book.find("Lovely!"), book.npos);
    EXPECT_EQ(book.find("Lena"), book.npos);
  }
}

// Repeats each operation of a device until it succeeds. Each time the battery runs out a little later.
TEST(Exchange, CanBeRepeatedWhereverTheAppWasKilled) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  createClass(lena);
  join(mia);
  mia.createWork("a snail");
  auto send = [](Device& device, const std::string& control, const std::string& expectedRow) {
    int tries = 0;
    for (; !device.row("mia").starts_with(expectedRow) && tries < 100; ++tries) {
      device.openList();
      if (control == "submit") device.touch("selectall");
      // Each time the app dies 4 disk operations later. Saving a row takes more than 4 operations, so the app
      // also dies in the middle of that.
      device.dieAtDiskOperation(4 * tries + 1);
      device.send(control);
      if (!device.running()) device.restartAndOpenTopic();
    }
    EXPECT_GT(tries, 1) << control;
    EXPECT_LT(tries, 100) << control;
  };
  send(mia, "submitActivity", "Submitted");
  lena.answer("What a snail!");
  send(lena, "submit", "Teacher Feedback");
  send(mia, "getTeacherFeedBack", "Teacher Feedback, 2");
  EXPECT_EQ(mia.openWork("Teacher Feedback"), "creator.work_space_small_panel");
  EXPECT_TRUE(mia.pageTexts().ends_with("a snail | ")) << mia.pageTexts();
}

TEST(Exchange, KeepsAPupilsDifferentWorksOnTwoTablets) {
  Cloud cloud;
  Device lena(cloud, "lena"), tablet1(cloud, "mia"), tablet2(cloud, "mia");
  createClass(lena);
  createWorksOnBoth(tablet1, tablet2);
  const std::string submitted = "You have submitted the activity successf",
                    received = "You have received teacher", fetch = "getTeacherFeedBack",
                    submit = "submitActivity";
  const struct {
    Device& device;
    std::string action, message;   // for the teacher, `action` is her feedback
    std::string tablet1, tablet2;  // the state of both tablets afterwards
  } steps[] = {
      {tablet1, submit, submitted, "Submitted, NA, NA: snail", ": slug"},
      {lena, "What a snail!", "You have successfully", "Submitted, NA, NA: snail", ": slug"},
      {tablet2, submit, "Your teacher has already answered", "Submitted, NA, NA: snail",
       "Teacher Feedback, 2, What a snail!: slug"},
      {tablet2, submit, submitted, "Submitted, NA, NA: snail", "Submitted, 2, What a snail!: slug"},
      {tablet1, fetch, "Your teacher has not sent", "Submitted, NA, NA: snail",
       "Submitted, 2, What a snail!: slug"},
      {lena, "Slow & slimy", "You have successfully", "Submitted, NA, NA: snail",
       "Submitted, 2, What a snail!: slug"},
      {tablet1, fetch, "Your teacher has answered another versio", "Teacher Feedback, 2, Slow & slimy: slug",
       "Submitted, 2, What a snail!: slug"},
      {tablet2, fetch, received, "Teacher Feedback, 2, Slow & slimy: slug",
       "Teacher Feedback, 2, Slow & slimy: slug"},
  };
  for (auto& step : steps) {
    if (&step.device == &lena) lena.answer(step.action);
    const std::string message = &step.device == &lena ? lena.sendAnswers() : step.device.send(step.action);
    EXPECT_EQ(message.substr(0, step.message.size()), step.message) << step.action;
    EXPECT_EQ(tablet1.summary(), step.tablet1) << step.action;
    EXPECT_EQ(tablet2.summary(), step.tablet2) << step.action;
    if (&step != &steps[2]) continue;
    // A touch on the grade shows its stars. The app reads them from the file of the pupil's work, so the
    // grade has to be there, too.
    tablet2.touch("2");
    EXPECT_TRUE(tablet2.shows("assets/stars/2.png"));
    tablet2.touch("assets/close.png");
  }
  EXPECT_FALSE(tablet2.has("documents/Project/sch001.mia/My_Animal/arr.xml"));
  tablet1.end();
  tablet1.start();
  tablet1.settle();
  tablet1.touch("assets/create.png");
  tablet1.settle(1s);
  tablet1.touch("creator/open_button.png");  // the pupil's own books
  tablet1.settle(1s);
  EXPECT_TRUE(tablet1.shows("Not Uploaded"));
  tablet1.touch("My animal");
  tablet1.settle(2s);
  EXPECT_TRUE(tablet1.pageTexts().ends_with("a snail | ")) << tablet1.pageTexts();
}

TEST(Exchange, AcceptsAnOrderOfTheUneditedPagesFromEveryTablet) {
  Cloud cloud;
  Device lena(cloud, "lena"), tablet1(cloud, "mia"), tablet2(cloud, "mia");
  createClass(lena);
  for (auto& [tablet, fetched] : {std::pair(&tablet1, 9h), {&tablet2, 10h}}) {
    join(*tablet);
    tablet->openList();
    const std::string pages = tablet->folder() + "/documents/sch001.mia_owls/My_Animal/arr.xml";
    std::filesystem::last_write_time(pages, std::filesystem::last_write_time(pages) - fetched);
    EXPECT_EQ(tablet->send("hardcopy"), "Thank you for submitting the activity fo");
  }
}

// The work is handed in at school, and the answer is read at home.
TEST(Exchange, DeliversFeedbackToEveryTablet) {
  Cloud cloud;
  Device lena(cloud, "lena"), tablet1(cloud, "mia"), tablet2(cloud, "mia"), tablet3(cloud, "mia");
  createClass(lena);
  createWorksOnBoth(tablet1, tablet2);
  join(tablet3);
  EXPECT_EQ(tablet1.send("hardcopy"), "Thank you for submitting the activity fo");
  tablet3.openList();
  const std::string onAnotherTablet = "Your work is on another tablet. Please t";
  EXPECT_EQ(tablet3.send("hardcopy"), onAnotherTablet);
  changeDatabase(cloud, "DELETE FROM files WHERE key LIKE '%_print.zip'");
  tablet1.send("submitActivity");
  for (Device* home : {&tablet2, &tablet3}) {
    home->openList();
    EXPECT_TRUE(home->shows("Submitted before"));
    EXPECT_EQ(home->send("getTeacherFeedBack"), "Your teacher has not sent the feedback o");
  }
  EXPECT_EQ(tablet3.send("hardcopy"), onAnotherTablet);
  lena.answer("What a snail!");
  lena.sendAnswers();
  for (Device* home : {&tablet2, &tablet3}) {
    EXPECT_EQ(home->send("getTeacherFeedBack"), "You have received teacher feedback for t");
    EXPECT_EQ(home->summary(), "Teacher Feedback, 2, What a snail!: snail");
  }
  // The rows of the pupil's list are lost, but her work is still on the tablet.
  tablet3.run([] { EXPECT_TRUE(userTable(ActivityTableName).run("DELETE FROM " + ActivityTableName)); });
  tablet3.openList();
  EXPECT_EQ(tablet3.send("hardcopy"), "Thank you for submitting the activity fo");
  // The second tablet had a different work, which the answer has replaced. That work is now a separate book.
  // The third tablet had no work of its own.
  EXPECT_NE(tablet2.read("documents/Project/sch001.mia/My_Animal/arr.xml").find("a slug"), std::string::npos);
  EXPECT_FALSE(tablet3.has("documents/Project/sch001.mia/My_Animal/arr.xml"));
}

// The pupil has only one tablet, and her teacher has added words to the work.
TEST(Exchange, MentionsNoOtherVersionToAPupilWithOneTablet) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  createClass(lena);
  joinAndCreateWork(mia, "a snail");
  auto correct = [&] {
    mia.send("submitActivity");
    lena.openWork("Submitted");
    lena.addText("with a house");
    lena.grade("What a snail!");
    lena.saveAndLeave();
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
  mia.addText("of its own");
  mia.saveAndLeave();
  mia.openList();
  correct();
  // Sends an answer like an older app: it doesn't tell which version of the work the teacher has read.
  lena.run([] {
    pack({{documents / "sch001.lena_owls/My_Animal/sch001.mia", "sch001.mia.zip"}}, isWorkFile, "", [] {
      parseHandlerPBF->uploadTeacherFeedbackForActivity(
          usersessiondata, "owls", "My_Animal", Json::array({{{"studentactivityfile", "sch001.mia.zip"}}}));
    });
  });
  lena.settle();
  EXPECT_EQ(read(), " The version from this tablet is in \"Open Existing Book\".");
}

// The teacher has graded a work, but not sent the grade yet. Then the pupil hands in a different work from
// her second tablet.
TEST(Exchange, SendsNoFeedbackWithAWorkThatTheTeacherHasNotRead) {
  Cloud cloud;
  Device lena(cloud, "lena"), tablet1(cloud, "mia"), tablet2(cloud, "mia");
  createClass(lena);
  createWorksOnBoth(tablet1, tablet2);
  EXPECT_EQ(tablet1.send("submitActivity"), "You have submitted the activity successf");
  lena.answer("What a snail!");
  lena.openList();
  lena.touch("selectall");
  // The storage has the work from the first tablet. So the second tablet sends three requests to the storage:
  // it looks up the stored version, downloads it, and uploads its own. Each of them fails once.
  for (int step : {1, 2, 3}) {
    cloud.fail({{.service = "storage", .how = "503", .first = step, .count = 1}});
    EXPECT_EQ(tablet2.send("submitActivity"), "ERROR - Failed to send the activity to t");
  }
  cloud.heal();
  EXPECT_EQ(tablet2.send("submitActivity"), "You have submitted the activity successf");
  EXPECT_EQ(lena.send("submit"), "There is a newer version of the activity");
  EXPECT_EQ(lena.sendAnswers(), "Submit Feedback Failed - You have either");
  EXPECT_EQ(lena.row("mia"), "Submitted, NA, What a snail!");
  lena.openWork("Submitted");
  EXPECT_TRUE(lena.pageTexts().ends_with("a slug | ")) << lena.pageTexts();
}

// The list shows the works on the device immediately. A newer work is downloaded while the teacher reads the
// older one.
TEST(Exchange, ChangesNoWorkThatTheTeacherHasOpen) {
  Cloud cloud;
  Device lena(cloud, "lena"), tablet1(cloud, "mia"), tablet2(cloud, "mia");
  createClass(lena);
  createWorksOnBoth(tablet1, tablet2);
  tablet1.send("submitActivity");
  lena.openList();
  lena.touch("list");
  lena.advance(1s);
  tablet2.send("submitActivity");
  lena.touch(lena.findAll("assets/global_student_print.png").at(0));
  lena.advance(1s);  // the newer work hasn't arrived yet
  lena.touch("Mia Okoro");
  lena.advance(1s);
  lena.settle(1s);
  EXPECT_TRUE(lena.pageTexts().ends_with("a snail | ")) << lena.pageTexts();
  lena.grade("What a snail!");
  lena.saveAndLeave();
  lena.openList();
  EXPECT_EQ(lena.row("mia"), "Submitted, NA, What a snail!");
  lena.openWork("Submitted");
  EXPECT_TRUE(lena.pageTexts().ends_with("a slug | ")) << lena.pageTexts();
}

// Otherwise the answer would replace what the pupil adds there later.
TEST(Exchange, ClosesAWorkThatIsHandedInOnAnotherComputer) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  createClass(lena);
  join(mia);
  mia.openWork("Not Submitted");
  mia.addText("a snail");
  mia.touch("creator/save_button.png");
  Device second(cloud, mia);
  second.openTopic();
  second.openList();
  EXPECT_EQ(second.send("submitActivity"), "You have submitted the activity successf");
  mia.settle(31s);
  EXPECT_EQ(mia.screen(), "topic_contents_layout");
}

// The pupil hands in a different work from her second tablet. This tablet first looks up which version is in
// the storage. Before it uploads its work, the teacher sends her answer to the first work.
TEST(Exchange, KeepsAnAnswerThatIsSentDuringASubmission) {
  Cloud cloud;
  Device lena(cloud, "lena"), tablet1(cloud, "mia"), tablet2(cloud, "mia");
  createClass(lena);
  createWorksOnBoth(tablet1, tablet2);
  tablet1.send("submitActivity");
  lena.answer("What a snail!");
  cloud.fail({{.service = "storage", .path = "sch001.mia.zip", .how = "wait", .first = 2, .count = 1}});
  auto message = std::async(std::launch::async, [&] { return tablet2.send("submitActivity"); });
  EXPECT_TRUE(waitUntil([&] { return cloud.hasHeldRequest(); }));
  EXPECT_EQ(lena.sendAnswers(), "You have successfully submitted feedback");
  cloud.heal();
  EXPECT_EQ(message.get(), "ERROR - Failed to send the activity to t");
  tablet2.send("submitActivity");
  EXPECT_EQ(tablet2.summary(), "Teacher Feedback, 2, What a snail!: slug");
}

// The services don't answer when the list is opened for the first time, but they do the second time.
TEST(Exchange, DoesNotWaitForAListThatIsClosed) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  createClass(lena);
  joinAndCreateWork(mia, "a snail");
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
  lena.kill();  // ends the app while a request is still pending
}

// After a pupil was renamed, her works are exchanged under the new name.
TEST(Exchange, FollowsAPupilWhoWasRenamed) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  createClass(lena);
  joinAndCreateWork(mia, "a snail");
  mia.send("submitActivity");
  lena.openList();
  cloud.adminCommand({"set", "Students1", "sch001.mia", "username=sch001.mimi", "password=sunny-days"});
  lena.openList();
  lena.restartAndOpenTopic();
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
  createClass(lena);
  joinAndCreateWork(mia, "a snail");
  mia.send("submitActivity");
  changeDatabase(
      cloud,
      "WITH RECURSIVE numbers(n) AS (SELECT 100 UNION ALL SELECT n + 1 FROM numbers WHERE n < 199) "
      "INSERT INTO files SELECT bucket, replace(key, '.mia', '.ali' || n), file, size, etag, "
      "modified, owner FROM files, numbers WHERE key LIKE '%.mia.zip'");
  lena.openList();
  EXPECT_TRUE(lena.shows("Submitted"));
}

// While the teacher grades works on one tablet, she deletes the class on another one. There she also creates
// a new class with the same code.
TEST(Exchange, KeepsUnsentFeedbackWhenAClassIsRecreated) {
  Cloud cloud;
  Device lena(cloud, "lena"), other(cloud, "lena"), mia(cloud, "mia"), tim(cloud, "tim");
  createClass(lena);
  joinAndCreateWork(mia, "a snail");
  joinAndCreateWork(tim, "a slug");
  for (Device* pupil : {&mia, &tim})
    EXPECT_EQ(pupil->send("submitActivity").substr(0, 18), "You have submitted");
  lena.openWork("Mia Okoro");
  lena.grade("What a snail!");
  lena.saveAndLeave();
  lena.openWork("Tim Berg");
  other.removeClass("The Owls");
  other.createClass("owls", "The New Owls");
  lena.grade("What a slug!");  // she continues in the old class
  lena.saveAndLeave();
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
  lena.declinePacks();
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
  EXPECT_EQ(mia.summary(), "Teacher Feedback, 2, What a snail!: snail");
  EXPECT_EQ(tim.row("tim"), "Teacher Feedback, 2, What a slug!");
}

// Replaces the class by a new one, which the pupil joins.
static void recreateClass(Device& teacher, Device& pupil) {
  teacher.removeClass("The Owls");
  teacher.createClass("owls", "The New Owls");
  pupil.leaveTopic();
  pupil.joinClass("owls");
  pupil.openTopic("The New Owls");
  pupil.openList();
}

// The pupil hands in a newer version before the teacher has sent her feedback on the older one. The newer
// version replaces the teacher's copy of the work, so the feedback is only in the row of her list.
TEST(Exchange, KeepsFeedbackOnAnOlderVersionWhenAClassIsRecreated) {
  Cloud cloud;
  Device lena(cloud, "lena"), other(cloud, "lena"), mia(cloud, "mia"), second(cloud, "mia");
  createClass(lena);
  joinAndCreateWork(mia, "a snail");
  mia.send("submitActivity");
  lena.openWork("Mia Okoro");
  lena.grade("What a snail!");
  lena.saveAndLeave();
  joinAndCreateWork(second, "a slug");
  second.send("submitActivity");
  lena.openList();
  EXPECT_EQ(lena.row("mia"), "Submitted, NA, What a snail!");

  recreateClass(other, second);
  EXPECT_EQ(second.send("submitActivity").substr(0, 18), "You have submitted");
  lena.openList();
  EXPECT_EQ(lena.screen(), "topics_layout");
  lena.declinePacks();
  lena.touch("Animals");
  lena.settle(1s);
  lena.openList();
  EXPECT_EQ(lena.row("mia"), "Submitted, NA, What a snail!");
}

// The pupil hands in a work, and the teacher answers it. The pupil hasn't read the answer yet.
static void submitAndAnswer(Device& teacher, Device& pupil) {
  createClass(teacher);
  joinAndCreateWork(pupil, "a snail");
  pupil.send("submitActivity");
  teacher.answer("What a snail!");
  teacher.sendAnswers();
}

// The pupil hands in the same work again in the new class. The teacher's answer from the old class doesn't
// count there.
TEST(Exchange, AcceptsAnUnchangedWorkInARecreatedClass) {
  Cloud cloud;
  Device lena(cloud, "lena"), other(cloud, "lena"), mia(cloud, "mia");
  submitAndAnswer(lena, mia);
  EXPECT_EQ(mia.send("getTeacherFeedBack"), "You have received teacher feedback for t");
  recreateClass(other, mia);
  EXPECT_EQ(mia.send("submitActivity"), "You have submitted the activity successf");
  lena.openList();
  lena.openTopic("The New Owls");
  lena.openList();
  EXPECT_EQ(lena.row("mia"), "Submitted, NA, NA");
}

// The pupil has received feedback, and has handed in a new version. Then the teacher is renamed. The app must
// not show her the old feedback as if she still had to send it.
TEST(Exchange, ShowsNoOldFeedbackOnANewWorkToARenamedTeacher) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  submitAndAnswer(lena, mia);
  mia.send("getTeacherFeedBack");
  mia.editAnsweredWork("a slug");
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
TEST(Exchange, AcceptsWorksThatTheServicesHaveLost) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  submitAndAnswer(lena, mia);
  changeDatabase(cloud, "DELETE FROM files WHERE key LIKE '%.mia.zip'");
  EXPECT_EQ(mia.send("getTeacherFeedBack"), "What you have handed in is not there any");
  EXPECT_EQ(mia.send("submitActivity"), "You have submitted the activity successf");
  lena.openList();
  EXPECT_EQ(lena.row("mia"), "Submitted, 2, What a snail!") << "her feedback is kept";
  lena.sendAnswers();
  EXPECT_EQ(mia.send("getTeacherFeedBack"), "You have received teacher feedback for t");

  const std::string files = cloud.folder() + "/files", backup = cloud.folder() + "/backup";
  constexpr auto missing =
      std::filesystem::copy_options::recursive | std::filesystem::copy_options::skip_existing;
  changeDatabase(cloud, "CREATE TABLE backup AS SELECT * FROM files");
  std::filesystem::copy(files, backup, missing);
  mia.editAnsweredWork("a slug");
  mia.send("submitActivity");
  changeDatabase(cloud, "INSERT OR REPLACE INTO files SELECT * FROM backup");
  std::filesystem::copy(backup, files, missing);
  EXPECT_EQ(mia.send("getTeacherFeedBack"), "What you have handed in is not there any");
  EXPECT_EQ(mia.summary(), "Teacher Feedback, 2, What a snail!: snail: slug");
  EXPECT_EQ(mia.send("submitActivity"), "You have submitted the activity successf");
}

TEST(Exchange, ContinuesIfTheServersDiskHasLostAWork) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia"), tim(cloud, "tim");
  createClass(lena);
  Device lenasOther(cloud, "lena");
  lenasOther.openTopic();
  joinAndCreateWork(mia, "a snail");
  joinAndCreateWork(tim, "a slug");
  mia.send("submitActivity");
  const std::string files = cloud.folder() + "/files";
  std::filesystem::remove_all(files);
  std::filesystem::create_directory(files);
  tim.send("submitActivity");
  cloud.fail({{.service = "storage", .path = "sch001.mia.zip", .how = "403"},  // by a web filter
              {.service = "storage", .path = "sch001.tim.zip", .how = "wait"}});
  lenasOther.touch(lenasOther.findAll("assets/global_student_print.png").at(0));
  lenasOther.advance(1s);
  EXPECT_TRUE(lenasOther.handleRepliesUntil([&] { return cloud.hasHeldRequest(); }));
  lenasOther.advance(1s);
  lenasOther.touch("selectall");
  lenasOther.advance(300ms);
  EXPECT_EQ(lenasOther.toasts().back(), "The app is still checking who has submitted the activity.");
  cloud.heal();
  lenasOther.settle();
  EXPECT_EQ(lenasOther.row("tim"), "Submitted, NA, NA");
  lena.openList();
  EXPECT_EQ(lena.row("tim"), "Submitted, NA, NA");
  EXPECT_TRUE(lena.shows("Not Submitted"));
  EXPECT_EQ(lena.toasts().back(),
            "The activity of Mia Okoro is not there any more. Please ask them to touch \"Any answer?\" and "
            "then \"Hand in\".");

  lena.answer("What a slug!");
  lenasOther.answer("Slimy");
  lenasOther.sendAnswers();
  lena.advance(8s);
  lena.openList();
  EXPECT_TRUE(
      lena.shows("You have answered Tim Berg on another device. What you have written here has not been "
                 "sent: What a slug!\nThe activity of Mia Okoro is not there any more. Please ask them to "
                 "touch \"Any answer?\" and then \"Hand in\"."));
  EXPECT_EQ(mia.send("getTeacherFeedBack"), "What you have handed in is not there any");
  EXPECT_EQ(mia.send("submitActivity"), "You have submitted the activity successf");
}

// The pupil hands in a work from her first tablet, but the reply is lost, so this tablet doesn't know that
// the work has arrived. On her second tablet she reads the teacher's answer and hands in a new version. Then
// the first tablet hands in the older version again.
TEST(Exchange, DeliversASecondAnswerToAnOlderVersion) {
  Cloud cloud;
  Device lena(cloud, "lena"), tablet1(cloud, "mia"), tablet2(cloud, "mia");
  createClass(lena);
  joinAndCreateWork(tablet1, "a snail");
  cloud.fail({{.service = "storage", .path = "sch001.mia.zip", .how = "lost", .first = 2}});
  EXPECT_EQ(tablet1.send("submitActivity"), "ERROR - Failed to send the activity to t");
  cloud.heal();
  lena.answer("What a snail!");
  lena.sendAnswers();
  join(tablet2);
  tablet2.openList();
  tablet2.send("getTeacherFeedBack");
  tablet2.editAnsweredWork("a slug");
  for (Device* tablet : {&tablet2, &tablet1})
    EXPECT_EQ(tablet->send("submitActivity"), "You have submitted the activity successf");
  lena.answer("Slow & slimy");
  lena.sendAnswers();
  EXPECT_EQ(tablet2.send("getTeacherFeedBack"), "Your teacher has answered another versio");
  EXPECT_EQ(tablet2.summary(), "Teacher Feedback, 2, Slow & slimy: snail");
}

// The pupil has read the answer and changed her work. Then she is renamed. The list under her new name has no
// row for the work, so she can get the answer again.
TEST(Exchange, DeliversFeedbackAgainToARenamedPupil) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  submitAndAnswer(lena, mia);
  mia.send("getTeacherFeedBack");
  mia.editAnsweredWork("a slug");
  cloud.adminCommand({"set", "Students1", "sch001.mia", "username=sch001.mimi", "password=sunny-days"});
  mia.signIn("sch001.mimi", "sunny-days");
  mia.openTopic();
  mia.openList();
  EXPECT_EQ(mia.send("getTeacherFeedBack"), "You have received teacher feedback for t");
  EXPECT_EQ(mia.row("mimi"), "Teacher Feedback, 2, What a snail!");
}

// The pupil is renamed after the teacher has sent an answer. The book file in the answer has the old name.
TEST(Exchange, DeliversAnAnswerToThePupilsOldName) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  submitAndAnswer(lena, mia);
  cloud.adminCommand({"set", "Students1", "sch001.mia", "username=sch001.mimi", "password=sunny-days"});
  lena.openList();
  EXPECT_TRUE(lena.shows("What a snail!"));
  mia.signIn("sch001.mimi", "sunny-days");
  mia.openTopic();
  mia.openList();
  EXPECT_EQ(mia.send("getTeacherFeedBack"), "You have received teacher feedback for t");
  EXPECT_EQ(mia.row("mimi"), "Teacher Feedback, 2, What a snail!");
}

// On a full disk, the app's messages have to match the list of works: the app reports success exactly when
// the list shows the new state.
TEST(Exchange, ShowsCorrectMessagesOnAFullDisk) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  createClass(lena);
  joinAndCreateWork(mia, "a snail");
  // Makes the services believe that Mia has also sent a file of this size.
  auto useQuota = [&](const std::string& size) {
    changeDatabase(
        cloud, "INSERT OR REPLACE INTO files (bucket, key, file, size, owner) SELECT '', 'much', '', " +
                   size + ", objectId FROM objects WHERE class = 'Students1' AND username = 'sch001.mia'");
  };
  useQuota("2e9");
  mia.send("submitActivity");
  EXPECT_EQ(mia.toasts().back(),
            "ERROR - Failed to send the activity to teacher. Your account is full: you have already sent "
            "2 GB.");
  useQuota("0");
  auto send = [](Device& device, const std::string& control, const std::string& expectedRow) {
    int faults = 0;
    for (bool isSent = false; !isSent && faults < 100; ++faults) {
      device.openList();
      if (control == "submit") device.touch("selectall");
      device.failDiskOperation(3 * faults + 1);
      const std::string message = device.send(control);
      isSent = device.row("mia").starts_with(expectedRow);
      EXPECT_EQ(message.starts_with("You have"), isSent) << control << " " << faults << ": " << message;
      EXPECT_TRUE(isSent || device.toasts().back().find("free some space") != std::string::npos) << message;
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
    for (auto falseMessage : {"Not Submitted", "No student has joined this classroom yet."})
      EXPECT_FALSE(lena.shows(falseMessage)) << faults;
    EXPECT_TRUE(lena.shows("Submitted") || lena.toasts().back().find("free some space") != std::string::npos);
    lena.clearDiskFault();
  }
  EXPECT_GT(faults, 1);
  lena.openWork("Submitted");
  lena.enterGrade("What a snail!");
  faults = 0;
  for (bool isGraded = false; !isGraded && faults < 100; ++faults) {
    lena.failDiskOperation(faults + 1);
    lena.touch("assets/done.png");
    lena.clearDiskFault();
    isGraded = lena.row("mia") == "Submitted, 2, What a snail!";
    EXPECT_EQ(lena.shows("assets/done.png"), !isGraded) << faults;
  }
  EXPECT_GT(faults, 1);
  lena.saveAndLeave();
  send(lena, "submit", "Teacher Feedback");
  send(mia, "getTeacherFeedBack", "Teacher Feedback, 2, What a snail!");
}

}  // namespace app
