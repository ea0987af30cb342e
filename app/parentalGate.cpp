#include "app/parentalGate.h"

#include "app/controls/overlay.h"
#include "app/dialogs.h"
#include "app/look.h"
#include "app/registration_handler.h"

namespace app {

struct GateLook {
  int smallestFactor, largestFactor;
  const char *panel, *heading, *close, *ok, *cancel;
  // The account pages behind this gate. This is a reference to the pointer, since the library or the creator
  // sets the pointer later.
  const Dialogs* const& pages;
  bool isCreatorGate;
};

namespace {

const GateLook readerLook{3,
                          9,
                          "Reader/assets/error_page.png",
                          "Reader/assets/text1.png",
                          "Reader/assets/close.png",
                          "Reader/assets/ok_button.png",
                          "Reader/assets/cancel_button.png",
                          registration,
                          false};
const GateLook creatorLook{2,
                           6,
                           "creator/error_page.png",
                           "creator/assets/text1.png",
                           "creator/close.png",
                           "creator/ok_button.png",
                           "creator/cancel_button.png",
                           registrationCreator,
                           true};

void run(const GateLook& look, const std::string& action) {
  if (action == "signupClickBtn" && look.pages) look.pages->showRegistrationPage();
  if (action == "loginClickBtn" && look.pages) look.pages->showLoginPage();
  if (action == "publish" && globalPublish) globalPublish();
  if (look.isCreatorGate && action == "feedback" && globalUploadFeedback) globalUploadFeedback(std::nullopt);
  if (look.isCreatorGate && action == "MainRegistration") registration_handler::showSignInPage();
}

// At most one gate is open, since it blocks all touches.
Overlay page;
Group question;
Text message;
Field answer;

void ask(const GateLook& look, const std::string& action);

void check(const GateLook& look, const std::string& action, int product) {
  if (parseNumber(answer.text()) != product) {
    message.text("Please try again.");
    return ask(look, action);
  }
  run(look, action);
  page.remove();
}

void ask(const GateLook& look, const std::string& action) {
  question.remove();
  question = group().into(page.group());
  int first = 10 * random(1, 5) + random(0, 6), second = random(look.smallestFactor, look.largestFactor);

  constexpr double y = 344, fieldWidth = 110;
  Text sum = text(std::to_string(first) + " x " + std::to_string(second) + "   = ",
                  {.size = 25, .colour = look::ink});
  double leftEdge = centreX - (sum.width() + fieldWidth) / 2;
  sum.anchor(left).at(leftEdge, y).into(question);
  FieldStyle style = fieldStyle("", fieldWidth);
  style.keyboard = Keyboard::number;
  answer = page.field(leftEdge + sum.width(), y, style).anchor(left).into(question);

  picture(look.ok).at(442, 434).into(question).onRelease([=, &look] { check(look, action, first * second); });
}

}  // namespace

constinit const ParentalGate readerGate{readerLook}, creatorGate{creatorLook};

void ParentalGate::initialize(const std::string& action) const {
  page.open(look_.panel);
  page.picture(look_.heading, centreX, 238);
  message = page.text("Please solve this.", centreX, 286, {.size = 25, .colour = look::ink});
  auto close = [isFeedback = look_.isCreatorGate && action == "feedback"] {
    if (isFeedback && globalUploadFeedback) globalUploadFeedback("cancel");
    page.remove();
  };
  page.button(look_.cancel, 582, 434, close);
  page.closeButton(look_.close, 30, 30, close);
  ask(look_, action);
}

}  // namespace app
