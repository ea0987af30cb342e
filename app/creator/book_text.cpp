// Serializes a project to the texts of its three files.
#include <algorithm>
#include <array>
#include <cmath>

#include "app/creator/files.h"
#include "app/creator/xml_text.h"
#include "app/main.h"
#include "app/user.h"

namespace app::creator {
namespace {

constexpr int fullSize = 1024;

// ---- arr.xml and frame.xml, which store the project exactly ----

XmlAttributes rectangle(const projectFrame& frame) {
  return {{"frameX", frame.frameX},
          {"frameY", frame.frameY},
          {"frameWidth", frame.frameWidth},
          {"frameHeight", frame.frameHeight}};
}

XmlAttributes identityAttributes(const projectObject& element) {
  switch (element.kind()) {
    case Kind::picture:
      return {{"name", element.object}};
    case Kind::character:
      return {{"assetsPath", element.assetsPath},
              {"jsonPath", element.jsonPath},
              {"animation", element.animation}};
    case Kind::text:
      return {{"objType", "text"}, {"textstr", removeExtraChar(element.textstr)}};
    case Kind::none:
      break;
  }
  return {};
}

XmlAttributes placeAttributes(const projectObject& element) {
  return XmlAttributes{
             {"x", element.x}, {"y", element.y}, {"panelType", element.panelType}, {"index", element.index}} +
         rectangle(element.frame) +
         XmlAttributes{{"frameNum", element.frameNum},
                       {"xScale", element.xScale},
                       {"yScale", element.yScale},
                       {"rotation", element.rotation}};
}

XmlAttributes textAttributes(const projectObject& element) {
  return {{"width", element.width}, {"height", element.height}, {"textSizeType", element.textSizeType},
          {"r", element.r},         {"g", element.g},           {"b", element.b}};
}

double durationOf(const objectAnimation& effect) {
  return effect.transitTime.value_or(effect.effectName == "Blink" ? 500 : 1000);
}
double delayOf(const objectAnimation& effect) { return effect.delay.value_or(0); }

XmlAttributes effectKind(const objectAnimation& effect) {
  return {{"isAnimated", effect.isAnimated}, {"animationType", effect.animationType}};
}

XmlAttributes effectAttributes(const projectObject& element) {
  auto& effect = element.effect;
  auto kind = effectKind(effect) + XmlAttributes{{"effectName", effect.effectName}};
  if (element.kind() == Kind::picture) kind.push_back({"pngName", element.object});
  return kind + XmlAttributes{{"startX", effect.startX},
                              {"startY", effect.startY},
                              {"endX", effect.endX},
                              {"endY", effect.endY},
                              {"startAlpha", effect.startAlpha},
                              {"endAlpha", effect.endAlpha},
                              {"startScaleX", effect.startScaleX},
                              {"startScaleY", effect.startScaleY},
                              {"endScaleX", effect.endScaleX},
                              {"endScaleY", effect.endScaleY},
                              {"transitTime", durationOf(effect)},
                              {"delay", delayOf(effect)}};
}

XmlAttributes elementAttributes(const projectObject& element, bool storesPins) {
  auto all = identityAttributes(element) + placeAttributes(element);
  if (element.kind() == Kind::none) return {};
  if (element.kind() == Kind::text) all = all + textAttributes(element);
  all.push_back({"alpha", element.alpha});
  if (element.kind() != Kind::text && element.effect) all = all + effectAttributes(element);
  if (storesPins) all.push_back({"isPinned", element.isLocked ? "true" : "false"});
  return all;
}

template <class Part>
std::string layoutText(const char* root, const Pages<Part>& pages,
                       const std::function<XmlAttributes(const Part&)>& attributes) {
  XmlText text;
  text.open(root);
  for (std::size_t i = 0; i < pages.size(); ++i) {
    text.open("page", {{"num", i + 1}});
    for (std::size_t j = 0; j < pages[i].size(); ++j) {
      text.open("panel", {{"num", j + 1}});
      for (auto& part : pages[i][j])
        if (auto written = attributes(part); !written.empty()) text.element("object", written);
      text.close();
    }
    text.close();
  }
  text.close();
  return text.text();
}

// ---- <projectName>.xml: the book in the format of the reader ----

std::string ratingOf(const Project& project) {
  if (!project.categories.is_array() || project.categories.empty()) return "";
  std::string text = "{EditorRating:";
  for (std::size_t i = 0; i < project.categories.size(); ++i) {
    auto& category = project.categories[i];
    auto& grades = project.grades;
    const bool isGraded = grades.is_array() && i < grades.size() && grades[i].is_number();
    text += "{" + (category.is_string() ? category.get<std::string>() : "") + ":" +
            formatNumber(isGraded ? grades[i].get<double>() : 0) + ";},";
  }
  return text + "}";
}

// `XmlText` escapes quotes and "<", but not "&".
std::string escapeAmpersands(const std::string& words) {
  std::string written;
  for (char c : words) c == '&' ? written += "&amp;" : written += c;
  return written;
}

void writeCover(XmlText& text, const Project& project, const std::string& author) {
  auto& book = project.book;
  text.open("page", {{"num", 0}});
  text.open("frame", {{"num", 1}, {"x", 0}, {"y", 0}, {"w", fullSize}, {"h", fullSize}});
  text.element("obj", {{"type", "rect"}, {"x", 10}, {"y", 10}, {"w", 1004}, {"h", 1004}});
  text.element("obj", {{"name", "Assets/CoverPage/Template1.png"}, {"x", 512}, {"y", 512}});
  XmlAttributes details{{"title", book.ActualProjectName},
                        {"author", createdBy + author},
                        {"description", book.bookDescription},
                        {"language", book.bookLanguage},
                        {"category", book.bookCategory},
                        {"bookType", book.bookType},
                        {"grade", book.grade},
                        {"feedback", escapeAmpersands(book.feedback)},
                        {"penName", book.penName},
                        {"plot", project.plot.empty() ? firstPlot : project.plot}};
  if (auto rating = ratingOf(project); !rating.empty()) details.push_back({"EditorRating", rating});
  for (auto& [type, value] : details)
    text.element("obj", {{"type", type}, {"textstr", value}, {"x", 0}, {"y", 0}, {"w", 0}, {"h", 0}});
  text.close();
  text.close();
}

// Frames have other coordinates in the book than in the project. `model`: a frame in the project. `frame`:
// the same frame in the book. `inside`: the rectangle inside that frame.
struct Position {
  projectFrame model;
  std::array<int, 4> frame, inside;
};
constexpr Position positions[]{
    {{10, 10, 497, 497}, {0, 0, 512, 512}, {10, 10, 497, 497}},
    {{517, 10, 497, 497}, {512, 0, 512, 512}, {5, 10, 497, 497}},
    {{10, 517, 497, 497}, {0, 512, 512, 512}, {10, 5, 497, 497}},
    {{517, 517, 497, 497}, {512, 512, 512, 512}, {5, 5, 497, 497}},
    {{10, 10, 1004, 497}, {0, 0, 1024, 512}, {10, 10, 1004, 497}},
    {{10, 517, 1004, 497}, {0, 512, 1024, 512}, {10, 5, 1004, 497}},
    {{5, 5, 502, 502}, {0, 0, 1024, 1024}, {10, 10, 1004, 1004}},
    {{10, 10, 1004, 1004}, {0, 0, 1024, 1024}, {10, 10, 1004, 1004}},
};

XmlAttributes areaAttributes(const std::array<int, 4>& area) {
  return {{"x", area[0]}, {"y", area[1]}, {"w", area[2]}, {"h", area[3]}};
}

// Converts an element's position in the project to its position in the book: subtracts an offset, rounds
// down, and multiplies by `scale`. Characters, and elements with an effect, need a second step: the book
// stores their positions on the screen, where the reader shows the frame in another size. So the result is
// multiplied by `zoom` and shifted by (x, y).
struct CoordinateMapping {
  double left, top;              // offsets for elements without an effect
  double zoomedLeft, zoomedTop;  // offsets for elements with an effect
  double scale, zoom, x, y;
};
constexpr CoordinateMapping leftSquare{0, 172, 0, 172, 1, 1.33, 170, 0},
    rightSquare{512, 172, 512, 172, 1, 1.33, 170, 0}, wide{0, 172, 0, 172, 1, 1, 0, 86},
    fullPage{0, 0, 256, 172, 1, 0.66, 170, 0}, characterOnFullPage{256, 172, 0, 0, 1, 0.66, 0, 0},
    panel{0, 0, 256, 172, 2, 0.66, 170, 0};

const CoordinateMapping& mappingOf(const projectObject& element) {
  if (element.frame.frameHeight == 502) return panel;
  if (element.frame.frameHeight != 497)
    return element.kind() == Kind::character && !element.effect ? characterOnFullPage : fullPage;
  if (element.panelType != 2) return wide;
  return element.frame.frameX == 10 ? leftSquare : rightSquare;
}

XmlAttributes stillAttributes(const projectObject& element, const CoordinateMapping& map) {
  XmlAttributes all{{"x", std::floor(element.x - map.left) * map.scale},
                    {"y", std::floor(element.y - map.top) * map.scale}};
  if (element.kind() == Kind::text) {
    all.push_back({"w", std::floor(element.width) * map.scale});
    all.push_back({"h", std::floor(element.height) * map.scale});
  }
  for (auto [name, scale] : {std::pair{"xscale", element.xScale}, {"yscale", element.yScale}})
    if (std::abs(scale) != 1 || map.scale != 1) all.push_back({name, std::abs(scale) * map.scale});
  if (element.xScale < 0) all.push_back({"xflip", "yes"});
  if (element.yScale < 0) all.push_back({"yflip", "yes"});
  if (element.rotation != 0) all.push_back({"rotation", element.rotation});
  if (element.alpha != 1) all.push_back({"alpha", element.alpha});
  return all;
}

// The scales have different names for pictures and characters.
using ScaleNames = std::array<const char*, 4>;
constexpr ScaleNames ofPicture{"startScaleX", "startScaleY", "endScaleX", "endScaleY"},
    ofCharacter{"xScaleStart", "yScaleStart", "xScaleEnd", "yScaleEnd"};

XmlAttributes movingAttributes(const projectObject& element, const CoordinateMapping& map,
                               const ScaleNames& names) {
  auto& effect = element.effect;
  auto x = [&](double x) { return std::floor(x - map.zoomedLeft) * map.scale * map.zoom + map.x; };
  auto y = [&](double y) { return std::floor(y - map.zoomedTop) * map.scale * map.zoom + map.y; };
  auto scale = [&](double scale) { return scale * map.scale * map.zoom; };
  return {{"startX", x(effect.startX)},
          {"startY", y(effect.startY)},
          {"endX", x(effect.endX)},
          {"endY", y(effect.endY)},
          {"rotation", element.rotation},
          {"startAlpha", effect.startAlpha},
          {"endAlpha", effect.endAlpha},
          {names[0], scale(effect.startScaleX)},
          {names[1], scale(effect.startScaleY)},
          {names[2], scale(effect.endScaleX)},
          {names[3], scale(effect.endScaleY)}};
}

XmlAttributes pictureInBook(const projectObject& element, const CoordinateMapping& map) {
  auto& effect = element.effect;
  if (!effect) return XmlAttributes{{"name", element.object}} + stillAttributes(element, map);
  return effectKind(effect) + XmlAttributes{{"effectName", effect.effectName}, {"pngName", element.object}} +
         movingAttributes(element, map, ofPicture) +
         XmlAttributes{{"transitTime", durationOf(effect)}, {"delay", delayOf(effect)}};
}

XmlAttributes textInBook(const projectObject& element, const CoordinateMapping& map) {
  auto colour = [](double part) { return std::floor(part * 255); };
  return XmlAttributes{{"type", element.textSizeType}, {"textstr", removeExtraChar(element.textstr)}} +
         stillAttributes(element, map) +
         XmlAttributes{{"r", colour(element.r)}, {"g", colour(element.g)}, {"b", colour(element.b)}};
}

XmlAttributes characterInBook(const projectObject& element, const CoordinateMapping& map, int number) {
  auto& effect = element.effect;
  auto all =
      (effect ? effectKind(effect) : XmlAttributes{{"isAnimated", "true"}, {"animationType", "Spine"}}) +
      XmlAttributes{{"animIndex", "id" + std::to_string(number)},
                    {"onStart", "true"},
                    {"exitDelay", 0},
                    {"onExit", 0},
                    {"spineLoop", "true"},
                    {"stopAnimAfterTransit", "true"},
                    {"assetsPath", element.assetsPath},
                    {"jsonPath", element.jsonPath},
                    {"animation", effect ? effect.effectName : element.animation}};
  if (effect)
    return all + movingAttributes(element, map, ofCharacter) +
           XmlAttributes{{"transitTime", durationOf(effect) + 100}, {"delay", delayOf(effect)}};
  return all + XmlAttributes{{"startX", std::floor(element.x - map.left) * map.scale * map.zoom + map.x},
                             {"startY", std::floor(element.y - map.top) * map.scale * map.zoom + map.y},
                             {"xScaleStart", element.xScale * map.scale * map.zoom},
                             {"yScaleStart", element.yScale * map.scale * map.zoom},
                             {"rotation", element.rotation},
                             {"startAlpha", element.alpha},
                             {"delay", 0},
                             {"transitTime", 0}};
}

// Returns the elements of a row, sorted by frame.
std::vector<const projectObject*> collectFrameElements(const Project& project, std::size_t page,
                                                       std::size_t row) {
  std::vector<const projectObject*> elements;
  auto& frame = project.frame;
  const bool isPair = page < frame.size() && row < frame[page].size() && frame[page][row].size() == 2;
  for (double left : isPair ? std::vector<double>{10, 517} : std::vector<double>{0})
    for (auto& element : project.arr[page][row])
      if (element.kind() != Kind::none && (!isPair || element.frame.frameX == left))
        elements.push_back(&element);
  return elements;
}

void writePage(XmlText& text, const Project& project, std::size_t page) {
  text.open("page", {{"num", page + 1}});
  int frames = 0;
  for (std::size_t row = 0; row < project.arr[page].size(); ++row) {
    const Position* current = nullptr;
    int characters = 0;
    for (auto* element : collectFrameElements(project, page, row)) {
      auto position = std::ranges::find(positions, element->frame, &Position::model);
      if (position == std::end(positions)) continue;
      if (position != current) {
        if (frames++ > 0) text.close();
        current = position;
        characters = 0;
        text.open("frame", XmlAttributes{{"num", frames}} + areaAttributes(position->frame));
        text.element("obj", XmlAttributes{{"type", "rect"}} + areaAttributes(position->inside));
      }
      auto& mapping = mappingOf(*element);
      switch (element->kind()) {
        case Kind::picture:
          text.element("obj", pictureInBook(*element, mapping));
          break;
        case Kind::text:
          text.element("obj", textInBook(*element, mapping));
          break;
        case Kind::character:
          text.element("obj", characterInBook(*element, mapping, ++characters));
          break;
        case Kind::none:
          break;
      }
    }
  }
  if (frames > 0) text.close();
  text.close();
}

}  // namespace

BookHeader headerOf(const BookDetails& book) {
  BookHeader header{.author = nameOfUser(), .platform = deviceName, .published = book.isBookPublished};
  // In a course activity, `published` is true in a pupil's work, and false in a teacher's answer.
  if (!folderName.empty()) {
    if (user().isTeacher()) header.published = false;
    // The pupil stays the author, even if the pupil's account has no full name.
    if (user().isTeacher() && canGiveFeedback) header.author = book.authorFullName;
    if (user().isStudent()) header.published = true;
  }
  return header;
}

void normalizeDescription(BookDetails& book) {
  if (book.bookDescription.empty()) book.bookDescription = "Enter your description here";
  if (book.bookLanguage.empty()) book.bookLanguage = "en";
  for (auto* text : {&book.penName, &book.ActualProjectName, &book.bookDescription, &book.bookLanguage})
    *text = removeExtraChar(*text);
  if (book.bookType == "none" || book.bookType == "Select") book.bookType = "";
}

void setDefaultPenName(BookDetails& book) {
  if (book.penName.empty() || book.penName == "none") book.penName = headerOf(book).author;
}

void normalizeDetails(BookDetails& book) {
  setDefaultPenName(book);
  normalizeDescription(book);
  book.grade = removeExtraChar(book.grade);
  std::ranges::replace(book.feedback, '\n', ' ');  // everything else stays as the teacher typed it
}

ProjectTexts serializeProject(const Project& project, const BookHeader& header) {
  auto boolText = [](bool flag) { return flag ? "true" : "false"; };
  XmlAttributes root{
      {"version", readerVersion}, {"published", boolText(header.published)}, {"platform", header.platform}};
  if (!header.appname.empty()) root.push_back({"appname", header.appname});
  root = root + XmlAttributes{{"competition", boolText(project.book.forCompetition)},
                              {"endDate", project.book.creatorEndDate}};
  if (header.isFree) root.push_back({"isFree", boolText(*header.isFree)});
  if (header.isFeatured) root.push_back({"isFeatured", boolText(*header.isFeatured)});
  XmlText text;
  text.open("book", root);
  writeCover(text, project, header.author);
  for (std::size_t page = 0; page < project.arr.size(); ++page) writePage(text, project, page);
  text.close();
  auto element = [&](const projectObject& element) { return elementAttributes(element, header.storesPins); };
  return {text.text(), layoutText<projectObject>("arr", project.arr, element),
          layoutText<projectFrame>("frame", project.frame, rectangle)};
}

ProjectTexts createStringToPublish() {
  normalizeDetails(book);
  return serializeProject(openProject(), headerOf(book));
}

}  // namespace app::creator
