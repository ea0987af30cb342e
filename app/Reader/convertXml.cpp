#include "app/Reader/convertXml.h"

#include <array>
#include <filesystem>

namespace app::Reader {
namespace {

// The attributes of a photo slot (a place for the child's own photo), in the order in which they are written
// to the file.
constexpr std::array slotValues{"num",          "name",       "x",        "y",        "xScale",
                                "yScale",       "defaultImg", "defaultX", "defaultY", "defaultScaleX",
                                "defaultScaleY"};

bool isText(std::string_view value) { return value == "name" || value == "defaultImg"; }

std::optional<xmlNode> read(const Path& file) {
  auto text = readFile(file);
  return text ? parseXml(*text) : std::nullopt;
}
std::optional<xmlNode> read(const std::string& name) { return read(bookFile(name + ".xml")); }

Segment segment(const xmlNode& element) {
  Segment segment;
  if (element.child.empty()) return segment;
  for (auto word = element.child.begin(); word != element.child.end() - 1; ++word) {
    auto& record = segment.words.emplace_back(WordRecord{(*word)["text"],
                                                         parseNumber((*word)["start"]),
                                                         parseNumber((*word)["end"]),
                                                         parseNumber((*word)["x"]),
                                                         parseNumber((*word)["y"]),
                                                         {}});
    for (auto& effect : word->child) addWordEffect(record.effect, effect);
  }
  auto& last = element.child.back();
  segment.sound = {last["sndname"], last["bgsndname"], Ms(parseNumber(last["snddelay"]).value_or(0)), {}};
  for (auto& effect : last.child) segment.sound.effects.push_back(frameEffect(effect));
  return segment;
}

std::vector<Segment> segmentsOf(const xmlNode& frame) {
  std::vector<Segment> segments;
  for (auto& element : frame.child) segments.push_back(segment(element));
  return segments;
}

FrameRectangle rectangleOf(const xmlNode& frame) {
  auto number = [&](const char* value) { return parseNumber(frame[value]).value_or(0); };
  return {number("x"), number("y"), number("w"), number("h")};
}

// Page 0 is the cover, which has no frames.
template <class Frame>
std::optional<FramesByPage<Frame>> readFrames(const std::string& name, Frame frameOf(const xmlNode&)) {
  auto book = read(name);
  if (!book) return std::nullopt;
  FramesByPage<Frame> pages(1);
  for (auto& page : book->child) {
    auto& frames = pages.emplace_back();
    for (auto& frame : page.child) frames.push_back(frameOf(frame));
  }
  return pages;
}

Json slot(const xmlNode& element) {
  Json slot = Json::object();
  for (std::string value : slotValues) {
    if (!element.has(value)) continue;
    if (isText(value))
      slot[value] = element[value];
    else if (auto number = parseNumber(element[value]))
      slot[value] = *number;
  }
  return slot;
}

}  // namespace

Path bookFile(std::string_view name) {
  auto inside = std::filesystem::path(name.substr(std::min(name.find_first_not_of('/'), name.size())))
                    .lexically_normal();
  if (inside.empty() || *inside.begin() == "..") return {};
  return readerFilesPath / folderName / inside.string();
}

Path effectFile(const std::string& name) { return bookFile("effects/" + name); }

std::optional<FramesByPage<FrameRectangle>> convertXmlToArray(const std::string& name) {
  return readFrames(name, rectangleOf);
}

std::optional<FramesByPage<std::vector<Segment>>> convertOutputXmlToArray(const std::string& name) {
  return readFrames(name, segmentsOf);
}

std::optional<Json> convertXmlToSelfImageDataArray(const std::string& name) {
  return readPhotoSlots(bookFile(name + ".xml"));
}

std::optional<Json> readPhotoSlots(const Path& file) {
  auto book = read(file);
  if (!book) return std::nullopt;
  if (book->child.empty()) print("Data not found");
  Json pages = Json::array();
  for (auto& page : book->child) {
    Json& frames = pages.emplace_back(Json::array());
    for (auto& frame : page.child) {
      Json& slots = frames.emplace_back(Json::array());
      for (auto& element : frame.child) slots.push_back(slot(element));
    }
  }
  return pages;
}

std::string selfImageDataXml(const Json& pages) {
  std::string text = "<?xml version=\"1.0\" encoding=\"utf-8\" ?>\n<book>\n";
  for (std::size_t page = 0; page < pages.size(); ++page) {
    text += "\t<page num=\"" + std::to_string(page + 1) + "\">\n";
    for (std::size_t frame = 0; frame < pages[page].size(); ++frame) {
      text += "\t\t<frame num=\"" + std::to_string(frame + 1) + "\">\n";
      for (auto& slot : pages[page][frame]) {
        text += "\t\t\t<image";
        for (std::string value : slotValues) {
          auto attribute = slot.contains(value) ? textAt(slot, value) : "";
          text += " " + value + "=\"" + escapeXml(attribute) + "\"";
        }
        text += "/>\n";
      }
      text += "\t\t</frame>\n";
    }
    text += "\t</page>\n";
  }
  return text + "</book>";
}

}  // namespace app::Reader
