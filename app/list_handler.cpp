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
#include "app/main.h"
#include "app/parse/news.h"
#include "app/parse/parsehandler.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::list_handler {
namespace {

struct Pupil {
  std::string fullname, username;
  std::optional<Activity> work{};  // none: nothing has come from this pupil
  Object box{}, tick{};
};

// What can be done for the chosen pupils.
struct Job {
  const char* control;
  const char* ending;  // of the archives; orders have one
  const char* noneChosen;
  const char* begins;
};
constexpr Job jobs[] = {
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
std::set<std::string> chosen;  // usernames
Table list;
Object submit, allTick;
bool isChoosing, areMembersKnown, hasNoMembers;  // since it was opened
enum { notAsked, asked, answered, silent } storage;
bool areWorksKnown;  // the user's own database could be read

// Where the teacher has opened a work, the next one stands.
struct Place {
  std::string works;
  double down = 0;
} lastPlace;

std::string worksFolder() { return course::packFolder() + item.dir + "/"; }

// ---- Reading ----

bool isHeld(const Activity& work) {
  return fileExists(documents / (worksFolder() + work.username + "/" + work.username + ".xml"));
}

// A member whose name isn't known yet comes later.
std::vector<Pupil> readPupils() {
  std::map<std::string, const Json*> school;
  if (studentsOfSchool)
    for (auto& student : *studentsOfSchool) school[textAt(student, "objectId")] = &student;
  std::map<std::string, Activity> works;
  const Works noted = worksOn(item.dir);
  areWorksKnown = !noted.failed;
  for (auto& work : noted) works.emplace(work.username, work);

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
    if (pupil.fullname.empty()) pupil.fullname = pupil.username;  // the desk can leave it out
    auto work = works.find(pupil.username);
    if (work != works.end() && isHeld(work->second)) pupil.work = work->second;
    read.push_back(pupil);
  }
  return read;
}

// Whether it is no harm when the storage doesn't answer: every work is here, and waits for its answer.
bool isComplete() {
  return !pupils.empty() && std::ranges::all_of(pupils, [](auto& pupil) {
    return pupil.work && pupil.work->status == "Submitted" && pupil.work->etagvalue != "noetagvalue";
  });
}

// Also of those who have left the class: their works stay in the storage.
Json knownVersions() {
  Json known = Json::array();
  for (auto& work : worksOn(item.dir))
    if (isHeld(work))
      known.push_back({{"studentactivityfile",
                        user().school() + "/" + classCode + "/" + item.dir + "/" + work.username + ".zip"},
                       {"etagvalue", work.etagvalue}});
  return known;
}

// ---- Choosing ----

void showChosen() {
  for (auto& pupil : pupils) pupil.tick.visible(chosen.contains(pupil.username));
  if (chosen.empty()) allTick.hide();
}

bool isKnownWhoSubmitted() { return storage == answered && areWorksKnown; }

void tellWhyNot(const std::string& message) {
  if (isKnownWhoSubmitted()) return toast->show(message, 2000ms);
  toast->show(
      storage == asked
          ? "It is not known yet who has submitted the activity."
          : "It is not known who has submitted the activity. Please close this page and open it again.",
      4000ms);
}

void choose(const Pupil& pupil) {
  if (!pupil.work)
    tellWhyNot("This student has not submitted the activity yet.");
  else if (!chosen.erase(pupil.username))
    chosen.insert(pupil.username);
  showChosen();
}

void chooseAll() {
  const bool isAll = allTick.visible();
  chosen.clear();
  for (auto& pupil : pupils)
    if (pupil.work && !isAll) chosen.insert(pupil.username);
  if (chosen.empty() && !isAll)
    tellWhyNot("No student has submitted the activity yet, hence you cannot select the students.");
  allTick.show();
  showChosen();
}

void beginChoosing() {
  isChoosing = true;
  if (storage != silent)  // else it would cover the message that the works could not be fetched
    toast->show(
        "Please select the students whose feedback has to be submitted or for ordering personalized "
        "hard-copy.",
        2000ms);
  submit.show();
  for (auto& pupil : pupils) pupil.box.show();
  if (storage == asked) panel.waiting().y(canvasHeight - 30).show();  // below the page
}

// ---- Sending ----

// Words about an earlier version stay in the list, but never go out with one that nobody has read: only what
// the teacher has saved isn't published.
bool isAnswered(const Activity& work) {
  const Json copy = getGradeNFeedBackFromProject(worksFolder() + work.username, work.username);
  return (work.grade != "NA" || item.gradesXml.empty()) && work.feedback != "NA" &&
         !isTrue(copy, "isPublished");
}

void send(const Job& job) {
  const bool isOrder = *job.ending;
  std::vector<Parcel> parcels;
  Json files = Json::array();
  std::string ungraded;
  for (auto& pupil : readPupils()) {  // the rows may show what has been sent since
    if (!chosen.contains(pupil.username) || !pupil.work) continue;
    if (!isOrder && pupil.work->status != "Submitted") continue;
    Json& file = files.emplace_back(Json{{"fullname", pupil.fullname}});
    if (!isOrder && !isAnswered(*pupil.work)) {
      ungraded += (ungraded.empty() ? "" : ", ") + pupil.fullname;
      continue;
    }
    parcels.push_back({.folder = documents / (worksFolder() + pupil.username),
                       .archive = pupil.username + job.ending + ".zip",
                       .answers = isOrder ? "" : pupil.work->etagvalue});
    file["studentactivityfile"] = parcels.back().archive;
  }
  if (parcels.empty())
    return toast->show(
        "Submit Feedback Failed - You have either selected student(s) to whom you have already "
        "submitted the activity or you have not given grade/feedback." +
            (ungraded.empty() ? "" : " Not graded yet: " + ungraded + "."),
        8000ms);
  pack(parcels, *job.ending ? isWorkInSmallLetters : isWork, job.begins, [files] {
    parseHandlerPBF->uploadTeacherFeedbackForActivity(usersessiondata, classCode, item.dir, files);
  });
}

Object jobControl(const Job& job, const Path& file, double x) {
  return panel.control(job.control, file, x, 101, [&job] {
    if (chosen.empty()) return toast->show(job.noneChosen, 4000ms);
    if (storage == asked)  // what is being packed must not change meanwhile
      return toast->show("Please wait a moment: the app is looking for new work.", 4000ms);
    askToSend(question, *job.ending, [&job] { send(job); });
  });
}

// ---- The list ----

// Only what waits for an answer can be worked on.
void open(const Pupil& pupil) {
  const auto pages = creator::loadArrXml(worksFolder() + pupil.username + "/arr.xml");
  if (const std::string why = pages ? tooMuchIn(*pages) : ""; !why.empty())
    return toast->show(why + "Please ask " + pupil.fullname + " to take some away.", 5000ms);
  if (pages) parseHandlerCreator->fetchPacks(creator::missingPacks(*pages));
  lastPlace = {worksFolder(), list.down()};
  const bool waits = getActivityStatus(item.dir, pupil.username) == "Submitted";
  course::openProject(item, {.root = worksFolder(),
                             .folder = pupil.username,
                             .type = "singlepanel",
                             .toWorkOn = waits,
                             .toGrade = waits});
  after(50ms, [] { panel.remove(); });
}

// What its teacher has to do next: give stars, or send them.
std::string nextStep(const Activity& work) {
  if (work.status != "Submitted") return "";
  return isAnswered(work) ? "assets/to_send_back.png" : "assets/waits.png";
}

void addRow(Pupil& pupil) {
  std::function<void()> opens;
  if (pupil.work) opens = [pupil] { open(pupil); };
  const Activity work = pupil.work.value_or(Activity());
  const std::string status = pupil.work ? work.status : isKnownWhoSubmitted() ? "Not Submitted" : "Not known";
  const auto row = list.add({{.picture = "assets/square_blank.png", .touched = [pupil] { choose(pupil); }},
                             {.text = pupil.fullname, .touched = opens},
                             {.text = status, .touched = opens},
                             {.picture = nextStep(work)},
                             {.text = work.grade, .touched = opens},
                             {.text = work.feedback, .touched = opens}});
  pupil.box = row.shown[0].visible(isChoosing);
  pupil.tick = picture("assets/right.png").at(pupil.box.x(), pupil.box.y()).into(list.content());
}

// The first time it slides in. Later, when something has arrived, it stays where it was scrolled to.
void showPupils() {
  const double down = list.exists() ? list.down() : lastPlace.works == worksFolder() ? lastPlace.down : 0;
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
                                    : "It is not known yet who has joined this classroom."}});
  showChosen();
  list.scrollDown(down);
  if (!panel.page().visible()) panel.slideIn(beginChoosing);
}

