// The creator's home screen: a child creates, opens and deletes books here, and sees what the store says
// about them. Implemented in project_page/: opening.cpp, message.cpp, publishing.cpp, page.cpp.
#pragma once

#include "app/globals.h"

namespace app::creator {

// Opens the book `projectName`, with its details in `book`, in its workspace, or in its preview if it is
// read-only. If its pages can't be loaded, a child's own book stays the current one on this screen, and a
// course's book is closed.
void openCurrentProject();

// The book that a message is about. Its cover is shown beside the message, on success with stars.
struct MessageAbout {
  std::string folder;
  bool isSuccess = false;
};
// Shows a message. "/n" separates its lines. `objectId`: the book statistics whose message then counts as
// read.
void showMsg(const std::string& message, const std::string& objectId = "none", const MessageAbout& book = {});
std::string joinLines(std::string message, std::string_view between);  // replaces each "/n"

void globalUploadSuccess();  // closes the page with applause when a book has been submitted

namespace project_page {

void load();
void create();
void exit();

}  // namespace project_page

}  // namespace app::creator
