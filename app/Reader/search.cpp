#include "app/Reader/search.h"

#include "app/Reader/ReaderMain.h"
#include "app/controls/overlay.h"
#include "app/toast.h"

namespace app::Reader {
namespace {

Overlay page;
Field author, title;
std::function<void()> found;

Field entry(double y, const char* placeholder) {
  FieldStyle style = fieldStyle(placeholder, 350);
  style.height += 10;
  style.bold = true;
  return page.field(552, y, style);
}

// One can only look for one of the two.
void empties(Field used, Field other) {
  used.onInput([=](Input input) {
    if (input == Input::began) other.text("");
    if (input != Input::submitted) return;
    endTyping();
    if (!used.text().empty()) runSearch();
  });
}

}  // namespace

void showSearchPage(std::function<void()> search) {
  found = std::move(search);
  page.open("Reader/assets/search_page.png", 0.8);
  page.closeButton("Reader/assets/close_button.png", 40, 40);
  page.button("Reader/assets/ok.png", 692, 462, runSearch).scale(1.5);
  author = entry(290, "Enter author name");
  title = entry(370, "Enter title");
  empties(author, title);
  empties(title, author);
  title.focus();
}

void removeSearchPage() { page.remove(); }
bool isSearchPageShown() { return page.shown(); }

void runSearch() {
  if (author.text().empty() && title.text().empty()) {
    toast->show("Please enter Title or Author name.", 3000ms);
    return;
  }
  fullNameChoice = author.text();
  titleChoice = fullNameChoice.empty() ? title.text() : "";
  removeSearchPage();
  found();
}

}  // namespace app::Reader
