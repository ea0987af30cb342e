#include "app/classroom_forms.h"

#include <algorithm>

#include "app/classrooms.h"
#include "app/controls/overlay.h"
#include "app/course/grading.h"
#include "app/course/screens.h"
#include "app/creator/files.h"
#include "app/databases.h"
#include "app/lengths.h"
#include "app/list_handler.h"
#include "app/look.h"
#include "app/main.h"
#include "app/parse/news.h"
#include "app/parse/parsehandler.h"
#include "app/progress.h"
#include "app/results.h"
#include "app/session.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::classrooms {

namespace {

Overlay joinForm, createForm;

const TextStyle letters{.size = 30, .colour = look::ink};

FieldStyle formFieldStyle(const std::string& placeholder, double width, std::size_t maxLength = 0) {
  FieldStyle style = fieldStyle(placeholder, width, maxLength);
  style.height = 60;
  style.bold = true;
  return style;
}

std::vector<std::string> valuesOf(const Json& records, const char* field) {
  std::vector<std::string> found;
  for (auto& record : records) found.push_back(textAt(record, field));
  return found;
}

// Stores a class that the user has joined or created. Also stores a new class that replaces a deleted one:
// the teacher can delete a class and create a new one with the same code.
void saveClassroom(const Json& classroom) {
  if (!storeClassroomRow(GlobalDbTableName, classroom)) toast->show(freeSpaceHint(), 6000ms);
  redrawClassroomGrid();
}

bool saveClassrooms(const std::string& table, const Json& classrooms) {
  return userTable(table).runTransaction([&] {
    for (auto& classroom : classrooms)
      if (!storeClassroomRow(table, classroom)) return false;
    return true;
  });
}

// ---- Joining ----

const std::string noCourse = "Select Class";
Field codeField;
std::string pickedCode;
DropDown courseChoice;

void offerCourses(const Json& courses) {
  courseChoice.remove();
  courseChoice = joinForm.dropDown({.x = 512,
                                    .y = 315,
                                    .width = 430,
                                    .height = 50,
                                    .listHeight = 150,
                                    .bar = false,
                                    .gap = 0,
                                    .letters = letters},
                                   noCourse, valuesOf(courses, "fullname"),
                                   [=](int row) { pickedCode = textAt(courses[row], "classcode"); });
}

void join() {
  const bool hasIndividualAccount = user().hasIndividualAccount();
  const std::string classcode = hasIndividualAccount ? pickedCode : trimmed(codeField.text());
  if (!validate({{!classcode.empty(), hasIndividualAccount ? "Please select the course to join"
                                                           : "Please enter the class code to join"}}))
    return;
  startProgressDialog(hasIndividualAccount ? "Joining course ..." : "Joining classroom ...");
  parseHandlerPBF->joinClassroomByClasscode(usersessiondata, classcode);
}

void finishJoining(const std::string& result, const std::string& objectId, const std::string& fullname,
                   const std::string& classcode) {
  if (result == "Success" && !objectId.empty())
    saveClassroom({{"objectId", objectId}, {"fullname", fullname}, {"classcode", classcode}});
  joinForm.remove();
  topics_layout::packArrived();
}

void updateOpenCourses(const Json& courses) {
  saveClassrooms("GlobalUserCourses", courses);  // if this fails, the form fetches them again next time
  if (joinForm.shown()) offerCourses(courses);
}

// ---- Creating a class ----

Json publishedCourses, pickedCourse, newClassroom;
Field titleField, newCodeField, aboutField;

void createClassroom() {
  const std::string title = titleField.text(), classcode = trimmed(newCodeField.text()),
                    about = aboutField.text();
  if (!validate({{!pickedCourse.is_null(), "ERROR - Please select a course from the drop-down"},
                 {!title.empty(), "ERROR - Title cannot be empty"},
                 {stringDelimiter(title, "Others") == true,
                  "ERROR - Class title cannot contain special characters."},
                 {!classcode.empty(), "ERROR - Class code cannot be empty"},
                 {stringDelimiter(classcode, "AlphaNumeric") == true,
                  "ERROR - Class code can only contains alphabets and numbers"},
                 {!about.empty(), "ERROR - Description cannot be empty"},
                 {stringDelimiter(about, "Others") == true,
                  "ERROR - Description cannot contain special characters."}}))
    return;
  const std::string course = textAt(pickedCourse, "objectId"),
                    teacher = textAt(usersessiondata, "userObjectId");
  newClassroom = {{"fullname", title},
                  {"classcode", classcode},
                  {"description", about},
                  {"courseObjectId", course},
                  {"teacherObjectId", teacher}};
  startProgressDialog("Creating classroom ...");
  parseHandlerPBF->createClassroom(usersessiondata, classcode, title, about, course, teacher,
                                   textAt(pickedCourse, "content_org_url"));
}

void finishCreating(const std::string& result, const std::string& objectId) {
  if (result == "Success" && !objectId.empty()) {
    newClassroom["objectId"] = objectId;
    saveClassroom(newClassroom);
  }
  createForm.remove();
}

void showCreateForm() {
  openCreateClassForm();
  stopProgressDialog("You can create the classroom now.");
}

// ---- The members of the teacher's classes, fetched one class at a time ----

Json classroomsToFetch;
std::size_t fetchIndex = 0;

void fetchMembers() {
  if (fetchIndex < classroomsToFetch.size())
    parseHandlerPBF->getStudentsJoinedToAClassRoom(usersessiondata,
                                                   textAt(classroomsToFetch[fetchIndex], "objectId"));
}

bool insertMember(const std::string& classcode, const std::string& studentObjectId) {
  return PBFGlobalDb.run("INSERT INTO " + StudentsTableName + " (classcode, studentObjectId) VALUES (?, ?)",
                         {classcode, studentObjectId});
}

// Adds the members of the class at `fetchIndex`, and fetches those of the next one.
void addFetchedMembers(const Json& members) {
  if (fetchIndex >= classroomsToFetch.size()) return;
  const std::string classcode = textAt(classroomsToFetch[fetchIndex], "classcode");
  userTable(StudentsTableName).runTransaction([&] {
    for (auto& member : members)
      if (!insertMember(classcode, textAt(member, "studentObjectId"))) return false;
    return true;
  });
  list_handler::membersChanged();
  ++fetchIndex;
  fetchMembers();
}

// Replaces the stored members of a class by a complete list. If this fails, the previous members are kept.
void replaceMembers(const Json& members, const std::string& classcode) {
  const bool isStored = userTable(StudentsTableName).runTransaction([&] {
    if (!PBFGlobalDb.run("DELETE FROM " + StudentsTableName + " WHERE classcode = ?", {classcode}))
      return false;
    for (auto& member : members) {
      const std::string student = textAt(member, "studentObjectId");
      if (!isStudentEntryExists(StudentsTableName, student, classcode) && !insertMember(classcode, student))
        return false;
    }
    return true;
  });
  if (!isStored) toast->show("The list of this class could not be saved. " + freeSpaceHint(), 6000ms);
  list_handler::membersChanged(isStored && classcode == classCode);
}

// `classcode` is empty if `fetchMembers` has requested the members.
void updateMembers(const Json& members, const std::string& classcode) {
  classcode.empty() ? addFetchedMembers(members) : replaceMembers(members, classcode);
}

void updateOwnClassrooms(const Json& classrooms) {
  if (!saveClassrooms(GlobalDbTableName, classrooms)) toast->show(freeSpaceHint(), 6000ms);
  redrawClassroomGrid();
  if (!user().isTeacher()) return;
  classroomsToFetch = classrooms;
  fetchIndex = 0;
  fetchMembers();
}

}  // namespace

