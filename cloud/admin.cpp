#include "cloud/admin.h"

#include <filesystem>
#include <fstream>
#include <iostream>
#include <regex>

#include "cloud/belongings.h"
#include "cloud/books.h"
#include "cloud/errors.h"
#include "cloud/forms.h"
#include "cloud/rights.h"
#include "cloud/storage.h"
#include "cloud/web.h"
#include "engine/net/http.h"

namespace cloud {

using namespace engine;

namespace {

using Words = std::vector<std::string>;

// Lists from Excel may have another encoding than UTF-8, or contain invisible characters. Such a password or
// name would never match what users type.
void checkText(const std::string& word) {
  if (!isUtf8(word) || word.ends_with('\r') || word.starts_with("\uFEFF") ||
      word.find("=\uFEFF") != word.npos)
    throw Refused{
        "This text has the wrong encoding or invisible characters, perhaps from Excel. Save its file as "
        "UTF-8 without BOM and with Linux line endings"};
}

// Parses "title=The Moon" as a text and "isActive:=true" as JSON; "title:=null" removes the field.
Json parseFields(const Words& words, std::size_t from) {
  Json fields = Json::object();
  for (auto i = from; i < words.size(); ++i) {
    auto& word = words[i];
    checkText(word);
    auto equals = word.find('=');
    bool isJson = equals != word.npos && equals > 0 && word[equals - 1] == ':';
    auto name = word.substr(0, equals - isJson);
    if (equals == word.npos || !isPlainName(name))
      throw Refused{"\"" + word +
                    "\" doesn't have the form FIELD=TEXT. Put quotes around spaces: fullname='Zoe Lind'"};
    auto text = word.substr(equals + 1);
    auto value = isJson ? parseJson(text) : std::optional(Json(text));
    if (!value)
      throw Refused{"\"" + word +
                    "\" is not valid: := needs a number, true, false or null. For a text, use ="};
    fields[name] = *value;
  }
  return fields;
}

bool book(Objects& objects, const Config& config, const Words& words) {
  if (words.size() < 4) return false;
  auto about = parseFields(words, 3);
  checkForm(objects, "BooksPublished", about);
  std::cout << addBook(objects, config, words[1], words[2], about).dump(2) << "\n";
  return true;
}

bool list(Objects& objects, const std::string& cls, const Words& words) {
  auto where = parseFields(words, 2);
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
  if (isTaken(Accounts::findByName(objects, changed.username())) ||
      (account.cls == "_User" && isTaken(Accounts::findByEmail(objects, textAt(changed.record, "email")))))
    throw Refused{"This user name or e-mail address is taken."};
  if (isRenamed && account.cls != "_User" && !changes.contains("password"))
    throw Refused{"A new user name needs a new password, too: username=" + changed.username() +
                  " password=..."};
  objects.transaction([&] {
    if (changes.contains("password"))
      accounts.changePassword({.objectId = account.id()},
                              accounts.passwordToSend(changed, textAt(changes, "password")));
    changes.erase("password");
    if (isRenamed) {
      renameBelongings(objects, account.username(), changed.username());
      accounts.endSessions(account);
    }
    changed.record = objects.update(account.cls, account.id(), changes).value();
  });
  return changed.record;
}

// Returns the archives in an order's folder whose names have this ending. Leaves out those that the user may
// not order, since an order could name the folder of another user. Teachers may order the works of all
// classes of their school, even of deleted ones.
Rows allowedArchives(Objects& objects, const Json& school, const Json& order, const std::string& ending) {
  const auto bucket = textAt(school, "folder"), folder = textAt(order, "requrl");
  auto archives =
      objects.rows("SELECT key, file, modified FROM files WHERE bucket = ? AND substr(key, 1, length(?)) = ?",
                   {bucket, folder, folder});
  const auto suffix = textAt(school, "suffix"), username = textAt(order, "username");
  const auto teacher = objects.first("Teachers" + suffix, {{"username", username}});
  const bool isByTeacher = teacher && valueAt(*teacher, "confirmed") != false;
  const Caller pupil{.cls = "Students" + suffix, .username = username};
  const auto ownBooks = textAt(school, "schoolname") + "/hscopy/";  // each pupil's own books
  std::erase_if(archives, [&](auto& row) {
    return !row["key"].ends_with(ending) || !isPathPart(row["key"].substr(folder.size())) ||
           !((isByTeacher && !row["key"].starts_with(ownBooks)) ||
             mayUse(objects, pupil, bucket, row["key"], true));
  });
  return archives;
}

// Removes from `archives` those that earlier orders have included. But if earlier orders have included all of
// them, removes none: the teacher wants another copy of each.
void removePrinted(Objects& objects, const Json& order, const std::string& ending, Rows& archives) {
  const auto folder = textAt(order, "requrl"), username = textAt(order, "username");
  const auto before = objects.find({.cls = "Sales",
                                    .where = {{"requrl", folder},
                                              {"reqtype", textAt(order, "reqtype")},
                                              {"createdAt", {{"$lt", valueAt(order, "createdAt")}}}}});
  const auto isPrinted = [&](const Row& row) {
    return std::ranges::any_of(before, [&](const Json& other) {
      const auto orderer = textAt(other, "username");
      return valueAt(other, "createdAt") >= std::stoll(row["modified"]) &&
             (orderer == username || row["key"] == folder + orderer + ending);
    });
  };
  if (!std::ranges::all_of(archives, isPrinted)) std::erase_if(archives, isPrinted);
}

// Returns the stored archives of an order. A child's archive is named after the child or the book. A
// teacher's order is for all archives in the folder, except those of earlier orders.
Rows archivesOf(Objects& objects, const Json& order) {
  const auto school = objects.first("Schools", {{"schoolname", textAt(order, "username").substr(0, 6)}});
  if (!school) throw Refused{"The school of this order no longer exists."};
  const std::string ending = textAt(order, "reqtype") == "For_EBook" ? "_ebook.zip" : "_print.zip";
  auto archives = allowedArchives(objects, *school, order, ending);
  for (std::string field : {"username", "activityname"})
    for (auto& row : archives)
      if (row["key"] == textAt(order, "requrl") + textAt(order, field) + ending) {
        Rows one;
        one.push_back(row);
        return one;
      }
  removePrinted(objects, order, ending, archives);
  return archives;
}

// Returns a path in `folder` to which `file` can be copied. If a file with other content already has this
// `name`, puts a number in front of it. Different works can have the same name, since their archives are
// named after the book or the child.
std::filesystem::path unusedPath(const std::filesystem::path& folder, const std::string& name,
                                 const std::string& file) {
  const auto contents = [](const std::string& of) {
    std::ifstream from(of, std::ios::binary);
    return std::string(std::istreambuf_iterator(from), {});
  };
  for (int n = 1;; ++n) {
    const auto path = folder / (n == 1 ? name : std::to_string(n) + "_" + name);
    if (!std::filesystem::exists(path) || contents(path) == contents(file)) return path;
  }
}

// Copies the archives of an order into a folder of this machine, and marks the order as in progress.
bool order(Objects& objects, const Words& words) {
  if (words.size() < 2 || words.size() > 3) return false;
  auto order = objects.get("Sales", words[1]);
  if (!order)
    throw Refused{"There is no order " + words[1] + ". To list all orders: storymint-cloud list Sales"};
  auto archives = archivesOf(objects, *order);
  if (archives.empty()) throw Refused{"The books of this order are no longer in the storage."};
  const std::filesystem::path folder = words.size() > 2 ? words[2] : ".";
  for (auto& archive : archives) {
    const auto file = fullPath(documents / ("files/" + archive["file"])).value();
    const auto path = unusedPath(folder, archive["key"].substr(archive["key"].rfind('/') + 1), file);
    std::error_code failed;
    std::filesystem::create_directories(folder, failed);
    std::filesystem::copy_file(file, path, std::filesystem::copy_options::overwrite_existing, failed);
    if (failed) {
      std::error_code ignored;
      if (std::filesystem::is_regular_file(path, ignored)) std::filesystem::remove(path, ignored);
      throw Refused{path.string() + " can't be written: " + failed.message()};
    }
    std::cout << path.string() << "\n";
  }
  objects.update("Sales", words[1], {{"status", "InProgress"}});
  return true;
}

// Checks the end date and the files of a contest. If a file is given without a server, tablets look for it in
// the folder VYPCompete.
void checkContest(const Config& config, const Json& changes) {
  static const std::regex form(R"(none|\d{4}-(0\d|1[0-2])-([0-2]\d|3[01])(.\d\d:\d\d.*)?)");
  const std::string end = textAt(changes, "endDate");  // tablets compare it as a text
  if (!end.empty() && !std::regex_match(end, form))
    throw Refused{"endDate has to look like this: endDate=2027-03-01T18:00"};
  const std::string web = config["webAddress"];
  for (std::string field : {"compimgUrl", "compbookUrl", "resultimgUrl", "resultwebUrl"}) {
    auto address = textAt(changes, field);
    if (address.empty() || address == "none") continue;
    if (!isWebAddress(address)) address = web + "/VYPCompete/" + address;
    if (!address.starts_with(web + "/")) {
      if (!httpBlocking({.url = address, .timeout = 10s}).ok())
        throw Refused{field + ": " + address +
                      " can't be downloaded. Addresses of these services begin with " + web};
      continue;
    }
    auto file = webPath(address.substr(web.size()));
    if (!fileExists(servedFile(file)))
      throw Refused{field + ": there is no file " + fullPath(file).value_or(file.name) +
                    ". Copy it there first."};
  }
}

// Changes the object, or creates one if there is none, and returns the result.
Json set(Objects& objects, Accounts& accounts, const std::string& cls, const std::optional<Json>& object,
         Json changes) {
  const bool isAccount = Accounts::isAccountClass(cls);
  checkChange(objects, cls, changes, object.value_or(Json()));
  if (object && isAccount) return changeAccount(objects, accounts, {cls, *object}, changes);
  if (object) checkClassCode(cls, changes, *object);
  if (object) return objects.update(cls, textAt(*object, "objectId"), changes).value();
  if (isAccount) changes["password"] = accounts.passwordToSend({cls, changes}, textAt(changes, "password"));
  Json created = isAccount ? accounts.signUp(cls, changes) : objects.create(cls, changes);
  created.erase("sessionToken");
  return created;
}

}  // namespace

bool runAdminCommand(Objects& objects, Accounts& accounts, const Config& config, const Words& words) {
  auto& command = words[0];
  if (command == "book") return book(objects, config, words);
  if (command == "order") return order(objects, words);
  bool isAboutRecords = command == "list" || command == "show" || command == "set" || command == "delete";
  if (!isAboutRecords || words.size() < 2 || !isPlainName(words[1])) return false;
  auto& cls = words[1];
  if (command == "list") return list(objects, cls, words);

  if (words.size() < 3) return false;
  checkText(words[2]);
  checkForm(objects, cls, Json::object());
  auto object = objects.get(cls, words[2]);
  const bool isNew = command == "set" && words[2] == "new";  // for other commands "new" may be a user name
  // Every record can be given by its id, but only schools and accounts also by name. In other classes several
  // records may have the same user name, and `delete` would remove any one of them.
  const bool isNamed = cls == "Schools" || Accounts::isAccountClass(cls);
  if (!object && !isNew && isNamed)
    object = objects.first(cls, {{cls == "Schools" ? "schoolname" : "username", words[2]}});
  if (!object && !isNew) throw Refused{"There is no record " + words[2] + " in " + cls + "."};

  if (command == "set") {
    auto changes = parseFields(words, 3);
    if (changes.empty()) return false;
    if (cls == "Schools" && !object && !changes.contains("url")) changes["url"] = config["storageHost"];
    if (cls == "Competition") checkContest(config, changes);
    object = set(objects, accounts, cls, object, changes);
  } else if (words.size() != 3) {
    return false;
  } else if (command == "delete") {
    if (Accounts::isAccountClass(cls)) accounts.deleteCredentials({cls, *object});
    return removeWithFiles(objects, cls, *object);
  }
  std::cout << object->dump(2) << "\n";
  return true;
}

}  // namespace cloud
