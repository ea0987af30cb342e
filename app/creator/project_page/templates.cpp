// The list that appears when a child opens an activity of a course outside of a class. It shows the
// activity's template, which children can only look at, and their own copies of the template, which they can
// edit.

#include "app/PlotGenerator/plot_generator_handler.h"
#include "app/controls/table.h"
#include "app/creator/books.h"
#include "app/creator/dialogs.h"
#include "app/creator/helpAnimation.h"
#include "app/creator/pictures.h"
#include "app/creator/project_page/covers.h"
#include "app/creator/project_page/parts.h"
#include "app/toast.h"

namespace app::creator {
namespace {

Group page;
Table list;
Covers covers;
Listener keys;
Dialog question;

std::string courseRoot() { return toplevelPath; }
std::string copiesFolder() { return courseRoot() + folderName + "/"; }

bool isProject(const std::string& folder) { return fileExists(documents / (folder + "/arr.xml")); }

void open(const std::string& root, const std::string& folder, bool isEditable) {
  toplevelPath = root;
  projectName = folder;
  isSubmit = isEditable ? "true" : "false";
  book = readBookInfo(root, folder);
  helpArr.statusHelp = 1;
  openCurrentProject();
}

void askToDeleteCopy(const KnownBook& copy) {
  question.open();
  question.say("Title: \"" + copy.details.ActualProjectName + "\"\nAuthor: " + copy.details.penName +
               "\n\nAre you sure you want to delete this book?");
  question.addYesNo([copy] {
    if (removeBook(copiesFolder() + copy.folder))
      toast->show("Deleted Current Book - \"" + copy.folder + "\"", 5200ms);
    else
      toast->show(couldNotDelete, 5200ms);
    showTemplateList();
  });
}

void addRow(const std::string& folder, const std::string& title, const std::string& penName,
            std::function<void()> open, const char* button, std::function<void()> act) {
  open = debounced(std::move(open));
  const auto place =
      list.add({{.touched = open},
                {.text = title, .touched = open},
                {.text = penName, .touched = open},
                {.picture = "creator/"s + button, .scale = 0.9, .touched = debounced(std::move(act))}});
  covers.add({.folder = folder}, 80, place.top + place.height / 2, list.content());
}

}  // namespace

Listener scrollByKeys(const Table& list) {
  if (deviceName != "Win32") return {};
  return onKey([list](const Key& key) {
    if (key.down && (key.name == "up" || key.name == "down"))
      list.scrollDown(list.down() + (key.name == "up" ? -150 : 150), 200ms);
    return false;
  });
}

void showTemplateList() {
  // If the list is already open, the child has just made a copy or tried to delete one. Then the caller shows
  // a message about the copy, so the hint below is omitted.
  const bool isOpened = !page.exists();
  if (isOpened) startDebounce();
  removeTemplateList();
  page = group();
  picture("creator/template_page.png").at(centreX, centreY).swallowTouches().into(page);
  picture("creator/close.png").at(968, 50).into(page).onPress([] {
    closeCurrentBook();
    goTo("topic_contents_layout");
  });
  if (!isProject(courseRoot() + folderName)) return toast->show("This Book is not present.", 3000ms);
  if (isOpened)
    toast->show(
        "The template of this exercise is for viewing only (i.e. you cannot modify it). If you want to "
        "modify it, you need to make a copy of this template.",
        8000ms);

  list = Table({.view = {.width = 960, .height = 510, .room = 60},
                .columns = {{0, 150}, {160, 400, 30}, {570, 250, 28}, {830, 110}},
                .gap = 6,
                .rowHeight = coverSide + 16,
                .middle = true});
  list.anchor(topLeft).at(32, 92).into(page);
  addRow(
      folderName, "Template", "Tallowin", [] { open(courseRoot(), folderName, false); }, "copy_button.png",
      [] { showTitlePage(true); });
  for (auto& copy : booksIn(copiesFolder()))
    if (isProject(copiesFolder() + copy.folder))
      addRow(
          folderName + "/" + copy.folder, copy.details.ActualProjectName, copy.details.penName,
          [copy] { open(copiesFolder(), copy.folder, true); }, "delete_button.png",
          [copy] { askToDeleteCopy(copy); });
  keys = scrollByKeys(list);
}

void removeTemplateList() {
  keys.remove();
  covers.cancelDrawing();
  question.close();
  page.remove();
}

bool copyTemplate(const std::string& title, const std::string& penName) {
  const std::string root = toplevelPath, original = root + folderName;
  auto restoreTemplate = [&] {
    toplevelPath = root;
    projectName = folderName;
  };
  auto details = readBookInfo(root, folderName);
  book = {.ActualProjectName = title,
          .penName = penName,
          .bookDescription = details.bookDescription,
          .bookLanguage = details.bookLanguage,
          .bookCategory = details.bookCategory,
          .bookType = details.bookType};
  if (!loadProject(original)) {
    toast->show(notAvailable, 3000ms);
    return false;
  }
  toplevelPath = original + "/";
  projectName = freeFolder(title);
  bool isComplete = true;
  for (auto& picture : ownPictures(arr))
    if (fileExists(documents / (original + "/" + picture)))
      isComplete &= copyFile(documents / (original + "/" + picture), projectFolder() / picture);
  if (!isComplete || !writeAllFiles()) {
    removeTree(projectFolder());
    restoreTemplate();
    toast->show(saveFailedMessage(), 5200ms);
    return false;
  }
  PlotGenerator::newPlot = "";
  restoreTemplate();
  showTemplateList();
  toast->show(
      "You have created a copy of this template. Now you can modify (i.e. edit) it by touching on the book "
      "title.",
      5000ms);
  return true;
}

}  // namespace app::creator
