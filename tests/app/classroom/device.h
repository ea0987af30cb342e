// A member of the class "The Owls" with a device, and functions for all steps from creating a work to reading
// its grade.
#pragma once

#include <filesystem>
#include <fstream>

#include "app/course/grading.h"
#include "app/creator/voices.h"
#include "app/editor/ownPictures.h"
#include "tests/app/classroom/member.h"
#include "tests/app/editor/project.h"

namespace app {

class Device : public Member {
 public:
  Device(const Cloud& cloud, const std::string& name) : Member(cloud, "sch001." + name) {}
  Device(const Cloud& cloud, const App& other) : Member(cloud, other) {}

  // Kills the app, as if the battery had run out, and returns to the topic.
  void restartAndOpenTopic() {
    kill();
    start();
    settle();
    openTopic();
  }

  void openList() {  // the list of works for the topic's first activity
    if (shows("list")) {
      touch("list");
      advance(1s);
    }
    touch(findAll("assets/global_student_print.png").at(0));
    settle(2s);
    advance(2s);
  }
  bool scrollTo(const std::string& row) {
    for (int drags = 0; drags < 9; ++drags) {
      const ObjectSnapshot object = find(row);
      if (!object) return false;
      if (object.onScreen && object.bounds.top > 186 && object.bounds.bottom < 540) return true;
      drag({{500, 400}, {500, object.bounds.top > 186 ? 300 : 500}}, 300ms);
      advance(1s);
    }
    return false;
  }
  std::string openWork(std::string row) {  // returns the screen that opens
    openList();
    // If the pupil has submitted the work from another tablet, the row says "Submitted before".
    if (row == "Not Submitted" && !find(row)) row = "Submitted before";
    scrollTo(row);
    touch(row);
    settle(2s);
    return screen();
  }
  void saveAndLeave() {
    touch("creator/save_button.png");
    touch("creator/home_button.png");
    advance(1s);
    EXPECT_EQ(screen(), "topic_contents_layout");
  }
  void grade(const std::string& feedback) {
    enterGrade(feedback);
    touch("assets/done.png");
  }
  void enterGrade(const std::string& feedback) {  // enters the feedback, and two stars in each category
    touch("creator/give_feedback.png");
    for (double y : {144.0, 208.0, 272.0}) touch(637, y);
    fill("Feedback", feedback);
  }

  void leaveTopic() {  // back to the classes
    if (shows("list")) touch("list");
    advance(1s);
    touch("assets/back.png");
    declinePacks();
    touch("assets/back.png");
  }

  // Touches a control, and then "yes" if the app asks for confirmation. Returns the beginning of the app's
  // message.
  std::string send(const std::string& control) {
    advance(8s);
    touch(control);
    if (running() && shows("assets/yes.png")) touch("assets/yes.png");
    settle(500ms);
    return toasts().empty() ? "" : toasts().back().substr(0, 40);
  }

  std::string row(const std::string& pupil) {  // such as "Submitted, 2, Lovely!"
    return run(
        [](std::string pupil) {
          for (auto& work : worksOn("My_Animal"))
            if (work.username == pupil) return work.status + ", " + work.grade + ", " + work.feedback;
          return ""s;
        },
        "sch001." + pupil);
  }
  std::string version(const std::string& pupil) {  // the ETag in the pupil's row
    return run(
        [](std::string pupil) {
          for (auto& work : worksOn("My_Animal"))
            if (work.username == pupil) return work.etagvalue;
          return ""s;
        },
        "sch001." + pupil);
  }
  void addText(const std::string& words) {
    run(
        [](std::string words) {
          creator::arr[0][0].push_back(sample::textOf(words, 100, 100, creator::frame[0][0][0]));
        },
        words);
  }
  std::string summary() {  // Mia's row, and the animals on the pages of her work
    const std::string pages = read("documents/sch001.mia_owls/My_Animal/arr.xml");
    std::string all = row("mia");
    for (auto animal : {"snail", "slug"})
      if (pages.find(animal) != pages.npos) all += ": "s + animal;
    return all;
  }
  std::string pageTexts() {  // the texts on the open work's first page
    return run([] {
      std::string all;
      for (auto& element : creator::arr[0][0]) all += element.textstr + " | ";
      return all;
    });
  }

  // Adds a photo and a voice recording to the open book. Returns two texts that the result of `allOwnContent`
  // contains as long as these two files exist.
  Texts addPhotoAndVoice(int frame) {
    run(
        [](int frame) {
          setPhotoSources({.library = [](auto answer) { answer(readFile("creator/2.jpg")); }});
          editor::pickFromGallery();
          EXPECT_TRUE(writeFile(creator::voiceFile(0, frame), "voice" + std::to_string(frame) + "."));
        },
        frame);
    settle();
    const std::string photo = run([] { return creator::arr[0][0].back().object; });
    return {"voice" + std::to_string(frame) + ".", photo.substr(photo.find('/') + 1) + " exists"};
  }
  std::string allOwnContent() {  // the files and pages of the pupil's work and own books
    return run([](const Json&) -> Json {
      const std::string own = user().name();
      Texts folders{own + "_owls/My_Animal"};
      for (auto& book : listFolder(documents / ("Project/" + own)))
        folders.push_back("Project/" + own + "/" + book);
      std::string all;
      for (auto& folder : folders)
        for (auto& file : listFolder(documents / folder)) {
          all += file + " exists\n";
          if (file == "arr.xml" || file.ends_with(".wav"))
            all += readFile(documents / (folder + "/" + file)).value_or("");
        }
      return all;
    });
  }

  // The next three functions open a work from the topic, and return to the topic.
  void createWork(const std::string& words) {
    openWork("Not Submitted");
    addText(words);
    saveAndLeave();
  }
  void editAnsweredWork(const std::string& words) {  // and opens the list again
    openWork("Teacher Feedback");
    addText(words);
    saveAndLeave();
    openList();
  }
  void answer(const std::string& feedback) {
    openWork("Submitted");
    grade(feedback);
    saveAndLeave();
  }
  std::string sendAnswers() {
    openList();
    touch("selectall");
    return send("submit");
  }
};

inline void createClass(Device& lena) {
  lena.createClass("owls", "The Owls");
  lena.openTopic();
}
inline void addPupil(const Cloud& cloud, const std::string& name) {
  cloud.adminCommand({"set", "Students1", "new", "username=sch001." + name, "password=sunny-days"});
  std::ofstream(cloud.folder() + "/passwords.txt", std::ios::app) << "sch001." << name << "  sunny-days\n";
}
inline void join(Device& pupil) {
  pupil.joinClass("owls");
  pupil.openTopic();
}
// Creates a work that can be submitted, and opens the list.
inline void joinAndCreateWork(Device& pupil, const std::string& words) {
  join(pupil);
  pupil.createWork(words);
  pupil.openList();
}
// Creates different works on two tablets of one pupil.
inline void createWorksOnBoth(Device& tablet1, Device& tablet2) {
  joinAndCreateWork(tablet1, "a snail");
  joinAndCreateWork(tablet2, "a slug");
}
// Changes the database of the services.
inline void changeDatabase(const Cloud& cloud, const std::string& statement) {
  setFolders({.documents = cloud.folder()});
  Database services = openDatabase(documents / "cloud.db");
  EXPECT_TRUE(services.run(statement));
  services.close();
  setFolders({});
}

}  // namespace app
