#include "cloud/forms.h"

#include <algorithm>
#include <sstream>

#include "cloud/accounts.h"
#include "cloud/answers.h"

namespace cloud {

using namespace engine;

namespace {

struct Form {
  std::string_view cls;  // with a "*" in place of a school's suffix
  const char *fields, *needed;
};

constexpr auto account = "username password fullname email confirmed age school msg2user msgfromuser",
               submitted =
                   "title username fullname description category language bookType bookVersion isFree "
                   "isFeatured status comments bookXml editor reviewer reviewstatus reviewcomments "
                   "revwrbookstatus revwrbookcomments bpobjectId editorRating",
               published =
                   "title username fullname description category language bookType bookVersion "
                   "minReaderVersion isFree isFeatured status bookUrl bookIcon index downloadCount "
                   "numUsersRated ratingVal interestCount";
constexpr Form forms[] = {
    {"_User",
     "username password fullname email reviewrole userrole age school cntry city msg2user msgfromuser",
     "username password email"},
    {"Teachers*", account, "username password"},
    {"Students*", account, "username password"},
    {"Schools", "schoolname suffix folder url fullname", "schoolname suffix folder url"},
    {"SchoolsRegistered",
     "fullname location adminname adminemail website adminphoneno referralcode status msg2user", ""},
    {"ClassroomStudents*", "schoolname studentptr classroomptr", ""},
    {"Classroom*", "schoolname fullname classcode description courseptr teacherptr", ""},
    {"Course", "coursename description status content_org_url icon_url", "coursename"},
    {"Competition", "isActive appname endDate compimgUrl compbookUrl startDate resultimgUrl resultwebUrl",
     "isActive appname endDate compimgUrl compbookUrl"},
    {"Sales", "username status msg2user activityname reqtype requrl paymentid", ""},
    {"BooksPublished", published, "title username bookUrl bookIcon"},
    {"BooksTodPublished", published, "title username bookUrl bookIcon"},
    {"BooksCreated", submitted, "username"},
    {"ComicsCreated", submitted, "username"},
    {"BooksLanguageDB", "code displaystr", "code displaystr"},
    {"Assets",
     "assetPath isFree assetFUrl assetD1Url assetD2Url assetPromoUrl assetVersion downloadCount status",
     "assetPath assetFUrl"},
    {"Globals", "appname platform appdata promoUrl clickUrl", "appname platform"},
};

constexpr auto flags = "isActive isFree isFeatured confirmed",
               numbers =
                   "createdAt updatedAt bookVersion minReaderVersion index downloadCount numUsersRated "
                   "ratingVal interestCount assetVersion";

struct Choice {
  std::string_view cls, field;
  const char* values;
};
constexpr Choice choices[] = {
    {"_User", "reviewrole", "Editor Reviewer Both"},
    {"BooksPublished", "status", "Published UnPublished"},
    {"BooksTodPublished", "status", "Published UnPublished"},
    {"Course", "status", "Published UnPublished"},
    {"BooksCreated", "status", "Uploaded Reviewing Rejected Published"},
    {"ComicsCreated", "status", "Uploaded Reviewing Rejected Published"},
};

// What stands in lists, beside others': texts of one line, with as many letters as the lists have room for.
struct Line {
  std::string_view cls, field;  // the class as in a form
  int most;
};
constexpr Line lines[] = {
    {"_User", "fullname", 64},       {"Teachers*", "fullname", 64},    {"Students*", "fullname", 64},
    {"Classroom*", "fullname", 64},  {"Classroom*", "classcode", 16},  {"BooksCreated", "title", 100},
    {"ComicsCreated", "title", 100}, {"BooksPublished", "title", 100}, {"BooksTodPublished", "title", 100}};

std::vector<std::string> words(const char* text) {
  std::istringstream all(text);
  return {std::istream_iterator<std::string>(all), {}};
}

bool has(const char* list, const std::string& word) { return std::ranges::count(words(list), word) > 0; }

std::string listed(const char* list) {
  std::string text;
  for (auto& word : words(list)) text += (text.empty() ? "" : ", ") + word;
  return text;
}

std::string_view stem(const Form& form) { return form.cls.substr(0, form.cls.find('*')); }

const Form* formOf(std::string_view cls) {
  auto found = std::ranges::find_if(forms, [&](const Form& form) {
    return form.cls.ends_with('*') ? cls.starts_with(stem(form)) : cls == form.cls;
  });
  return found == std::end(forms) ? nullptr : found;
}

const Form& knownForm(Objects& objects, const std::string& cls) {
  auto* form = formOf(cls);
  if (!form) {
    std::string all;
    for (auto& known : forms) all.append(all.empty() ? "" : ", ").append(known.cls);
    throw Refused{"There is no class " + cls + ". There are " + all +
                  "; a * stands for the suffix of a school, as in Students1."};
  }
  if (!form->cls.ends_with('*')) return *form;
  auto suffix = cls.substr(stem(*form).size());
  bool isOpen = suffix == "0" && form->cls.starts_with("Classroom");
  if (!isOpen && (suffix.empty() || !objects.first("Schools", {{"suffix", suffix}})))
    throw Refused{"No school has the suffix \"" + suffix + "\". See: storymint-cloud list Schools"};
  return *form;
}

// What is wrong with a value, and how it is written; "" when it is fine.
std::string fault(const std::string& cls, const std::string& field, const Json& value) {
  if (value.is_null()) return "";  // takes the field away
  if (has(flags, field)) return value.is_boolean() ? "" : field + " is true or false: " + field + ":=true";
  if (has(numbers, field)) return value.is_number() ? "" : field + " is a number: " + field + ":=1";
  if (!value.is_string()) return field + " is a text: " + field + "=...";
  for (auto& choice : choices)
    if (choice.cls == cls && choice.field == field && !has(choice.values, value))
      return field + " is one of " + listed(choice.values) + ".";
  return "";
}

// Whoever sees it in a list has to see the others, too.
std::string longLine(std::string_view form, std::string_view field, const std::string& text) {
  auto line =
      std::ranges::find_if(lines, [&](auto& line) { return line.cls == form && line.field == field; });
  if (line == std::end(lines)) return "";
  if (std::ranges::any_of(text, [](unsigned char c) { return c < ' ' || c == 127; }))
    return "Names and titles have one line.";
  return int(letters(text)) <= line->most
             ? ""
             : "Please choose a name or title of up to " + std::to_string(line->most) + " letters.";
}

struct SchoolField {
  const char* name;
  bool (*isFine)(const std::string& value);
  const char* form;
};
constexpr SchoolField schoolFields[] = {
    {"schoolname",
     [](const std::string& code) {
       return code.size() == 6 && code.find_first_not_of("0123456789abcdefghijklmnopqrstuvwxyz") == code.npos;
     },
     "A school's code has six small letters and digits: schoolname=sch002"},
    {"suffix",
     [](const std::string& suffix) {
       return !suffix.empty() && suffix != "0" && suffix.find_first_not_of("0123456789") == suffix.npos;
     },
     "A school's suffix is a number from 1 on: suffix=2"},
    {"folder", [](const std::string& folder) { return isPlainName(folder) && folder != "review"; },
     "A school's folder has letters and digits, and isn't called \"review\": folder=sch002"}};

void checkSchool(Objects& objects, const Json& fields, const Json& object) {
  for (auto& field : schoolFields) {
    if (!fields.contains(field.name)) continue;
    auto value = textAt(fields, field.name);
    if (!field.isFine(value)) throw Refused{field.form};
    auto other = objects.first("Schools", {{field.name, value}});
    if (other && textAt(*other, "objectId") != textAt(object, "objectId"))
      throw Refused{"Another school has the "s + field.name + " " + value + "."};
  }
}

// Tablets know by the code where somebody belongs.
void checkMember(Objects& objects, const std::string& cls, const std::string& username) {
  auto school = objects.first("Schools", {{"suffix", cls.substr(cls.find_first_of("0123456789"))}});
  auto code = textAt(school.value_or(Json()), "schoolname") + ".";
  if (!username.starts_with(code) || username.size() == code.size())
    throw Refused{"User names of this school begin with its code: username=" + code + "zoe"};
}

}  // namespace

void checkForm(Objects& objects, const std::string& cls, const Json& fields, const Json& object) {
  auto& form = knownForm(objects, cls);
  for (auto& [field, value] : fields.items()) {
    if (!has(form.fields, field) && !has("objectId createdAt updatedAt", field) && !object.contains(field))
      throw Refused{cls + " has no field " + field + ". It has " + listed(form.fields) + "."};
    if (auto wrong = fault(cls, field, value); !wrong.empty()) throw Refused{wrong};
  }
}

void checkSent(const std::string& cls, const Json& fields) {
  const auto* form = formOf(cls);
  for (auto& [field, value] : fields.items()) {
    const bool isKnown = form && (has(form->fields, field) || has("createdAt updatedAt", field));
    if (!isKnown || value == "") continue;
    if (!fault(cls, field, value).empty()) throw HttpError{400};
    if (auto wrong = longLine(form->cls, field, textAt(fields, field)); !wrong.empty()) throw Refused{wrong};
  }
}

void checkChange(Objects& objects, const std::string& cls, const Json& fields, const Json& object) {
  checkForm(objects, cls, fields, object);
  if (cls == "Schools") checkSchool(objects, fields, object);
  if (Accounts::isAccountClass(cls) && cls != "_User" && fields.contains("username"))
    checkMember(objects, cls, textAt(fields, "username"));
  if (!object.is_null()) return;
  auto needed = formOf(cls)->needed;
  for (auto& field : words(needed))
    if (auto& value = valueAt(fields, field); value.is_null() || value == "")
      throw Refused{"A new record in " + cls + " needs " + listed(needed) + "; " + field + " is missing."};
}

}  // namespace cloud
