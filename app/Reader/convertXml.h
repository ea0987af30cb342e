// Reads the files of the open book: pages and frames, narration, and photo slots. The files are in the
// folder `folderName` below `readerFilesPath`.
#pragma once

#include "app/Reader/effect.h"

namespace app::Reader {

// Returns the path of a file in the book's folder. The path is empty if `name` leads out of that folder.
Path bookFile(std::string_view name);
// Returns the path of a file in the subfolder "effects": a picture of an effect, a game or a quiz.
Path effectFile(const std::string& name);

struct FrameRectangle {
  double x = 0, y = 0, w = 0, h = 0;  // in pixels of the page's picture
  bool hasSize() const { return w > 0 && h > 0; }
};

struct WordRecord {
  std::string text;
  std::optional<double> start_at, end_at;  // milliseconds
  std::optional<double> x, y;              // the word's place on the screen when its frame is open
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

// Page 0 is the cover, which has no frames. Frames are 0-based here.
template <class Frame>
using FramesByPage = std::vector<std::vector<Frame>>;

// These functions read the book's file `name`.xml. They return no value if it is missing or damaged.
std::optional<FramesByPage<FrameRectangle>> convertXmlToArray(const std::string& name);
std::optional<FramesByPage<std::vector<Segment>>> convertOutputXmlToArray(const std::string& name);
// Returns an array of pages (without the cover) with arrays of frames with arrays of slots. `name` and
// `defaultImg` of a slot are strings, all other values are numbers.
std::optional<Json> convertXmlToSelfImageDataArray(const std::string& name);
std::optional<Json> readPhotoSlots(const Path& file);  // the same for any file

// Converts the result of the last two functions back to XML.
std::string selfImageDataXml(const Json& pages);

}  // namespace app::Reader
