#include "engine/data/json.h"

#include "engine/data/xml.h"

namespace engine {

const Json& valueAt(const Json& record, std::string_view key) {
  static const Json none;
  auto found = record.find(std::string(key));
  return found == record.end() ? none : *found;
}

std::optional<Json> parseJson(std::string_view text) {
  Json parsed = Json::parse(text, nullptr, false);
  if (parsed.is_discarded()) return {};
  return parsed;
}

std::string textAt(const Json& record, std::string_view key) {
  const Json& value = valueAt(record, key);
  if (value.is_string()) return value.get<std::string>();
  if (value.is_number_float()) return formatNumber(value.get<double>());
  if (value.is_number() || value.is_boolean()) return value.dump();
  return "";
}

std::optional<double> numberAt(const Json& record, std::string_view key) {
  const Json& value = valueAt(record, key);
  if (value.is_number()) return value.get<double>();
  if (value.is_string()) return parseNumber(value.get_ref<const std::string&>());
  return {};
}

bool isTrue(const Json& record, std::string_view key) {
  const Json& value = valueAt(record, key);
  return value == true || value == "true";
}

}  // namespace engine
