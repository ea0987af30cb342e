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
  std::size_t maxLength = 0;
};
// Indexed by `Entry`; the same for the reader and the creator.
constexpr std::array entries{EntryLook{"Full name", Entry::email, Keyboard::text, maxFullNameLength},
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

struct DialogPages {
  std::string pictures, closeButton, okButton;
  const ParentalGate& gate;
  double extraFieldHeight;  // added to the usual height of entry fields
  std::vector<Entry> signUpEntries;
  std::vector<Explanation> explanations;

  // The open pages and their controls.
  Overlay offers, signUp, signIn, reset, userInfo, rating;
  std::array<Field, entries.size()> fields;  // of the sign-up page, indexed by `Entry`
  Field userName, password, resetEmail;
  std::array<Object, 5> stars;
  int selectedStars = 0;
};

namespace {

DialogPages readerPages{
    .pictures = "Reader/assets/registration/",
    .closeButton = "Reader/assets/close_button.png",
    .okButton = "Reader/assets/ok_button.png",
    .gate = readerGate,
    .extraFieldHeight = 20,
    .signUpEntries = {Entry::fullname, Entry::email, Entry::username, Entry::password, Entry::confirm},
    .explanations = {}};

DialogPages creatorPages{.pictures = "creator/assets/registration/",
                         .closeButton = "creator/assets/close_button.png",
                         .okButton = "creator/assets/ok.png",
                         .gate = creatorGate,
                         .extraFieldHeight = 0,
                         .signUpEntries = {Entry::email, Entry::fullname, Entry::age, Entry::username,
                                           Entry::password, Entry::confirm},
                         .explanations = {{Entry::email, explainEmail}, {Entry::age, explainAge}}};

// The height reserved for an entry field, without the gap below it. It has to match the panel's picture,
// which contains a label for each field. So it is the same on all platforms, even where the fields are less
// high.
double rowHeight(const DialogPages& pages) { return 60 + pages.extraFieldHeight; }

void openPage(Overlay& page, const DialogPages& pages, const char* panel) {
  page.open(pages.pictures + panel, 0.8);
  page.closeButton(pages.closeButton);
}

Field entryField(Overlay& page, const DialogPages& pages, Entry entry, double x, double y, double width) {
  const EntryLook& look = entries[static_cast<int>(entry)];
  FieldStyle style = fieldStyle(look.placeholder, width, look.maxLength);
  style.height += pages.extraFieldHeight;
  style.masked = entry == Entry::password || entry == Entry::confirm;
  style.bold = true;
  style.keyboard = look.keyboard;
  return page.field(x, y, style);
}

std::string ageGroup(const std::string& typed) {
  auto age = parseNumber(typed);
  if (!age) return "";
  return *age <= 6 ? "<6" : *age <= 9 ? "7-9" : *age <= 12 ? "10-12" : *age <= 16 ? "13-16" : ">16";
}

void register_(DialogPages& pages) {
  auto typed = [&](Entry entry) { return pages.fields[static_cast<int>(entry)].text(); };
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

void logIn(DialogPages& pages) {
  const std::string username = trimmed(pages.userName.text()), password = pages.password.text();
  if (!validate({{!username.empty(), "Username cannot be empty."},
                 {!password.empty(), "Password cannot be empty."}}))
    return;
  startProgressDialog("Logging in ...", toast->bubble("Signing In to Jubra N Grow Store ...", 3000ms));
  parseHandlerPBF->loginUser("global." + username, password, "Student", gAppGlobalData);
}

void resetPassword(DialogPages& pages) {
  const std::string typed = pages.resetEmail.text(), email = emailIn(typed);
  if (!validate({{!typed.empty(), "Email id cannot be empty."}, {!email.empty(), "Invalid Email id."}},
                3000ms))
    return;
  startProgressDialog("Resetting password....");
  parseHandlerPBF->requestPasswordReset(email);
}

void rate(DialogPages& pages) {
  if (pages.selectedStars == 0) {
    toast->show("Please select the stars to rate this book.", 3000ms);
    return;
  }
  toast->show("Thanks for rating this book.", 3000ms);
  updateDatabase("MyLibrary", "true", bookObjectId, "isBookRated");
  parseHandler->doRating(bookObjectId, pages.selectedStars);
  pages.rating.remove();
  if (closeReaderFromRatingPage) closeReaderFromRatingPage();
}

}  // namespace

const Dialogs readerDialogs{readerPages}, creatorDialogs{creatorPages};

void Dialogs::showOffersPage() const {
  openPage(pages_.offers, pages_, "features_page.png");
  pages_.offers.button(pages_.pictures + "register_button.png", 402, 516,
                       [this] { pages_.gate.initialize("signupClickBtn"); });
  pages_.offers.button(pages_.pictures + "login_button1.png", 622, 516,
                       [this] { pages_.gate.initialize("loginClickBtn"); });
}
void Dialogs::removeOffersPage() const { pages_.offers.remove(); }

void Dialogs::showRegistrationPage() const {
  openPage(pages_.signUp, pages_, "register_page.png");
  double y = 138;
  for (Entry entry : pages_.signUpEntries) {
    Field& field = pages_.fields[static_cast<int>(entry)];
    field = entryField(pages_.signUp, pages_, entry, 630, y, 320);
    field.onInput([this, next = entries[static_cast<int>(entry)].next](Input input) {
      if (input != Input::submitted) return;
      if (next)
        pages_.fields[static_cast<int>(*next)].focus();
      else
        endTyping();
    });
    for (auto& explanation : pages_.explanations)
      if (explanation.beside == entry)
        pages_.signUp.button(pages_.pictures + "info.png", 826, y, explanation.explain);
    y += rowHeight(pages_) + 9;
  }
  pages_.signUp.button(pages_.pictures + "signup_button.png", 512, 606, [this] { register_(pages_); });
}
void Dialogs::removeRegistrationPage() const { pages_.signUp.remove(); }

void Dialogs::showLoginPage() const {
  openPage(pages_.signIn, pages_, "login_page.png");
  pages_.userName = entryField(pages_.signIn, pages_, Entry::username, 610, 252, 300);
  pages_.password =
      entryField(pages_.signIn, pages_, Entry::password, 610, 252 + rowHeight(pages_) + 12, 300);
  pages_.userName.onInput([this](Input input) {
    if (input == Input::submitted) pages_.password.focus();
  });
  pages_.signIn.button(pages_.pictures + "login_button.png", 622, 490, [this] { logIn(pages_); });
  pages_.signIn.button(pages_.pictures + "reset_password_btn.png", 402, 490, [this] {
    removeLoginPage();
    showResetPasswordPage();
  });
}
void Dialogs::removeLoginPage() const { pages_.signIn.remove(); }

void Dialogs::showResetPasswordPage() const {
  openPage(pages_.reset, pages_, "reset_password_page.png");
  pages_.resetEmail = entryField(pages_.reset, pages_, Entry::email, 600, 318, 320);
  pages_.reset.button(pages_.okButton, 512, 452, [this] { resetPassword(pages_); });
}
void Dialogs::removeResetPasswordPage() const { pages_.reset.remove(); }

void Dialogs::showUserInfoPage() const { openPage(pages_.userInfo, pages_, "user_stat_page.png"); }
void Dialogs::removeUserInfoPage() const { pages_.userInfo.remove(); }

void Dialogs::showRatingPage() const {
  openPage(pages_.rating, pages_, "rate_page.png");
  pages_.selectedStars = 0;
  for (int i = 0; i < 5; ++i) {
    const double x = centreX + 96 * (i - 2), y = 330;
    pages_.rating.button(pages_.pictures + "empty_star.png", x, y, [this, i] {
      pages_.selectedStars = i + 1;
      for (int star = 0; star < 5; ++star) pages_.stars[star].visible(star <= i);
    });
    pages_.stars[i] = pages_.rating.picture("Reader/assets/star.png", x, y).hide();
  }
  pages_.rating.button(pages_.pictures + "rate.png", 512, 462, [this] { rate(pages_); });
}
void Dialogs::removeRatingPage() const { pages_.rating.remove(); }
bool Dialogs::asksForRating() const { return pages_.rating.shown(); }

}  // namespace app
