// What the parts of the project manager share.
#pragma once

#include "app/controls/overlay.h"
#include "app/controls/table.h"
#include "app/creator/files.h"
#include "app/creator/project_page.h"

namespace app::creator {

inline const std::string notAvailable = "This book is not available at this moment, try after sometime..";

// ---- The main page (page.cpp) ----
// It goes up out of view while a list or the title page is shown.
void showMainPage(bool show, Ms time = 0ms);
Group mainPageGroup();         // for what stands and goes with it
void refreshProjectButtons();  // after the current book has changed
void closeCurrentBook();       // none is current then
bool isCurrent();

// ---- Opening a book (opening.cpp) ----

// The current book as its files say it: what the child left without saving is still in the model. False: it
// can't be read, and the child knows.
bool readAsSaved();

// ---- Deleting one (titles.cpp) ----
inline const std::string couldNotDelete = "Some files could not be deleted. Please try again.";
void deleteCurrentBook();  // asks first: all of it, or only its voice recordings

// ---- The list of books (list.cpp) ----
// It comes up where a child may still be tapping what opened it: its rows wait until the finger has
// rested.
void waitForRest();
std::function<void()> onceRested(std::function<void()> act);

void showBookList();
void removeBookList();
void readNews(const std::string& objectId);  // takes away its badge

// ---- What the store's editors say (rating.cpp) ----
// `editorRating`: {"EditorRating": [{criteria, rating, comments}]}, as the store's editors write it.
void showEditorRating(const std::string& editorRating, const std::string& bookName);
void removeEditorRating();

// ---- New books (title_page.cpp) ----
void startNewBook();
void showTitlePage(bool ofCopy = false);
void removeTitlePage();
// For a project that is none yet. One called like a layout file would hold two files of one name.
std::string freeFolder(const std::string& title);

// ---- Templates (templates.cpp) ----
// A course item to work on: its template, which stays as it is, and the child's copies of it.
void showTemplateList();
void removeTemplateList();
bool copyTemplate(const std::string& title, const std::string& penName);  // false: there was no room

Listener scrollByKeys(const Table& list);  // the desktop build's arrow keys

void removeMessage();  // message.cpp

// ---- Publishing (publishing.cpp) ----

inline constexpr auto publishingIsClosed =
    "This feature is temporarily disabled. However, you can take the snapshot of the pages in the 'Preview "
    "mode' and "
    "share with your friends & family.";
void startPublishing();      // says so, where this device has no such door
void showPublishingRules();  // and then the form and the summary
void publishBook();
void removePublishing();

// ---- What no control leads to at present (sharing.cpp, account.cpp) ----

void createSharePage();
void removeSharePage();
void packBook(const std::string& shareMode);  // "print", "eBook", "publish", "hardcopy" or "publishing"
bool isBeingSent();                           // a book is on its way already, and the child is told to wait

void createUserSignupBtnCreatorCreator();              // a button to sign up, or who is signed in
void uploadFeedback(std::optional<std::string> mode);  // as the gate asks for it
void globalFeedbackResponce();                         // the message has arrived: closes its pages

}  // namespace app::creator
