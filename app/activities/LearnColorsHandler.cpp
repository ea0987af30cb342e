// The child is asked for one picture, and has to touch it six times among many that rise.

#include "app/activities/activities.h"
#include "app/activities/parts.h"

namespace app::activities::LearnColorsHandler {
namespace {

constexpr int goal = 6;
const Scale questionScale{0.9, 1.1};

Run run;
std::string path, name;           // the topic's folder, and the picture that is asked for
std::vector<std::string> others;  // wrong pictures, which rise too
Sound spokenName, instruction;
Object question, cake, feedback;
Group rising;
std::vector<Object> icons;  // one for each right touch
int found = 0;
Timer reminder, spawner;

// These two keep their values when the game starts again.
int wrongInARow = 0, risenSinceRight = 1;

Path questionFile(const std::string& name) { return fileOf(name, path + "ques/", "effects/ques/", ".png"); }
Path optionFile(const std::string& name) {
  return fileOf(name, path + "options/", "effects/options/", ".png");
}

void touchOption(const Object& option, const std::string& touched);

void raiseOption(const std::string& name) {
  Object option = picture(optionFile(name)).at(random(128, 682), canvasHeight + 80).scale(1, 1.3);
  option.into(rising);
  move(option, {.y = -50}, 6500ms, {.then = [=] { option.remove(); }});
  option.onPress([=] { touchOption(option, name); });
}

void raiseWrongOption() {
  if (!others.empty()) raiseOption(others[random(1, int(others.size())) - 1]);
}

void raiseNext() {
  const bool isRight = random(1, 5) == 1 || ++risenSinceRight == 5;
  if (!isRight) return raiseWrongOption();
  risenSinceRight = 0;
  raiseOption(name);
}

// Plays a sound, and then the name of the picture that is asked for.
void say(const Sound& sound, std::function<void()> then = {}) {
  run.say(sound, [=] {
    run.playWithPriority(spokenName);
    if (then) then();
    animateScale(question, 2, questionScale);
  });
}

void startRising() {
  raiseWrongOption();
  spawner = run.every(1200ms, raiseNext);
}

void showIcon() {
  const Object& icon = icons[found - 1];
  animateScale(icon.show(), 3, path == "LearnColors/" ? Scale(1.2) : Scale(0.8, 0.85));
  const char* praise = found == 2 ? "good" : found == 4 ? "awesome" : found == goal ? "great" : nullptr;
  if (praise) run.playWithPriority(sketchKit / ("sounds/"s + praise + ".mp3"));
}

void finish() {
  run.play(sketchKit / "sounds/clapping.mp3");
  rainStars({.stars = 80, .right = 800, .turns = true});
  spawner.cancel();
  rising.remove();
  animateScale(cake.show().toFront(), 0.1, questionScale);
}

void touchOption(const Object& option, const std::string& touched) {
  run.play(sketchKit / "sounds/water_blast.mp3");
  option.hide();
  reminder.cancel();
  feedback.remove();
  feedback = run.add(picture(questionFile(touched))).at(option.x(), option.y());
  feedback.scale(question.xScale(), question.yScale());
  if (touched == name) {
    move(feedback,
         {.x = question.x(), .y = question.y(), .xScale = questionScale.x, .yScale = questionScale.y}, 500ms,
         {.then = [] { feedback.remove(); }});  // it has reached the question's picture
    wrongInARow = 0;
    ++found;
    showIcon();
    if (found == goal) finish();
    return;
  }
  move(feedback, {.y = 1200});
  if (++wrongInARow < 4) return;
  wrongInARow = 0;
  say(loadSound(sketchKit / "sounds/noyouneedto.mp3"));
  animateScale(question, 0.1, questionScale);
}

void addIcons() {
  icons.clear();
  const Path icon = sketchKit / (path + builtInName(name).value_or(name) + ".png");
  const bool hasIcon = path == "LearnColors/" && fileExists(icon);
  for (double x : {744, 777, 810, 842, 875, 907})
    icons.push_back(run.add(picture(hasIcon ? icon : sketchKit / "LearnNumbers/star.png")).at(x, 524).hide());
}

}  // namespace

void init(const Effect& effect) {
  if (lacks(effect, "pngName")) return;
  beginGame(run);
  path = effect["path"];
  name = effect["pngName"];
  found = 0;
  others = effect.pngs;
  std::erase_if(others, [](auto& other) { return other.empty() || other == name; });
  spokenName = soundOf(effect["spellSndName"]);
  instruction = soundOf(effect["infoSnd"]);

  if (!effect["bgImg"].empty()) showBackground(run, effectFile(effect["bgImg"] + ".png"));
  cake = run.add(picture(sketchKit / "LearnNumbers/cake.png")).at(centreX - 100, centreY).hide();
  question = run.add(picture(questionFile(name))).at(834, 397);
  animateScale(question, 0.9, questionScale);
  playOnPress(run, question, spokenName);
  addIcons();
  rising = run.add(group());

  say(instruction, startRising);
  reminder = run.every(10'000ms, [] { say(instruction); });
}

void removeItems() { run.end(); }

}  // namespace app::activities::LearnColorsHandler
