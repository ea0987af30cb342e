#include "cloud/backend.h"

#include <cmath>

#include "cloud/answers.h"
#include "cloud/forms.h"
#include "cloud/rights.h"
#include "cloud/storage.h"
#include "cloud/submissions.h"
#include "cloud/web.h"

namespace cloud {

using namespace engine;

std::string needText(const Json& arguments, std::string_view name) {
  auto found = arguments.find(std::string(name));
  if (found == arguments.end() || !found->is_string() || found->get_ref<const std::string&>().empty())
    throw HttpError{400};
  return *found;
}

long long wholeNumber(const Json& arguments, std::string_view name, long long otherwise) {
  auto number = numberAt(arguments, name).value_or(double(otherwise));
  if (!(std::abs(number) < 1e15)) throw HttpError{400};
  return static_cast<long long>(number);
}

namespace {

// What an account may tell of itself. The rest only the maker's desk gives to it.
Json ownFields(Json fields) {
  for (auto field : {"reviewrole", "userrole", "msg2user", "sessionToken", "confirmed"}) fields.erase(field);
  return fields;
}

std::string needClass(const Json& arguments) {
  auto cls = needText(arguments, "class");
  if (!isPlainName(cls)) throw HttpError{400};
  return cls;
}

Json query(Backend& backend, const Json& arguments, const Caller& caller) {
  Query query{.cls = needClass(arguments)};
  query.where = arguments.value("where", Json::object());
  if (!query.where.is_object()) throw HttpError{400};
  query.limit = int(std::min(wholeNumber(arguments, "limit", 1000), 1000LL));
  query.skip = int(std::min(wholeNumber(arguments, "skip", 0), 1LL << 30));
  query.sortField = textAt(arguments, "sortField");
  query.falling = textAt(arguments, "sortOrder") == "DESC";

  Rights(backend.objects, caller, query.cls).narrow(query);
  return backend.objects.find(query);
}

Json get(Backend& backend, const Json& arguments, const Caller& caller) {
  auto found = query(
      backend, {{"class", needClass(arguments)}, {"where", {{"objectId", needText(arguments, "objectId")}}}},
      caller);
  if (found.empty()) throw HttpError{404};
  return found[0];
}

// Schools ask without an account, so only a few requests from one address can wait for the desk's answer.
Json registerSchool(Backend& backend, Json fields, const Caller& caller) {
  constexpr int mostWaiting = 20;
  if (fields.dump().size() > 8000) throw HttpError{413};
  fields["status"] = "NewRequest";
  auto held = backend.objects.hold();
  auto waiting = backend.objects.rows(
      "SELECT count(*) AS n FROM objects WHERE class = 'SchoolsRegistered' AND status = 'NewRequest' AND "
      "owner = ?",
      {caller.from});
  if (std::stoi(waiting[0]["n"]) >= mostWaiting)
    throw Refused{"Many schools have asked from your network. Please wait until they have got an answer."};
  return backend.objects.create("SchoolsRegistered", std::move(fields), caller.from);
}

// Whoever publishes or submits a book, or opens or joins a class, looks first whether it is there, but two
// may do so in the same moment. `before`: what the record was. Older services have taken some twice.
void checkIsFirst(Objects& objects, const std::string& cls, const Json& fields, const Json& before = {}) {
  std::vector<std::string> names;
  if (cls == "BooksPublished") names = {"bookUrl"};
  if (isSubmission(cls)) names = {"username", "title"};
  if (isClassroom(cls)) names = {"schoolname", "classcode"};
  if (cls.starts_with("ClassroomStudents")) names = {"studentptr", "classroomptr"};
  Json same = Json::object();
  bool isNew = false;
  for (auto& name : names)
    if (auto value = textAt(fields, name); !value.empty()) {
      same[name] = value;
      isNew = isNew || value != textAt(before, name);
    }
  if (!isNew || same.size() < names.size()) return;
  const bool isThere =
      isClassroom(cls)  // children type its code in capitals or not
          ? objects.any(
                "SELECT id FROM objects WHERE class = ? AND fields ->> '$.schoolname' = ? AND "
                "lower(fields ->> '$.classcode') = lower(?)",
                {cls, textAt(same, "schoolname"), textAt(same, "classcode")})
          : objects.first(cls, same).has_value();
  if (isThere) throw Refused{"Somebody else has just done the same."};
}

Json create(Backend& backend, const Json& arguments, const Caller& caller) {
  auto cls = needClass(arguments);
  auto fields = arguments.value("fields", Json::object());
  if (Accounts::isAccountClass(cls)) {
    fields = ownFields(fields);
    if (cls != "_User") fields["confirmed"] = false;  // anybody can know a school's code
    return backend.accounts.signUp(cls, fields, caller.from);
  }
  if (cls == "SchoolsRegistered") return registerSchool(backend, fields, caller);
  Rights(backend.objects, caller, cls).create(fields);
  if (isClassroom(cls) && textAt(fields, "classcode") == "hscopy")
    throw Refused{"A class can't be called hscopy: books that wait for the printer lie there."};
  auto held = backend.objects.hold();
  checkIsFirst(backend.objects, cls, fields);
  if (isSubmission(cls)) checkSubmission(backend.objects, caller, fields);
  backend.room.checkRecord(caller, double(fields.dump().size()));
  if (isClassroom(cls)) removeOldWorks(backend.objects, cls, fields);
  return backend.objects.create(cls, fields, caller.objectId);
}

Json update(Backend& backend, const Json& arguments, const Caller& caller) {
  auto cls = needClass(arguments), objectId = needText(arguments, "objectId");
  auto fields = arguments.value("fields", Json::object());
  const auto known = backend.objects.get(cls, objectId);
  if (!known) throw HttpError{404};
  Rights(backend.objects, caller, cls).change(objectId, fields);
  if (Accounts::isAccountClass(cls)) {
    if (cls != "_User" && fields.contains("fullname") && fields["fullname"] != valueAt(*known, "fullname"))
      throw Refused{"Your school knows you by your full name, and only its desk can change it."};
    if (auto password = textAt(fields, "password"); !password.empty())
      backend.accounts.changePassword(caller, password);
    fields = ownFields(fields);
    for (auto field : {"password", "username", "email"}) fields.erase(field);
    if (cls != "_User") fields.erase("fullname");  // the desk may be changing it
  } else {
    backend.room.checkRecord(caller, double(fields.dump().size()));
  }
  auto held = backend.objects.hold();
  const auto before = backend.objects.get(cls, objectId);
  if (!before) throw HttpError{404};
  auto after = *before;
  after.update(fields);
  for (auto name : {"schoolname", "classcode"})  // its pupils' works lie below them
    if (isClassroom(cls) && valueAt(after, name) != valueAt(*before, name))
      throw Refused{"A class keeps its code."};
  checkIsFirst(backend.objects, cls, after, *before);
  if (isSubmission(cls)) checkSubmission(backend.objects, caller, fields, *before);
  auto changed = backend.objects.update(cls, objectId, fields);
  if (!changed) throw HttpError{404};
  return *changed;
}

Json remove(Backend& backend, const Json& arguments, const Caller& caller) {
  auto cls = needClass(arguments), objectId = needText(arguments, "objectId");
  const auto object = backend.objects.get(cls, objectId);
  if (!object) throw HttpError{404};
  Rights(backend.objects, caller, cls).remove(objectId);
  return removeWithFiles(backend.objects, cls, *object);
}

Json registerUser(Backend& backend, const Json& arguments, const Caller& caller) {
  return backend.accounts.signUp("_User", ownFields(arguments), caller.from);
}

Json login(Backend& backend, const Json& arguments, const Caller& caller) {
  return backend.accounts.logIn(caller, needText(arguments, "email"), needText(arguments, "password"));
}

Json schoollogin(Backend& backend, const Json& arguments, const Caller& caller) {
  return backend.accounts.schoolLogIn(caller, needText(arguments, "username"),
                                      needText(arguments, "password"));
}

Json resetpassword(Backend& backend, const Json& arguments, const Caller&) {
  auto email = textAt(arguments, "email");
  auto account = email.empty() ? backend.accounts.named(needText(arguments, "username"))
                               : backend.accounts.mailedAt(email);
  if (!account && !email.empty()) account = backend.accounts.named(email);  // many take one for a user name
  if (!account)  // a school's are known by their user names alone
    throw Refused{
        "There is no such account. If yours belongs to a school, please ask there for your user name."};
  backend.accounts.resetPassword(*account);
  return true;
}

constexpr std::size_t largestCall = 128'000;  // twice the largest record

// Deep nesting would only be there to overrun the stack, and many small values to fill the memory: each takes
// a hundred bytes, and the database goes through all of a record's to find one. To it a text ends at a zero,
// so that one record would pass for another.
Json objectFrom(const std::string& text) {
  constexpr int mostValues = 3000;
  int depth = 0, values = 0;
  bool isText = false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    char c = text[i];
    if (isText && c == '\\' && text.compare(i, 6, "\\u0000") == 0)
      throw HttpError{400};
    else if (isText && c == '\\')
      ++i;
    else if (c == '"')
      isText = !isText;
    else if (!isText && (c == '{' || c == '[') && ++depth > 50)
      throw HttpError{400};
    else if (!isText && c == ',' && ++values > mostValues)
      throw HttpError{413};
    else if (!isText && (c == '}' || c == ']'))
      --depth;
  }
  auto arguments = parseJson(text);
  if (!arguments || !arguments->is_object()) throw HttpError{400};
  return *arguments;
}

// Uploads that no submitted book names any more: its older versions, and those whose author has given up. Of
// others than `name`, a book may be on its way.
void removeOldUploads(Objects& objects, const Caller& caller, const std::string& name) {
  const std::string isUnused = " bucket = '' AND NOT EXISTS (SELECT 1 FROM objects WHERE username = ? AND " +
                               uploadId +
                               " = substr(key, 1, 20) AND class IN ('BooksCreated', 'ComicsCreated'))";
  Rows reviewed;  // what editors and reviewers have handed to each other goes by the upload's name
  const auto old = [&] {
    const auto turn = turnOf(caller);
    Rows old;
    {
      const Objects::Beside beside(objects);  // he may have sent thousands
      old = objects.rows("SELECT key FROM files INDEXED BY filesByOwner WHERE" + isUnused +
                             " AND owner = ? AND (substr(key, 22) = ? OR modified < ?)",
                         {caller.username, caller.objectId, name, now() - 24 * 3600});
    }
    std::erase_if(old, [&](auto& row) {  // a book may name it by now
      bool isGone = false;
      objects.together([&] {
        isGone = objects.any("DELETE FROM files WHERE" + isUnused + " AND key = ? RETURNING key",
                             {caller.username, row["key"]});
        if (!isGone) return;
        for (auto& copy : objects.rows(
                 "DELETE FROM files WHERE bucket = 'review' AND key = 'VYP/Review/' || ? RETURNING file",
                 {row["key"]}))
          reviewed.push_back(copy);
      });
      return !isGone;
    });
    return old;
  }();
  objects.settle();
  for (auto& row : old) removeFile(documents / ("web/" + row["key"]));
  for (auto& row : reviewed) removeFile(documents / ("files/" + row["file"]));
}

// Nobody has a turn while the disk or the sender takes as long as it likes.
Json upload(Backend& backend, const Caller& caller, const std::string& name, Body& body) {
  if (!caller) throw Refused{"Please sign in first."};
  removeOldUploads(backend.objects, caller, name);
  const auto room = [&] {
    const auto turn = turnOf(caller);
    return backend.room.forFile(caller, double(body.announced()));
  }();
  const auto stored = takeUpload(body, name);
  const auto size = fileInfo(documents / ("web/" + stored)).value_or(FileInfo{}).size;
  // Among the stored files, in a bucket that no request can name.
  try {
    backend.objects.rows(
        "INSERT INTO files (bucket, key, file, size, modified, owner) VALUES ('', ?, '', ?, ?, ?)",
        {stored, (long long)(size), now(), caller.objectId});
  } catch (const HttpError&) {  // nobody would ever take it away
    removeFile(documents / ("web/" + stored));
    throw;
  }
  *room = double(size);
  return {{"name", stored}};
}

struct Call {
  Json (*answer)(Backend&, const Json&, const Caller&);
  bool onlyReads = false, isForSigningIn = false;
};
const std::map<std::string_view, Call> calls = {
    {"query", {query, true}},
    {"get", {get, true}},
    {"create", {create}},
    {"update", {update}},
    {"delete", {remove}},
    {"register", {registerUser}},
    {"login", {login, false, true}},
    {"schoollogin", {schoollogin, false, true}},
    {"resetpassword", {resetpassword, false, true}},
    {"getusers", {getusers, true, true}},
    {"updateuser", {updateuser}},
    {"incrementcounter", {incrementcounter}},
    {"getobjectcount", {getobjectcount, true}},
    {"getobjects", {getobjects, true}},
};

}  // namespace

