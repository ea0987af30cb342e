// What every overlay and dialog over a screen is made of: a dark layer that swallows touches, a panel whose
// picture carries title and labels, and the controls on it. Places are canvas units.
#pragma once

#include "app/controls/choice.h"

namespace app {

class Overlay {
 public:
  // `lift`: where its buttons let a finger go.
  Overlay() = default;
  explicit Overlay(Lift lift) : lift_(lift) {}

  // Built on top of whatever is shown; what this overlay showed before goes.
  Object open(const Path& panel, double shade = 0.7);
  // A picture that was fetched, as large as leaves its close button on the screen. One that can't be loaded
  // isn't shown.
  Object openPoster(const Path& file);
  void remove();  // twice is safe
  bool shown() const { return group_.exists(); }

  Object picture(const Path& file, double x, double y);
  Object button(const Path& file, double x, double y, std::function<void()> act);
  Object closeButton(const Path& file = "Reader/assets/close_button.png", double fromRight = 40,
                     double fromTop = 45,
                     std::function<void()> act = {});  // without `act` it removes the overlay
  Text text(const std::string& words, double x, double y, TextStyle style);
  Field field(double x, double y, FieldStyle style);  // in the height and letters of this device
  Choice choice(const ChoiceStyle& style, const std::string& first, const std::vector<std::string>& rows,
                std::function<void(int row)> chosen = {});
  Group group() const { return group_; }

 protected:
  std::function<void()> closes_;  // as by its close button; the back key does it, too

 private:
  bool hear(const Key& key);
  bool isBackDown_ = false;
  Lift lift_ = onIt;
  Group group_;
  Object panel_;
  Listener keys_;
};

void closeOverlays();  // all that are open

// Wider letters' room on some devices: 60 units high with letters of 21, or 40 with 25.
FieldStyle fieldStyle(const std::string& placeholder, double width = 200, std::size_t longest = 0);

// What a form asks of its fields, in order: the first test that fails shows its message, and the control does
// nothing more.
struct Test {
  bool passed;
  const char* message;
};
bool pass(std::initializer_list<Test> tests, Ms time = 2000ms);

void explainAge();  // to parents: why a child's age is asked for

// An individual account's name as its user knows it: without "global.".
std::string withoutPrefix(const std::string& username);

// The e-mail address that stands somewhere in the text, or "": blanks and more come along when people type.
std::string emailIn(std::string_view text);

// Without the blanks around it: keyboards add one behind a word, and nobody sees it.
std::string trimmed(std::string_view text);

}  // namespace app
