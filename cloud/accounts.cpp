#include "cloud/accounts.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <array>
#include <thread>

#include "cloud/answers.h"
#include "cloud/belongings.h"
#include "cloud/faults.h"
#include "cloud/forms.h"
#include "cloud/mail.h"
#include "engine/data/cipher.h"

namespace cloud {

using namespace engine;

namespace {

const std::string wrongPassword = "The user name, the e-mail address or the password is wrong.",
                  isTaken = "This user name or e-mail address is taken.";

// Salt and scrypt hash as one base64 text. It takes 16 MB and a while, so whoever needs one has a turn.
std::string scrypt(const std::string& password, const std::string& salt) {
  const int cost = faults::areOpen() ? 1 << 4 : 1 << 14;  // tests make many people, and nobody steals them
  unsigned char hash[32];
  if (EVP_PBE_scrypt(password.data(), password.size(), reinterpret_cast<const unsigned char*>(salt.data()),
                     salt.size(), cost, 8, 1, 32 << 20, hash, sizeof hash) != 1)
    throw HttpError{500};
  return toBase64(salt + std::string(reinterpret_cast<char*>(hash), sizeof hash));
}

bool matches(const std::string& password, const std::string& stored) {
  auto salt = fromBase64(stored).value_or("").substr(0, 16);
  if (salt.size() < 16) return false;
  auto hash = scrypt(password, salt);
  return hash.size() == stored.size() && CRYPTO_memcmp(hash.data(), stored.data(), hash.size()) == 0;
}

// Only this is kept of a token: what is read out of the file signs nobody in.
std::string fingerprint(const std::string& token) {
  unsigned char hash[EVP_MAX_MD_SIZE];
  unsigned length = 0;
  EVP_Digest(token.data(), token.size(), hash, &length, EVP_sha256(), nullptr);
  return toBase64({reinterpret_cast<char*>(hash), length});
}

bool isMailAddress(const std::string& text) {
  auto at = text.find('@');
  return at != std::string::npos && at > 0 && at + 1 < text.size() && text.size() <= 254 &&
         std::ranges::none_of(text,
                              [](unsigned char c) { return c <= ' ' || c == 127 || c == '<' || c == '>'; });
}

// Nobody could tell such a name from the one without its blank.
bool hasBlankEnd(std::string_view name) {
  return std::ranges::any_of(std::array{" ", "\u00A0", "\u200B", "\u3000", "\uFEFF"},
                             [&](auto blank) { return name.starts_with(blank) || name.ends_with(blank); });
}

bool isUnconfirmed(const Json& account) { return valueAt(account, "confirmed") == false; }

Caller signedIn(const Account& account, const std::string& from, const std::string& token = "") {
  return {.from = from,
          .token = token,
          .cls = account.cls,
          .objectId = account.id(),
          .username = account.username(),
          .reviewRole = textAt(account.record, "reviewrole"),
          .isConfirmed = !isUnconfirmed(account.record)};
}

constexpr long long letterHolds = 24 * 3600;  // seconds

// Apps let nobody type more.
constexpr int longestName = 24, longestPassword = 24;

}  // namespace

bool Caller::belongsTo(std::string_view suffix) const {
  return isConfirmed && (cls == "Teachers" + std::string(suffix) || cls == "Students" + std::string(suffix));
}

std::string mustBeConfirmed(std::string_view cls) {
  return "Your school has to confirm first that you are a "s +
         (cls.starts_with("Teachers") ? "teacher." : "pupil.");
}

Turns::Turn turnOf(const Caller& caller) {
  static auto &known = *new Turns(8), &strangers = *new Turns(2);
  if (caller.isKnown()) return {known, {.house = caller.objectId, .isThere = caller.isThere}};
  return {strangers, {.house = caller.from, .name = caller.objectId, .isThere = caller.isThere}};
}

bool Patience::check(const std::string& account, const Caller& caller, const std::function<bool()>& isRight) {
  using std::chrono::seconds, std::chrono::minutes;
  constexpr int free = 5;
  constexpr auto pause = std::chrono::milliseconds(800);
  std::unique_lock held(lock_);
  const auto came = Clock::now();
  if (came - cleaned_ > minutes(1)) {
    cleaned_ = came;
    std::erase_if(doors_, [&](auto& each) {
      auto& door = each.second;
      return !door.isBusy && door.waiting.empty() && came - door.used > minutes(10);
    });
  }
  auto& door = doors_[{account, caller.from}];
  door.used = came;

  const int self = ++visitors_;
  door.waiting.push_back(self);
  // Who guesses all the time is always the newest, and who guesses a thousand times at once the oldest.
  const auto isTurn = [&] {
    const int next = door.wrong % 2 ? door.waiting.front() : door.waiting.back();
    return !door.isBusy && (door.wrong < free || next == self);
  };
  while (!door.moved.wait_for(held, seconds(1), isTurn)) {
    if (caller.isThere() && Clock::now() - came < seconds(25)) continue;
    std::erase(door.waiting, self);
    throw Refused{"There were too many wrong passwords. Please wait a minute."};
  }
  std::erase(door.waiting, self);

  door.isBusy = true;
  held.unlock();
  bool right = false;
  std::exception_ptr error;
  try {
    right = isRight();
  } catch (...) {
    error = std::current_exception();
  }
  held.lock();
  if (!error) door.wrong = right ? 0 : door.wrong + 1;
  if (door.wrong > free) {  // who guesses comes back only when the next one is in
    held.unlock();
    std::this_thread::sleep_for(pause);
    held.lock();
  }
  door.isBusy = false;
  door.moved.notify_all();
  if (error) std::rethrow_exception(error);
  return right;
}

Accounts::Accounts(Objects& objects, std::string passwordHashKey)
    : objects_(objects), passwordHashKey_(std::move(passwordHashKey)) {
  objects_.rows("CREATE TABLE IF NOT EXISTS secrets (objectId PRIMARY KEY, class, password)");
  objects_.rows("CREATE INDEX IF NOT EXISTS secretsOf ON secrets (class, objectId)");
  // Passwords that were mailed and not yet used.
  objects_.rows(
      "CREATE TABLE IF NOT EXISTS letters (id INTEGER PRIMARY KEY, objectId, address, password, sentAt "
      "INTEGER)");
  objects_.rows("CREATE TABLE IF NOT EXISTS sessions (token PRIMARY KEY, objectId)");
  objects_.rows("CREATE INDEX IF NOT EXISTS sessionsOf ON sessions (objectId)");
  objects_.rows("CREATE TABLE IF NOT EXISTS formerAccounts (username PRIMARY KEY, class, objectId)");
  objects_.rows("CREATE TABLE IF NOT EXISTS signUps (address PRIMARY KEY, day INTEGER, count INTEGER)");
}

bool Accounts::isAccountClass(std::string_view cls) {
  return cls == "_User" || cls.starts_with("Teachers") || cls.starts_with("Students");
}

std::vector<std::string> Accounts::classesFor(const std::string& username) {
  if (username.find('.') != 6) return {"_User"};
  auto school = objects_.first("Schools", {{"schoolname", username.substr(0, 6)}});
  if (!school) return {};
  auto suffix = textAt(*school, "suffix");
  return {"Teachers" + suffix, "Students" + suffix};
}

std::optional<Account> Accounts::named(const std::string& username) {
  for (auto& cls : classesFor(username))
    if (auto found = objects_.first(cls, {{"username", username}})) return Account{cls, std::move(*found)};
  return {};
}

std::optional<Account> Accounts::mailedAt(const std::string& email) {
  auto found =
      objects_.rows("SELECT fields FROM objects WHERE class = '_User' AND email = ? COLLATE NOCASE", {email});
  if (found.empty()) return {};
  return Account{"_User", Json::parse(found[0]["fields"])};
}

Caller Accounts::whoHas(const std::string& token, const std::string& from) {
  if (token.empty()) return {.from = from};
  const Objects::Beside beside(objects_);  // nobody waits here for others' changes
  auto found =
      objects_.rows("SELECT class, objectId FROM sessions JOIN secrets USING (objectId) WHERE token = ?",
                    {fingerprint(token)});
  const std::string cls = found.empty() ? "" : found[0]["class"];
  const auto account = found.empty() ? std::nullopt : objects_.get(cls, found[0]["objectId"]);
  return account ? signedIn({cls, *account}, from, token) : Caller{.from = from};
}

// Whoever changes a password locks out all who have the old one, also those who are just coming in.
Json Accounts::admit(const Account& account, const std::string& secret) {
  auto token = randomText(40);
  const bool isIn = objects_.any(
      "INSERT INTO sessions (token, objectId) SELECT ?, objectId FROM secrets WHERE objectId = ?"
      " AND password = ? RETURNING objectId",
      {fingerprint(token), account.id(), secret});
  if (!isIn) throw Refused{wrongPassword};
  // Nobody has that many tablets, but a stranger can sign in all day long. Older services have kept all: too
  // many for one statement.
  objects_.rows(
      "DELETE FROM sessions WHERE rowid IN (SELECT rowid FROM sessions WHERE objectId = ? "
      "ORDER BY rowid DESC LIMIT 5000 OFFSET 1000)",
      {account.id()});
  auto record = account.record;
  record["sessionToken"] = token;
  if (account.cls != "_User")
    record["userrole"] = account.cls.starts_with("Teachers") ? "Teacher" : "Student";
  return record;
}

void Accounts::checkUsername(const Account& account) {
  auto username = account.username();
  // Tablets put "global." before the name of an individual account, and take "offline" for nobody.
  const auto length = letters(username) + (account.cls == "_User" ? 7 : 0);
  if (length > longestName) throw Refused{"This user name is too long."};
  if (!isPathPart(username) || !hasOneLine(username) || hasBlankEnd(username) || username == "offline" ||
      !std::ranges::count(classesFor(username), account.cls))
    throw Refused{"This user name can't be used."};
  // A pupil's work is called after the pupil, and tablets know orders by these ends.
  if (account.cls != "_User" && (username.ends_with("_print") || username.ends_with("_ebook")))
    throw Refused{"User names of a school can't end with _print or _ebook."};
}

void Accounts::checkEmail(const Account& account) {
  if (account.cls == "_User" && !isMailAddress(textAt(account.record, "email")))
    throw Refused{"This is no e-mail address."};
}

Json Accounts::signUp(const std::string& cls, Json fields, const std::string& from) {
  checkUsername({cls, fields});
  checkEmail({cls, fields});
  auto password = hashed(textAt(fields, "password"));
  fields.erase("password");
  Account account;
  objects_.together([&] {
    if (!from.empty()) {
      countSignUp(from);
      const std::string username = textAt(fields, "username");
      const bool isFormer = objects_.any("SELECT class FROM formerAccounts WHERE username = ?", {username});
      if (isFormer || hasBelongings(objects_, username)) throw Refused{isTaken};
    }
    account = add(cls, std::move(fields), password);
  });
  return admit(account, password);
}

// All tablets of a school may share one address.
void Accounts::countSignUp(const std::string& from) {
  constexpr int mostADay = 500;
  const long long today = now() / (24 * 3600);
  objects_.rows("DELETE FROM signUps WHERE day <> ?", {today});
  const auto counted = objects_.rows(
      "INSERT INTO signUps (address, day, count) VALUES (?, ?, 1) ON CONFLICT DO UPDATE SET count = count + "
      "1 RETURNING count",
      {from, today});
  if (std::stoi(counted[0]["count"]) > mostADay)
    throw Refused{"Too many have signed up from your network today. Please try again tomorrow."};
}

std::string Accounts::hashed(const std::string& password) {
  if (password.empty() || password.size() > 200) throw Refused{"This password can't be used."};
  return scrypt(password, randomText(16));
}

Account Accounts::add(const std::string& cls, Json fields, const std::string& hashedPassword) {
  Account account{cls, std::move(fields)};
  objects_.together([&] {
    if (named(account.username()) || (cls == "_User" && mailedAt(textAt(account.record, "email"))))
      throw Refused{isTaken};
    const auto former = objects_.rows(
        "DELETE FROM formerAccounts WHERE username = ? RETURNING class, objectId", {account.username()});
    const bool goesOn = !former.empty() && former[0]["class"] == cls;
    account.record = objects_.create(cls, std::move(account.record), "",
                                     goesOn ? std::string(former[0]["objectId"]) : randomText(16));
    objects_.rows("INSERT INTO secrets (objectId, class, password) VALUES (?, ?, ?)",
                  {account.id(), cls, hashedPassword});
  });
  return account;
}

void Accounts::forget(const Account& account) {
  for (std::string table : {"sessions", "letters", "secrets"})
    objects_.rows("DELETE FROM " + table + " WHERE objectId = ?", {account.id()});
  if (isUnconfirmed(account.record)) return;  // nobody knew him, and the right one may want to sign up
  objects_.rows("INSERT OR REPLACE INTO formerAccounts (class, username, objectId) VALUES (?, ?, ?)",
                {account.cls, account.username(), account.id()});
}

// Each takes 16 MB. Anybody can make accounts and guess at their passwords, so schools have places of their
// own.
static Turns& passwordTurns(bool isKnown) {
  static auto &known = *new Turns(4), &strangers = *new Turns(4);
  return isKnown ? known : strangers;
}

Json Accounts::letIn(const Caller& caller, const Account& account, const std::string& password) {
  auto id = account.id();
  std::string secret;
  const bool fits = patience_.check(id, caller, [&] {
    const auto found = objects_.rows("SELECT password FROM secrets WHERE objectId = ?", {id});
    if (found.empty()) return false;
    secret = found[0]["password"];
    Turns::Turn turn(passwordTurns(signedIn(account, caller.from).isKnown()),
                     {.house = caller.from, .name = id, .isThere = caller.isThere});
    bool isRight = matches(password, secret);
    if (!isRight && wasMailed(id, password)) {
      secret = changePassword({.objectId = id}, password);  // from now on it is the only one
      isRight = true;
    }
    if (isRight) turn.costsNothing();  // only guesses wait for each other
    return isRight;
  });
  if (!fits) throw Refused{wrongPassword};
  return admit(account, secret);
}

// All letters to one account have the same salt, so that one hash is enough for them.
bool Accounts::wasMailed(const std::string& objectId, const std::string& password) {
  auto letters = objects_.rows("SELECT password FROM letters WHERE objectId = ? AND sentAt > ?",
                               {objectId, now() - letterHolds});
  return !letters.empty() && std::ranges::count(letters, scrypt(password, objectId),
                                                [](auto& letter) { return letter["password"]; }) > 0;
}

Json Accounts::logIn(const Caller& caller, const std::string& email, const std::string& password) {
  auto account = mailedAt(email);
  if (!account) throw Refused{wrongPassword};
  return letIn(caller, *account, password);
}

Json Accounts::schoolLogIn(const Caller& caller, const std::string& username, const std::string& hash) {
  auto account = named(username);
  if (!account || account->cls == "_User") throw Refused{wrongPassword};
  return letIn(caller, *account, hash);
}

std::string Accounts::changePassword(const Caller& caller, const std::string& password) {
  auto secret = hashed(password);
  objects_.together([&] {
    objects_.rows("UPDATE secrets SET password = ? WHERE objectId = ?", {secret, caller.objectId});
    objects_.rows("DELETE FROM letters WHERE objectId = ?", {caller.objectId});
    // Whoever else was signed in with the old one has to sign in again.
    objects_.rows("DELETE FROM sessions WHERE objectId = ? AND token <> ?",
                  {caller.objectId, fingerprint(caller.token)});
  });
  return secret;
}

void Accounts::endSessions(const Account& account) {
  objects_.rows("DELETE FROM sessions WHERE objectId = ?", {account.id()});
}

// The number of the new letter, or "" when the last one has only just gone out.
std::string Accounts::beginLetter(const Account& account, const std::string& address) {
  constexpr long long firstPause = 600;  // seconds; twice as long after each further letter
  auto held = objects_.hold();
  objects_.rows("DELETE FROM letters WHERE sentAt <= ? OR sentAt > ?",  // the clock may have been wrong
                {now() - letterHolds, now() + letterHolds});
  auto letters =
      objects_.rows("SELECT objectId, sentAt FROM letters WHERE address = ? COLLATE NOCASE", {address});
  if (!letters.empty() &&
      now() < std::stoll(letters.back()["sentAt"]) + (firstPause << (letters.size() - 1))) {
    if (std::ranges::count(letters, account.id(), [](auto& letter) { return letter["objectId"]; })) return "";
    throw Refused{"A letter about another account has just gone to your e-mail address. Please try later."};
  }
  return objects_.rows("INSERT INTO letters (objectId, address, sentAt) VALUES (?, ?, ?) RETURNING id",
                       {account.id(), address, now()})[0]["id"];
}

void Accounts::resetPassword(const Account& account) {
  auto email = textAt(account.record, "email");
  if (!isMailAddress(email)) throw Refused{"This account has no e-mail address. Please ask your teacher."};
  if (isUnconfirmed(account.record)) throw Refused{mustBeConfirmed(account.cls)};
  auto number = beginLetter(account, email);
  if (number.empty()) return;  // the password in it still holds
  auto password = easyPassword();
  // Without the full name: who signs up with somebody else's address could write to him with it.
  std::string letter;
  for (auto& line :
       {"Hello,"s, ""s, "Here is a new password for your Storymint account " + account.username() + ":", ""s,
        "    " + password, ""s,
        "It works for one day. Your old password works, too, until you use the new one. If you did"s,
        "not ask for it, just go on with your old password."s, ""s, "Happy reading!"s, "Storymint"s})
    letter += line + "\r\n";
  try {
    const auto hash = [&] {
      Turns::Turn turn(passwordTurns(false), {.house = email});
      return scrypt(sent(account, password), account.id());
    }();
    objects_.rows("UPDATE letters SET password = ? WHERE id = ?", {hash, number});
    sendMail(email, "Your new Storymint password", letter);
  } catch (...) {  // nobody has to wait for a letter that has not gone out
    objects_.rows("DELETE FROM letters WHERE id = ?", {number});
    throw;
  }
}

std::string Accounts::sent(const Account& account, const std::string& typed) const {
  if (typed.empty() || letters(typed) > longestPassword) throw Refused{"A password has up to 24 letters."};
  if (hasBlankEnd(typed) || !hasOneLine(typed))
    throw Refused{"This password has a blank at its end, or a tab: nobody would type that."};
  return account.cls == "_User" ? typed : toBase64(hmacSha1(passwordHashKey_, account.username() + typed));
}

std::string easyPassword() {
  auto any = [](int count) {
    unsigned char byte;
    do {
      if (RAND_bytes(&byte, 1) != 1) throw HttpError{500};
    } while (byte >= 256 / count * count);
    return byte % count;
  };
  std::string password;
  for (int syllable = 0; syllable < 6; ++syllable) {
    if (syllable == 3) password += '-';
    password += "bdfghklmnprstvz"[any(15)];
    password += "aeiou"[any(5)];
  }
  return password + "-" + std::to_string(10 + any(90));
}

}  // namespace cloud
