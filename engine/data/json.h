// Stored records are open maps: loading and saving keeps unknown keys, and absent, "", 0 and false stay
// apart.
#pragma once

#include <nlohmann/json.hpp>

#include "engine/base/base.h"

namespace engine {

using Json = nlohmann::json;

// Nothing when the text is no JSON.
std::optional<Json> parseJson(std::string_view text);

const Json& valueAt(const Json& record, std::string_view key);  // null when it is absent
// The text at a key; "" when it is absent or no text. Numbers and booleans come as their text form.
std::string textAt(const Json& record, std::string_view key);
// The number at a key, also from a text that is one.
std::optional<double> numberAt(const Json& record, std::string_view key);
bool isTrue(const Json& record, std::string_view key);  // the boolean true or the text "true"

}  // namespace engine