void load() {
  removeJoinClassUI = finishJoining;
  removeCreateClassUI = finishCreating;
  updateGlobalClassesList = updateOpenCourses;
  updatelistofcourses = [](const Json& courses) {
    publishedCourses = courses;
    showCreateForm();
  };
  updateTeachersOfSchool = [](const Json& teachers) {
    teachersOfSchool = teachers;
    showCreateForm();
  };
  updateListOfStudents = updateMembers;
  updateAllCoursesCreatedRJoined = updateOwnClassrooms;
  classroomLeft = afterLeaving;
}

void openJoinClassForm() {
  const bool hasIndividualAccount = user().hasIndividualAccount();
  joinForm.open(hasIndividualAccount ? "assets/join_class_global_bg.png" : "assets/join_class_bg.png");
  joinForm.closeButton("assets/close.png");
  joinForm.button("assets/join.png", hasIndividualAccount ? 512 : 600, hasIndividualAccount ? 470 : 420,
                  join);
  if (!hasIndividualAccount) {
    codeField = joinForm.field(600, 324, formFieldStyle("Enter Course Code", 300));
    return;
  }
  pickedCode = "";
  userTable("GlobalUserCourses");
  const auto known = getGlobalCoursesListFromDb();
  offerCourses(known.value_or(Json::array()));
  if (known) return;
  startProgressDialog("Fetching the courses list ...");
  parseHandlerPBF->getGlobalClassrooms();
}

