// Deletes the current book, or only its voice recordings.
#include <algorithm>

#include "app/creator/books.h"
#include "app/creator/dialogs.h"
#include "app/creator/parsehandler.h"
#include "app/creator/project_page/parts.h"
#include "app/look.h"
#include "app/toast.h"

namespace app::creator {
namespace {

bool isRecording(const std::string& file) {
  return file.find(".wav") != file.npos || file.find(".aif") != file.npos;
}

void globalDelete(const std::string& kind) {
  if (projectName.empty()) return;
  const bool isBook = kind == "book";
  bool isDeleted = true;
  if (isBook) {
    isDeleted = removeBook(toplevelPath + projectName);
    if (isDeleted) parseHandlerCreator->forgetSubmission(projectName);
  } else
    for (auto& file : listFolder(projectFolder()))
      if (isRecording(file)) isDeleted &= removeFile(projectFolder() / file);
  const std::string title = " Current Book - \"" + book.ActualProjectName + "\"";
  if (isDeleted)
    toast->show((isBook ? "Deleted" : "Deleted Audio Files for") + title, 5200ms);
  else
    toast->show(couldNotDelete, 5200ms);
  removeBookList();
  closeCurrentBook();
}

// `kind`: "audio" if the book has voice recordings, else "book".
void deleteBookStart(const std::string& kind) {
  static Dialog question(true);
  static Timer confirmTimer;
  question.open("creator/error_page.png", [] { confirmTimer.cancel(); });
  auto prompt = question.picture("creator/assets/text2.png", centreX - 24, 250);
  question.picture("creator/assets/book1.png", 310, 330);
  question.text(book.ActualProjectName, 360, 330, {.size = 22, .width = 370, .colour = look::ink})
      .anchor(left);

  // Both buttons lead to a confirmation.
  static Object recordingsButton, bookButton;
  auto choose = [=](const std::string& what) {
    recordingsButton.remove();
    bookButton.remove();
    prompt.picture("creator/assets/text3.png");
    // "Yes" or "No" appears where the finger is. The delay prevents an accidental double tap on it.
    confirmTimer = after(500ms, [=] { question.addYesNo([=] { globalDelete(what); }); });
  };
  bookButton = question.addButton("creator/book.png", centreX + 120, 430, [=] { choose("book"); });
  recordingsButton = question.addButton("creator/audio.png", centreX - 120, 430, [=] {
    if (kind == "audio") choose("audio");
  });
  if (kind != "audio") recordingsButton.alpha(0.5);
}

}  // namespace

void deleteCurrentBook() {
  auto files = listFolder(projectFolder());
  deleteBookStart(std::ranges::any_of(files, isRecording) ? "audio" : "book");
}

}  // namespace app::creator
