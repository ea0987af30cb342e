// Brings a book's pages to life: starts and stops page effects by name (iBookEffects/iBookEffects.cpp).
// iBookEffects/names.cpp lists all names with what serves each.
#pragma once

#include "app/Reader/effect.h"

namespace app::Reader::iBookEffects {

// Starts what `effectName` stands for, and plays the effect's own sound. An effect that runs already is left
// alone.
void initialize(const Effect& effect, bool isTouched = false);  // then its sound comes first

// Ends the effect of this name, running or not, and the effect sound, whichever effect began it.
void stop(const std::string& effectName);

bool isGame(const std::string& effectName);  // a learning activity or a quiz: it covers the page

// Effects that the child has started with a touch ("callOtherEffect") outlast the picture that was touched,
// and nobody else knows of them: whoever closes the book ends them here.
void stopCalledEffects();

// But not games, which would cover all later pages: they go with their frame.
bool isCalledGameOpen();
void stopCalledGames();

// Told whenever a game has begun, also one that a touch has started: it covers the page with all its
// controls.
inline std::function<void()> gameHasBegun;

}  // namespace app::Reader::iBookEffects
