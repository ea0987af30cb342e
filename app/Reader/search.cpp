#include "app/Reader/search.h"

#include "app/Reader/ReaderMain.h"
#include "app/controls/overlay.h"
#include "app/toast.h"

namespace app::Reader {
namespace {

Overlay page;
Field author, title;
std::function<void()> onSearch;

Field entry(double y, const char* placeholder) {
  FieldStyle style = fieldStyle(placeholder, 350);
  style.height += 10;
  style.bold = true;
  return page.field(552, y, style);
}

// A field that gets the focus clears the other one, because only one of them can be searched for. Enter
// starts the search.
void handleInput(Field field, Field other) {
  field.onInput([=](Input input) {
    if (input == Input::began) other.text("");
    if (input != Input::submitted) return;
    endTyping();
    if (!field.text().empty()) runSearch();
  });
}

}  // namespace

void showSearchPage(std::function<void()> search) {
  onSearch = std::move(search);
  page.open("Reader/assets/search_page.png", 0.8);
  page.closeButton("Reader/assets/close_button.png", 40, 40);
  page.button("Reader/assets/ok.png", 692, 462, runSearch).scale(1.5);
  author = entry(290, "Enter author name");
  title = entry(370, "Enter title");
  handleInput(author, title);
  handleInput(title, author);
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
  onSearch();
}

}  // namespace app::Reader
