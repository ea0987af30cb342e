// Accounts. An individual one ("global.anna") is a user of the backend; one of a school ("sch001.anna") is an
// object of its school's Teachers or Students class.
#include <algorithm>

#include "app/Reader/parsehandler.h"
#include "app/lengths.h"
#include "app/main.h"
#include "app/parse/parts.h"
#include "app/toast.h"

namespace app {
namespace {

constexpr std::size_t minUsernameLength = 8, maxUsernameLength = 24, maxPasswordLength = 24,
                      maxEmailIdLength = 254, codeLength = 6;
const std::string wrongLogin = "ERROR - Wrong username/password";
const std::string longPassword = "ERROR - The password is too long. Please choose one of up to 24 letters.";
const std::string plainNamesOnly = "ERROR - Username can only have alphabets and numbers.";
// The services have let the user in, but there is no room for the session here.
std::string notKept() { return "ERROR - Failed to sign-in. " + makeRoom(); }

bool hasSchoolForm(std::string_view name) { return name.size() > codeLength + 1 && name[codeLength] == '.'; }
bool isIndividual(std::string_view username) { return username.starts_with("global."); }
bool isRole(std::string_view role) { return role == "Teacher" || role == "Student"; }

// "global.sch001.anna" is "sch001.anna": the overlays put "global." in front of whatever was typed.
std::string ownName(const std::string& username) {
  const std::string typed = isIndividual(username) ? username.substr(codeLength + 1) : "";
  return hasSchoolForm(typed) ? typed : username;
}

// Whether the e-mail address that this device remembers has led to somebody else's account.
bool isAnothers(const Reply& login, const std::string& username) {
  return !login.failed() && textAt(login.result, "username") != username;
}

// Older clients keep a school account's token when she signs out, for her next sign-in from the record.
std::string tokenOf(const Json& session) {
  const std::string token = textAt(session, "sessionToken");
  return token.empty() ? textAt(session, "keptToken") : token;
}

}  // namespace

// ---- Signing in ----

bool CloudClient::loginUser(const std::string& username, const std::string& password, const std::string& role,
                            Json& appglobal) {
  const std::string name = ownName(username);
  if (letters(name) < minUsernameLength || letters(name) > maxUsernameLength || !hasSchoolForm(name) ||
      letters(password) > maxPasswordLength) {
    stopProgressDialog(wrongLogin);
    return false;
  }
  if (!isRole(role)) return inside_->refuse(wrongLogin);
  if (isIndividual(name))
    loginGlobalUser(name.substr(codeLength + 1), password, appglobal);
  else if (auto isIn = inside_->signInFromRecord(name, password, role, appglobal))
    return *isIn;
  else
    inside_->signInAtSchool(name, password, role, appglobal);
  return true;
}

void CloudClient::loginGlobalUser(const std::string& name, const std::string& password, Json& appglobal) {
  inside_->signIn(name, password, appglobal);
}

Chain CloudClient::Inside::signIn(std::string name, std::string password, PassedRecord appglobal) {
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
    // The all-in-one client has one record for all users: whoever is signed in keeps it.
    if (!generation.hasOwnFiles || !isTrue(storedSession(""), "isLoggedIn")) keep(name, with("email", email));
  }

  Reply login = co_await run("login", with("email", email, "password", password));
  // The account may have another address by now than this device remembers.
  if (isStored && (login.wrongPassword() || isAnothers(login, name))) {
    Reply users = co_await run("getusers", with("username", name));
    const std::string current = textAt(users.first(), "email");
    if (!current.empty() && current != email)
      login = co_await run("login", with("email", current, "password", password));
  }
  if (isAnothers(login, name)) co_return stopProgressDialog(wrongLogin);
  if (login.timedOut()) co_return stopProgressDialog(failure(login, "Failed to sign-in."));
  if (login.failed())
    co_return stopProgressDialog("ERROR - Failed to sign-in. " + login.error + " Please try again.");
  stopProgressDialog(signedIn(sessionOf(name, password, login.result), appglobal.get()) ? "LoginSuccess"
                                                                                        : notKept());
}

