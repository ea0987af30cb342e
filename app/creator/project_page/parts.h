// Shared by the parts of the project page.
#pragma once

#include "app/controls/overlay.h"
#include "app/controls/table.h"
#include "app/creator/files.h"
#include "app/creator/project_page.h"

namespace app::creator {

inline const std::string notAvailable = "This book is not available at this moment, try after sometime..";

// ---- The main page (page.cpp) ----
// The main page is moved out of view while a list or the title page is shown.
void showMainPage(bool show, Ms time = 0ms);
Group mainPageGroup();         // for objects that move with it
void refreshProjectButtons();  // updates the title and the buttons of the current book
void closeCurrentBook();       // afterwards there is no current book
bool hasCurrentBook();

// ---- Opening a book (opening.cpp) ----

// Reads the current book from its files again, because the pages in memory may still contain changes that
// weren't saved. Returns false if the book can't be read, after telling the child.
bool reloadCurrentBook();

// ---- Deleting a book (deleting.cpp) ----
inline const std::string couldNotDelete = "Some files could not be deleted. Please try again.";
void deleteCurrentBook();  // asks first: the whole book, or only its voice recordings

// ---- The list of books (list.cpp) ----
// A list appears where a child may still be tapping the button that opened it. So `debounced`
// actions ignore taps after `startDebounce`, until a second has passed without a tap.
void startDebounce();
std::function<void()> debounced(std::function<void()> act);

void showBookList();
void removeBookList();
void markMessageRead(const std::string& objectId);  // marks the message as read, and removes its badge

// ---- The ratings of the store's editors (rating.cpp) ----
// `editorRating`: {"EditorRating": [{criteria, rating, comments}]}
void showEditorRating(const std::string& editorRating, const std::string& bookName);
void removeEditorRating();

// ---- New books (title_page.cpp) ----
void startNewBook();
void showTitlePage(bool ofCopy = false);
void removeTitlePage();
// Returns an unused folder name for a new project. The book file gets the same name as its folder. So the
// name is never that of another file in the folder, such as "arr": the book file would overwrite it.
std::string freeFolder(const std::string& title);

// ---- Templates (templates.cpp) ----
// The list shows the read-only template of a course's activity, and the child's copies of this template.
void showTemplateList();
void removeTemplateList();
bool copyTemplate(const std::string& title, const std::string& penName);  // false: the child was told why

Listener scrollByKeys(const Table& list);  // arrow keys on the desktop build

void removeMessage();  // closes the window that `showMsg` has opened (message.cpp)

// ---- Publishing (publishing.cpp) ----

inline constexpr auto publishingClosedMessage =
    "This feature is temporarily disabled. However, you can take the snapshot of the pages in the 'Preview "
    "mode' and share with your friends & family.";
void startPublishing();      // shows the rules, or tells that publishing is disabled
void showPublishingRules();  // the form and the summary follow
void publishBook();
void removePublishing();

// ---- Sharing (sharing.cpp), and the account corner (account.cpp) ----

void createSharePage();  // no control opens it at present
void removeSharePage();
void packBook(const std::string& shareMode);  // "print", "eBook", "publish", "hardcopy" or "publishing"
bool tellIfBeingSent();  // returns whether a book is being sent, after telling the child to wait

// Shows a button to sign up, or the signed-in user. No page calls it at present.
void createUserSignupBtnCreatorCreator();
// Called by the parental gate: sends the typed message. With the mode "cancel", the user continues typing.
void uploadFeedback(std::optional<std::string> mode);
void globalFeedbackResponce();  // closes the message form, and the account page behind it

}  // namespace app::creator
