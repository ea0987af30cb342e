// The store page: eight books at a time, of the list that the home has chosen. For a course it opens one
// book.
#pragma once

#include "app/Reader/ReaderMain.h"

namespace app::Reader {

// ---- What happens meanwhile, for whoever is shown ----
void showStorePage();  // anew: other books are on it
void showCover(const Book& book);
void showDownloadedBooks();              // marks them on the page
void refreshAppDetails();                // a download has gone on
void renewAppDetails(const Book& book);  // the store has told what is new about it
void openAwaitedBook();
void closeReaderOnNetworkError();  // back to the course

namespace store_main {

void load();
void create();
void exit();

}  // namespace store_main

}  // namespace app::Reader
