// The one book that a course asks for: it opens at once, or as soon as it is here.
#include "app/Reader/sky.h"
#include "app/Reader/store_main/parts.h"
#include "app/run.h"
#include "app/toast.h"

namespace app::Reader {
namespace {

Run screen;

void leaveFor(const char* next, Ms wait) {
  screen.after(wait, [=] { goTo(next); });
}

void choose(const Book& book, const std::string& folder) {
  folderName = folder;
  bookType = book.bookType;
  bookObjectId = book.objectId;
}

}  // namespace

void openCourseBook() {
  screen.begin();
  auto known = StorymintGlobalDb.rows("SELECT * FROM Books WHERE bookUrl = ?", {course::output});
  if (known.empty()) {
    screen.add(sky());
    toast->show("Requested book not found.", 1000ms);
    return leaveFor("topic_contents_layout", 1000ms);
  }
  const Book book = bookFrom(known.front());
  const auto folder = folderOnDevice(book.objectId);
  if (getBookStatus(book.objectId) == "DOWNLOADED" && folder && getFileSize(readerFilesPath / *folder) > 0) {
    choose(book, *folder);
    screen.add(sky("Loading..."));
    return leaveFor("Reader.simple_reader", 100ms);
  }
  bookData = {book};
  awaitedBook = book.objectId;
  screen.add(sky());
  screen.add(picture("Reader/assets/downloading_info.png")).at(centreX, centreY);
  scheduleDownloads(book);
}

void openAwaitedBook() {
  choose(bookData.front(), *folderOnDevice(bookData.front().objectId));
  goTo("Reader.simple_reader");
}

void closeReaderOnNetworkError() { leaveFor("topic_contents_layout", 1000ms); }

void leaveCourseBook() {
  screen.end();
  awaitedBook = "";
}

}  // namespace app::Reader
