#include "app/creator/questions.h"

#include "app/creator/files.h"
#include "app/creator/project_page/covers.h"
#include "app/creator/shared.h"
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

void Question::answers(std::function<void()> yes) {
  constexpr double y = 430;
  control("creator/yes_final.png", centreX - 90, y, [this, yes] {
    close();
    yes();
  });
  control("creator/no.png", centreX + 90, y, [this] { close(); });
}

void askToSave() {
  static Question question;
  question.open();
  coverOfOpenBook().at(330, 320).into(question.group());
  const std::string words =
      "Do you want to save the existing book \"" + book.ActualProjectName + "\" before exiting edit mode?";
  const TextStyle style{.size = 24, .width = 290, .colour = look::ink, .align = Align::centre};
  question.text(words, 560, 315, fitting(words, style, 170));
  auto leave = [] {
    question.close();
    if (leaveWorkspace) leaveWorkspace();
  };
  question.control("creator/yes.png", centreX - 90, 430, [=] {
    if (globalSaveProject()) return leave();
    question.close();  // nothing is lost: the child stays in the workspace
  });
  question.control("creator/no_final.png", centreX + 90, 430, leave);
}

}  // namespace app::creator
