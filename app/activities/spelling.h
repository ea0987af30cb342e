// What the two spelling games share: bouncing letters, the row of slots that they fly to, and spelling a word
// aloud.
#pragma once

#include "app/activities/parts.h"

namespace app::activities {

const Scale rowScale{0.7, 0.9}, bouncingScale{1, 1.3}, pictureScale{1, 1.3};

struct Letter {
  Object picture;
  std::string name;
  bool isTaken = false;
};

struct Spelling {
  Run run;
  Object wordPicture, hand;     // the picture of the word, and the hint that points at it
  Sound word;                   // the spoken word
  std::vector<Letter> letters;  // bouncing, or already in the row
  std::vector<Letter> row;      // in the order in which they are spelled aloud
  bool canReplay = false;       // touching the picture spells the word again
  bool hasReplayed = false;     // the child has replayed the word, so the hint is no longer shown

  void begin(const Effect& effect);  // adds the walls and the background
  void showWord(const Path& file, const Sound& sound, double y, Scale from);
  // Adds a letter that bounces around.
  void addLetter(const Path& file, const std::string& name, std::function<void(Letter&)> touched);
  void fly(Letter& letter, const Object& slot);  // into an empty slot of the row
  void spellAloud(std::size_t from = 0);
  void end();
};

Sound spokenLetter(const std::string& letter);

}  // namespace app::activities
