#include "cloud/forms.h"

#include <algorithm>
#include <array>
#include <sstream>

#include "cloud/accounts.h"
#include "cloud/errors.h"

namespace cloud {

using namespace engine;

namespace {

struct Field {
  std::string name;
  enum Kind { text, flag, number } kind = text;
  std::size_t maxLength = 0;         // of a single-line text, in letters; 0: any text
  std::vector<std::string> words{};  // the allowed values; empty: any
  bool isNeeded = false;             // in a new record
};

// Parses a list of fields, such as "title:100! isFree:flag". The comment above `schoolAccount` explains it.
std::vector<Field> fieldsIn(const std::string& list) {
  std::vector<Field> fields;
  std::istringstream all(list);
  for (std::string word; all >> word;) {
    auto& field = fields.emplace_back();
    field.isNeeded = word.ends_with('!');
    if (field.isNeeded) word.pop_back();
    std::istringstream parts(word);
    std::getline(parts, field.name, ':');
    for (std::string holds; std::getline(parts, holds, '|');)
      if (holds == "flag")
        field.kind = Field::flag;
      else if (holds == "number")
        field.kind = Field::number;
      else if (std::isdigit(holds[0]))
        field.maxLength = std::stoul(holds);
      else if (std::isupper(holds[0]))
        field.words.push_back(holds);
      else
        throw std::logic_error("There is no kind of field called " + holds);
  }
  return fields;
}

struct Form {
  Form(std::string_view cls, const std::string& list) : cls(cls), fields(fieldsIn(list)) {}
  std::string_view cls;  // "*" stands for a school's suffix, as in "Students1"
  std::vector<Field> fields;
};

// The fields of each class of records. After a field's name follow a colon and its type:
//   flag     true or false
//   number   a number
//   Yes|No   one of these words, which have to begin with a capital letter
//   64       a single line of up to 64 letters, for names and titles that are shown in lists
// A field without a type is a text of any length. "!" marks the fields that a new record needs.
//
// API calls are checked for wrong types and overlong lines. Admin commands are checked for wrong types, words
// that aren't allowed, unknown fields, and missing fields of a new record.
const std::string schoolAccount =
                      "username! password! fullname:64 email confirmed:flag age school msg2user msgfromuser",
                  submitted =
                      "title:100 username! fullname:64 description category language bookType "
                      "bookVersion:number isFree:flag isFeatured:flag "
                      "status:Uploaded|Reviewing|Rejected|Published comments bookXml editor reviewer "
                      "reviewstatus reviewcomments revwrbookstatus revwrbookcomments bpobjectId editorRating",
                  published =
                      "title:100! username! fullname:64 description category language bookType "
                      "bookVersion:number minReaderVersion:number isFree:flag isFeatured:flag "
                      "status:Published|UnPublished bookUrl! bookIcon! index:number downloadCount:number "
                      "numUsersRated:number ratingVal:number interestCount:number";
const Form forms[] = {
    {"_User",
     "username! password! fullname:64 email! reviewrole:Editor|Reviewer|Both userrole age school cntry city "
     "msg2user msgfromuser"},
    {"Teachers*", schoolAccount},
    {"Students*", schoolAccount},
    {"Schools", "schoolname! suffix! folder! url! fullname"},
    {"SchoolsRegistered",
     "fullname location adminname adminemail website adminphoneno referralcode status msg2user"},
    {"ClassroomStudents*", "schoolname studentptr classroomptr"},
    {"Classroom*", "schoolname fullname:64 classcode:16 description courseptr teacherptr"},
    {"Course", "coursename! description status:Published|UnPublished content_org_url icon_url"},
    {"Competition",
     "isActive:flag! appname! endDate! compimgUrl! compbookUrl! startDate resultimgUrl resultwebUrl"},
    {"Sales", "username status msg2user activityname reqtype requrl paymentid"},
    {"BooksPublished", published},
    {"BooksTodPublished", published},
    {"BooksCreated", submitted},
    {"ComicsCreated", submitted},
    {"BooksLanguageDB", "code! displaystr!"},
    {"Assets",
     "assetPath! isFree:flag assetFUrl! assetD1Url assetD2Url assetPromoUrl assetVersion:number "
     "downloadCount:number status"},
    {"Globals", "appname! platform! appdata promoUrl clickUrl"},
};
const std::vector<Field> ofAllRecords = fieldsIn("objectId createdAt:number updatedAt:number");

const Field* fieldOf(const Form& form, const std::string& name) {
  for (auto* fields : {&form.fields, &ofAllRecords})
    if (auto found = std::ranges::find(*fields, name, &Field::name); found != fields->end()) return &*found;
  return nullptr;
}

std::string listed(const std::vector<std::string>& words) {
  std::string text;
  for (auto& word : words) text += (text.empty() ? "" : ", ") + word;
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
    throw Refused{"There is no class " + cls + ". The classes are " + all +
                  ". Replace * by the suffix of a school, as in Students1."};
  }
  if (!form->cls.ends_with('*')) return *form;
  auto suffix = cls.substr(stem(*form).size());
  bool isOpen = suffix == "0" && form->cls.starts_with("Classroom");
  if (!isOpen && (suffix.empty() || !objects.first("Schools", {{"suffix", suffix}})))
    throw Refused{"No school has the suffix \"" + suffix +
                  "\". To list all schools: storymint-cloud list Schools"};
  return *form;
}

// Returns an error message that shows the correct form, or "" if the value has the field's type.
std::string wrongKind(const Field& field, const Json& value) {
  auto& name = field.name;
  if (value.is_null()) return "";  // null removes the field
  if (field.kind == Field::flag)
    return value.is_boolean() ? "" : name + " has to be true or false: " + name + ":=true";
  if (field.kind == Field::number)
    return value.is_number() ? "" : name + " has to be a number: " + name + ":=1";
  return value.is_string() ? "" : name + " has to be a text: " + name + "=...";
}

// Returns an error message if a name or title is too long or has several lines, else "". Such a text would
// push other entries out of a list.
std::string wrongLine(const Field& field, const std::string& text) {
  if (!field.maxLength) return "";
  if (!hasOneLine(text)) return "Names and titles can have only one line.";
  if (characterCount(text) <= field.maxLength) return "";
  return "Please choose a name or title of up to " + std::to_string(field.maxLength) + " letters.";
}

struct SchoolField {
  const char* name;
  bool (*isFine)(const std::string& value);
  const char* message;
};
constexpr SchoolField schoolFields[] = {
    {"schoolname",
     [](const std::string& code) {
       return code.size() == 6 && code != "global" &&  // on tablets this stands for users without a school
              code.find_first_not_of("0123456789abcdefghijklmnopqrstuvwxyz") == code.npos;
     },
     "A school's code has to be six small letters or digits, but not \"global\": schoolname=sch002"},
    {"suffix",
     [](const std::string& suffix) {
       return !suffix.empty() && suffix != "0" && suffix.find_first_not_of("0123456789") == suffix.npos;
     },
     "A school's suffix has to be a number, at least 1: suffix=2"},
    {"folder", [](const std::string& folder) { return isPlainName(folder) && folder != "review"; },
     "A school's folder can have only letters and digits, and not the name \"review\": folder=sch002"}};

void checkSchool(Objects& objects, const Json& fields, const Json& object) {
  for (auto& field : schoolFields) {
    if (!fields.contains(field.name)) continue;
    auto value = textAt(fields, field.name);
    // The services find the accounts and works of a school by these values.
    if (!object.is_null() && value != textAt(object, field.name))
      throw Refused{"A school can't change its "s + field.name + "."};
    if (!field.isFine(value)) throw Refused{field.message};
    auto other = objects.first("Schools", {{field.name, value}});
    if (other && textAt(*other, "objectId") != textAt(object, "objectId"))
      throw Refused{"Another school already has the "s + field.name + " " + value + "."};
  }
}

// Checks that a user name begins with the code of the school, by which tablets recognize a user's school.
void checkMember(Objects& objects, const std::string& cls, const std::string& username) {
  auto school = objects.first("Schools", {{"suffix", cls.substr(cls.find_first_of("0123456789"))}});
  auto code = textAt(school.value_or(Json()), "schoolname") + ".";
  if (!username.starts_with(code) || username.size() == code.size())
    throw Refused{"User names of this school have to begin with its code: username=" + code + "zoe"};
}

}  // namespace

