#include "app/course/pack.h"

#include "app/creator/xml.h"
#include "app/databases.h"
#include "app/user.h"

namespace app::course {
namespace {

// Returns nullopt if the pack is missing, damaged or empty.
std::optional<xmlNode> descriptionIn(const std::string& folder) {
  const std::string file = folder + contentorgfilename;
  auto pack = fileExists(documents / file) ? creator::loadXml(file) : std::nullopt;
  return pack && !pack->child.empty() ? pack : std::nullopt;
}

// Returns all "subject" elements, which contain the topics.
std::optional<std::vector<xmlNode>> subjects() {
  auto pack = descriptionIn(packFolder());
  if (!pack) return std::nullopt;
  std::vector<xmlNode> all;
  for (auto& part : pack->child) all.insert(all.end(), part.child.begin(), part.child.end());
  return all;
}

Item itemOf(const xmlNode& element, int number) {
  auto hasFlag = [&](const char* flag) { return element[flag] == "true"; };
  Item item{.number = number,
            .kind = element.name,
            .name = element.has("name") ? element["name"] : "Not Available",
            .icon = element["icon"],
            .description = element["description"],
            .type = element["type"],
            .dir = element["dir"],
            .path = element["path"],
            .gradesXml = element["gradesXml"],
            .isSubmit = hasFlag("isSubmit"),
            .isShowFrame = hasFlag("isShowFrame"),
            .isShowPlotGenerator = hasFlag("isShowPlotGenerator")};
  if (item.isOverview()) item.name = "Overview";
  if (element.has("assetsToShow")) item.assetsToShow = element["assetsToShow"];
  return item;
}

}  // namespace

std::string packFolder() { return user().name() + "_" + classCode + "/"; }
bool hasPack(const std::string& folder) { return descriptionIn(folder).has_value(); }

std::optional<std::vector<Topic>> topics() {
  auto all = subjects();
  if (!all) return std::nullopt;
  std::vector<Topic> topics;
  for (auto& subject : *all)
    // If there are several subjects, the first topic of a later one replaces the first topic of the earlier
    // one, and so on.
    for (std::size_t i = 0; i < subject.child.size(); ++i) {
      auto& element = subject.child[i];
      if (i == topics.size()) topics.emplace_back();
      topics[i] = {element["dir"], element["icon"], element["name"]};
    }
  return topics;
}

std::optional<std::vector<Item>> itemsOfTopic() {
  auto all = subjects();
  if (!all) return std::nullopt;
  std::vector<Item> items;
  for (auto& subject : *all)
    for (auto& topic : subject.child) {
      if (topic["dir"] != topicName) continue;
      items.clear();
      for (auto& element : topic.child)
        if (element.name != "redirect") items.push_back(itemOf(element, int(items.size()) + 1));
    }
  return items;
}

std::optional<std::set<std::string>> activities() {
  const auto all = subjects();
  if (!all) return std::nullopt;
  std::set<std::string> dirs;
  for (auto& subject : *all)
    for (auto& topic : subject.child)
      for (auto& element : topic.child)
        if (element.name.starts_with("create")) dirs.insert(element["dir"]);
  return dirs;
}

std::optional<Item> chosenItem() {
  for (auto& item : itemsOfTopic().value_or(std::vector<Item>()))
    if (item.number == index && !item.isOverview()) return item;
  return std::nullopt;
}

Object packPicture(const Path& file, double width, double height) {
  Object image = picture(file, width, height);
  if (image.loaded()) return image;
  image.remove();
  return roundedRectangle(width, height, 18).fill(white);
}

std::optional<Json> findOpenClass() {
  if (user().name().empty() || user().hasIndividualAccount()) return std::nullopt;
  const auto rows =
      userTable(GlobalDbTableName)
          .rows("SELECT objectId, fullname, classcode FROM " + GlobalDbTableName + " WHERE classcode = ?",
                {classCode});
  if (rows.empty()) return std::nullopt;
  const auto& row = rows.front();
  return Json{{"objectId", row["objectId"]}, {"fullname", row["fullname"]}, {"classcode", row["classcode"]}};
}

}  // namespace app::course
