#include "app/course/grading.h"

#include "app/creator/xml.h"
#include "app/databases.h"
#include "app/parse/parsehandler.h"
#include "app/user.h"

namespace app {
namespace {

const std::string thisActivity = " WHERE activityfile = ? AND classcode = ? AND username = ?";

Database& activityDatabase() { return userTable(ActivityTableName); }

std::optional<xmlNode> loadBook(const Path& file) {
  return fileExists(file) ? creator::loadXml(file.name, file.base) : std::nullopt;
}

// Returns the number between a label and the next ";", and removes the text before this ";" from `rest`.
// Returns null if there is no such label, and leaves `rest` unchanged.
Json numberAfter(const std::string& label, std::string_view& rest) {
  auto found = rest.find(label);
  if (found == rest.npos) return nullptr;
  auto from = found + label.size(), end = std::min(rest.find(';', from), rest.size());
  auto number = parseNumber(rest.substr(from, end - from));
  rest.remove_prefix(end);
  return number ? Json(*number) : Json();
}

}  // namespace

void writeActivityToDatabase(const Activity& activity) {
  Database& database = activityDatabase();
  if (isEntryExists(activity.activityfile, ActivityTableName, "classroom", activity.username,
                    activity.classcode))
    database.run(
        "UPDATE " + ActivityTableName + " SET status = ?, etagvalue = ?" + thisActivity,
        {activity.status, activity.etagvalue, activity.activityfile, activity.classcode, activity.username});
  else
    database.run(
        "INSERT INTO " + ActivityTableName + " (" + activityColumns + ") VALUES (?, ?, ?, ?, ?, ?, ?)",
        {activity.classcode, activity.username, activity.activityfile, activity.status, activity.grade,
         activity.feedback, activity.etagvalue});
}

bool writeGrade(const std::string& activity, const std::string& classcode, const std::string& username,
                const std::string& grade, const std::string& feedback) {
  return activityDatabase().run("UPDATE " + ActivityTableName + " SET grade = ?, feedback = ?" + thisActivity,
                                {grade, feedback, activity, classcode, username});
}

std::string getActivityStatus(const std::string& activity, const std::string& username) {
  return workOf(activity, username).status;
}

Works worksOn(const std::string& activity, const std::string& classcode) {
  const Rows rows = activityDatabase().rows("SELECT " + activityColumns + " FROM " + ActivityTableName +
                                                " WHERE activityfile = ? AND classcode = ? ORDER BY ID",
                                            {activity, classcode});
  Works works;
  works.failed = rows.failed;
  for (auto& row : rows)
    works.push_back({.username = row["username"],
                     .activityfile = activity,
                     .classcode = classcode,
                     .status = row["status"],
                     .grade = row["grade"],
                     .feedback = row["feedback"],
                     .etagvalue = row["etagvalue"]});
  return works;
}

Activity workOf(const std::string& activity, const std::string& username, const std::string& classcode) {
  Activity found;
  for (auto& work : worksOn(activity, classcode))
    if (work.username == username) found = work;
  return found;
}

void readGradeFeedBackFromActivityNWriteToDB(const std::string& username, const std::string& classcode,
                                             const std::string& activity) {
  Json project = getGradeNFeedBackFromProject(username + "_" + classcode + "/" + activity, activity);
  writeGrade(activity, classcode, username, textAt(project, "grade"), textAt(project, "feedback"));
}

// Returns the activity from a path "<teacher>_<class code>/<activity>/".
static std::string activityIn(const std::string& toplevelPath) {
  const std::string activity = toplevelPath.substr(toplevelPath.find('/') + 1);
  return activity.substr(0, activity.rfind('/'));
}

bool saveGradeNFeedBackToDB(const std::string& toplevelPath, const std::string& username,
                            const std::string& grade, const std::string& feedback) {
  return writeGrade(activityIn(toplevelPath), classCode, username, grade, feedback);
}

Activity gradedWork(const std::string& toplevelPath, const std::string& username) {
  return workOf(activityIn(toplevelPath), username);
}

std::optional<std::string> getStudentObjIdFromListOfStudentsInSchool(const std::string& username) {
  auto rows =
      userTable(StudentsOfSchoolTableName)
          .rows("SELECT objectId FROM " + StudentsOfSchoolTableName + " WHERE username = ?", {username});
  if (!rows.empty()) return rows.back()["objectId"];
  parseHandlerPBF->getStudentssOfASchool(usersessiondata);
  return std::nullopt;
}

void checkifThisUserDataIsAvailable(const std::string& studentObjectId, const std::string& classcode) {
  if (!isStudentEntryExists(StudentsTableName, studentObjectId, classcode))
    parseHandlerPBF->getClassroomObjectId(usersessiondata, classcode);
}

std::map<std::string, std::string> coverTexts(const xmlNode& book) {
  std::map<std::string, std::string> details;
  if (book.child.empty()) return details;
  // Reads only the cover, where the type of a text is a detail of the book, such as "title" or "feedback". If
  // another app has written the file, other pages may have a "title", too.
  for (auto& frame : book.child.front().child)
    for (auto& object : frame.child)
      if (object.has("type") && object.has("textstr")) details[object["type"]] = object["textstr"];
  return details;
}

std::map<std::string, std::string> coverTexts(const Path& file) {
  const auto book = loadBook(file);
  return book ? coverTexts(*book) : std::map<std::string, std::string>();
}

Json getGradeNFeedBackFromProject(const std::string& dir, const std::string& name) {
  Json record{{"grade", "NA"},         {"feedback", "NA"},     {"description", "NA"},
              {"language", "en"},      {"category", "Others"}, {"title", ""},
              {"isPublished", "true"}, {"isFree", "true"},     {"isFeatured", "true"}};
  auto book = loadBook(documents / (dir + "/" + name + ".xml"));
  if (!book) return record;
  for (auto& [type, text] : coverTexts(*book))
    if (record.contains(type) && !type.starts_with("is")) record[type] = text;
  if ((*book)["published"] == "false") record["isPublished"] = "false";
  for (auto flag : {"isFree", "isFeatured"})
    if ((*book)[flag] == "false") record[flag] = "false";
  return record;
}

std::optional<std::string> getGradesDataString(const std::string& dir, const std::string& name) {
  const auto details = coverTexts(documents / (dir + "/" + name + ".xml"));
  auto rating = details.find("EditorRating");
  return rating == details.end() ? std::nullopt : std::optional(rating->second);
}

void getGradesTemplateData(const std::string& name) {
  auto grading = loadBook(documents / (user().name() + "_" + classCode + "/" + name + ".xml"));
  if (!grading) return;
  auto attribute = [](const xmlNode& node, const char* name) {
    return node.has(name) ? Json(node[name]) : Json();
  };
  categoriesList = criteriasList = feedbackList = Json::array();
  for (auto& part : grading->child) {
    for (std::size_t i = 0; i < part.child.size(); ++i) {
      auto& entry = part.child[i];
      if (part.name == "feedback") feedbackList[i] = attribute(entry, "desc");
      if (part.name != "grade") continue;
      categoriesList[i] = attribute(entry, "name");
      Json criteria = Json::array();
      for (auto& criterion : entry.child)
        criteria.push_back(
            {{"desc", attribute(criterion, "desc")}, {"weight", attribute(criterion, "weight")}});
      criteriasList[i] = criteria;
    }
  }
}

std::optional<Json> decodeGradesData(const std::optional<std::string>& text) {
  if (!text || !categoriesList.is_array()) return std::nullopt;
  Json stars = Json::array();
  std::string_view rest = *text;
  for (auto& category : categoriesList)
    stars.push_back(category.is_string() ? numberAfter("{" + category.get<std::string>() + ":", rest)
                                         : Json());
  return stars;
}

std::string getPlotDataString() {
  // `folderName` is the folder of the open course item. The child's copies of the item are in its subfolders.
  const bool isCopy = toplevelPath.ends_with("/" + folderName + "/");
  const std::string& name = folderName.empty() || isCopy ? projectName : folderName;
  const auto details = coverTexts(documents / (toplevelPath + name + "/" + name + ".xml"));
  return details.contains("plot") ? details.at("plot") : firstPlot;
}

std::vector<std::string> gradedCategories(std::string_view text) {
  std::vector<std::string> names;
  const std::string_view label = "{EditorRating:";
  if (text.starts_with(label)) text.remove_prefix(label.size());
  for (auto end = text.find(";}"); end != text.npos; end = text.find(";}")) {
    auto from = text.find('{'), to = text.rfind(':', end);
    if (from < to && to != text.npos) names.emplace_back(text.substr(from + 1, to - from - 1));
    text.remove_prefix(end + 2);
  }
  return names;
}

Json loadPlotData(const std::string& text) {
  Json plot;
  std::string_view rest = text;
  for (auto key : {"bgIndex", "charIndex", "situationIndex", "objIndex"})
    plot[key] = numberAfter(key + ":"s, rest);
  return plot;
}

}  // namespace app
