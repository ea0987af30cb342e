#include "cloud/backend.h"

#include <cmath>
#include <variant>

#include "cloud/errors.h"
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

// Removes the fields that users can't set themselves.
Json withoutProtectedFields(Json fields) {
  for (auto field : {"reviewrole", "userrole", "msg2user", "sessionToken", "confirmed"}) fields.erase(field);
  return fields;
}

std::string needClass(const Json& arguments) {
  auto cls = needText(arguments, "class");
  if (!isPlainName(cls)) throw HttpError{400};
  return cls;
}

Json query(ObjectReader& objects, const Json& arguments, const Caller& caller) {
  Query query{.cls = needClass(arguments)};
  query.where = arguments.value("where", Json::object());
  if (!query.where.is_object()) throw HttpError{400};
  query.limit = int(std::min(wholeNumber(arguments, "limit", 1000), 1000LL));
  query.skip = int(std::min(wholeNumber(arguments, "skip", 0), 1LL << 30));
  query.sortField = textAt(arguments, "sortField");
  query.isDescending = textAt(arguments, "sortOrder") == "DESC";

  Rights(objects, caller, query.cls).restrictToVisible(query);
  return objects.find(query);
}

Json get(ObjectReader& objects, const Json& arguments, const Caller& caller) {
  auto found = query(
      objects, {{"class", needClass(arguments)}, {"where", {{"objectId", needText(arguments, "objectId")}}}},
      caller);
  if (found.empty()) throw HttpError{404};
  return found[0];
}

// Schools register without an account, so the number of unanswered requests from one IP address is limited.
Json registerSchool(Backend& backend, Json fields, const Caller& caller) {
  constexpr int maxWaiting = 20;
  if (fields.dump().size() > 8000) throw HttpError{413};
  fields["status"] = "NewRequest";
  auto lock = backend.objects.lock();
  auto waiting = backend.objects.rows(
      "SELECT count(*) AS n FROM objects WHERE class = 'SchoolsRegistered' AND status = 'NewRequest' AND "
      "owner = ?",
      {caller.from});
  if (std::stoi(waiting[0]["n"]) >= maxWaiting)
    throw Refused{"Many schools from your network are waiting to be registered. Please try again later."};
  return backend.objects.create("SchoolsRegistered", std::move(fields), caller.from);
}

// Throws Refused if there is already a record of the same book, class or membership. Apps check this, too,
// but two of them may do so at the same moment. `before`: the previous state of an updated record. An update
// is only checked if it changes the fields that identify the record, since older versions of the services
// stored some duplicates.
void checkIsUnique(Objects& objects, const std::string& cls, const Json& fields, const Json& before = {}) {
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
  const bool exists =
      isClassroom(cls)  // the case of class codes doesn't matter
          ? objects.any(
                "SELECT id FROM objects WHERE class = ? AND fields ->> '$.schoolname' = ? AND "
                "lower(fields ->> '$.classcode') = lower(?)",
                {cls, textAt(same, "schoolname"), textAt(same, "classcode")})
          : objects.first(cls, same).has_value();
  if (exists) throw Refused{"Somebody else has just done the same."};
}

Json create(Backend& backend, const Json& arguments, const Caller& caller) {
  auto cls = needClass(arguments);
  auto fields = arguments.value("fields", Json::object());
  if (Accounts::isAccountClass(cls)) {
    fields = withoutProtectedFields(fields);
    // Anybody who knows a school's code can sign up there, so the school has to confirm each account.
    if (cls != "_User") fields["confirmed"] = false;
    return backend.accounts.signUp(cls, fields, caller.from);
  }
  if (cls == "SchoolsRegistered") return registerSchool(backend, fields, caller);
  Rights(backend.objects, caller, cls).checkCreate(fields);
  if (isClassroom(cls) && textAt(fields, "classcode") == "hscopy")
    throw Refused{"A class can't have the code \"hscopy\". Please choose another one."};
  auto lock = backend.objects.lock();
  checkIsUnique(backend.objects, cls, fields);
  if (isSubmission(cls)) checkSubmission(backend.objects, caller, fields);
  backend.quotas.checkRecord(caller, double(fields.dump().size()));
  if (isClassroom(cls)) removeOldWorks(backend.objects, cls, fields);
  return backend.objects.create(cls, fields, caller.objectId);
}

