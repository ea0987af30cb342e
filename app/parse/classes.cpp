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

std::string tileClassId(const std::string& classcode) {
  const Rows tiles =
      userTable(GlobalDbTableName)
          .rows("SELECT objectId FROM " + GlobalDbTableName + " WHERE classcode = ?", {classcode});
  return tiles.empty() ? "" : tiles.back()["objectId"];
}

// When a class was deleted, a new class can get its code. Returns this new class, if there is one and the
// user belongs to it.
static Task<Reply> newerClass(Json session, std::string classcode) {
  const School school(session);
  const std::string user = textAt(session, "userObjectId");
  Reply found = co_await query(school.classrooms, with("schoolname", school.code, "classcode", classcode), 1);
  if (!User(session).isStudent() && textAt(found.first(), "teacherptr") != user) found.result.clear();
  if (User(session).isStudent() && !found.first().is_null()) {
    const Json membership = with("schoolname", school.code, "studentptr", user, "classroomptr",
                                 textAt(found.first(), "objectId"));
    Reply member = co_await query(school.memberships, membership, 1);
    if (member.first().is_null()) found = member;
  }
  co_return found;
}

static const struct {
  const char *closed, *replaced;
} pupilMessages{
    "Your teacher has closed this class. Your work is still here: if the class is open again, join it "
    "with the same code and hand your work in.",
    "Your teacher has opened this class again. Your work is still here: please hand it in again."},
    teacherMessages{
        "This class no longer exists. If you have deleted it on another device, please delete it here, "
        "too. If not, create it again with the same code: feedback that you have not sent yet is still "
        "here.",
        "You have opened this class again on another device, and now it is here, too. Feedback that you have "
        "not sent yet comes back when your student hands in the work again."};

Task<ClassState> refreshClass(Json session, std::string classcode, std::string failed) {
  const School school(session);
  const std::string oldClassId = tileClassId(classcode);
  if (oldClassId.empty()) {
    co_await yieldToMainLoop();
    co_return ClassState();
  }
  Reply found = co_await query(school.classrooms, with("objectId", oldClassId), 1);
  if (!found.failed() && !found.first().is_null()) co_return ClassState();
  if (!found.failed()) found = co_await newerClass(session, classcode);
  if (found.failed()) co_return ClassState{ClassState::unknown, failed.empty() ? "" : failure(found, failed)};
  // If another user has signed in meanwhile, the classes on this device are now that user's, and must not be
  // changed.
  if (!isSignedIn(textAt(session, "username"))) co_return ClassState{ClassState::unknown};

  const auto& messages = User(session).isStudent() ? pupilMessages : teacherMessages;
  if (found.first().is_null()) {
    // Resets the pupil's works that were waiting for an answer, so that they can be handed in again.
    const bool areReset =
        !User(session).isStudent() ||
        userTable(ActivityTableName)
            .run("DELETE FROM " + ActivityTableName + " WHERE classcode = ? AND status = 'Submitted'",
                 {classcode});
    deliver("WorksChanged");
    if (!areReset)
      co_return ClassState{ClassState::unknown, "Your list could not be saved. " + freeSpaceHint()};
    co_return ClassState{ClassState::closed, messages.closed};
  }
  const Json newer = classroomRecord(found.first());
  const s3::Result course = co_await downloadCourse(session, newer);
  if (!isSignedIn(textAt(session, "username"))) co_return ClassState{ClassState::unknown};
  if (!course.succeeded()) co_return ClassState{ClassState::unknown, courseFailure(newer, course)};
  deliver("ClassroomRenewed", {.payload = newer});
  if (tileClassId(classcode) == oldClassId) co_return ClassState{ClassState::unknown, freeSpaceHint()};
  co_return ClassState{ClassState::replaced, messages.replaced};
}

static DetachedTask showClassState(Json session, std::string classcode) {
  const ClassState classState = co_await refreshClass(session, classcode, "");
  if (!classState.message.empty()) toast->show(classState.message, 9000ms);
}

void CloudClient::refreshClassroom(const Json& userData, const std::string& classcode) {
  showClassState(userData, classcode);
}

}  // namespace app
