// The open book's files: its pages and frames, what is read aloud in them, and the places for photos. All lie
// in `folderName` among the downloaded books.
#pragma once

#include "app/Reader/effect.h"

namespace app::Reader {

// A file of the book by its name there. One that would lie outside of the book is an empty path: there is no
// such file.
Path bookFile(std::string_view name);
Path effectFile(const std::string& name);  // what its effects, games and quizzes show

struct FrameRectangle {
  double x = 0, y = 0, w = 0, h = 0;  // in pixels of the page's picture
  bool hasSize() const { return w > 0 && h > 0; }
};

struct WordRecord {
  std::string text;
  std::optional<double> start_at, end_at;  // milliseconds
  std::optional<double> x, y;              // on the screen, once the frame is open
  Effect effect;
};

struct SoundRecord {
  std::string sndname, bgsndname;  // "": none
  Ms snddelay{0};
  std::vector<Effect> effects;
};

struct Segment {
  std::vector<WordRecord> words;
  SoundRecord sound;
};

// Page 0 is the cover, which has no frames; frames count from 0 here.
template <class Frame>
using FramesByPage = std::vector<std::vector<Frame>>;

// Each reads the book's file of this name, without ".xml"; nothing when it is missing or damaged.
std::optional<FramesByPage<FrameRectangle>> convertXmlToArray(const std::string& name);
std::optional<FramesByPage<std::vector<Segment>>> convertOutputXmlToArray(const std::string& name);
// Pages, frames and slots, all from 0 on. A slot has `name` and `defaultImg` as texts, the rest as numbers.
std::optional<Json> convertXmlToSelfImageDataArray(const std::string& name);
std::optional<Json> photoPlaces(const Path& file);  // the same, of any book

// The way back: what the last two read.
std::string selfImageDataXml(const Json& pages);

}  // namespace app::Reader