Json update(Backend& backend, const Json& arguments, const Caller& caller) {
  auto cls = needClass(arguments), objectId = needText(arguments, "objectId");
  auto fields = arguments.value("fields", Json::object());
  const auto known = backend.objects.get(cls, objectId);
  if (!known) throw HttpError{404};
  Rights(backend.objects, caller, cls).checkUpdate(objectId, fields);
  if (Accounts::isAccountClass(cls)) {
    if (cls != "_User" && fields.contains("fullname") && fields["fullname"] != valueAt(*known, "fullname"))
      throw Refused{"Only your school can change your full name. Please ask there."};
    if (auto password = textAt(fields, "password"); !password.empty())
      backend.accounts.changePassword(caller, password);
    fields = withoutProtectedFields(fields);
    for (auto field : {"password", "username", "email"}) fields.erase(field);
    // An administrator may have changed the name since the check above. The old name must not replace it.
    if (cls != "_User") fields.erase("fullname");
  } else {
    backend.quotas.checkRecord(caller, double(fields.dump().size()));
  }
  auto lock = backend.objects.lock();
  const auto before = backend.objects.get(cls, objectId);
  if (!before) throw HttpError{404};
  auto after = *before;
  after.update(fields);
  checkClassCode(cls, fields, *before);
  checkIsUnique(backend.objects, cls, after, *before);
  if (isSubmission(cls)) checkSubmission(backend.objects, caller, fields, *before);
  auto changed = backend.objects.update(cls, objectId, fields);
  if (!changed) throw HttpError{404};
  return *changed;
}

Json remove(Backend& backend, const Json& arguments, const Caller& caller) {
  auto cls = needClass(arguments), objectId = needText(arguments, "objectId");
  const auto object = backend.objects.get(cls, objectId);
  if (!object) throw HttpError{404};
  Rights(backend.objects, caller, cls).checkRemove(objectId);
  return removeWithFiles(backend.objects, cls, *object);
}

Json registerUser(Backend& backend, const Json& arguments, const Caller& caller) {
  return backend.accounts.signUp("_User", withoutProtectedFields(arguments), caller.from);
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
  auto account = email.empty() ? Accounts::findByName(backend.objects, needText(arguments, "username"))
                               : Accounts::findByEmail(backend.objects, email);
  if (!account && !email.empty())
    account = Accounts::findByName(backend.objects, email);  // some user names look like an e-mail address
  if (!account)  // school accounts are found only by their user names
    throw Refused{
        "There is no such account. If you have a school account, please ask your school for your user name."};
  backend.accounts.resetPassword(*account);
  return true;
}

constexpr std::size_t maxCallSize = 128'000;  // twice the largest record

// Parses the arguments of a call, and refuses harmful ones. Deep nesting could overflow the stack. Many small
// values could fill the memory and slow down the database. Zero characters are refused because SQLite ends a
// text there: two different texts could then count as equal.
Json objectFrom(const std::string& text) {
  constexpr int maxValues = 3000;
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
    else if (!isText && c == ',' && ++values > maxValues)
      throw HttpError{413};
    else if (!isText && (c == '}' || c == ']'))
      --depth;
  }
  auto arguments = parseJson(text);
  if (!arguments || !arguments->is_object()) throw HttpError{400};
  return *arguments;
}

// Deletes the caller's uploads that no submitted book refers to: older versions of books, and books whose
// submission was given up. Call it before a new upload called `name`. An unused upload with the same name is
// deleted at once. Others are kept for a day, because the record of a book arrives after its upload.
void removeOldUploads(Objects& objects, const Caller& caller, const std::string& name) {
  const std::string isUnused = " bucket = '' AND NOT EXISTS (SELECT 1 FROM objects WHERE username = ? AND " +
                               uploadId +
                               " = substr(key, 1, 20) AND class IN ('BooksCreated', 'ComicsCreated'))";
  Rows reviewCopies;  // copies for editors and reviewers, stored under the upload's name
  const auto unused = [&] {
    const auto slot = waitForSlot(caller);
    Rows unused;
    {
      // There may be thousands of uploads. They are read without blocking other requests.
      Objects::ReadConnection reader(objects);
      unused = reader.rows("SELECT key FROM files INDEXED BY filesByOwner WHERE" + isUnused +
                               " AND owner = ? AND (substr(key, 22) = ? OR modified < ?)",
                           {caller.username, caller.objectId, name, now() - 24 * 3600});
    }
    // Deletes the uploads from the database, except those to which a book refers by now.
    std::erase_if(unused, [&](auto& row) {
      bool isGone = false;
      objects.transaction([&] {
        isGone = objects.any("DELETE FROM files WHERE" + isUnused + " AND key = ? RETURNING key",
                             {caller.username, row["key"]});
        if (!isGone) return;
        for (auto& copy : objects.rows(
                 "DELETE FROM files WHERE bucket = 'review' AND key = 'VYP/Review/' || ? RETURNING file",
                 {row["key"]}))
          reviewCopies.push_back(copy);
      });
      return !isGone;
    });
    return unused;
  }();
  objects.syncToDisk();
  for (auto& row : unused) removeFile(documents / ("web/" + row["key"]));
  for (auto& row : reviewCopies) removeFile(documents / ("files/" + row["file"]));
}

