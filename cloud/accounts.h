// Who the users are: sign-up, log-in, passwords, session tokens. An account is an object of the class _User,
// or of a school's Teachers or Students class; its secrets are kept apart from it and never leave this file.
#pragma once

#include <atomic>

#include "cloud/mail.h"
#include "cloud/objects.h"

namespace cloud {

// Who sends a request. Nobody in particular when there is no valid token.
struct Caller {
  std::string token{}, cls{}, objectId{}, username{}, reviewRole{};

  explicit operator bool() const { return !objectId.empty(); }
  bool edits() const { return reviewRole == "Editor" || reviewRole == "Both"; }
  bool reviews() const { return reviewRole == "Reviewer" || reviewRole == "Both"; }
  bool belongsTo(std::string_view suffix) const;  // a teacher or a student of that school
  bool teachesAt(std::string_view suffix) const { return cls == "Teachers" + std::string(suffix); }
};

// Passwords for one account are checked one after the other. After a few wrong ones in a row each next one
// waits, longer and longer. Other accounts notice nothing.
class Patience {
 public:
  bool check(const std::string& account, const std::function<bool()>& isRight);

 private:
  struct Door {
    std::mutex turn;
    std::atomic<int> waiting = 0, wrong = 0;
  };
  std::mutex lock_;
  std::map<std::string, Door> doors_;
};

struct Account {
  std::string cls;
  Json record;
  std::string id() const { return engine::textAt(record, "objectId"); }
  std::string username() const { return engine::textAt(record, "username"); }
};

class Accounts {
 public:
  // `passwordHashKey` is the key with which apps make the hashes of school accounts.
  Accounts(Objects& objects, Mail& mail, std::string passwordHashKey);

  static bool isAccountClass(std::string_view cls);

  std::optional<Account> named(const std::string& username);  // "anna", or "sch001.anna" of a school
  std::optional<Account> mailedAt(const std::string& email);  // individual users only

  Caller whoHas(const std::string& token);

  // These answer the account's record with a fresh session token. A password is what the user typed, or the
  // hash that the app makes of it for a school account.
  Json signUp(const std::string& cls, Json fields);  // with the password among the fields
  Json logIn(const std::string& email, const std::string& password);
  Json schoolLogIn(const std::string& username, const std::string& hash);

  void changePassword(const Caller& caller, const std::string& password);
  void forget(const std::string& objectId);  // all but the account's record

  // Mails a new password. The old one stays valid until the new one is used.
  void resetPassword(const Account& account);

  // What the app sends for a typed password.
  std::string sent(const Account& account, const std::string& typed) const;

  // Signing up in two steps, for many at once: the first takes a while.
  static std::string hashed(const std::string& password);
  Account add(const std::string& cls, Json fields, const std::string& hashedPassword);

 private:
  std::vector<std::string> classesFor(const std::string& username);
  bool isRight(const Account& account, const std::string& password);
  Json admit(const Account& account);

  Objects& objects_;
  Mail& mail_;
  std::string passwordHashKey_;
  Patience patience_;
};

// One that a child can read out and type: "tomalu-kenipo-47".
std::string easyPassword();

}  // namespace cloud
