// The title page of a new book: its title, its author, and the type of book.
#include <cctype>

#include "app/PlotGenerator/plot_generator_handler.h"
#include "app/controls/drop_down.h"
#include "app/creator/project_page/parts.h"
#include "app/creator/shared.h"
#include "app/lengths.h"
#include "app/look.h"
#include "app/toast.h"
#include "app/usage.h"

namespace app::creator {
namespace {

Group page;
bool isCopy = false;  // the new book is a copy of a course's template, which already has a type
Object explanation;
Field titleField, nameField;
std::string chosenType;

void addTypes() {
  std::vector<std::string> labels;
  for (auto& type : bookTypes()) labels.push_back(type.label);
  chosenType = bookTypes()[0].type;
  dropDown({.x = 562,
            .y = 345,
            .width = 320,
            .height = 62,
            .box = clear,
            .listHeight = 250,
            .rowHeight = 45,
            .letters = {.size = 32, .colour = look::ink}},
           labels[0], labels, [](int row) { chosenType = bookTypes()[std::size_t(row)].type; })
      .into(page);
}

// Shows a picture that explains the types of books.
void explainTypes() {
  explanation.remove();
  page.hide();
  explanation = picture("creator/types_of_books_page.png").at(centreX, centreY).scale(0.001).alpha(0);
  move(explanation, {.xScale = 1, .yScale = 1, .alpha = 1}, 300ms, {.then = [] {
         explanation.onPress([] {
           page.show();
           move(explanation, {.xScale = 0.001, .yScale = 0.001, .alpha = 0}, 100ms,
                {.then = [] { explanation.remove(); }});
         });
       }});
}

Field entry(const char* placeholder, double y, double width, double height) {
  Field textField = field({.width = width,
                           .height = height,
                           .size = 22,
                           .placeholder = placeholder,
                           .maxLength = maxChildsTitleLength,
                           .bold = true,
                           .background = isCopy ? white : clear});
  textField.at(562, y).into(page);
  textField.onInput([](Input input) {
    if (input == Input::submitted && deviceName != "Win32") endTyping();
  });
  return textField;
}

std::string makeProjectFolderName(const std::string& title) {
  std::string name;
  for (unsigned char c : title)
    if (c < 128 && (std::isalnum(c) || c == '_')) name += char(c);
  return name.empty() ? "Book" + std::to_string(unixTime()) : name;
}

}  // namespace

std::string freeFolder(const std::string& title) {
  const std::string name = makeProjectFolderName(title).substr(0, 20);
  std::string lowerCase = name, folder = name;
  for (char& c : lowerCase) c = char(std::tolower(c));
  if (lowerCase == "arr" || lowerCase == "frame" || lowerCase == "unsaved_arr" ||
      lowerCase == "unsaved_frame")
    folder += std::to_string(unixTime());
  for (auto time = unixTime(); folderExists(documents / (toplevelPath + folder)); ++time)
    folder = name + std::to_string(time);
  return folder;
}

namespace {

void createNewBook() {
  const std::string title = titleField.text(), name = nameField.text();
  if (!validate({{!title.empty(), "Please enter the title of the book by touching the text box above."},
                 {!name.empty(), "Please enter the author name by touching the text box above."}},
                3600ms))
    return;
  if (isCopy) {
    if (copyTemplate(title, name)) removeTitlePage();
    return;
  }
  book = {.ActualProjectName = title,
          .penName = name,
          .bookDescription = "none",
          .bookLanguage = "none",
          .bookCategory = "none",
          .bookType = chosenType};
  projectName = freeFolder(title);
  previousPlotData = PlotGenerator::newPlot;
  frame = {bookTypeOf(chosenType).newPage};
  arr = {std::vector<std::vector<projectObject>>(frame[0].size())};
  if (!writeAllFiles()) {
    removeTree(projectFolder());
    closeCurrentBook();
    return toast->show(saveFailedMessage(), 5200ms);
  }
  PlotGenerator::newPlot = "";
  bookType = chosenType;
  isItANewProject = true;
  refreshProjectButtons();
  stopBgSound();
  playMySound("clap");
  if (deviceName != "Win32") ga.enterScene(analyticsTag + " New Book");
  removeTitlePage();
  enterBook();
}

}  // namespace

void startNewBook() {
  closeCurrentBook();
  showTitlePage();
  showMainPage(false);
}

void showTitlePage(bool ofCopy) {
  removeTitlePage();
  isCopy = ofCopy;
  page = group();
  if (isCopy)
    rectangle(canvasWidth, 2 * canvasHeight)
        .at(centreX, centreY)
        .fill(black)
        .alpha(0.8)
        .swallowTouches()
        .into(page);
  picture("creator/depth.png").at(488, 367).into(page);
  picture(isCopy ? "creator/title_page_preview.png" : "creator/title_page_new.png")
      .at(512, 384)
      .swallowTouches()
      .into(page);
  titleField = entry("Enter Title", 153, 300, 74);
  nameField = entry("Enter Name", 251, 300, 60);
  if (!isCopy) {
    addTypes();
    picture("assets/registration/info.png").at(758, 345).into(page).onPress(explainTypes);
  }
  picture("creator/ok_button.png").at(912, 250).into(page).onPress(createNewBook);
  picture("creator/cancel_button.png").at(912, 450).into(page).onPress([] {
    removeTitlePage();
    if (!isCopy) showMainPage(true, 600ms);
  });
  titleField.focus();
  page.y(-600);
  move(page, {.y = 0}, 1000ms);
}

void removeTitlePage() {
  page.remove();
  explanation.remove();
}

}  // namespace app::creator
