// Messages from users to the service and back. The account page and the creator's own account page both show
// them, each with its own texts.
#pragma once

#include "app/controls/overlay.h"

namespace app::feedback {

// ---- From the service ----

// Returns the service's latest message and marks it as read, or returns `welcome` if there is none.
std::string readMessageToUser(const std::string& welcome);

// Splits a message into its lines. The service marks line breaks with the two characters "/n".
std::vector<std::string> lines(const std::string& text);

struct Area {
  double left, top, width, height, lineWidth;
};
void showMessage(const Overlay& page, const std::string& message, const Area& area);

// ---- To the service ----

struct Form {
  const char *nothingTyped, *beingSent;  // messages for these two cases
  void (*messageSent)();                 // closes the form, and possibly the page behind it
};
void open(const Form& form);
void remove();
void send();          // sends the typed text
void resumeTyping();  // gives the focus back to the text field after something has covered the form
void messageSent();   // closes the form; call when the service has received the message
void sendingFailed(const std::string& why);  // shows the reason and enables Submit again

// Decides who owns the old message file; call after a sign-in. All accounts of a device once shared this
// file, and it doesn't say who wrote what. The signed-in user gets the file if there is no other account on
// the device, or if it holds no messages yet. Otherwise nobody gets it.
void assignOldMessageFile();
// Moves the messages of a renamed account to its new name. This can change the app-global record, which
// the caller has to save.
void renameMessageFile(const std::string& oldName, const std::string& newName);

}  // namespace app::feedback
