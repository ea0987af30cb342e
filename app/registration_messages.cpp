// The overlays of a signed-in user: name, messages from the service, and orders.
#include "app/controls/overlay.h"
#include "app/controls/table.h"
#include "app/features.h"
#include "app/feedback.h"
#include "app/look.h"
#include "app/parse/parsehandler.h"
#include "app/progress.h"
#include "app/registration_handler.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::registration_handler {
namespace {

const std::string folder = "assets/registration/";
using look::blue;

// ---- The user's own page ----

Overlay userInfoPage(anywhere), salesPage(anywhere), referralPage(anywhere);
Field referralBox;  // the referral code in the desktop build, to be copied with the keyboard

void showReferralcodeInfo() {
  referralPage.open(folder + "referal_code_info.png");
  referralPage.closeButton();
}

// Shows the referral code in a text field. Returns the x position of the button after it.
double showCodeInField(const std::string& code, double y) {
  constexpr double width = 210, room = width - 16, size = 20;
  const double fittingSize = size * std::min(1.0, room / measure(code, {.size = size}).width);
  referralBox = userInfoPage.field(centreX - 230 + width / 2, y,
                                   {.width = width, .height = 35, .size = fittingSize, .readOnly = true});
  referralBox.text(code).focus().selectAll();
  return centreX + 10;
}

// Shows the referral code with a button that copies it. Returns the x position of the button after them.
double showCodeWithCopyButton(const std::string& code, double y) {
  constexpr double codeX = centreX - 225;
  Text label = userInfoPage.text(code, codeX, y, {.size = 22, .colour = blue, .bold = true}).anchor(left);
  const double copyX = codeX + label.width() + 40;
  userInfoPage
      .button("assets/clipboard_copy.png", copyX, y,
              [code] {
                copyText(code);
                toast->show(
                    "Referral code copied to your device clipboard. Now you can paste it in a message, "
                    "send to your friend and avail referral benefits.",
                    5000ms);
              })
      .scale(0.75);
  return copyX + 50;
}

void buildReferralRow(const std::string& code) {
  constexpr double y = centreY - 50;
  userInfoPage.picture(folder + "referral_code_txt.png", centreX - 288, y);
  const double infoX = deviceName == "Win32" ? showCodeInField(code, y) : showCodeWithCopyButton(code, y);
  userInfoPage.button("assets/activity_info.png", infoX, y, showReferralcodeInfo).scale(0.5);
}

const feedback::Form contactForm{"Please enter your message.",
                                 "Your message is being sent to Jubra N Grow Store. Please wait...",
                                 feedback::remove};

// ---- Orders ----

void queryOrders() {
  startProgressDialog("Fetching your order(s) status ...");
  parseHandlerPBF->getSalesStatus(usersessiondata);
}

void showNote(const std::string& note) {
  std::string message;
  for (auto& line : feedback::lines(note)) message += line + "\n";
  alert("Information",
        note.empty() ? "Please wait till we update you with the status of your order." : message, {"OK"});
}

// ---- The user's role (not used at present) ----

Overlay rolePage(anywhere);
const std::vector<std::string> roles{"Teacher", "Parent"};
std::string selectedRole = "Select Role";

}  // namespace

void showUserInfoPage() {
  userInfoPage.open(folder + "user_info_page.png");
  userInfoPage.button(folder + "signout.png", 682, 562, [] {
    startProgressDialog("Logging out ...");
    parseHandlerPBF->logoutUser(usersessiondata);
  });
  userInfoPage.button(folder + "change_password.png", 552, 562, [] {
    removeUserInfoPage();
    showChangePasswordPage();
  });
  const std::string code = textAt(usersessiondata, "schoolObjectId");
  userInfoPage.text(withoutPrefix(user().name()), centreX - 230, centreY - 110, {.size = 20, .colour = blue})
      .anchor(topLeft);
  bool isSchoolTeacher = !user().hasIndividualAccount() && user().isTeacher();
  if (isSchoolTeacher && !code.empty()) buildReferralRow(code);

  const std::string message = feedback::readMessageToUser(
      "Welcome ! Using this app, you can learn, read, create and publish or print your own story books, "
      "comics, presentation etc. This app will strengthen your creativity and linguistic skills. \n"
      "Reading is fun, Creating is more fun, Sharing is even more. Have fun while you learn!");
  feedback::showMessage(
      userInfoPage, message,
      {.left = centreX - 230, .top = centreY, .width = 550, .height = 150, .lineWidth = 450});
  userInfoPage.button("assets/contact_us.png", 252, 562, [] { feedback::open(contactForm); });
  // Printed copies can only be ordered in a classroom, and only with a school account. Other users have no
  // orders to look up.
  userInfoPage.button("assets/sales_status_btn.png", 392, 562, queryOrders)
      .visible(!user().hasIndividualAccount() && isFeatureEnabled("classrooms"));
  userInfoPage.closeButton("Reader/assets/close_button.png", 40, 45, removeUserInfoPage);
}

void removeUserInfoPage() {
  feedback::remove();
  userInfoPage.remove();
}

void showSalesStatus(const Json& orders) {
  if (orders.empty()) {
    toast->show("You have not requested for any prints right now.", 3000ms);
    return;
  }
  salesPage.open("assets/sales_status_bg.png");
  Table list({.view = {.width = 860, .height = 420, .background = white, .room = 60},
              .columns = {{4, 380, 30}, {480, 40}, {520, 330, 30}}});
  list.at(centreX, centreY + 60).into(salesPage.group());
  for (auto& order : orders) {
    const std::string note = textAt(order, "msg2user");
    auto showIt = [=] { showNote(note); };
    list.add({{.text = textAt(order, "activityname")},
              {.picture = note.empty() ? "" : "creator/notify.png", .scale = 0.8, .touched = showIt},
              {.text = textAt(order, "status"), .touched = showIt}});
  }
  salesPage.closeButton("assets/close.png", 60, 50);
}

void getUserRole() {
  rolePage.open(folder + "get_user_role_bg.png");
  rolePage.dropDown({.x = centreX + 57,
                     .y = centreY + 32,
                     .width = 200,
                     .gap = 30,
                     .letters = {.size = 30, .colour = look::ink}},
                    selectedRole, roles, [](int row) { selectedRole = roles[row]; });
  rolePage.button(folder + "signup.png", centreX + 150, centreY + 200, [] {
    if (selectedRole == "Select Role") {
      toast->show("ERROR - Please select the role to continue.", 2000ms);
      return;
    }
    removeGetUserRole();
    showSignUpPage();
  });
  rolePage.closeButton();
}
void removeGetUserRole() { rolePage.remove(); }

}  // namespace app::registration_handler
