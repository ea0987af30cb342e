#include "app/dialogs.h"

#include <array>

#include "app/Reader/parsehandler.h"
#include "app/controls/overlay.h"
#include "app/databases.h"
#include "app/lengths.h"
#include "app/parentalGate.h"
#include "app/parse/parsehandler.h"
#include "app/progress.h"
#include "app/toast.h"

namespace app {
namespace {

enum class Entry { fullname, email, age, username, password, confirm };

struct EntryLook {
  const char* placeholder;
  std::optional<Entry> next;  // next field after Return; nullopt closes the keyboard
  Keyboard keyboard = Keyboard::text;
  std::size_t longest = 0;
};
// Indexed by `Entry`; the same in both halves of the app.
constexpr std::array entries{EntryLook{"Full name", Entry::email, Keyboard::text, longestFullName},
                             EntryLook{"E-mail", Entry::username, Keyboard::email},
                             EntryLook{"Child's age", Entry::password, Keyboard::number},
                             EntryLook{"Username", Entry::password, Keyboard::username},
                             EntryLook{"Password", Entry::confirm},
                             EntryLook{"Confirm password", std::nullopt}};

struct Explanation {
  Entry beside;
  void (*explain)();
};

void explainEmail() {
  alert("Why do we need Email Id?",
        "Your Email Id will be used for the following purposes:  \nSending confirmation email related to "
        "sign-up, reset your password or any specific communication related to your book.",
        {"OK"});
}

}  // namespace

struct DialogLook {
  std::string pictures, closeButton, okButton;
  const ParentalGate& gate;
  double extraHeight;  // of its fields, compared with those of overlays
  std::vector<Entry> signUpEntries;
  std::vector<Explanation> explanations;

