// The catalogue of the store. It returns the list of published books in parts, which are called pages here,
// and the number of books by language and category.
#include <algorithm>

#include "cloud/backend.h"
#include "cloud/errors.h"
#include "cloud/rights.h"
#include "engine/data/xml.h"

namespace cloud {

using namespace engine;

namespace {

// The argument `queryType` of `getobjects`.
enum QueryType {
  fromIndex = 1,  // in the order of publication
  fromShelf,      // by language and category
  byAuthor,
  titleSearch,
  authorSearch,
  languageList
};

// Returns the argument `class`, which says what kind of records is requested. Throws HttpError 400 unless
// everybody may read these records.
std::string publicClass(ObjectReader& objects, const Json& arguments, const Caller& caller) {
  auto cls = needText(arguments, "class");
  if (!isPlainName(cls) || !Rights(objects, caller, cls).isPublic()) throw HttpError{400};
  return cls;
}

// An SQL condition for the books that the app's library shows. A page must not contain other books: the app
// would leave them out, and would then take the page for the last one, because it isn't full.
const std::string isForTheStore =
    "isFree IN (1, 'true') AND coalesce(category, '') NOT IN ('Toddler', 'MyFaceBooks', 'AutoPlayBooks')";

// Animated books are marked in their title. Besides their own category, they belong to "AnimatedBooks".
const std::string isAnimated = "instr(words, '- animated') > 0";

// Builds the WHERE clause of a query.
struct Conditions {
  std::string text = " WHERE class = ? AND status = 'Published'";
  std::vector<Value> values;

