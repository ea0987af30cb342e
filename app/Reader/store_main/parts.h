// Declarations shared by the files of the store page.
#pragma once

#include "app/Reader/store_main.h"

namespace app::Reader {

inline bool isStorePageOpen = false;
void clearStorePage();

// ---- The shelves (grid.cpp) ----
inline Group gridviewGroup;
void createGridView();  // shows `bookData`
void removeGridViewItems();
// Returns the text, shortened with "…" if it needs more than this number of lines.
std::string shortened(std::string words, const TextStyle& style, int lines);

// ---- A book's details (details.cpp) ----
void showAppDetails(const Book& book);
void removeAppDetails();
void closeAppDetails();  // like the close button: also updates the shelves after a book was deleted
bool isAppDetailsPageOpen();
void openShownBook();    // like the open button
inline Object helpPage;  // shown before some books open

// ---- A course's book (course_book.cpp) ----
void openCourseBook();
void leaveCourseBook();

}  // namespace app::Reader
