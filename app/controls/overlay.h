// An overlay or dialog: a dark layer that blocks touches, a panel whose picture includes title and labels,
// and the controls on it. Positions are in canvas units.
#pragma once

#include "app/controls/drop_down.h"

namespace app {

class Overlay {
 public:
  Overlay() = default;
  // `lift`: where the finger may be lifted for a button to act.
  explicit Overlay(Lift lift) : lift_(lift) {}

  // Opens above everything else. Removes what this overlay showed before.
  Object open(const Path& panel, double shade = 0.7);
  // Shows a downloaded picture, scaled so that its close button stays on the screen. Shows nothing if the
  // picture can't be loaded.
  Object openPoster(const Path& file);
  void remove();  // may be called twice
  bool shown() const { return group_.exists(); }

  Object picture(const Path& file, double x, double y);
  Object button(const Path& file, double x, double y, std::function<void()> act);
  Object closeButton(const Path& file = "Reader/assets/close_button.png", double fromRight = 40,
                     double fromTop = 45, std::function<void()> act = {});  // default: removes the overlay
  Text text(const std::string& words, double x, double y, TextStyle style);
  // Adds an entry field. The Return key only hides the keyboard, unless the caller sets another `onInput`.
  Field field(double x, double y, FieldStyle style);
  DropDown dropDown(const DropDownStyle& style, const std::string& first,
                    const std::vector<std::string>& rows, std::function<void(int row)> chosen = {});
  Group group() const { return group_; }

 protected:
  std::function<void()> closeAction_;  // action of the close button, also for the back key

 private:
  bool handleKey(const Key& key);
  bool isBackDown_ = false;
  Lift lift_ = onTarget;
  Group group_;
  Object panel_;
  Listener keys_;
};

void closeOverlays();

// Returns the style of entry fields: 60 units high with text size 21 on Android, otherwise 40 with 25.
FieldStyle fieldStyle(const std::string& placeholder, double width = 200, std::size_t maxLength = 0);

// A check of a form. `validate` shows the message of the first check that fails, and returns false.
struct FieldCheck {
  bool passed;
  const char* message;
};
bool validate(std::initializer_list<FieldCheck> checks, Ms time = 2000ms);

void explainAge();  // tells parents why the child's age is asked for

// Returns the name of an individual account without its prefix "global.".
std::string withoutPrefix(const std::string& username);

// Returns the e-mail address in a typed text, or "" if there is none. People often type blanks or other words
// around the address.
std::string emailIn(std::string_view text);

// Removes blanks at both ends: keyboards add one after a word, and users don't see it.
std::string trimmed(std::string_view text);

}  // namespace app
