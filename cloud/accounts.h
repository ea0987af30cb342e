// Who the users are: sign-up, log-in, passwords, session tokens. An account is an object of the class _User,
// or of a school's Teachers or Students class; its secrets are kept apart from it and never leave this file.
#pragma once

#include <chrono>
#include <condition_variable>

#include "cloud/objects.h"
#include "cloud/turns.h"
#include "engine/base/letters.h"

namespace cloud {

// Who sends a request. Nobody in particular when there is no valid token.
struct Caller {
  std::string from{};  // the address
  std::string token{}, cls{}, objectId{}, username{}, reviewRole{};
  bool isConfirmed = true;  // false for who signed up at a school by himself, until the desk knows him
  std::function<bool()> isThere = [] { return true; };  // who has gone waits for no answer

  explicit operator bool() const { return !objectId.empty(); }
  bool edits() const { return reviewRole == "Editor" || reviewRole == "Both"; }
  bool reviews() const { return reviewRole == "Reviewer" || reviewRole == "Both"; }
  // Confirmed at a school, or an editor or reviewer. Anybody can make other accounts, as many as he likes.
  bool isKnown() const { return edits() || reviews() || (isConfirmed && !cls.empty() && cls != "_User"); }
  bool belongsTo(std::string_view suffix) const;  // a teacher or a student of that school
  bool teachesAt(std::string_view suffix) const { return belongsTo(suffix) && cls.starts_with("Teachers"); }
};

// One caller's calls wait for each other, and not everybody for them. Anybody can make accounts, as many as
// he likes, so those are few at a time, and all of one address count together: whoever a school knows doesn't
// wait for them.
Turns::Turn turnOf(const Caller& caller);

std::string mustBeConfirmed(std::string_view cls);  // told to a teacher or pupil who isn't

// Slows down who guesses. After a few wrong passwords for one account from one address there is a pause
// before the next one is tried: the newest and the oldest in turn, so that somebody who knows the password
// gets in between. From elsewhere nobody notices anything.
class Patience {
 public:
  bool check(const std::string& account, const Caller& caller, const std::function<bool()>& isRight);

 private:
  using Clock = std::chrono::steady_clock;
  struct Door {
    int wrong = 0;
    bool isBusy = false;
    std::vector<int> waiting{};
    Clock::time_point used{};
    std::condition_variable moved{};  // wakes those before this door alone
  };
  std::mutex lock_;
  Clock::time_point cleaned_{};
  std::map<std::pair<std::string, std::string>, Door> doors_;
  int visitors_ = 0;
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
  Accounts(Objects& objects, std::string passwordHashKey);

  static bool isAccountClass(std::string_view cls);

  std::optional<Account> named(const std::string& username);  // "anna", or "sch001.anna" of a school
  std::optional<Account> mailedAt(const std::string& email);  // individual users only

  Caller whoHas(const std::string& token, const std::string& from);

  // These answer the account's record with a fresh session token. A password is what the user typed, or the
  // hash that the app makes of it for a school account.
  // `fields` with the password among them; `from` is the caller's address, "" at the maker's desk.
  Json signUp(const std::string& cls, Json fields, const std::string& from = "");
  Json logIn(const Caller& caller, const std::string& email, const std::string& password);
  Json schoolLogIn(const Caller& caller, const std::string& username, const std::string& hash);

  // These throw Refused when no tablet would let them in.
  void checkUsername(const Account& account);
  void checkEmail(const Account& account);
  std::string changePassword(const Caller& caller, const std::string& password);  // gives what is kept of it
  void endSessions(const Account& account);  // its tablets know it by a name that it no longer has
  // All but the account's record, and whose name it was: whoever gets that one next goes on with what others'
  // records call by its objectId, such as a teacher's classes.
  void forget(const Account& account);

  // Mails a new password. The old one stays valid until the new one is used. Whoever asks again soon gets no
  // second letter: the first one holds.
  void resetPassword(const Account& account);

  // What the app sends for a typed password.
  std::string sent(const Account& account, const std::string& typed) const;

  // Signing up in two steps, for many at once: the first takes a while.
  static std::string hashed(const std::string& password);
  Account add(const std::string& cls, Json fields, const std::string& hashedPassword);

 private:
  std::vector<std::string> classesFor(const std::string& username);
  Json letIn(const Caller& caller, const Account& account, const std::string& password);
  bool wasMailed(const std::string& objectId, const std::string& password);
  std::string beginLetter(const Account& account, const std::string& address);
  Json admit(const Account& account, const std::string& secret);
  void countSignUp(const std::string& from);

  Objects& objects_;
  std::string passwordHashKey_;
  Patience patience_;
};

// One that a child can read out and type: "tomalu-kenipo-47".
std::string easyPassword();

}  // namespace cloud
