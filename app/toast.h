// Message bubbles near the lower edge of the screen, or at the upper one where they would hide a button. They
// belong to no screen and stay over the next one. And the words for a device that is full.
#pragma once

#include "app/fields.h"

namespace app {

class Toasts {
 public:
  explicit constexpr Toasts(double height) : height_(height) {}
  // Shown at once. With a time it leaves by itself, counted from now; without one it stays until `destroy`.
  void show(const std::string& text, std::optional<Ms> time = {}) const { bubble(text, time); }
  // The same, for who may take it away earlier.
  Group bubble(const std::string& text, std::optional<Ms> time = {}) const;
  // For what comes several times in a row. Only the newest message is seen, so each says again what those
  // before it have said, as long as they stand and there is room.
  void showToo(const std::string& text, Ms time) const;
  // In place of the last one that came this way: for buttons that are touched quickly.
  void showInstead(const std::string& text, Ms time) const;
  void destroy(Group bubble) const;

 private:
  double height_;  // a fraction of the screen's
};

inline constexpr Toasts generalToast{0.92}, creatorToast{0.9};

// What the user can do when nothing can be saved: "Please free some space on this device and try again."
std::string makeRoom(const std::string& then = "try again.");
// Why a file hasn't come: `otherwise`, unless it is this device that had no room for it.
std::string whyNotFetched(const HttpAnswer& answer, const std::string& otherwise);
// Why a voice isn't kept.
std::string whyNotRecorded(const Recording& recording);
inline const std::string startAgain = "start the app again.";

}  // namespace app
