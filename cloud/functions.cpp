// The cloud functions for users and counters. Those for the store are in catalogue.cpp.

#include <set>

#include "cloud/backend.h"
#include "cloud/errors.h"
#include "cloud/rights.h"

namespace cloud {

using namespace engine;

namespace {

// Returns what others may know about a user. This includes the e-mail address: when somebody logs in with a
// user name, the app first asks for the address of that user. School accounts log in without an address, so
// theirs stays private. Editors also get the full name, because they publish books with it.
Json publicProfile(const Account& account, const Caller& caller) {
  std::vector<std::string> fields{"objectId", "username"};
  if (account.cls == "_User") fields.push_back("email");
  if (caller.edits()) fields.insert(fields.end(), {"fullname", "userrole", "reviewrole"});
  Json profile;
  for (auto& field : fields)
    if (account.record.contains(field)) profile[field] = account.record[field];
  return profile;
}

Json reviewers(ObjectReader& objects, const std::string& role, const Caller& caller) {
  Json found = Json::array();
  for (auto& account : objects.find({.cls = "_User", .where = {{"reviewrole", role}}})) {
    auto& user = found.emplace_back(publicProfile({"_User", account}, caller));
    int pending = 0;
    for (auto cls : {"BooksCreated", "ComicsCreated"})
      pending += objects
                     .find({.cls = cls,
                            .where = {{"reviewer", user["username"]},
                                      {"reviewstatus", {"Assgn2Revwr", "RevwrDld"}}}})
                     .size();
    user["pendingBooksCount"] = pending;
  }
  return found;
}

const std::string messageEnd = "\r\n\r\n\r\n";

std::vector<std::string_view> splitMessages(std::string_view text) {
  std::vector<std::string_view> found;
  for (std::size_t end; (end = text.find(messageEnd)) != text.npos; text.remove_prefix(found.back().size()))
    found.push_back(text.substr(0, end + messageEnd.size()));
  return found;
}

// Merges the messages that a tablet sends with the stored ones. With each new message, a tablet sends the
// earlier ones that were written on it, too. The stored messages from other tablets are put in front of them.
// If the text would become too long, the oldest messages from other tablets are left out.
std::string mergedMessages(const std::string& sent, const std::string& stored) {
  constexpr std::size_t room = 30'000;
  const auto own = splitMessages(sent);
  const std::set<std::string_view> known(own.begin(), own.end());
  auto others = splitMessages(stored);
  std::erase_if(others, [&](auto message) { return known.contains(message); });
  std::size_t size = sent.size();
  auto first = others.end();
  while (first != others.begin() && size + first[-1].size() <= room) size += (--first)->size();
  std::string text;
  for (; first != others.end(); ++first) text += *first;
  return text + sent;
}

}  // namespace

Json getusers(ObjectReader& objects, const Json& arguments, const Caller& caller) {
  Json found = Json::array();
  auto text = [&](std::string_view name) { return textAt(arguments, name); };

  if (arguments.contains("newusername")) {
    for (auto& account : {Accounts::findByName(objects, text("newusername")),
                          Accounts::findByEmail(objects, text("newuseremail"))})
      if (account && found.empty()) found.push_back({{"objectId", account->id()}});
    return found;
  }

  if (arguments.contains("reviewrole")) {
    if (!caller.edits()) throw Refused{"Only an editor may see the list of reviewers."};
    return reviewers(objects, text("reviewrole"), caller);
  }

  bool asksForNews = arguments.contains("usernametosearch");
  auto account =
      Accounts::findByName(objects, needText(arguments, asksForNews ? "usernametosearch" : "username"));
  if (!account) return found;
  bool isOwn = account->id() == caller.objectId;
  if (asksForNews) {
    if (!isOwn) throw Refused{"Please sign in first."};
    for (auto& [field, since] : arguments.items())
      if (since.is_number() && numberAt(account->record, field).value_or(0) < since) return found;
  }
  found.push_back(isOwn ? account->record : publicProfile(*account, caller));
  if (isOwn) found[0]["sessionToken"] = caller.token;
  return found;
}

Json updateuser(Backend& backend, const Json& arguments, const Caller& caller) {
  if (!caller) throw Refused{"Please sign in first."};
  if (textAt(arguments, "username") != caller.username && textAt(arguments, "objectId") != caller.objectId)
    throw Refused{"You are not allowed to do this."};
  if (arguments.contains("newpassword"))
    backend.accounts.changePassword(caller, needText(arguments, "newpassword"));

  Json changes = Json::object();
  for (auto field : {"msgfromuser", "age", "school"})
    if (arguments.contains(field)) changes[field] = arguments[field];
  if (changes.empty()) return true;
  // A new `updatedAt` tells the app that the service has news for the user. The user's own changes are no
  // news, so they keep the old value.
  auto lock = backend.objects.lock();
  if (auto account = backend.objects.get(caller.cls, caller.objectId)) {
    changes["updatedAt"] = (*account)["updatedAt"];
    if (changes.contains("msgfromuser"))
      changes["msgfromuser"] =
          mergedMessages(textAt(changes, "msgfromuser"), textAt(*account, "msgfromuser"));
  }
  backend.objects.update(caller.cls, caller.objectId, changes);
  return true;
}

Json incrementcounter(Backend& backend, const Json& arguments, const Caller& caller) {
  // The range of values that one call can add to a field.
  struct Counter {
    const char* field;
    int min, max;
  };
  std::map<std::string, long long> counts;
  for (auto [field, min, max] : {Counter{"downloadCount", 1, 1}, Counter{"ratingVal", 1, 5},
                                 Counter{"numUsersRated", 1, 1}, Counter{"interestCount", -1, 1}})
    if (arguments.contains(field)) {
      counts[field] = wholeNumber(arguments, field, 0);
      if (counts[field] < min || counts[field] > max) throw HttpError{400};
    }
  if (counts.contains("ratingVal") != counts.contains("numUsersRated")) throw HttpError{400};
  auto cls = needText(arguments, "class");
  bool isCounted = isPlainName(cls) && (cls == "_User" || Rights(backend.objects, caller, cls).isPublic());
  if (counts.empty() || !isCounted) throw HttpError{400};
  if (!backend.objects.increment(cls, needText(arguments, "objectId"), counts)) throw HttpError{404};
  return true;
}

}  // namespace cloud
