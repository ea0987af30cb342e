#include "cloud/accounts.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <array>
#include <thread>

#include "cloud/belongings.h"
#include "cloud/errors.h"
#include "cloud/faults.h"
#include "cloud/forms.h"
#include "cloud/mail.h"
#include "engine/data/cipher.h"

namespace cloud {

using namespace engine;

namespace {

const std::string wrongPassword = "The user name, the e-mail address or the password is wrong.",
                  nameTaken = "This user name or e-mail address is taken.";

// Returns the salt and the scrypt hash as one base64 text. This takes 16 MB and some time, so a `FairQueue`
// limits how many API calls do it at once.
std::string scrypt(const std::string& password, const std::string& salt) {
  const int cost = faults::areEnabled() ? 1 << 4 : 1 << 14;  // weak for tests, which create many accounts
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

// Only this hash of a token is stored, so nobody can sign in with what a stolen database contains.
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

// True if a name begins or ends with a blank. On the screen, such a name would look the same as the name
// without the blank.
bool hasBlankEnd(std::string_view name) {
  return std::ranges::any_of(std::array{" ", "\u00A0", "\u200B", "\u3000", "\uFEFF"},
                             [&](auto blank) { return name.starts_with(blank) || name.ends_with(blank); });
}

bool isUnconfirmed(const Json& account) { return valueAt(account, "confirmed") == false; }

Caller callerFor(const Account& account, const std::string& from, const std::string& token = "") {
  return {.from = from,
          .token = token,
          .cls = account.cls,
          .objectId = account.id(),
          .username = account.username(),
          .reviewRole = textAt(account.record, "reviewrole"),
          .isConfirmed = !isUnconfirmed(account.record)};
}

constexpr long long letterLifetime = 24 * 3600;  // how long a mailed password is valid, in seconds

// The longest user name and password that the app accepts for a new account, in characters.
constexpr int maxNameLength = 24, maxPasswordLength = 24;

}  // namespace

bool Caller::belongsTo(std::string_view suffix) const {
  return isConfirmed && (cls == "Teachers" + std::string(suffix) || cls == "Students" + std::string(suffix));
}

std::string unconfirmedMessage(std::string_view cls) {
  return "Your school first has to confirm that you are a "s +
         (cls.starts_with("Teachers") ? "teacher." : "pupil.");
}

FairQueue::Slot waitForSlot(const Caller& caller) {
  static auto &known = *new FairQueue(8), &strangers = *new FairQueue(2);
  if (caller.isKnown()) return {known, {.group = caller.objectId, .isConnected = caller.isConnected}};
  return {strangers, {.group = caller.from, .name = caller.objectId, .isConnected = caller.isConnected}};
}

bool PasswordThrottle::check(const std::string& account, const Caller& caller,
                             const std::function<bool()>& isRight) {
  using std::chrono::seconds, std::chrono::minutes;
  constexpr int freeAttempts = 5;
  constexpr auto pause = std::chrono::milliseconds(800);
  std::unique_lock lock(mutex_);
  const auto arrival = Clock::now();
  if (arrival - lastCleanup_ > minutes(1)) {
    lastCleanup_ = arrival;
    std::erase_if(attempts_, [&](auto& each) {
      auto& attempts = each.second;
      return !attempts.isBusy && attempts.waiting.empty() && arrival - attempts.lastUsed > minutes(10);
    });
  }
  auto& attempts = attempts_[{account, caller.from}];
  attempts.lastUsed = arrival;

  const int ticket = ++lastTicket_;
  attempts.waiting.push_back(ticket);
  // After five wrong passwords, the newest and the oldest of the waiting attempts take turns. Otherwise an
  // attacker could keep the account's owner waiting: by guessing continuously if the newest were always next,
  // or by a thousand guesses at once if the oldest were.
  const auto isTurn = [&] {
    const int next = attempts.wrong % 2 ? attempts.waiting.front() : attempts.waiting.back();
    return !attempts.isBusy && (attempts.wrong < freeAttempts || next == ticket);
  };
  while (!attempts.changed.wait_for(lock, seconds(1), isTurn)) {
    if (caller.isConnected() && Clock::now() - arrival < seconds(25)) continue;
    std::erase(attempts.waiting, ticket);
    throw Refused{"There were too many wrong passwords. Please wait a minute."};
  }
  std::erase(attempts.waiting, ticket);

  attempts.isBusy = true;
  lock.unlock();
  bool right = false;
  std::exception_ptr error;
  try {
    right = isRight();
  } catch (...) {
    error = std::current_exception();
  }
  lock.lock();
  if (!error) attempts.wrong = right ? 0 : attempts.wrong + 1;
  if (attempts.wrong > freeAttempts) {
    // Delays the next attempt. This reply is delayed, too: otherwise the client could send its next guess
    // during the pause, and come before others who have been waiting.
    lock.unlock();
    std::this_thread::sleep_for(pause);
    lock.lock();
  }
  attempts.isBusy = false;
  attempts.changed.notify_all();
  if (error) std::rethrow_exception(error);
  return right;
}

Accounts::Accounts(Objects& objects, std::string passwordHashKey)
    : objects_(objects), passwordHashKey_(std::move(passwordHashKey)) {
  objects_.rows("CREATE TABLE IF NOT EXISTS secrets (objectId PRIMARY KEY, class, password)");
  objects_.rows("CREATE INDEX IF NOT EXISTS secretsOf ON secrets (class, objectId)");
  // Mailed passwords that have not been used yet.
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

std::vector<std::string> Accounts::classesFor(ObjectReader& objects, const std::string& username) {
  if (username.find('.') != 6) return {"_User"};
  auto school = objects.first("Schools", {{"schoolname", username.substr(0, 6)}});
  if (!school) return {};
  auto suffix = textAt(*school, "suffix");
  return {"Teachers" + suffix, "Students" + suffix};
}

std::optional<Account> Accounts::findByName(ObjectReader& objects, const std::string& username) {
  for (auto& cls : classesFor(objects, username))
    if (auto found = objects.first(cls, {{"username", username}})) return Account{cls, std::move(*found)};
  return {};
}

std::optional<Account> Accounts::findByEmail(ObjectReader& objects, const std::string& email) {
  auto found =
      objects.rows("SELECT fields FROM objects WHERE class = '_User' AND email = ? COLLATE NOCASE", {email});
  if (found.empty()) return {};
  return Account{"_User", Json::parse(found[0]["fields"])};
}

Caller Accounts::authenticate(const std::string& token, const std::string& from) {
  if (token.empty()) return {.from = from};
  Objects::ReadConnection reader(objects_);  // doesn't wait for writers
  auto found =
      reader.rows("SELECT class, objectId FROM sessions JOIN secrets USING (objectId) WHERE token = ?",
                  {fingerprint(token)});
  const std::string cls = found.empty() ? "" : found[0]["class"];
  const auto account = found.empty() ? std::nullopt : reader.get(cls, found[0]["objectId"]);
  return account ? callerFor({cls, *account}, from, token) : Caller{.from = from};
}

// Creates a session after a sign-up or a log-in. Throws Refused if the password has been changed since it was
// checked.
Json Accounts::createSession(const Account& account, const std::string& passwordHash) {
  auto token = randomText(40);
  const bool isCreated = objects_.any(
      "INSERT INTO sessions (token, objectId) SELECT ?, objectId FROM secrets WHERE objectId = ?"
      " AND password = ? RETURNING objectId",
      {fingerprint(token), account.id(), passwordHash});
  if (!isCreated) throw Refused{wrongPassword};
  // A client could sign in all day long and fill the database. So only the newest 1000 sessions of an account
  // are kept: nobody has more tablets. Older versions kept all sessions. These may be too many to delete in
  // one statement, so at most 5000 are deleted at a time.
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
  // Tablets put "global." before the name of an individual account, and use "offline" for users who are not
  // signed in.
  const auto length = characterCount(username) + (account.cls == "_User" ? 7 : 0);
  if (length > maxNameLength) throw Refused{"This user name is too long."};
  if (!isPathPart(username) || !hasOneLine(username) || hasBlankEnd(username) || username == "offline" ||
      !std::ranges::count(classesFor(objects_, username), account.cls))
    throw Refused{"This user name can't be used."};
  // If the name of a file ends with "_print" or "_ebook", tablets treat the file as an order for copies of a
  // book. The file of a pupil's work is named after the pupil, and must not look like an order.
  if (account.cls != "_User" && (username.ends_with("_print") || username.ends_with("_ebook")))
    throw Refused{"User names of a school can't end with _print or _ebook."};
}

void Accounts::checkEmail(const Account& account) {
  if (account.cls == "_User" && !isMailAddress(textAt(account.record, "email")))
    throw Refused{"This is not a valid e-mail address."};
}

Json Accounts::signUp(const std::string& cls, Json fields, const std::string& from) {
  checkUsername({cls, fields});
  checkEmail({cls, fields});
  auto password = hashPassword(textAt(fields, "password"));
  fields.erase("password");
  Account account;
  objects_.transaction([&] {
    if (!from.empty()) {
      countSignUp(from);
      const std::string username = textAt(fields, "username");
      const bool isFormer = objects_.any("SELECT class FROM formerAccounts WHERE username = ?", {username});
      if (isFormer || hasBelongings(objects_, username)) throw Refused{nameTaken};
    }
    account = add(cls, std::move(fields), password);
  });
  return createSession(account, password);
}

// Limits the sign-ups per day from one IP address. The limit is high, since all tablets of a school may share
// an address.
void Accounts::countSignUp(const std::string& from) {
  constexpr int maxPerDay = 500;
  const long long today = now() / (24 * 3600);
  objects_.rows("DELETE FROM signUps WHERE day <> ?", {today});
  const auto counted = objects_.rows(
      "INSERT INTO signUps (address, day, count) VALUES (?, ?, 1) ON CONFLICT DO UPDATE SET count = count + "
      "1 RETURNING count",
      {from, today});
  if (std::stoi(counted[0]["count"]) > maxPerDay)
    throw Refused{"Too many people have signed up from your network today. Please try again tomorrow."};
}

std::string Accounts::hashPassword(const std::string& password) {
  if (password.empty() || password.size() > 200) throw Refused{"This password can't be used."};
  return scrypt(password, randomText(16));
}

Account Accounts::add(const std::string& cls, Json fields, const std::string& hashedPassword) {
  Account account{cls, std::move(fields)};
  objects_.transaction([&] {
    if (findByName(objects_, account.username()) ||
        (cls == "_User" && findByEmail(objects_, textAt(account.record, "email"))))
      throw Refused{nameTaken};
    const auto former = objects_.rows(
        "DELETE FROM formerAccounts WHERE username = ? RETURNING class, objectId", {account.username()});
    const bool keepsId = !former.empty() && former[0]["class"] == cls;
    account.record = objects_.create(cls, std::move(account.record), "",
                                     keepsId ? std::string(former[0]["objectId"]) : randomText(16));
    objects_.rows("INSERT INTO secrets (objectId, class, password) VALUES (?, ?, ?)",
                  {account.id(), cls, hashedPassword});
  });
  return account;
}

void Accounts::deleteCredentials(const Account& account) {
  for (std::string table : {"sessions", "letters", "secrets"})
    objects_.rows("DELETE FROM " + table + " WHERE objectId = ?", {account.id()});
  // Deleted accounts reserve their names. An account that the school hasn't confirmed doesn't: somebody else
  // may have created it, and the pupil or teacher with this name may still want to sign up.
  if (isUnconfirmed(account.record)) return;
  objects_.rows("INSERT OR REPLACE INTO formerAccounts (class, username, objectId) VALUES (?, ?, ?)",
                {account.cls, account.username(), account.id()});
}

// Limits how many passwords are hashed at a time, since each takes 16 MB. Known accounts (confirmed school
// accounts, editors and reviewers) have a queue of their own. Otherwise an attacker could create many other
// accounts, guess at their passwords all the time, and so keep everybody else waiting.
static FairQueue& passwordQueue(bool isKnown) {
  static auto &known = *new FairQueue(4), &strangers = *new FairQueue(4);
  return isKnown ? known : strangers;
}

Json Accounts::logInAs(const Caller& caller, const Account& account, const std::string& password) {
  auto id = account.id();
  std::string passwordHash;
  const bool fits = throttle_.check(id, caller, [&] {
    const auto found = objects_.rows("SELECT password FROM secrets WHERE objectId = ?", {id});
    if (found.empty()) return false;
    passwordHash = found[0]["password"];
    FairQueue::Slot slot(passwordQueue(callerFor(account, caller.from).isKnown()),
                         {.group = caller.from, .name = id, .isConnected = caller.isConnected});
    bool isRight = matches(password, passwordHash);
    if (!isRight && wasMailed(id, password)) {
      passwordHash = changePassword({.objectId = id}, password);  // the old password becomes invalid
      isRight = true;
    }
    // The queue serves those first who have used it least. Only wrong passwords count as usage.
    if (isRight) slot.excludeFromUsage();
    return isRight;
  });
  if (!fits) throw Refused{wrongPassword};
  return createSession(account, passwordHash);
}

// Returns whether this password was mailed to the account in the last 24 hours. All mailed passwords of an
// account are hashed with the same salt, so the given password has to be hashed only once.
bool Accounts::wasMailed(const std::string& objectId, const std::string& password) {
  auto letters = objects_.rows("SELECT password FROM letters WHERE objectId = ? AND sentAt > ?",
                               {objectId, now() - letterLifetime});
  return !letters.empty() && std::ranges::count(letters, scrypt(password, objectId),
                                                [](auto& letter) { return letter["password"]; }) > 0;
}

Json Accounts::logIn(const Caller& caller, const std::string& email, const std::string& password) {
  auto account = findByEmail(objects_, email);
  if (!account) throw Refused{wrongPassword};
  return logInAs(caller, *account, password);
}

Json Accounts::schoolLogIn(const Caller& caller, const std::string& username, const std::string& hash) {
  auto account = findByName(objects_, username);
  if (!account || account->cls == "_User") throw Refused{wrongPassword};
  return logInAs(caller, *account, hash);
}

std::string Accounts::changePassword(const Caller& caller, const std::string& password) {
  auto passwordHash = hashPassword(password);
  objects_.transaction([&] {
    objects_.rows("UPDATE secrets SET password = ? WHERE objectId = ?", {passwordHash, caller.objectId});
    objects_.rows("DELETE FROM letters WHERE objectId = ?", {caller.objectId});
    // All other sessions end.
    objects_.rows("DELETE FROM sessions WHERE objectId = ? AND token <> ?",
                  {caller.objectId, fingerprint(caller.token)});
  });
  return passwordHash;
}

void Accounts::endSessions(const Account& account) {
  objects_.rows("DELETE FROM sessions WHERE objectId = ?", {account.id()});
}

// Registers a new letter, which is a mail with a new password, and returns its id. After each letter there is
// a pause for its address. During the pause, returns "" if the address has received a letter for this
// account, and otherwise throws Refused.
std::string Accounts::registerLetter(const Account& account, const std::string& address) {
  constexpr long long firstPause = 600;  // seconds; twice as long after each further letter
  auto lock = objects_.lock();
  // Deletes the letters that were sent more than a day ago. Also deletes letters whose time is more than a
  // day in the future: the clock was wrong when they were sent.
  objects_.rows("DELETE FROM letters WHERE sentAt <= ? OR sentAt > ?",
                {now() - letterLifetime, now() + letterLifetime});
  auto letters =
      objects_.rows("SELECT objectId, sentAt FROM letters WHERE address = ? COLLATE NOCASE", {address});
  if (!letters.empty() &&
      now() < std::stoll(letters.back()["sentAt"]) + (firstPause << (letters.size() - 1))) {
    if (std::ranges::count(letters, account.id(), [](auto& letter) { return letter["objectId"]; })) return "";
    throw Refused{"Your e-mail address has just received a password for another account. Please try later."};
  }
  return objects_.rows("INSERT INTO letters (objectId, address, sentAt) VALUES (?, ?, ?) RETURNING id",
                       {account.id(), address, now()})[0]["id"];
}

void Accounts::resetPassword(const Account& account) {
  auto email = textAt(account.record, "email");
  if (!isMailAddress(email)) throw Refused{"This account has no e-mail address. Please ask your teacher."};
  if (isUnconfirmed(account.record)) throw Refused{unconfirmedMessage(account.cls)};
  auto number = registerLetter(account, email);
  if (number.empty()) return;  // the password in the last letter is still valid
  auto password = easyPassword();
  // The letter doesn't contain the full name: otherwise somebody could sign up with another person's address,
  // and send that person any message in place of a name.
  std::string letter;
  for (auto& line :
       {"Hello,"s, ""s, "Here is a new password for your Storymint account " + account.username() + ":", ""s,
        "    " + password, ""s,
        "It works for one day. Your old password works, too, until you use the new one. If you did"s,
        "not ask for it, just go on with your old password."s, ""s, "Happy reading!"s, "Storymint"s})
    letter += line + "\r\n";
  try {
    const auto hash = [&] {
      FairQueue::Slot slot(passwordQueue(false), {.group = email});
      return scrypt(passwordToSend(account, password), account.id());
    }();
    objects_.rows("UPDATE letters SET password = ? WHERE id = ?", {hash, number});
    sendMail(email, "Your new Storymint password", letter);
  } catch (...) {  // a letter that was not sent must not delay the next one
    objects_.rows("DELETE FROM letters WHERE id = ?", {number});
    throw;
  }
}

std::string Accounts::passwordToSend(const Account& account, const std::string& typed) const {
  if (typed.empty() || characterCount(typed) > maxPasswordLength)
    throw Refused{"A password needs 1 to 24 letters."};
  if (hasBlankEnd(typed) || !hasOneLine(typed))
    throw Refused{"A password can't begin or end with a space, or contain a tab."};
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