// What the service knows of an individual user, who has just signed in or up.
Json CloudClient::Inside::sessionOf(const std::string& name, const std::string& password,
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

Chain CloudClient::Inside::signInAtSchool(std::string username, std::string password, std::string role,
                                          PassedRecord appglobal) {
  if (generation.logs == ClientGeneration::signIns) print("loginUser: Querying to cloud....");
  Reply schools = co_await query("Schools", with("schoolname", username.substr(0, codeLength)), 1);
  if (!schools.failed() && schools.first().is_null())
    co_return stopProgressDialog("ERROR - Failed to sign-in. Please check your username and password.");
  Reply login = schools;
  if (!schools.failed())
    login =
        co_await run("schoollogin", with("username", username, "password", passwordHash(username, password)));
  if (login.timedOut() && signInFromRecord(username, password, role, appglobal.get(), true)) co_return;
  const bool isOtherRole =
      generation.storedSchoolSignIn != ClientGeneration::never && textAt(login.result, "userrole") != role;
  if (login.wrongPassword() || (!login.failed() && isOtherRole)) co_return stopProgressDialog(wrongLogin);
  if (login.failed()) co_return stopProgressDialog(failure(login, "Failed to sign-in."));
  const Json session = sessionAtSchool(username, password, schools.first(), login.result);
  stopProgressDialog(signedIn(session, appglobal.get()) ? "LoginSuccess" : notKept());
}

// Only older clients do so. A record without a token of the services' counts only when these don't answer:
// the password may have changed since.
std::optional<bool> CloudClient::Inside::signInFromRecord(const std::string& username,
                                                          const std::string& password,
                                                          const std::string& role, Json& appglobal,
                                                          bool isUnanswered) {
  Json session = storedSession(username);
  const bool counts =
      generation.storedSchoolSignIn == ClientGeneration::afterSignOut ||
      (generation.storedSchoolSignIn == ClientGeneration::whileSignedIn && isTrue(session, "isLoggedIn"));
  if (!counts || textAt(session, "username").empty() || (tokenOf(session).empty() && !isUnanswered))
    return std::nullopt;
  if (textAt(session, "userrole") != role) {
    stopProgressDialog("ERROR - The role is invalid for this username. Please change the role.");
    return false;
  }
  if (textAt(session, "password") != passwordHash(username, password)) return std::nullopt;
  session["sessionToken"] = tokenOf(session);
  session["isLoggedIn"] = true;
  const bool isIn = signedIn(session, appglobal);
  stopProgressDialog(isIn ? "LoginSuccess" : notKept());
  if (isIn && textAt(session, "sessionToken").empty()) awaitSession(username, textAt(session, "password"));
  return isIn;
}

// A user who is in without a token can't send anything. Asks for one until the services answer.
Chain CloudClient::Inside::awaitSession(std::string username, std::string hash) {
  Reply login;
  do {
    Awaited<bool> pause([](auto done) { after(5s, [done] { done(true); }); });
    co_await pause;
    if (!isSignedIn(username) || !backend::sessionToken().empty()) co_return;
    login = co_await run("schoollogin", with("username", username, "password", hash));
  } while (login.failed() && !login.wrongPassword());
  if (!isSignedIn(username) || !backend::sessionToken().empty()) co_return;
  if (login.failed()) co_return sessionEnded("");  // the password has changed since
  const std::string token = textAt(login.result, "sessionToken");
  if (!keep(username, with("sessionToken", token))) print("The session is not kept");
  backend::setSessionToken(token);
}

Json CloudClient::Inside::sessionAtSchool(const std::string& username, const std::string& password,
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
  if (username.empty()) return inside_->refuse("ERROR - Nobody is signed in.");
  Json signedOut = with("isLoggedIn", false, "sessionToken", "", "keptToken", "");
  if (inside_->generation.storedSchoolSignIn == ClientGeneration::afterSignOut &&
      !isTrue(session, "isGlobalUser"))
    signedOut["keptToken"] = tokenOf(inside_->storedSession(username));
  if (!inside_->keep(username, signedOut))
    return inside_->refuse("ERROR - Failed to sign-out. " + makeRoom());
  backend::setSessionToken("");
  stopProgressDialog("LogoutSuccess");
  return true;
}

bool isSignedIn(const std::string& username) {
  return isTrue(usersessiondata, "isLoggedIn") && textAt(usersessiondata, "username") == username;
}

void CloudClient::Inside::sessionEnded(const std::string& token) {
  const std::string own = textAt(usersessiondata, "sessionToken");
  if (own != token) return backend::setSessionToken(own);  // it was the older reader's, or an older client's
  // Without room for this the record still has the session: whoever read it now would be led here again.
  if (keep(textAt(usersessiondata, "username"),
           with("isLoggedIn", false, "sessionToken", "", "keptToken", "")))
    deliver("SessionChanged");
  deliver("SessionEnded");
}

// ---- Signing up ----

bool CloudClient::createUser(const std::string& username, const std::string& password,
                             const std::string& email, const std::string& fullname, const std::string& role,
                             const std::string& age, const std::string& school, Json& appglobal) {
  auto plain = [](char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || c == '.'; };
  if (!std::ranges::any_of(username, plain)) return inside_->refuse("ERROR - username is invalid");
  if (letters(username) > maxUsernameLength)
    return inside_->refuse("ERROR - The username is too long. Please choose one of up to 17 letters.");
  if (!hasSchoolForm(username)) {
    stopProgressDialog("ERROR - username is invalid");
    return false;
  }
  // A name in a school's form would be looked for there, and nobody sees a blank at either end.
  const std::string name = username.substr(codeLength + 1);
  if (ownName(username) != username || !isPathPart(name) || name.front() == ' ' || name.back() == ' ')
    return inside_->refuse(plainNamesOnly);
  if (letters(password) > maxPasswordLength) return inside_->refuse(longPassword);
  if (letters(email) > maxEmailIdLength) return inside_->refuse("ERROR - The e-mail address is too long.");
  if (letters(fullname) > longestFullName)
    return inside_->refuse("ERROR - The full name is too long. Please use up to 64 letters.");
  if (!isRole(role) || (inside_->generation.ageRequired && age.empty()))
    return inside_->refuse("ERROR - Failed to sign-up. Please try again.");

  if (isIndividual(username))
    createGlobalUser(name, password, email, fullname, age, school, appglobal);
  else
    inside_->signUpAtSchool(username, password, email, fullname, role, appglobal);
  return true;
}

void CloudClient::createGlobalUser(const std::string& name, const std::string& password,
                                   const std::string& email, const std::string& fullname,
                                   const std::string& age, const std::string& school, Json& appglobal,
                                   const std::string& country, const std::string& city) {
  inside_->signUp(name, password, email, fullname, age, school, country, city, appglobal);
}

// A name that is taken may be the user's own: when the answer to a sign-up gets lost, the account is there
// all the same. So both ways of signing up try to sign in before they refuse.
Chain CloudClient::Inside::signUp(std::string name, std::string password, std::string email,
                                  std::string fullname, std::string age, std::string school,
                                  std::string country, std::string city, PassedRecord appglobal) {
  Reply taken = co_await run("getusers", with("newusername", name, "newuseremail", email));
  if (taken.failed()) co_return stopProgressDialog(failure(taken, "Failed to sign-up."));
  Reply account;
  if (taken.first().is_null()) {
    const std::int64_t now = clockTime();
    Json fields = with("username", name, "password", password, "email", email, "fullname", fullname, "age",
                       age, "school", school, "createdAt", now, "updatedAt", now);
    if (!country.empty()) fields["cntry"] = country;
    if (!city.empty()) fields["city"] = city;
    account = co_await run("register", fields);
  } else {
    account = co_await run("login", with("email", email, "password", password));
    if (account.wrongPassword() || isAnothers(account, name))
      co_return stopProgressDialog(
          "ERROR - Username or Email Id already exists. Please try some other username/email");
  }
  if (account.failed()) co_return stopProgressDialog(failure(account, "Failed to sign-up."));

  Json stored = client.loadAppGlobalData().value_or(appglobal.get());
  Json& record = generation.stampPassedRecord ? appglobal.get() : stored;
  if (!signedIn(sessionOf(name, password, account.result), record)) co_return stopProgressDialog(notKept());
  stopProgressDialog("RegistrationSuccess");
  toast->show("Sign-up successful. ", 5000ms);
}

Chain CloudClient::Inside::signUpAtSchool(std::string username, std::string password, std::string email,
                                          std::string fullname, std::string role, PassedRecord appglobal) {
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

  if (!signedIn(sessionAtSchool(username, password, schools.first(), account.result), appglobal.get()))
    co_return stopProgressDialog(notKept());
  stopProgressDialog("RegistrationSuccess");
  std::string news = generation.schoolSignUpToast ? "User creation and sign-in successful." : "";
  if (account.result.value("confirmed", Json()) == false)
    news += (news.empty() ? "" : " ") + "Your school has to confirm first that you are a "s +
            (role == "Teacher" ? "teacher." : "pupil.");
  if (!news.empty()) toast->show(news, 5000ms);
}

// ---- Changing a password ----

bool CloudClient::changePasswordUser(Json session, const std::string& oldPassword,
                                     const std::string& newPassword) {
  if (oldPassword.empty() || newPassword.empty() || !session.is_object()) return false;
  if (letters(newPassword) > maxPasswordLength) {  // nobody could sign in with it
    toast->show(longPassword, 4000ms);
    return false;
  }
  if (!isTrue(session, "isGlobalUser") && !isRole(textAt(session, "userrole"))) return false;
  if (inside_->isChangingPassword) {
    toast->show("Please wait..", 2000ms);
    return false;
  }
  inside_->changeOwnPassword(session, oldPassword, newPassword);
  return true;
}

// No busy dialog stands in the way, so the user may have signed out before an answer comes.
Chain CloudClient::Inside::changeOwnPassword(Json session, std::string oldPassword, std::string newPassword) {
  Busy changing(isChangingPassword);  // a second change would end the session of the first
  const std::string username = textAt(session, "username"), what = "Failed to change the password.";
  const std::string old = passwordHash(username, oldPassword), wanted = passwordHash(username, newPassword);
  const bool atSchool = !isTrue(session, "isGlobalUser");
  if (atSchool || old != textAt(session, "password")) {
    // It may have been changed on another device since: the service knows, and lets this one in again.
    auto signIn = [&](const std::string& hash, const std::string& typed) {
      return atSchool ? run("schoollogin", with("username", username, "password", hash))
                      : run("login", with("email", session["email"], "password", typed));
    };
    Reply login = co_await signIn(old, oldPassword);
    // The new one is right already when the answer to an earlier try got lost.
    if (login.wrongPassword()) login = co_await signIn(wanted, newPassword);
    if (login.wrongPassword() || isAnothers(login, username))
      co_return toast->show("ERROR - Your old password is incorrect.", 4000ms);
    if (login.failed()) co_return toast->show(failure(login, what), 3000ms);
    if (!isSignedIn(username)) co_return toast->show("ERROR - " + what + " Please sign in first.", 3000ms);
    const Json token = login.result["sessionToken"];
    keep(username, with("sessionToken", token));
    backend::setSessionToken(token);
  }

  AwaitedReply asked = atSchool ? updateObject(textAt(session, "userrole") + "s" + textAt(session, "suffix"),
                                               textAt(session, "userObjectId"), with("password", wanted))
                                : run("updateuser", with("username", username, "newpassword", newPassword));
  Reply changed = co_await asked;
  if (changed.failed()) co_return toast->show(failure(changed, what), 3000ms);
  keep(username, with("password", wanted));
  if (isSignedIn(username)) deliver("PasswordChanged");
  toast->show("Password updated successfully.", 4000ms);
}

void CloudClient::changePassword(const std::string& name, const std::string& newPassword,
                                 const std::string& age, const std::string& school) {
  if (letters(newPassword) > maxPasswordLength) {
    deliver("UpgradeFailed");
    toast->show(longPassword, 4000ms);
    return;
  }
  if (!inside_->isChangingPassword) inside_->changeUpgradedPassword(name, newPassword, age, school);
}

Chain CloudClient::Inside::changeUpgradedPassword(std::string name, std::string newPassword, std::string age,
                                                  std::string school) {
  Busy changing(isChangingPassword);
  Json change = with("username", name, "newpassword", newPassword);
  if (!age.empty()) change["age"] = age;
  if (!school.empty()) change["school"] = school;
  parseHandler->init();  // this takes the older reader's session
  Reply changed = co_await run("updateuser", change);
  backend::setSessionToken(textAt(usersessiondata, "sessionToken"));
  if (changed.failed() && !changed.refused) {
    deliver("UpgradeFailed");
    co_return toast->show(
        "Error: " + (changed.timedOut() ? "Please check your Internet connection..." : changed.error),
        3000ms);
  }
  deliver("UpgradeDone");
  // A session that has ended never comes back: the books move all the same, and the user signs in.
  if (changed.refused)
    deliver("SessionEnded");
  else
    client.loginUser("global." + name, newPassword, "Student", gAppGlobalData);
}

// ---- A forgotten password ----

const std::string resetSent = "Password reset request sent. Please check your email for the new password.";
const std::string resetFailed = "Failed to reset the password.";

static Chain mailNewPassword(Json account) {
  Reply sent = co_await run("resetpassword", account);
  stopProgressDialog(sent.failed() ? failure(sent, resetFailed) : resetSent);
  if (!sent.failed()) deliver("PasswordMailed");
}

bool CloudClient::resetPasswordUser(const std::string& username, const std::string& role) {
  if (username.empty()) return inside_->refuse(failure({}, resetFailed));
  const std::string name = ownName(username);
  if (isIndividual(name))
    inside_->resetOwnPassword(name.substr(codeLength + 1));
  else if (isRole(role))
    inside_->resetSchoolPassword(name);
  else
    return inside_->refuse(failure({}, resetFailed));
  return true;
}

void CloudClient::requestPasswordReset(const std::string& email) { mailNewPassword(with("email", email)); }

Chain CloudClient::Inside::resetOwnPassword(std::string name) {
  Reply users = co_await run("getusers", with("username", name));
  if (users.timedOut()) co_return stopProgressDialog(failure(users, resetFailed));
  if (users.failed())
    co_return stopProgressDialog("ERROR - " + resetFailed + " " + users.error + " Please try again.");
  if (!users.first().is_null())
    co_return (void) mailNewPassword(with("email", textAt(users.first(), "email")));
  stopProgressDialog("ERROR - Failed to reset the password. Please try later.");
}

Chain CloudClient::Inside::resetSchoolPassword(std::string username) {
  // The service notes the request beside the old password, which stays valid until the new one is used.
  Reply sent = co_await run("resetpassword", with("username", username));
  if (sent.timedOut()) co_return stopProgressDialog(failure(sent, resetFailed));
  stopProgressDialog(sent.failed() ? failure(sent, "Failed to send password reset request.") : resetSent);
}

std::string CloudClient::getpasswordval(const std::string& username, const std::string& password) {
  return expected_password = passwordHash(username, password);
}

}  // namespace app
