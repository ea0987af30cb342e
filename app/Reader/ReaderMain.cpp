#include "app/Reader/ReaderMain.h"

#include "app/Reader/parsehandler.h"
#include "app/Reader/screen_background.h"
#include "app/Reader/show_scene.h"
#include "app/databases.h"
#include "app/dialogs.h"
#include "app/run.h"
#include "app/toast.h"

namespace app::Reader::ReaderMain {
namespace {

Run screen;

void handleSystemEvent(SystemEvent event) {
  if (event != SystemEvent::exit) return;
  if (course::output != wholeLibrary) stopDownload();
  const Path covers = temporary / ".temp1";
  for (auto& cover : listFolder(covers)) removeTree(covers / cover);
}

// The table ReadBooksStatus lists the books from an older reading app, which this app has replaced on the
// device. Moves them to the table MyLibrary, except for those that the catalogue doesn't know yet. At present
// this happens only in a test, because the app never sets `doUpgrade` to true.
void migrateReadBooksStatus() {
  for (auto& old : StorymintGlobalDb.rows("SELECT objectId, status, rating FROM ReadBooksStatus")) {
    const std::string objectId = old["objectId"];
    auto known = StorymintGlobalDb.rows("SELECT * FROM Books WHERE objectId = ?", {objectId});
    if (known.empty() || isBookExists(objectId, "MyLibrary")) continue;
    const bool isRated = parseNumber(old["rating"]).value_or(0) > 0;
    StorymintGlobalDb.runTransaction([&] {
      return writeDatabase("MyLibrary", bookFrom(known.front()), old["status"], isRated ? "true" : "false") &&
             deleteRow("ReadBooksStatus", objectId);
    });
  }
  if (!writeFile(documents / "version.txt", std::to_string(readerVersion)))
    print("The library's version could not be saved");
}

// Continues deletions that could not be completed earlier.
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
  onSystem(handleSystemEvent);
}

void create() {
  screen.begin();
  if (course::output != wholeLibrary) {
    screen.add(screenBackground("Loading."));
    screen.after(100ms, [] { goTo("Reader.show_scene"); });
    return;
  }
  if (std::exchange(doUpgrade, false)) migrateReadBooksStatus();
  isFeatured = "false";
  removeLeftoverArchives();
  removeDeletedBooks();
  screen.add(screenBackground());
  screen.add(picture("assets/loading.png")).at(centreX, centreY);
  engine::load("Reader.show_scene");
  queryLanguagesDaily();  // early, since the home screen needs the reply
  screen.after(50ms, [] { goTo("Reader.show_scene"); });
}

void exit() { screen.end(); }

}  // namespace app::Reader::ReaderMain
