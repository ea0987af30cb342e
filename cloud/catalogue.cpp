// The store's catalogue: pages of published books, and how many there are by language and category.
#include <algorithm>

#include "cloud/answers.h"
#include "cloud/backend.h"
#include "cloud/rights.h"

namespace cloud {

using namespace engine;

namespace {

// A class that everybody may read.
std::string publicClass(Backend& backend, const Json& arguments, const Caller& caller) {
  auto cls = needText(arguments, "class");
  if (!isPlainName(cls) || !Rights(backend.objects, caller, cls).isPublic()) throw HttpError{400};
  return cls;
}

// "WHERE ..." in the making.
struct Conditions {
  std::string text = " WHERE class = ? AND status = 'Published'";
  std::vector<Value> values;

  void add(const std::string& condition, const std::vector<Value>& with = {}) {
    text += " AND " + condition;
    values.insert(values.end(), with.begin(), with.end());
  }
  // Texts that are "" or absent set no condition.
  void equal(const Json& arguments, const std::string& field) {
    if (auto text = textAt(arguments, field); !text.empty()) add(field + " = ?", {text});
  }
  void part(const Json& arguments, const std::string& field) {
    auto text = textAt(arguments, field);
    if (text.empty()) return;
    std::string pattern = "%";
    for (char c : text) pattern += c == '%' || c == '_' || c == '\\' ? "\\"s + c : std::string(1, c);
    add(field + " LIKE ? ESCAPE '\\'", {pattern + "%"});
  }
  void shelf(const Json& arguments) {
    if (textAt(arguments, "language") != "All") equal(arguments, "language");
    equal(arguments, "category");
    for (std::string flag : {"isFeatured", "isFree"})
      if (isTrue(arguments, flag)) add(flag + " IN (1, 'true')");
  }
};

// A page starts behind its pointer: a count or a time, or the page key of a record, "152-73", whose second
// part is the record's own number and keeps equal counts apart.
Json page(Backend& backend, const Json& arguments, const std::string& cls, int type) {
  bool isNew = isTrue(arguments, "newbooks");
  auto key = isNew ? "createdAt"s : "downloadCount"s;
  auto pointer = textAt(arguments, "downloadCount");
  auto dash = pointer.find('-');
  auto number = dash == std::string::npos ? "0" : pointer.substr(dash + 1);

  Conditions conditions{.values = {cls}};
  conditions.add("(" + key + ", id) < (CAST(? AS NUMERIC), CAST(? AS INTEGER))",
                 {pointer.substr(0, dash), number});
  if (type == 3) {
    // The app knows its user by name or by full name, depending on where it asks.
    auto user = needText(arguments, "username");
    conditions.add("(username = ? OR fullname = ?)", {user, user});
  } else {
    conditions.shelf(arguments);
    if (type == 4) conditions.part(arguments, "title");
    if (type == 5) conditions.part(arguments, "fullname");
  }
  conditions.values.push_back(std::clamp(wholeNumber(arguments, "limitCount", 96), 0LL, 1000LL));

  Json found = Json::array();
  for (auto& row : backend.objects.rows("SELECT id, " + key + " AS pageKey, fields FROM objects INDEXED BY " +
                                            (isNew ? "byBirth" : "byDownloads") + conditions.text +
                                            " ORDER BY " + key + " DESC, id DESC LIMIT ?",
                                        conditions.values)) {
    auto& book = found.emplace_back(Json::parse(row["fields"]));
    book["pageKey"] = row["pageKey"] + "-" + row["id"];
  }
  return found;
}

Json pageFromIndex(Backend& backend, const Json& arguments, const std::string& cls) {
  Conditions conditions{.values = {cls}};
  conditions.add("\"index\" >= CAST(? AS NUMERIC)", {wholeNumber(arguments, "startIdx", 1)});
  conditions.shelf(arguments);
  conditions.values.push_back(std::clamp(wholeNumber(arguments, "limitCount", 96), 0LL, 1000LL));
  Json found = Json::array();
  for (auto& row : backend.objects.rows(
           "SELECT fields FROM objects" + conditions.text + " ORDER BY \"index\", id LIMIT ?",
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

// "AnimalTales" reads "Animal Tales".
std::string spaced(const std::string& category) {
  std::string text;
  for (char c : category) {
    if (c >= 'A' && c <= 'Z' && !text.empty() && text.back() >= 'a' && text.back() <= 'z') text += ' ';
    text += c;
  }
  return text;
}

// Counts what the store shows: free books, without the kinds that it leaves out. Animated books are those
// that say so in their title; they count in their own category, too.
Json languages(Backend& backend) {
  std::map<std::string, std::map<std::string, long long>> counts;  // by language and category
  std::map<std::string, long long> totals;
  const auto shown =
      " FROM objects INDEXED BY byDownloads WHERE class = 'BooksPublished' AND status = 'Published' AND "
      "isFree IN (1, 'true') AND category NOT IN ('Toddler', 'MyFaceBooks', 'AutoPlayBooks') ";
  auto number = [](const Row& row) { return std::stoll(row["n"]); };
  for (auto& row : backend.objects.rows("SELECT language, category, count(*) AS n"s + shown +
                                        "GROUP BY language, category")) {
    counts[row["language"]][row["category"]] += number(row);
    totals[row["language"]] += number(row);
  }
  for (auto& row : backend.objects.rows("SELECT language, count(*) AS n"s + shown +
                                        "AND title LIKE '%- Animated%' GROUP BY language"))
    counts[row["language"]]["AnimatedBooks"] += number(row);

  Json found = Json::array();
  for (auto& [code, categories] : counts) {
    auto named = backend.objects.first("BooksLanguageDB", {{"code", code}});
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

Json getobjects(Backend& backend, const Json& arguments, const Caller& caller) {
  auto cls = publicClass(backend, arguments, caller);
  auto type = wholeNumber(arguments, "queryType", 0);
  if (type == 1) return pageFromIndex(backend, arguments, cls);
  if (type >= 2 && type <= 5) return page(backend, arguments, cls, int(type));
  if (type == 6) return languages(backend);
  throw HttpError{400};
}

Json getobjectcount(Backend& backend, const Json& arguments, const Caller& caller) {
  auto cls = publicClass(backend, arguments, caller);
  Conditions conditions{.values = {cls}};
  if (wholeNumber(arguments, "queryType", 1) == 1)
    conditions.text = " WHERE class = ?";
  else
    conditions.shelf(arguments);
  return std::stoll(
      backend.objects.rows("SELECT count(*) AS n FROM objects" + conditions.text, conditions.values)[0]["n"]);
}

}  // namespace cloud
