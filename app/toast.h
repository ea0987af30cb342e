// Message bubbles at the bottom edge of the screen, which move to the top edge rather than cover a button.
// They belong to no screen and stay when the screen changes. This file also declares the texts for some
// errors, such as a full device.
#pragma once

#include "app/globals.h"

namespace app {

class Toasts {
 public:
  explicit constexpr Toasts(double y) : y_(y) {}
  // Shows a message for the given time. Without a time, the message stays.
  void show(const std::string& text, std::optional<Ms> time = {}) const { bubble(text, time); }
  // Like `show`, but returns the bubble, so that the caller can remove it with `destroy`.
  Group bubble(const std::string& text, std::optional<Ms> time = {}) const;
  // For several messages in a row: with `show`, each of them would hide the previous one. This function shows
  // all of them in one bubble, one below the other. If there is no room, it drops the oldest.
  void showAppended(const std::string& text, Ms time) const;
  // Like `show`, but first removes the last message that this function has shown. For buttons that are
  // touched in quick succession.
  void showInstead(const std::string& text, Ms time) const;
  void destroy(Group bubble) const;

 private:
  double y_;  // centre of the bubbles, as a fraction of the screen height
};

inline constexpr Toasts generalToast{0.92}, creatorToast{0.9};

// Returns what the user can do when nothing can be saved, such as "Please free some space on this device and
// try again." The sentence ends with `then`.
std::string freeSpaceHint(const std::string& then = "try again.");
// Returns why a download has failed: advice if this device is full, otherwise the given text.
std::string downloadErrorText(const HttpResponse& response, const std::string& otherwise);
// Returns why a recording has failed.
std::string recordingErrorText(const Recording& recording);
inline const std::string startAgain = "start the app again.";

}  // namespace app
