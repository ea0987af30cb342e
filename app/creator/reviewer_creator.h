// A submitted book that an editor or a reviewer has opened. Its copy lies under "Review/" and stays its
// author's work: what a save writes of the book comes from the copy, not from whoever is signed in.
#pragma once

#include "app/creator/files.h"

namespace app::creator {

// ---- The copy (reviewer_creator/files.cpp) ----

// What the copy's book file says, into `book`; everything else there gets its default. False: there is none,
// and nothing can be saved.
bool readReviewBookDetails();

// The copy's pages into the model, and its own plot and rating to where the writer looks for them. False: a
// file is missing or damaged; the model is empty, and nothing can be saved.
bool loadReviewProjectFiles();

// `book` keeps what was typed; the files get what an attribute can hold.
ProjectTexts createReviewStringToPublish();

// False: there is no copy here, or the disk did not let it, and the files are as before. The package for the
// store goes when it would show the book as it was.
[[nodiscard]] bool writeAllReviewFiles();

// The form with the details, the letters to the author, and the way to the pages (reviewer_creator/form.cpp).
namespace reviewer_creator {

void load();
void create();
void exit();

}  // namespace reviewer_creator

}  // namespace app::creator
