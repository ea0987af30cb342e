// The creator's home: a child makes, opens and deletes its books here, and sees what the store says of them.
#pragma once

#include "app/creator/project.h"

namespace app::creator {

// ---- For other screens (in project_page/: opening.cpp, message.cpp, publishing.cpp, titles.cpp) ----

// Opens the book `projectName`, whose cover `book` holds, in its workspace; one that may only be looked at in
// its preview. Without such a workspace it stays the current book here.
void openCurrentProject();
void enterBook();  // the open project's workspace; or its preview, when it may only be looked at

// Removes the pictures of the child's own that neither the open project nor its saved files show any more.
void cleanUpExtraImage();

// A message of several lines, with "/n" between them. With the id of a row of book statistics, its news
// counts as read.
void showMsg(const std::string& message, const std::string& objectId = "none");

void globalUploadSuccess();  // the store's editors have the book

void globalDelete(const std::string& kind);  // "book", or "audio": only its voice recordings

// ---- The books on this device (titles.cpp) ----

struct KnownBook {
  std::string folder;
  BookDetails details;
};
std::vector<KnownBook> booksIn(const std::string& folder);  // "Project/anna/"; by their names
inline std::vector<KnownBook> knownBooks;                   // of `toplevelPath`, as last looked for
void findAllBooksTitle();
bool isCompetitionTemplatePresent(const std::string& address);  // among the user's books

namespace project_page {  // page.cpp

void load();
void create();
void exit();

}  // namespace project_page

}  // namespace app::creator
