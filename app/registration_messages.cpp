// The overlays of a signed-in user: the own name and what the service wrote, messages back, and orders.
#include "app/controls/overlay.h"
#include "app/controls/table.h"
#include "app/doors.h"
#include "app/look.h"
#include "app/main.h"
#include "app/parse/parsehandler.h"
#include "app/progress.h"
#include "app/registration_handler.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::registration_handler {
namespace {

const std::string here = "assets/registration/";
using look::blue;

// The service marks line breaks with the two characters "/n".
std::vector<std::string> lines(const std::string& text) { return split(text, "/n"); }

// ---- The user's own page ----

Overlay userInfoPage(anywhere), messagePage(anywhere), salesPage(anywhere), referralPage(anywhere);
Field referralBox;  // the desktop build's code, to be copied by keyboard

void showReferralcodeInfo() {
  referralPage.open(here + "referal_code_info.png");
  referralPage.closeButton();
}

void buildReferralRow(const std::string& code) {
  constexpr double y = centreY - 50;
  userInfoPage.picture(here + "referral_code_txt.png", centreX - 288, y);
  double infoX;
  if (deviceName == "Win32") {
    constexpr double width = 210, room = width - 16, size = 20;
    const double fits = size * std::min(1.0, room / measure(code, {.size = size}).width);
    referralBox = userInfoPage.field(centreX - 230 + width / 2, y,
                                     {.width = width, .height = 35, .size = fits, .readOnly = true});
    referralBox.text(code).focus().selectAll();
    infoX = centreX - 150 + 160;
  } else {
    constexpr double besideLabel = centreX - 225;
    Text shown =
        userInfoPage.text(code, besideLabel, y, {.size = 22, .colour = blue, .bold = true}).anchor(left);
    double copyX = besideLabel + shown.width() + 40;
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
    infoX = copyX + 50;
  }
  userInfoPage.button("assets/activity_info.png", infoX, y, showReferralcodeInfo).scale(0.5);
}

std::string messageToUser() {
  auto message = parseHandlerPBF->getUserCommentsParams("msg");
  if (parseHandlerPBF->getUserCommentsParams("status") == "false")
    parseHandlerPBF->writeUserComments("", "seen");
  if (message && !message->empty()) return *message;
  return "Welcome ! Using this app, you can learn, read, create and publish or print your own story books, "
         "comics, presentation etc. This app will strengthen your creativity and linguistic skills. \n"
         "Reading is fun, Creating is more fun, Sharing is even more. Have fun while you learn!";
}

void buildMessageArea(const std::string& message) {
  constexpr double width = 550, height = 150;
  Scroll area = scrollView({.width = width, .height = height, .bar = true, .room = 30})
                    .at(centreX - 230 + width / 2, centreY + height / 2)
                    .into(userInfoPage.group());
  double y = 5;
  for (auto& line : lines(message)) {
    Text piece = text(line, {.size = 22, .width = 450, .colour = look::ink}).anchor(topLeft).at(0, y);
    piece.into(area.content());
    y += piece.height() + 5;
  }
  area.scrollTo(0, 0);  // its bar shows for a moment that there is more
}

// ---- A message to the service ----

Field messageField;
std::string earlierMessages;
bool sending;
Group sendingNotice;

// What has not arrived yet. Its writer finds it again when the page was closed on the way.
struct {
  std::string text, writer, earlier, stamp;
} unsent;

void sendMessage() {
  const std::string typed = messageField.text(), stamp = typed == unsent.text ? unsent.stamp : messageStamp();
  unsent = {typed, user().name(), earlierMessages, stamp};
  const std::string all = earlierMessages + stamp + "\r\n" + typed + "\r\n\r\n\r\n";
  if (!writeFile(documents / "msgFromUser.txt", all))
    return messageNotSent("Your message could not be kept. " + makeRoom());
  sending = true;
  sendingNotice = toast->show("Your message is being sent to Jubra N Grow Store. Please wait...", 3000ms);
  if (!parseHandlerPBF->putMsgFromUser(usersessiondata, all))
    messageNotSent("Messages can only be sent from an individual account. Please ask your school.");
}

void submitMessage() {
  if (sending)
    toast->show("Your feedback is getting uploaded. Please wait...", 3000ms);
  else if (messageField.text().empty())
    toast->show("Please enter your message.", 3000ms);
  else
    sendMessage();
}

void showMessagePage() {
  // One that is sent again takes the place of its entry in the file.
  const bool isAgain = !unsent.text.empty() && unsent.writer == user().name();
  earlierMessages = isAgain ? unsent.earlier : readFile(documents / "msgFromUser.txt").value_or("");
  sending = false;
  messagePage.open("assets/message_page.png");
  messagePage.closeButton("creator/close.png", 30, 30);
  messagePage.text("Your Feedback: ", centreX - 170, 100, {.size = 24, .colour = look::ink});
  constexpr double width = 450, height = 300;
  messageField = field(
      {.width = width, .height = height, .size = 18, .placeholder = "Enter Feedback here", .lines = true});
  messageField.at(centreX - 250 + width / 2, 120 + height / 2).into(messagePage.group());
  if (isAgain) messageField.text(unsent.text);
  messagePage.button("creator/submit_button.png", centreX + 200, canvasHeight - 150, submitMessage)
      .keepsTyping();
  messageField.focus();
}

// ---- Orders ----

void queryOrders() {
  startProgressDialog("Fetching your order(s) status ...");
  parseHandlerPBF->getSalesStatus(usersessiondata);
}

void showNote(const std::string& note) {
  std::string message;
  for (auto& line : lines(note)) message += line + "\n";
  alert("Information",
        note.empty() ? "Please wait till we update you with the status of your order." : message, {"OK"});
}

// ---- The role, which nothing asks for at present ----

Overlay rolePage(anywhere);
const std::vector<std::string> roles{"Teacher", "Parent"};
std::string selectedRole = "Select Role";

}  // namespace

