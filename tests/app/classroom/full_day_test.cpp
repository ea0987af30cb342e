// A randomized test of a day at school. All users have two tablets. Network, disk and battery fail at random,
// people act at the same time, and at noon the teacher creates the class again. No work may be lost, and
// every message has to be true. With the environment variable DAY_SEED=7, the test runs another day, with
// more pupils.
#include <future>
#include <list>

#include "tests/app/classroom/device.h"
#include "tests/support/random_faults.h"

namespace app {
namespace {

// A pupil's work in the storage. `version` is "" if there is none.
struct Stored {
  std::string version, sender;
  bool isAnswer() const { return sender == "lena"; }
};

struct Tablet {
  Device device;
  std::string name;
  Texts created{};  // the texts, photos and voices that were added on this tablet
  // `control` is the button that the test touches next, and `before` is the work's status before that.
  std::string before{}, control{};
  Tablet(const Cloud& cloud, const std::string& name) : device(cloud, name), name(name) {}

  std::string status() {
    const std::string row = device.row(name);
    return row.empty() ? "Not Submitted" : row.substr(0, row.find(','));
  }
};

class Day {
 public:
  Day(unsigned seed, const Texts& pupils, int steps) : faults_(cloud_, seed) {
    for (auto& name : pupils)
      if (name != "mia" && name != "tim" && name != "noor") addPupil(cloud_, name);
    for (int twice : {1, 2}) {
      teachers_.emplace_back(cloud_, "lena");
      if (twice == 1) createClass(teachers_.front().device);
      for (auto& name : pupils) join(pupils_.emplace_back(cloud_, name).device);
    }
    teachers_.back().device.openTopic();
    for (int step = 1; step <= steps; ++step) {
      word_ = "word" + std::to_string(step) + ".";
      SCOPED_TRACE(word_);
      if (step == steps / 2) recreateClass();
      const std::vector<Tablet*> actors[] = {{&randomTablet(teachers_)},
                                             {&randomTablet(teachers_), &randomTablet(teachers_)},
                                             {&randomTablet(teachers_), &randomTablet(pupils_)},
                                             {&randomTablet(pupils_), &randomTablet(pupils_)},
                                             {&randomTablet(pupils_)}};
      const std::size_t choice = faults_.randomUpTo(8);
      choice <= std::size(actors) ? act(actors[choice - 1]) : editWork(randomTablet(pupils_));
      if (testing::Test::HasFailure()) return;
    }
    end();
  }

 private:
  Tablet& randomTablet(std::list<Tablet>& tablets) {
    return *std::next(tablets.begin(), faults_.randomUpTo(int(tablets.size())) - 1);
  }

  Stored stored(const std::string& pupil) {
    setFolders({.documents = cloud_.folder()});
    Database services = openDatabase(documents / "cloud.db");
    const Rows files =
        services.rows("SELECT etag, username FROM files JOIN objects ON objectId = files.owner WHERE key = ?",
                      {"sch001/owls/My_Animal/sch001." + pupil + ".zip"});
    services.close();
    setFolders({});
    return files.empty() ? Stored() : Stored{files[0]["etag"], files[0]["username"].substr(7)};
  }

  // Prepares the tablets, touches their controls at the same time or one after the other, and checks the
  // results.
  void act(std::vector<Tablet*> tablets) {
    if (tablets.size() == 2 && tablets[0] == tablets[1]) tablets.pop_back();
    std::erase_if(tablets, [&](Tablet* tablet) { return !prepare(*tablet); });
    if (tablets.empty()) return;
    if (tablets.size() == 1 && tablets[0]->name == "lena" && !isEnd_) addAnsweredPupil(tablets);
    const std::string older = stored(tablets.back()->name).version;
    Device& unlucky = tablets[0]->device;
    if (!isEnd_) faults_.prepare(unlucky);
    const bool areInTurn = faults_.randomUpTo(2) == 1;
    std::vector<std::future<std::string>> messages(tablets.size());
    for (std::size_t i = tablets.size(); i-- > 0;) {
      messages[i] = std::async(std::launch::async, [tablet = tablets[i]] {
        tablet->device.send(tablet->control);
        const Texts toasts = tablet->device.toasts();
        return toasts.empty() ? "" : toasts.back();
      });
      if (areInTurn) messages[i].wait();
    }
    for (auto& message : messages) message.wait();
    faults_.removeFrom(unlucky);
    for (std::size_t i = 0; i < tablets.size(); ++i) {
      Tablet& tablet = *tablets[i];
      const std::string message = messages[i].get();
      // The teacher may send an answer while the pupil hands in a newer version. Only one of the two may
      // succeed: otherwise one would replace the other in the storage before anybody has read it.
      const bool isNewer = message.starts_with("You have submitted") && tablets[0]->name == "lena" &&
                           tablet.device.version(tablet.name) != older;
      EXPECT_FALSE(isNewer && tablets[0]->device.row(tablet.name) == "Teacher Feedback, 2, " + word_)
          << message;
      if (!tablet.device.running())
        tablet.device.restartAndOpenTopic();
      else if (tablet.name == "lena")
        checkTeacher(tablet, message, tablets.size() == 1);
      else
        checkPupil(tablet, message, tablets.size() == 1);
    }
  }

