// The account corner of the creator, the part of the app in which children make books. A signed-in user can
// open a page there with the latest message from the administrators of the services, and can reply. At
// present no page shows this corner.
#include "app/creator/project_page/parts.h"
#include "app/dialogs.h"
#include "app/feedback.h"
#include "app/look.h"
#include "app/parse/parsehandler.h"
#include "app/user.h"

namespace app::creator {
namespace {

const std::string pictureFolder = "creator/assets/registration/";
constexpr double fromTop = 40;

Group corner;
Overlay userPage;

const feedback::Form feedbackForm{
    "Please enter your valuable feedback.",
    "Your valuable feedback is getting uploaded to Jubra N Grow Store. Please wait...",
    globalFeedbackResponce};

void showUserPage() {
  userPage.open(pictureFolder + "user_stat_page.png", 0.8);
  userPage.closeButton("creator/assets/close_button.png");
  const std::string message = feedback::readMessageToUser(
      "Congratulations on signing in. We look forward to your books getting published to Jubra N Grow Store. "
      "This way readers around the world can read your book using this application. \n\n"
      "Reading is fun, Creating is more fun, Sharing is even more...");
  feedback::showMessage(userPage, message,
                        {.left = centreX - 300, .top = 196, .width = 600, .height = 130, .lineWidth = 550});
  userPage.button("creator/feedback.png", centreX, 376, [] { feedback::open(feedbackForm); });
}

}  // namespace

void createUserSignupBtnCreatorCreator() {
  corner.remove();
  corner = group().into(mainPageGroup());
  if (!user().isSignedIn()) {
    picture(pictureFolder + "signup_button_main.png").at(870, fromTop).into(corner).onRelease([] {
      creatorDialogs.showOffersPage();
    });
    return;
  }
  auto icon = picture(pictureFolder + "user_icon.png").at(760, fromTop).into(corner);
  text(withoutPrefix(user().name()), {.size = 16, .width = 160, .colour = look::ink})
      .anchor(left)
      .at(790, fromTop)
      .into(corner);
  Object badge;
  if (parseHandlerPBF->getUserCommentsParams("status") == "false")
    badge = picture("creator/notify.png").scale(0.7).at(735, fromTop - 10).into(corner);
  icon.onRelease([badge] {
    badge.remove();
    showUserPage();
  });
}

void uploadFeedback(std::optional<std::string> mode) { mode ? feedback::resumeTyping() : feedback::send(); }

void globalFeedbackResponce() {
  feedback::remove();
  userPage.remove();
}

}  // namespace app::creator
