#include "app/parse/classes.h"

#include "app/databases.h"
#include "app/parse/courses.h"
#include "app/toast.h"
#include "app/user.h"

namespace app {

Json classroomRecord(const Json& object) {
  Json classroom = only(object, {"objectId", "fullname", "classcode", "description"});
  classroom["courseObjectId"] = textAt(object, "courseptr");
  classroom["teacherObjectId"] = textAt(object, "teacherptr");
  return classroom;
}

std::string classOfTile(const std::string& classcode) {
  const Rows tiles =
      userTable(GlobalDbTableName)
          .rows("SELECT objectId FROM " + GlobalDbTableName + " WHERE classcode = ?", {classcode});
  return tiles.empty() ? "" : tiles.back()["objectId"];
}

// The class that has this code by now, when this user belongs to it, too.
static Awaited<Reply> newerClass(Json session, std::string classcode) {
  const School school(session);
  const std::string user = textAt(session, "userObjectId");
  Reply found = co_await query(school.classrooms, with("schoolname", school.code, "classcode", classcode), 1);
  if (!User(session).isStudent() && textAt(found.first(), "teacherptr") != user) found.result.clear();
  if (User(session).isStudent() && !found.first().is_null()) {
    const Json link = with("schoolname", school.code, "studentptr", user, "classroomptr",
                           textAt(found.first(), "objectId"));
    Reply member = co_await query(school.memberships, link, 1);
    if (member.first().is_null()) found = member;
  }
  co_return found;
}

static const struct {
  const char *closed, *renewed;
} toPupil{
    "Your teacher has closed this class. Your work is still here: if the class is open again, join it "
    "with the same code and hand your work in.",
    "Your teacher has opened this class anew. Your work is still here: please hand it in again."},
    toTeacher{
        "This class is not there any more. If you have deleted it on another device, please delete it here, "
        "too. If not, create it again with the same code: what you have written and not sent yet is still "
        "here.",
        "You have opened this class anew on another device, and now it is here, too. What you have written "
        "about a work and not sent yet comes back when your student hands it in again."};

Awaited<ClassNow> classNow(Json session, std::string classcode, std::string failed) {
  const School school(session);
  const std::string own = classOfTile(classcode);
  if (own.empty()) {
    co_await later();
    co_return ClassNow();
  }
  Reply found = co_await query(school.classrooms, with("objectId", own), 1);
  if (!found.failed() && !found.first().is_null()) co_return ClassNow();
  if (!found.failed()) found = co_await newerClass(session, classcode);
  if (found.failed()) co_return ClassNow{ClassNow::notKnown, failed.empty() ? "" : failure(found, failed)};
  if (!isSignedIn(textAt(session, "username"))) co_return ClassNow{ClassNow::notKnown};  // not their tile

  const auto& words = User(session).isStudent() ? toPupil : toTeacher;
  if (found.first().is_null()) {
    // What waited for an answer is the pupil's own again.
    const bool areFree =
        !User(session).isStudent() ||
        userTable(ActivityTableName)
            .run("DELETE FROM " + ActivityTableName + " WHERE classcode = ? AND status = 'Submitted'",
                 {classcode});
    deliver("WorksChanged");
    if (!areFree) co_return ClassNow{ClassNow::notKnown, "Your list could not be saved. " + makeRoom()};
    co_return ClassNow{ClassNow::closed, words.closed};
  }
  const Json newer = classroomRecord(found.first());
  const std::string status = co_await courseFetched(session, newer);
  if (!isSignedIn(textAt(session, "username"))) co_return ClassNow{ClassNow::notKnown};
  if (!s3::succeeded(status)) co_return ClassNow{ClassNow::notKnown, courseFailed(newer, status)};
  deliver("ClassroomRenewed", {.payload = newer});
  if (classOfTile(classcode) == own) co_return ClassNow{ClassNow::notKnown, makeRoom()};
  co_return ClassNow{ClassNow::renewed, words.renewed};
}

static Chain lookAtClass(Json session, std::string classcode) {
  const ClassNow now = co_await classNow(session, classcode, "");
  if (!now.message.empty()) toast->show(now.message, 9000ms);
}

void CloudClient::lookUpClassroom(const Json& userData, const std::string& classcode) {
  lookAtClass(userData, classcode);
}

}  // namespace app
