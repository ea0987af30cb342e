// Classrooms: who teaches and who joins them.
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

Json each(const Json& objects, Json (*recordOf)(const Json&)) {
  Json records = Json::array();
  for (auto& object : objects) records.push_back(recordOf(object));
  return records;
}
Json persons(const Json& objects) {
  return each(objects, [](const Json& person) { return only(person, {"objectId", "username", "fullname"}); });
}

// Asks for a list and hands it on. One that is empty, or can't be had, ends the operation with its message.
Chain fetchList(std::string objectClass, Json where, std::string nothing, std::string failed,
                std::function<void(const Json&)> found) {
  Reply list = co_await query(objectClass, where);
  if (list.failed()) co_return stopProgressDialog(failure(list, failed));
  if (list.result.empty()) co_return stopProgressDialog(nothing);
  found(list.result);
}

// The same, but nobody waits for it: no message, no end of a busy dialog that is there for something else,
// and an empty list is handed on like any other.
Chain fetchQuietly(Json session, std::string objectClass, Json where,
                   std::function<void(const Json&)> found) {
  Reply list = co_await query(objectClass, where);
  if (list.failed()) co_return print("Can't get the list of " + objectClass + ": " + list.error);
  if (isSignedIn(textAt(session, "username"))) found(list.result);  // what follows is the user's own
}

Json ownClass(const School& school, const std::string& classcode) {
  Json where = with("schoolname", school.code, "classcode", classcode);
  if (const std::string own = classOfTile(classcode); !own.empty()) where["objectId"] = own;
  return where;
}

// The screen has hidden the classroom already: now it goes for good, or comes back.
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
  // The services may have moved since this user signed in.
  if (hasStorage() && std::ranges::count(split(setting("formerStorageHosts"), " "), storage.host))
    storage.host = setting("storageHost");
}

