// A day with two tablets for everybody. Network, disk and battery fail between any two steps, people act at
// the same moment, and at noon the teacher opens the class anew. Nothing is lost, and every sentence is true
// when it is said. DAY_SEED=7 plays another day, with more pupils.
#include <future>
#include <list>

#include "tests/app/classroom/device.h"
#include "tests/support/mishaps.h"

namespace app {
namespace {

// What the services hold of a pupil's work: "" for nothing.
struct Stored {
  std::string version, sender;
  bool isAnswer() const { return sender == "lena"; }
};

struct Tablet {
  Device device;
  std::string name;
  Texts made{};                     // in books
  std::string before{}, control{};  // as it sends: how the work stands, and what is touched
  Tablet(const Cloud& cloud, const std::string& name) : device(cloud, name), name(name) {}

  std::string status() {
    const std::string row = device.row(name);
    return row.empty() ? "Not Submitted" : row.substr(0, row.find(','));
  }
};

class Day {
 public:
  Day(unsigned seed, const Texts& pupils, int steps) : mishaps_(cloud_, seed) {
    for (auto& name : pupils)
      if (name != "mia" && name != "tim" && name != "noor") enrol(cloud_, name);
    for (int twice : {1, 2}) {
      teachers_.emplace_back(cloud_, "lena");
      if (twice == 1) openClass(teachers_.front().device);
      for (auto& name : pupils) join(pupils_.emplace_back(cloud_, name).device);
    }
    teachers_.back().device.openTopic();
    for (int step = 1; step <= steps; ++step) {
      word_ = "word" + std::to_string(step) + ".";
      SCOPED_TRACE(word_);
      if (step == steps / 2) openAnew();
      const std::vector<Tablet*> turns[] = {{&any(teachers_)},
                                            {&any(teachers_), &any(teachers_)},
                                            {&any(teachers_), &any(pupils_)},
                                            {&any(pupils_), &any(pupils_)},
                                            {&any(pupils_)}};
      const std::size_t turn = mishaps_.upTo(8);
      turn <= std::size(turns) ? act(turns[turn - 1]) : make(any(pupils_));
      if (testing::Test::HasFailure()) return;
    }
    end();
  }

