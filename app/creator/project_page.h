// The creator's home screen: a child creates, opens and deletes books here, and sees what the store says
// about them. Its code is in the folder project_page/.
#pragma once

#include "app/globals.h"

namespace app::creator {

// Opens the current book in its workspace, or in its preview if it is read-only. `projectName` and `book`
// have to be set. If the book can't be opened, the child gets a message.
void openCurrentProject();

// The book that a message is about. Its cover is shown beside the message, on success with stars.
struct MessageAbout {
  std::string folder;
  bool isSuccess = false;
};
// Shows a message. "/n" separates its lines. The store can send a message about a book. To mark this message
// as read, pass the `objectId` of the book's statistics (`BookStats`).
void showMsg(const std::string& message, const std::string& objectId = "none", const MessageAbout& book = {});
std::string joinLines(std::string message, std::string_view between);  // replaces each "/n" by `between`

void globalUploadSuccess();  // closes the page for publishing and plays applause, after a submission

namespace project_page {

void load();
void create();
void exit();

}  // namespace project_page

}  // namespace app::creator