bool hasOneLine(const std::string& text) {
  return std::ranges::none_of(text, [](unsigned char c) { return c < ' ' || c == 127; }) &&
         std::ranges::none_of(std::array{"\u0085", "\u2028", "\u2029"},
                              [&](auto end) { return text.find(end) != text.npos; });
}

// `""` is accepted in any field and means no value.
static void checkArguments(const std::string& cls, const Json& fields) {
  const auto* form = formOf(cls);
  if (!fields.is_object()) throw HttpError{400};
  for (auto& [name, value] : fields.items()) {
    const auto* field = form ? fieldOf(*form, name) : nullptr;
    if (!field || value == "") continue;
    if (!wrongKind(*field, value).empty()) throw HttpError{400};
    if (auto wrong = wrongLine(*field, textAt(fields, name)); !wrong.empty()) throw Refused{wrong};
  }
}

void checkArguments(const Json& arguments) {
  checkArguments("_User", arguments);  // calls about accounts have their fields at the top level
  checkArguments(textAt(arguments, "class"), arguments.value("fields", Json::object()));
}

void checkForm(Objects& objects, const std::string& cls, const Json& fields, const Json& object) {
  auto& form = knownForm(objects, cls);
  for (auto& [name, value] : fields.items()) {
    const auto* known = fieldOf(form, name);
    if (!known && !object.contains(name)) {
      std::vector<std::string> names;
      for (auto& field : form.fields) names.push_back(field.name);
      throw Refused{cls + " has no field " + name + ". Its fields are " + listed(names) + "."};
    }
    const Field field = known ? *known : Field{name};
    if (auto wrong = wrongKind(field, value); !wrong.empty()) throw Refused{wrong};
    if (!field.words.empty() && !value.is_null() && !std::ranges::count(field.words, textAt(fields, name)))
      throw Refused{name + " has to be one of " + listed(field.words) + "."};
  }
}

void checkChange(Objects& objects, const std::string& cls, const Json& fields, const Json& object) {
  checkForm(objects, cls, fields, object);
  if (cls == "Schools") checkSchool(objects, fields, object);
  if (Accounts::isAccountClass(cls) && cls != "_User" && fields.contains("username"))
    checkMember(objects, cls, textAt(fields, "username"));
  if (!object.is_null()) return;
  std::vector<std::string> needed;
  for (auto& field : formOf(cls)->fields)
    if (field.isNeeded) needed.push_back(field.name);
  for (auto& name : needed)
    if (auto& value = valueAt(fields, name); value.is_null() || value == "")
      throw Refused{"A new record in " + cls + " needs " + listed(needed) + "; " + name + " is missing."};
}

}  // namespace cloud
