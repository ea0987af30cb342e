// Starts and stops the effects on a book's pages (iBookEffects/iBookEffects.cpp). iBookEffects/names.cpp
// lists the names of all effects with their implementations.
#pragma once

#include "app/Reader/effect.h"

namespace app::Reader::iBookEffects {

// What has started an effect. After a touch, all other sounds are softer while the effect's sound plays.
enum class Cause { page, touch };

// Starts the effect named by `effectName` and plays its sound. Once a sound has started, the sounds of
// further effects are ignored until the next `stop`. Most effects ignore a restart while they are running.
void initialize(const Effect& effect, Cause cause = Cause::page);

// Stops the effect of this name if it is running, and the current effect sound, whichever effect started it.
void stop(const std::string& effectName);

bool isGame(const std::string& effectName);  // a learning activity or a quiz, which covers the page

// Stops the effects that the child has started by touching a picture ("callOtherEffect"). They keep running
// when that picture is removed, so they have to be stopped when the book is closed.
void stopCalledEffects();

// If the child has started a game by touching a picture, the game has to be stopped when its frame closes.
// Otherwise it would cover all later pages.
bool isCalledGameOpen();
void stopCalledGames();

// Called after a game has started, also by touch. The game covers the reader's controls, which have to be
// raised again.
inline std::function<void()> onGameStarted;

}  // namespace app::Reader::iBookEffects
