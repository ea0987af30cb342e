// Messages between users and the administrators of the services. The account page uses this file. So does
// the creator's own account page, which no screen opens at present. Each page has its own texts.
#pragma once

#include "app/controls/overlay.h"

namespace app::feedback {

// ---- From the administrators ----

// Returns the administrators' latest message to the user and marks it as read. If there is none, returns
// `welcome`.
std::string readMessageToUser(const std::string& welcome);

// Splits a message into its lines. Administrators type the two characters "/n" for a line break.
std::vector<std::string> lines(const std::string& text);

struct Area {
  double left, top, width, height, lineWidth;
};
void showMessage(const Overlay& page, const std::string& message, const Area& area);

// ---- To the administrators ----

struct Form {
  const char *nothingTyped, *beingSent;  // messages for these two cases
  void (*messageSent)();                 // closes the form, and possibly the page behind it
};
void open(const Form& form);
void remove();
void send();          // sends the typed text
void resumeTyping();  // gives the focus back to the text field after something has covered the form
void messageSent();   // closes the form; call when the services have received the message
void sendingFailed(const std::string& why);  // shows the reason and enables Submit again

// Decides who owns the old message file; call after a sign-in. All accounts of a device once shared this
// file, and it doesn't say who wrote what. The signed-in user gets the file if there is no other account on
// the device. Otherwise nobody gets it.
void assignOldMessageFile();
// Moves the messages of a renamed account to its new name. This can change the app-global record, which
// the caller has to save.
void renameMessageFile(const std::string& oldName, const std::string& newName);

}  // namespace app::feedback
