// The creator's home: a child makes, opens and deletes its books here, and sees what the store says of them.
// The functions are in project_page/: opening.cpp, message.cpp, publishing.cpp, and the screen in page.cpp.
#pragma once

#include "app/fields.h"

namespace app::creator {

// Opens the book `projectName`, whose cover `book` holds, in its workspace; one that may only be looked at in
// its preview. Without such a workspace it stays the current book here.
void openCurrentProject();

// The book that a message is about lies beside it, among stars when it has got far.
struct MessageAbout {
  std::string folder;
  bool isSuccess = false;
};
// A message of several lines, with "/n" between them. With the id of a row of book statistics, its news
// counts as read.
void showMsg(const std::string& message, const std::string& objectId = "none", const MessageAbout& book = {});
std::string joinLines(std::string message, std::string_view between);  // in place of each "/n"

void globalUploadSuccess();  // the store's editors have the book

namespace project_page {

void load();
void create();
void exit();

}  // namespace project_page

}  // namespace app::creator