  // The open pages and their controls.
  Overlay offers, signUp, signIn, reset, userInfo, rating;
  std::array<Field, entries.size()> fields;  // of the sign-up page, indexed by `Entry`
  Field userName, password, resetEmail;
  std::array<Object, 5> stars;
  int selected = 0;  // number of stars
};

namespace {

DialogLook readerLook{
    .pictures = "Reader/assets/registration/",
    .closeButton = "Reader/assets/close_button.png",
    .okButton = "Reader/assets/ok_button.png",
    .gate = readerGate,
    .extraHeight = 20,
    .signUpEntries = {Entry::fullname, Entry::email, Entry::username, Entry::password, Entry::confirm},
    .explanations = {}};

DialogLook creatorLook{.pictures = "creator/assets/registration/",
                       .closeButton = "creator/assets/close_button.png",
                       .okButton = "creator/assets/ok.png",
                       .gate = creatorGate,
                       .extraHeight = 0,
                       .signUpEntries = {Entry::email, Entry::fullname, Entry::age, Entry::username,
                                         Entry::password, Entry::confirm},
                       .explanations = {{Entry::email, explainEmail}, {Entry::age, explainAge}}};

double fieldHeight(const DialogLook& look) { return fieldStyle("").height + look.extraHeight; }
// The distance between two fields. The labels are part of the pictures, which are drawn for the tallest
// fields.
double rowHeight(const DialogLook& look) { return 60 + look.extraHeight; }

void openPage(Overlay& page, const DialogLook& look, const char* panel) {
  page.open(look.pictures + panel, 0.8);
  page.closeButton(look.closeButton);
}

Field entryField(Overlay& page, const DialogLook& look, double x, double y, double width,
                 const char* placeholder, bool masked = false, Keyboard keyboard = Keyboard::text,
                 std::size_t longest = 0) {
  FieldStyle style = fieldStyle(placeholder, width, longest);
  style.height = fieldHeight(look);
  style.masked = masked;
  style.bold = true;
  style.keyboard = keyboard;
  return page.field(x, y, style);
}

std::string ageGroup(const std::string& typed) {
  auto age = parseNumber(typed);
  if (!age) return "";
  return *age <= 6 ? "<6" : *age <= 9 ? "7-9" : *age <= 12 ? "10-12" : *age <= 16 ? "13-16" : ">16";
}

void register_(DialogLook& look) {
  auto typed = [&](Entry entry) { return look.fields[static_cast<int>(entry)].text(); };
  const std::string fullname = typed(Entry::fullname), email = emailIn(typed(Entry::email)),
                    username = trimmed(typed(Entry::username)), password = typed(Entry::password),
                    again = typed(Entry::confirm);
  if (!validate({{!fullname.empty(), "Please enter fullname"},
                 {!typed(Entry::email).empty(), "Please enter email id"},
                 {!email.empty(), "Email id is not valid"},
                 {!username.empty(), "Please enter username"},
                 {!password.empty(), "Please enter password"},
                 {!again.empty(), "Please confirm Password"},
                 {password == again, "Password Mismatch."}}))
    return;
  startProgressDialog("Signing up ....",
                      toast->bubble("Registering to Jubra N Grow Store. Please wait ...", 3000ms));
  parseHandlerPBF->createUser("global." + username, password, email, fullname, "Student",
                              ageGroup(typed(Entry::age)), "", gAppGlobalData);
}

void logIn(DialogLook& look) {
  const std::string username = trimmed(look.userName.text()), password = look.password.text();
  if (!validate({{!username.empty(), "Username cannot be empty."},
                 {!password.empty(), "Password cannot be empty."}}))
    return;
  startProgressDialog("Logging in ...", toast->bubble("Signing In to Jubra N Grow Store ...", 3000ms));
  parseHandlerPBF->loginUser("global." + username, password, "Student", gAppGlobalData);
}

void resetPassword(DialogLook& look) {
  const std::string typed = look.resetEmail.text(), email = emailIn(typed);
  if (!validate({{!typed.empty(), "Email id cannot be empty."}, {!email.empty(), "Invalid Email id."}},
                3000ms))
    return;
  startProgressDialog("Resetting password....");
  parseHandlerPBF->requestPasswordReset(email);
}

void rate(DialogLook& look) {
  if (look.selected == 0) {
    toast->show("Please select the stars to rate this book.", 3000ms);
    return;
  }
  toast->show("Thanks for rating this book.", 3000ms);
  updateDatabase("MyLibrary", "true", bookObjectId, "isBookRated");
  parseHandler->doRating(bookObjectId, look.selected);
  look.rating.remove();
  if (closeReaderFromRatingPage) closeReaderFromRatingPage();
}

}  // namespace

const Dialogs readerDialogs{readerLook}, creatorDialogs{creatorLook};

void Dialogs::showOffersPage() const {
  openPage(look_.offers, look_, "features_page.png");
  look_.offers.button(look_.pictures + "register_button.png", 402, 516,
                      [this] { look_.gate.initialize("signupClickBtn"); });
  look_.offers.button(look_.pictures + "login_button1.png", 622, 516,
                      [this] { look_.gate.initialize("loginClickBtn"); });
}
void Dialogs::removeOffersPage() const { look_.offers.remove(); }

void Dialogs::showRegistrationPage() const {
  openPage(look_.signUp, look_, "register_page.png");
  double y = 138;
  for (Entry entry : look_.signUpEntries) {
    auto& [placeholder, next, keyboard, longest] = entries[static_cast<int>(entry)];
    Field& field = look_.fields[static_cast<int>(entry)];
    field = entryField(look_.signUp, look_, 630, y, 320, placeholder,
                       entry == Entry::password || entry == Entry::confirm, keyboard, longest);
    field.onInput([this, next](Input input) {
      if (input != Input::submitted) return;
      if (next)
        look_.fields[static_cast<int>(*next)].focus();
      else
        endTyping();
    });
    for (auto& explanation : look_.explanations)
      if (explanation.beside == entry)
        look_.signUp.button(look_.pictures + "info.png", 826, y, explanation.explain);
    y += rowHeight(look_) + 9;
  }
  look_.signUp.button(look_.pictures + "signup_button.png", 512, 606, [this] { register_(look_); });
}
void Dialogs::removeRegistrationPage() const { look_.signUp.remove(); }

void Dialogs::showLoginPage() const {
  openPage(look_.signIn, look_, "login_page.png");
  look_.userName = entryField(look_.signIn, look_, 610, 252, 300, "Username", false, Keyboard::username);
  look_.password = entryField(look_.signIn, look_, 610, 252 + rowHeight(look_) + 12, 300, "Password", true);
  look_.userName.onInput([this](Input input) {
    if (input == Input::submitted) look_.password.focus();
  });
  look_.signIn.button(look_.pictures + "login_button.png", 622, 490, [this] { logIn(look_); });
  look_.signIn.button(look_.pictures + "reset_password_btn.png", 402, 490, [this] {
    removeLoginPage();
    showResetPasswordPage();
  });
}
void Dialogs::removeLoginPage() const { look_.signIn.remove(); }

void Dialogs::showResetPasswordPage() const {
  openPage(look_.reset, look_, "reset_password_page.png");
  look_.resetEmail = entryField(look_.reset, look_, 600, 318, 320, "E-mail", false, Keyboard::email);
  look_.reset.button(look_.okButton, 512, 452, [this] { resetPassword(look_); });
}
void Dialogs::removeResetPasswordPage() const { look_.reset.remove(); }

void Dialogs::showUserInfoPage() const { openPage(look_.userInfo, look_, "user_stat_page.png"); }
void Dialogs::removeUserInfoPage() const { look_.userInfo.remove(); }

void Dialogs::showRatingPage() const {
  openPage(look_.rating, look_, "rate_page.png");
  look_.selected = 0;
  for (int i = 0; i < 5; ++i) {
    const double x = centreX + 96 * (i - 2), y = 330;
    look_.rating.button(look_.pictures + "empty_star.png", x, y, [this, i] {
      look_.selected = i + 1;
      for (int star = 0; star < 5; ++star) look_.stars[star].visible(star <= i);
    });
    look_.stars[i] = look_.rating.picture("Reader/assets/star.png", x, y).hide();
  }
  look_.rating.button(look_.pictures + "rate.png", 512, 462, [this] { rate(look_); });
}
void Dialogs::removeRatingPage() const { look_.rating.remove(); }
bool Dialogs::asksForRating() const { return look_.rating.shown(); }

}  // namespace app