 private:
  Tablet& any(std::list<Tablet>& tablets) {
    return *std::next(tablets.begin(), mishaps_.upTo(int(tablets.size())) - 1);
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

  // All get ready, and then they send at the same moment, or right after each other.
  void act(std::vector<Tablet*> tablets) {
    if (tablets.size() == 2 && tablets[0] == tablets[1]) tablets.pop_back();
    std::erase_if(tablets, [&](Tablet* tablet) { return !getReady(*tablet); });
    if (tablets.empty()) return;
    if (tablets.size() == 1 && tablets[0]->name == "lena" && !isEvening_) addWhoIsAnswered(tablets);
    const std::string older = stored(tablets.back()->name).version;
    Device& unlucky = tablets[0]->device;
    if (!isEvening_) mishaps_.prepare(unlucky);
    const bool areInTurn = mishaps_.upTo(2) == 1;
    std::vector<std::future<std::string>> said(tablets.size());
    for (std::size_t i = tablets.size(); i-- > 0;) {
      said[i] = std::async(std::launch::async, [tablet = tablets[i]] {
        tablet->device.send(tablet->control);
        const Texts said = tablet->device.toasts();
        return said.empty() ? "" : said.back();
      });
      if (areInTurn) said[i].wait();
    }
    for (auto& each : said) each.wait();
    mishaps_.end(unlucky);
    for (std::size_t i = 0; i < tablets.size(); ++i) {
      Tablet& tablet = *tablets[i];
      const std::string words = said[i].get();
      // An answer and a newer work never both arrive: one would be for nothing.
      const bool isNewer = words.starts_with("You have submitted") && tablets[0]->name == "lena" &&
                           tablet.device.version(tablet.name) != older;
      EXPECT_FALSE(isNewer && tablets[0]->device.row(tablet.name) == "Teacher Feedback, 2, " + word_)
          << words;
      if (!tablet.device.running())
        tablet.device.comeBack();
      else if (tablet.name == "lena")
        checkTeacher(tablet, words, tablets.size() == 1);
      else
        checkPupil(tablet, words, tablets.size() == 1);
    }
  }

  // On the other tablet, where the same pupil has made something else.
  void addWhoIsAnswered(std::vector<Tablet*>& tablets) {
    for (auto& tablet : pupils_) {
      if (!tablets[0]->device.row(tablet.name).ends_with(word_) || tablet.status() == "Submitted") continue;
      make(tablet);
      getReady(tablet);
      return tablets.push_back(&tablet);
    }
  }

  bool getReady(Tablet& tablet) {
    const bool isTeacher = tablet.name == "lena";
    if (isTeacher) {
      look(tablet);
      if (!tablet.device.scrollTo("Submitted")) return false;
      tablet.device.answer(word_);
    }
    tablet.device.openList();
    tablet.before = tablet.status();
    const bool mayAsk =
        tablet.before == "Submitted" || (tablet.device.find("Submitted before") && mishaps_.upTo(2) == 1);
    tablet.control = isTeacher ? "submit" : mayAsk ? "getTeacherFeedBack" : "submitActivity";
    if (isTeacher) tablet.device.touch("selectall");
    return true;
  }

  // ---- Pupils ----

  void make(Tablet& tablet) {
    if (tablet.status() == "Submitted") return;
    tablet.device.openWork(tablet.status());
    for (auto& made : tablet.device.takePhotoAndSpeak(int(tablet.made.size()))) tablet.made.push_back(made);
    tablet.device.write(word_);
    tablet.device.save();
    tablet.made.push_back(word_);
  }

  // `isAlone`: nobody else has done anything since.
  void checkPupil(Tablet& tablet, const std::string& said, bool isAlone) {
    const std::string& before = tablet.before;
    const std::string now = tablet.status();
    const Stored there = stored(tablet.name);
    const bool isMine = !isAlone || there.version == tablet.device.version(tablet.name),
               isAnswered = !isAlone || there.isAnswer();
    const struct {
      const char* begins;
      bool isTrue;
    } sentences[] = {
        {"You have submitted the activity successfully", now == "Submitted" && isMine},
        {"Your teacher has already answered", now == "Teacher Feedback" && isMine && isAnswered},
        {"You have received teacher feedback", now == "Teacher Feedback" && isMine && isAnswered},
        {"Your teacher has answered another version of this",
         now == "Teacher Feedback" && isMine && isAnswered},
        {"Your teacher has not sent the feedback", now == before && (!isAlone || !there.isAnswer())},
        {"Your teacher has closed this class.", now != "Submitted" && isAnew_},
        {"Your teacher has opened this class anew.", now == "Not Submitted" && isAnew_},
        {"You need to edit this exercise", now == before},
        {"ERROR - Failed to", now == before},
        {"Your list could not be saved.", now == before && mishaps_.isDiskFull},
        {"The work could not be packed.", now == before && mishaps_.isDiskFull},
        {"Please free some space", now == before && mishaps_.isDiskFull},
    };
    auto found =
        std::ranges::find_if(sentences, [&](auto& sentence) { return said.starts_with(sentence.begins); });
    EXPECT_TRUE(found != std::end(sentences) && found->isTrue)
        << tablet.name << ", " << before << ", now " << now << ": " << said << "; there is one of "
        << there.sender;
    EXPECT_TRUE(said.find("free some space") == said.npos || mishaps_.isDiskFull) << said;
    if (said.starts_with("Your teacher has closed")) {
      tablet.device.leaveTopic();
      tablet.device.joinClass("owls");
    }
    if (tablet.device.screen() != "topic_contents_layout") tablet.device.openTopic();
  }

  // ---- The teacher ----

  void look(Tablet& teacher) {
    Device& lena = teacher.device;
    std::map<std::string, std::string> before;
    for (auto& pupil : pupils_) before[pupil.name] = lena.row(pupil.name);
    std::string said;
    auto openList = [&] {
      lena.openList();
      for (auto& message : lena.toasts()) said += message + "\n";
    };
    openList();
    if (lena.screen() != "topic_contents_layout") {
      EXPECT_TRUE(said.find("You have opened this class anew") != said.npos && isAnew_) << said;
      lena.openTopic();
      openList();
    }
    for (auto& [pupil, row] : before) {
      const Stored there = stored(pupil);
      const std::string now = lena.row(pupil), status = there.version.empty() ? ""
                                                        : there.isAnswer()    ? "Teacher Feedback"
                                                                              : "Submitted";
      EXPECT_EQ(now.substr(0, now.find(',')), status) << pupil << " " << said;
      EXPECT_EQ(lena.version(pupil), there.version) << pupil;
      const std::string words = row.substr(row.rfind(' ') + 1);  // that may not have gone out yet
      EXPECT_TRUE(!row.starts_with("Submitted") || words == "NA" || now.ends_with(words) || now.empty() ||
                  said.find(words) != said.npos)
          << pupil << ": " << row << " became " << now << "; " << said;
    }
  }

  void checkTeacher(Tablet& teacher, const std::string& said, bool isAlone) {
    const bool isSent = said.starts_with("You have successfully submitted") ||
                        said.starts_with("Your feedback has gone to "),
               isLate = said.starts_with("There is a newer version of the activity of ");
    EXPECT_TRUE(isSent || (isLate && !isAlone) || said.starts_with("ERROR - Failed to send the feedback") ||
                mishaps_.isDiskFull)
        << said;
    EXPECT_TRUE(said.find("free some space") == said.npos || mishaps_.isDiskFull) << said;
    for (auto& pupil : pupils_)
      if (const std::string row = teacher.device.row(pupil.name); row.ends_with(word_) && isSent) {
        EXPECT_TRUE(row.starts_with("Teacher Feedback")) << row << ": " << said;
        EXPECT_TRUE(!isAlone || stored(pupil.name).isAnswer()) << said;
      }
  }

  void openAnew() {
    Device& lena = teachers_.front().device;
    lena.leaveTopic();
    lena.closeClass("The Owls");
    lena.openClass("owls", "The Owls");
    lena.openTopic();
    isAnew_ = true;
  }

  // In the end all goes well: each pupil hands in, and reads the answer.
  void end() {
    isEvening_ = true;
    for (auto& tablet : pupils_) {
      const std::string all = tablet.device.everything();
      for (auto& made : tablet.made) EXPECT_NE(all.find(made), all.npos) << tablet.name << " " << made;
      act({&tablet});  // it may still show the class of the morning
      for (int tries = 0; tries < 4 && tablet.status() != "Submitted"; ++tries) {
        make(tablet);
        act({&tablet});
      }
    }
    Tablet& lena = teachers_.back();
    for (std::size_t tries = 0; tries <= pupils_.size(); ++tries) {
      look(lena);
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
  Mishaps mishaps_;
  std::list<Tablet> teachers_, pupils_;
  std::string word_;
  bool isAnew_ = false;  // the class, since noon
  bool isEvening_ = false;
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
