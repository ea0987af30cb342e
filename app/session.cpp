#include "app/session.h"

#include "app/databases.h"
#include "app/feedback.h"
#include "app/parse/parsehandler.h"
#include "app/toast.h"
#include "app/user.h"

namespace app {

bool loadRecords() {
  auto record = parseHandlerPBF->loadAppGlobalData();
  if (!record) {
    toast->show(freeSpaceHint(startAgain), 6000ms);
    return false;
  }
  gAppGlobalData = *record;
  usersessiondata = parseHandlerPBF->init(textAt(gAppGlobalData, "lastloggedinuser"));
  return true;
}

void reloadSession() {
  PBFGlobalDb = {};
  userName = "";
  studentsOfSchool.reset();
  gAppGlobalData = parseHandlerPBF->loadAppGlobalData().value_or(gAppGlobalData);
  usersessiondata = parseHandlerPBF->init(textAt(gAppGlobalData, "lastloggedinuser"));

  if (user().isSignedIn()) {
    openUserDatabase();
    feedback::assignOldMessageFile();
  }
  if (user().isSignedIn() && user().isTeacher()) {
    userTable(StudentsOfSchoolTableName);
    Json students = Json::array();
    for (auto& row :
         PBFGlobalDb.rows("SELECT username, fullname, objectId FROM " + StudentsOfSchoolTableName))
      students.push_back(
          {{"username", row["username"]}, {"fullname", row["fullname"]}, {"objectId", row["objectId"]}});
    if (students.empty())
      parseHandlerPBF->getStudentssOfASchool(usersessiondata);
    else
      studentsOfSchool = students;
  }
}

void updateStudentsOfSchool(const Json& students) {
  studentsOfSchool = students;
  if (!PBFGlobalDb) return;  // the user has signed out in the meantime
  userTable(StudentsOfSchoolTableName);
  // One transaction, since single statements would take a minute for a large school.
  PBFGlobalDb.runTransaction([&] {
    // The whole list is replaced. Otherwise a pupil whom an administrator has renamed would also stay in it
    // under the old name.
    PBFGlobalDb.run("DELETE FROM " + StudentsOfSchoolTableName);
    for (auto& student : students)
      PBFGlobalDb.run(
          "INSERT INTO " + StudentsOfSchoolTableName + " (username, fullname, objectId) VALUES (?, ?, ?)",
          {textAt(student, "username"), textAt(student, "fullname"), textAt(student, "objectId")});
    return true;
  });
}

std::optional<Json> getGlobalCoursesListFromDb() {
  if (!PBFGlobalDb) return std::nullopt;
  userTable("GlobalUserCourses");
  Json courses = Json::array();
  for (auto& row :
       PBFGlobalDb.rows("SELECT classcode, description, fullname, objectId FROM GlobalUserCourses"))
    courses.push_back({{"classcode", row["classcode"]},
                       {"description", row["description"]},
                       {"fullname", row["fullname"]},
                       {"objectId", row["objectId"]}});
  if (courses.empty()) return std::nullopt;
  return courses;
}

}  // namespace app
