// One picture is asked for, and many rise: the child touches the asked one six times.

#include "app/activities/activities.h"
#include "app/activities/parts.h"

namespace app::activities::LearnColorsHandler {
namespace {

constexpr int asOften = 6;
const Scale asked{0.9, 1.1};

Run run;
std::string path, name;           // of the topic, and of the asked picture
std::vector<std::string> others;  // that rise as well
Sound spokenName, instruction;
Object question, cake, feedback;
Group rising;
std::vector<Object> icons;  // one for each right touch
int found = 0;
Timer reminder, spawner;

// These go on from one run to the next.
int wrongInARow = 0, ticksSinceRight = 1;

Path asQuestion(const std::string& name) { return fileOf(name, path + "ques/", "effects/ques/", ".png"); }
Path asOption(const std::string& name) { return fileOf(name, path + "options/", "effects/options/", ".png"); }

void touchOption(const Object& option, const std::string& touched);

void rise(const std::string& name) {
  Object option = picture(asOption(name)).at(random(128, 682), canvasHeight + 80).scale(1, 1.3);
  option.into(rising);
  move(option, {.y = -50}, 6500ms, {.then = [=] { option.remove(); }});
  option.onPress([=] { touchOption(option, name); });
}

void riseAnother() {
  if (!others.empty()) rise(others[random(1, int(others.size())) - 1]);
}

void tick() {
  const bool isRight = random(1, 5) == 1 || ++ticksSinceRight == 5;
  if (!isRight) return riseAnother();
  ticksSinceRight = 0;
  rise(name);
}

// Says something, and then the name of what is asked for.
void say(const Sound& sound, std::function<void()> then = {}) {
  run.say(sound, [=] {
    run.tell(spokenName);
    if (then) then();
    swell(question, 2, asked);
  });
}

void startRising() {
  riseAnother();
  spawner = run.every(1200ms, tick);
}

void showIcon() {
  const Object& icon = icons[found - 1];
  swell(icon.show(), 3, path == "LearnColors/" ? Scale(1.2) : Scale(0.8, 0.85));
  const char* praise = found == 2 ? "good" : found == 4 ? "awesome" : found == asOften ? "great" : nullptr;
  if (praise) run.tell(sketchKit / ("sounds/"s + praise + ".mp3"));
}

void finish() {
  run.play(sketchKit / "sounds/clapping.mp3");
  letItRain({.stars = 80, .right = 800, .turns = true});
  spawner.cancel();
  rising.remove();
  swell(cake.show().toFront(), 0.1, asked);
}

void touchOption(const Object& option, const std::string& touched) {
  run.play(sketchKit / "sounds/water_blast.mp3");
  option.hide();
  reminder.cancel();
  feedback.remove();
  feedback = run.add(picture(asQuestion(touched))).at(option.x(), option.y());
  feedback.scale(question.xScale(), question.yScale());
  if (touched == name) {
    move(feedback, {.x = question.x(), .y = question.y(), .xScale = asked.x, .yScale = asked.y}, 500ms,
         {.then = [] { feedback.remove(); }});  // it has become one with the asked picture
    wrongInARow = 0;
    ++found;
    showIcon();
    if (found == asOften) finish();
    return;
  }
  move(feedback, {.y = 1200});
  if (++wrongInARow < 4) return;
  wrongInARow = 0;
  say(loadSound(sketchKit / "sounds/noyouneedto.mp3"));
  swell(question, 0.1, asked);
}

void layIcons() {
  icons.clear();
  const Path own = sketchKit / (path + ownName(name).value_or(name) + ".png");
  const bool hasOwn = path == "LearnColors/" && fileExists(own);
  for (double x : {744, 777, 810, 842, 875, 907})
    icons.push_back(run.add(picture(hasOwn ? own : sketchKit / "LearnNumbers/star.png")).at(x, 524).hide());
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
  question = run.add(picture(asQuestion(name))).at(834, 397);
  swell(question, 0.9, asked);
  speaks(run, question, spokenName);
  layIcons();
  rising = run.add(group());

  say(instruction, startRising);
  reminder = run.every(10'000ms, [] { say(instruction); });
}

void removeItems() { run.end(); }

}  // namespace app::activities::LearnColorsHandler
