// The store page: eight books at a time, of the list that the home has chosen. For a course it opens one
// book.
#pragma once

#include "app/Reader/ReaderMain.h"

namespace app::Reader {

// ---- What happens meanwhile, for whoever is shown ----
void showStorePage();  // the store has answered
void showCover(const Book& book);
void showDownloadedBooks();  // marks them on the page
void refreshAppDetails();    // a download has gone on
void openAwaitedBook();
void closeReaderOnNetworkError();  // back to the course

// Shows for a while the cover of a book that is here; a touch on it leads to the book's details. False: there
// is none to show.
bool offerBook();

namespace store_main {

void load();
void create();
void exit();

}  // namespace store_main

}  // namespace app::Reader
