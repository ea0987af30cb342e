#include "app/activities/spelling.h"

namespace app::activities {

void Spelling::begin(const Effect& effect) {
  end();
  beginGame(run);
  buildBox(run, {{centreX, 170, canvasWidth, 5},
                 {centreX, canvasHeight - 52.5, canvasWidth, 5},
                 {52.5, centreY, 5, canvasHeight},
                 {canvasWidth - 52.5, centreY, 5, canvasHeight}});
  if (effect.has("bgImg"))
    showBackground(run, effectFile(effect["bgImg"] + ".png"), effect.number("x"), effect.number("y"));
  hand = run.add(picture(sketchKit / "LearnWords/cursor.png")).at(centreX, centreY + 100).hide();
}

void Spelling::end() {
  run.end();
  *this = {};
}

void Spelling::showWord(const Path& file, const Sound& sound, double y, Scale from) {
  wordPicture = run.add(picture(file));
  if (!wordPicture.loaded()) wordPicture.picture(sketchKit / "LearnWords/asset_delete.png");
  animateScale(wordPicture.at(centreX, y), from, pictureScale);
  word = sound ? sound : loadSound(sketchKit / "sounds/awesome.mp3");
  wordPicture.onPress([this] {
    if (!std::exchange(canReplay, false)) return void(run.playWithPriority(word));
    hasReplayed = true;
    spellAloud();
  });
}

void Spelling::addLetter(const Path& file, const std::string& name, std::function<void(Letter&)> touched) {
  const auto index = letters.size();
  auto shown = run.add(picture(file)).scale(bouncingScale.x, bouncingScale.y);
  bounce(shown, 40);
  shown.onPress([=, this] { touched(letters[index]); });
  letters.push_back({shown, name});
}

void Spelling::fly(Letter& letter, const Object& slot) {
  letter.isTaken = true;
  flyTo(letter.picture, slot.x(), slot.y(), rowScale);
  slot.hide();
}

void Spelling::spellAloud(std::size_t from) {
  if (from < row.size()) {
    animateScale(row[from].picture, 1, rowScale, 400ms);
    return run.say(spokenLetter(row[from].name.substr(0, 1)), [=, this] { spellAloud(from + 1); });
  }
  animateScale(wordPicture, 0.1, pictureScale, 400ms);
  run.say(word, [this] {
    canReplay = true;
    if (!hasReplayed) animateScale(hand.show().toFront(), 2, {1, 1.3}, 1000ms, [this] { hand.hide(); });
  });
}

Sound spokenLetter(const std::string& letter) { return loadSound(sketchKit / ("sounds/" + letter + ".mp3")); }

}  // namespace app::activities
