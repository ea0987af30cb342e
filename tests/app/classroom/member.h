// The app on a device, with the real services and a signed-in user. Most tests use a pupil or a teacher of
// the school sch001.
#pragma once

#include "app/parse/parsehandler.h"
#include "app/progress.h"
#include "app/user.h"
#include "tests/support/app.h"
#include "tests/support/cloud.h"

namespace app {

// Holds a finger on `target`, by default long enough for the question that a long press opens.
inline void longPress(App& app, const std::string& target, Ms time = 1100ms) {
  const Box place = app.find(target).bounds;
  const double x = (place.left + place.right) / 2, y = (place.top + place.bottom) / 2;
  app.finger(1, Phase::began, x, y);
  app.advance(time);
  app.finger(1, Phase::ended, x, y);
}

struct Member : App {
  Member(const Cloud& cloud, const std::string& name)
      : App({.cloud = &cloud, .settings = {{"doors", "classrooms learn"}}}) {
    signIn(name, cloud.password(name));
  }
  // Another computer of the same user, with the same home folder.
  Member(const Cloud& cloud, const App& other)
      : App({.cloud = &cloud, .settings = {{"doors", "classrooms learn"}}, .folder = other.folder()}) {
    settle();
  }

  void signIn(const std::string& name, const std::string& password) {
    run(
        [](std::string name, std::string password) {
          startProgressDialog("Logging in ...");
          parseHandlerPBF->loginUser("global." + name, password, "Student", gAppGlobalData);
        },
        name, password);
    settle();
    EXPECT_EQ(run([](const Json&) -> Json { return user().name(); }), name);
  }

  // Touches `target`, and waits until the requests to the services have ended.
  void touchAndWait(const std::string& target) {
    advance(7s);  // older messages disappear, so that `toasts` returns only new ones
    touch(target);
    settle();
    advance(300ms);
    EXPECT_FALSE(run([](const Json&) -> Json { return progressDialogShown(); })) << target;
  }

  // Handles replies until `condition` returns true. Unlike `settle`, doesn't wait for replies that may never
  // arrive.
  bool handleRepliesUntil(const std::function<bool()>& condition) {
    return waitUntil([&] {
      run([] {
        if (waitForPosted(10ms)) runPosted();
      });
      return condition();
    });
  }

  void goToClassrooms() {
    if (screen() == "menu") touchAndWait("assets/door_classrooms.png");
  }
  void createClass(const std::string& code, const std::string& title,
                   const std::string& course = "First Stories") {
    goToClassrooms();
    touchAndWait("assets/create_class.png");
    touch("Select");
    touch(course);
    fill("Enter Title", title);
    fill("Enter Class Code", code);
    fill("Enter Description", "We write.");
    touchAndWait("assets/create_class.png");
  }
  void removeClass(const std::string& title) {  // a teacher deletes the class, a pupil leaves it
    goToClassrooms();
    longPress(*this, title);
    touchAndWait("assets/yes_final.png");
  }
  void joinClass(const std::string& code) {
    goToClassrooms();
    touch("assets/join_class.png");
    fill("Enter Course Code", code);
    touchAndWait("assets/join.png");
  }
  // Opens the topic "Animals" of the class with this title.
  void openTopic(const std::string& title = "The Owls") {
    goToClassrooms();
    if (screen() != "topics_layout") touchAndWait(title);
    declinePacks();
    touch("Animals");
    settle(1s);
    EXPECT_EQ(screen(), "topic_contents_layout");
  }
  void declinePacks() {
    if (!shows("assets/download_later.png")) return;
    touch("assets/download_later.png");
    touch("assets/close.png");
  }
};

}  // namespace app
