// Signing up, in and out, and passwords. An individual account, such as "global.anna", belongs to no school.
// A school account, such as "sch001.anna", is a record in one of the school's two tables of accounts:
// `Teachers<suffix>` or `Students<suffix>`.
#include <algorithm>

#include "app/Reader/parsehandler.h"
#include "app/lengths.h"
#include "app/parse/parts.h"
#include "app/toast.h"
#include "engine/net/services.h"

namespace app {
namespace {

constexpr std::size_t minUsernameLength = 8, maxUsernameLength = 24, maxPasswordLength = 24,
                      maxEmailIdLength = 254, codeLength = 6;
const std::string wrongLogin = "ERROR - Wrong username/password";
const std::string longPassword = "ERROR - The password is too long. Please choose one of up to 24 letters.";
const std::string plainNamesOnly = "ERROR - Username can only have alphabets and numbers.";
// The message after a successful sign-in or sign-up whose session can't be saved, because the disk is full.
std::string sessionNotSaved() { return "ERROR - Failed to sign-in. " + freeSpaceHint(); }

bool hasSchoolForm(std::string_view name) { return name.size() > codeLength + 1 && name[codeLength] == '.'; }
bool isIndividual(std::string_view username) { return username.starts_with("global."); }
bool isRole(std::string_view role) { return role == "Teacher" || role == "Student"; }

// Removes "global." from "global.sch001.anna": the sign-in pages prepend it to every name.
std::string withoutGlobalPrefix(const std::string& username) {
  const std::string typed = isIndividual(username) ? username.substr(codeLength + 1) : "";
  return hasSchoolForm(typed) ? typed : username;
}

// Returns true if the user has signed in with an e-mail address that belongs to another account.
bool isOtherAccount(const Reply& login, const std::string& username) {
  return !login.failed() && textAt(login.result, "username") != username;
}

// Returns the token of a stored session. After a sign-out, older clients keep the token of a school account
// as "keptToken", so that the user can sign in again without asking the services.
std::string tokenOf(const Json& session) {
  const std::string token = textAt(session, "sessionToken");
  return token.empty() ? textAt(session, "keptToken") : token;
}

}  // namespace

// ---- Signing in ----

bool CloudClient::loginUser(const std::string& username, const std::string& password, const std::string& role,
                            Json& appglobal) {
  const std::string name = withoutGlobalPrefix(username);
  if (characterCount(name) < minUsernameLength || characterCount(name) > maxUsernameLength ||
      !hasSchoolForm(name) || characterCount(password) > maxPasswordLength) {
    stopProgressDialog(wrongLogin);
    return false;
  }
  if (!isRole(role)) return implementation_->refuse(wrongLogin);
  if (isIndividual(name)) {
    loginGlobalUser(name.substr(codeLength + 1), password, appglobal);
    return true;
  }
  using RecordSignIn = Implementation::RecordSignIn;
  const RecordSignIn result = implementation_->signInFromRecord(name, password, role, appglobal);
  if (result == RecordSignIn::undecided) implementation_->signInAtSchool(name, password, role, appglobal);
  return result != RecordSignIn::refused;
}

void CloudClient::loginGlobalUser(const std::string& name, const std::string& password, Json& appglobal) {
  implementation_->signIn(name, password, appglobal);
}

DetachedTask CloudClient::Implementation::signIn(std::string name, std::string password,
                                                 PassedRecord appglobal) {
  std::string email = textAt(storedSession(name), "email");
  const bool isStored = !email.empty();
  if (!isStored) {
    if (generation.logs == ClientGeneration::signIns)
      print(
          "loginGlobalUser: ERROR - email id is not present in user sessiondata file - lets get from the "
          "server");
    Reply users = co_await run("getusers", with("username", name));
    if (users.timedOut()) co_return stopProgressDialog(failure(users, "Failed to sign-in."));
    if (users.failed())
      co_return stopProgressDialog("ERROR - Failed to sign-in. Error = " + users.error +
                                   " Please try again.");
    if (users.first().is_null()) co_return stopProgressDialog(wrongLogin);
    email = textAt(users.first(), "email");
    // An older client, `AllInOneClient`, has only one record for all users. While somebody is signed in, that
    // record must not be overwritten.
    if (!generation.hasOwnFiles || !isTrue(storedSession(""), "isLoggedIn"))
      updateStoredSession(name, with("email", email));
  }

  Reply login = co_await run("login", with("email", email, "password", password));
  // The account's e-mail address may have changed since this device stored it.
  if (isStored && (login.wrongPassword() || isOtherAccount(login, name))) {
    Reply users = co_await run("getusers", with("username", name));
    const std::string current = textAt(users.first(), "email");
    if (!current.empty() && current != email)
      login = co_await run("login", with("email", current, "password", password));
  }
  if (isOtherAccount(login, name)) co_return stopProgressDialog(wrongLogin);
  if (login.timedOut()) co_return stopProgressDialog(failure(login, "Failed to sign-in."));
  if (login.failed())
    co_return stopProgressDialog("ERROR - Failed to sign-in. " + login.error + " Please try again.");
  stopProgressDialog(saveSignIn(sessionOf(name, password, login.result), appglobal.get())
                         ? "LoginSuccess"
                         : sessionNotSaved());
}

// Returns the session record of an individual user who has just signed in or up.
Json CloudClient::Implementation::sessionOf(const std::string& name, const std::string& password,
                                            const Json& account) {
  Json session = storedSession(name);
  session["username"] = name;
  session["fullname"] = textAt(account, "fullname");
  session["email"] = textAt(account, "email");
  session["userObjectId"] = textAt(account, "objectId");
  if (generation.keepsReviewRole && account.contains("reviewrole"))
    session["reviewrole"] = account["reviewrole"];
  const std::string role = textAt(account, "userrole");
  session["userrole"] = generation.roleFromServer && !role.empty() ? role : "Student";
  session["sessionToken"] = textAt(account, "sessionToken");
  session["isLoggedIn"] = session["isGlobalUser"] = true;
  session["password"] = passwordHash(name, password);
  return session;
}

DetachedTask CloudClient::Implementation::signInAtSchool(std::string username, std::string password,
                                                         std::string role, PassedRecord appglobal) {
  if (generation.logs == ClientGeneration::signIns) print("loginUser: Querying to cloud....");
  Reply schools = co_await query("Schools", with("schoolname", username.substr(0, codeLength)), 1);
  if (!schools.failed() && schools.first().is_null())
    co_return stopProgressDialog("ERROR - Failed to sign-in. Please check your username and password.");
  Reply login = schools;
  if (!schools.failed())
    login =
        co_await run("schoollogin", with("username", username, "password", passwordHash(username, password)));
  if (login.timedOut() &&
      signInFromRecord(username, password, role, appglobal.get(), true) != RecordSignIn::undecided)
    co_return;
  const bool isOtherRole =
      generation.storedSchoolSignIn != ClientGeneration::never && textAt(login.result, "userrole") != role;
  if (login.wrongPassword() || (!login.failed() && isOtherRole)) co_return stopProgressDialog(wrongLogin);
  if (login.failed()) co_return stopProgressDialog(failure(login, "Failed to sign-in."));
  const Json session = sessionAtSchool(username, password, schools.first(), login.result);
  stopProgressDialog(saveSignIn(session, appglobal.get()) ? "LoginSuccess" : sessionNotSaved());
}

// Signs in a school account with its record on this device, without asking the services. Only older clients
// do this. If the record has no session token, the password may have changed. Then the record is used only if
// the services don't answer.
auto CloudClient::Implementation::signInFromRecord(const std::string& username, const std::string& password,
                                                   const std::string& role, Json& appglobal,
                                                   bool isUnanswered) -> RecordSignIn {
  Json session = storedSession(username);
  const bool isAllowed =
      generation.storedSchoolSignIn == ClientGeneration::afterSignOut ||
      (generation.storedSchoolSignIn == ClientGeneration::whileSignedIn && isTrue(session, "isLoggedIn"));
  if (!isAllowed || textAt(session, "username").empty() || (tokenOf(session).empty() && !isUnanswered))
    return RecordSignIn::undecided;
  if (textAt(session, "userrole") != role) {
    stopProgressDialog("ERROR - The role is invalid for this username. Please change the role.");
    return RecordSignIn::refused;
  }
  if (textAt(session, "password") != passwordHash(username, password)) return RecordSignIn::undecided;
  session["sessionToken"] = tokenOf(session);
  session["isLoggedIn"] = true;
  const bool isSaved = saveSignIn(session, appglobal);
  stopProgressDialog(isSaved ? "LoginSuccess" : sessionNotSaved());
  if (isSaved && textAt(session, "sessionToken").empty()) awaitSession(username, textAt(session, "password"));
  return isSaved ? RecordSignIn::signedIn : RecordSignIn::refused;
}

// Requests a session token until the services answer. Without a token the user can't send anything.
DetachedTask CloudClient::Implementation::awaitSession(std::string username, std::string hash) {
  Reply login;
  do {
    Task<bool> pause([](auto done) { after(5s, [done] { done(true); }); });
    co_await pause;
    if (!isSignedIn(username) || !backend::sessionToken().empty()) co_return;
    login = co_await run("schoollogin", with("username", username, "password", hash));
  } while (login.failed() && !login.wrongPassword());
  if (!isSignedIn(username) || !backend::sessionToken().empty()) co_return;
  if (login.failed()) co_return sessionEnded("");  // the stored password is no longer valid
  const std::string token = textAt(login.result, "sessionToken");
  if (!updateStoredSession(username, with("sessionToken", token))) print("The session could not be saved");
  backend::setSessionToken(token);
}

Json CloudClient::Implementation::sessionAtSchool(const std::string& username, const std::string& password,
                                                  const Json& school, const Json& account) {
  Json session = storedSession(username);
  session["schoolObjectId"] = textAt(school, "objectId");
  session["suffix"] = textAt(school, "suffix");
  session["folder"] = textAt(school, "folder");
  session["folderurl"] = textAt(school, "url");
  session["username"] = username;
  session["userObjectId"] = textAt(account, "objectId");
  session["fullname"] = textAt(account, "fullname");
  session["userrole"] = textAt(account, "userrole");
  session["sessionToken"] = textAt(account, "sessionToken");
  session["password"] = passwordHash(username, password);
  session["isLoggedIn"] = true;
  session["isGlobalUser"] = false;
  return session;
}

// ---- Signing out, or having been signed out ----

bool CloudClient::logoutUser(Json session) {
  const std::string username = textAt(session, "username");
  if (username.empty()) return implementation_->refuse("ERROR - Nobody is signed in.");
  Json signedOut = with("isLoggedIn", false, "sessionToken", "", "keptToken", "");
  if (implementation_->generation.storedSchoolSignIn == ClientGeneration::afterSignOut &&
      !isTrue(session, "isGlobalUser"))
    signedOut["keptToken"] = tokenOf(implementation_->storedSession(username));
  if (!implementation_->updateStoredSession(username, signedOut))
    return implementation_->refuse("ERROR - Failed to sign-out. " + freeSpaceHint());
  backend::setSessionToken("");
  stopProgressDialog("LogoutSuccess");
  return true;
}

bool isSignedIn(const std::string& username) {
  return isTrue(usersessiondata, "isLoggedIn") && textAt(usersessiondata, "username") == username;
}

void CloudClient::Implementation::sessionEnded(const std::string& token) {
  const std::string own = textAt(usersessiondata, "sessionToken");
  // If the rejected token isn't the user's own, it comes from an older reading app or an older client. The
  // user stays signed in, and later requests send the user's own token.
  if (own != token) return backend::setSessionToken(own);
  // If the disk is full, the record keeps the session. "SessionChanged" must not be sent then: its
  // handler would load the ended session again, and the services would reject it again.
  if (updateStoredSession(textAt(usersessiondata, "username"),
                          with("isLoggedIn", false, "sessionToken", "", "keptToken", "")))
    deliver("SessionChanged");
  deliver("SessionEnded");
}

// ---- Signing up ----

bool CloudClient::createUser(const std::string& username, const std::string& password,
                             const std::string& email, const std::string& fullname, const std::string& role,
                             const std::string& age, const std::string& school, Json& appglobal) {
  auto plain = [](char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || c == '.'; };
  if (!std::ranges::any_of(username, plain)) return implementation_->refuse("ERROR - username is invalid");
  if (characterCount(username) > maxUsernameLength)
    return implementation_->refuse(
        "ERROR - The username is too long. Please choose one of up to 17 letters.");
  if (!hasSchoolForm(username)) {
    stopProgressDialog("ERROR - username is invalid");
    return false;
  }
  // A name like "sch001.anna" is refused, because the next sign-in would look for it at a school. A space at
  // either end is refused, because nobody can see it.
  const std::string name = username.substr(codeLength + 1);
  if (withoutGlobalPrefix(username) != username || !isPathPart(name) || name.front() == ' ' ||
      name.back() == ' ')
    return implementation_->refuse(plainNamesOnly);
  if (characterCount(password) > maxPasswordLength) return implementation_->refuse(longPassword);
  if (characterCount(email) > maxEmailIdLength)
    return implementation_->refuse("ERROR - The e-mail address is too long.");
  if (characterCount(fullname) > maxFullNameLength)
    return implementation_->refuse("ERROR - The full name is too long. Please use up to 64 letters.");
  if (!isRole(role) || (implementation_->generation.ageRequired && age.empty()))
    return implementation_->refuse("ERROR - Failed to sign-up. Please try again.");

  if (isIndividual(username))
    createGlobalUser(name, password, email, fullname, age, school, appglobal);
  else
    implementation_->signUpAtSchool(username, password, email, fullname, role, appglobal);
  return true;
}

void CloudClient::createGlobalUser(const std::string& name, const std::string& password,
                                   const std::string& email, const std::string& fullname,
                                   const std::string& age, const std::string& school, Json& appglobal,
                                   const std::string& country, const std::string& city) {
  implementation_->signUp(name, password, email, fullname, age, school, country, city, appglobal);
}

// If the name or the e-mail address is taken, the account may come from an earlier attempt whose reply was
// lost. So `signUp` tries to sign in before it reports this. `signUpAtSchool` does the same for the name.
DetachedTask CloudClient::Implementation::signUp(std::string name, std::string password, std::string email,
                                                 std::string fullname, std::string age, std::string school,
                                                 std::string country, std::string city,
                                                 PassedRecord appglobal) {
  Reply taken = co_await run("getusers", with("newusername", name, "newuseremail", email));
  if (taken.failed()) co_return stopProgressDialog(failure(taken, "Failed to sign-up."));
  Reply account;
  if (taken.first().is_null()) {
    const std::int64_t now = unixTime();
    Json fields = with("username", name, "password", password, "email", email, "fullname", fullname, "age",
                       age, "school", school, "createdAt", now, "updatedAt", now);
    if (!country.empty()) fields["cntry"] = country;
    if (!city.empty()) fields["city"] = city;
    account = co_await run("register", fields);
  } else {
    account = co_await run("login", with("email", email, "password", password));
    if (account.wrongPassword() || isOtherAccount(account, name))
      co_return stopProgressDialog(
          "ERROR - Username or Email Id already exists. Please try some other username/email");
  }
  if (account.failed()) co_return stopProgressDialog(failure(account, "Failed to sign-up."));

  Json stored = client.loadAppGlobalData().value_or(appglobal.get());
  Json& record = generation.updatesPassedRecord ? appglobal.get() : stored;
  if (!saveSignIn(sessionOf(name, password, account.result), record))
    co_return stopProgressDialog(sessionNotSaved());
  stopProgressDialog("RegistrationSuccess");
  toast->show("Sign-up successful. ", 5000ms);
}

DetachedTask CloudClient::Implementation::signUpAtSchool(std::string username, std::string password,
                                                         std::string email, std::string fullname,
                                                         std::string role, PassedRecord appglobal) {
  Reply schools = co_await query("Schools", with("schoolname", username.substr(0, codeLength)), 1);
  if (schools.failed()) co_return stopProgressDialog(failure(schools, "Failed to sign-up."));
  if (schools.first().is_null())
    co_return stopProgressDialog("ERROR - Failed to sign-up. Please check your username.");
  const std::string members = role + "s" + textAt(schools.first(), "suffix"),
                    hash = passwordHash(username, password);

  Reply taken = co_await query(members, with("username", username), 1);
  if (taken.failed()) co_return stopProgressDialog("ERROR - Sign-up failed. Please try again.");
  Reply account;
  if (taken.first().is_null()) {
    account = co_await createObject(
        members, with("username", username, "password", hash, "email", email, "fullname", fullname));
  } else {
    account = co_await run("schoollogin", with("username", username, "password", hash));
    if (account.wrongPassword())
      co_return stopProgressDialog("ERROR - Username already exists. Please try some other username");
  }
  if (account.failed()) co_return stopProgressDialog(failure(account, "Failed to sign-up."));

  if (!saveSignIn(sessionAtSchool(username, password, schools.first(), account.result), appglobal.get()))
    co_return stopProgressDialog(sessionNotSaved());
  stopProgressDialog("RegistrationSuccess");
  std::string message = generation.schoolSignUpToast ? "User creation and sign-in successful." : "";
  if (account.result.value("confirmed", Json()) == false)
    message += (message.empty() ? "" : " ") + "Your school first has to confirm that you are a "s +
               (role == "Teacher" ? "teacher." : "pupil.");
  if (!message.empty()) toast->show(message, 5000ms);
}

// ---- Changing a password ----

bool CloudClient::changePasswordUser(Json session, const std::string& oldPassword,
                                     const std::string& newPassword) {
  if (oldPassword.empty() || newPassword.empty() || !session.is_object()) return false;
  if (characterCount(newPassword) > maxPasswordLength) {  // nobody could sign in with it
    toast->show(longPassword, 4000ms);
    return false;
  }
  if (!isTrue(session, "isGlobalUser") && !isRole(textAt(session, "userrole"))) return false;
  if (implementation_->isChangingPassword) {
    toast->show("Please wait..", 2000ms);
    return false;
  }
  implementation_->changeOwnPassword(session, oldPassword, newPassword);
  return true;
}

// No busy dialog is open, so the user may have signed out before a reply arrives.
DetachedTask CloudClient::Implementation::changeOwnPassword(Json session, std::string oldPassword,
                                                            std::string newPassword) {
  // Prevents a second change at the same time. It would end the session that this change uses.
  ScopedFlag changing(isChangingPassword);
  const std::string username = textAt(session, "username"), what = "Failed to change the password.";
  const std::string old = passwordHash(username, oldPassword), wanted = passwordHash(username, newPassword);
  const bool atSchool = !isTrue(session, "isGlobalUser");
  if (atSchool || old != textAt(session, "password")) {
    // The password may have been changed on another device, which has ended this session. So the client signs
    // in again, with the old password that the user has typed, and gets a new session.
    auto signIn = [&](const std::string& hash, const std::string& typed) {
      return atSchool ? run("schoollogin", with("username", username, "password", hash))
                      : run("login", with("email", session["email"], "password", typed));
    };
    Reply login = co_await signIn(old, oldPassword);
    // If the reply to an earlier attempt was lost, the new password is already valid.
    if (login.wrongPassword()) login = co_await signIn(wanted, newPassword);
    if (login.wrongPassword() || isOtherAccount(login, username))
      co_return toast->show("ERROR - Your old password is incorrect.", 4000ms);
    if (login.failed()) co_return toast->show(failure(login, what), 3000ms);
    if (!isSignedIn(username)) co_return toast->show("ERROR - " + what + " Please sign in first.", 3000ms);
    const Json token = login.result["sessionToken"];
    updateStoredSession(username, with("sessionToken", token));
    backend::setSessionToken(token);
  }

  ReplyTask request = atSchool ? updateObject(textAt(session, "userrole") + "s" + textAt(session, "suffix"),
                                              textAt(session, "userObjectId"), with("password", wanted))
                               : run("updateuser", with("username", username, "newpassword", newPassword));
  Reply changed = co_await request;
  if (changed.failed()) co_return toast->show(failure(changed, what), 3000ms);
  updateStoredSession(username, with("password", wanted));
  if (isSignedIn(username)) deliver("PasswordChanged");
  toast->show("Password updated successfully.", 4000ms);
}

void CloudClient::changePassword(const std::string& name, const std::string& newPassword,
                                 const std::string& age, const std::string& school) {
  if (characterCount(newPassword) > maxPasswordLength) {
    deliver("UpgradeFailed");
    toast->show(longPassword, 4000ms);
    return;
  }
  if (!implementation_->isChangingPassword)
    implementation_->changeUpgradedPassword(name, newPassword, age, school);
}

DetachedTask CloudClient::Implementation::changeUpgradedPassword(std::string name, std::string newPassword,
                                                                 std::string age, std::string school) {
  ScopedFlag changing(isChangingPassword);
  Json change = with("username", name, "newpassword", newPassword);
  if (!age.empty()) change["age"] = age;
  if (!school.empty()) change["school"] = school;
  parseHandler->init();  // uses the session that the older reading app has left on this device
  Reply changed = co_await run("updateuser", change);
  backend::setSessionToken(textAt(usersessiondata, "sessionToken"));
  if (changed.failed() && !changed.refused) {
    deliver("UpgradeFailed");
    co_return toast->show(
        "Error: " + (changed.timedOut() ? "Please check your Internet connection..." : changed.error),
        3000ms);
  }
  deliver("UpgradeDone");  // its handler imports the older app's books, even if the new password was refused
  // The service refuses the new password if the older app's session has ended. Then the user has to sign in.
  if (changed.refused)
    deliver("SessionEnded");
  else
    client.loginUser("global." + name, newPassword, "Student", gAppGlobalData);
}

// ---- A forgotten password ----

const std::string resetSent = "Password reset request sent. Please check your email for the new password.";
const std::string resetFailed = "Failed to reset the password.";

static DetachedTask mailNewPassword(Json account) {
  Reply sent = co_await run("resetpassword", account);
  stopProgressDialog(sent.failed() ? failure(sent, resetFailed) : resetSent);
  if (sent.failed()) co_return;
  deliver("PasswordMailed");
  // At home, the services run on this computer. Without a mail server, they save the letter.
  if (setting("localServices") == "true")
    alert(
        "NEW PASSWORD",
        "If you get no e-mail, open the newest letter in the folder " + defaultServices().folder + "/outbox",
        {"OK"});
}

bool CloudClient::resetPasswordUser(const std::string& username, const std::string& role) {
  if (username.empty()) return implementation_->refuse(failure({}, resetFailed));
  const std::string name = withoutGlobalPrefix(username);
  if (isIndividual(name))
    implementation_->resetOwnPassword(name.substr(codeLength + 1));
  else if (isRole(role))
    implementation_->resetSchoolPassword(name);
  else
    return implementation_->refuse(failure({}, resetFailed));
  return true;
}

void CloudClient::requestPasswordReset(const std::string& email) { mailNewPassword(with("email", email)); }

DetachedTask CloudClient::Implementation::resetOwnPassword(std::string name) {
  Reply users = co_await run("getusers", with("username", name));
  if (users.timedOut()) co_return stopProgressDialog(failure(users, resetFailed));
  if (users.failed())
    co_return stopProgressDialog("ERROR - " + resetFailed + " " + users.error + " Please try again.");
  if (!users.first().is_null())
    co_return (void) mailNewPassword(with("email", textAt(users.first(), "email")));
  stopProgressDialog("ERROR - Failed to reset the password. Please try later.");
}

DetachedTask CloudClient::Implementation::resetSchoolPassword(std::string username) {
  // The old password stays valid until the new one is used.
  Reply sent = co_await run("resetpassword", with("username", username));
  if (sent.timedOut()) co_return stopProgressDialog(failure(sent, resetFailed));
  stopProgressDialog(sent.failed() ? failure(sent, "Failed to send password reset request.") : resetSent);
}

std::string CloudClient::getpasswordval(const std::string& username, const std::string& password) {
  return expected_password = passwordHash(username, password);
}

}  // namespace app