// Those whose code differs from this one in capitals at most: children type it in both ways.
static Json alike(const Json& classrooms, const std::string& classcode) {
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

// The course of a new class comes from the maker's server, and lies in the school's storage and here then.
// Gives the storage's status, with the version that is there.
static Awaited<std::string> courseBrought(Json session, std::string classcode, std::string packUrl,
                                          Path arrivals) {
  const School school(session);
  const std::string folder = school.folder(classcode);
  const Path archive = arrivals / (packName + ".zip");
  const HttpAnswer pack = co_await fetched(packUrl, archive);
  std::string status = statusOf(pack);
  if (s3::succeeded(status)) status = co_await courseUnpacked(archive);
  if (s3::succeeded(status)) status = s3::createDirectory(school.storage, folder);
  if (s3::succeeded(status)) status = co_await sent(school.storage, folder, packName + ".zip", archive);
  if (s3::succeeded(status) && !takePack(arrivals / packName, packFolder(session, classcode)))
    status = fileNotWritten;
  co_return status;
}

Chain CloudClient::Inside::makeClassroom(Json session, Json classroom, std::string packUrl) {
  const School school(session);
  const std::string classcode = textAt(classroom, "classcode");
  Reply taken = co_await query(school.classrooms, with("schoolname", school.code, "classcode", classcode), 1);
  if (taken.failed()) co_return stopProgressDialog(failure(taken, notCreated));

  // An answer may have got lost, or a battery run out, before the class had its tile. It counts as opened
  // when it is what the teacher wants.
  const Json known = taken.first();
  const bool isUnseen = !known.is_null() && isSame(known, classroom, {"teacherptr"}) && !isOnDevice(known);
  if (isUnseen && isSame(known, classroom, {"fullname", "description", "courseptr"})) {
    const std::string status = co_await courseFetched(session, classroomRecord(known));
    if (!s3::succeeded(status)) co_return stopProgressDialog(storageFailure(status, notCreated));
    unansweredClassroom = "";
    co_return stopProgressDialog("ClassroomCreated", {.value1 = textAt(known, "objectId")});
  }
  // Nobody else knows of one whose answer has just got lost. The teacher may want it otherwise by now.
  const bool isChanged = isUnseen && unansweredClassroom == classcode;
  if (!isChanged) {
    Reply others = co_await queryAll(school.classrooms, with("schoolname", school.code));
    if (others.failed()) co_return stopProgressDialog(failure(others, notCreated));
    if (!alike(others.result, classcode).empty())
      co_return stopProgressDialog("ERROR - Please give a different classcode.");
  }

  // The course first, then the classroom: once it exists children may join it, and its code is taken.
  Arrivals arrivals;
  std::string status = co_await courseBrought(session, classcode, packUrl, arrivals.folder);
  if (!s3::succeeded(status)) co_return stopProgressDialog(storageFailure(status, notCreated));
  AwaitedReply creating = isChanged ? updateObject(school.classrooms, textAt(known, "objectId"), classroom)
                                    : createObject(school.classrooms, classroom);
  Reply created = co_await creating;
  unansweredClassroom = created.timedOut() || (isChanged && created.failed()) ? classcode : "";
  if (created.failed()) {
    print("onCreateClassroom error - " + created.error);
    co_return stopProgressDialog(failure(created, notCreated));
  }

  // A colleague who wanted the same code may have sent another course meanwhile. From now on nobody else can.
  const std::string folder = school.folder(classcode), pack = packName + ".zip",
                    there = co_await lookedUp(school.storage, folder, pack);
  if (s3::getEtagFromStatus(there) != s3::getEtagFromStatus(status))
    status = co_await sent(school.storage, folder, pack, arrivals / pack);
  if (!s3::succeeded(status)) {
    co_await deleteObject(school.classrooms, textAt(created.result, "objectId"));
    co_return stopProgressDialog(storageFailure(status, notCreated));
  }
  stopProgressDialog("ClassroomCreated", {.value1 = textAt(created.result, "objectId")});
  fetchLogo(school);
}

bool CloudClient::createClassroom(const Json& userData, const std::string& classcode,
                                  const std::string& fullname, const std::string& description,
                                  const std::string& courseptr, const std::string& teacherptr,
                                  const std::string& content_org_url) {
  if (!isPathPart(classcode)) return inside_->refuse(failure({}, notCreated));
  if (letters(classcode) > longestClassCode)
    return inside_->refuse("ERROR - The class code is too long. Please choose one of up to 16 letters.");
  if (classcode == "hscopy")
    return inside_->refuse(
        "ERROR - Books that wait for the printer lie under this name. Please choose another class code.");
  if (letters(fullname) > longestFullName)
    return inside_->refuse("ERROR - The title is too long. Please choose one of up to 64 letters.");

  const School school(userData);
  std::string missing;
  if (textAt(userData, "userrole") != "Teacher") missing = "classroom can only be created by teacher";
  if (school.storage.host.empty()) missing = "folderurl cannot be empty";
  if (school.storage.bucketName.empty()) missing = "folder cannot be empty";
  if (school.code.empty()) missing = "schoolname cannot be empty";
  if (!missing.empty()) {
    print("createClassroom: ERROR - " + missing);
    return inside_->refuse("ERROR - Only a teacher of a school can create a classroom.");
  }

  const std::int64_t now = clockTime();
  inside_->makeClassroom(
      userData,
      with("schoolname", school.code, "fullname", fullname, "description", description, "classcode",
           classcode, "courseptr", courseptr, "teacherptr", teacherptr, "createdAt", now, "updatedAt", now),
      content_org_url);
  return true;
}

// One that is gone already leaves its tile to the class that has its code by now. `noSuchClass`: to whom it
// has no tile either.
static Chain endLeavingOld(Json session, std::string classcode, std::string failed, std::string noSuchClass) {
  const ClassNow now = co_await classNow(session, classcode, failed);
  if (now.state == ClassNow::renewed || now.state == ClassNow::notKnown)
    co_return endLeaving(classcode, false, now.message);
  if (now.state == ClassNow::open) co_return endLeaving(classcode, true, noSuchClass);
  clearPack(session, classcode);
  endLeaving(classcode, true, isStudent(session) ? "LeftClassroom" : "ClassroomDeleted");
}

static Chain closeClassroom(Json session, std::string classcode) {
  const School school(session);
  Reply found = co_await query(school.classrooms, ownClass(school, classcode), 1);
  if (found.failed()) co_return endLeaving(classcode, false, failure(found, notDeleted));
  if (found.first().is_null())
    co_return void(endLeavingOld(session, classcode, notDeleted,
                                 "ERROR - " + notDeleted + " This classroom does not exist."));
  // The classroom itself last: as long as it is there, this can be tried again. The works go with it. Whose
  // classroom it isn't is told so there.
  const bool isOwn = textAt(found.first(), "teacherptr") == textAt(session, "userObjectId");
  if (isOwn && !s3::succeeded(s3::deleteDirectory(school.storage, school.folder(classcode))))
    co_return endLeaving(classcode, false, failure({}, notDeleted));
  Reply deleted = co_await deleteObject(school.classrooms, textAt(found.first(), "objectId"));
  if (deleted.failed()) co_return endLeaving(classcode, false, failure(deleted, notDeleted));
  clearPack(session, classcode);
  endLeaving(classcode, true, "ClassroomDeleted");
}

bool CloudClient::deleteClassroom(const Json& userData, const std::string& classcode) {
  if (classcode.empty()) return inside_->refuse(failure({}, notDeleted));
  closeClassroom(userData, classcode);
  return true;
}

// ---- Joining and leaving ----

bool CloudClient::joinClassroomByClasscode(const Json& userData, const std::string& classcode) {
  inside_->joinByCode(userData, classcode);
  return true;
}

Chain CloudClient::Inside::joinByCode(Json session, std::string classcode) {
  const School school(session);
  Reply found = co_await query(school.classrooms, with("schoolname", school.code, "classcode", classcode));
  if (!found.failed() && found.first().is_null()) {
    found = co_await queryAll(school.classrooms, with("schoolname", school.code));
    found.result = alike(found.result, classcode);
    if (found.result.size() > 1) found.result.clear();  // nobody knows which one is meant
  }
  if (found.failed()) co_return stopProgressDialog(failure(found, notJoined));
  if (found.first().is_null() && isTrue(session, "isGlobalUser")) {       // chosen from a list, not typed
    userTable("GlobalUserCourses").run("DELETE FROM GlobalUserCourses");  // which is asked for again then
    co_return stopProgressDialog(
        "ERROR - This course is not there any more. Please close this page and open it again.");
  }
  if (found.first().is_null())
    co_return stopProgressDialog(
        "ERROR - The classroom for this classcode does not exist. Please check the classcode");
  classroomFound = classroomRecord(found.first());
  client.joinClassroom(session, textAt(classroomFound, "classcode"), textAt(classroomFound, "objectId"),
                       textAt(session, "userObjectId"));
}

static void endJoining(const Json& classroom) {
  stopProgressDialog("ClassroomJoined", {.value1 = textAt(classroom, "objectId"),
                                         .value2 = textAt(classroom, "fullname"),
                                         .payload = classroom});
}

static Chain join(CloudClient& client, Json session, Json classroom, std::string studentptr) {
  const School school(session);
  const Json link = with("schoolname", school.code, "studentptr", studentptr, "classroomptr",
                         textAt(classroom, "objectId"));
  Reply links = co_await query(school.memberships, link, 1);
  if (links.failed()) co_return stopProgressDialog(failure(links, notJoined));
  const bool isNew = links.first().is_null();
  if (isNew) {
    Reply created = co_await createObject(school.memberships, link);
    if (created.failed()) co_return stopProgressDialog(failure(created, notJoined));
  } else {
    stopProgressDialog("You have already joined this classroom. Getting your classroom data...");
  }
  if (isNew && !isStudent(session)) stopProgressDialog("You have joined this classroom.");
  if (!isStudent(session)) co_return;
  // The pack that is here may be that of an older class with this code.
  const bool isPackHere = isOnDevice(classroom) &&
                          course::hasPack(packFolder(session, textAt(classroom, "classcode")).name + "/");
  if (isNew || !isPackHere)
    client.downloadClassroomInitialData(session, Json::array({classroom}), 1, false);
  else
    endJoining(classroom);  // the screen may have lost it
}

bool CloudClient::joinClassroom(const Json& userData, const std::string& classcode,
                                const std::string& classroomptr, const std::string& studentptr) {
  if (classroomptr.empty() || studentptr.empty()) return inside_->refuse(failure({}, notJoined));
  Json classroom = inside_->classroomFound;
  classroom["objectId"] = classroomptr;
  classroom["classcode"] = classcode;
  join(*this, userData, classroom, studentptr);
  return true;
}

static Chain leaveByCode(CloudClient& client, Json session, std::string classcode) {
  const School school(session);
  Reply found = co_await query(school.classrooms, ownClass(school, classcode));
  if (found.timedOut())
    co_return endLeaving(classcode, false, "ERROR - " + notLeft + " Please check your network connection.");
  if (found.failed()) co_return endLeaving(classcode, false, failure(found, notLeft));
  if (found.first().is_null())
    co_return void(endLeavingOld(session, classcode, notLeft,
                                 "ERROR - " + notLeft + " The classroom for this classcode does not exist."));
  client.leaveClassroom(session, classcode, textAt(found.first(), "objectId"),
                        textAt(session, "userObjectId"));
}

bool CloudClient::leaveClassroomByClasscode(const Json& userData, const std::string& classcode) {
  leaveByCode(*this, userData, classcode);
  return true;
}

static Chain leave(Json session, std::string classcode, std::string classroomptr, std::string studentptr) {
  const School school(session);
  Reply links = co_await query(
      school.memberships,
      with("schoolname", school.code, "studentptr", studentptr, "classroomptr", classroomptr), 1);
  if (links.timedOut()) co_return endLeaving(classcode, false, failure(links, notLeft));
  if (links.failed())
    co_return endLeaving(classcode, false, "ERROR - Failed to leave the classroom.  Please try again.");
  const std::string link = textAt(links.first(), "objectId");
  if (link.empty() && classOfTile(classcode) != classroomptr)  // else she has left on another tablet
    co_return endLeaving(classcode, true,
                         "ERROR - " + notLeft + " The student has not joined this classroom.");
  Reply deleted;
  if (!link.empty()) deleted = co_await deleteObject(school.memberships, link);
  if (deleted.failed()) co_return endLeaving(classcode, false, failure({}, notLeft));
  if (isStudent(session)) clearPack(session, classcode);
  endLeaving(classcode, true, "LeftClassroom");
}

bool CloudClient::leaveClassroom(const Json& userData, const std::string& classcode,
                                 const std::string& classroomptr, const std::string& studentptr) {
  if (classroomptr.empty() || studentptr.empty()) return inside_->refuse(failure({}, notLeft));
  leave(userData, classcode, classroomptr, studentptr);
  return true;
}

// ---- Lists for the classroom screens ----

void CloudClient::getAvailableCourses() {
  fetchList("Course", with("status", "Published"), "No online course is available yet.",
            "Failed to get the online courses.", [](const Json& courses) {
              if (!updatelistofcourses) return stopProgressDialog("");
              updatelistofcourses(each(courses, [](const Json& course) {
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

static Chain fetchStudents(Json session) {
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
  // They are asked for in the background: nobody waits for them, and another teacher may have signed in.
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
              downloadClassroomInitialData(userData, each(classrooms, classroomRecord), 1, true);
            });
  return true;
}

static Chain fetchJoined(CloudClient& client, Json session) {
  const std::string none = "You have not joined any classroom yet. Please join a classroom.",
                    failed = "Failed to fetch list of classrooms joined by you.";
  const School school(session);
  Reply links = co_await query(
      school.memberships, with("schoolname", school.code, "studentptr", textAt(session, "userObjectId")));
  if (links.failed()) co_return stopProgressDialog(failure(links, failed));
  if (links.result.empty()) co_return stopProgressDialog(none);
  Json ids = Json::array();  // a school may have more than one answer holds
  for (auto& link : links.result) ids.push_back(textAt(link, "classroomptr"));
  Reply classrooms = co_await query(school.classrooms, with("schoolname", school.code, "objectId", ids));
  if (classrooms.failed()) co_return stopProgressDialog(failure(classrooms, failed));

  Json joined = Json::array();  // without those that their teachers have deleted
  for (auto& link : links.result)
    for (auto& classroom : classrooms.result)
      if (textAt(classroom, "objectId") == textAt(link, "classroomptr"))
        joined.push_back(classroomRecord(classroom));
  if (joined.empty()) co_return stopProgressDialog(none);
  client.downloadClassroomInitialData(session, joined, 1, true);
}

bool CloudClient::getClassroomsJoinedByAStudent(const Json& userData) {
  fetchJoined(*this, userData);
  return true;
}

// What members are called by now: the desk mends a name, or another child goes on with the account.
static Chain fetchNames(Json session, Json members) {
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
  fetchQuietly(
      userData, school.memberships, with("schoolname", school.code, "classroomptr", classroomptr),
      [=](const Json& links) {
        auto memberOf = [](const Json& link) { return with("studentObjectId", textAt(link, "studentptr")); };
        if (updateListOfStudents) updateListOfStudents(each(links, memberOf), classcode);
        if (classcode.empty() || links.empty()) return;
        fetchNames(userData, each(links, [](const Json& link) { return valueAt(link, "studentptr"); }));
      });
  return true;
}

bool CloudClient::getClassroomObjectId(const Json& userData, const std::string& classcode) {
  const School school(userData);
  fetchQuietly(userData, school.classrooms, ownClass(school, classcode),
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
              if (updateGlobalClassesList) updateGlobalClassesList(each(classrooms, classroomRecord));
            });
}

void CloudClient::getSalesStatus(const Json& userData) {
  fetchList("Sales", with("username", textAt(userData, "username")),
            "You have not placed any orders to Jubra N Grow Store.", "Failed to get order status.",
            [](const Json& orders) {
              Json shown = each(orders, [](const Json& order) {
                Json record = only(order, {"objectId", "username", "status", "activityname"});
                record["msg2user"] = textAt(order, "msg2user");
                return record;
              });
              stopProgressDialog("SalesQuerySuccess", {.payload = shown});
            });
}

// ---- Fetching packs ----

// In a whole list, a classroom whose course has got lost keeps no other away.
static Chain fetchPacks(Json session, Json classrooms, std::size_t index, bool wholeList) {
  const School school(session);
  std::string failed;
  for (std::size_t i = index - 1; i < classrooms.size(); ++i) {
    const Json classroom = classrooms[i];
    const std::string classcode = textAt(classroom, "classcode"),
                      status = co_await courseFetched(session, classroom);
    if (s3::succeeded(status)) continue;
    const bool isLost = status == courseLost,
               wasFetched =
                   isPathPart(classcode) && fileExists(packFolder(session, classcode) / contentorgfilename);
    if (wholeList && isLost && wasFetched) continue;
    failed = courseFailed(classroom, status);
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
