// The form for a submitted book. An editor or a reviewer corrects its details, writes feedback, and opens
// its pages.
#include "app/controls/drop_down.h"
#include "app/controls/overlay.h"
#include "app/controls/table.h"
#include "app/creator/parsehandler.h"
#include "app/creator/project_page.h"
#include "app/creator/reviewer_creator.h"
#include "app/creator/reviewer_creator/letters.h"
#include "app/creator/shared.h"
#include "app/lengths.h"
#include "app/look.h"
#include "app/parse/parsehandler.h"
#include "app/progress.h"
#include "app/toast.h"

namespace app::creator {
namespace {

const std::string notHere = "This book is not on this device. Please sync the books again.",
                  damaged = "The pages of this book are damaged. You can only write to its author.",
                  noCategory = "-- Select --";
constexpr double leftX = 40, rightX = 640;  // the left edges of the form's two columns

Group form, letters;
Field titleInput, descriptionInput, languageInput, feedbackInput;
DropDown categoryBox;
bool hasDetails = false, hasPages = false;

// ---- Saving ----

void collectFormValues() {
  book.ActualProjectName = titleInput.text();
  book.bookDescription = descriptionInput.text();
  book.bookLanguage = trimmed(languageInput.text());
  book.bookCategory = categoryBox.text() == noCategory ? "Select" : categoryBox.text();
  book.feedback = feedbackInput.text();
}

bool saveForm() {
  collectFormValues();
  if (!hasDetails) {
    toast->show(notHere, 3000ms);
    return false;
  }
  const bool isSaved = writeAllReviewFiles();
  if (!isSaved) toast->show(saveFailedMessage(), 5200ms);
  return isSaved;
}

void save() {
  if (!saveForm()) return;
  startProgressDialog("Saving project",
                      toast->bubble("Saved Book - \"" + book.ActualProjectName + "\"", 3000ms));
  parseHandlerPBF->createZipFile(folderName);
}

void openReviewBook() {
  if (!saveForm()) return;
  if (!hasPages) return toast->show(damaged, 5200ms);
  isItANewProject = false;
  enterBook();
}

bool saveFromWorkspace() {
  const bool isSaved = writeAllReviewFiles();
  toast->show(isSaved ? "Saved Current Book - \"" + book.ActualProjectName + "\"" : saveFailedMessage(),
              5200ms);
  return isSaved;
}

// Blocks the check boxes for a moment after a choice from a list that covered them. A double tap in the list
// must not change them.
void blockCheckBoxes() {
  const Object cover = rectangle(60, 120).at(rightX + 22, 320).fill(clear).swallowTouches().into(form);
  after(quickTap, [=] { cover.remove(); });
}

// ---- Letters to the author ----

void showLetters(const std::vector<std::string>& all) {
  endTyping();
  letters.remove();
  letters = group();
  rectangle(canvasWidth, canvasHeight).at(centreX, centreY).fill(grey(0.85)).swallowTouches().into(letters);
  text("Touch the letter that fits. You can change it afterwards.",
       {.size = 22, .colour = look::ink, .bold = true})
      .at(centreX, 21)
      .into(letters);
  Table list({.view = {.width = 900, .height = 600, .background = white, .bar = true},
              .columns = {{25, 850, 22}},
              .gap = 15});
  list.at(centreX, centreY).into(letters);
  for (auto& letter : all)
    list.add({{.text = joinLines(letter, " "), .touched = [=, opened = now()] {
                 if (now() - opened < quickTap) return;  // the second tap of a double tap on the link
                 feedbackInput.text(letter);
                 letters.remove();
                 blockCheckBoxes();
               }}});
  picture("creator/close.png").at(canvasWidth - 32, 32).into(letters).onRelease([] { letters.remove(); });
}

// ---- The form ----

void label(const char* words, double x, double y) {
  text(words, {.size = 22, .colour = look::ink}).anchor(left).at(x, y).into(form);
}

Field entry(const char* name, const char* placeholder, double x, double y, double width,
            const std::string& words, std::size_t maxLength = 0) {
  label(name, x, y);
  Field input =
      field({.width = width, .height = 50, .size = 22, .placeholder = placeholder, .maxLength = maxLength});
  input.text(words).anchor(left).at(x, y + 45).into(form);
  return input;
}

void hideKeyboardAfter(const Field& input) {
  input.onInput([](Input event) {
    if (event == Input::submitted) endTyping();
  });
}

void link(const char* words, double y, std::vector<std::string> all()) {
  text(words, {.size = 22, .colour = {0, 0.25, 0.6}, .bold = true})
      .anchor(left)
      .at(leftX, y)
      .into(form)
      .onRelease([=] { showLetters(all()); });
}

void flag(const char* name, double y, bool& value) {
  checkBox(value).onChange([&value](bool isOn) { value = isOn; }).at(rightX + 22, y).into(form);
  label(name, rightX + 60, y);
}

void buildForm() {
  form = group();
  picture("assets/review_form.png").at(centreX, centreY).into(form);
  titleInput = entry("Title:", "", leftX, 40, 540, book.ActualProjectName, maxTitleLength);
  descriptionInput = entry("Description:", "Enter Description", leftX, 150, 540, book.bookDescription);
  feedbackInput = entry("Feedback:", "Enter Feedback", leftX, 260, 540, book.feedback);
  link("Book Approval Msgs", 360, bookApprovalMsgs);
  link("Book Rejected Msgs", 410, bookRejectedMsgs);

  languageInput = entry("Language:", "Enter Language", rightX, 40, 280, book.bookLanguage);
  for (auto& input : {titleInput, languageInput, feedbackInput}) hideKeyboardAfter(input);
  flag("isFree", 290, book.isFreeValue);
  flag("isFeatured", 350, book.isFeaturedValue);
  label("Category:", rightX, 150);
  categoryBox = dropDown({.x = rightX + 160,
                          .y = 195,
                          .width = 320,
                          .listHeight = 320,
                          .letters = {.size = 22, .colour = look::ink}},
                         book.bookCategory.empty() ? noCategory : book.bookCategory, publishCategories,
                         [](int) { blockCheckBoxes(); });
  categoryBox.into(form);

  ignoreAccidentalTaps(picture("creator/close.png").at(canvasWidth - 32, 32).into(form)).onRelease([] {
    goTo("reviewerModeHandler");
  });
  picture("creator/save_button.png").at(800, 610).into(form).onRelease(save);
  picture("creator/review_button.png").at(930, 610).into(form).onRelease(openReviewBook);
}

}  // namespace

namespace reviewer_creator {

void load() { reviewerSaveProject = saveFromWorkspace; }

void create() {
  projectName = folderName;
  hasDetails = readReviewBookDetails();
  if (std::exchange(callingFromItermediate, false)) {
    hasPages = loadReviewProjectFiles();
    parseHandlerCreator->fetchPacks(missingPacks(arr));
  }
  buildForm();
  if (!hasDetails)
    toast->show(notHere, 5200ms);
  else if (!hasPages)
    toast->show(damaged, 5200ms);
}

void exit() {
  // If pages were moved and the book wasn't saved, their voice recordings move back to the old positions.
  restoreVoices();
  letters.remove();
  form.remove();
}

}  // namespace reviewer_creator

}  // namespace app::creator
