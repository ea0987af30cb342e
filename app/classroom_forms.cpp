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

Field typing(Overlay& form, double x, double y, const std::string& placeholder, double width,
             std::size_t longest = 0, bool isLong = false) {
  FieldStyle style = fieldStyle(placeholder, width, longest);
  style.height = isLong ? 120 : 60;
  style.lines = isLong;
  style.bold = true;
  return form.field(x, y, style);
}

std::vector<std::string> texts(const Json& records, const char* field) {
  std::vector<std::string> found;
  for (auto& record : records) found.push_back(textAt(record, field));
  return found;
}

// What has just been joined or opened.
void keep(const Json& classroom) {
  if (!storeClassroomRow(GlobalDbTableName, classroom)) toast->show(makeRoom(), 6000ms);
  redrawClassroomGrid();
}

bool keepAll(const std::string& table, const Json& classrooms) {
  return userTable(table).runAll([&] {
    for (auto& classroom : classrooms)
      if (!storeClassroomRow(table, classroom)) return false;
    return true;
  });
}

// ---- Joining ----

const std::string noCourse = "Select Class";
Field codeField;
std::string pickedCode;
Choice courseChoice;

void offerCourses(const Json& courses) {
  courseChoice.remove();
  courseChoice = joinForm.choice({.x = 512,
                                  .y = 315,
                                  .width = 430,
                                  .height = 50,
                                  .listHeight = 150,
                                  .bar = false,
                                  .gap = 0,
                                  .letters = letters},
                                 noCourse, texts(courses, "fullname"),
                                 [=](int row) { pickedCode = textAt(courses[row], "classcode"); });
}

void join() {
  const bool isAtHome = user().isAtHome();
  const std::string classcode = isAtHome ? pickedCode : trimmed(codeField.text());
  if (!pass({{!classcode.empty(),
              isAtHome ? "Please select the course to join" : "Please enter the class code to join"}}))
    return;
  startProgressDialog(isAtHome ? "Joining course ..." : "Joining classroom ...");
  parseHandlerPBF->joinClassroomByClasscode(usersessiondata, classcode);
}

void endJoining(const std::string& result, const std::string& objectId, const std::string& fullname,
                const std::string& classcode) {
  if (result == "Success" && !objectId.empty())
    keep({{"objectId", objectId}, {"fullname", fullname}, {"classcode", classcode}});
  joinForm.remove();
  topics_layout::packArrived();
}

void takeOpenCourses(const Json& courses) {
  keepAll("GlobalUserCourses", courses);  // else they are asked for again
  if (joinForm.shown()) offerCourses(courses);
}

// ---- Opening a class ----

Json publishedCourses, pickedCourse, newClassroom;
Field titleField, newCodeField, aboutField;

