// User accounts: sign-up, log-in, passwords and session tokens. An account is an object of the class _User,
// or of a school's Teachers or Students class. Its password hash and tokens are stored apart from that
// object.
#pragma once

#include <chrono>
#include <condition_variable>

#include "cloud/fair_queue.h"
#include "cloud/objects.h"
#include "engine/base/character_count.h"

namespace cloud {

// The sender of a request. Without a valid session token, the account's fields are empty.
struct Caller {
  std::string from{};  // the client's IP address
  std::string token{}, cls{}, objectId{}, username{}, reviewRole{};
  bool isConfirmed = true;  // false for a pupil or teacher whom the school has not confirmed yet
  std::function<bool()> isConnected = [] { return true; };  // false after the client has disconnected

  explicit operator bool() const { return !objectId.empty(); }
  bool edits() const { return reviewRole == "Editor" || reviewRole == "Both"; }
  bool reviews() const { return reviewRole == "Reviewer" || reviewRole == "Both"; }
  // True for confirmed school accounts, editors and reviewers. All other accounts have stricter limits, since
  // anybody can create many of them.
  bool isKnown() const { return edits() || reviews() || (isConfirmed && !cls.empty() && cls != "_User"); }
  // True for confirmed teachers and students of the school with this suffix. Its accounts have the classes
  // "Teachers" + suffix and "Students" + suffix.
  bool belongsTo(std::string_view suffix) const;
  bool teachesAt(std::string_view suffix) const { return belongsTo(suffix) && cls.starts_with("Teachers"); }
};

// Waits in a fair queue until the caller's request may be processed. Known accounts share 8 slots, and each
// account uses one at a time. All other callers share 2 more slots, distributed fairly by IP address.
FairQueue::Slot waitForSlot(const Caller& caller);

std::string unconfirmedMessage(std::string_view cls);  // the message for an unconfirmed teacher or pupil

// Slows down password guessing. After a few wrong passwords for one account from one IP address, there is a
// pause after each further one, and other attempts have to wait. Somebody who knows the password still gets
// in while somebody else at the same address keeps guessing. Other addresses are not affected.
class PasswordThrottle {
 public:
  bool check(const std::string& account, const Caller& caller, const std::function<bool()>& isRight);

 private:
  using Clock = std::chrono::steady_clock;
  struct Attempts {
    int wrong = 0;
    bool isBusy = false;
    std::vector<int> waiting{};
    Clock::time_point lastUsed{};
    std::condition_variable changed{};  // wakes only the threads that wait for this entry
  };
  std::mutex mutex_;
  Clock::time_point lastCleanup_{};
  std::map<std::pair<std::string, std::string>, Attempts> attempts_;
  int lastTicket_ = 0;
};

struct Account {
  std::string cls;
  Json record;
  std::string id() const { return engine::textAt(record, "objectId"); }
  std::string username() const { return engine::textAt(record, "username"); }
};

class Accounts {
 public:
  // `passwordHashKey`: the key with which apps hash the passwords of school accounts.
  Accounts(Objects& objects, std::string passwordHashKey);

  static bool isAccountClass(std::string_view cls);

  // `username` is "anna", or for a school account "sch001.anna". `findByEmail` finds no school accounts.
  static std::optional<Account> findByName(ObjectReader& objects, const std::string& username);
  static std::optional<Account> findByEmail(ObjectReader& objects, const std::string& email);

  Caller authenticate(const std::string& token, const std::string& from);

  // These return the account's record with a new session token. A password is the typed text, or for a school
  // account the hash that the app makes of it. The `fields` of `signUp` include the password; `from` is the
  // client's address, or "" for admin commands.
  Json signUp(const std::string& cls, Json fields, const std::string& from = "");
  Json logIn(const Caller& caller, const std::string& email, const std::string& password);
  Json schoolLogIn(const Caller& caller, const std::string& username, const std::string& hash);

  // These throw Refused if the user name or the e-mail address is not valid.
  void checkUsername(const Account& account);
  void checkEmail(const Account& account);
  std::string changePassword(const Caller& caller, const std::string& password);  // returns the stored hash
  // Signs the account out on all tablets. Call it after a rename, since they still use the old name.
  void endSessions(const Account& account);
  // Deletes the passwords and sessions of an account. The caller has to delete the account's record. If an
  // admin later creates the same account again, it gets the same objectId as before, because other records
  // refer to it, such as the classes of a teacher. An account that the school never confirmed gets a new one.
  void deleteCredentials(const Account& account);

  // Mails a new password. The old one stays valid until the new one is used. Another request soon afterwards
  // sends no second mail.
  void resetPassword(const Account& account);

  // Returns what the app sends for a typed password: the text itself, or its hash for a school account.
  std::string passwordToSend(const Account& account, const std::string& typed) const;

  // These create an account in two steps. `hashPassword` is slow by design. If there are many accounts, call
  // it on several threads, and then `add` for each account.
  static std::string hashPassword(const std::string& password);
  Account add(const std::string& cls, Json fields, const std::string& hashedPassword);

 private:
  static std::vector<std::string> classesFor(ObjectReader& objects, const std::string& username);
  Json logInAs(const Caller& caller, const Account& account, const std::string& password);
  bool wasMailed(const std::string& objectId, const std::string& password);
  std::string registerLetter(const Account& account, const std::string& address);
  Json createSession(const Account& account, const std::string& passwordHash);
  void countSignUp(const std::string& from);

  Objects& objects_;
  std::string passwordHashKey_;
  PasswordThrottle throttle_;
};

// Returns a random password that a child can read out and type: "tomalu-kenipo-47".
std::string easyPassword();

}  // namespace cloud
