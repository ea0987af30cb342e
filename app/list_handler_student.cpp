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

struct Action {
  const char* control;
  const char* suffix;  // of the archive's name; "" unless the pupil orders a printed copy
  const char* startMessage;
  bool isOrder() const { return *suffix; }
};
constexpr Action actions[] = {
    {"submitActivity", "", "Getting ready to submit your activity to teacher ..."},
    {"hardcopy", "_print",
     "Getting ready to submit the order for your personalized hard-copy of this activity ..."}};

ActivityPanel panel;
Overlay question;
course::Item item;
Table list;
bool hasUnknownVersion;  // the storage has a version of the work that this tablet doesn't know
Object steps;            // a picture: make the work, hand it in, get stars. Shown until there is feedback
Object nextStep;         // marks one of these steps
Object starsHint;        // asks the pupil to touch the grade. Shown when the graded work is back

std::string workFolder() { return course::packFolder() + item.dir; }
bool isSubmitted() { return getActivityStatus(item.dir, user().name()) == "Submitted"; }
// `isPublished` is set when the pupil saves the project, and reset when the teacher saves feedback.
bool isEdited() { return isTrue(getGradeNFeedBackFromProject(workFolder(), item.dir), "isPublished"); }

// Whether the work was graded in an older class with the same code. If so, the pupil may submit it to the new
// class unchanged.
bool isOfOlderClass() {
  return getActivityStatus(item.dir, user().name()).empty() &&
         textAt(getGradeNFeedBackFromProject(workFolder(), item.dir), "feedback") != "NA";
}

// ---- Sending ----

void packAndUpload(const Action& action) {
  if (user().hasIndividualAccount())
    return toast->show("ERROR - Copies can only be ordered from a school account.", 5000ms);
  if (!user().isStudent()) return;
  const std::string archive = user().name() + action.suffix + ".zip";
  pack({{documents / workFolder(), archive}}, isWorkFile, action.startMessage, [archive] {
    parseHandlerPBF->uploadActivityFile(usersessiondata, classCode, item.dir, archive, documents / archive);
  });
}

void submit() {
  if (isSubmitted())
    return toast->show("You have already submitted this activity. Please wait till you get teacher feedback.",
                       5000ms);
  if (!isEdited() && !isOfOlderClass())
    return toast->show("You need to edit this exercise before submitting it to your teacher.", 5000ms);
  const auto pages = creator::loadArrXml(workFolder() + "/arr.xml");
  if (const std::string why = pages ? sizeErrorText(*pages) : ""; !why.empty())
    return toast->show(why + "Please take some away.", 5000ms);
  // A work that was graded in an older class is still marked as unpublished. The teacher's app would take it
  // for a work that already has feedback.
  // The new revision closes the work if it is still open on another computer. What the pupil added there
  // wouldn't be handed in, and the answer would replace it.
  if (!creator::markPublished(workFolder(), true) ||
      !replaceFiles({creator::newRevision(documents / workFolder())}))
    return toast->show(freeSpaceHint(), 5000ms);
  packAndUpload(actions[0]);
}

void confirmAction(const Action& action) {
  askToSend(question, action.isOrder(), [&action] {
    if (!course::restoreUnsavedWork(item.dir)) return;
    if (action.isOrder())
      packAndUpload(action);
    else
      submit();
  });
}

void getTeacherFeedBack() {
  const Works works = worksOn(item.dir);
  if (!isSubmitted() && !hasUnknownVersion)
    return toast->show(
        "You have not submitted this version of the activity to teacher yet. Hence no new "
        "feedback is available from the teacher.",
        4000ms);
  // If the feedback is for another version, the pages on this tablet are kept as a separate book. That book
  // has to include the autosaved changes.
  if (!course::restoreUnsavedWork(item.dir)) return;
  startProgressDialog("Checking for teacher feedback ...");
  parseHandlerPBF->checkTeacherFeedbackForActivity(usersessiondata, classCode, item.dir,
                                                   user().name() + ".zip",
                                                   works.empty() ? "noetagvalue" : works.back().etagvalue);
}

// ---- The list of works ----

void open() {
  course::openProject(item, {.root = course::packFolder(),
                             .folder = item.dir,
                             .type = "singlepanel",
                             .isEditable = !isSubmitted()});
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
  // 0: edit the pages, 1: submit them, 2: fetch the feedback.
  const int next = !works.empty() ? 2 : isEdited() ? 1 : hasUnknownVersion ? 2 : isOfOlderClass() ? 1 : 0;
  const bool isAnswered = std::ranges::any_of(works, [](auto& work) { return work.feedback != "NA"; });
  steps.visible(!isAnswered);
  nextStep.visible(!isAnswered).x(217 + 310 * next);
  starsHint.visible(!works.empty() && works.back().status == "Teacher Feedback" &&
                    works.back().grade != "NA");
  list.remove();
  // The list ends above the animals in the background picture. If the feedback is longer, the pupil scrolls.
  list = Table({.view = {.width = 860, .height = 240},
                .columns = {{10, 230, 20}, {415, 140, 20}, {575, 280, isAnswered ? 26.0 : 20.0}},
                .rowHeight = 40});
  list.anchor(topLeft).at(82, 186).into(panel.page());
  auto add = [](const std::string& status, const Activity& work) {
    list.add({{.text = status, .touched = open},
              {.text = work.grade, .touched = [work] { showGrade(work); }},
              {.text = work.feedback}});
  };
  for (auto& work : works) add(work.status, work);
  if (works.empty())
    add(works.failed ? "Not known" : hasUnknownVersion ? "Submitted before" : "Not Submitted", {});
  // The hint is in front of the list: a row with long feedback also covers this place, and a touch on the row
  // opens the book.
  starsHint.toFront().onRelease([works] { showGrade(works.back()); });
}

}  // namespace

void init() {
  auto chosen = course::chosenItem();
  if (!chosen) return toast->show("This activity can't be found. Please open its topic again.", 3000ms);
  item = *chosen;
  hasUnknownVersion = false;
  if (user().hasIndividualAccount()) return confirmAction(actions[1]);
  panel.open("assets/students_list__studentbg.png", "Loading status of this activity ... ");
  panel.control("hardcopy", "assets/print.png", 415, 101, [] { confirmAction(actions[1]); }).scale(0.5);
  panel.control("submitActivity", "assets/submit_activity.png", 560, 101, [] { confirmAction(actions[0]); });
  panel.control("getTeacherFeedBack", "assets/get_feedback.png", 760, 101, getTeacherFeedBack);
  nextStep = panel.picture("assets/next_step.png", 0, 336).into(panel.page());
  steps = panel.picture("assets/steps_of_work.png", 512, 334).into(panel.page());
  starsHint = panel.picture("assets/to_your_stars.png", 372, 300).into(panel.page());
  showWork();
  panel.slideIn([] {});
  if (!isSubmitted()) parseHandlerPBF->lookUpWork(usersessiondata, classCode, item.dir);
}

void workChanged() {
  if (panel.isOpen()) showWork();
}

void foundElsewhere(const std::string& activity) {
  if (item.dir != activity) return;
  hasUnknownVersion = true;
  workChanged();
}

void close() {
  grades_handler::close();
  question.remove();
  panel.remove();
}

}  // namespace app::list_handler_student
