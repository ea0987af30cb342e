// What the parts of the project manager share.
#pragma once

#include "app/creator/files.h"
#include "app/creator/project_page.h"
#include "app/overlay.h"

namespace app::creator {

inline const std::string notAvailable = "This book is not available at this moment, try after sometime..";

// The main page goes up out of view while a list or the title page is shown.
void showMainPage(bool show, Ms time = 0ms);
void refreshProjectButtons();  // after the current book has changed

void closeCurrentBook();  // none is current then
bool isCurrent();

void enterBook();  // the open project's workspace or preview

void deleteCurrentBook();

void showBookList();
void removeBookList();
void readNews(const std::string& objectId);  // takes away its badge

// `editorRating`: {"EditorRating": [{criteria, rating, comments}]}, as the store's editors write it.
void showEditorRating(const std::string& editorRating, const std::string& bookName);

void startNewBook();
void showTitlePage();
void removeTitlePage();

void removeMessage();

}  // namespace app::creator
