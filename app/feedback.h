// What users write to the service, and what it writes to them. The account page and the creator's own one
// lead there, each with words of its own.
#pragma once

#include "app/controls/overlay.h"

namespace app::feedback {

// ---- From the service ----

// What it wrote last, which counts as read from now on, or `welcome`.
std::string messageToUser(const std::string& welcome);

// The service marks line breaks with the two characters "/n".
std::vector<std::string> lines(const std::string& text);

struct Area {
  double left, top, width, height, lineWidth;
};
void showMessage(const Overlay& page, const std::string& message, const Area& area);

// ---- To the service ----

struct Form {
  const char *nothingTyped, *beingSent;  // what it says then
  void (*arrived)();                     // closes it, and perhaps what led there
};
void open(const Form& form);
void remove();
void send();                           // what is typed there
void goOn();                           // typing, after something else has covered the form
void arrived();                        // the service has the message
void notSent(const std::string& why);  // which is told, and Submit works again

// Somebody is signed in. Before each account had letters of its own, all of a device lay in one file, and
// nobody knows any more whose they are, unless there was only one account.
void findOwnerOfOldLetters();
// The account `before` has another name by now. The caller saves the app-global record.
void takeLetters(const std::string& before, const std::string& now);

}  // namespace app::feedback
