// Types and functions that the page effects share.
#pragma once

#include "app/Reader/convertXml.h"
#include "app/run.h"

namespace app::Reader::iBookEffects {

// The implementation of an effect.
struct Implementation {
  std::function<void(const Effect&)> start{};
  std::function<void()> stop{};
};

// An entry of the table of effects (names.cpp).
struct PageEffect {
  std::string_view name;
  std::string_view requiredValues;  // required values and lists, separated by spaces
  Implementation implementation{};  // empty: the effect does nothing
  // True for games and the quiz. They cover the page. If one of their required values is missing, a message
  // is written to the log. Other effects are left out without a message.
  bool isActivity = false;
};
const PageEffect* pageEffect(std::string_view name);  // null if there is no such effect

// Starts an effect because the child has touched something. If the effect is still running when the book is
// closed, it is stopped. A game is stopped earlier: as soon as the reader shows another frame.
void callEffect(const Effect& effect);

// Returns an effect that ignores further starts while it is running.
Implementation ignoreRestarts(void (*start)(const Effect&, Run&));
// Returns an effect that calls `start` for each start, also while it is running.
Implementation allowRestarts(void (*start)(const Effect&, Run&));

// Returns whether all of these values (or lists, for an effect) exist. The names are separated by spaces.
bool hasAll(const Attributes& entry, std::string_view names);
bool hasAll(const Effect& effect, std::string_view names);

// ---- The open book's files ----
Path effectPicture(const std::string& name);  // "leaf1": effects/leaf1.png in the book's folder

// ---- Numbers from a book ----
int toInt(double number);
int randomBetween(double from, double to);  // random, both ends included
// Starts a timer that fires `times` times, or endlessly for 0.
Timer repeat(Ms interval, double times, std::function<void(int firing)> act);

// Adds the static picture that some effects show above the page. Returns an empty object if the book names
// none.
Object addOverlay(const Effect& effect, Run& run);

// ---- The effects by file ----
using Start = void(const Effect&, Run&);
Start leafFall, leafRise, leafBlow, gemsFall, collect, magicStars, campFire, tears;  // swarms.cpp
Start moveStraight, bam, transitScale, transitNBackScale, transitDissolve, fly, flip, flipAndMove, blink,
    rockingChair;                                                                      // moves.cpp
Start flame, sparkle, wisps, fireworks, rainfall;                                      // particles.cpp
Start spriteSheet, randomSprite, touchToShoot, bubbleTouch;                            // sprites.cpp
Start creatorAnimations;                                                               // replays.cpp
Start callOtherEffect, appsPromotion;                                                  // touches.cpp
Start paraHighlight, wordHighlight, multiObjectTouch, wordByWordTouch, wordDetection;  // texts.cpp
Implementation soundSequence();                                                        // sounds.cpp

}  // namespace app::Reader::iBookEffects
