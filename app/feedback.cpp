#include "app/feedback.h"

#include <algorithm>

#include "app/look.h"
#include "app/main.h"
#include "app/parse/parsehandler.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::feedback {
namespace {

const std::string oldMessageFile = "msgFromUser.txt", messageEnd = "\r\n\r\n\r\n", ownerKey = "lettersOf";

Path messageFileOf(const std::string& user) {
  assignOldMessageFile();
  return documents /
         (textAt(gAppGlobalData, ownerKey) == user ? oldMessageFile : user + "_" + oldMessageFile);
}

Overlay page(anywhere);
const Form* form = nullptr;
Field messageField;
std::string earlierMessages;
bool sending = false;
Group sendingNotice;

// The message that was sent last, until the services have received it. If its author closes the page before
// that and opens it again, the text is still there.
struct {
  std::string text, writer, earlier, stamp;
} unsent;

void sendMessage(const std::string& typed) {
  const std::string writer = user().name(), stamp = typed == unsent.text ? unsent.stamp : messageStamp(),
                    all = earlierMessages + stamp + "\r\n" + typed + messageEnd;
  unsent = {typed, writer, earlierMessages, stamp};
  if (!writeFile(messageFileOf(writer), all))
    return sendingFailed("Your message could not be saved. " + freeSpaceHint());
  sending = true;
  sendingNotice = toast->bubble(form->beingSent, 3000ms);
  if (!parseHandlerPBF->putMsgFromUser(usersessiondata, all))
    sendingFailed("Messages can only be sent from an individual account. Please ask your school.");
}

}  // namespace

std::string readMessageToUser(const std::string& welcome) {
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
  view.scrollTo(0, 0);  // shows the scroll bar for a moment
}

void open(const Form& newForm) {
  form = &newForm;
  // If the services haven't received the last message, the page shows its text again. When the user sends it
  // again, the new entry replaces the old one at the end of the user's message file.
  const bool isRetry = !unsent.text.empty() && unsent.writer == user().name();
  earlierMessages = isRetry ? unsent.earlier : readFile(messageFileOf(user().name())).value_or("");
  sending = false;
  page.open("assets/message_page.png");
  page.closeButton("creator/close.png", 30, 30);
  page.text("Your Feedback: ", centreX - 170, 100, {.size = 24, .colour = look::ink});
  constexpr double width = 450, height = 300;
  messageField = field({.width = width,
                        .height = height,
                        .size = 18,
                        .placeholder = "Enter Feedback here",
                        .multiLine = true});
  messageField.at(centreX - 250 + width / 2, 120 + height / 2).into(page.group());
  if (isRetry) messageField.text(unsent.text);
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

void resumeTyping() { messageField.focus(); }

void messageSent() {
  unsent = {};
  toast->destroy(sendingNotice);
  if (form) form->messageSent();
}

void sendingFailed(const std::string& why) {
  sending = false;
  toast->destroy(sendingNotice);
  toast->show(why, 5000ms);
}

void assignOldMessageFile() {
  if (gAppGlobalData.contains(ownerKey)) return;
  const auto accounts = std::ranges::count_if(listFolder(documents / ""),
                                              [](auto& file) { return file.ends_with("_userdata.cfg"); });
  gAppGlobalData[ownerKey] = accounts < 2 ? user().name() : "";
  parseHandlerPBF->saveAppGlobalData(gAppGlobalData);
}

void renameMessageFile(const std::string& oldName, const std::string& newName) {
  if (textAt(gAppGlobalData, ownerKey) == oldName) gAppGlobalData[ownerKey] = newName;
  const Path oldFile = documents / (oldName + "_" + oldMessageFile),
             newFile = documents / (newName + "_" + oldMessageFile);
  if (fileExists(oldFile) && !fileExists(newFile)) renamePath(oldFile, newFile);
}

}  // namespace app::feedback
