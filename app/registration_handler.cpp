#include "app/registration_handler.h"

#include "app/controls/overlay.h"
#include "app/lengths.h"
#include "app/main.h"
#include "app/parentalGate.h"
#include "app/parse/parsehandler.h"
#include "app/progress.h"
#include "app/toast.h"

namespace app::registration_handler {
namespace {

const std::string folder = "assets/registration/";

FieldStyle masked(FieldStyle style) {
  style.masked = true;
  return style;
}
FieldStyle bold(FieldStyle style) {
  style.bold = true;
  return style;
}
FieldStyle withKeyboard(Keyboard keyboard, FieldStyle style) {
  style.keyboard = keyboard;
  return style;
}

// ---- Signing in ----

Overlay signInPage(anywhere), signUpPage(anywhere), resetPage(anywhere);
Field userNameField, passwordField;

void signIn() {
  std::string name = trimmed(userNameField.text()), password = passwordField.text();
  if (!validate({{!name.empty(), "ERROR - Username cannot be empty."},
                 {!password.empty(), "ERROR - Password cannot be empty."}}))
    return;
  startProgressDialog("Logging in ...");
  parseHandlerPBF->loginUser("global." + name, password, "Student", gAppGlobalData);
}

// ---- A forgotten password ----

Field resetNameField;

void resetPassword() {
  const std::string name = trimmed(resetNameField.text()), email = emailIn(name);
  if (!validate({{!name.empty(), "ERROR - Username cannot be empty."}})) return;
  startProgressDialog("Resetting password....");
  // Users who have forgotten their user name, too, can type their e-mail address instead. The e-mail with the
  // new password also tells them the user name.
  if (email.empty())
    parseHandlerPBF->resetPasswordUser("global." + name, "Student");
  else
    parseHandlerPBF->requestPasswordReset(email);
  resetPage.remove();
}

void showResetPage() {
  resetPage.open(folder + "reset_password_page_global.png");
  resetNameField = resetPage.field(577, 282, withKeyboard(Keyboard::username, fieldStyle("Username", 300)));
  resetPage.button(folder + "reset_password.png", 632, 502, resetPassword);
  resetPage.closeButton("assets/close.png", 50, 50);
}

// ---- Signing up ----

Field fullNameField, emailField, newNameField, newPasswordField;

void signUp() {
  std::string fullname = fullNameField.text(), email = emailIn(emailField.text());
  std::string name = trimmed(newNameField.text()), password = newPasswordField.text();
  if (!validate({{!fullname.empty(), "ERROR - Full name cannot be empty."},
                 {stringDelimiter(fullname, "Others") == true,
                  "ERROR - Full name cannot contain special characters."},
                 {!emailField.text().empty(), "ERROR - Email cannot be empty."},
                 {!email.empty(), "ERROR - Email is not valid"},
                 {!name.empty(), "ERROR - Username cannot be empty."},
                 {stringDelimiter(name, "AlphaNumeric") == true,
                  "ERROR - Username can only have alphabets and numbers."},
                 {!password.empty(), "ERROR - Password cannot be empty."}}))
    return;
  startProgressDialog("Signing up ....");
  parseHandlerPBF->createUser("global." + name, password, email, fullname, "Student", "", "", gAppGlobalData);
}

// ---- A new password ----

Overlay changePage(anywhere);
Field oldField, newField, confirmField;

void changePassword() {
  std::string old = oldField.text(), newPassword = newField.text(), again = confirmField.text();
  if (!validate({{!old.empty(), "ERROR - Old password cannot be empty."},
                 {!newPassword.empty(), "ERROR - New password cannot be empty."},
                 {!again.empty(), "ERROR - Confirm password cannot be empty."},
                 {newPassword == again, "ERROR - New and Confirm password does not match."}}))
    return;
  parseHandlerPBF->changePasswordUser(usersessiondata, old, newPassword);
}

// ---- After an upgrade from an old version of the app: a new password, and the child's age ----

struct AgeGroup {
  const char *shown, *code;
};
constexpr AgeGroup ageGroups[] = {{"Less than 6", "<6"},
                                  {"Less than 9", "7-9"},
                                  {"Less than 12", "10-12"},
                                  {"Less than 16", "13-16"},
                                  {"Greater than 16", ">16"}};

Overlay upgradePage(anywhere);
Field changePassPageNewPasswordInput, changePassPageConfirmPasswordInput, changePassPageSchoolNameInput;
DropDown changePassPageAgeSelectedText;

void buildAgeChoice() {
  std::vector<std::string> rows;
  for (auto& group : ageGroups) rows.push_back(group.shown);
  changePassPageAgeSelectedText = upgradePage.dropDown(
      {.x = centreX + 55, .y = centreY + 240, .width = 350, .listWidth = 244, .listHeight = 210},
      "Select Age", rows);
}

std::string chosenAge() {
  for (auto& group : ageGroups)
    if (changePassPageAgeSelectedText.text() == group.shown) return group.code;
  return "";
}

void changePasswordOnUpgrade(const std::string& username) {
  std::string newPassword = changePassPageNewPasswordInput.text(),
              again = changePassPageConfirmPasswordInput.text();
  std::string age = chosenAge();
  if (!validate({{!newPassword.empty(), "Please enter new password"},
                 {!again.empty(), "Please confirm password"}}) ||
      !validate({{newPassword == again, "Error: Confirm Password should match with new password."}},
                3000ms) ||
      !validate({{!age.empty(), "ERROR - Please select child's age group from the drop-down."}}))
    return;
  toast->show("Please wait..", 2000ms);
  parseHandlerPBF->changePassword(username, newPassword, age, changePassPageSchoolNameInput.text());
}

}  // namespace

void showSignInPage() {
  signInPage.open(folder + "login_page_global.png");
  userNameField = signInPage.field(582, 227, withKeyboard(Keyboard::username, fieldStyle("Username", 330)));
  userNameField.text(withoutPrefix(textAt(gAppGlobalData, "lastloggedinuser")));
  passwordField = signInPage.field(582, 307, masked(fieldStyle("Password", 330)));
  signInPage.button(folder + "reset_password.png", 392, 562, [] {
    removesignInPage();
    showResetPage();
  });
  signInPage.button(folder + "signup.png", 512, 562, [] {
    removesignInPage();
    showSignUpPage();
  });
  signInPage.button(folder + "signin.png", 632, 562, signIn);
  signInPage.closeButton();
}
void removesignInPage() { signInPage.remove(); }

void askToSignInAgain() {
  static bool isAsking = false;
  if (std::exchange(isAsking, true)) return;
  removeUserInfoPage();
  removeChangePasswordPage();
  alert("Please sign in again",
        "You have been signed out. This happens when a name or a password is changed.", {"OK"}, [](int) {
          isAsking = false;
          // On the title page, the sign-in is behind the parental gate.
          if (currentScreen() == "menu")
            creatorGate.initialize("MainRegistration");
          else
            showSignInPage();
        });
}

void showSignUpPage() {
  signUpPage.open(folder + "register_page.png");
  constexpr double x = 642, width = 330;
  fullNameField = signUpPage.field(x, 142, fieldStyle("Full Name", width, maxFullNameLength));
  emailField = signUpPage.field(x, 212, withKeyboard(Keyboard::email, fieldStyle("Email address", width)));
  newNameField = signUpPage.field(x, 282, withKeyboard(Keyboard::username, fieldStyle("Username", width)));
  newPasswordField = signUpPage.field(x, 352, masked(fieldStyle("Password", width)));
  signUpPage.button(folder + "signup.png", 742, 602, signUp).scale(1.1);
  signUpPage.closeButton();
}
void removesignUpPage() { signUpPage.remove(); }

void showChangePasswordPage() {
  changePage.open(folder + "change_password_page.png");
  oldField = changePage.field(607, 252, masked(fieldStyle("Old password", 270)));
  newField = changePage.field(607, 362, masked(fieldStyle("New password", 270)));
  confirmField = changePage.field(607, 458, masked(fieldStyle("Confirm password", 270)));
  changePage.button(folder + "change_password.png", 632, 562, changePassword);
  changePage.closeButton();
}
void removeChangePasswordPage() { changePage.remove(); }

void showChangePasswordPageForUpgrade(const std::string& username) {
  constexpr double x = centreX + 55, width = 350, besideField = x + width / 2 + 30;
  upgradePage.open(folder + "change_password_page_upgrade.png", 0.8);
  const TextStyle letters{.size = 25, .width = width, .colour = grey(0.5), .bold = true};
  upgradePage.text(username, x, 262, shrinkToFit(username, letters, 36));  // on one line
  changePassPageNewPasswordInput = upgradePage.field(x, 342, bold(masked(fieldStyle("New Password", width))));
  changePassPageConfirmPasswordInput =
      upgradePage.field(x, 422, bold(masked(fieldStyle("Confirm Password", width))));
  changePassPageSchoolNameInput = upgradePage.field(x, 502, fieldStyle("School Name, City, Country", width));
  buildAgeChoice();
  upgradePage
      .button(folder + "info.png", besideField, 502,
              [] {
                alert("Why do we need School Name?",
                      "Your child's school name will be used to group all the books created by students of a "
                      "given school.",
                      {"OK"});
              })
      .scale(0.7);
  upgradePage.button(folder + "info.png", besideField + 5, 577, explainAge).scale(0.7);
  upgradePage.button("Reader/assets/ok_button.png", 692, 634, [=] { changePasswordOnUpgrade(username); });
}
void removeChangePasswordPageOnUpgrade() { upgradePage.remove(); }

}  // namespace app::registration_handler
