#include "app/list_handler.h"

#include <algorithm>
#include <set>

#include "app/controls/table.h"
#include "app/course/activity_panel.h"
#include "app/course/grading.h"
#include "app/course/opening.h"
#include "app/creator/files.h"
#include "app/creator/parsehandler.h"
#include "app/databases.h"
#include "app/parse/news.h"
#include "app/parse/parsehandler.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::list_handler {
namespace {

struct Pupil {
  std::string fullname, username;
  std::optional<Activity> work{};  // nullopt: no work of this pupil is on this device
  Object box{}, tick{};
};

// An action for the selected pupils: it sends them the teacher's feedback, or orders copies of their works.
struct Action {
  const char* control;
  // The end of an archive's name in an order, such as "_print" in "mia_print.zip". Empty for feedback.
  const char* suffix;
  const char* noneSelectedMessage;
  const char* startMessage;
  bool isOrder() const { return *suffix; }
};
constexpr Action actions[] = {
    {"submit", "", "Please select the student(s) to whom you would like to share your feedback.",
     "Getting ready to submit your feedback and grade to students ..."},
    {"hardcopy", "_print",
     "Please select the student(s) whose personalized hard-copy you want to order (charges applicable).",
     "Getting ready to submit the order for personalized hard-copy of selected students ..."},
    {"softcopy", "_ebook",
     "Please select the student(s) whose personalized soft-copy you want to order (charges applicable).",
     "Getting ready to submit the order for personalized soft-copy of selected students ..."}};

ActivityPanel panel;
Overlay question;
course::Item item;
std::vector<Pupil> pupils;
std::set<std::string> selected;  // usernames
Table list;
Object submit, allTick;
bool isSelecting;      // the pupils have checkboxes; they appear when the list has slid in
bool areMembersKnown;  // the complete list of members has arrived since the list was opened
bool hasNoMembers;
enum { notRequested, requested, received } storageReply;
bool hasDownloadFailed;  // some works may be missing
bool areWorksKnown;      // whether the user's database could be read

// The scroll position where the teacher last opened a work. The list opens there again, since the next work
// is close by.
struct Position {
  std::string works;
  double down = 0;
} lastPosition;

std::string worksFolder() { return course::packFolder() + item.dir + "/"; }

// ---- Reading ----

bool isDownloaded(const Activity& work) {
  return fileExists(documents / (worksFolder() + work.username + "/" + work.username + ".xml"));
}

// Reads the members of the class and their works. Skips members whose names aren't known yet. Also updates
// `areWorksKnown` and `hasNoMembers`.
std::vector<Pupil> readPupils() {
  std::map<std::string, const Json*> school;
  if (studentsOfSchool)
    for (auto& student : *studentsOfSchool) school[textAt(student, "objectId")] = &student;
  std::map<std::string, Activity> works;
  const Works stored = worksOn(item.dir);
  areWorksKnown = !stored.failed;
  for (auto& work : stored) works.emplace(work.username, work);

  std::vector<Pupil> read;
  const Rows members = userTable(StudentsTableName)
                           .rows("SELECT studentObjectId FROM " + StudentsTableName +
                                     " WHERE classcode = ? GROUP BY studentObjectId ORDER BY MIN(ID)",
                                 {classCode});
  hasNoMembers = areMembersKnown && !members.failed && members.empty();
  for (auto& member : members) {
    auto student = school.find(member["studentObjectId"]);
    if (student == school.end()) continue;
    Pupil pupil{textAt(*student->second, "fullname"), textAt(*student->second, "username")};
    if (pupil.fullname.empty()) pupil.fullname = pupil.username;  // accounts may lack a full name
    auto work = works.find(pupil.username);
    if (work != works.end() && isDownloaded(work->second)) pupil.work = work->second;
    read.push_back(pupil);
  }
  return read;
}

// Whether all works are on this device and await feedback. If so, the teacher needn't be told when the
// storage doesn't answer.
bool isComplete() {
  return !pupils.empty() && std::ranges::all_of(pupils, [](auto& pupil) {
    return pupil.work && pupil.work->status == "Submitted" && pupil.work->etagvalue != "noetagvalue";
  });
}

// Returns the versions of the works on this device, so that they aren't downloaded again. Includes the works
// of pupils who have left the class, because the storage still has these works.
Json knownVersions() {
  Json known = Json::array();
  for (auto& work : worksOn(item.dir))
    if (isDownloaded(work))
      known.push_back({{"studentactivityfile",
                        user().school() + "/" + classCode + "/" + item.dir + "/" + work.username + ".zip"},
                       {"etagvalue", work.etagvalue}});
  return known;
}

// ---- Choosing ----

void showSelection() {
  for (auto& pupil : pupils) pupil.tick.visible(selected.contains(pupil.username));
  if (selected.empty()) allTick.hide();
}

bool isKnownWhoSubmitted() { return storageReply == received && !hasDownloadFailed && areWorksKnown; }

void explainMissingWork(const std::string& message) {
  if (isKnownWhoSubmitted()) return toast->show(message, 2000ms);
  toast->show(
      storageReply == requested
          ? "The app is still checking who has submitted the activity."
          : "The app can't tell who has submitted the activity. Please close this page and open it again.",
      4000ms);
}

void toggle(const Pupil& pupil) {
  if (!pupil.work)
    explainMissingWork("This student has not submitted the activity yet.");
  else if (!selected.erase(pupil.username))
    selected.insert(pupil.username);
  showSelection();
}

void toggleAll() {
  const bool isAll = allTick.visible();
  selected.clear();
  for (auto& pupil : pupils)
    if (pupil.work && !isAll) selected.insert(pupil.username);
  if (selected.empty() && !isAll)
    explainMissingWork("No student has submitted the activity yet, hence you cannot select the students.");
  allTick.show();
  showSelection();
}

void startSelecting() {
  isSelecting = true;
  if (!hasDownloadFailed)  // don't cover the message that the works could not be fetched
    toast->show(
        "Please select the students whose feedback has to be submitted or for ordering personalized "
        "hard-copy.",
        2000ms);
  submit.show();
  for (auto& pupil : pupils) pupil.box.show();
  // While the storage is being asked for new works, the waiting text stays visible, now below the panel.
  if (storageReply == requested) panel.waiting().y(canvasHeight - 30).show();
}

// ---- Sending ----

// Whether the teacher has graded this version of the work. The list may still show unsent feedback on an
// earlier version, which must not be sent with this one. `isPublished` is true in a new version, and false
// after feedback was saved.
bool isAnswered(const Activity& work) {
  const Json copy = getGradeNFeedBackFromProject(worksFolder() + work.username, work.username);
  return (work.grade != "NA" || item.gradesXml.empty()) && work.feedback != "NA" &&
         !isTrue(copy, "isPublished");
}

void send(const Action& action) {
  std::vector<Parcel> parcels;
  Json files = Json::array();
  std::string ungraded;
  // Reads the works again, since they may have changed after the list was drawn.
  for (auto& pupil : readPupils()) {
    if (!selected.contains(pupil.username) || !pupil.work) continue;
    if (!action.isOrder() && pupil.work->status != "Submitted") continue;
    Json& file = files.emplace_back(Json{{"fullname", pupil.fullname}});
    if (!action.isOrder() && !isAnswered(*pupil.work)) {
      ungraded += (ungraded.empty() ? "" : ", ") + pupil.fullname;
      continue;
    }
    parcels.push_back({.folder = documents / (worksFolder() + pupil.username),
                       .archive = pupil.username + action.suffix + ".zip",
                       .answeredVersion = action.isOrder() ? "" : pupil.work->etagvalue});
    file["studentactivityfile"] = parcels.back().archive;
  }
  if (parcels.empty())
    return toast->show(
        "Submit Feedback Failed - You have either selected student(s) to whom you have already "
        "submitted the activity or you have not given grade/feedback." +
            (ungraded.empty() ? "" : " Not graded yet: " + ungraded + "."),
        8000ms);
  pack(parcels, action.isOrder() ? isLowercaseWorkFile : isWorkFile, action.startMessage, [files] {
    parseHandlerPBF->uploadTeacherFeedbackForActivity(usersessiondata, classCode, item.dir, files);
  });
}

Object addControl(const Action& action, const Path& file, double x) {
  return panel.control(action.control, file, x, 101, [&action] {
    if (selected.empty()) return toast->show(action.noneSelectedMessage, 4000ms);
    if (storageReply == requested)  // the works must not change while they are packed
      return toast->show("Please wait a moment: the app is looking for new work.", 4000ms);
    askToSend(question, action.isOrder(), [&action] { send(action); });
  });
}

// ---- The list ----

// Only works that await feedback can be edited.
void open(const Pupil& pupil) {
  const auto pages = creator::loadArrXml(worksFolder() + pupil.username + "/arr.xml");
  if (const std::string why = pages ? sizeErrorText(*pages) : ""; !why.empty())
    return toast->show(why + "Please ask " + pupil.fullname + " to take some away.", 5000ms);
  if (pages) parseHandlerCreator->fetchPacks(creator::missingPacks(*pages));
  lastPosition = {worksFolder(), list.down()};
  const bool awaitsFeedback = getActivityStatus(item.dir, pupil.username) == "Submitted";
  course::openProject(item, {.root = worksFolder(),
                             .folder = pupil.username,
                             .type = "singlepanel",
                             .isEditable = awaitsFeedback,
                             .toGrade = awaitsFeedback});
  after(50ms, [] { panel.remove(); });
}

// Returns the icon of the teacher's next step: to give feedback on this work, or to send the feedback.
// Returns "" if there is no work, or if its feedback has been sent.
std::string nextStep(const Activity& work) {
  if (work.status != "Submitted") return "";
  return isAnswered(work) ? "assets/to_send_back.png" : "assets/waits.png";
}

void addRow(Pupil& pupil) {
  std::function<void()> opens;
  if (pupil.work) opens = [pupil] { open(pupil); };
  const Activity work = pupil.work.value_or(Activity());
  const std::string status = pupil.work ? work.status : isKnownWhoSubmitted() ? "Not Submitted" : "Not known";
  const auto row = list.add({{.picture = "assets/square_blank.png", .touched = [pupil] { toggle(pupil); }},
                             {.text = pupil.fullname, .touched = opens},
                             {.text = status, .touched = opens},
                             {.picture = nextStep(work)},
                             {.text = work.grade, .touched = opens},
                             {.text = work.feedback, .touched = opens}});
  pupil.box = row.shown[0].visible(isSelecting);
  pupil.tick = picture("assets/right.png").at(pupil.box.x(), pupil.box.y()).into(list.content());
}

// The list slides in the first time. Later updates keep the scroll position.
void showPupils() {
  const double down = list.exists()                         ? list.down()
                      : lastPosition.works == worksFolder() ? lastPosition.down
                                                            : 0;
  list.remove();
  list = Table({.view = {.width = 860, .height = 345, .room = 60},
                .columns = {{0, 40}, {45, 190, 20}, {240, 172, 20}, {415, 40}, {462, 30, 20}, {572, 278, 20}},
                .rowHeight = 40,
                .middle = true});
  list.anchor(topLeft).at(82, 186).into(panel.page());
  for (auto& pupil : pupils) addRow(pupil);
  if (pupils.empty())
    list.add({{},
              {.text = hasNoMembers ? "No student has joined this classroom yet."
                                    : "The list of students has not been loaded yet."}});
  showSelection();
  list.scrollDown(down);
  if (!panel.page().visible()) panel.slideIn(startSelecting);
}

// Shows what is on this device at once. Then asks the storage whether pupils or the teacher's other devices
// have sent something new.
void load() {
  pupils = readPupils();
  showPupils();
  if (storageReply != notRequested) return;
  storageReply = requested;
  parseHandlerPBF->checkClassActivity(usersessiondata, classCode, item.dir, knownVersions(), isComplete());
}

void worksChecked() {
  if (storageReply == requested) storageReply = received;
  panel.waiting().hide();
  worksChanged();
}

}  // namespace

