// The pictures that both quizzes are drawn with.
#pragma once

#include <string>

inline std::string quizAsset(const std::string& name) { return "Quiz/quiz_asset/" + name + ".png"; }
