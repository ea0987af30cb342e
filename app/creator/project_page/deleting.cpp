// Deleting the current book, or only its voice recordings.
#include <algorithm>

#include "app/creator/books.h"
#include "app/creator/parsehandler.h"
#include "app/creator/project_page/parts.h"
#include "app/creator/questions.h"
#include "app/look.h"
#include "app/toast.h"

namespace app::creator {
namespace {

bool isRecording(const std::string& file) {
  return file.find(".wav") != file.npos || file.find(".aif") != file.npos;
}

void globalDelete(const std::string& kind) {
  if (projectName.empty()) return;
  const bool isWhole = kind == "book";
  bool isGone = true;
  if (isWhole) {
    isGone = removeBook(toplevelPath + projectName);
    if (isGone) parseHandlerCreator->forgetSubmission(projectName);
  } else
    for (auto& file : listFolder(projectFolder()))
      if (isRecording(file)) isGone &= removeFile(projectFolder() / file);
  const std::string title = " Current Book - \"" + book.ActualProjectName + "\"";
  if (isGone)
    toast->show((isWhole ? "Deleted" : "Deleted Audio Files for") + title, 5200ms);
  else
    toast->show(couldNotDelete, 5200ms);
  removeBookList();
  closeCurrentBook();
  findAllBooksTitle();
}

// `kind`: "audio" when the book has voice recordings too, else "book".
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

}  // namespace

void deleteCurrentBook() {
  auto files = listFolder(projectFolder());
  deleteBookStart(std::ranges::any_of(files, isRecording) ? "audio" : "book");
}

}  // namespace app::creator
