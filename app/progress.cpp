#include "app/progress.h"

#include <array>

#include "app/dialogs.h"
#include "app/menu.h"
#include "app/registration_handler.h"
#include "app/toast.h"

namespace app {
namespace {

Object progressDialogBlackLayer, progressDialogBg, progressDialogCircle;
Text progressDialogText;
Timer loadingTimer;
Group waiting;    // the notice that came with the dialog
Group lastError;  // of an operation before

std::array<Object, 4> dialog() {
  return {progressDialogBlackLayer, progressDialogBg, progressDialogText, progressDialogCircle};
}

void build() {
  progressDialogBlackLayer = rectangle(canvasWidth, canvasHeight)
                                 .at(centreX, centreY)
                                 .fill(black)
                                 .alpha(0.7)
                                 .swallowTouches()
                                 .floating();
  progressDialogBg = picture("assets/loading_page.png").at(centreX, centreY).floating();
  progressDialogText =
      text("", {.size = 50, .width = 550}).anchor(topLeft).at(centreX - 270, centreY - 290).floating();
  progressDialogCircle = picture("assets/loading_circle.png").at(centreX, centreY).scale(1.1).floating();
}

void raise() {
  for (auto& part : dialog()) part.toFront();
}

void tick() {
  raise();
  double turned = progressDialogCircle.rotation() + 90;
  progressDialogCircle.show().rotation(turned >= 360 ? 0 : turned);
}

bool tellsOfAnError(const std::string& message) {
  for (auto word : {"ERROR", "rror", "ailed"})
    if (message.find(word) != message.npos) return true;
  return false;
}

void dispatch(const std::string& code, const ProgressResult& result) {
  using namespace registration_handler;
  if (code == "LoginSuccess" || code == "RegistrationSuccess") {
    menu::refreshSession();
    removesignInPage();
    removesignUpPage();
    for (auto dialogs : {&readerDialogs, &creatorDialogs}) {
      dialogs->removeLoginPage();
      dialogs->removeRegistrationPage();
      dialogs->removeOffersPage();  // which led there
    }
  } else if (code == "LogoutSuccess") {
    menu::refreshSession();
    removeUserInfoPage();
  } else if (code == "SchoolRegistrationSuccess") {
    alert("Registration",
          "Thank you for registering with us. We will shortly contact you over email on the next steps.",
          {"OK"});
  } else if (code == "ClassroomCreated") {
    if (removeCreateClassUI) removeCreateClassUI("Success", result.value1);
  } else if (code == "ClassroomJoined") {
    if (!removeJoinClassUI) return;
    bool joined = !result.value1.empty() && !result.value2.empty();
    joined ? removeJoinClassUI("Success", result.value1, result.value2, textAt(result.payload, "classcode"))
           : removeJoinClassUI("", "", "", "");
  } else if (code == "ClassroomDeleted") {
    toast->show("You have successfully deleted the classroom.", 2000ms);
  } else if (code == "LeftClassroom") {
    toast->show("You have successfully left the classroom.", 2000ms);
  } else if (code == "SalesQuerySuccess") {
    showSalesStatus(result.payload);
  } else if (code == "TutorialDataDownloadSuccess") {
    if (callNextSceneOnDataDownloadComplete) callNextSceneOnDataDownloadComplete();
  } else if (code == "ReviewModequeryNewUploadedBooksByEditor" || code == "GetReviewersSuccess" ||
             code == "ReviewModeassignToReviewerByEditor" || code == "ReviewModeRejectBookByEditor" ||
             code == "ReviewModeApproveBookByEditor" || code == "reviewDoneByReviewer") {
    if (onReviewModeEditorCallback) onReviewModeEditorCallback(true, code, result.payload);
  } else if (!code.empty()) {
    const Group message = toast->show(code, 6000ms);
    if (tellsOfAnError(code)) lastError = message;
  }
}

}  // namespace

void startProgressDialog(const std::string& text, const Group& notice) {
  if (!progressDialogBg.exists()) build();
  toast->destroy(lastError);  // a new try makes it untrue
  waiting = notice;
  raise();
  for (auto& part : dialog()) part.show();
  progressDialogText.text(text);
  loadingTimer.cancel();
  loadingTimer = every(200ms, tick);
}

void stopProgressDialog(const std::string& code, const ProgressResult& result) {
  loadingTimer.cancel();
  waiting.remove();
  if (progressDialogBg.exists()) {
    for (auto& part : dialog()) part.hide();
    dispatch(code, result);
  } else if (code == "LoginSuccess") {
    menu::refreshSession();  // a sign-in that was made without the dialog
  }
}

void removeProgressDialog() {
  loadingTimer.cancel();
  for (auto part : dialog()) part.remove();
}

bool progressDialogShown() { return progressDialogBg.exists() && progressDialogBg.visible(); }

}  // namespace app
