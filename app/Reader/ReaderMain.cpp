#include "app/Reader/ReaderMain.h"

#include "app/Reader/parsehandler.h"
#include "app/Reader/show_scene.h"
#include "app/Reader/sky.h"
#include "app/databases.h"
#include "app/dialogs.h"
#include "app/run.h"
#include "app/toast.h"

namespace app::Reader::ReaderMain {
namespace {

Run screen;

void ended(SystemEvent event) {
  if (event != SystemEvent::exit) return;
  if (course::output != wholeLibrary) stopDownload();
  const Path covers = temporary / ".temp1";
  for (auto& cover : listFolder(covers)) removeTree(covers / cover);
}

// The books that somebody had in the older reader stand in this one's library, as soon as the catalogue knows
// them.
void migrateReadBooksStatus() {
  for (auto& old : StorymintGlobalDb.rows("SELECT objectId, status, rating FROM ReadBooksStatus")) {
    const std::string objectId = old["objectId"];
    auto known = StorymintGlobalDb.rows("SELECT * FROM Books WHERE objectId = ?", {objectId});
    if (known.empty() || isBookExists(objectId, "MyLibrary")) continue;
    const bool isRated = textNumber(old["rating"]).value_or(0) > 0;
    StorymintGlobalDb.runAll([&] {
      return writeDatabase("MyLibrary", bookFrom(known.front()), old["status"], isRated ? "true" : "false") &&
             deleteRow("ReadBooksStatus", objectId);
    });
  }
  if (!writeFile(documents / "version.txt", std::to_string(readerVersion)))
    print("The library's version could not be noted");
}

// Something has kept them from going as a whole.
void removeDeletedBooks() {
  for (auto& book : StorymintGlobalDb.rows("SELECT objectId FROM MyLibrary WHERE status = 'DELETING'"))
    removePages(book["objectId"]);
}

}  // namespace

void load() {
  toast = &generalToast;
  registration = &readerDialogs;
  isHelpShown = false;
  refreshCatalogue();
  onSystem(ended);
}

void create() {
  screen.begin();
  if (course::output != wholeLibrary) {
    screen.add(sky("Loading."));
    screen.after(100ms, [] { goTo("Reader.show_scene"); });
    return;
  }
  if (std::exchange(doUpgrade, false)) migrateReadBooksStatus();
  isFeatured = "false";
  removeLeftArchives();
  removeDeletedBooks();
  screen.add(sky());
  screen.add(picture("assets/loading.png")).at(centreX, centreY);
  engine::load("Reader.show_scene");
  queryLanguagesOnce();  // the answer is here when the home shows it
  screen.after(50ms, [] { goTo("Reader.show_scene"); });
}

void exit() { screen.end(); }

}  // namespace app::Reader::ReaderMain