// A school's tablets have one address, and whoever asks for much there may not keep the others from signing
// in. Passwords have turns and a patience of their own, letters may take long, and the rest takes no time.
static bool isForSigningIn(const std::string& call, const std::string& text) {
  const auto found = calls.find(call);
  if (found == calls.end()) throw HttpError{404};
  const bool isSmall = text.size() <= 4000;
  if (found->second.isForSigningIn && !isSmall) throw HttpError{413};
  return found->second.isForSigningIn ||
         (call == "query" && isSmall && textAt(objectFrom(text), "class") == "Schools");
}

void Backend::answer(const Request& request, Response& response, Body& body) {
  if (request.header("X-Api-Key") != apiKey) throw HttpError{401};
  auto call = request.path.substr(request.path.rfind('/') + 1);
  const auto text = call == "upload" ? "" : body.text(largestCall);
  // Only now: who sends slowly may be signed out by the end of it.
  auto caller = accounts.whoHas(request.header("X-Session-Token"), request.from);
  caller.isThere = [&] { return body.isCallerThere(); };

  const auto told = [](const Json& result) { return Json{{"result", result}}.dump(); };
  const auto result = [&]() -> std::string {
    if (call == "upload") return told(upload(*this, caller, request.parameter("name"), body));
    if (isForSigningIn(call, text)) return told(answer(call, objectFrom(text), caller));
    // What is read takes twenty times the room of its text, so it waits as a text.
    const auto turn = turnOf(caller);
    return told(answer(call, objectFrom(text), caller));
  }();
  objects.settle();
  response.body = std::move(result);
}

Json Backend::answer(const std::string& call, const Json& arguments, const Caller& caller) {
  auto found = calls.find(call);
  if (found == calls.end()) throw HttpError{404};
  checkSent(arguments);
  std::optional<Objects::Beside> beside;
  if (found->second.onlyReads) beside.emplace(objects);
  return found->second.answer(*this, arguments, caller);
}

}  // namespace cloud