void init() {
  auto chosen = course::chosenItem();
  if (!chosen) return toast->show("This activity can't be found. Please open its topic again.", 3000ms);
  item = *chosen;
  pupils.clear();
  selected.clear();
  list = {};
  isSelecting = areMembersKnown = hasNoMembers = hasDownloadFailed = false;
  storageReply = notRequested;
  checkClassActivityCallBack = worksChecked;

  panel.open("assets/students_list_bg.png", "Loading status of all the students for this activity ... ");
  checkActivityProgress = panel.waiting();
  panel.control("selectall", "assets/square_blank.png", 102, 163, toggleAll);
  allTick = picture("assets/right.png").at(102, 163).into(panel.page()).hide();
  submit = addControl(actions[0], "assets/submit_feedback_button.png", 770).hide();
  addControl(actions[1], "assets/print.png", 612).scale(0.5);
  addControl(actions[2], "assets/ebook.png", 520).hide();  // not offered yet
  after(50ms, [] {
    if (!panel.isOpen()) return;
    load();
    // Pupils may have joined or been renamed since the members were last fetched.
    parseHandlerPBF->getClassroomObjectId(usersessiondata, classCode);
  });
}

void close() {
  question.remove();
  panel.remove();
}

void membersChanged(bool isWholeClass) {
  areMembersKnown |= isWholeClass;
  if (panel.isOpen() && panel.page().visible()) load();
}

void worksChanged() {
  if (!panel.isOpen()) return;  // the teacher has closed the list
  pupils = readPupils();
  showPupils();
}

void worksNotFetched() {
  // The teacher still can't send feedback, since other works may be arriving.
  if (storageReply == requested) hasDownloadFailed = true;
}

}  // namespace app::list_handler