  // The teacher is about to send answers. This function looks for a pupil's tablet on which an answered work
  // can still be changed. It changes the work there, and adds the tablet to `tablets`. So the pupil hands in
  // another version, or asks for the answer, while the teacher sends it.
  void addAnsweredPupil(std::vector<Tablet*>& tablets) {
    for (auto& tablet : pupils_) {
      if (!tablets[0]->device.row(tablet.name).ends_with(word_) || tablet.status() == "Submitted") continue;
      editWork(tablet);
      prepare(tablet);
      return tablets.push_back(&tablet);
    }
  }

  bool prepare(Tablet& tablet) {
    const bool isTeacher = tablet.name == "lena";
    if (isTeacher) {
      openAndCheckList(tablet);
      if (!tablet.device.scrollTo("Submitted")) return false;
      tablet.device.answer(word_);
    }
    tablet.device.openList();
    tablet.before = tablet.status();
    const bool mayAsk = tablet.before == "Submitted" ||
                        (tablet.device.find("Submitted before") && faults_.randomUpTo(2) == 1);
    tablet.control = isTeacher ? "submit" : mayAsk ? "getTeacherFeedBack" : "submitActivity";
    if (isTeacher) tablet.device.touch("selectall");
    return true;
  }

  // ---- Pupils ----

  void editWork(Tablet& tablet) {
    if (tablet.status() == "Submitted") return;
    tablet.device.openWork(tablet.status());
    for (auto& created : tablet.device.addPhotoAndVoice(int(tablet.created.size())))
      tablet.created.push_back(created);
    tablet.device.addText(word_);
    tablet.device.saveAndLeave();
    tablet.created.push_back(word_);
  }

  // `isAlone`: nobody else has acted at the same time.
  void checkPupil(Tablet& tablet, const std::string& message, bool isAlone) {
    const std::string& before = tablet.before;
    const std::string now = tablet.status();
    const Stored inStorage = stored(tablet.name);
    const bool isMine = !isAlone || inStorage.version == tablet.device.version(tablet.name),
               isAnswered = !isAlone || inStorage.isAnswer();
    const struct {
      const char* start;
      bool isTrue;
    } messages[] = {
        {"You have submitted the activity successfully", now == "Submitted" && isMine},
        {"Your teacher has already answered", now == "Teacher Feedback" && isMine && isAnswered},
        {"You have received teacher feedback", now == "Teacher Feedback" && isMine && isAnswered},
        {"Your teacher has answered another version of this",
         now == "Teacher Feedback" && isMine && isAnswered},
        {"Your teacher has not sent the feedback", now == before && (!isAlone || !inStorage.isAnswer())},
        {"Your teacher has closed this class.", now != "Submitted" && wasRecreated_},
        {"Your teacher has opened this class again.", now == "Not Submitted" && wasRecreated_},
        {"You need to edit this exercise", now == before},
        {"ERROR - Failed to", now == before},
        {"Your list could not be saved.", now == before && faults_.hasDiskFault},
        {"The work could not be packed.", now == before && faults_.hasDiskFault},
        {"Please free some space", now == before && faults_.hasDiskFault},
    };
    auto found =
        std::ranges::find_if(messages, [&](auto& known) { return message.starts_with(known.start); });
    EXPECT_TRUE(found != std::end(messages) && found->isTrue)
        << tablet.name << ", before: " << before << ", now: " << now << ", message: " << message
        << ", sender of the work in the storage: " << inStorage.sender;
    EXPECT_TRUE(message.find("free some space") == message.npos || faults_.hasDiskFault) << message;
    if (message.starts_with("Your teacher has closed")) {
      tablet.device.leaveTopic();
      tablet.device.joinClass("owls");
    }
    if (tablet.device.screen() != "topic_contents_layout") tablet.device.openTopic();
  }

