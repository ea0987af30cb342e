#include "app/grades_handler.h"

#include <algorithm>
#include <cmath>

#include "app/controls/ratings.h"
#include "app/controls/table.h"
#include "app/course/grading.h"
#include "app/creator/files.h"
#include "app/creator/project.h"
#include "app/look.h"
#include "app/main.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::grades_handler {
namespace {

constexpr int maxStars = 5;
constexpr double lightShade = 0.3;  // for a page on top of another one: the screen below is shaded already
using look::blue;

Overlay editor, criteriaPage, viewer, commentPage;

std::string textOr(const Json& text, const std::string& otherwise) {
  return text.is_string() ? text.get<std::string>() : otherwise;
}

std::size_t starLimit(std::size_t category) {  // maximum for this category
  const bool isKnown = criteriasList.is_array() && category < criteriasList.size();
  return isKnown ? std::min<std::size_t>(criteriasList[category].size(), maxStars) : 0;
}

Path starsPicture(int count) { return "assets/stars/" + std::to_string(count) + ".png"; }

// ---- The editor ----

const std::string noChoice = "Select feedback";

// The teacher's input so far. `save` writes it to the project.
std::vector<int> stars;
DropDown preset;
Field ownWords;

// The sentence that the teacher last selected from the list. It is selected again when the editor opens for
// the next work, since most works of a class get the same few sentences.
struct LastChoice {
  std::string teacher, words = noChoice;
} lastChoice;

void choosePreset(const std::string& words) {
  preset.text(words);
  lastChoice = {user().name(), words};
}

void closeEditor() {
  editor.remove();
  criteriasList = feedbackList = Json::array();
}

// Shows what each number of stars means in this category. The descriptions come from the activity's grading
// template.
void showCriteria(std::size_t category) {
  criteriaPage.open("assets/common_page.png", lightShade).scale(1.6, 1.2);
  criteriaPage.picture("assets/criteria_scene.png", centreX, 542);
  criteriaPage.closeButton("assets/close.png", 45, 45);
  const std::string name = "    " + textOr(categoriesList[category], "") + ":\n";
  criteriaPage.text(name + "Num of stars    Criteria", 72, 72, {.size = 30, .colour = blue}).anchor(topLeft);
  Table list({.view = {.width = 860, .height = 450, .room = 20},
              .columns = {{0, 100, 20}, {80, 100}, {200, 660, 20}},
              .rowHeight = 44,
              .middle = true});
  list.anchor(topLeft).at(82, 150).into(criteriaPage.group());
  for (int star = 0; star < int(starLimit(category)); ++star) {
    const Json& criterion = criteriasList[category][star];
    list.add({{.text = textAt(criterion, "weight") + " Star"},
              {.picture = starsPicture(star + 1), .scale = 0.33},
              {.text = textAt(criterion, "desc")}});
  }
}

void addCategory(Table& list, std::size_t category) {
  const std::string name = textOr(categoriesList[category], "");
  std::vector<Cell> cells{{.text = name, .touched = [=] { showCriteria(category); }},
                          {.picture = "assets/activity_info.png", .scale = 0.4}};
  auto starButtons = std::make_shared<std::vector<Object>>();
  for (int star = 1; star <= int(starLimit(category)); ++star)
    cells.push_back({.picture = "assets/empty_star.png", .touched = [=] {
                       stars[category] = star;
                       for (int i = 1; i <= int(starButtons->size()); ++i)
                         starButtons->at(i - 1).picture(i <= star ? "assets/star.png"
                                                                  : "assets/empty_star.png");
                     }});
  const auto row = list.add(cells);
  starButtons->assign(row.shown.begin() + 2, row.shown.end());
  const double nameWidth = std::min(measure(name, {.size = 30}).width, row.shown[0].width());
  row.shown[1].anchor(left).x(nameWidth + 5);
}

void addCategories() {
  std::vector<Column> columns{{0, 300, 30}, {350, 0}};
  for (int star = 0; star < maxStars; ++star) columns.push_back({350.0 + 50 * star, 50});
  Table list({.view = {.width = 600, .height = 280, .bar = true}, .columns = columns});
  list.anchor(topLeft).at(centreX - 300, centreY - 230).into(editor.group());
  for (std::size_t i = 0; i < stars.size(); ++i) addCategory(list, i);
}

void addFeedback() {
  constexpr double width = 720, letters = 25;
  ownWords = editor.field(
      centreX, 450, {.width = width, .height = 40, .size = letters, .placeholder = "Feedback", .bold = true});
  ownWords.onInput([](Input input) {
    // Typed feedback replaces the selected preset.
    if (input == Input::submitted || (input == Input::editing && !ownWords.text().empty()))
      choosePreset(noChoice);
    if (input == Input::submitted) endTyping();
  });

  std::vector<std::string> presets;
  for (auto& words : feedbackList)
    if (words.is_string()) presets.push_back(words);
  if (lastChoice.teacher != user().name()) lastChoice = {};
  preset = editor.dropDown({.x = centreX,
                            .y = 520,
                            .width = width,
                            .height = 44,
                            .listHeight = 150,
                            .bar = false,
                            .rowHeight = 44,
                            .letters = {.size = letters, .colour = look::ink, .bold = true}},
                           lastChoice.words, presets, [=](int row) {
                             choosePreset(presets[row]);
                             ownWords.text("");
                           });
}

// Returns the first category, in the template's order, that has no stars yet.
std::optional<std::string> findUngraded() {
  for (std::size_t i = 0; i < stars.size(); ++i)
    if (stars[i] == 0 && starLimit(i) > 0) return textOr(categoriesList[i], "");
  return std::nullopt;
}

void save() {
  if (auto category = findUngraded())
    return toast->show("Please give the grade for the category '" + *category +
                           "'. Scroll the categories list to see if you missed grading any category.",
                       4000ms);
  const std::string words = preset.text() != noChoice ? preset.text() : ownWords.text();
  if (words.empty() || words == "NA")  // "NA" is stored for a work without feedback
    return toast->show("Please enter some feedback or select from the dropdown list.", 2000ms);

  const Json before = std::exchange(gradesValue, Json(stars));
  const creator::BookDetails old = creator::book;
  creator::book.grade = stars.empty() || stars.back() == 0 ? "NA" : std::to_string(stars.back());
  creator::book.feedback = words;
  if (creator::saveGradesNFeedback()) return closeEditor();
  gradesValue = before;  // the teacher has seen the error and can try again
  creator::book = old;
}

// ---- The viewer ----

void showComment(const std::string& comment) {
  commentPage.open("assets/error_page.png", lightShade);
  commentPage.closeButton("assets/close.png");
  Scroll area = scrollView({.width = 400, .height = 220});
  area.anchor(topLeft).at(centreX - 230, centreY - 110).into(commentPage.group());
  Group lines = group().into(area.content());
  double y = 0;
  for (auto& words : split(comment, "/n")) {
    Text line = text(words, {.size = 22, .width = 350, .colour = look::ink, .align = Align::centre});
    line.anchor(top).at(225, y).into(lines);
    y += line.height() + 5;
  }
  lines.y(std::max(0.0, (area.height() - y) / 2));
}

Rating ratingOf(std::size_t category, const Json& stars) {
  Rating rating{.criterion = textOr(categoriesList[category], "")};
  if (!stars.is_number()) {
    rating.comment = "No data available.";
    return rating;
  }
  const int count = int(std::clamp(std::floor(stars.get<double>()), 0.0, double(maxStars)));
  if (count == 0) return rating;
  rating.stars = starsPicture(count);
  if (std::size_t(count) <= starLimit(category))
    rating.comment = textAt(criteriasList[category][count - 1], "desc");
  return rating;
}

}  // namespace

