// The parental gate: a multiplication to solve before actions that a child should not take alone.
#pragma once

#include "app/globals.h"

namespace app {

struct GateLook;  // the differences between the reader's and the creator's gate

class ParentalGate {
 public:
  explicit constexpr ParentalGate(const GateLook& look) : look_(look) {}
  // Shows the gate and runs the action after a right answer: "signupClickBtn", "loginClickBtn" or "publish".
  // The creator's gate also has the actions "MainRegistration" and "feedback". Only a test uses "feedback".
  void initialize(const std::string& action) const;

 private:
  const GateLook& look_;
};

// The functions for the actions "publish" and "feedback". They are empty until the creator's home screen has
// been opened. If the user closes the gate for "feedback" without a right answer, `globalUploadFeedback` is
// called with the mode "cancel".
inline std::function<void()> globalPublish;
inline std::function<void(std::optional<std::string> mode)> globalUploadFeedback;

extern const ParentalGate readerGate, creatorGate;

}  // namespace app
