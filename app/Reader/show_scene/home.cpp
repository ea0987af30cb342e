// The code that both layouts of the library's home screen share: the categories of the chosen language, the
// search, and the buttons for the books on this device and for the child's published books.
#include "app/Reader/show_scene/parts.h"

#include <algorithm>

#include "app/Reader/parsehandler.h"
#include "app/Reader/screen_background.h"
#include "app/Reader/search.h"
#include "app/Reader/store_main/parts.h"
#include "app/controls/paging.h"
#include "app/main.h"
#include "app/run.h"
#include "app/user.h"

namespace app::Reader {
namespace {

const HomeLayout* home = nullptr;
int firstCategory = 0;  // index of the page's first category
Run screen;
Pager pager;
Group languages;
bool isFirstEntry = true;
std::string lastQueryDate;  // the day of the last query for the languages of the store's books

// ---- The categories of the page ----

std::string countText(double count) { return " (" + formatNumber(count) + ")"; }

std::vector<Category> allCategories() {
  std::vector<CategoryCount> counts;
  if (!BooksLanguageArray.empty())
    counts = parseHandler->parseCategoryData(BooksLanguageArray.front().categorydata);
  std::vector<Category> all;
  for (auto& [value, icon] : home->known) {
    auto count = std::ranges::find(counts, value, &CategoryCount::categoryvalue);
    const bool hasBooks = count != counts.end() && count->categorytotal > 0;
    all.push_back({value, value, icon, hasBooks ? countText(count->categorytotal) : ""});
  }
  return all;
}

std::vector<Category> categoriesOfLanguage() {
  auto language = std::ranges::find(BooksLanguageArray, languageChoice, &BooksLanguage::code);
  if (language == BooksLanguageArray.end()) return {};
  std::vector<Category> all;
  for (auto& [value, shown, count] : parseHandler->parseCategoryData(language->categorydata)) {
    auto known =
        std::ranges::find(home->known, value, [](auto& category) { return std::string(category.value); });
    all.push_back(
        {value, shown, (known == home->known.end() ? home->known.front() : *known).icon, countText(count)});
  }
  return all;
}

// ---- Pages ----

std::vector<Category> categoriesShown() {
  return languageChoice == "All" ? allCategories() : categoriesOfLanguage();
}

void drawPage(const Group& into, int first, bool) {
  auto page = categoriesShown();
  page.erase(page.begin(), page.begin() + first);
  if (home->pageSize > 0) page.resize(std::min(int(page.size()), home->pageSize));
  home->draw(page, into);
}

void showLanguages() {
  languages.remove();
  if (!BooksLanguageArray.empty())
    languages = screen.add(languagePicker(home->languages, [] { pager.refresh(); }));
}

void queryLanguagesCallback() {
  if (pager.isOpen()) showLanguages();
}

// ---- Navigation ----

void openBooks(const char* type, const char* tab, const std::string& author) {
  typeSelected = type;
  currentTab = tab;
  userName = author;
  goTo("Reader.store_main");
}

void searchStore() {
  globalSearchChoice = true;
  goTo("Reader.store_main");
}

void goBack() {
  isFirstEntry = true;
  goTo("menu");
}

bool handleKey(const Key& key) {
  if (!key.down) return false;
  if (key.name == "escape" || key.name == "home") {
    isSearchPageShown() ? removeSearchPage() : goBack();
    return true;
  }
  if (key.name != "enter") return false;
  if (isSearchPageShown()) runSearch();
  return true;
}

// ---- Building ----

void resetChoices() {
  firstCategory = 0;
  titleChoice = fullNameChoice = folderName = userName = typeSelected = "";
  globalSearchChoice = false;
  currentTab = "storyBooks";
  categoryChoice = "Allbooks";
  cancelIconDownloads();
}

// Discards the store's pages each time the home screen opens. The other preparations are needed only when the
// library opens for the first time, or when the child comes back from the title page.
void prepareLibrary() {
  discardStorePages();
  if (!std::exchange(isFirstEntry, false)) return;
  parseHandler->init();
  createDirectory(".temp1", "", temporary);
  if (course::output != wholeLibrary) return;
  getDownloadQueue("ReadBooksStatus");
  startDownload();
}

void buildControls() {
  const std::string assets = "Reader/assets/";
  ignoreAccidentalTapsAtFirst(screen.add(picture("assets/back.png")).at(40, 44).onRelease(goBack));
  screen.add(picture(assets + "search_button.png")).at(984, 44).onRelease([] {
    showSearchPage(searchStore);
  });
  screen.add(picture(assets + "my_books_button.png")).at(858, 44).scale(0.8).onRelease([] {
    openBooks("MyLibrary", "myBooks", "");
  });
  if (!user().isSignedIn()) return;
  screen.add(picture(assets + "my_creations_button.png")).at(688, 44).scale(0.8).onRelease([] {
    // Some schools set no full names. An empty name would match the books of all authors.
    const std::string name = user().fullName();
    openBooks("MyCreations", "MyCreations", name.empty() ? user().name() : name);
  });
}

}  // namespace

void loadHome(const HomeLayout& layout) {
  known_categories = layout.known;
  folderName = bookType = "";
}

void createHome(const HomeLayout& layout) {
  home = &layout;
  screen.begin();
  if (course::output != wholeLibrary) {
    prepareLibrary();
    screen.add(screenBackground("Loading.."));
    screen.after(100ms, [] { goTo("Reader.store_main"); });
    return;
  }
  resetChoices();
  if (layout.pageSize > 0) screen.add(pageTurnArea([](int by) { pager.turn(by); }));
  screen.add(screenBackground());
  screen.add(pager.open({.look = &shelves,
                         .size = home->pageSize,
                         .offset = &firstCategory,
                         .count = [] { return int(categoriesShown().size()); },
                         .draw = drawPage}));
  buildControls();
  prepareLibrary();
  queryLanguagesDaily();
  showLanguages();
}

void exitHome() {
  removeSearchPage();
  pager.remove();
  screen.end();
  helpPage.remove();
}

void listenToKeys() {
  if (course::output == wholeLibrary) screen.listenToKeys(handleKey);
}

void openCategory(const std::string& value) {
  static const std::map<std::string, std::string> storeNames{
      {"Language Learning", "Language"}, {"Early Reading", "EarlyReading"}, {"हिंदी सीखें", "HindiLearning"}};
  auto storeName = storeNames.find(value);
  categoryChoice = storeName == storeNames.end() ? value : storeName->second;
  goTo("Reader.store_main");
}

void queryLanguagesDaily() {
  const std::string today = formatTime("%F");
  if (std::exchange(lastQueryDate, today) == today) return;
  parseHandler->queryBooksLanguageDB([](bool isAnswered) {
    if (isAnswered) return queryLanguagesCallback();
    lastQueryDate = "";  // try again at the next visit
  });
}

}  // namespace app::Reader
