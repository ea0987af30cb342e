// What the parts of a page's quiz share.
#pragma once

#include "app/Quiz/sheet.h"
#include "app/Reader/effect.h"

namespace app::Reader::quizHandler {

// ---- Rewards: a page effect for each outcome, as the question tells it (rewards.cpp) ----

enum class Outcome { Right = 2, Wrong, Middle };  // by the question's child that tells it

std::optional<Effect> buildRewardEffect(const xmlNode& question, Outcome outcome);
void rewardAnswer(const Quiz::Question& question);           // of the types that have rewards
void rewardTouch(const xmlNode& question, Outcome outcome);  // a toddler's
void stopTouchedReward();
void stopRewards();

// ---- A question for toddlers, which is on pages alone (toddler.cpp) ----

void drawToddlerQuiz(const Quiz::Sheet& sheet);

// The question's words, or the picture that stands for them.
void drawText(const Quiz::Sheet& sheet, Anchor anchor);

}  // namespace app::Reader::quizHandler
