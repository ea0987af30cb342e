// A submitted book that an editor or a reviewer has opened. They change a copy of it in the folder "Review/".
// The child remains the book's author: the author's data comes from the copy, not from the signed-in user.
#pragma once

#include "app/creator/files.h"

namespace app::creator {

// ---- The copy (reviewer_creator/files.cpp) ----

// Reads the details of the copy into `book`; missing ones get their defaults. Returns false if the book file
// is missing or damaged; then nothing can be saved.
bool readReviewBookDetails();

// Loads the copy's pages and its plot from the story machine. Some book files also contain a rating with
// stars, which is loaded, too. Returns false if the pages are missing or damaged; then only the details can
// be saved.
bool loadReviewProjectFiles();

// Serializes the copy, after filling in missing details in `book`.
ProjectTexts createReviewStringToPublish();

// Saves the copy. Returns false, with the files unchanged, if there is no copy or writing fails. Deletes the
// archive and the cover for the store if they show an older state of the book.
[[nodiscard]] bool writeAllReviewFiles();

// The form with the details, ready-made letters to the author, and the button that opens the pages
// (reviewer_creator/form.cpp).
namespace reviewer_creator {

void load();
void create();
void exit();

}  // namespace reviewer_creator

}  // namespace app::creator