void showEditor() {
  if (!gradesXmlName.empty()) getGradesTemplateData(gradesXmlName);
  stars.assign(categoriesList.is_array() ? categoriesList.size() : 0, 0);
  editor.open("assets/grades_page.png").scale(1.2, 1);
  addCategories();
  addFeedback();
  editor.button("assets/done.png", 812, 582, save);
  editor.closeButton("assets/close.png", 40, 45, closeEditor);
}

void showGrade(const std::optional<std::string>& gradesText, const std::string& templateName) {
  if (!gradesText) return toast->show("No grades data found", 2000ms);
  std::vector<Rating> ratings;
  if (!templateName.empty()) {
    getGradesTemplateData(templateName);
    const Json grades = decodeGradesData(gradesText).value_or(Json::array());
    for (std::size_t i = 0; i < grades.size(); ++i) ratings.push_back(ratingOf(i, grades[i]));
  }
  viewer.open("assets/grades_bg.png").scale(1.2, 1);
  viewer.closeButton("assets/close.png");
  listRatings(viewer, {.x = 222, .y = 252, .height = 230, .overallX = 232, .overallY = 499}, ratings,
              showComment);
}

void close() {
  for (Overlay* page : {&editor, &criteriaPage, &viewer, &commentPage}) page->remove();
}

}  // namespace app::grades_handler
