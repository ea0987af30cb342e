// Declarations shared by the files of quizHandler.
#pragma once

#include "app/Quiz/sheet.h"
#include "app/Reader/effect.h"

namespace app::Reader::quizHandler {

// ---- Rewards: the page effects that a question specifies for each outcome (rewards.cpp) ----

enum class Outcome { Right = 2, Wrong, Middle };  // index of the child element with the reward

std::optional<Effect> buildRewardEffect(const xmlNode& question, Outcome outcome);
void rewardAnswer(const Quiz::Question& question);  // starts the reward if the question has one
// Starts the effect of a picture that the child has touched in a question for toddlers. These questions have
// no right or wrong answers: `outcome` only says which picture it was.
void rewardTouch(const xmlNode& question, Outcome outcome);
void stopTouchedReward();
void stopRewards();

// ---- Questions for toddlers: only on the pages of books, not in the classroom's quiz (toddler.cpp) ----

void drawToddlerQuiz(const Quiz::Sheet& sheet);

// Draws the question's text, or the picture that replaces it.
void drawText(const Quiz::Sheet& sheet, Anchor anchor);

}  // namespace app::Reader::quizHandler