void fetchCourses() {
  startProgressDialog("Fetching the online course list ...");
  parseHandlerPBF->getAvailableCourses();
}

void openCreateClassForm() {
  pickedCourse = nullptr;
  createForm.open("assets/create_clsss_bg.png");
  createForm.closeButton("assets/close.png");
  constexpr double x = 610, width = 400;
  titleField = createForm.field(x, 240, formFieldStyle("Enter Title", width, maxFullNameLength));
  newCodeField = createForm.field(x, 318, formFieldStyle("Enter Class Code", width, maxClassCodeLength));
  FieldStyle aboutStyle = formFieldStyle("Enter Description", width);
  aboutStyle.height = 120;
  aboutStyle.multiLine = true;
  aboutField = createForm.field(x, 424, aboutStyle);
  // The description has only one paragraph. So the Return key hides the keyboard, as in other fields, and a
  // blank replaces the line break.
  aboutField.onInput([](Input input) {
    std::string about = aboutField.text();
    if (input != Input::editing || about.find('\n') == about.npos) return;
    std::ranges::replace(about, '\n', ' ');
    aboutField.text(about);
    endTyping();
  });
  createForm
      .button("assets/activity_info.png", 835, 318,
              [] { alert("Information", "This code is used by the student to join this class.", {"OK"}); })
      .scale(0.5);
  createForm.button("assets/create_class.png", 512, 540, createClassroom).scale(1.1);
  createForm.dropDown(
      {.x = x, .y = 164, .width = width, .height = 50, .listHeight = 300, .bar = false, .letters = letters},
      "Select", valuesOf(publishedCourses, "coursename"),
      [](int row) { pickedCourse = publishedCourses[row]; });
}

void removeForms() {
  joinForm.remove();
  createForm.remove();
}

void replaceClassroom(const Json& classroom) {
  saveClassroom(classroom);
  topics_layout::packArrived();
}

bool markAnswersPublished(Database& list, const std::string& classcode) {
  const Rows answered = list.rows("SELECT activityfile, username FROM " + ActivityTableName +
                                      " WHERE classcode = ? AND status = 'Teacher Feedback'",
                                  {classcode});
  const std::string works = user().name() + "_" + classcode + "/";
  return std::ranges::all_of(answered, [&](auto& work) {
    return creator::markPublished(works + work["activityfile"] + "/" + work["username"], true);
  });
}

// Saves the teacher's unsent feedback before the rows of a class are deleted. Feedback on the current version
// of a work is also in the work's book file. Feedback on an earlier version is only in the row, so it is
// copied to `unsentFeedbackFile`.
static bool keepUnsentFeedback(const std::string& classcode) {
  const Rows written = userTable(ActivityTableName)
                           .rows("SELECT activityfile, username, feedback FROM " + ActivityTableName +
                                     " WHERE classcode = ? AND status = 'Submitted' AND feedback <> 'NA'",
                                 {classcode});
  return std::ranges::all_of(written, [&](auto& work) {
    const std::string copy =
        user().name() + "_" + classcode + "/" + work["activityfile"] + "/" + work["username"];
    const bool isInWork = !isTrue(getGradeNFeedBackFromProject(copy, work["username"]), "isPublished");
    return isInWork || !folderExists(documents / copy) ||
           writeFile(documents / (copy + "/" + unsentFeedbackFile), work["feedback"]);
  });
}

// Deletes an older class with the same code, which had other members and works.
static bool deleteOldClass(const std::string& classcode) {
  if (!markAnswersPublished(userTable(ActivityTableName), classcode) || !keepUnsentFeedback(classcode))
    return false;
  for (auto& table : {GlobalDbTableName, StudentsTableName, ActivityTableName})
    if (!userTable(table).run("DELETE FROM " + table + " WHERE classcode = ?", {classcode})) return false;
  return true;
}

bool storeClassroomRow(const std::string& table, const Json& classroom) {
  Database& own = userTable(table);
  const std::string objectId = textAt(classroom, "objectId"), classcode = textAt(classroom, "classcode");
  if (isEntryExists(objectId, table, "global")) return true;
  return own.runTransaction([&] {
    if (table == GlobalDbTableName && !deleteOldClass(classcode)) return false;
    return own.run("INSERT INTO " + table +
                       " (objectId, fullname, classcode, description, courseObjectId, teacherObjectId) "
                       "VALUES (?, ?, ?, ?, ?, ?)",
                   {objectId, textAt(classroom, "fullname"), classcode, textAt(classroom, "description"),
                    textAt(classroom, "courseObjectId"), textAt(classroom, "teacherObjectId")});
  });
}

}  // namespace app::classrooms
