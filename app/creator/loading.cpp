// Loads a project from its three files.
#include <algorithm>

#include "app/course/grading.h"
#include "app/creator/files.h"
#include "app/creator/xml.h"

namespace app::creator {
namespace {

double number(const xmlNode& record, std::string_view name, double otherwise = 0) {
  return parseNumber(record[name]).value_or(otherwise);
}

projectFrame frameOf(const xmlNode& record) {
  return {number(record, "frameX"), number(record, "frameY"), number(record, "frameWidth"),
          number(record, "frameHeight")};
}

objectAnimation effectOf(const xmlNode& record) {
  objectAnimation effect;
  effect.effectName = record["effectName"];
  if (!record.has("isAnimated")) return effect;
  effect.isAnimated = record["isAnimated"];
  effect.animationType = record["animationType"];
  effect.startX = number(record, "startX");
  effect.startY = number(record, "startY");
  effect.endX = number(record, "endX");
  effect.endY = number(record, "endY");
  effect.startAlpha = number(record, "startAlpha", 1);
  effect.endAlpha = number(record, "endAlpha", 1);
  effect.startScaleX = number(record, "startScaleX", 1);
  effect.startScaleY = number(record, "startScaleY", 1);
  effect.endScaleX = number(record, "endScaleX", 1);
  effect.endScaleY = number(record, "endScaleY", 1);
  effect.transitTime = parseNumber(record["transitTime"]);
  effect.delay = parseNumber(record["delay"]);
  return effect;
}

projectObject elementOf(const xmlNode& record) {
  projectObject element;
  element.object = record["name"];
  element.jsonPath = record["jsonPath"];
  element.isText = record.has("textstr");
  switch (element.kind()) {
    case Kind::character:
      element.assetsPath = record["assetsPath"];
      element.animation = record["animation"];
      break;
    case Kind::text:
      element.textstr = record["textstr"];
      break;
    case Kind::picture:
    case Kind::none:
      break;
  }
  if (record.has("textSizeType")) element.textSizeType = record["textSizeType"];
  element.width = number(record, "width");
  element.height = number(record, "height");
  element.r = number(record, "r");
  element.g = number(record, "g");
  element.b = number(record, "b");
  element.x = number(record, "x");
  element.y = number(record, "y");
  element.xScale = number(record, "xScale", 1);
  element.yScale = number(record, "yScale", 1);
  element.rotation = number(record, "rotation");
  element.alpha = number(record, "alpha", 1);
  element.isLocked = record["isPinned"] == "true";
  element.index = int(number(record, "index"));
  element.frame = frameOf(record);
  element.frameNum = int(number(record, "frameNum", 1));
  element.panelType = int(number(record, "panelType", 1));
  element.effect = effectOf(record);
  return element;
}

// Pages, rows and elements are identified by their position, not by numbers in the file.
template <class Part>
std::optional<Pages<Part>> loadPages(const std::string& file, Part read(const xmlNode&)) {
  auto root = fileExists(documents / file) ? loadXml(file) : std::nullopt;
  if (!root) return std::nullopt;
  Pages<Part> pages;
  for (auto& page : root->child) {
    auto& rows = pages.emplace_back();
    for (auto& panel : page.child) {
      auto& row = rows.emplace_back();
      for (auto& record : panel.child) row.push_back(read(record));
    }
  }
  return pages;
}

// In book files, "none" stands for a detail that hasn't been entered yet.
std::string emptyIfNone(const std::string& text) { return text == "none" ? "" : text; }

}  // namespace

BookDetails detailsOf(const xmlNode& book) {
  BookDetails details;
  details.isBookPublished = book["published"] == "true";
  details.forCompetition = book["competition"] == "true";
  if (book.has("endDate")) details.creatorEndDate = book["endDate"];
  if (book.has("platform")) details.bookPlatform = book["platform"];
  if (book.has("appname")) details.bookAppName = book["appname"];
  details.isFreeValue = book["isFree"] != "false";
  details.isFeaturedValue = book["isFeatured"] == "true";
  for (auto& [type, text] : coverTexts(book)) {
    if (type == "title") details.ActualProjectName = text;
    if (type == "author" && text.size() > createdBy.size())
      details.authorFullName = emptyIfNone(text.substr(createdBy.size()));
    if (type == "description") details.bookDescription = emptyIfNone(text);
    if (type == "language") details.bookLanguage = emptyIfNone(text);
    if (type == "category") details.bookCategory = emptyIfNone(text);
    if (type == "bookType") details.bookType = text;
    if (type == "penName") details.penName = text;
    if (type == "grade") details.grade = text;
    if (type == "feedback") details.feedback = text;
  }
  return details;
}

BookDetails readBookInfo(const std::string& folder, const std::string& name) {
  const std::string file = folder + name + "/" + name + ".xml";
  auto text = fileExists(documents / file) ? loadXmlText(file) : std::nullopt;
  // Cuts off all pages after the first one, which has all details. Parsing whole books would take too long in
  // a list of hundreds of books.
  if (auto end = text ? text->find("</page>") : std::string::npos; end != std::string::npos)
    text->replace(end, text->npos, "</page></book>");
  auto book = text ? parseXml(*text) : std::nullopt;
  BookDetails details = book ? detailsOf(*book) : BookDetails();
  if (details.ActualProjectName.empty() && fileExists(documents / (folder + name + "/arr.xml")))
    details.ActualProjectName = name;
  return details;
}

std::optional<Pages<projectObject>> loadArrXml(const std::string& file) { return loadPages(file, elementOf); }
std::optional<Pages<projectFrame>> loadFrameXml(const std::string& file) { return loadPages(file, frameOf); }

bool loadProject(const std::string& folder) {
  auto elements = loadArrXml(folder + "/arr.xml");
  auto frames = loadFrameXml(folder + "/frame.xml");
  if (!elements || !frames || frames->empty() || frames->front().empty() || frames->front()[0].empty())
    return false;
  auto& type = typeOfFrames(frames->front()[0][0].frameHeight);
  const std::size_t rows = type.newPage.size();
  auto isComplete = [=](auto& page) {
    return page.size() == rows && std::ranges::none_of(page, &std::vector<projectFrame>::empty);
  };
  if (!isComplete(frames->front())) return false;
  // The two files may have different numbers of pages and rows. The app expects the same numbers in `arr` and
  // `frame`, so this makes them equal.
  frames->resize(std::max(frames->size(), elements->size()));
  elements->resize(frames->size());
  for (std::size_t i = 0; i < frames->size(); ++i) {
    auto& page = frames->at(i);
    if (!isComplete(page)) page = frames->front();
    elements->at(i).resize(page.size());
  }
  arr = std::move(*elements);
  frame = std::move(*frames);
  // The type of the book has to fit its frames, since it determines the workspace. The last entry in
  // `bookTypes` stands for several types with the same frames. A book of one of these types keeps its type.
  auto& others = bookTypes().back();
  if (&type != &others)
    book.bookType = type.type;
  else if (&bookTypeOf(book.bookType) != &others)
    book.bookType = others.type;
  return true;
}

}  // namespace app::creator
