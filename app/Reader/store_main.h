// The store page: shows eight books at a time from the list that was chosen on the home screen. If a
// course has opened the library for a single book, this book opens instead.
#pragma once

#include "app/Reader/ReaderMain.h"

namespace app::Reader {

// ---- Reactions to downloads and changed books ----
void showStorePage();  // redraws the page after its books have changed
void showCover(const Book& book);
void showDownloadedBooks();               // marks the downloaded books on the page
void refreshAppDetails();                 // updates the download status on the details page
void updateAppDetails(const Book& book);  // with the store's latest record
void openAwaitedBook();
void closeReaderOnNetworkError();  // back to the course

namespace store_main {

void load();
void create();
void exit();

}  // namespace store_main

}  // namespace app::Reader