  void add(const std::string& condition, const std::vector<Value>& with = {}) {
    text += " AND " + condition;
    values.insert(values.end(), with.begin(), with.end());
  }
  // Empty or missing arguments add no condition.
  bool equal(const Json& arguments, const std::string& field) {
    auto text = textAt(arguments, field);
    if (!text.empty()) add(field + " = ?", {text});
    return !text.empty();
  }
  // Finds books whose column contains the text that the user has typed. Blanks around this text are ignored.
  // Plain and typographic apostrophes are equal, because titles have typographic ones and keyboards don't.
  void part(const Json& arguments, const std::string& field, const std::string& column) {
    if (auto text = textAt(arguments, field); !text.empty())
      add("instr(replace(" + column + ", '’', ''''), replace(trim(lower(?)), '’', ''''))", {text});
  }
  // Adds the conditions for a shelf of the store: its language and its category, and whether it has only
  // featured or only free books. Returns true if all its books have the same language.
  bool shelf(const Json& arguments) {
    bool isOneLanguage = textAt(arguments, "language") != "All" && equal(arguments, "language");
    if (textAt(arguments, "category") == "AnimatedBooks")
      add(isAnimated);
    else
      equal(arguments, "category");
    for (std::string flag : {"isFeatured", "isFree"})
      if (isTrue(arguments, flag)) add(flag + " IN (1, 'true')");
    return isOneLanguage;
  }
};

// Returns the books that follow a position in the list. The argument `downloadCount` is this position: a
// number of downloads, a time, or the page key of the previous page's last book. In a page key such as
// "152-73", the first number is the number of downloads or the time. The second one is the row id, which
// tells apart books whose first number is the same.
Json page(ObjectReader& objects, const Json& arguments, const std::string& cls, QueryType type) {
  bool isNew = isTrue(arguments, "newbooks");
  auto key = isNew ? "createdAt"s : "downloadCount"s;
  auto pointer = textAt(arguments, "downloadCount");
  auto dash = std::min(pointer.find('-'), pointer.size());
  auto start = parseNumber(pointer.substr(0, dash)),
       number = parseNumber("0" + pointer.substr(std::min(dash + 1, pointer.size())));
  if (!start || !number) throw HttpError{400};

  auto afterPointer = "(" + key + ", id) < (" + formatNumber(*start) + ", " + formatNumber(*number) + ")";
  auto order = " ORDER BY " + key + " DESC, id DESC LIMIT ?";
  auto maxCount = std::clamp(wholeNumber(arguments, "limitCount", 96), 0LL, 1000LL);
  auto read = [&](const std::string& index, Conditions conditions) {
    conditions.add(afterPointer);
    conditions.values.push_back(maxCount);
    Json found = Json::array();
    for (auto& row : objects.rows("SELECT id, " + key + " AS pageKey, fields FROM objects INDEXED BY " +
                                      index + conditions.text + order,
                                  conditions.values)) {
      auto& book = found.emplace_back(Json::parse(row["fields"]));
      book["pageKey"] = row["pageKey"] + "-" + row["id"];
    }
    return found;
  };

  Conditions conditions{.values = {cls}};
  if (cls == "BooksPublished") conditions.add(isForTheStore);
  auto index = isNew ? "byBirth"s : "byDownloads"s;
  if (type == byAuthor) {
    conditions.add("username = ?", {needText(arguments, "username")});
    return read("byName", conditions);
  }
  if (conditions.shelf(arguments) && !isNew) index = "byLanguage";
  if (type == titleSearch) conditions.part(arguments, "title", "words");
  if (type == authorSearch) conditions.part(arguments, "fullname", "author");
  return read(index, conditions);
}

Json pageFromIndex(ObjectReader& objects, const Json& arguments, const std::string& cls) {
  Conditions conditions{.values = {cls}};
  conditions.add("\"index\" >= CAST(? AS NUMERIC)", {wholeNumber(arguments, "startIdx", 1)});
  conditions.shelf(arguments);
  conditions.values.push_back(std::clamp(wholeNumber(arguments, "limitCount", 96), 0LL, 1000LL));
  Json found = Json::array();
  for (auto& row :
       objects.rows("SELECT fields FROM objects" + conditions.text + " ORDER BY \"index\", id LIMIT ?",
                    conditions.values))
    found.push_back(Json::parse(row["fields"]));
  return found;
}

const std::map<std::string_view, std::string_view> languageNames = {
    {"en", "English"},     {"hi", "हिन्दी"},     {"te", "తెలుగు"},         {"id", "Bahasa Indonesia"},
    {"fr", "Français"},    {"es", "Español"},   {"de", "Deutsch"},       {"pt", "Português"},
    {"nl", "Nederlands"},  {"ceb", "Cebuano"},  {"tl", "Tagalog"},       {"fil", "Filipino"},
    {"it", "Italiano"},    {"bg", "Български"}, {"ms", "Bahasa Melayu"}, {"ar", "العربية"},
    {"gr", "Ελληνικά"},    {"jp", "日本語"},    {"sl", "Slovenščina"},   {"sv", "Svenska"},
    {"hil", "Hiligaynon"}, {"eu", "Euskara"}};

// Returns "Animal Tales" for "AnimalTales".
std::string spaced(const std::string& category) {
  std::string text;
  for (char c : category) {
    if (c >= 'A' && c <= 'Z' && !text.empty() && text.back() >= 'a' && text.back() <= 'z') text += ' ';
    text += c;
  }
  return text;
}

// Counts the books that the store shows, by language and category.
Json languages(ObjectReader& objects) {
  std::map<std::string, std::map<std::string, long long>> counts;  // by language and category
  std::map<std::string, long long> totals;
  for (auto& row : objects.rows(
           "SELECT language, category, count(*) AS n, sum(" + isAnimated +
           ") AS animated FROM objects INDEXED BY byShelf WHERE class = 'BooksPublished' AND status = "
           "'Published' AND " +
           isForTheStore + " GROUP BY language, category")) {
    auto& categories = counts[row["language"]];
    categories[row["category"]] += std::stoll(row["n"]);
    totals[row["language"]] += std::stoll(row["n"]);
    if (auto animated = std::stoll(row["animated"])) categories["AnimatedBooks"] += animated;
  }

  Json found = Json::array();
  for (auto& [code, categories] : counts) {
    auto named = objects.first("BooksLanguageDB", {{"code", code}});
    auto name = languageNames.find(code);
    std::string data;
    for (auto& [category, count] : categories)
      data += category + ":" + spaced(category) + ":" + std::to_string(count) + ";";
    found.push_back({{"code", code},
                     {"displaystr", named                         ? textAt(*named, "displaystr")
                                    : name == languageNames.end() ? code
                                                                  : name->second},
                     {"total", totals[code]},
                     {"categorydata", data}});
  }
  return found;
}

}  // namespace

std::string languageCodes(ObjectReader& objects) {
  std::string codes;
  for (auto& [code, name] : languageNames) codes.append(" ").append(code);
  for (auto& more : objects.find({.cls = "BooksLanguageDB"})) codes += " " + textAt(more, "code");
  return codes;
}

Json getobjects(ObjectReader& objects, const Json& arguments, const Caller& caller) {
  auto cls = publicClass(objects, arguments, caller);
  switch (const auto type = wholeNumber(arguments, "queryType", 0)) {
    case fromIndex:
      return pageFromIndex(objects, arguments, cls);
    case fromShelf:
    case byAuthor:
    case titleSearch:
    case authorSearch:
      return page(objects, arguments, cls, QueryType(type));
    case languageList:
      return languages(objects);
    default:
      throw HttpError{400};
  }
}

Json getobjectcount(ObjectReader& objects, const Json& arguments, const Caller& caller) {
  auto cls = publicClass(objects, arguments, caller);
  Conditions conditions{.values = {cls}};
  if (wholeNumber(arguments, "queryType", 1) == 1)
    conditions.text = " WHERE class = ?";
  else
    conditions.shelf(arguments);
  return std::stoll(
      objects.rows("SELECT count(*) AS n FROM objects" + conditions.text, conditions.values)[0]["n"]);
}

}  // namespace cloud
