// The grown-up check: a multiplication in front of everything that a child should not do alone.
#pragma once

#include "app/fields.h"

namespace app {

struct GateLook;  // what the reader's and the creator's gate differ in

class ParentalGate {
 public:
  explicit constexpr ParentalGate(const GateLook& look) : look_(look) {}
  // Shows the gate; a right answer runs the action: "signupClickBtn", "loginClickBtn", "publish", "feedback"
  // or "MainRegistration".
  void initialize(const std::string& action) const;

 private:
  const GateLook& look_;
};

// What the creator does after the right answer; empty until its home was open.
inline std::function<void()> globalPublish;
inline std::function<void(std::optional<std::string> mode)> globalUploadFeedback;

extern const ParentalGate readerGate, creatorGate;

}  // namespace app
