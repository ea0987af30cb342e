// What page effects are made of.
#pragma once

#include "app/Reader/convertXml.h"
#include "app/run.h"

namespace app::Reader::iBookEffects {

// Who serves a name.
struct Player {
  std::function<void(const Effect&)> start{};
  std::function<void()> stop{};
};

// A name that a book can ask for.
struct PageEffect {
  std::string_view name;
  std::string_view needs;   // values and lists without which it doesn't start
  Player player{};          // empty: it is silent
  bool isActivity = false;  // it covers the page, and what it lacks is told in the log
};
const PageEffect* pageEffect(std::string_view name);  // none of that name: null

// Starts an effect for a child's touch. It goes on until the book is closed or another one of its name
// begins.
void callEffect(const Effect& effect);

// An effect that starts only when it isn't running, and leaves nothing behind.
Player once(void (*start)(const Effect&, Run&));
// One that takes every start.
Player anew(void (*start)(const Effect&, Run&));

// Whether values of these names, or lists of an effect, are there. Blanks stand between them.
bool hasAll(const Attributes& entry, std::string_view names);
bool hasAll(const Effect& effect, std::string_view names);

// ---- The open book's files ----
Path effectPicture(const std::string& name);  // "leaf1" in the book's folder of effects

// ---- Numbers from a book ----
int whole(double number);
int between(double from, double to);  // by chance, both ends included
// How often a timer fires: 0 stands for without end.
Timer repeat(Ms interval, double times, std::function<void(int firing)> act);

// The still picture that some effects lay over the page; none when the book names none.
Object addOverlay(const Effect& effect, Run& run);

// ---- The families, by file ----
using Start = void(const Effect&, Run&);
Start leafFall, leafRise, leafBlow, gemsFall, collect, magicStars, campFire, tears;  // swarms.cpp
Start goAcross, bam, transitScale, transitNBackScale, transitDissolve, fly, flip, flipAndMove, blink,
    rockingChair;                                                                      // moves.cpp
Start flame, sparkle, wisps, fireworks, rainfall;                                      // particles.cpp
Start spriteSheet, randomSprite, touchToShoot, bubbleTouch;                            // sprites.cpp
Start creatorAnimations;                                                               // replays.cpp
Start callOtherEffect, appsPromotion;                                                  // touches.cpp
Start paraHighlight, wordHighlight, multiObjectTouch, wordByWordTouch, wordDetection;  // texts.cpp
Player soundsInTurn();                                                                 // sounds.cpp

}  // namespace app::Reader::iBookEffects
