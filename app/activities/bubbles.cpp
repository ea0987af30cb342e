// Bubbles with numbers rise, and the child pops those that answer the question. Ten right ones fill a star.
// The two games, `bubble_math_lib` and `more_less_lib`, aren't registered as page effects, so books can't
// start them. At present only tests do.
#include <algorithm>
#include <cmath>

#include "app/activities/activities.h"
#include "app/activities/parts.h"
#include "app/look.h"
#include "app/main.h"

namespace app::activities {
namespace {

struct Word {
  std::string text;
  double size = 45;
  Colour colour = black;
};

struct Question {
  std::vector<Word> words;                              // before the question mark
  double width, y;                                      // of the plate behind the question
  std::string answer;                                   // replaces the "?" after the game, unless empty
  std::function<std::string(bool isRight)> bubbleText;  // returns the text of a new bubble
};

class Bubbles {
 public:
  void begin(const Effect& params, Question question);
  void end() { run_.end(); }

 private:
  void ask();
  void buildStar();
  void rise();
  void pop(const Group& bubble, const Word& word, bool isRight, const Touch& touch);
  void fillStar();
  void finish();

  static constexpr int goal = 10;
  Run run_;
  Question question_;
  Path picture_;
  Group rising_, goldPart_;
  Text questionMark_;
  Object goldStar_, feedback_;
  Timer spawner_;
  int found_ = 0;
};

void Bubbles::begin(const Effect& params, Question question) {
  beginGame(run_);
  question_ = std::move(question);
  found_ = 0;
  const std::string background = params["bgImg"], bubble = params["touchImg"];
  if (background.empty())
    showGameBackground(run_, {}, "bubbles");
  else
    run_.add(picture(effectFile(background), canvasWidth, canvasHeight)).at(centreX, centreY);
  picture_ = bubble.empty() ? sketchKit / "bubble.png" : effectFile(bubble);
  rising_ = run_.add(group());
  ask();
  buildStar();
  rise();
  spawner_ = run_.every(1500ms, [this] { rise(); });
}

void Bubbles::ask() {
  constexpr double gap = 14;
  run_.add(look::plate(question_.width, 80)).at(centreX, question_.y);
  auto words = question_.words;
  words.push_back({"?", 50, {1, 0.1, 0.1}});
  double totalWidth = -gap;
  std::vector<Text> row;
  for (auto& word : words) {
    row.push_back(run_.add(text(word.text, {.size = word.size, .colour = word.colour, .bold = true})));
    totalWidth += row.back().width() + gap;
  }
  double x = centreX - totalWidth / 2;
  for (auto& word : row) {
    word.at(x + word.width() / 2, question_.y);
    x += word.width() + gap;
  }
  questionMark_ = row.back();
}

void Bubbles::buildStar() {
  run_.add(picture(sketchKit / "grey_star.png")).at(centreX, 60);
  goldPart_ = run_.add(group());
  goldStar_ = picture(sketchKit / "gold_star.png");
  goldPart_.anchor(left).at(centreX - goldStar_.width() / 2, 60).hide();
  goldStar_.at(goldStar_.width() / 2, 0).into(goldPart_);
}

void Bubbles::rise() {
  const bool isRight = random(1, 3) == 3;
  const std::string label = question_.bubbleText(isRight);
  const Word word{label,
                  characters(label).size() < 3 ? 60. : 40.,
                  {random(100, 255) / 255., random(1, 50) / 255., random(1, 155) / 255.}};
  Group bubble = group();
  bubble.at(random(50, int(canvasWidth) - 50), canvasHeight + 90).into(rising_);
  picture(picture_, 120, 120).into(bubble);
  text(word.text, {.size = word.size, .colour = word.colour, .bold = true}).into(bubble);
  move(bubble, {.y = -100}, 8000ms, {.easing = sineIn, .then = [=] { bubble.remove(); }});
  onTouchUp(bubble, [=, this](const Touch& touch) { pop(bubble, word, isRight, touch); });
}

void Bubbles::pop(const Group& bubble, const Word& word, bool isRight, const Touch& touch) {
  bubble.hide().onTouch({});
  feedback_.remove();
  auto removeFeedback = [shown = &feedback_] { shown->remove(); };
  if (!isRight) {
    run_.play(sketchKit / "sounds/water_blast.mp3");
    feedback_ = run_.add(text(word.text, {.size = word.size, .colour = word.colour, .bold = true}));
    move(feedback_.at(touch.x, touch.y), {.y = canvasHeight + 50}, 500ms, {.then = removeFeedback});
    return;
  }
  feedback_ = run_.add(picture(sketchKit / "star2.png")).at(touch.x, touch.y);
  move(feedback_, {.x = centreX, .y = 50, .xScale = 2, .yScale = 2}, 300ms, {.then = removeFeedback});
  fillStar();
  if (found_ == goal) return finish();
  const char* praise[] = {"awesome", "good", "great"};
  run_.playWithPriority(sketchKit / ("sounds/"s + praise[random(0, 2)] + ".mp3"));
}

void Bubbles::fillStar() {
  ++found_;
  goldPart_.clip(goldStar_.width() * found_ / goal, goldStar_.height()).show();
}

void Bubbles::finish() {
  spawner_.cancel();
  rising_.remove();
  if (!question_.answer.empty()) {
    const double start = questionMark_.bounds().left;
    questionMark_.anchor(left).x(start);
    animateScale(questionMark_.text(question_.answer), 4, 1, 1000ms);
  }
  StarEffect();
  run_.play("creator/clapping.mp3");
}

// Returns a random integer other than `excluded`, if there is one in the range.
std::optional<int> randomExcept(int from, int to, double excluded) {
  const bool isInRange = excluded >= from && excluded <= to && excluded == int(excluded);
  if (from > to - isInRange) return std::nullopt;
  const int number = random(from, to - isInRange);
  return isInRange && number >= excluded ? number + 1 : number;
}

// Returns the number as a random sum or difference, such as "3+4" or "9-2". A sum never starts with
// `excluded`, the first number of the question. If there is no such sum, the function returns the plain
// number.
std::string asSum(double number, double excluded) {
  if (random(0, 1) == 0) {
    const double subtrahend = random(0, random(1, 7));
    return formatNumber(number + subtrahend) + "-" + formatNumber(subtrahend);
  }
  const auto first = randomExcept(1, int(std::floor(number)), excluded);
  return first ? formatNumber(*first) + "+" + formatNumber(number - *first) : formatNumber(number);
}

Bubbles sums, comparisons;

}  // namespace

void bubble_math_lib::initialize(const Effect& params) {
  const auto first = params.number("num1"), second = params.number("num2");
  const std::string operation = params["operation"];
  if (!first || !second || operation.empty()) return print("Opps.... Looks like something is missing.");
  const double a = *first, b = *second;
  if (operation == "divide" && b == 0) return print("Opps.... Nothing can be divided by 0.");

  struct Sum {
    const char* sign;
    double answer;
    bool hasSums = false;  // some bubbles show a sum instead of a number
  };
  const Sum sum = operation == "minus"      ? Sum{"-", a - b}
                  : operation == "multiply" ? Sum{"x", a * b, true}
                  : operation == "divide"   ? Sum{"÷", a / b, true}
                                            : Sum{"+", a + b};
  sums.begin(params, {.words = {{formatNumber(a)}, {sum.sign, 50}, {formatNumber(b)}, {"=", 50}},
                      .width = 400,
                      .y = canvasHeight - 160,
                      .answer = formatNumber(sum.answer),
                      .bubbleText = [=](bool isRight) {
                        const double number = isRight ? sum.answer : *randomExcept(1, 9, sum.answer);
                        const bool isPlain = !sum.hasSums || sum.answer == 0 || random(1, 3) != 1;
                        return isPlain ? formatNumber(number) : asSum(number, a);
                      }});
}
void bubble_math_lib::removeItems() { sums.end(); }

void more_less_lib::initialize(const Effect& params) {
  const auto num1 = params.number("num1");
  const std::string operation = params["operation"];
  if (!num1 || operation.empty()) return print("Opps.... Looks like something is missing.");
  enum Relation { less, greater, equal };
  const std::pair<const char*, Relation> relations[] = {{"less than", less}, {"greater than", greater},
                                                        {"equal to", equal}, {"<", less},
                                                        {">", greater},      {"=", equal}};
  const auto found =
      std::ranges::find(relations, operation, [](auto& relation) { return std::string(relation.first); });
  if (found == std::end(relations)) {
    std::string all;
    for (auto& [name, _] : relations) all += (all.empty() ? "" : "\n") + std::string(name);
    print("Opps... \"operation\" feild is not correct. it should be from one of these:");
    return print(all);
  }
  const double number = *num1;
  const Relation relation = found->second;
  const double margin = relation == equal ? 0 : 1;  // leaves room for smaller and larger numbers
  if (number < 1 + margin || number > 9 - margin)
    return print("Opps.... There is no bubble for " + formatNumber(number));

  comparisons.begin(params,
                    {.words = {{formatNumber(number)}, {(operation.size() > 1 ? "is " : "") + operation}},
                     .width = 450,
                     .y = canvasHeight - 50,
                     .bubbleText = [=](bool isRight) {
                       if (relation == equal)
                         return formatNumber(isRight ? number : *randomExcept(1, 9, number));
                       const bool isLarger = isRight == (relation == less);
                       return formatNumber(isLarger ? random(int(std::floor(number)) + 1, 9)
                                                    : random(1, int(std::ceil(number)) - 1));
                     }});
}
void more_less_lib::removeItems() { comparisons.end(); }

}  // namespace app::activities