  // ---- The teacher ----

  void openAndCheckList(Tablet& teacher) {
    Device& lena = teacher.device;
    std::map<std::string, std::string> before;
    for (auto& pupil : pupils_) before[pupil.name] = lena.row(pupil.name);
    std::string messages;
    auto openList = [&] {
      lena.openList();
      for (auto& message : lena.toasts()) messages += message + "\n";
    };
    openList();
    if (lena.screen() != "topic_contents_layout") {
      EXPECT_TRUE(messages.find("You have opened this class again") != messages.npos && wasRecreated_)
          << messages;
      lena.openTopic();
      openList();
    }
    for (auto& [pupil, row] : before) {
      const Stored inStorage = stored(pupil);
      const std::string now = lena.row(pupil), status = inStorage.version.empty() ? ""
                                                        : inStorage.isAnswer()    ? "Teacher Feedback"
                                                                                  : "Submitted";
      EXPECT_EQ(now.substr(0, now.find(',')), status) << pupil << " " << messages;
      EXPECT_EQ(lena.version(pupil), inStorage.version) << pupil;
      // If the teacher has written feedback and not sent it yet, it must not get lost: the pupil's row still
      // has it, or a message repeats it. It may only disappear together with the row.
      const std::string feedback = row.substr(row.rfind(' ') + 1);
      EXPECT_TRUE(!row.starts_with("Submitted") || feedback == "NA" || now.ends_with(feedback) ||
                  now.empty() || messages.find(feedback) != messages.npos)
          << pupil << ": " << row << " became " << now << "; " << messages;
    }
  }

  void checkTeacher(Tablet& teacher, const std::string& message, bool isAlone) {
    const bool isSent = message.starts_with("You have successfully submitted") ||
                        message.starts_with("Your feedback has gone to "),
               isLate = message.starts_with("There is a newer version of the activity of ");
    EXPECT_TRUE(isSent || (isLate && !isAlone) ||
                message.starts_with("ERROR - Failed to send the feedback") || faults_.hasDiskFault)
        << message;
    EXPECT_TRUE(message.find("free some space") == message.npos || faults_.hasDiskFault) << message;
    for (auto& pupil : pupils_)
      if (const std::string row = teacher.device.row(pupil.name); row.ends_with(word_) && isSent) {
        EXPECT_TRUE(row.starts_with("Teacher Feedback")) << row << ": " << message;
        EXPECT_TRUE(!isAlone || stored(pupil.name).isAnswer()) << message;
      }
  }

  void recreateClass() {
    Device& lena = teachers_.front().device;
    lena.leaveTopic();
    lena.removeClass("The Owls");
    lena.createClass("owls", "The Owls");
    lena.openTopic();
    wasRecreated_ = true;
  }

  // At the end nothing fails: each pupil hands in a work, and reads the answer.
  void end() {
    isEnd_ = true;
    for (auto& tablet : pupils_) {
      const std::string all = tablet.device.allOwnContent();
      for (auto& created : tablet.created)
        EXPECT_NE(all.find(created), all.npos) << tablet.name << " " << created;
      // If the tablet still shows the class from before noon, `act` makes it show the new one.
      act({&tablet});
      for (int tries = 0; tries < 4 && tablet.status() != "Submitted"; ++tries) {
        editWork(tablet);
        act({&tablet});
      }
    }
    Tablet& lena = teachers_.back();
    for (std::size_t tries = 0; tries <= pupils_.size(); ++tries) {
      openAndCheckList(lena);
      if (!lena.device.scrollTo("Submitted")) break;
      lena.device.answer("Lovely!");
      lena.device.sendAnswers();
    }
    for (auto& tablet : pupils_) {
      tablet.device.openList();
      tablet.device.send("getTeacherFeedBack");
      EXPECT_EQ(tablet.device.row(tablet.name), lena.device.row(tablet.name));
      EXPECT_EQ(tablet.status(), "Teacher Feedback");
    }
  }

  Cloud cloud_;
  RandomFaults faults_;
  std::list<Tablet> teachers_, pupils_;
  std::string word_;
  bool wasRecreated_ = false;  // the class was created again
  bool isEnd_ = false;
};

}  // namespace

TEST(Exchange, LosesNothingOnADayFullOfFaults) {
  const char* seed = std::getenv("DAY_SEED");
  if (seed)
    Day(std::atoi(seed), {"mia", "tim", "noor", "ada"}, 120);
  else
    Day(1, {"mia", "tim"}, 40);
}

}  // namespace app
