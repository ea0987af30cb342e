// The creator's own account corner, which no page shows at present: it leads to the app's account pages.
#include "app/creator/project_page/parts.h"
#include "app/dialogs.h"
#include "app/look.h"
#include "app/parse/parsehandler.h"
#include "app/registration_handler.h"
#include "app/user.h"

namespace app::creator {

void createUserSignupBtnCreatorCreator(const Group& into) {
  static Group corner;
  corner.remove();
  corner = group().into(into);
  if (!user().isSignedIn()) {
    picture("creator/assets/registration/signup_button_main.png").at(870, 40).into(corner).onRelease([] {
      creatorDialogs.showOffersPage();
    });
    return;
  }
  auto icon = picture("creator/assets/registration/user_icon.png").at(760, 40).into(corner);
  text(withoutPrefix(user().name()), {.size = 16, .width = 160, .colour = look::ink})
      .anchor(left)
      .at(790, 40)
      .into(corner);
  Object badge;
  if (parseHandlerPBF->getUserCommentsParams("status") == "false")
    badge = picture("creator/notify.png").scale(0.7).at(735, 30).into(corner);
  icon.onRelease([badge] {
    badge.remove();
    registration_handler::showUserInfoPage();
  });
}

}  // namespace app::creator
