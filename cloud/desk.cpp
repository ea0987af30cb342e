#include "cloud/desk.h"

#include <filesystem>
#include <fstream>
#include <iostream>
#include <regex>

#include "cloud/answers.h"
#include "cloud/belongings.h"
#include "cloud/books.h"
#include "cloud/forms.h"
#include "cloud/rights.h"
#include "cloud/storage.h"
#include "cloud/web.h"
#include "engine/net/http.h"

namespace cloud {

using namespace engine;

namespace {

using Words = std::vector<std::string>;

// Excel's lists have all of these. With a sign that nobody sees, no password would ever be right, and no name
// known.
void checkText(const std::string& word) {
  if (!isUtf8(word) || word.ends_with('\r') || word.starts_with("\uFEFF") ||
      word.find("=\uFEFF") != word.npos)
    throw Refused{
        "This text comes from a file of another system. Save it anew: as UTF-8 without BOM, with the line "
        "ends of Linux"};
}

// "title=The Moon" is a text; "isActive:=true" is JSON, and "title:=null" takes the field away.
Json fields(const Words& words, std::size_t from) {
  Json fields = Json::object();
  for (auto i = from; i < words.size(); ++i) {
    auto& word = words[i];
    checkText(word);
    auto equals = word.find('=');
    bool isJson = equals != word.npos && equals > 0 && word[equals - 1] == ':';
    auto name = word.substr(0, equals - isJson);
    if (equals == word.npos || !isPlainName(name))
      throw Refused{"\"" + word +
                    "\" is no FIELD=TEXT. A text with blanks stands in quotes: fullname='Zoe Lind'"};
    auto text = word.substr(equals + 1);
    auto value = isJson ? parseJson(text) : std::optional(Json(text));
    if (!value)
      throw Refused{"\"" + word + "\": behind := stands a number, true, false or null, and a text behind ="};
    fields[name] = *value;
  }
  return fields;
}

bool book(Objects& objects, Accounts& accounts, const Place& place, const Words& words) {
  if (words.size() < 4) return false;
  auto about = fields(words, 3);
  checkForm(objects, "BooksPublished", about);
  std::cout << addBook(objects, accounts, place, words[1], words[2], about).dump(2) << "\n";
  return true;
}

bool list(Objects& objects, const std::string& cls, const Words& words) {
  auto where = fields(words, 2);
  checkForm(objects, cls, where);
  for (Query query{.cls = cls, .where = where};;) {
    auto found = objects.find(query);
    for (auto& object : found) std::cout << object.dump() << "\n";
    if (found.empty()) return true;
    query.skip += int(found.size());
  }
}

Json changeAccount(Objects& objects, Accounts& accounts, const Account& account, Json changes) {
  Account changed = account;
  changed.record.update(changes);
  const bool isRenamed = changed.username() != account.username();
  if (isRenamed) accounts.checkUsername(changed);
  if (changes.contains("email")) accounts.checkEmail(changed);
  auto isTaken = [&](const std::optional<Account>& other) { return other && other->id() != account.id(); };
  if (isTaken(accounts.named(changed.username())) ||
      (account.cls == "_User" && isTaken(accounts.mailedAt(textAt(changed.record, "email")))))
    throw Refused{"This user name or e-mail address is taken."};
  if (isRenamed && account.cls != "_User" && !changes.contains("password"))
    throw Refused{"The old password fits the old user name only. Give a new one, too: username=" +
                  changed.username() + " password=..."};
  objects.together([&] {
    if (changes.contains("password"))
      accounts.changePassword({.objectId = account.id()},
                              accounts.sent(changed, textAt(changes, "password")));
    changes.erase("password");
    if (isRenamed) {
      renameBelongings(objects, account.username(), changed.username());
      accounts.endSessions(account);
    }
    changed.record = objects.update(account.cls, account.id(), changes).value();
  });
  return changed.record;
}

// The archives that wait in the storage for this order. A child's own is called after the child or the book;
// a teacher's order is for all that lie there, except what an earlier order has brought.
Rows archivesOf(Objects& objects, const Json& order) {
  auto school = objects.first("Schools", {{"schoolname", textAt(order, "username").substr(0, 6)}});
  if (!school) throw Refused{"The school of this order is not there any more."};
  auto folder = textAt(order, "requrl"),
       ending = textAt(order, "reqtype") == "For_EBook" ? "_ebook"s : "_print"s;
  auto all =
      objects.rows("SELECT key, file, modified FROM files WHERE bucket = ? AND substr(key, 1, length(?)) = ?",
                   {textAt(*school, "folder"), folder, folder});
  // Anybody can write an order that names others' folders. A teacher's class may be gone by now.
  const auto suffix = textAt(*school, "suffix"), username = textAt(order, "username");
  const auto teacher = objects.first("Teachers" + suffix, {{"username", username}});
  const bool isTeachers = teacher && valueAt(*teacher, "confirmed") != false;
  const Caller pupil{.cls = "Students" + suffix, .username = username};
  const auto homeBooks = textAt(*school, "schoolname") + "/hscopy/";  // everybody's own
  std::erase_if(all, [&](auto& row) {
    return !row["key"].ends_with(ending + ".zip") || !isPathPart(row["key"].substr(folder.size())) ||
           !((isTeachers && !row["key"].starts_with(homeBooks)) ||
             mayUse(objects, pupil, textAt(*school, "folder"), row["key"], true));
  });
  for (std::string field : {"username", "activityname"})
    for (auto& row : all)
      if (row["key"] == folder + textAt(order, field) + ending + ".zip") {
        Rows one;
        one.push_back(row);
        return one;
      }
  const auto before = objects.find({.cls = "Sales",
                                    .where = {{"requrl", folder},
                                              {"reqtype", textAt(order, "reqtype")},
                                              {"createdAt", {{"$lt", valueAt(order, "createdAt")}}}}});
  const auto isPrinted = [&](const Row& row) {
    return std::ranges::any_of(before, [&](const Json& other) {
      const auto orderer = textAt(other, "username");
      return valueAt(other, "createdAt") >= std::stoll(row["modified"]) &&
             (orderer == username || row["key"] == folder + orderer + ending + ".zip");
    });
  };
  // When nothing has come since, all are wanted once more.
  if (!std::ranges::all_of(all, isPrinted)) std::erase_if(all, isPrinted);
  return all;
}

// Two children may call their books the same, and one may order two works: each has a file of its own.
std::filesystem::path placeIn(const std::filesystem::path& folder, const std::string& name,
                              const std::string& file) {
  const auto contents = [](const std::string& of) {
    std::ifstream from(of, std::ios::binary);
    return std::string(std::istreambuf_iterator(from), {});
  };
  for (int n = 1;; ++n) {
    const auto place = folder / (n == 1 ? name : std::to_string(n) + "_" + name);
    if (!std::filesystem::exists(place) || contents(place) == contents(file)) return place;
  }
}

// Fetches an order's archives into a folder of this machine, and marks it as under way.
bool order(Objects& objects, const Words& words) {
  if (words.size() < 2 || words.size() > 3) return false;
  auto order = objects.get("Sales", words[1]);
  if (!order) throw Refused{"There is no order " + words[1] + ". See: storymint-cloud list Sales"};
  auto archives = archivesOf(objects, *order);
  if (archives.empty()) throw Refused{"The archive of this order is not in the storage any more."};
  const std::filesystem::path folder = words.size() > 2 ? words[2] : ".";
  for (auto& archive : archives) {
    const auto file = onDisk(documents / ("files/" + archive["file"])).value();
    const auto place = placeIn(folder, archive["key"].substr(archive["key"].rfind('/') + 1), file);
    std::error_code failed;
    std::filesystem::create_directories(folder, failed);
    std::filesystem::copy_file(file, place, std::filesystem::copy_options::overwrite_existing, failed);
    if (failed) {
      std::error_code ignored;
      if (std::filesystem::is_regular_file(place, ignored)) std::filesystem::remove(place, ignored);
      throw Refused{place.string() + " can't be written: " + failed.message()};
    }
    std::cout << place.string() << "\n";
  }
  objects.update("Sales", words[1], {{"status", "InProgress"}});
  return true;
}

// Tablets take what has no server in front from the folder for contests.
void checkContest(const Place& place, const Json& changes) {
  static const std::regex form(R"(none|\d{4}-(0\d|1[0-2])-([0-2]\d|3[01])(.\d\d:\d\d.*)?)");
  const std::string end = textAt(changes, "endDate");  // tablets compare it letter by letter
  if (!end.empty() && !std::regex_match(end, form))
    throw Refused{"A contest ends like this: endDate=2027-03-01T18:00"};
  const std::string web = place["webAddress"];
  for (std::string field : {"compimgUrl", "compbookUrl", "resultimgUrl", "resultwebUrl"}) {
    auto address = textAt(changes, field);
    if (address.empty() || address == "none") continue;
    if (!isWebAddress(address)) address = web + "/VYPCompete/" + address;
    if (!address.starts_with(web + "/")) {
      if (!httpNow({.url = address, .timeout = 10s}).ok())
        throw Refused{field + ": " + address + " can't be fetched. What these services have begins with " +
                      web};
      continue;
    }
    auto file = webPath(address.substr(web.size()));
    if (!fileExists(shownAt(file)))
      throw Refused{field + ": there is no file " + onDisk(file).value_or(file.name) +
                    ". Copy it there first."};
  }
}

// Changes the object, or makes a new one where there is none, and gives what it is by then.
Json set(Objects& objects, Accounts& accounts, const std::string& cls, const std::optional<Json>& object,
         Json changes) {
  const bool isAccount = Accounts::isAccountClass(cls);
  checkChange(objects, cls, changes, object.value_or(Json()));
  if (object && isAccount) return changeAccount(objects, accounts, {cls, *object}, changes);
  if (object) return objects.update(cls, textAt(*object, "objectId"), changes).value();
  if (isAccount) changes["password"] = accounts.sent({cls, changes}, textAt(changes, "password"));
  Json made = isAccount ? accounts.signUp(cls, changes) : objects.create(cls, changes);
  made.erase("sessionToken");
  return made;
}

}  // namespace

bool atTheDesk(Objects& objects, Accounts& accounts, const Place& place, const Words& words) {
  auto& command = words[0];
  if (command == "book") return book(objects, accounts, place, words);
  if (command == "order") return order(objects, words);
  bool isKnown = command == "list" || command == "show" || command == "set" || command == "delete";
  if (!isKnown || words.size() < 2 || !isPlainName(words[1])) return false;
  auto& cls = words[1];
  if (command == "list") return list(objects, cls, words);

  if (words.size() < 3) return false;
  checkText(words[2]);
  checkForm(objects, cls, Json::object());
  auto object = objects.get(cls, words[2]);
  const bool isNew = command == "set" && words[2] == "new";  // a child may be called so
  // Of all else somebody may have several, and `delete` would take any one of them.
  const bool isNamed = cls == "Schools" || Accounts::isAccountClass(cls);
  if (!object && !isNew && isNamed)
    object = objects.first(cls, {{cls == "Schools" ? "schoolname" : "username", words[2]}});
  if (!object && !isNew) throw Refused{"There is no object " + words[2] + " in " + cls + "."};

  if (command == "set") {
    auto changes = fields(words, 3);
    if (changes.empty()) return false;
    if (cls == "Schools" && !object && !changes.contains("url")) changes["url"] = place["storageHost"];
    if (cls == "Competition") checkContest(place, changes);
    object = set(objects, accounts, cls, object, changes);
  } else if (words.size() != 3) {
    return false;
  } else if (command == "delete") {
    if (Accounts::isAccountClass(cls)) accounts.forget({cls, *object});
    return removeWithFiles(objects, cls, *object);
  }
  std::cout << object->dump(2) << "\n";
  return true;
}

}  // namespace cloud
