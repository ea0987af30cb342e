// The path of a picture from the quiz assets.
#pragma once

#include <string>

inline std::string quizAsset(const std::string& name) { return "Quiz/quiz_asset/" + name + ".png"; }
