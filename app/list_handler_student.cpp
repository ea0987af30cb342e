#include "app/list_handler_student.h"

#include "app/controls/table.h"
#include "app/course/activity_panel.h"
#include "app/course/grading.h"
#include "app/course/opening.h"
#include "app/creator/files.h"
#include "app/grades_handler.h"
#include "app/parse/parsehandler.h"
#include "app/progress.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::list_handler_student {
namespace {

struct Job {
  const char* control;
  const char* ending;  // of the archive; orders have one
  const char* begins;
};
constexpr Job jobs[] = {
    {"submitActivity", "", "Getting ready to submit your activity to teacher ..."},
    {"hardcopy", "_print",
     "Getting ready to submit the order for your personalized hard-copy of this activity ..."}};

ActivityPanel panel;
Overlay question;
course::Item item;
Table list;
bool isElsewhere;  // since it was opened: the storage has a version that this tablet doesn't know
Object steps,      // from the first page to the stars; the teacher's sentence takes their place
    nextStep,
    toStars;  // where a child finds them then

std::string workFolder() { return course::packFolder() + item.dir; }
bool isHandedIn() { return getActivityStatus(item.dir, user().name()) == "Submitted"; }
bool isEdited() { return isTrue(getGradeNFeedBackFromProject(workFolder(), item.dir), "isPublished"); }

// Answered in an older class with this code: the new one gets it as it is.
bool isOfOlderClass() {
  return getActivityStatus(item.dir, user().name()).empty() &&
         textAt(getGradeNFeedBackFromProject(workFolder(), item.dir), "feedback") != "NA";
}

// ---- Sending ----

void addActivityToZipFile(const Job& job) {
  if (user().isAtHome())
    return toast->show("ERROR - Copies can only be ordered from a school account.", 5000ms);
  if (!user().isStudent()) return;
  const std::string archive = user().name() + job.ending + ".zip";
  pack({{documents / workFolder(), archive}}, isWork, job.begins, [archive] {
    parseHandlerPBF->uploadActivityFile(usersessiondata, classCode, item.dir, archive, documents / archive);
  });
}

void handIn() {
  if (isHandedIn())
    return toast->show("You have already submitted this activity. Please wait till you get teacher feedback.",
                       5000ms);
  if (!isEdited() && !isOfOlderClass())
    return toast->show("You need to edit this exercise before submitting it to your teacher.", 5000ms);
  const auto pages = creator::loadArrXml(workFolder() + "/arr.xml");
  if (const std::string why = pages ? tooMuchIn(*pages) : ""; !why.empty())
    return toast->show(why + "Please take some away.", 5000ms);
  // An answer isn't published, and its teacher would take this for one.
  if (!creator::markPublished(workFolder(), true)) return toast->show(makeRoom(), 5000ms);
  addActivityToZipFile(jobs[0]);
}

void askFor(const Job& job) {
  const bool isOrder = *job.ending;
  askToSend(question, isOrder, [&job, isOrder] {
    if (!course::takeUnsavedWork(item.dir)) return;
    if (isOrder)
      addActivityToZipFile(job);
    else
      handIn();
  });
}

void getTeacherFeedBack() {
  const Works works = worksOn(item.dir);
  if (!isHandedIn() && !isElsewhere)
    return toast->show(
        "You have not submitted this version of the activity to teacher yet. Hence no new "
        "feedback is available from the teacher.",
        4000ms);
  // An answer to another version leaves it in a book of its own.
  if (!course::takeUnsavedWork(item.dir)) return;
  startProgressDialog("Checking for teacher feedback ...");
  parseHandlerPBF->checkTeacherFeedbackForActivity(usersessiondata, classCode, item.dir,
                                                   user().name() + ".zip",
                                                   works.empty() ? "noetagvalue" : works.back().etagvalue);
}

// ---- The row ----

void open() {
  course::openProject(
      item,
      {.root = course::packFolder(), .folder = item.dir, .type = "singlepanel", .toWorkOn = !isHandedIn()});
  after(50ms, [] { panel.remove(); });
}

void showGrade(const Activity& work) {
  if (work.status != "Teacher Feedback")
    return toast->show("Feedback from teacher is not available. Please submit your activity to teacher.",
                       2000ms);
  const auto grades = getGradesDataString(workFolder(), item.dir);
  if (!grades) return toast->show("Grade and feedback data is unavailable.", 2000ms);
  grades_handler::showGrade(grades, item.gradesXml);
}

void showWork() {
  const Works works = worksOn(item.dir);
  const int next = !works.empty() ? 2 : isEdited() ? 1 : isElsewhere ? 2 : isOfOlderClass() ? 1 : 0;
  const bool isAnswered = std::ranges::any_of(works, [](auto& work) { return work.feedback != "NA"; });
  steps.visible(!isAnswered);
  nextStep.visible(!isAnswered).x(217 + 310 * next);
  toStars.visible(!works.empty() && works.back().status == "Teacher Feedback" && works.back().grade != "NA");
  list.remove();
  list = Table({.view = {.width = 860, .height = 240},  // a long sentence ends above the friends
                .columns = {{10, 230, 20}, {415, 140, 20}, {575, 280, isAnswered ? 26.0 : 20.0}},
                .rowHeight = 40});
  list.anchor(topLeft).at(82, 186).into(panel.page());
  auto add = [](const std::string& status, const Activity& work) {
    list.add({{.text = status, .touched = open},
              {.text = work.grade, .touched = [work] { showGrade(work); }},
              {.text = work.feedback}});
  };
  for (auto& work : works) add(work.status, work);
  if (works.empty()) add(works.failed ? "Not known" : isElsewhere ? "Submitted before" : "Not Submitted", {});
  // The row of a long answer lies below it, and would open the book.
  toStars.toFront().onRelease([works] { showGrade(works.back()); });
}

}  // namespace

void init() {
  auto wanted = course::chosenItem();
  if (!wanted) return toast->show("This activity can't be found. Please open its topic again.", 3000ms);
  item = *wanted;
  isElsewhere = false;
  if (user().isAtHome()) return askFor(jobs[1]);
  panel.open("assets/students_list__studentbg.png", "Loading status of this activity ... ");
  panel.control("hardcopy", "assets/print.png", 415, 101, [] { askFor(jobs[1]); }).scale(0.5);
  panel.control("submitActivity", "assets/submit_activity.png", 560, 101, [] { askFor(jobs[0]); });
  panel.control("getTeacherFeedBack", "assets/get_feedback.png", 760, 101, getTeacherFeedBack);
  nextStep = panel.picture("assets/next_step.png", 0, 336).into(panel.page());
  steps = panel.picture("assets/steps_of_work.png", 512, 334).into(panel.page());
  toStars = panel.picture("assets/to_your_stars.png", 372, 300).into(panel.page());
  showWork();
  panel.slideIn([] {});
  if (!isHandedIn()) parseHandlerPBF->lookUpWork(usersessiondata, classCode, item.dir);
}

void workChanged() {
  if (panel.isOpen()) showWork();
}

void foundElsewhere(const std::string& activity) {
  if (item.dir != activity) return;
  isElsewhere = true;
  workChanged();
}

void close() {
  grades_handler::close();
  question.remove();
  panel.remove();
}

}  // namespace app::list_handler_student
