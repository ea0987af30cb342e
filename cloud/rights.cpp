#include "cloud/rights.h"

#include <algorithm>

#include "cloud/errors.h"

namespace cloud {

using namespace engine;

// The database groups its records into classes, such as "BooksCreated". A class can belong to a school: its
// name then ends with the school's suffix, such as "Students2". For each class, `rules` below says which role
// a user needs to see, create, change or remove its records.
enum Role {
  nobody,  // except the service itself and admin commands
  anyone,
  signedIn,
  owner,     // of the record
  member,    // a teacher or student of the school to which the class belongs
  teacher,   // of that school
  reviewer,  // or an editor
  editor
};

// A row of `rules` below. A new class needs a row there, and one in forms.cpp for its fields.
struct Rule {
  std::string_view cls;  // "*" stands for a school's suffix
  // The field with the owner's user name or objectId. "": the owner is the account that created the record.
  std::string_view owner;
  Role sees, creates, changes, removes;
  std::string_view askable = "";  // everybody may ask whether a record has a given value in this field
};

namespace {

// clang-format off
constexpr Rule rules[] = {
    // class               owner         sees      creates   changes   removes
    {"Globals",            "",           anyone,   nobody,   nobody,   nobody},
    {"Schools",            "",           anyone,   nobody,   nobody,   nobody},
    {"SchoolsRegistered",  "",           nobody,   anyone,   nobody,   nobody,   "adminemail"},
    {"Course",             "",           anyone,   nobody,   nobody,   nobody},
    {"Assets",             "",           anyone,   nobody,   nobody,   nobody},
    {"Competition",        "",           anyone,   nobody,   nobody,   nobody},
    {"BooksLanguageDB",    "",           anyone,   nobody,   nobody,   nobody},
    {"BooksPublished",     "",           anyone,   editor,   editor,   nobody},
    {"BooksTodPublished",  "",           anyone,   editor,   editor,   nobody},
    {"BooksCreated",       "username",   reviewer, owner,    reviewer, nobody},
    {"ComicsCreated",      "username",   reviewer, owner,    reviewer, nobody},
    {"Sales",              "username",   owner,    owner,    nobody,   nobody},
    {"_User",              "objectId",   owner,    anyone,   owner,    nobody},
    {"Teachers*",          "objectId",   member,   anyone,   owner,    nobody,   "username"},
    {"Students*",          "objectId",   teacher,  anyone,   owner,    nobody,   "username"},
    // The suffix "0" stands for the open courses, which belong to no school.
    {"ClassroomStudents0", "studentptr", owner,    owner,    nobody,   owner},
    {"ClassroomStudents*", "studentptr", member,   owner,    nobody,   owner},
    {"Classroom0",         "",           anyone,   nobody,   nobody,   nobody},
    {"Classroom*",         "teacherptr", member,   teacher,  owner,    owner},
    {"*",                  "",           signedIn, nobody,   owner,    owner},  // all other classes
};

// The fields of a submitted book that belong to its review, with the role that may set them. The author and
// editors may set all other fields.
constexpr std::pair<std::string_view, Role> reviewFields[] = {
    {"status",       editor}, {"editor",   editor}, {"reviewer",      editor},   {"bpobjectId",       editor},
    {"comments",     editor},
    {"reviewstatus", reviewer}, {"reviewcomments", reviewer}, {"revwrbookstatus", reviewer}, {"revwrbookcomments", reviewer}};

// Who may read or change a file of a school.
enum FileRole {
  none,
  anyMember,
  classTeacher,
  classCreator  // the class's teacher or, before the class exists, any teacher of the school
};

// A row of `keyRules` below, which says who may use which files of a school. In the storage, the name of such
// a file begins with the school's code. `key` stands for the rest of the name, which is usually the code of a
// classroom and a path. In `key`, "*" matches any name between two slashes, "~" the caller's user name, and
// "**" everything that follows. The first matching row applies.
struct KeyRule {
  std::string_view key;
  FileRole reads, writes;
};
constexpr KeyRule keyRules[] = {
    // key                     reads         writes
    {"schoollogo.png",         anyMember,    none},
    // A request for a list of files has a prefix in place of a file's name. The prefix "3a/" lists the files
    // of classroom "3a". Prefixes without a slash are refused: "3a" would also list those of classroom "3ab".
    {"*",                      none,         none},
    {"hscopy/~/*",             anyMember,    anyMember},  // the caller's own books, to be printed
    {"hscopy/**",              none,         none},
    {"*/",                     classTeacher, classCreator},
    {"*/content_org.zip",      anyMember,    classCreator},
    {"*/*/~.zip",              anyMember,    anyMember},  // the caller's own work on an activity
    {"*/*/hscopy/~_print.zip", anyMember,    anyMember},
    {"*/*/hscopy/~_ebook.zip", anyMember,    anyMember},
    {"*/*/hscopy/*",           none,         classTeacher},
    {"**",                     classTeacher, classTeacher}};
// clang-format on

bool matches(std::string_view rule, std::string_view key, const std::string& username) {
  for (;;) {
    if (rule == "**") return true;
    const auto ruleEnd = rule.find('/'), keyEnd = key.find('/');
    std::string name(rule.substr(0, ruleEnd));
    const bool isAny = name == "*";
    if (name.starts_with('~')) name.replace(0, 1, username);
    if (!isAny && name != key.substr(0, keyEnd)) return false;
    if (ruleEnd == rule.npos || keyEnd == key.npos) return ruleEnd == keyEnd;
    rule.remove_prefix(ruleEnd + 1);
    key.remove_prefix(keyEnd + 1);
  }
}

const Rule& ruleFor(std::string_view cls) {
  return *std::ranges::find_if(rules, [&](const Rule& rule) {
    return rule.cls.ends_with('*') ? cls.starts_with(rule.cls.substr(0, rule.cls.size() - 1))
                                   : cls == rule.cls;
  });
}

bool hasRole(Role role, const Caller& caller, const Rule& rule, std::string_view cls) {
  auto suffix = cls.substr(std::min(rule.cls.find('*'), cls.size()));
  switch (role) {
    case anyone:
      return true;
    case signedIn:
      return bool(caller);
    case member:
      return caller.belongsTo(suffix);
    case teacher:
      return caller.teachesAt(suffix);
    case reviewer:
      return caller.reviews() || caller.edits();
    case editor:
      return caller.edits();
    default:
      return false;
  }
}

void need(bool allowed, const Caller& caller) {
  if (!allowed)
    throw Refused{!caller               ? "Please sign in first."
                  : !caller.isConfirmed ? unconfirmedMessage(caller.cls)
                                        : "You are not allowed to do this."};
}

}  // namespace

Rights::Rights(ObjectReader& objects, const Caller& caller, std::string cls)
    : objects_(objects), caller_(caller), cls_(std::move(cls)), rule_(ruleFor(cls_)) {}

const std::string& Rights::callersName() const {
  return rule_.owner == "username" ? caller_.username : caller_.objectId;
}

bool Rights::isCaller(const Json& record) const {
  return caller_ && record.value(rule_.owner, Json()) == callersName();
}

bool Rights::isOwner(const std::string& objectId) const {
  if (!caller_) return false;
  if (rule_.owner.empty()) return objects_.ownerOf(cls_, objectId) == caller_.objectId;
  auto object = objects_.get(cls_, objectId);
  return object && isCaller(*object);
}

bool Rights::isPublic() const { return rule_.sees == anyone; }

void Rights::restrictToVisible(Query& query) const {
  // Limits the result to `fields`. Refuses a query that searches or sorts by any other field, because even
  // the number of results would reveal something about its values.
  auto only = [&](std::vector<std::string> fields) {
    auto isShown = [&](const std::string& field) { return std::ranges::count(fields, field) > 0; };
    bool fits = query.sortField.empty() || isShown(query.sortField);
    for (auto& [field, wanted] : query.where.items()) fits = fits && isShown(field);
    need(fits, caller_);
    query.fields = std::move(fields);
  };
  const std::string askable(rule_.askable);
  const bool isAsked = !askable.empty() && query.where.value(askable, Json()).is_string();
  if (hasRole(rule_.sees, caller_, rule_, cls_)) {
    if (!Accounts::isAccountClass(cls_)) return;
    // Leaves out unconfirmed accounts, because anybody could create thousands of them, with any full name.
    if (!isAsked) query.accessFilter = {{"confirmed", {{"$ne", false}}}};
    return only({"objectId", "username", "fullname"});
  }
  if (isAsked) return only({"objectId", askable});
  need(caller_ && !rule_.owner.empty(), caller_);
  // An unconfirmed member gets an error, since an empty list would mean that there is no such classroom.
  if (rule_.sees == member && !Accounts::isAccountClass(cls_)) need(caller_.isConfirmed, caller_);
  query.accessFilter = {{rule_.owner, callersName()}};
}

void Rights::checkCreate(const Json& fields) const {
  need(hasRole(rule_.creates, caller_, rule_, cls_) || (rule_.creates == owner && isCaller(fields)), caller_);
  checkOwner(fields);
  // If only the members of a school can see the records of a class, only they can create such records.
  if (rule_.sees == member) need(hasRole(member, caller_, rule_, cls_), caller_);
  if (rule_.changes == reviewer) checkReview(fields, true, false);
}

void Rights::checkUpdate(const std::string& objectId, const Json& changes) const {
  bool isOwn = isOwner(objectId);
  need(hasRole(rule_.changes, caller_, rule_, cls_) || (rule_.changes != nobody && isOwn), caller_);
  checkOwner(changes);
  if (rule_.changes != reviewer) return;
  auto book = objects_.get(cls_, objectId);
  checkReview(changes, isOwn, caller_.reviews() && book && textAt(*book, "reviewer") == caller_.username);
}

void Rights::checkRemove(const std::string& objectId) const {
  need(hasRole(rule_.removes, caller_, rule_, cls_) || (rule_.removes == owner && isOwner(objectId)),
       caller_);
}

// Nobody can create an object in another user's name, or give one away.
void Rights::checkOwner(const Json& fields) const {
  if (!rule_.owner.empty() && fields.contains(rule_.owner)) need(isCaller(fields), caller_);
}

void Rights::checkReview(const Json& fields, bool isAuthor, bool isItsReviewer) const {
  if (caller_.edits()) return;
  for (auto& [name, value] : fields.items()) {
    auto field = std::ranges::find(reviewFields, name, [](auto& row) { return row.first; });
    bool isReview = field != std::end(reviewFields);
    // When an author submits a book, again or for the first time, its review starts from the beginning.
    bool submits = (name == "status" && value == "Uploaded") || (name == "comments" && value == "");
    // A reviewer's app also sends the address of the version that the reviewer has read. This changes
    // nothing: if the record has another address by now, submissions.cpp refuses the request.
    bool isReadVersion = name == "bookXml" && isItsReviewer;
    // A reviewer can only take the book and return it. If a reviewer could also set the review status to
    // "Done", the book would disappear from the editor's list.
    bool isReviewersState = name != "reviewstatus" || value == "RevwrDld" || value == "RevwrDone";
    need(isReview ? (isAuthor && submits) || (field->second == reviewer && isItsReviewer && isReviewersState)
                  : isAuthor || isReadVersion || name == "updatedAt",
         caller_);
  }
}

static bool hasRole(FileRole role, ObjectReader& objects, const Caller& caller, const Json& school,
                    const std::string& classcode) {
  if (role == none || role == anyMember) return role == anyMember;
  const auto suffix = textAt(school, "suffix");
  if (!caller.teachesAt(suffix)) return false;
  const auto classroom = objects.first(
      "Classroom" + suffix, {{"schoolname", textAt(school, "schoolname")}, {"classcode", classcode}});
  if (!classroom) return role == classCreator;  // the course pack is uploaded before the class is created
  return textAt(*classroom, "teacherptr") == caller.objectId;
}

bool mayUse(ObjectReader& objects, const Caller& caller, const std::string& bucket, const std::string& key,
            bool changes) {
  if (!objects.first("Schools", {{"folder", bucket}})) return caller.edits() || caller.reviews();
  const auto slash = key.find('/');
  const auto code = key.substr(0, slash);
  const auto school = objects.first("Schools", {{"folder", bucket}, {"schoolname", code}});
  if (!school || slash == key.npos || !caller.belongsTo(textAt(*school, "suffix"))) return false;

  const auto inside = key.substr(slash + 1);
  const auto rule = std::ranges::find_if(
      keyRules, [&](const KeyRule& rule) { return matches(rule.key, inside, caller.username); });
  return hasRole(changes ? rule->writes : rule->reads, objects, caller, *school,
                 inside.substr(0, inside.find('/')));
}

}  // namespace cloud
