// The texts of a project's three files.
#include <algorithm>
#include <array>
#include <cmath>

#include "app/creator/files.h"
#include "app/creator/xml_text.h"
#include "app/main.h"

namespace app::creator {
namespace {

constexpr int fullSize = 1024;

// ---- arr.xml and frame.xml: the model as it is ----

Attributes rectangle(const projectFrame& frame) {
  return {{"frameX", frame.frameX},
          {"frameY", frame.frameY},
          {"frameWidth", frame.frameWidth},
          {"frameHeight", frame.frameHeight}};
}

Attributes identity(const projectObject& element) {
  switch (element.kind()) {
    case Kind::picture:
      return {{"name", element.object}};
    case Kind::character:
      return {{"assetsPath", element.assetsPath},
              {"jsonPath", element.jsonPath},
              {"animation", element.animation}};
    default:
      return {{"objType", "text"}, {"textstr", removeExtraChar(element.textstr)}};
  }
}

Attributes place(const projectObject& element) {
  return Attributes{
             {"x", element.x}, {"y", element.y}, {"panelType", element.panelType}, {"index", element.index}} +
         rectangle(element.frame) +
         Attributes{{"frameNum", element.frameNum},
                    {"xScale", element.xScale},
                    {"yScale", element.yScale},
                    {"rotation", element.rotation}};
}

Attributes letters(const projectObject& element) {
  return {{"width", element.width}, {"height", element.height}, {"textSizeType", element.textSizeType},
          {"r", element.r},         {"g", element.g},           {"b", element.b}};
}

double timeOf(const objectAnimation& effect) {  // as it played before it was written
  return effect.transitTime.value_or(effect.effectName == "Blink" ? 500 : 1000);
}
double delayOf(const objectAnimation& effect) { return effect.delay.value_or(0); }

Attributes effectKind(const objectAnimation& effect) {
  return {{"isAnimated", effect.isAnimated}, {"animationType", effect.animationType}};
}

Attributes recorded(const projectObject& element) {
  auto& effect = element.effect;
  auto kind = effectKind(effect) + Attributes{{"effectName", effect.effectName}};
  if (element.kind() == Kind::picture) kind.push_back({"pngName", element.object});
  return kind + Attributes{{"startX", effect.startX},
                           {"startY", effect.startY},
                           {"endX", effect.endX},
                           {"endY", effect.endY},
                           {"startAlpha", effect.startAlpha},
                           {"endAlpha", effect.endAlpha},
                           {"startScaleX", effect.startScaleX},
                           {"startScaleY", effect.startScaleY},
                           {"endScaleX", effect.endScaleX},
                           {"endScaleY", effect.endScaleY},
                           {"transitTime", timeOf(effect)},
                           {"delay", delayOf(effect)}};
}

Attributes modelled(const projectObject& element) {
  auto all = identity(element) + place(element);
  if (element.kind() == Kind::none) return {};
  if (element.kind() == Kind::text) all = all + letters(element);
  all.push_back({"alpha", element.alpha});
  if (element.kind() != Kind::text && element.effect) all = all + recorded(element);
  all.push_back({"isPinned", element.isLocked ? "true" : "false"});
  return all;
}

template <class Part>
std::string layoutText(const char* root, const Pages<Part>& pages, Attributes attributes(const Part&)) {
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

// ---- The book ----

std::string grades() {
  if (!categoriesList.is_array() || categoriesList.empty()) return "";
  if (!gradesValue.is_array()) gradesValue = Json::array();
  std::string text = "{EditorRating:";
  for (std::size_t i = 0; i < categoriesList.size(); ++i) {
    if (gradesValue.size() <= i) gradesValue.push_back(0);
    auto& category = categoriesList[i];
    text += "{" + (category.is_string() ? category.get<std::string>() : "") + ":" +
            numberText(gradesValue[i].is_number() ? gradesValue[i].get<double>() : 0) + ";},";
  }
  return text + "}";
}

// A student's work on a course activity counts as done, and a teacher's look at it as an answer.
bool isPublished() {
  if (!folderName.empty() && isTrue(usersessiondata, "isLoggedIn")) {
    if (textAt(usersessiondata, "userrole") == "Teacher") return false;
    if (textAt(usersessiondata, "userrole") == "Student") return true;
  }
  return book.isBookPublished;
}

void settleDetails() {
  if (book.penName == "none") book.penName = nameOfUser();
  if (book.bookDescription.empty()) book.bookDescription = "Enter your description here";
  if (book.bookLanguage.empty()) book.bookLanguage = "en";
  for (auto* text : {&book.penName, &book.ActualProjectName, &book.bookDescription, &book.bookLanguage,
                     &book.grade, &book.feedback})
    *text = removeExtraChar(*text);
  if (book.bookType == "none" || book.bookType == "Select") book.bookType = "";
  if (previousPlotData.empty()) previousPlotData = firstPlot;
}

void writeCover(XmlText& text) {
  text.open("page", {{"num", 0}});
  text.open("frame", {{"num", 1}, {"x", 0}, {"y", 0}, {"w", fullSize}, {"h", fullSize}});
  text.element("obj", {{"type", "rect"}, {"x", 10}, {"y", 10}, {"w", 1004}, {"h", 1004}});
  text.element("obj", {{"name", "Assets/CoverPage/Template1.png"}, {"x", 512}, {"y", 512}});
  Attributes details{{"title", book.ActualProjectName},
                     {"author", "Created By: " + nameOfUser()},
                     {"description", book.bookDescription},
                     {"language", book.bookLanguage},
                     {"category", book.bookCategory},
                     {"bookType", book.bookType},
                     {"grade", book.grade},
                     {"feedback", book.feedback},
                     {"penName", book.penName},
                     {"plot", previousPlotData}};
  if (auto given = grades(); !given.empty()) details.push_back({"EditorRating", given});
  for (auto& [type, value] : details)
    text.element("obj", {{"type", type}, {"textstr", value}, {"x", 0}, {"y", 0}, {"w", 0}, {"h", 0}});
  text.close();
  text.close();
}

// Where a frame of the model stands on the book's page, and its rectangle in there.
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

Attributes sized(const std::array<int, 4>& area) {
  return {{"x", area[0]}, {"y", area[1]}, {"w", area[2]}, {"h", area[3]}};
}

// How places of the model become places of the book: less an offset, rounded down, then in the book's scale.
// What moves counts on the screen that shows its frame zoomed: scaled once more, and shifted.
struct Measure {
  double left, top;              // offsets of what stands still,
  double zoomedLeft, zoomedTop;  // and of what moves
  double scale, zoom, x, y;
};
constexpr Measure leftSquare{0, 172, 0, 172, 1, 1.33, 170, 0},
    rightSquare{512, 172, 512, 172, 1, 1.33, 170, 0}, wide{0, 172, 0, 172, 1, 1, 0, 86},
    fullPage{0, 0, 256, 172, 1, 0.66, 170, 0}, panel{0, 0, 256, 172, 2, 0.66, 170, 0};

const Measure& measureOf(const projectObject& element) {
  if (element.frame.frameHeight == 502) return panel;
  if (element.frame.frameHeight != 497) return fullPage;
  if (element.panelType != 2) return wide;
  return element.frame.frameX == 10 ? leftSquare : rightSquare;
}

Attributes still(const projectObject& element, const Measure& by) {
  Attributes all{{"x", std::floor(element.x - by.left) * by.scale},
                 {"y", std::floor(element.y - by.top) * by.scale}};
  if (element.kind() == Kind::text) {
    all.push_back({"w", std::floor(element.width) * by.scale});
    all.push_back({"h", std::floor(element.height) * by.scale});
  }
  for (auto [name, scale] : {std::pair{"xscale", element.xScale}, {"yscale", element.yScale}})
    if (std::abs(scale) != 1 || by.scale != 1) all.push_back({name, std::abs(scale) * by.scale});
  if (element.xScale < 0) all.push_back({"xflip", "yes"});
  if (element.yScale < 0) all.push_back({"yflip", "yes"});
  if (element.rotation != 0) all.push_back({"rotation", element.rotation});
  if (element.alpha != 1) all.push_back({"alpha", element.alpha});
  return all;
}

// The scales of a picture and of a character have names of their own.
using ScaleNames = std::array<const char*, 4>;
constexpr ScaleNames ofPicture{"startScaleX", "startScaleY", "endScaleX", "endScaleY"},
    ofCharacter{"xScaleStart", "yScaleStart", "xScaleEnd", "yScaleEnd"};

Attributes moving(const projectObject& element, const Measure& by, const ScaleNames& names) {
  auto& effect = element.effect;
  auto x = [&](double x) { return std::floor(x - by.zoomedLeft) * by.scale * by.zoom + by.x; };
  auto y = [&](double y) { return std::floor(y - by.zoomedTop) * by.scale * by.zoom + by.y; };
  auto scale = [&](double scale) { return scale * by.scale * by.zoom; };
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

Attributes pictureInBook(const projectObject& element, const Measure& by) {
  auto& effect = element.effect;
  if (!effect) return Attributes{{"name", element.object}} + still(element, by);
  return effectKind(effect) + Attributes{{"effectName", effect.effectName}, {"pngName", element.object}} +
         moving(element, by, ofPicture) +
         Attributes{{"transitTime", timeOf(effect)}, {"delay", delayOf(effect)}};
}

Attributes textInBook(const projectObject& element, const Measure& by) {
  auto colour = [](double part) { return std::floor(part * 255); };
  return Attributes{{"type", element.textSizeType}, {"textstr", removeExtraChar(element.textstr)}} +
         still(element, by) +
         Attributes{{"r", colour(element.r)}, {"g", colour(element.g)}, {"b", colour(element.b)}};
}

Attributes characterInBook(const projectObject& element, const Measure& by, int number) {
  auto& effect = element.effect;
  auto all = (effect ? effectKind(effect) : Attributes{{"isAnimated", "true"}, {"animationType", "Spine"}}) +
             Attributes{{"animIndex", "id" + std::to_string(number)},
                        {"onStart", "true"},
                        {"exitDelay", 0},
                        {"onExit", 0},
                        {"spineLoop", "true"},
                        {"stopAnimAfterTransit", "true"},
                        {"assetsPath", element.assetsPath},
                        {"jsonPath", element.jsonPath},
                        {"animation", effect ? effect.effectName : element.animation}};
  if (effect)
    return all + moving(element, by, ofCharacter) +
           Attributes{{"transitTime", timeOf(effect) + 100}, {"delay", delayOf(effect)}};
  return all + Attributes{{"startX", std::floor(element.x - by.left) * by.scale * by.zoom + by.x},
                          {"startY", std::floor(element.y - by.top) * by.scale * by.zoom + by.y},
                          {"xScaleStart", element.xScale * by.scale * by.zoom},
                          {"yScaleStart", element.yScale * by.scale * by.zoom},
                          {"rotation", element.rotation},
                          {"startAlpha", element.alpha},
                          {"delay", 0},
                          {"transitTime", 0}};
}

// A row's elements, frame by frame.
std::vector<const projectObject*> collectFrameElements(std::size_t page, std::size_t row) {
  std::vector<const projectObject*> elements;
  const bool isPair = page < frame.size() && row < frame[page].size() && frame[page][row].size() == 2;
  for (double left : isPair ? std::vector<double>{10, 517} : std::vector<double>{0})
    for (auto& element : arr[page][row])
      if (element.kind() != Kind::none && (!isPair || element.frame.frameX == left))
        elements.push_back(&element);
  return elements;
}

void writePage(XmlText& text, std::size_t page) {
  text.open("page", {{"num", page + 1}});
  int frames = 0;
  for (std::size_t row = 0; row < arr[page].size(); ++row) {
    const Position* current = nullptr;
    int characters = 0;
    for (auto* element : collectFrameElements(page, row)) {
      auto position = std::ranges::find(positions, element->frame, &Position::model);
      if (position == std::end(positions)) continue;
      if (position != current) {
        if (frames++ > 0) text.close();
        current = position;
        characters = 0;
        text.open("frame", Attributes{{"num", frames}} + sized(position->frame));
        text.element("obj", Attributes{{"type", "rect"}} + sized(position->inside));
      }
      auto& measure = measureOf(*element);
      if (element->kind() == Kind::picture) text.element("obj", pictureInBook(*element, measure));
      if (element->kind() == Kind::text) text.element("obj", textInBook(*element, measure));
      if (element->kind() == Kind::character)
        text.element("obj", characterInBook(*element, measure, ++characters));
    }
  }
  if (frames > 0) text.close();
  text.close();
}

}  // namespace

ProjectTexts createStringToPublish() {
  settleDetails();
  XmlText text;
  text.open("book", {{"version", readerVersion},
                     {"published", isPublished() ? "true" : "false"},
                     {"platform", deviceName},
                     {"appname", "Storymint Children Book"},
                     {"competition", book.forCompetition ? "true" : "false"},
                     {"endDate", book.creatorEndDate}});
  writeCover(text);
  for (std::size_t page = 0; page < arr.size(); ++page) writePage(text, page);
  text.close();
  return {text.text(), layoutText("arr", arr, modelled), layoutText("frame", frame, rectangle)};
}

}  // namespace app::creator
