#include "cloud/rights.h"

#include <algorithm>

#include "cloud/answers.h"

namespace cloud {

using namespace engine;

enum Who {
  nobody,  // but the maker's desk
  anyone,
  signedIn,
  owner,
  member,    // a teacher or student of the class's school
  teacher,   // of the class's school
  reviewer,  // editors, too
  editor
};

// Which fields the maker's desk may write stands in forms.cpp: a new class gets a row in both.
struct Rule {
  std::string_view cls;    // with a "*" in place of a school's suffix
  std::string_view owner;  // the field with the owner's name ("username") or objectId; "": whoever created it
  Who sees, creates, changes, removes;
  std::string_view askable = "";  // whoever knows this field's value may ask whether there is such an object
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
    {"ClassroomStudents0", "studentptr", owner,    owner,    nobody,   owner},  // of the open courses
    {"ClassroomStudents*", "studentptr", member,   owner,    nobody,   owner},
    {"Classroom0",         "",           anyone,   nobody,   nobody,   nobody},
    {"Classroom*",         "teacherptr", member,   teacher,  owner,    owner},
    {"*",                  "",           signedIn, nobody,   owner,    owner},
};

// The fields of a submitted book that carry its review. All others are its author's.
constexpr std::pair<std::string_view, Who> reviewFields[] = {
    {"status",       editor}, {"editor",   editor}, {"reviewer",      editor},   {"bpobjectId",       editor},
    {"comments",     editor},
    {"reviewstatus", reviewer}, {"reviewcomments", reviewer}, {"revwrbookstatus", reviewer}, {"revwrbookcomments", reviewer}};

// What stands in the storage below a school's code, beginning with a class's. "*" is any name, "~" the
// caller's user name, and "**" all that follows. The first row that fits holds. `member`: of the school;
// `owner`: who teaches the class; `teacher`: also any other one, as long as there is no such class.
struct KeyRule {
  std::string_view key;
  Who reads, writes;
};
constexpr KeyRule keyRules[] = {
    // key                     reads    writes
    {"schoollogo.png",         member,  nobody},
    {"*",                      nobody,  nobody},  // a list for the beginning of a name would show others, too
    {"hscopy/~/*",             member,  member},  // the own books, to be printed
    {"hscopy/**",              nobody,  nobody},
    {"*/",                     owner,   teacher},
    {"*/content_org.zip",      member,  teacher},
    {"*/*/~.zip",              member,  member},  // the own work on an activity
    {"*/*/hscopy/~_print.zip", member,  member},
    {"*/*/hscopy/~_ebook.zip", member,  member},
    {"*/*/hscopy/*",           nobody,  owner},
    {"**",                     owner,   owner}};
// clang-format on

bool fits(std::string_view rule, std::string_view key, const std::string& username) {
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

bool is(Who who, const Caller& caller, const Rule& rule, std::string_view cls) {
  auto suffix = cls.substr(std::min(rule.cls.find('*'), cls.size()));
  switch (who) {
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
                  : !caller.isConfirmed ? mustBeConfirmed(caller.cls)
                                        : "You are not allowed to do this."};
}

}  // namespace

Rights::Rights(Objects& objects, const Caller& caller, std::string cls)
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

void Rights::narrow(Query& query) const {
  // Who asks by a field learns about it.
  auto only = [&](std::vector<std::string> fields) {
    auto isShown = [&](const std::string& field) { return std::ranges::count(fields, field) > 0; };
    bool fits = query.sortField.empty() || isShown(query.sortField);
    for (auto& [field, wanted] : query.where.items()) fits = fits && isShown(field);
    need(fits, caller_);
    query.fields = std::move(fields);
  };
  const std::string askable(rule_.askable);
  const bool isAsked = !askable.empty() && query.where.value(askable, Json()).is_string();
  if (is(rule_.sees, caller_, rule_, cls_)) {
    if (!Accounts::isAccountClass(cls_)) return;
    // Anybody can sign up at a school, thousands of times, under whatever full name.
    if (!isAsked) query.also = {{"confirmed", {{"$ne", false}}}};
    return only({"objectId", "username", "fullname"});
  }
  if (isAsked) return only({"objectId", askable});
  need(caller_ && !rule_.owner.empty(), caller_);
  // An empty list would tell that there is no such class.
  if (rule_.sees == member && !Accounts::isAccountClass(cls_)) need(caller_.isConfirmed, caller_);
  query.also = {{rule_.owner, callersName()}};
}

void Rights::create(const Json& fields) const {
  need(is(rule_.creates, caller_, rule_, cls_) || (rule_.creates == owner && isCaller(fields)), caller_);
  checkOwner(fields);
  // What only a school's members see is theirs to make.
  if (rule_.sees == member) need(is(member, caller_, rule_, cls_), caller_);
  if (rule_.changes == reviewer) checkReview(fields, true, false);
}

void Rights::change(const std::string& objectId, const Json& changes) const {
  bool isOwn = isOwner(objectId);
  need(is(rule_.changes, caller_, rule_, cls_) || (rule_.changes != nobody && isOwn), caller_);
  checkOwner(changes);
  if (rule_.changes != reviewer) return;
  auto book = objects_.get(cls_, objectId);
  checkReview(changes, isOwn, caller_.reviews() && book && textAt(*book, "reviewer") == caller_.username);
}

void Rights::remove(const std::string& objectId) const {
  need(is(rule_.removes, caller_, rule_, cls_) || (rule_.removes == owner && isOwner(objectId)), caller_);
}

// Nobody makes something in another's name, or gives it away.
void Rights::checkOwner(const Json& fields) const {
  if (!rule_.owner.empty() && fields.contains(rule_.owner)) need(isCaller(fields), caller_);
}

void Rights::checkReview(const Json& fields, bool isAuthor, bool isItsReviewer) const {
  if (caller_.edits()) return;
  for (auto& [name, value] : fields.items()) {
    auto field = std::ranges::find(reviewFields, name, [](auto& row) { return row.first; });
    bool isReview = field != std::end(reviewFields);
    // Submitting a book, for the first time or again, puts it at the beginning.
    bool submits = (name == "status" && value == "Uploaded") || (name == "comments" && value == "");
    bool isVersion = name == "bookXml" && isItsReviewer;  // that he has read; he can't bring another one
    // He takes the book and gives it back. With anything else no editor would see it again.
    bool isTurn = name != "reviewstatus" || value == "RevwrDld" || value == "RevwrDone";
    need(isReview ? (isAuthor && submits) || (field->second == reviewer && isItsReviewer && isTurn)
                  : isAuthor || isVersion || name == "updatedAt",
         caller_);
  }
}

// A class whose pack is on its way isn't there yet.
static Who whoIsAt(Objects& objects, const Caller& caller, const std::string& school,
                   const std::string& suffix, const std::string& classcode) {
  if (!caller.teachesAt(suffix)) return member;
  const auto classroom =
      objects.first("Classroom" + suffix, {{"schoolname", school}, {"classcode", classcode}});
  if (!classroom) return teacher;
  return textAt(*classroom, "teacherptr") == caller.objectId ? owner : member;
}

bool mayUse(Objects& objects, const Caller& caller, const std::string& bucket, const std::string& key,
            bool changes) {
  if (!objects.first("Schools", {{"folder", bucket}})) return caller.edits() || caller.reviews();
  const auto slash = key.find('/');
  const auto code = key.substr(0, slash);
  const auto school = objects.first("Schools", {{"folder", bucket}, {"schoolname", code}});
  if (!school || slash == key.npos || !caller.belongsTo(textAt(*school, "suffix"))) return false;

  const auto inside = key.substr(slash + 1);
  const auto rule = std::ranges::find_if(
      keyRules, [&](const KeyRule& rule) { return fits(rule.key, inside, caller.username); });
  const Who needed = changes ? rule->writes : rule->reads;
  if (needed == nobody || needed == member) return needed == member;
  const Who is =
      whoIsAt(objects, caller, code, textAt(*school, "suffix"), inside.substr(0, inside.find('/')));
  return is == owner || is == needed;
}

}  // namespace cloud
