// What the two spelling games share: letters that bounce about, the row of places that they fly to, and a
// word that is spelled aloud.
#pragma once

#include "app/activities/parts.h"

namespace app::activities {

const Scale inRow{0.7, 0.9}, bouncing{1, 1.3}, asPicture{1, 1.3};

struct Letter {
  Object picture;
  std::string name;
  bool isTaken = false;
};

struct Spelling {
  Run run;
  Object thing, hand;
  Sound word;
  std::vector<Letter> letters;  // that bounce about, or have flown into the row
  std::vector<Letter> row;      // what is spelled aloud
  bool canReplay = false;       // a touch on the picture spells the word again
  bool knowsThat = false;       // so the hand needn't show it

  void begin(const Effect& effect);  // the box, and what stands behind all
  void showWord(const Path& file, const Sound& sound, double y, Scale from);
  void letGo(const Path& file, const std::string& name, std::function<void(Letter&)> touched);
  void fly(Letter& letter, const Object& place);  // into the row, where the place was empty
  void spellAloud(std::size_t from = 0);
  void end();
};

Sound spokenLetter(const std::string& letter);

}  // namespace app::activities
