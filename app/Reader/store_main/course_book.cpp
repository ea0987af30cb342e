// Opens the book of a course, either at once or after downloading it.
#include "app/Reader/screen_background.h"
#include "app/Reader/store_main/parts.h"
#include "app/run.h"
#include "app/toast.h"

namespace app::Reader {
namespace {

Run screen;

void goToAfter(const char* next, Ms wait) {
  screen.after(wait, [=] { goTo(next); });
}

void selectBook(const Book& book, const std::string& folder) {
  folderName = folder;
  bookType = book.bookType;
  bookObjectId = book.objectId;
}

}  // namespace

void openCourseBook() {
  screen.begin();
  auto known = StorymintGlobalDb.rows("SELECT * FROM Books WHERE bookUrl = ?", {course::output});
  if (known.empty()) {
    screen.add(screenBackground());
    toast->show("Requested book not found.", 1000ms);
    return goToAfter("topic_contents_layout", 1000ms);
  }
  const Book book = bookFrom(known.front());
  const auto folder = folderOnDevice(book.objectId);
  if (getBookStatus(book.objectId) == "DOWNLOADED" && folder && getFileSize(readerFilesPath / *folder) > 0) {
    selectBook(book, *folder);
    screen.add(screenBackground("Loading..."));
    return goToAfter("Reader.simple_reader", 100ms);
  }
  bookData = {book};
  awaitedBook = book.objectId;
  screen.add(screenBackground());
  screen.add(picture("Reader/assets/downloading_info.png")).at(centreX, centreY);
  scheduleDownloads(book);
}

void openAwaitedBook() {
  selectBook(bookData.front(), *folderOnDevice(bookData.front().objectId));
  goTo("Reader.simple_reader");
}

void closeReaderOnNetworkError() { goToAfter("topic_contents_layout", 1000ms); }

void leaveCourseBook() {
  screen.end();
  awaitedBook = "";
}

}  // namespace app::Reader
