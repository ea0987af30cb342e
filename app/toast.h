// Message bubbles near the lower edge of the screen, or at the upper one where they would hide a button. They
// belong to no screen and stay over the next one.
#pragma once

#include "app/fields.h"

namespace app {

class Toasts {
 public:
  explicit constexpr Toasts(double height) : height_(height) {}
  // Shown at once. With a time it leaves by itself, counted from now; without one it stays until `destroy`.
  Group show(const std::string& text, std::optional<Ms> time = {}) const;
  void destroy(Group bubble) const;

 private:
  double height_;  // a fraction of the screen's
};

inline constexpr Toasts generalToast{0.92}, creatorToast{0.9};

}  // namespace app
