// Publishing a book: the rules, the form with the details for the store, and a summary.
#include <algorithm>

#include "app/controls/scroll_hint.h"
#include "app/creator/books.h"
#include "app/creator/contest.h"
#include "app/creator/pictures.h"
#include "app/creator/project_page/covers.h"
#include "app/creator/project_page/parts.h"
#include "app/creator/shared.h"
#include "app/dialogs.h"
#include "app/features.h"
#include "app/lengths.h"
#include "app/look.h"
#include "app/parentalGate.h"
#include "app/toast.h"
#include "app/usage.h"
#include "app/user.h"
#include "engine/base/character_count.h"

namespace app::creator {
namespace {

Overlay page;
Field title, description, language;
DropDown category;
Covers cover;

constexpr double valueX = 640, valueWidth = 420;  // of the form's fields

void button(const char* file, double x, double y, std::function<void()> act) {
  ignoreAccidentalTaps(page.picture("creator/"s + file, x, y)).onPress(std::move(act));
}

Field entry(const char* placeholder, double y, const std::string& text, std::size_t maxLength = 0) {
  return page
      .field(valueX, y,
             {.width = valueWidth,
              .height = 66,
              .size = 22,
              .placeholder = placeholder,
              .maxLength = maxLength,
              .background = clear})
      .text(text);
}

void tellDeadline() {
  auto tell = [](const char* words) { toast->show(words, 5000ms); };
  auto& end = book.creatorEndDate;
  if (end.size() == 20 && formatTime("%Y-%m-%d") > end.substr(0, 10))
    tell("Sorry! The submission day for this competition is over. Still you can submit it.");
  if (!book.forCompetition)
    tell(
        "When you submit book for publishing, please note your book will be submitted without the recorded "
        "audio.");
}

void showSummary() {
  page.open("creator/publish_page_fill.png").y(286);  // leaves room for a message below
  auto write = [](const std::string& value, double y, double height) {
    const TextStyle style{.size = 24, .width = 440, .colour = look::ink};
    page.text(value, 390, y, shrinkToFit(value, style, height)).anchor(left);
  };
  write(book.ActualProjectName, 120, 66);  // a title can have two lines
  write(book.penName, 170, 34);
  write(book.bookLanguage, 206, 34);
  write(book.bookCategory, 242, 34);
  const Group larger = group().at(262, 390).scale(1.25).into(page.group());
  cover.add({projectName, book}, 0, 0, larger);
  Scroll area = scrollView({.width = 450, .height = 200, .bar = true});
  area.at(612, 370).into(page.group());
  const TextStyle letters{.size = 22, .width = 430, .colour = look::ink};
  text(book.bookDescription, besideScrollHint(book.bookDescription, letters, 200))
      .anchor(topLeft)
      .into(area.content());
  showScrollHint(area);
  button("cancel_button.png", 412, 515, [] {
    if (!tellIfBeingSent()) page.remove();
  });
  button("submit_button.png", 612, 515, [] {
    if (!tellIfBeingSent()) creatorGate.initialize("publish");
  });
  tellDeadline();
}

void checkForm() {
  if (warnIfOutdated()) return page.remove();
  // `removeExtraChar` replaces characters that the files can't store. This can make two different titles
  // equal, so the characters are replaced before the titles are compared.
  const std::string name = book.isBookPublished ? book.ActualProjectName : removeExtraChar(title.text());
  const bool isNew = name != book.ActualProjectName;
  const bool isTaken = isNew && std::ranges::any_of(booksIn(toplevelPath), [&](auto& other) {
                         return other.folder != projectName && other.details.ActualProjectName == name;
                       });
  const std::string taken = "You have already created a book with the same title - \"" + name +
                            "\". \nPlease enter some other title of the book.";
  if (!validate(
          {{!name.empty(), "Please enter the title of the book by touching the text box above."},
           {!description.text().empty(), "Please enter the description by touching the text box above."},
           {!language.text().empty(), "Please enter the language by touching the text box above."},
           {category.text() != "-- Select --",
            "Please select the category in which this book will be published by touching the drop-down "
            "above."},
           {!isTaken, taken.c_str()}},
          3600ms))
    return;
  book.ActualProjectName = name;
  book.bookDescription = description.text();
  book.bookLanguage = language.text();
  book.bookCategory = category.text();
  if (!writeAllFiles()) return toast->show(saveFailedMessage(), 5200ms);
  refreshProjectButtons();
  showSummary();
}

void showForm() {
  if (!user().isSignedIn()) {
    page.remove();
    creatorDialogs.showOffersPage();
    return toast->show("You need to register with Jubra N Grow Store before you can publish any book.",
                       5200ms);
  }
  auto emptyIfNone = [](const std::string& text) { return text == "none" ? "" : text; };
  page.open("creator/title_page.png");
  if (book.isBookPublished)  // the title can't be changed, since readers know the book by it
    page.text(book.ActualProjectName, valueX, 145, {.size = 22, .width = valueWidth, .colour = look::ink});
  else  // an older book may keep a longer title
    title = entry("Enter Title", 145, book.ActualProjectName,
                  std::max(maxChildsTitleLength, characterCount(book.ActualProjectName)));
  description = entry("Enter Description", 235, emptyIfNone(book.bookDescription));
  language = entry("Enter Language", 325, emptyIfNone(book.bookLanguage));
  const std::string chosen = emptyIfNone(book.bookCategory);
  category = page.dropDown({.x = valueX,
                            .y = 415,
                            .width = valueWidth + 10,
                            .height = 60,
                            .box = clear,
                            .listHeight = 180,
                            .letters = {.size = 27, .colour = look::ink}},
                           chosen.empty() ? "-- Select --" : chosen, publishCategories);
  // The room below the buttons stays free for messages. Some of them refer to "the text box above".
  button("cancel_button.png", 540, 505, [] { page.remove(); });
  button("next_button.png", 740, 505, checkForm);
}

// Deletes the archives of the open book. The documents folder may also contain archives of books that the
// user reviews, and these have to stay.
void removeZipFiles() {
  for (auto ending : {".zip", "_print.zip", "_ebook.zip"}) removeFile(documents / (projectName + ending));
}

}  // namespace

void startPublishing() {
  if (!isFeatureEnabled("publish")) return toast->show(publishingClosedMessage, 10s);
  showPublishingRules();
}

void showPublishingRules() {
  if (!hasCurrentBook() || !reloadCurrentBook()) return;
  page.open("creator/publish_page.png");
  Object link = ignoreAccidentalTaps(rectangle(700, 60).fill(clear).at(512, 440).into(page.group()));
  link.onPress([] {
    if (deviceName != "Apple") webDisplay(setting("publishingPolicy"));
  });
  button("cancel_button.png", 412, 560, [] { page.remove(); });
  button("next_button.png", 612, 560, showForm);
}

void publishBook() {
  toast->show("Please wait ...", 2000ms);
  removeZipFiles();
  cleanUpExtraImage();  // photos that the child added without saving the book must not be sent with it
  packBook("publish");
}

void globalUploadSuccess() {
  page.remove();
  playMySound("clap");
  if (deviceName != "Win32") ga.enterScene(analyticsTag + " Publish Book");
}

void removePublishing() {
  cover.cancelDrawing();
  page.remove();
}

}  // namespace app::creator
