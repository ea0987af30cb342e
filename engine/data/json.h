// JSON, and functions that read the values of a record.
#pragma once

#include <nlohmann/json.hpp>

#include "engine/base/base.h"

namespace engine {

using Json = nlohmann::json;

// Returns nothing if the text isn't valid JSON.
std::optional<Json> parseJson(std::string_view text);

const Json& valueAt(const Json& record, std::string_view key);  // null if absent
// Returns the text at a key. Numbers and booleans are converted to text; all else gives "".
std::string textAt(const Json& record, std::string_view key);
// Returns the number at a key, also if it is stored as text.
std::optional<double> numberAt(const Json& record, std::string_view key);
bool isTrue(const Json& record, std::string_view key);  // the boolean true or the text "true"

}  // namespace engine