// Stores the body as a new upload. Calls have to wait for a slot in the fair queue (accounts.h). While an
// upload waits for the disk or the client, it occupies no slot, because this may take long.
Json upload(Backend& backend, const Caller& caller, const std::string& name, Body& body) {
  if (!caller) throw Refused{"Please sign in first."};
  removeOldUploads(backend.objects, caller, name);
  auto reservation = [&] {
    const auto slot = waitForSlot(caller);
    return backend.quotas.reserveForFile(caller, double(body.declaredSize()));
  }();
  const auto stored = takeUpload(body, name);
  const auto size = fileInfo(documents / ("web/" + stored)).value_or(FileInfo{}).size;
  // Uploads are listed among the stored files, in a bucket that no request can name.
  try {
    backend.objects.rows(
        "INSERT INTO files (bucket, key, file, size, modified, owner) VALUES ('', ?, '', ?, ?, ?)",
        {stored, (long long)(size), now(), caller.objectId});
  } catch (const HttpError&) {  // without its row the file would never be deleted
    removeFile(documents / ("web/" + stored));
    throw;
  }
  reservation.commit(double(size));
  return {{"name", stored}};
}

using ReadingFunction = Json (*)(ObjectReader&, const Json& arguments, const Caller&);
using ChangingFunction = Json (*)(Backend&, const Json& arguments, const Caller&);
struct Call {
  std::variant<ReadingFunction, ChangingFunction> function;
  bool isForSigningIn = false;
};
const std::map<std::string_view, Call> calls = {
    {"query", {query}},
    {"get", {get}},
    {"create", {create}},
    {"update", {update}},
    {"delete", {remove}},
    {"register", {registerUser}},
    {"login", {login, true}},
    {"schoollogin", {schoollogin, true}},
    {"resetpassword", {resetpassword, true}},
    {"getusers", {getusers, true}},
    {"updateuser", {updateuser}},
    {"incrementcounter", {incrementcounter}},
    {"getobjectcount", {getobjectcount}},
    {"getobjects", {getobjects}},
};

}  // namespace

// The maximum size of a call for signing in. It is small because these calls skip the fair queue.
constexpr std::size_t maxSignInSize = 4000;

static Json run(Backend& backend, const Call& call, const std::string& text, const Caller& caller) {
  const auto arguments = objectFrom(text);
  checkArguments(arguments);
  if (const auto* change = std::get_if<ChangingFunction>(&call.function))
    return (*change)(backend, arguments, caller);
  Objects::ReadConnection reader(backend.objects);
  return std::get<ReadingFunction>(call.function)(reader, arguments, caller);
}

void Backend::answer(const Request& request, Response& response, Body& body) {
  if (request.header("X-Api-Key") != apiKey) throw HttpError{401};
  const auto name = request.path.substr(request.path.rfind('/') + 1);
  const auto text = name == "upload" ? "" : body.text(maxCallSize);
  // Authenticates the caller only when all arguments have arrived, since the session may end before that.
  auto caller = accounts.authenticate(request.header("X-Session-Token"), request.from);
  caller.isConnected = [&] { return body.isClientConnected(); };

  const auto asResult = [](const Json& result) { return Json{{"result", result}}.dump(); };
  const auto result = [&]() -> std::string {
    if (name == "upload") return asResult(upload(*this, caller, request.parameter("name"), body));
    const auto found = calls.find(name);
    if (found == calls.end()) throw HttpError{404};
    const Call& call = found->second;
    if (call.isForSigningIn && text.size() > maxSignInSize) throw HttpError{413};
    // Calls for signing in skip the fair queue: all tablets of a school may share one IP address, and heavy
    // use by some must not keep the others from signing in. Password checks have a fair queue of their own.
    const bool findsSchools =
        name == "query" && text.size() <= maxSignInSize && textAt(objectFrom(text), "class") == "Schools";
    if (call.isForSigningIn || findsSchools) return asResult(run(*this, call, text, caller));
    // Many calls may be waiting for a slot. Parsed JSON takes more memory than its text, so the text is
    // parsed only after the wait.
    const auto slot = waitForSlot(caller);
    return asResult(run(*this, call, text, caller));
  }();
  objects.syncToDisk();
  response.body = std::move(result);
}

}  // namespace cloud
