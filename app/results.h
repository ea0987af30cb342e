// What the cloud client has to tell the screens. It knows none of them: a result goes by its code to whoever
// acts on it, which the table in answers.cpp says.
#pragma once

#include "engine/engine.h"

namespace app {

struct ProgressResult {
  std::string value1{}, value2{};
  engine::Json payload{};
};

// Screens of the classrooms and the reviews put in here what they do with a result; who calls one tests for
// it first.
inline std::function<void(std::string result, std::string objectId, std::string fullname,
                          std::string classcode)>
    removeJoinClassUI;
inline std::function<void(std::string result, std::string objectId)> removeCreateClassUI;
inline std::function<void()> callNextSceneOnDataDownloadComplete;
inline std::function<void(bool ok, const std::string& code, const engine::Json& payload)>
    onReviewModeEditorCallback;

// False: nobody knows this code, so it is a message for the user.
using ActsOnResult = bool (*)(const std::string& code, const ProgressResult& result);
inline ActsOnResult actsOnResult = nullptr;
inline void setResults(ActsOnResult act) { actsOnResult = act; }  // once, at the start

inline bool deliver(const std::string& code, const ProgressResult& result = {}) {
  return actsOnResult && actsOnResult(code, result);
}

}  // namespace app
