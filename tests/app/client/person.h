// A user with the app on a device of their own. The results of the cloud client are recorded here, instead of
// being handled by the screens.
#pragma once

#include <gtest/gtest.h>

#include "app/databases.h"
#include "app/main.h"
#include "app/parse/backend.h"
#include "app/parse/generations.h"
#include "app/parse/news.h"
#include "app/progress.h"
#include "app/results.h"
#include "tests/support/app.h"
#include "tests/support/cloud.h"

namespace app {

// Adds records to the service. `select` is an SQL query for their columns `class` and `fields`.
inline void addRecords(const Cloud& cloud, const std::string& select) {
  setFolders({.documents = cloud.folder()});
  Database service = openDatabase(documents / "cloud.db");
  EXPECT_TRUE(service.run("INSERT INTO objects (class, fields) " + select));
  service.close();
  setFolders({});
}

class Person : public App {
 public:
  using Act = void (*)(const Json& in);  // runs in the app's process, so it can't capture anything

  // `client`: the module of an older cloud client, which the app then uses instead of the current one.
  explicit Person(const Cloud& cloud, const std::string& client = "", const Json& settings = {})
      : App({.cloud = &cloud, .settings = settings}), client_(client), cloud_(cloud) {
    App::run(listen);
    run(selectClient, client_);
  }

  void start() {
    App::start();
    App::run(listen);
    run(selectClient, client_);
  }

  // Runs `act`, and returns all results for the screens and all messages.
  std::string messagesOf(Act act, const Json& in = {}) {
    advance(8s);  // older messages disappear
    run(
        [](const Json& in) -> Json {
          results.clear();
          reinterpret_cast<Act>(in[0].get<std::uintptr_t>())(in[1]);
          return nullptr;
        },
        {reinterpret_cast<std::uintptr_t>(act), in});
    settle();
    advance(500ms);
    std::string all;
    for (auto& result : run([](const Json&) -> Json { return results; }))
      all += result.get<std::string>() + " | ";
    for (auto& message : toasts()) all += message + " | ";
    return all.substr(0, std::max<std::size_t>(all.size(), 3) - 3);
  }

  // Does the same as `messagesOf` while the busy dialog is open, and expects that `act` closes the dialog.
  std::string resultOf(Act act, const Json& in = {}) {
    App::run([] { startProgressDialog("Please wait"); });
    std::string said = messagesOf(act, in);
    EXPECT_FALSE(running() && run([](const Json&) { return Json(progressDialogShown()); }) == true) << said;
    return said;
  }

  // Returns the data that came with the last result for a screen.
  Json lastPayload() {
    return run([](const Json&) -> Json { return payload; });
  }

  void signIn(const std::string& name, const std::string& role = "Student") {
    resultOf([](const Json& in) { parseHandlerPBF->loginUser(in[0], in[1], in[2], gAppGlobalData); },
             {"global." + name, cloud_.password(name), role});
    EXPECT_EQ(session()["username"], name);
    EXPECT_EQ(session()["isLoggedIn"], true) << name;
  }
  Json session() {
    return run([](const Json&) -> Json { return usersessiondata; });
  }

 private:
  inline static std::vector<std::string> results;
  inline static Json payload;

  static void report(const std::string& result, const Json& with = {}) {
    results.push_back(result);
    payload = with;
  }
  static void listen() {
    removeCreateClassUI = [](auto, auto objectId) {
      // Adds the new class to the classes on this device, as the app's own screen does.
      userTable(GlobalDbTableName).run("INSERT INTO Classrooms (objectId) VALUES (?)", {objectId});
      report("created", objectId);
    };
    removeJoinClassUI = [](auto, auto, auto title, auto) { report("joined", title); };
    callNextSceneOnDataDownloadComplete = [] { report("downloaded"); };
    checkClassActivityCallBack = [] { report("checked"); };
    updateListOfStudents = [](auto& members, auto&) { payload = members; };
    updateAllCoursesCreatedRJoined = [](auto& classrooms) { report("classrooms", classrooms); };
    updateGlobalClassesList = [](auto& courses) { report("open courses", courses); };
    updatelistofcourses = [](auto& courses) {
      report("courses", courses);
      stopProgressDialog("");
    };
    onReviewModeEditorCallback = [](bool, auto& code, auto& with) { report(code, with); };
  }

  static Json selectClient(const Json& client) {
    const std::pair<const char*, CloudClient& (*)()> clients[] = {
        {"parsehandler_Kmt", parsehandler_Kmt},
        {"parsehandler_sat_eve", parsehandler_sat_eve},
        {"parsehandler_ori", parsehandler_ori}};
    for (auto& [name, get] : clients)
      if (client == name && load("parse."s + name)) parseHandlerPBF = &get();
    return nullptr;
  }

  const std::string client_;

 protected:
  const Cloud& cloud_;
};

}  // namespace app
