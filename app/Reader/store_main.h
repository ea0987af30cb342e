// The store page: shows eight books at a time from the list that was chosen on the home screen. If a
// course has opened the library for a single book, this book opens instead.
#pragma once

#include "app/Reader/ReaderMain.h"

namespace app::Reader {

// ---- Reactions to downloads and changed books ----
void showStorePage();  // redraws the page after its books have changed
void showCover(const Book& book);
void showDownloadedBooks();  // marks the downloaded books on the page
void refreshAppDetails();    // updates the download status on the details page
// Call when the store has sent a new record of a book. If the details page shows this book, the
// buttons on the page use the new record from then on. The page isn't redrawn, so its texts stay as they are.
void updateAppDetails(const Book& book);
void openAwaitedBook();
// Returns to the course that has opened the library. Call when the course's book can't be downloaded.
void closeReaderOnNetworkError();

namespace store_main {

void load();
void create();
void exit();

}  // namespace store_main

}  // namespace app::Reader
