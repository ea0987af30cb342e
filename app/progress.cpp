#include "app/progress.h"

#include <algorithm>
#include <array>

#include "app/look.h"
#include "app/toast.h"

namespace app {
namespace {

Object progressDialogBlackLayer, progressDialogBg, progressDialogCircle;
Text progressDialogText;
Timer loadingTimer;
Group waitNotice;  // the message bubble that is shown with the dialog
Group lastError;   // the message bubble with the error of the previous operation

std::array<Object, 4> dialog() {
  return {progressDialogBlackLayer, progressDialogBg, progressDialogText, progressDialogCircle};
}

void build() {
  progressDialogBlackLayer = look::shade().floating();
  progressDialogBg = picture("assets/loading_page.png").at(centreX, centreY).floating();
  progressDialogText =
      text("", {.size = 50, .width = 550}).anchor(topLeft).at(centreX - 270, centreY - 290).floating();
  progressDialogCircle = picture("assets/loading_circle.png").at(centreX, centreY).scale(1.1).floating();
}

void tick() {
  raiseProgressDialog();
  double turned = progressDialogCircle.rotation() + 90;
  progressDialogCircle.show().rotation(turned >= 360 ? 0 : turned);
}

bool isError(const std::string& message) {
  for (auto word : {"ERROR", "rror", "ailed"})
    if (message.find(word) != message.npos) return true;
  return false;
}

void showMessage(const std::string& text) {
  const Ms toRead = 30ms * double(text.size());  // a message can list the names of a whole class
  const Group message = toast->bubble(text, std::max<Ms>(6000ms, toRead));
  if (isError(text)) lastError = message;
}

}  // namespace

void startProgressDialog(const std::string& text, const Group& notice) {
  if (!progressDialogBg.exists()) build();
  toast->destroy(lastError);  // outdated by a new attempt
  waitNotice = notice;
  raiseProgressDialog();
  for (auto& part : dialog()) part.show();
  progressDialogText.text(text);
  loadingTimer.cancel();
  loadingTimer = every(200ms, tick);
}

void stopProgressDialog(const std::string& code, const ProgressResult& result) {
  if (stopProgressDialogOverride) return stopProgressDialogOverride(code);
  loadingTimer.cancel();
  waitNotice.remove();
  if (progressDialogBg.exists()) {
    for (auto& part : dialog()) part.hide();
    if (!code.empty() && !deliver(code, result)) showMessage(code);
  } else if (code == "LoginSuccess") {
    // The user has signed in without the dialog. Only tests do this: every screen opens the dialog first.
    deliver("SessionChanged");
  }
}

void removeProgressDialog() {
  loadingTimer.cancel();
  for (auto part : dialog()) part.remove();
}

void raiseProgressDialog() {
  for (auto& part : dialog()) part.toFront();
}

bool progressDialogShown() { return progressDialogBg.exists() && progressDialogBg.visible(); }

}  // namespace app
