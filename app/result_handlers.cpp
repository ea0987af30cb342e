#include "app/result_handlers.h"

#include <algorithm>

#include "app/classroom_forms.h"
#include "app/classrooms.h"
#include "app/controls/overlay.h"
#include "app/dialogs.h"
#include "app/feedback.h"
#include "app/list_handler.h"
#include "app/list_handler_student.h"
#include "app/menu.h"
#include "app/registration_handler.h"
#include "app/session.h"
#include "app/toast.h"
#include "app/upgrade.h"

namespace app {
namespace {

using namespace registration_handler;
using Result = ProgressResult;

// ---- Accounts ----

void afterSignIn(const Result&) {
  menu::refreshSession();
  removesignInPage();
  removesignUpPage();
  for (auto dialogs : {&readerDialogs, &creatorDialogs}) {
    dialogs->removeLoginPage();
    dialogs->removeRegistrationPage();
    dialogs->removeOffersPage();  // may be open below the log-in or registration page
  }
}

void afterSignOut(const Result&) {
  menu::refreshSession();
  removeUserInfoPage();
}

void closeResetPages(const Result&) {
  for (auto dialogs : {&readerDialogs, &creatorDialogs}) dialogs->removeResetPasswordPage();
}

void finishUpgrade(const Result&) {
  removeChangePasswordPageOnUpgrade();
  onUpgradeCallback("success");
}

void thankSchool(const Result&) {
  alert("Registration",
        "Thank you for registering with us. We will shortly contact you over email on the next steps.",
        {"OK"});
}

// ---- Classrooms ----

void saveStudents(const Result& students) {
  updateStudentsOfSchool(students.payload);
  if (PBFGlobalDb) list_handler::membersChanged();  // otherwise the teacher has signed out
}

void closeCreateForm(const Result& classroom) {
  if (removeCreateClassUI) removeCreateClassUI("Success", classroom.value1);
}

void closeJoinForm(const Result& classroom) {
  if (!removeJoinClassUI) return;
  const bool joined = !classroom.value1.empty() && !classroom.value2.empty();
  joined ? removeJoinClassUI("Success", classroom.value1, classroom.value2,
                             textAt(classroom.payload, "classcode"))
         : removeJoinClassUI("", "", "", "");
}

void openTutorial(const Result&) {
  if (callNextSceneOnDataDownloadComplete) callNextSceneOnDataDownloadComplete();
}

// ---- Promotion ----

Overlay promotion;

void showPromotion(const Result& result) {
  const Object poster = promotion.openPoster(caches / "glbpromoimg.png");
  if (const std::string address = result.value1; !address.empty())
    poster.onRelease([=] { openAddress(address); });
}

struct Row {
  std::string_view code;
  void (*handler)(const Result&);
};
const Row rows[] = {
    // Results of operations that end the busy dialog.
    {"LoginSuccess", afterSignIn},
    {"RegistrationSuccess", afterSignIn},
    {"LogoutSuccess", afterSignOut},
    {"SchoolRegistrationSuccess", thankSchool},
    {"ClassroomCreated", closeCreateForm},
    {"ClassroomJoined", closeJoinForm},
    {"ClassroomDeleted", [](auto&) { toast->show("You have successfully deleted the classroom.", 2000ms); }},
    {"LeftClassroom", [](auto&) { toast->show("You have successfully left the classroom.", 2000ms); }},
    {"SalesQuerySuccess", [](auto& orders) { showSalesStatus(orders.payload); }},
    {"TutorialDataDownloadSuccess", openTutorial},

    // Results that do not end the busy dialog.
    {"SessionChanged", [](auto&) { menu::refreshSession(); }},
    {"SessionEnded", [](auto&) { askToSignInAgain(); }},
    {"PasswordChanged", [](auto&) { removeChangePasswordPage(); }},
    {"PasswordMailed", closeResetPages},
    {"UpgradeDone", finishUpgrade},
    {"UpgradeFailed", [](auto&) { onUpgradeCallback("failed"); }},
    {"MessageSent", [](auto&) { feedback::messageSent(); }},
    {"MessageNotSent", [](auto& why) { feedback::sendingFailed(why.value1); }},
    {"ClassroomRenewed", [](auto& classroom) { classrooms::replaceClassroom(classroom.payload); }},
    {"WorksChanged",
     [](auto&) {
       list_handler::worksChanged();
       list_handler_student::workChanged();
     }},
    {"WorkFromElsewhere", [](auto& activity) { list_handler_student::foundElsewhere(activity.value1); }},
    {"WorksNotFetched", [](auto&) { list_handler::worksNotFetched(); }},
    {"StudentsOfSchool", saveStudents},
    {"Promotion", showPromotion},
};

// The review screen handles these codes itself.
const std::string_view reviewCodes[] = {
    "ReviewModequeryNewUploadedBooksByEditor", "GetReviewersSuccess",
    "ReviewModeassignToReviewerByEditor",      "ReviewModeRejectBookByEditor",
    "ReviewModeApproveBookByEditor",           "reviewDoneByReviewer"};

// Messages that the classroom screen shows itself when its list is empty.
const std::string_view emptyListMessages[] = {
    "You have not joined any classroom yet. Please join a classroom.",
    "You have not created any classroom yet. Please create a classroom."};

}  // namespace

bool handleResult(const std::string& code, const ProgressResult& result) {
  if (std::ranges::find(reviewCodes, code) != std::end(reviewCodes)) {
    if (onReviewModeEditorCallback) onReviewModeEditorCallback(true, code, result.payload);
    return true;
  }
  if (currentScreen() == "classrooms" &&
      std::ranges::find(emptyListMessages, code) != std::end(emptyListMessages)) {
    classrooms::noClassesFound();
    return true;
  }
  auto row = std::ranges::find(rows, code, &Row::code);
  if (row == std::end(rows)) return false;
  row->handler(result);
  return true;
}

}  // namespace app
