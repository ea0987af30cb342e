// Passes results of the cloud client to the screens, so that the client doesn't depend on the screens. The
// table in result_handlers.cpp maps each result code to its handler.
#pragma once

#include "engine/engine.h"

namespace app {

struct ProgressResult {
  std::string value1{}, value2{};  // their meaning depends on the code
  engine::Json payload{};
};

// Set by the screens for classrooms, tutorials and reviews to handle results. They may be empty: test them
// before calling.
inline std::function<void(std::string result, std::string objectId, std::string fullname,
                          std::string classcode)>
    removeJoinClassUI;
inline std::function<void(std::string result, std::string objectId)> removeCreateClassUI;
inline std::function<void()> callNextSceneOnDataDownloadComplete;
inline std::function<void(bool ok, const std::string& code, const engine::Json& payload)>
    onReviewModeEditorCallback;

// Returns false if nothing handles the code. Then the code itself is a message for the user.
using ResultHandler = bool (*)(const std::string& code, const ProgressResult& result);
inline ResultHandler resultHandler = nullptr;
inline void setResultHandler(ResultHandler act) { resultHandler = act; }  // call once at startup

inline bool deliver(const std::string& code, const ProgressResult& result = {}) {
  return resultHandler && resultHandler(code, result);
}

}  // namespace app
