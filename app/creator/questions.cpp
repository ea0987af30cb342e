#include "app/creator/questions.h"

#include "app/creator/files.h"
#include "app/creator/helpAnimation.h"
#include "app/creator/project_page.h"
#include "app/look.h"

namespace app::creator {

static Question* asked = nullptr;  // one at a time

Object Question::open(const Path& page, std::function<void()> closed) {
  closed_ = std::move(closed);
  auto panel = Overlay::open(page, 0.5);
  const Box box = panel.bounds();
  control("creator/close.png", box.right - 40, box.top + 45, [this] { close(); });
  closes_ = [this] { close(); };
  isKeyBoardBlocked = true;
  asked = this;
  return panel;
}

void Question::close() {
  if (!shown()) return;
  remove();
  isKeyBoardBlocked = false;
  asked = nullptr;
  if (auto closed = std::exchange(closed_, nullptr)) closed();
}

void stopAsking() {
  if (asked) asked->close();
}

Text Question::say(const std::string& words, double y) {
  const TextStyle style{.size = 25, .width = 400, .colour = look::ink, .align = Align::centre};
  return text(words, centreX, y, fitting(words, style, 180));  // titles may be long
}

Object Question::control(const Path& file, double x, double y, std::function<void()> act) {
  auto made = mustBeMeant(picture(file, x, y));
  return atOnce_ ? made.onPress(std::move(act)) : made.onRelease(std::move(act));
}

void Question::answers(std::function<void()> yes, double y) {
  control("creator/yes.png", centreX - 90, y, [this, yes] {
    close();
    yes();
  });
  control("creator/no.png", centreX + 90, y, [this] { close(); });
}

void askToSave() {
  static Question question;
  question.open();
  question.say("Do you want to save the existing book \"" + book.ActualProjectName +
               "\" before exiting edit mode?");
  auto leave = [] {
    question.close();
    if (leaveWorkspace) leaveWorkspace();
  };
  question.control("creator/yes.png", centreX - 90, 430, [=] {
    if (globalSaveProject()) return leave();
    question.close();  // nothing is lost: the child stays in the workspace
  });
  question.control("creator/no.png", centreX + 90, 430, leave);
}

namespace helpAnimation {

void deleteBookStart(const std::string& kind) {
  static Question question(true);
  static Timer sure;
  question.open("creator/error_page.png", [] { sure.cancel(); });
  auto prompt = question.picture("creator/assets/text2.png", centreX - 24, 250);
  question.picture("creator/assets/book1.png", 310, 330);
  question.text(book.ActualProjectName, 360, 330, {.size = 22, .width = 370, .colour = look::ink})
      .anchor(left);

  // Each of the two leads to the question whether the child is sure.
  static Object recordings, whole;
  auto choose = [=](const std::string& what) {
    recordings.remove();
    whole.remove();
    prompt.picture("creator/assets/text3.png");
    // A child that touches twice hasn't answered yet: "yes" comes up where its finger is.
    sure = after(500ms, [=] { question.answers([=] { globalDelete(what); }); });
  };
  whole = question.control("creator/book.png", centreX + 120, 430, [=] { choose("book"); });
  recordings = question.control("creator/audio.png", centreX - 120, 430, [=] {
    if (kind == "audio") choose("audio");
  });
  if (kind != "audio") recordings.alpha(0.5);
}

}  // namespace helpAnimation

}  // namespace app::creator