void createClassroom() {
  const std::string title = titleField.text(), classcode = trimmed(newCodeField.text()),
                    about = aboutField.text();
  if (!pass({{!pickedCourse.is_null(), "ERROR - Please select a course from the drop-down"},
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

void endCreating(const std::string& result, const std::string& objectId) {
  if (result == "Success" && !objectId.empty()) {
    newClassroom["objectId"] = objectId;
    keep(newClassroom);
  }
  createForm.remove();
}

void openReadyForm() {
  openCreateClassForm();
  stopProgressDialog("You can create the classroom now.");
}

// ---- Who is in the teacher's classes: asked for one class after the other ----

Json walkedClassrooms;
std::size_t walkedTo = 0;

void askForMembers() {
  if (walkedTo < walkedClassrooms.size())
    parseHandlerPBF->getStudentsJoinedToAClassRoom(usersessiondata,
                                                   textAt(walkedClassrooms[walkedTo], "objectId"));
}

void takeMembers(const Json& members, const std::string& classcode) {
  const bool isWalk = classcode.empty();
  if (isWalk && walkedTo >= walkedClassrooms.size()) return;
  const std::string of = isWalk ? textAt(walkedClassrooms[walkedTo], "classcode") : classcode;
  const bool isKept = userTable(StudentsTableName).runAll([&] {
    // This list is whole: some may have left.
    if (!isWalk && !PBFGlobalDb.run("DELETE FROM " + StudentsTableName + " WHERE classcode = ?", {of}))
      return false;
    for (auto& member : members) {
      const std::string student = textAt(member, "studentObjectId");
      const bool isNew = isWalk || !isStudentEntryExists(StudentsTableName, student, of);
      if (isNew &&
          !PBFGlobalDb.run("INSERT INTO " + StudentsTableName + " (classcode, studentObjectId) VALUES (?, ?)",
                           {of, student}))
        return false;  // the list before stays
    }
    return true;
  });
  if (!isKept && !isWalk) toast->show("The list of this class could not be saved. " + makeRoom(), 6000ms);
  list_handler::pupilsArrived(isKept && !isWalk && of == classCode);
  if (!isWalk) return;
  ++walkedTo;
  askForMembers();
}

void takeOwnClassrooms(const Json& classrooms) {
  if (!keepAll(GlobalDbTableName, classrooms)) toast->show(makeRoom(), 6000ms);
  redrawClassroomGrid();
  if (!user().isTeacher()) return;
  walkedClassrooms = classrooms;
  walkedTo = 0;
  askForMembers();
}

}  // namespace

void load() {
  removeJoinClassUI = endJoining;
  removeCreateClassUI = endCreating;
  updateGlobalClassesList = takeOpenCourses;
  updatelistofcourses = [](const Json& courses) {
    publishedCourses = courses;
    openReadyForm();
  };
  updateTeachersOfSchool = [](const Json& teachers) {
    teachersOfSchool = teachers;
    openReadyForm();
  };
  updateListOfStudents = takeMembers;
  updateAllCoursesCreatedRJoined = takeOwnClassrooms;
  classroomLeft = afterLeaving;
}

void openJoinClassForm() {
  const bool isAtHome = user().isAtHome();
  joinForm.open(isAtHome ? "assets/join_class_global_bg.png" : "assets/join_class_bg.png");
  joinForm.closeButton("assets/close.png");
  joinForm.button("assets/join.png", isAtHome ? 512 : 600, isAtHome ? 470 : 420, join);
  if (!isAtHome) {
    codeField = typing(joinForm, 600, 324, "Enter Course Code", 300);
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
  titleField = typing(createForm, x, 240, "Enter Title", width, longestFullName);
  newCodeField = typing(createForm, x, 318, "Enter Class Code", width, longestClassCode);
  aboutField = typing(createForm, x, 424, "Enter Description", width, 0, true);
  aboutField.onInput([](Input input) {  // one paragraph: Return only hides the keyboard, as elsewhere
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
  createForm.choice(
      {.x = x, .y = 164, .width = width, .height = 50, .listHeight = 300, .bar = false, .letters = letters},
      "Select", texts(publishedCourses, "coursename"), [](int row) { pickedCourse = publishedCourses[row]; });
}

void removeForms() {
  joinForm.remove();
  createForm.remove();
}

void takeRenewed(const Json& classroom) {
  keep(classroom);
  topics_layout::packArrived();
}

bool endAnswers(Database& list, const std::string& classcode) {
  const Rows answered = list.rows("SELECT activityfile, username FROM " + ActivityTableName +
                                      " WHERE classcode = ? AND status = 'Teacher Feedback'",
                                  {classcode});
  const std::string works = user().name() + "_" + classcode + "/";
  return std::ranges::all_of(answered, [&](auto& work) {
    return creator::markPublished(works + work["activityfile"] + "/" + work["username"], true);
  });
}

// What a teacher has saved comes back from the copy. Words about the version before it stand in the row
// alone.
static bool keepUnsentWords(const std::string& classcode) {
  const Rows written = userTable(ActivityTableName)
                           .rows("SELECT activityfile, username, feedback FROM " + ActivityTableName +
                                     " WHERE classcode = ? AND status = 'Submitted' AND feedback <> 'NA'",
                                 {classcode});
  return std::ranges::all_of(written, [&](auto& work) {
    const std::string copy =
        user().name() + "_" + classcode + "/" + work["activityfile"] + "/" + work["username"];
    const bool isSaved = !isTrue(getGradeNFeedBackFromProject(copy, work["username"]), "isPublished");
    return isSaved || !folderExists(documents / copy) ||
           writeFile(documents / (copy + "/" + unsentWords), work["feedback"]);
  });
}

// An older class with the same code had other members, and other works.
static bool forgetClass(const std::string& classcode) {
  if (!endAnswers(userTable(ActivityTableName), classcode) || !keepUnsentWords(classcode)) return false;
  for (auto& table : {GlobalDbTableName, StudentsTableName, ActivityTableName})
    if (!userTable(table).run("DELETE FROM " + table + " WHERE classcode = ?", {classcode})) return false;
  return true;
}

bool storeClassroomRow(const std::string& table, const Json& classroom) {
  Database& own = userTable(table);
  const std::string objectId = textAt(classroom, "objectId"), classcode = textAt(classroom, "classcode");
  if (isEntryExists(objectId, table, "global")) return true;
  return own.runAll([&] {
    if (table == GlobalDbTableName && !forgetClass(classcode)) return false;
    return own.run("INSERT INTO " + table +
                       " (objectId, fullname, classcode, description, courseObjectId, teacherObjectId) "
                       "VALUES (?, ?, ?, ?, ?, ?)",
                   {objectId, textAt(classroom, "fullname"), classcode, textAt(classroom, "description"),
                    textAt(classroom, "courseObjectId"), textAt(classroom, "teacherObjectId")});
  });
}

}  // namespace app::classrooms
