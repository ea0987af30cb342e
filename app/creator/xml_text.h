// Writes the creator's XML files: one element per line, indented by tabs.
#pragma once

#include "app/globals.h"

namespace app::creator {

struct Attribute {
  const char* name;
  std::string value;
  Attribute(const char* name, std::string value) : name(name), value(std::move(value)) {}
  template <class Number>
  requires std::is_arithmetic_v<Number> Attribute(const char* name, Number value)
      : name(name), value(formatNumber(double(value))) {}
};
using XmlAttributes = std::vector<Attribute>;

inline XmlAttributes operator+(XmlAttributes all, const XmlAttributes& more) {
  all.insert(all.end(), more.begin(), more.end());
  return all;
}

class XmlText {
 public:
  void element(const char* name, const XmlAttributes& attributes) { start(name, attributes, "/>\n"); }
  void open(const char* name, const XmlAttributes& attributes = {}) {
    start(name, attributes, ">\n");
    open_.push_back(name);
  }
  void close() {
    std::string name = open_.back();
    open_.pop_back();
    text_.append(open_.size(), '\t').append("</" + name + (open_.empty() ? ">" : ">\n"));
  }
  const std::string& text() const { return text_; }

 private:
  void start(const char* name, const XmlAttributes& attributes, const char* end) {
    text_.append(open_.size(), '\t').append("<").append(name);
    for (auto& [key, value] : attributes) {
      text_.append(" ").append(key).append("=\"");
      // Escapes only quotation marks and "<", not even "&": other programs read these files, and expect this
      // format. Zero bytes, which pasted texts can contain, become spaces: a file with them can't be read.
      for (char c : value) c == '"' ? text_ += "&quot;" : c == '<' ? text_ += "&lt;" : text_ += c ? c : ' ';
      text_ += '"';
    }
    text_ += end;
  }

  std::string text_ = "<?xml version=\"1.0\" encoding=\"utf-8\" ?>\n";
  std::vector<const char*> open_;
};

}  // namespace app::creator
