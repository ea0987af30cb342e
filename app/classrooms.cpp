#include "app/classrooms.h"

#include <algorithm>

#include "app/classroom_forms.h"
#include "app/controls/confirm.h"
#include "app/controls/paging.h"
#include "app/controls/table.h"
#include "app/course/grid.h"
#include "app/databases.h"
#include "app/look.h"
#include "app/main.h"
#include "app/parse/parsehandler.h"
#include "app/progress.h"
#include "app/registration_handler.h"
#include "app/user.h"

namespace app::classrooms {
namespace {

struct Classroom {
  std::string classcode, fullname;
};
std::vector<Classroom> classrooms;
std::string leaving;  // code of the class being left or deleted, whose tile is hidden meanwhile
bool hasNoClasses;    // confirmed by the service since the page was opened

Pager pager;
Group controls;
Overlay question, ownList;
Timer holdTimer;

std::vector<Classroom> readClassrooms(const std::string& order) {
  std::vector<Classroom> found;
  for (auto& row : userTable(GlobalDbTableName)
                       .rows("SELECT classcode, fullname FROM " + GlobalDbTableName +
                                 " WHERE classcode <> ? ORDER BY " + order,
                             {leaving}))
    found.push_back({row["classcode"], row["fullname"]});
  return found;
}

Path imagesOf(const Classroom& classroom) {
  return documents / (user().name() + "_" + classroom.classcode) / "Images";
}

// ---- Leaving a class, or deleting it ----

void leave(const std::string& classcode) {
  leaving = classcode;
  startProgressDialog("Leaving the classroom ...");
  if (user().isStudent())
    parseHandlerPBF->leaveClassroomByClasscode(usersessiondata, classcode);
  else
    parseHandlerPBF->deleteClassroom(usersessiondata, classcode);
  redrawClassroomGrid();
}

void askToLeave(const Classroom& classroom) {
  if (!user().isSignedIn()) return registration_handler::showSignInPage();
  const Path photo = imagesOf(classroom) / "classroomphoto.png";
  confirm(question, "assets/common_page.png",
          user().isStudent() ? "assets/leave_classroom_bg_text.png" : "assets/delete_classroom_bg_text.png",
          [classcode = classroom.classcode] { leave(classcode); },
          {.name = classroom.fullname, .picture = fileExists(photo) ? photo : ""});
}

// ---- The tiles ----

// The frame's picture is square. Only its middle part is stretched; the corners keep their shape.
Object namePlate(const Path& frame, double width, double height) {
  const Object whole = fileExists(frame) ? picture(frame) : Object();
  const double side = whole.width(), corner = height / 3;
  whole.remove();
  if (side == 0) return course::packPicture(frame, width, height);
  const Group plate = group();
  double x = -width / 2;
  for (int part = 1; part <= 3; ++part) {
    const double wide = part == 2 ? width - 2 * corner : corner;
    sprite(frame, side / 3, side).frame(part).size(wide, height).anchor(left).at(x, 0).into(plate);
    x += wide;
  }
  return plate;
}

void openClassroom(const std::string& classcode) {
  if (pager.busy()) return;
  holdTimer.cancel();
  classCode = classcode;
  subjectName = "Creativity";
  goTo("topics_layout");
  if (user().isSignedIn() && !user().hasIndividualAccount() && !isOffline)
    parseHandlerPBF->refreshClassroom(usersessiondata, classcode);
}

void drawTile(const Group& tile, const Classroom& classroom, bool isNeighbour) {
  const Path images = imagesOf(classroom);
  const double photoSize = isNeighbour ? 100 : 120, plateWidth = isNeighbour ? 160 : 200,
               plateHeight = isNeighbour ? 60 : 70, plateY = 95;
  const Object plate = namePlate(images / "frame.png", plateWidth, plateHeight).at(0, plateY).into(tile);
  // The photo of the class is in its pack. Until the pack is downloaded, the tile shows a general picture.
  const Path own = images / "classroomphoto.png";
  const Object photo =
      course::packPicture(fileExists(own) ? own : "assets/class_photo.png", photoSize, photoSize).into(tile);
  TextStyle letters{.size = 18, .width = plateWidth - 20, .colour = look::ink, .align = Align::centre};
  text(classroom.fullname, shrinkToFit(classroom.fullname, letters, plateHeight - 10))
      .at(0, plateY)
      .into(tile);

  for (auto& part : {plate, photo}) {
    part.onPress([=] {
      classCode = classroom.classcode;
      holdTimer.cancel();
      holdTimer = after(1s, [=] {
        if (hasCapturedTouch(part) && !isOffline) askToLeave(classroom);
      });
    });
    part.onRelease([=] { openClassroom(classroom.classcode); });
  }
}

void drawPage(const Group& page, int first, bool isNeighbour) {
  picture("assets/scene.png").at(centreX, centreY).into(page);
  const auto& spots = course::itemGrid.spots;
  for (std::size_t i = 0; i < spots.size() && first + i < classrooms.size(); ++i) {
    auto [x, y] = spots[i];
    drawTile(group().at(centreX + x, centreY + y).into(page), classrooms[first + i], isNeighbour);
  }
}

// ---- Buttons and messages ----

// Call this if the list of classes is empty. Returns false if the user is signed in and the classes have not
// been loaded yet.
bool isListKnown() { return hasNoClasses || !user().isSignedIn(); }
std::string whyEmpty(const std::string& noClasses) {
  return isListKnown() ? noClasses : "Your classrooms have not been loaded yet. Please come back later.";
}

void drawEmptyGrid() {
  picture("assets/scene.png").at(centreX, centreY).into(controls);
  if (isOffline) return;
  Text hint =
      text(whyEmpty(user().isTeacher() ? "You have not created any classroom. Please create a classroom."
                                       : "You have not joined any classroom. Please join a classroom."),
           {.size = 30, .width = 570, .colour = look::ink, .align = Align::centre});
  look::plate(640, hint.height() + 40).at(centreX, centreY - 50).into(controls);
  hint.at(centreX, centreY - 50).into(controls);
  // An arrow to the button for joining or creating a class.
  if (isListKnown()) picture("assets/way_to_class.png").at(900, 180).into(controls);
  raiseProgressDialog();
}

// Returns the largest text size at which the code of a class fits into this area. The teacher shows the code
// to the whole class, so it has to be legible from far away.
double codeTextSize(const std::string& code, double width, double height) {
  const TextSize largest = measure(code, {.size = height});
  return height * std::min({1.0, width / largest.width, height / largest.height});
}

void showNoClasses() {
  ownList.open("assets/no_classes_bg.png");
  ownList.text(whyEmpty("You have not created any classroom yet. Please create a classroom."), centreX, 372,
               {.size = 26, .width = 560, .colour = look::ink, .align = Align::centre});
  ownList.button("assets/create_class.png", centreX, 470, [] {
    ownList.remove();
    fetchCourses();
  });
}

void showClasses(const std::vector<Classroom>& own) {
  ownList.open("assets/list_classes_bg.png");
  constexpr double height = 54;
  Table list({.view = {.width = 860, .height = 420},
              .columns = {{0, 380, 30}, {500, 360, 30}},
              .rowHeight = height,
              .middle = true});
  list.anchor(topLeft).at(82, 176).into(ownList.group());
  for (auto& classroom : own) {
    const auto row = list.add({{.text = classroom.fullname}, {.text = classroom.classcode}});
    Text(row.shown[1]).textSize(codeTextSize(classroom.classcode, 360, height));
  }
}

void showOwnList() {
  const auto own = readClassrooms("ID");
  own.empty() ? showNoClasses() : showClasses(own);
  ownList.closeButton("assets/close.png");
}

void addButton(const char* file, double fromRight, void (*act)()) {
  Object button = picture(file).into(controls);
  button.at(canvasWidth - fromRight, 40).onRelease([=] {
    if (pager.busy()) return;
    user().isSignedIn() ? act() : registration_handler::showSignInPage();
  });
}

void drawButtons() {
  ignoreAccidentalTapsAtFirst(picture("assets/back.png").at(40, 44).into(controls)).onRelease([] {
    if (!pager.busy()) goTo("menu");
  });
  if (isOffline) return;
  constexpr double corner = 95, beside = 265;
  if (user().hasIndividualAccount())
    addButton("assets/join_course.png", corner, openJoinClassForm);
  else if (user().isTeacher())
    addButton("assets/create_class.png", corner, fetchCourses);
  else
    addButton("assets/join_class.png", corner, openJoinClassForm);
  if (user().isTeacher()) addButton("assets/my_classrooms.png", beside, showOwnList);
}

void removeGrid() {
  holdTimer.cancel();
  pager.remove();
  controls.remove();
}

void fetchClassrooms() {
  startProgressDialog("Loading list of classrooms ...");
  if (user().isTeacher())
    parseHandlerPBF->getClassroomsCreatedByATeacher(usersessiondata);
  else
    parseHandlerPBF->getClassroomsJoinedByAStudent(usersessiondata);
}

}  // namespace

void create() {
  TopicsOffset = TopicContentOffset = 1;
  leaving = "";
  hasNoClasses = false;
  if (readClassrooms("ID").empty() && user().isSignedIn() && !isOffline) fetchClassrooms();
  redrawClassroomGrid();
}

void exit() {
  removeGrid();
  question.remove();
  ownList.remove();
  removeForms();
}

void redrawClassroomGrid() {
  if (currentScreen() != "classrooms") return;
  removeGrid();
  classrooms = readClassrooms("classcode");
  if (!classrooms.empty())
    pager.open({.offset = &ClassRoomsOffset,
                .base = 1,
                .count = [] { return int(classrooms.size()); },
                .draw = drawPage});
  controls = group();
  showSchoolLogo().into(controls);
  if (classrooms.empty()) drawEmptyGrid();
  drawButtons();
}

void userChanged() {
  if (currentScreen() != "classrooms") return;
  exit();
  ClassRoomsOffset = 1;
  create();
}

void noClassesFound() {
  hasNoClasses = true;
  redrawClassroomGrid();
}

void afterLeaving(const std::string& classcode, bool isGone) {
  leaving = "";
  if (isGone)
    userTable(GlobalDbTableName)
        .run("DELETE FROM " + GlobalDbTableName + " WHERE classcode = ?", {classcode});
  // If no class is left, `create` fetches the list again: another device may have added classes.
  if (currentScreen() == "classrooms") create();
}

}  // namespace app::classrooms
