// Classrooms: creating and deleting, joining and leaving, and their lists.
#include "app/course/pack.h"
#include "app/databases.h"
#include "app/lengths.h"
#include "app/main.h"
#include "app/parse/classes.h"
#include "app/parse/courses.h"
#include "app/parse/news.h"
#include "app/toast.h"

namespace app {
namespace {

const std::string notCreated = "Failed to create the classroom.",
                  notDeleted = "Failed to delete the classroom.", notJoined = "Failed to join the classroom.",
                  notLeft = "Failed to leave the classroom.";

bool isStudent(const Json& session) { return textAt(session, "userrole") == "Student"; }

Json toRecords(const Json& objects, Json (*recordOf)(const Json&)) {
  Json records = Json::array();
  for (auto& object : objects) records.push_back(recordOf(object));
  return records;
}
Json persons(const Json& objects) {
  return toRecords(objects, [](const Json& person) {
    return only(person, {"objectId", "username", "fullname"});
  });
}

// Queries a list and passes it to `found`. If the list is empty, or the query fails, ends the operation with
// the message `emptyMessage` or `failed`.
DetachedTask fetchList(std::string objectClass, Json where, std::string emptyMessage, std::string failed,
                       std::function<void(const Json&)> found) {
  Reply list = co_await query(objectClass, where);
  if (list.failed()) co_return stopProgressDialog(failure(list, failed));
  if (list.result.empty()) co_return stopProgressDialog(emptyMessage);
  found(list.result);
}

// Like `fetchList`, but in the background: shows no message, leaves the busy dialog of other operations
// alone, and also passes an empty list.
DetachedTask fetchInBackground(Json session, std::string objectClass, Json where,
                               std::function<void(const Json&)> found) {
  Reply list = co_await query(objectClass, where);
  if (list.failed()) co_return print("Can't get the list of " + objectClass + ": " + list.error);
  // `found` changes the lists of the signed-in user. By now this may be somebody else.
  if (isSignedIn(textAt(session, "username"))) found(list.result);
}

Json ownClass(const School& school, const std::string& classcode) {
  Json where = with("schoolname", school.code, "classcode", classcode);
  if (const std::string own = tileClassId(classcode); !own.empty()) where["objectId"] = own;
  return where;
}

// Ends an attempt to leave or delete a classroom, and shows the message. The screen has already hidden the
// classroom's tile. It now deletes the tile if `isGone` is true, and otherwise shows it again.
void endLeaving(const std::string& classcode, bool isGone, const std::string& message) {
  stopProgressDialog(message);
  if (classroomLeft) classroomLeft(classcode, isGone);
}

void fetchLogo(const School& school) {
  const Path logo = documents / (school.code + ".png");
  if (school.hasStorage() && !fileExists(logo))
    s3::downloadFile(school.storage, school.code + "/", "schoollogo.png", logo, [](auto) {});
}

}  // namespace

School::School(const Json& session) {
  const bool isOpen = isTrue(session, "isGlobalUser");
  const std::string suffix = isOpen ? "0" : textAt(session, "suffix");
  code = isOpen ? "global" : textAt(session, "username").substr(0, 6);
  classrooms = "Classroom" + suffix;
  memberships = "ClassroomStudents" + suffix;
  teachers = "Teachers" + suffix;
  students = "Students" + suffix;
  storage = {textAt(session, "folder"), textAt(session, "folderurl"), backend::sessionToken()};
  // The services may have moved to another host since this user signed in.
  if (hasStorage() && std::ranges::count(split(setting("formerStorageHosts"), " "), storage.host))
    storage.host = setting("storageHost");
}

// Returns the classrooms with this code, ignoring case: children type it either way.
static Json findIgnoringCase(const Json& classrooms, const std::string& classcode) {
  Json found = Json::array();
  for (auto& classroom : classrooms)
    if (lowerCase(textAt(classroom, "classcode")) == lowerCase(classcode)) found.push_back(classroom);
  return found;
}

// ---- Creating and deleting ----

static bool isOnDevice(const Json& classroom) {
  userTable(GlobalDbTableName);
  return isEntryExists(textAt(classroom, "objectId"), GlobalDbTableName, "global");
}

static bool isSame(const Json& classroom, const Json& other, std::initializer_list<const char*> fields) {
  return std::ranges::all_of(fields,
                             [&](auto field) { return textAt(classroom, field) == textAt(other, field); });
}

// Copies the course of a new class from the web server to the school's storage and to this device. Returns
// the result of the upload, or of the step that has failed.
static Task<s3::Result> copyCourse(Json session, std::string classcode, std::string packUrl, Path scratch) {
  const School school(session);
  const std::string folder = school.folder(classcode);
  const Path archive = scratch / (packName + ".zip");
  const HttpResponse pack = co_await httpDownload(packUrl, archive);
  s3::Result result = resultOf(pack);
  if (result.succeeded()) result = co_await unpackCourse(archive);
  if (result.succeeded()) result = s3::createDirectory(school.storage, folder);
  if (result.succeeded())
    result = co_await uploadToStorage(school.storage, folder, packName + ".zip", archive);
  if (result.succeeded() && !installPack(scratch / packName, packFolder(session, classcode)))
    result = {.error = fileNotWritten};
  co_return result;
}

DetachedTask CloudClient::Implementation::makeClassroom(Json session, Json classroom, std::string packUrl) {
  const School school(session);
  const std::string classcode = textAt(classroom, "classcode");
  Reply taken = co_await query(school.classrooms, with("schoolname", school.code, "classcode", classcode), 1);
  if (taken.failed()) co_return stopProgressDialog(failure(taken, notCreated));

  // If a class with this code exists, the same teacher may have created it in an earlier attempt, in which
  // the reply was lost or the app was terminated. If that class has the title, the description and the course
  // that the teacher wants now, the app only downloads the course.
  const Json known = taken.first();
  const bool isUnconfirmed =
      !known.is_null() && isSame(known, classroom, {"teacherptr"}) && !isOnDevice(known);
  if (isUnconfirmed && isSame(known, classroom, {"fullname", "description", "courseptr"})) {
    const s3::Result course = co_await downloadCourse(session, classroomRecord(known));
    if (!course.succeeded()) co_return stopProgressDialog(storageFailure(course, notCreated));
    unconfirmedClassroom = "";
    co_return stopProgressDialog("ClassroomCreated", {.value1 = textAt(known, "objectId")});
  }
  // If this app has tried to create the class since it was started, and got no reply, the teacher hasn't seen
  // the class yet. So nobody uses it, and it can still be changed to what the teacher wants now.
  const bool canBeChanged = isUnconfirmed && unconfirmedClassroom == classcode;
  if (!canBeChanged) {
    Reply others = co_await queryAll(school.classrooms, with("schoolname", school.code));
    if (others.failed()) co_return stopProgressDialog(failure(others, notCreated));
    if (!findIgnoringCase(others.result, classcode).empty())
      co_return stopProgressDialog("ERROR - Please give a different classcode.");
  }

  // The course is uploaded before the classroom is created. Otherwise children could join a classroom that
  // has no course yet.
  TemporaryFolder scratch;
  s3::Result uploaded = co_await copyCourse(session, classcode, packUrl, scratch.folder);
  if (!uploaded.succeeded()) co_return stopProgressDialog(storageFailure(uploaded, notCreated));
  ReplyTask creating = canBeChanged ? updateObject(school.classrooms, textAt(known, "objectId"), classroom)
                                    : createObject(school.classrooms, classroom);
  Reply created = co_await creating;
  unconfirmedClassroom = created.timedOut() || (canBeChanged && created.failed()) ? classcode : "";
  if (created.failed()) {
    print("onCreateClassroom error - " + created.error);
    co_return stopProgressDialog(failure(created, notCreated));
  }

  // Meanwhile a colleague who wanted the same code may have replaced the course in the storage. If so,
  // this teacher's course is uploaded again. Nobody else can replace it any more: the code is taken now.
  const std::string folder = school.folder(classcode), pack = packName + ".zip";
  const s3::Result lookup = co_await lookUpInStorage(school.storage, folder, pack);
  if (lookup.etag != uploaded.etag)
    uploaded = co_await uploadToStorage(school.storage, folder, pack, scratch / pack);
  if (!uploaded.succeeded()) {
    co_await deleteObject(school.classrooms, textAt(created.result, "objectId"));
    co_return stopProgressDialog(storageFailure(uploaded, notCreated));
  }
  stopProgressDialog("ClassroomCreated", {.value1 = textAt(created.result, "objectId")});
  fetchLogo(school);
}

bool CloudClient::createClassroom(const Json& userData, const std::string& classcode,
                                  const std::string& fullname, const std::string& description,
                                  const std::string& courseptr, const std::string& teacherptr,
                                  const std::string& content_org_url) {
  if (!isPathPart(classcode)) return implementation_->refuse(failure({}, notCreated));
  if (characterCount(classcode) > maxClassCodeLength)
    return implementation_->refuse(
        "ERROR - The class code is too long. Please choose one of up to 16 letters.");
  if (classcode == "hscopy")
    return implementation_->refuse("ERROR - This class code can't be used. Please choose another one.");
  if (characterCount(fullname) > maxFullNameLength)
    return implementation_->refuse("ERROR - The title is too long. Please choose one of up to 64 letters.");

  const School school(userData);
  std::string missing;
  if (textAt(userData, "userrole") != "Teacher") missing = "classroom can only be created by teacher";
  if (school.storage.host.empty()) missing = "folderurl cannot be empty";
  if (school.storage.bucketName.empty()) missing = "folder cannot be empty";
  if (school.code.empty()) missing = "schoolname cannot be empty";
  if (!missing.empty()) {
    print("createClassroom: ERROR - " + missing);
    return implementation_->refuse("ERROR - Only a teacher of a school can create a classroom.");
  }

  const std::int64_t now = unixTime();
  implementation_->makeClassroom(
      userData,
      with("schoolname", school.code, "fullname", fullname, "description", description, "classcode",
           classcode, "courseptr", courseptr, "teacherptr", teacherptr, "createdAt", now, "updatedAt", now),
      content_org_url);
  return true;
}

// Called if the class that the user wants to leave or delete no longer exists. If the user belongs to a new
// class with the same code, the tile becomes the tile of that class. If this device has no tile with this
// code, `refreshClass` returns `open`, and the user gets the message `noSuchClass`.
static DetachedTask endLeavingClosed(Json session, std::string classcode, std::string failed,
                                     std::string noSuchClass) {
  const ClassState classState = co_await refreshClass(session, classcode, failed);
  if (classState.state == ClassState::replaced || classState.state == ClassState::unknown)
    co_return endLeaving(classcode, false, classState.message);
  if (classState.state == ClassState::open) co_return endLeaving(classcode, true, noSuchClass);
  clearPack(session, classcode);
  endLeaving(classcode, true, isStudent(session) ? "LeftClassroom" : "ClassroomDeleted");
}

static DetachedTask closeClassroom(Json session, std::string classcode) {
  const School school(session);
  Reply found = co_await query(school.classrooms, ownClass(school, classcode), 1);
  if (found.failed()) co_return endLeaving(classcode, false, failure(found, notDeleted));
  if (found.first().is_null())
    co_return void(endLeavingClosed(session, classcode, notDeleted,
                                    "ERROR - " + notDeleted + " This classroom does not exist."));
  // Deletes the storage's entry for the classroom's folder before the classroom, so that the teacher can try
  // again if one of the steps fails. With the classroom, the services delete the course and the pupils'
  // works, but not the copies that are to be printed. They refuse to delete another teacher's classroom.
  const bool isOwn = textAt(found.first(), "teacherptr") == textAt(session, "userObjectId");
  if (isOwn && !s3::deleteDirectory(school.storage, school.folder(classcode)).succeeded())
    co_return endLeaving(classcode, false, failure({}, notDeleted));
  Reply deleted = co_await deleteObject(school.classrooms, textAt(found.first(), "objectId"));
  if (deleted.failed()) co_return endLeaving(classcode, false, failure(deleted, notDeleted));
  clearPack(session, classcode);
  endLeaving(classcode, true, "ClassroomDeleted");
}

bool CloudClient::deleteClassroom(const Json& userData, const std::string& classcode) {
  if (classcode.empty()) return implementation_->refuse(failure({}, notDeleted));
  closeClassroom(userData, classcode);
  return true;
}

// ---- Joining and leaving ----

bool CloudClient::joinClassroomByClasscode(const Json& userData, const std::string& classcode) {
  implementation_->joinByCode(userData, classcode);
  return true;
}

DetachedTask CloudClient::Implementation::joinByCode(Json session, std::string classcode) {
  const School school(session);
  Reply found = co_await query(school.classrooms, with("schoolname", school.code, "classcode", classcode));
  if (!found.failed() && found.first().is_null()) {
    found = co_await queryAll(school.classrooms, with("schoolname", school.code));
    found.result = findIgnoringCase(found.result, classcode);
    if (found.result.size() > 1) found.result.clear();  // ambiguous
  }
  if (found.failed()) co_return stopProgressDialog(failure(found, notJoined));
  // Users without a school choose a course from a list instead of typing a code. If the course doesn't exist,
  // the list is outdated. Deletes the list, so that the next form fetches a new one.
  if (found.first().is_null() && isTrue(session, "isGlobalUser")) {
    userTable("GlobalUserCourses").run("DELETE FROM GlobalUserCourses");
    co_return stopProgressDialog(
        "ERROR - This course is not there any more. Please close this page and open it again.");
  }
  if (found.first().is_null())
    co_return stopProgressDialog(
        "ERROR - The classroom for this classcode does not exist. Please check the classcode");
  foundClassroom = classroomRecord(found.first());
  client.joinClassroom(session, textAt(foundClassroom, "classcode"), textAt(foundClassroom, "objectId"),
                       textAt(session, "userObjectId"));
}

static void endJoining(const Json& classroom) {
  stopProgressDialog("ClassroomJoined", {.value1 = textAt(classroom, "objectId"),
                                         .value2 = textAt(classroom, "fullname"),
                                         .payload = classroom});
}

static DetachedTask join(CloudClient& client, Json session, Json classroom, std::string studentptr) {
  const School school(session);
  const Json membership = with("schoolname", school.code, "studentptr", studentptr, "classroomptr",
                               textAt(classroom, "objectId"));
  Reply memberships = co_await query(school.memberships, membership, 1);
  if (memberships.failed()) co_return stopProgressDialog(failure(memberships, notJoined));
  const bool isNew = memberships.first().is_null();
  if (isNew) {
    Reply created = co_await createObject(school.memberships, membership);
    if (created.failed()) co_return stopProgressDialog(failure(created, notJoined));
  } else {
    stopProgressDialog("You have already joined this classroom. Getting your classroom data...");
  }
  if (isNew && !isStudent(session)) stopProgressDialog("You have joined this classroom.");
  if (!isStudent(session)) co_return;
  // The course on this device may belong to an older class with the same code. Then the new class's course
  // has to be downloaded.
  const bool isPackHere = isOnDevice(classroom) &&
                          course::hasPack(packFolder(session, textAt(classroom, "classcode")).name + "/");
  if (isNew || !isPackHere)
    client.downloadClassroomInitialData(session, Json::array({classroom}), 1, false);
  else
    endJoining(classroom);  // closes the form for joining: this device already has the class and its course
}

bool CloudClient::joinClassroom(const Json& userData, const std::string& classcode,
                                const std::string& classroomptr, const std::string& studentptr) {
  if (classroomptr.empty() || studentptr.empty()) return implementation_->refuse(failure({}, notJoined));
  Json classroom = implementation_->foundClassroom;
  classroom["objectId"] = classroomptr;
  classroom["classcode"] = classcode;
  join(*this, userData, classroom, studentptr);
  return true;
}

static DetachedTask leaveByCode(CloudClient& client, Json session, std::string classcode) {
  const School school(session);
  Reply found = co_await query(school.classrooms, ownClass(school, classcode));
  if (found.timedOut())
    co_return endLeaving(classcode, false, "ERROR - " + notLeft + " Please check your network connection.");
  if (found.failed()) co_return endLeaving(classcode, false, failure(found, notLeft));
  if (found.first().is_null())
    co_return void(
        endLeavingClosed(session, classcode, notLeft,
                         "ERROR - " + notLeft + " The classroom for this classcode does not exist."));
  client.leaveClassroom(session, classcode, textAt(found.first(), "objectId"),
                        textAt(session, "userObjectId"));
}

bool CloudClient::leaveClassroomByClasscode(const Json& userData, const std::string& classcode) {
  leaveByCode(*this, userData, classcode);
  return true;
}

static DetachedTask leave(Json session, std::string classcode, std::string classroomptr,
                          std::string studentptr) {
  const School school(session);
  Reply memberships = co_await query(
      school.memberships,
      with("schoolname", school.code, "studentptr", studentptr, "classroomptr", classroomptr), 1);
  if (memberships.timedOut()) co_return endLeaving(classcode, false, failure(memberships, notLeft));
  if (memberships.failed())
    co_return endLeaving(classcode, false, "ERROR - Failed to leave the classroom.  Please try again.");
  const std::string membership = textAt(memberships.first(), "objectId");
  // If the student has already left on another tablet, this tablet still has the tile of the class. Then
  // leaving succeeds and removes the tile.
  if (membership.empty() && tileClassId(classcode) != classroomptr)
    co_return endLeaving(classcode, true,
                         "ERROR - " + notLeft + " The student has not joined this classroom.");
  Reply deleted;
  if (!membership.empty()) deleted = co_await deleteObject(school.memberships, membership);
  if (deleted.failed()) co_return endLeaving(classcode, false, failure({}, notLeft));
  if (isStudent(session)) clearPack(session, classcode);
  endLeaving(classcode, true, "LeftClassroom");
}

bool CloudClient::leaveClassroom(const Json& userData, const std::string& classcode,
                                 const std::string& classroomptr, const std::string& studentptr) {
  if (classroomptr.empty() || studentptr.empty()) return implementation_->refuse(failure({}, notLeft));
  leave(userData, classcode, classroomptr, studentptr);
  return true;
}

// ---- Lists for the classroom screens ----

void CloudClient::getAvailableCourses() {
  fetchList("Course", with("status", "Published"), "No online course is available yet.",
            "Failed to get the online courses.", [](const Json& courses) {
              if (!updatelistofcourses) return stopProgressDialog("");
              updatelistofcourses(toRecords(courses, [](const Json& course) {
                return only(course, {"objectId", "coursename", "description", "content_org_url", "icon_url"});
              }));
            });
}

bool CloudClient::getTeachersOfASchool(const Json& userData) {
  const School school(userData);
  fetchList(school.teachers, with("username", with("$regex", "^" + school.code)),
            "No teacher account created for the school yet. Please try later.",
            "Failed to fetch the list of teachers of the school.", [](const Json& teachers) {
              if (!updateTeachersOfSchool) return stopProgressDialog("");
              updateTeachersOfSchool(persons(teachers));
            });
  return true;
}

static DetachedTask fetchStudents(Json session) {
  constexpr int page = 999;
  const School school(session);
  Json students = Json::array();
  for (bool more = true; more;) {
    Reply found = co_await query(school.students, with("username", with("$regex", "^" + school.code)), page,
                                 static_cast<int>(students.size()));
    if (found.failed()) co_return print("Can't get the list of the school's students: " + found.error);
    for (auto& student : persons(found.result)) students.push_back(student);
    more = found.result.size() == page;
  }
  // This runs in the background: another teacher may have signed in meanwhile.
  if (!students.empty() && isSignedIn(textAt(session, "username")))
    deliver("StudentsOfSchool", {.payload = students});
}

bool CloudClient::getStudentssOfASchool(const Json& userData) {
  fetchStudents(userData);
  return true;
}

bool CloudClient::getClassroomsCreatedByASchool(const Json& userData) {
  const School school(userData);
  fetchList(school.classrooms, with("schoolname", school.code),
            "The school has not created any classroom yet. Please create a classroom.",
            "Failed to fetch list of classrooms of the school.", [](const Json&) { stopProgressDialog(""); });
  return true;
}

bool CloudClient::getClassroomsCreatedByATeacher(const Json& userData) {
  const School school(userData);
  fetchList(school.classrooms,
            with("schoolname", school.code, "teacherptr", Json::array({textAt(userData, "userObjectId")})),
            "You have not created any classroom yet. Please create a classroom.",
            "Failed to fetch list of classrooms created by you.", [this, userData](const Json& classrooms) {
              downloadClassroomInitialData(userData, toRecords(classrooms, classroomRecord), 1, true);
            });
  return true;
}

static DetachedTask fetchJoined(CloudClient& client, Json session) {
  const std::string none = "You have not joined any classroom yet. Please join a classroom.",
                    failed = "Failed to fetch list of classrooms joined by you.";
  const School school(session);
  Reply memberships = co_await query(
      school.memberships, with("schoolname", school.code, "studentptr", textAt(session, "userObjectId")));
  if (memberships.failed()) co_return stopProgressDialog(failure(memberships, failed));
  if (memberships.result.empty()) co_return stopProgressDialog(none);
  // Requests only the joined classrooms, because a school may have too many classrooms for one reply.
  Json ids = Json::array();
  for (auto& membership : memberships.result) ids.push_back(textAt(membership, "classroomptr"));
  Reply classrooms = co_await query(school.classrooms, with("schoolname", school.code, "objectId", ids));
  if (classrooms.failed()) co_return stopProgressDialog(failure(classrooms, failed));

  Json joined = Json::array();  // without classes that were deleted
  for (auto& membership : memberships.result)
    for (auto& classroom : classrooms.result)
      if (textAt(classroom, "objectId") == textAt(membership, "classroomptr"))
        joined.push_back(classroomRecord(classroom));
  if (joined.empty()) co_return stopProgressDialog(none);
  client.downloadClassroomInitialData(session, joined, 1, true);
}

bool CloudClient::getClassroomsJoinedByAStudent(const Json& userData) {
  fetchJoined(*this, userData);
  return true;
}

// Updates the names of members: an administrator may have corrected a name or given the account to another
// child.
static DetachedTask fetchNames(Json session, Json members) {
  Reply found = co_await query(School(session).students, with("objectId", members));
  if (found.failed()) co_return print("Can't get the names of a class: " + found.error);
  if (!isSignedIn(textAt(session, "username"))) co_return;
  Json students = studentsOfSchool.value_or(Json::array());
  for (auto& member : persons(found.result)) {
    auto known = std::ranges::find(students, member["objectId"],
                                   [](const Json& student) { return valueAt(student, "objectId"); });
    if (known == students.end())
      students.push_back(member);
    else
      *known = member;
  }
  if (students != studentsOfSchool) deliver("StudentsOfSchool", {.payload = students});
}

bool CloudClient::getStudentsJoinedToAClassRoom(const Json& userData, const std::string& classroomptr,
                                                const std::string& classcode) {
  const School school(userData);
  fetchInBackground(
      userData, school.memberships, with("schoolname", school.code, "classroomptr", classroomptr),
      [=](const Json& found) {
        auto memberOf = [](const Json& row) { return with("studentObjectId", textAt(row, "studentptr")); };
        if (updateListOfStudents) updateListOfStudents(toRecords(found, memberOf), classcode);
        if (classcode.empty() || found.empty()) return;
        fetchNames(userData, toRecords(found, [](const Json& row) { return valueAt(row, "studentptr"); }));
      });
  return true;
}

bool CloudClient::getClassroomObjectId(const Json& userData, const std::string& classcode) {
  const School school(userData);
  fetchInBackground(userData, school.classrooms, ownClass(school, classcode),
                    [this, userData, classcode](const Json& classrooms) {
                      if (!classrooms.empty())
                        getStudentsJoinedToAClassRoom(userData, textAt(classrooms[0], "objectId"), classcode);
                    });
  return true;
}

void CloudClient::getGlobalClassrooms() {
  fetchList("Classroom0", with("schoolname", "global"), "No online course found.",
            "Failed to get the list of courses.", [](const Json& classrooms) {
              stopProgressDialog("Courses fetched succesfully.");
              if (updateGlobalClassesList) updateGlobalClassesList(toRecords(classrooms, classroomRecord));
            });
}

void CloudClient::getSalesStatus(const Json& userData) {
  fetchList("Sales", with("username", textAt(userData, "username")),
            "You have not placed any orders to Jubra N Grow Store.", "Failed to get order status.",
            [](const Json& orders) {
              Json shown = toRecords(orders, [](const Json& order) {
                Json record = only(order, {"objectId", "username", "status", "activityname"});
                record["msg2user"] = textAt(order, "msg2user");
                return record;
              });
              stopProgressDialog("SalesQuerySuccess", {.payload = shown});
            });
}

// ---- Fetching packs ----

// Downloads the courses of the classrooms from number `index` on. With `wholeList`, continues if a course is
// missing.
static DetachedTask fetchPacks(Json session, Json classrooms, std::size_t index, bool wholeList) {
  const School school(session);
  std::string failed;
  for (std::size_t i = index - 1; i < classrooms.size(); ++i) {
    const Json classroom = classrooms[i];
    const std::string classcode = textAt(classroom, "classcode");
    const s3::Result course = co_await downloadCourse(session, classroom);
    // `join` may have closed the busy dialog before. Then another user may have signed in by now.
    if (!isSignedIn(textAt(session, "username"))) co_return stopProgressDialog("");
    if (course.succeeded()) continue;
    const bool isLost = course.isMissing(),
               wasFetched =
                   isPathPart(classcode) && fileExists(packFolder(session, classcode) / contentorgfilename);
    if (wholeList && isLost && wasFetched) continue;
    failed = courseFailure(classroom, course);
    if (!wholeList || !isLost) co_return stopProgressDialog(failed);
    classrooms.erase(i--);
  }

  if (wholeList && updateAllCoursesCreatedRJoined) updateAllCoursesCreatedRJoined(classrooms);
  if (wholeList || classrooms.empty())
    stopProgressDialog(isStudent(session) ? "ClassroomJoined" : "ClassroomCreated");
  else
    endJoining(classrooms.back());
  if (!failed.empty()) toast->show(failed, 5000ms);
  fetchLogo(school);
}

void CloudClient::downloadClassroomInitialData(const Json& userData, const Json& classrooms, int index,
                                               bool wholeList) {
  fetchPacks(userData, classrooms, static_cast<std::size_t>(index), wholeList);
}

}  // namespace app