void showUserInfoPage() {
  userInfoPage.open(here + "user_info_page.png");
  userInfoPage.button(here + "signout.png", 682, 562, [] {
    startProgressDialog("Logging out ...");
    parseHandlerPBF->logoutUser(usersessiondata);
  });
  userInfoPage.button(here + "change_password.png", 552, 562, [] {
    removeUserInfoPage();
    showChangePasswordPage();
  });
  const std::string code = textAt(usersessiondata, "schoolObjectId");
  userInfoPage.text(withoutPrefix(user().name()), centreX - 230, centreY - 110, {.size = 20, .colour = blue})
      .anchor(topLeft);
  bool isSchoolTeacher = !user().isAtHome() && user().isTeacher();
  if (isSchoolTeacher && !code.empty()) buildReferralRow(code);

  buildMessageArea(messageToUser());
  userInfoPage.button("assets/contact_us.png", 252, 562, showMessagePage);
  userInfoPage.button("assets/sales_status_btn.png", 392, 562, queryOrders)
      .visible(!user().isAtHome() && hasDoor("classrooms"));  // where copies can be ordered
  userInfoPage.closeButton("Reader/assets/close_button.png", 40, 45, removeUserInfoPage);
}

void removeUserInfoPage() {
  messagePage.remove();
  userInfoPage.remove();
}

void globalFeedbackResponce() {
  unsent = {};
  toast->destroy(sendingNotice);
  messagePage.remove();
}

void messageNotSent(const std::string& why) {
  sending = false;
  toast->destroy(sendingNotice);
  toast->show(why, 5000ms);
}

void showSalesStatus(const Json& orders) {
  if (orders.empty()) {
    toast->show("You have not requested for any prints right now.", 3000ms);
    return;
  }
  salesPage.open("assets/sales_status_bg.png");
  Table list({.view = {.width = 860, .height = 420, .ground = white, .room = 60},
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
  rolePage.open(here + "get_user_role_bg.png");
  rolePage.choice({.x = centreX + 57,
                   .y = centreY + 32,
                   .width = 200,
                   .gap = 30,
                   .letters = {.size = 30, .colour = look::ink}},
                  selectedRole, roles, [](int row) { selectedRole = roles[row]; });
  rolePage.button(here + "signup.png", centreX + 150, centreY + 200, [] {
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
