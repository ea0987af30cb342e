// What the parts of the store page share.
#pragma once

#include "app/Reader/store_main.h"

namespace app::Reader {

inline bool isStorePageOpen = false;
void clearStorePage();

// ---- The shelves (grid.cpp) ----
inline Group gridviewGroup;
void createGridView();  // of `bookData`
void removeGridViewItems();
// As many of the words as fit.
std::string shortened(std::string words, const TextStyle& style, int lines);

// ---- A book's details (details.cpp) ----
void showAppDetails(const Book& book);
void removeAppDetails();
void closeAppDetails();  // as by its button: what was deleted leaves the shelves
bool isAppDetailsPageOpen();
void openShownBook();    // as by its button
inline Object helpPage;  // before the first page of a book

// ---- A course's book (course_book.cpp) ----
void openCourseBook();
void leaveCourseBook();

}  // namespace app::Reader
