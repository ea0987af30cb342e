// Lena teaches mia and tim, each on a device of their own, with the real services between them.
#include <filesystem>
#include <fstream>
#include <future>
#include <list>

#include "app/course/grading.h"
#include "app/creator/voices.h"
#include "app/editor/ownPictures.h"
#include "tests/app/classroom/member.h"
#include "tests/app/editor/project.h"
#include "tests/support/mishaps.h"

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
  bool scrollTo(const std::string& row) {
    for (int drags = 0; drags < 9; ++drags) {
      const Seen seen = find(row);
      if (!seen) return false;
      if (seen.shows && seen.bounds.top > 186 && seen.bounds.bottom < 540) return true;
      drag({{500, 400}, {500, seen.bounds.top > 186 ? 300 : 500}}, 300ms);
      pass(1s);
    }
    return false;
  }
  std::string openWork(const std::string& row) {  // gives its screen
    openList();
    scrollTo(row);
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
  void grade(const std::string& words) {
    rate(words);
    touch("assets/done.png");
  }
  void rate(const std::string& words) {  // with two stars for everything
    touch("creator/give_feedback.png");
    for (double y : {144.0, 208.0, 272.0}) touch(637, y);
    fill("Feedback", words);
  }

  void leaveTopic() {  // back to the classes
    if (shows("list")) touch("list");
    pass(1s);
    touch("assets/back.png");
    fetchNoPacks();
    touch("assets/back.png");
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
  std::string work() {  // how a pupil's stands, and what is in it
    const std::string pages = read("documents/sch001.mia_owls/My_Animal/arr.xml");
    std::string all = row("mia");
    for (auto animal : {"snail", "slug"})
      if (pages.find(animal) != pages.npos) all += ": "s + animal;
    return all;
  }
  std::string words() {  // on the open work's first page
    return run([] {
      std::string all;
      for (auto& element : creator::arr[0][0]) all += element.textstr + " | ";
      return all;
    });
  }

  // Gives by what `everything` shows them.
  Texts takePhotoAndSpeak(int frame) {
    run(
        [](int frame) {
          setPhotoSources({.library = [](auto answer) { answer(readFile("creator/2.jpg")); }});
          editor::pickFromGallery();
          EXPECT_TRUE(writeFile(creator::voiceFile(0, frame), "voice" + std::to_string(frame) + "."));
        },
        frame);
    settle();
    const std::string photo = run([] { return creator::arr[0][0].back().object; });
    return {"voice" + std::to_string(frame) + ".", photo.substr(photo.find('/') + 1) + " lies there"};
  }
  std::string everything() {  // that the pupil has made, in this work and in books of its own
    return run([](const Json&) -> Json {
      const std::string own = user().name();
      Texts folders{own + "_owls/My_Animal"};
      for (auto& book : listFolder(documents / ("Project/" + own)))
        folders.push_back("Project/" + own + "/" + book);
      std::string all;
      for (auto& folder : folders)
        for (auto& file : listFolder(documents / folder)) {
          all += file + " lies there\n";
          if (file == "arr.xml" || file.ends_with(".wav"))
            all += readFile(documents / (folder + "/" + file)).value_or("");
        }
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
  std::string sendAnswers() {
    openList();
    touch("selectall");
    return send("submit");
  }
};

void openClass(Device& lena) {
  lena.openClass("owls", "The Owls");
  lena.openTopic();
}
void enrol(const Cloud& cloud, const std::string& name) {
  cloud.desk({"set", "Students1", "new", "username=sch001." + name, "password=sunny-days"});
  std::ofstream(cloud.folder() + "/passwords.txt", std::ios::app) << "sch001." << name << "  sunny-days\n";
}
void join(Device& pupil) {
  pupil.joinClass("owls");
  pupil.openTopic();
}
// Ready to be handed in.
void joinAndMake(Device& pupil, const std::string& what) {
  join(pupil);
  pupil.make(what);
  pupil.openList();
}
// On two tablets of one pupil.
void makeOnBoth(Device& one, Device& two) {
  joinAndMake(one, "a snail");
  joinAndMake(two, "a slug");
}
// What the services hold.
void change(const Cloud& cloud, const std::string& statement) {
  setFolders({.documents = cloud.folder()});
  Database services = openDatabase(documents / "cloud.db");
  EXPECT_TRUE(services.run(statement));
  services.close();
  setFolders({});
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
  const std::string fox = "Assets/Animals/Forest/fox.png";  // of a pack that the teacher doesn't have
  mia.run(
      [](std::string fox) {
        creator::arr[0][0].push_back(sample::pictureOf(fox, 100, 100, creator::frame[0][0][0]));
      },
      fox);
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
  lena.settle();
  EXPECT_TRUE(lena.has("documents/" + fox));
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
      {one, ask, "Your teacher has answered the work from", "Teacher Feedback, 2, Slow & slimy: slug",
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
    two.touch("2");  // the stars have come into her own book, too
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

// The teacher has graded the snail, but not sent it, when a slug comes from the other tablet.
TEST(Exchange, SendsNoAnswerWithAWorkThatNobodyHasRead) {
  Cloud cloud;
  Device lena(cloud, "lena"), one(cloud, "mia"), two(cloud, "mia");
  openClass(lena);
  makeOnBoth(one, two);
  EXPECT_EQ(one.send("submitActivity"), "You have submitted the activity successf");
  lena.answer("What a snail!");
  lena.openList();
  lena.touch("selectall");
  for (int step : {1, 2, 3}) {  // it looks what is there, fetches it, and sends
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

// The other tablet has looked at what is there, but not sent its work yet.
TEST(Exchange, KeepsAnAnswerThatComesWhileAPupilHandsIn) {
  Cloud cloud;
  Device lena(cloud, "lena"), one(cloud, "mia"), two(cloud, "mia");
  openClass(lena);
  makeOnBoth(one, two);
  one.send("submitActivity");
  lena.answer("What a snail!");
  cloud.fail({{.service = "storage", .path = "sch001.mia.zip", .how = "wait", .first = 2, .count = 1}});
  auto said = std::async(std::launch::async, [&] { return two.send("submitActivity"); });
  EXPECT_TRUE(comesTrue([&] { return std::filesystem::exists(cloud.folder() + "/faults.held"); }));
  EXPECT_EQ(lena.sendAnswers(), "You have successfully submitted feedback");
  cloud.heal();
  EXPECT_EQ(said.get(), "ERROR - Failed to send the activity to t");
  two.send("submitActivity");
  EXPECT_EQ(two.work(), "Teacher Feedback, 2, What a snail!: slug");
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

// Her other tablet has closed the class meanwhile, and opened a new one with its code.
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
  lena.grade("What a slug!");  // the evening goes on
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
  EXPECT_EQ(lena.toasts().back().substr(0, 47), "You have opened this class anew on another devi");
  EXPECT_EQ(lena.screen(), "topics_layout");
  lena.fetchNoPacks();
  lena.touch("Animals");
  lena.settle(1s);
  EXPECT_EQ(lena.sendAnswers(), "You have successfully submitted feedback");
  for (Device* pupil : {&mia, &tim})
    EXPECT_EQ(pupil->send("getTeacherFeedBack").substr(0, 17), "You have received");
  EXPECT_EQ(mia.work(), "Teacher Feedback, 2, What a snail!: snail");
  EXPECT_EQ(tim.row("tim"), "Teacher Feedback, 2, What a slug!");
}

// On a full disk what is said is what the list shows.
TEST(Exchange, TellsTheTruthOnAFullDisk) {
  Cloud cloud;
  Device lena(cloud, "lena"), mia(cloud, "mia");
  openClass(lena);
  joinAndMake(mia, "a snail");
  auto fill = [&](const std::string& size) {  // her part of the storage
    change(cloud, "INSERT OR REPLACE INTO files (bucket, key, file, size, owner) SELECT '', 'much', '', " +
                      size + ", objectId FROM objects WHERE class = 'Students1' AND username = 'sch001.mia'");
  };
  fill("2e9");
  mia.send("submitActivity");
  EXPECT_EQ(mia.toasts().back(),
            "ERROR - Failed to send the activity to teacher. You have sent 2 GB, and one account has no more "
            "room.");
  fill("0");
  auto send = [](Device& device, const std::string& control, const std::string& wanted) {
    int faults = 0;
    for (bool isThere = false; !isThere && faults < 100; ++faults) {
      device.openList();
      if (control == "submit") device.touch("selectall");
      device.failOperation(3 * faults + 1);
      const std::string said = device.send(control);
      isThere = device.row("mia").starts_with(wanted);
      EXPECT_EQ(said.starts_with("You have"), isThere) << control << " " << faults << ": " << said;
      device.failOperation(0);
    }
    EXPECT_GT(faults, 1) << control;
    EXPECT_LT(faults, 100) << control;
  };
  send(mia, "submitActivity", "Submitted");
  lena.openWork("Submitted");
  lena.rate("What a snail!");
  int faults = 0;
  for (bool isGraded = false; !isGraded && faults < 100; ++faults) {
    lena.failOperation(faults + 1);
    lena.touch("assets/done.png");
    lena.failOperation(0);
    isGraded = lena.row("mia") == "Submitted, 2, What a snail!";
    EXPECT_EQ(lena.shows("assets/done.png"), !isGraded) << faults;
  }
  EXPECT_GT(faults, 1);
  lena.save();
  send(lena, "submit", "Teacher Feedback");
  send(mia, "getTeacherFeedBack", "Teacher Feedback, 2, What a snail!");
}

// Network, disk and battery fail between any two steps. What a pupil has made stays on the tablet, and nobody
// hears what isn't so. DAY_SEED=7 plays another day, with ten pupils.
TEST(Exchange, LosesNothingOnADayFullOfFaults) {
  const char* seed = std::getenv("DAY_SEED");
  Cloud cloud;
  Mishaps mishaps(cloud, seed ? std::atoi(seed) : 1);
  Texts pupils{"mia", "mia", "tim"};  // with two tablets, and with one
  if (seed) {
    pupils.insert(pupils.end(), {"tim", "noor"});
    for (auto name : {"ada", "ben", "cem", "dora", "emil", "fay", "gus"}) {
      enrol(cloud, name);
      pupils.push_back(name);
    }
  }
  Device lena(cloud, "lena");
  openClass(lena);
  struct Tablet {
    Device device;
    std::string pupil;
    Texts made{};
    Tablet(const Cloud& cloud, const std::string& pupil) : device(cloud, pupil), pupil(pupil) {
      join(device);
    }
    std::string status() {
      const std::string row = device.row(pupil);
      return row.empty() ? "Not Submitted" : row.substr(0, row.find(','));
    }
  };
  std::list<Tablet> tablets;
  for (auto& pupil : pupils) tablets.emplace_back(cloud, pupil);

  auto sendWithFault = [&](Device& device, const std::string& control) {
    mishaps.prepare(device);
    const std::string said = device.send(control);
    mishaps.end(device);
    if (!device.running()) device.comeBack();
    return said;
  };
  for (int step = 1; step <= 20 * int(pupils.size()); ++step) {
    const std::string word = "word" + std::to_string(step) + ".";
    if (mishaps.upTo(4) == 1) {
      lena.openList();
      if (!lena.scrollTo("Submitted")) continue;
      lena.answer(word);
      lena.openList();
      lena.touch("selectall");
      sendWithFault(lena, "submit");
      continue;
    }
    auto& tablet = *std::next(tablets.begin(), mishaps.upTo(int(pupils.size())) - 1);
    Device& device = tablet.device;
    const std::string status = tablet.status();
    if (status != "Submitted" && mishaps.upTo(2) == 1) {
      device.openWork(status);
      for (auto& made : device.takePhotoAndSpeak(step)) tablet.made.push_back(made);
      device.write(word);
      device.save();
      tablet.made.push_back(word);
      continue;
    }
    device.openList();
    const std::string said = sendWithFault(device,
                                           status == "Submitted" ? "getTeacherFeedBack" : "submitActivity"),
                      now = tablet.status();
    SCOPED_TRACE(std::to_string(step) + " " + tablet.pupil + ", " + status + ": " + said);
    EXPECT_TRUE(!said.starts_with("You have submitted") || now == "Submitted") << now;
    EXPECT_TRUE(!said.starts_with("Your teacher has a") || now == "Teacher Feedback") << now;
    EXPECT_TRUE(!said.starts_with("You have received") || now == "Teacher Feedback") << now;
    EXPECT_TRUE(!said.starts_with("ERROR") || now == status) << now;
  }

  for (auto& tablet : tablets) {
    const std::string all = tablet.device.everything();
    for (auto& made : tablet.made) EXPECT_NE(all.find(made), all.npos) << tablet.pupil << " " << made;
    // In the end each of them hands in, and reads the answer.
    for (int tries = 0; tries < 3 && tablet.status() != "Submitted"; ++tries) {
      tablet.device.openWork(tablet.status());
      tablet.device.write("The end");
      tablet.device.save();
      tablet.device.openList();
      tablet.device.send("submitActivity");
    }
  }
  for (std::size_t tries = 0; tries <= pupils.size(); ++tries) {
    lena.openList();
    if (!lena.scrollTo("Submitted")) break;
    lena.answer("Lovely!");
    lena.sendAnswers();
  }
  for (auto& [device, pupil, made] : tablets) {
    device.openList();
    device.send("getTeacherFeedBack");
    EXPECT_EQ(device.row(pupil), lena.row(pupil));
    EXPECT_TRUE(device.row(pupil).starts_with("Teacher Feedback, 2, ")) << device.row(pupil);
  }
}

}  // namespace app