// What is here shows at once. Then the storage is asked, since the pupils and the teacher's other devices go
// on.
void load() {
  pupils = readPupils();
  showPupils();
  if (storage != notAsked) return;
  storage = asked;
  parseHandlerPBF->checkClassActivity(usersessiondata, classCode, item.dir, knownVersions(), isComplete());
}

void worksChecked() {
  if (storage == asked) storage = answered;
  panel.waiting().hide();
  worksChanged();
}

}  // namespace

void init() {
  auto wanted = course::chosenItem();
  if (!wanted) return toast->show("This activity can't be found. Please open its topic again.", 3000ms);
  item = *wanted;
  pupils.clear();
  chosen.clear();
  list = {};
  isChoosing = areMembersKnown = hasNoMembers = false;
  storage = notAsked;
  checkClassActivityCallBack = worksChecked;

  panel.open("assets/students_list_bg.png", "Loading status of all the students for this activity ... ");
  checkActivityProgress = panel.waiting();
  panel.control("selectall", "assets/square_blank.png", 102, 163, chooseAll);
  allTick = picture("assets/right.png").at(102, 163).into(panel.page()).hide();
  submit = jobControl(jobs[0], "assets/submit_feedback_button.png", 770).hide();
  jobControl(jobs[1], "assets/print.png", 612).scale(0.5);
  jobControl(jobs[2], "assets/ebook.png", 520).hide();  // not on offer yet
  after(50ms, [] {
    if (!panel.isOpen()) return;
    load();
    // Some may have joined since, or have another name.
    parseHandlerPBF->getClassroomObjectId(usersessiondata, classCode);
  });
}

void close() {
  question.remove();
  panel.remove();
}

void pupilsArrived(bool isWholeClass) {
  areMembersKnown |= isWholeClass;
  if (panel.isOpen() && panel.page().visible()) load();
}

void worksChanged() {
  if (!panel.isOpen()) return;  // the teacher hasn't waited for it
  pupils = readPupils();
  showPupils();
}

void worksNotFetched() {
  if (storage == asked) storage = silent;
}

}  // namespace app::list_handler
