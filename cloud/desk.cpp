#include "cloud/desk.h"

#include <iostream>

#include "cloud/answers.h"
#include "cloud/books.h"

namespace cloud {

using namespace engine;

namespace {

// "title=The Moon" is a text; "isActive:=true" is JSON, and "title:=null" takes the field away.
std::optional<Json> fields(const std::vector<std::string>& words, std::size_t from) {
  Json fields = Json::object();
  for (auto i = from; i < words.size(); ++i) {
    auto equals = words[i].find('=');
    if (equals == std::string::npos || equals == 0) return {};
    bool isJson = words[i][equals - 1] == ':';
    auto name = words[i].substr(0, equals - isJson), text = words[i].substr(equals + 1);
    auto value = isJson ? parseJson(text) : Json(text);
    if (!isPlainName(name) || !value) return {};
    fields[name] = *value;
  }
  return fields;
}

using Words = std::vector<std::string>;

bool book(Objects& objects, const Place& place, const Words& words) {
  auto about = fields(words, 3);
  if (words.size() < 4 || !about) return false;
  std::cout << addBook(objects, place, words[1], words[2], *about).dump(2) << "\n";
  return true;
}

bool list(Objects& objects, const std::string& cls, const Words& words) {
  auto where = fields(words, 2);
  if (!where) return false;
  for (Query query{.cls = cls, .where = *where};;) {
    auto found = objects.find(query);
    for (auto& object : found) std::cout << object.dump() << "\n";
    if (found.empty()) return true;
    query.skip += int(found.size());
  }
}

// Changes the object, or makes a new one where there is none, and gives what it is by then.
Json set(Objects& objects, Accounts& accounts, const std::string& cls, const std::optional<Json>& object,
         Json changes) {
  const bool isAccount = Accounts::isAccountClass(cls);
  const std::string id = object ? textAt(*object, "objectId") : "";
  if (isAccount && changes.contains("password")) {
    Account account{cls, object ? *object : changes};
    auto password = accounts.sent(account, textAt(changes, "password"));
    if (object) accounts.changePassword({.objectId = id}, password);
    changes["password"] = password;
  }
  if (object) {
    if (isAccount) changes.erase("password");
    return objects.update(cls, id, changes).value();
  }
  Json made = isAccount ? accounts.signUp(cls, changes) : objects.create(cls, changes);
  made.erase("sessionToken");
  return made;
}

}  // namespace

bool atTheDesk(Objects& objects, Accounts& accounts, const Place& place, const Words& words) {
  auto& command = words[0];
  if (command == "book") return book(objects, place, words);
  bool isKnown = command == "list" || command == "show" || command == "set" || command == "delete";
  if (!isKnown || words.size() < 2 || !isPlainName(words[1])) return false;
  auto& cls = words[1];
  if (command == "list") return list(objects, cls, words);

  if (words.size() < 3) return false;
  auto object = objects.get(cls, words[2]);
  if (!object) object = objects.first(cls, {{"username", words[2]}});
  if (!object && words[2] != "new") throw Refused{"There is no object " + words[2] + " in " + cls + "."};

  if (command == "set") {
    auto changes = fields(words, 3);
    if (!changes || changes->empty()) return false;
    object = set(objects, accounts, cls, object, *changes);
  } else if (words.size() != 3 || !object) {
    return false;
  } else if (command == "delete") {
    const std::string id = textAt(*object, "objectId");
    accounts.forget(id);
    return objects.remove(cls, id);
  }
  std::cout << object->dump(2) << "\n";
  return true;
}

}  // namespace cloud
