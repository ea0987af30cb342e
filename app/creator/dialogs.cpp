#include "app/creator/dialogs.h"

#include "app/creator/files.h"
#include "app/creator/project_page/covers.h"
#include "app/creator/shared.h"
#include "app/look.h"

namespace app::creator {

static Dialog* shownDialog = nullptr;  // only one at a time

Object Dialog::open(const Path& page, std::function<void()> closed) {
  closed_ = std::move(closed);
  auto panel = Overlay::open(page, 0.5);
  const Box box = panel.bounds();
  addButton("creator/close.png", box.right - 40, box.top + 45, [this] { close(); });
  closeAction_ = [this] { close(); };
  isKeyBoardBlocked = true;
  shownDialog = this;
  return panel;
}

void Dialog::close() {
  if (!shown()) return;
  remove();
  isKeyBoardBlocked = false;
  shownDialog = nullptr;
  if (auto closed = std::exchange(closed_, nullptr)) closed();
}

void closeDialog() {
  if (shownDialog) shownDialog->close();
}

Text Dialog::say(const std::string& words, double y) {
  const TextStyle style{.size = 25, .width = 400, .colour = look::ink, .align = Align::centre};
  return text(words, centreX, y, shrinkToFit(words, style, 180));  // titles may be long
}

Object Dialog::addButton(const Path& file, double x, double y, std::function<void()> act) {
  auto button = ignoreAccidentalTaps(picture(file, x, y));
  return reactsOnPress_ ? button.onPress(std::move(act)) : button.onRelease(std::move(act));
}

void Dialog::addYesNo(std::function<void()> yes) {
  constexpr double y = 430;
  addButton("creator/yes_final.png", centreX - 90, y, [this, yes] {
    close();
    yes();
  });
  addButton("creator/no.png", centreX + 90, y, [this] { close(); });
}

void askToSave() {
  static Dialog question;
  question.open();
  coverOfOpenBook().at(330, 320).into(question.group());
  const std::string words =
      "Do you want to save the existing book \"" + book.ActualProjectName + "\" before exiting edit mode?";
  const TextStyle style{.size = 24, .width = 290, .colour = look::ink, .align = Align::centre};
  question.text(words, 560, 315, shrinkToFit(words, style, 170));
  auto leave = [] {
    question.close();
    if (leaveWorkspace) leaveWorkspace();
  };
  question.addButton("creator/yes.png", centreX - 90, 430, [=] {
    if (globalSaveProject()) return leave();
    question.close();  // the book couldn't be saved, so the workspace stays open
  });
  question.addButton("creator/no_final.png", centreX + 90, 430, leave);
}

}  // namespace app::creator
