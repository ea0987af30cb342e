#include "app/feedback.h"

#include <algorithm>

#include "app/look.h"
#include "app/main.h"
#include "app/parse/parsehandler.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::feedback {
namespace {

const std::string oldLetters = "msgFromUser.txt", endOfLetter = "\r\n\r\n\r\n", owner = "lettersOf";

Path lettersOf(const std::string& user) {
  findOwnerOfOldLetters();
  return documents / (textAt(gAppGlobalData, owner) == user ? oldLetters : user + "_" + oldLetters);
}

Overlay page(anywhere);
const Form* form = nullptr;
Field messageField;
std::string earlierMessages;
bool sending = false;
Group sendingNotice;

// What has not arrived yet. Its writer finds it again when the page was closed on the way.
struct {
  std::string text, writer, earlier, stamp;
} unsent;

void sendMessage(const std::string& typed) {
  const std::string writer = user().name(), stamp = typed == unsent.text ? unsent.stamp : messageStamp(),
                    all = earlierMessages + stamp + "\r\n" + typed + endOfLetter;
  unsent = {typed, writer, earlierMessages, stamp};
  if (!writeFile(lettersOf(writer), all)) return notSent("Your message could not be kept. " + makeRoom());
  sending = true;
  sendingNotice = toast->bubble(form->beingSent, 3000ms);
  if (!parseHandlerPBF->putMsgFromUser(usersessiondata, all))
    notSent("Messages can only be sent from an individual account. Please ask your school.");
}

}  // namespace

std::string messageToUser(const std::string& welcome) {
  auto message = parseHandlerPBF->getUserCommentsParams("msg");
  if (parseHandlerPBF->getUserCommentsParams("status") == "false")
    parseHandlerPBF->writeUserComments("", "seen");
  return message && !message->empty() ? *message : welcome;
}

std::vector<std::string> lines(const std::string& text) { return split(text, "/n"); }

void showMessage(const Overlay& page, const std::string& message, const Area& area) {
  Scroll view = scrollView({.width = area.width, .height = area.height, .bar = true, .room = 30})
                    .at(area.left + area.width / 2, area.top + area.height / 2)
                    .into(page.group());
  double y = 5;
  for (auto& line : lines(message)) {
    Text piece =
        text(line, {.size = 22, .width = area.lineWidth, .colour = look::ink}).anchor(topLeft).at(0, y);
    piece.into(view.content());
    y += piece.height() + 5;
  }
  view.scrollTo(0, 0);  // its bar shows for a moment that there is more
}

void open(const Form& of) {
  form = &of;
  // One that is sent again takes the place of its entry in the file.
  const bool isAgain = !unsent.text.empty() && unsent.writer == user().name();
  earlierMessages = isAgain ? unsent.earlier : readFile(lettersOf(user().name())).value_or("");
  sending = false;
  page.open("assets/message_page.png");
  page.closeButton("creator/close.png", 30, 30);
  page.text("Your Feedback: ", centreX - 170, 100, {.size = 24, .colour = look::ink});
  constexpr double width = 450, height = 300;
  messageField = field(
      {.width = width, .height = height, .size = 18, .placeholder = "Enter Feedback here", .lines = true});
  messageField.at(centreX - 250 + width / 2, 120 + height / 2).into(page.group());
  if (isAgain) messageField.text(unsent.text);
  page.button("creator/submit_button.png", centreX + 200, canvasHeight - 150, send).keepsTyping();
  messageField.focus();
}

void remove() { page.remove(); }

void send() {
  if (!page.shown()) return;
  const std::string typed = messageField.text();
  if (sending)
    toast->show("Your feedback is getting uploaded. Please wait...", 3000ms);
  else if (typed.empty())
    toast->show(form->nothingTyped, 3000ms);
  else
    sendMessage(typed);
}

void goOn() { messageField.focus(); }

void arrived() {
  unsent = {};
  toast->destroy(sendingNotice);
  if (form) form->arrived();
}

void notSent(const std::string& why) {
  sending = false;
  toast->destroy(sendingNotice);
  toast->show(why, 5000ms);
}

void findOwnerOfOldLetters() {
  if (gAppGlobalData.contains(owner)) return;
  const std::string letters = readFile(documents / oldLetters).value_or("");
  const auto first = letters.find(endOfLetter);  // of the app itself
  const bool hasLetters = first != letters.npos && first + endOfLetter.size() < letters.size();
  const auto accounts = std::ranges::count_if(listFolder(documents / ""),
                                              [](auto& file) { return file.ends_with("_userdata.cfg"); });
  gAppGlobalData[owner] = !hasLetters || accounts == 1 ? user().name() : "";
  parseHandlerPBF->saveAppGlobalData(gAppGlobalData);
}

void takeLetters(const std::string& before, const std::string& now) {
  if (textAt(gAppGlobalData, owner) == before) gAppGlobalData[owner] = now;
  const Path letters = documents / (before + "_" + oldLetters), own = documents / (now + "_" + oldLetters);
  if (fileExists(letters) && !fileExists(own)) renamePath(letters, own);
}

}  // namespace app::feedback
