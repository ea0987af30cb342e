// Words and areas of the open frame that are highlighted at set times, or that play a sound when touched.
#include <algorithm>
#include <cmath>

#include "app/Reader/iBookEffects/parts.h"
#include "app/main.h"
#include "app/toast.h"

namespace app::Reader::iBookEffects {
namespace {

Colour colour(const Attributes& entry) {
  return {entry.number("r", 0), entry.number("g", 0), entry.number("b", 0)};
}

const Object& setPosition(const Object& object, const Attributes& entry) {
  object.anchor({entry.number("xReference", 0.5), entry.number("yReference", 0.5)});
  return object.at(*entry.number("x"), *entry.number("y"));
}

Object box(const Attributes& entry) {
  Object area = rectangle(*entry.number("w"), *entry.number("h")).fill(colour(entry));
  setPosition(area, entry);
  return area;
}

constexpr std::string_view wordBoxValues = "x y w h delay";

// Makes the object play its sound when touched, and stop the previous sound. An object without a sound lets
// touches through.
void playSoundOnTouch(const Object& object, const Attributes& entry, Run& run) {
  const std::string file = entry["snd"];
  if (file.empty() || file == "sound/nil.mp3") return;
  object.onRelease(
      [=, &run] {
        for (auto& voice : run.voices) voice.stop();
        run.playWithPriority(bookFile(file));
      },
      anywhere);
  object.swallowTouches();
}

constexpr const char* whitespace = " \t\r\n\v\f";

// Wraps a text before words that would end more than `width` bytes after the start of the line.
std::string textWrap(std::string text, double width) {
  std::size_t line = 0, end = 0;
  for (;;) {
    const auto blank = text.find_first_of(whitespace, end), word = text.find_first_not_of(whitespace, blank);
    if (word == std::string::npos) return text;
    end = std::min(text.find_first_of(whitespace, word), text.size());
    if (double(end - line) <= width) continue;
    text.replace(blank, word - blank, "\n");
    line = blank + 1;
    end -= word - line;
  }
}

// Returns the word at position `x` of a line, "" for a space, or no value beyond the end of the line. The
// word includes the period after it only if this period ends the line.
std::optional<std::string> wordAt(const std::string& line, double x, double size) {
  std::size_t letter = 0, next = 0;
  do {
    if (next == line.size()) return std::nullopt;
    letter = next++;
    while (next < line.size() && (line[next] & 0xC0) == 0x80) ++next;  // skip the rest of a UTF-8 character
  } while (measure(line.substr(0, next), {.size = size}).width < x);
  if (line[letter] == ' ') return "";
  const std::size_t begin = line.rfind(' ', letter) + 1;
  std::size_t end = std::min(line.find_first_of(" .", letter), line.size());
  if (end + 1 == line.size() && line[end] == '.') ++end;
  return line.substr(begin, end - begin);
}

void say(const std::string& word, Run& run) {
  synthesizeSpeech(word, run.ifStillRunning([&run](const Path& file) { run.playWithPriority(file); }));
  toast->show("word is : " + word, 2000ms);
}

}  // namespace

// Highlights one word after the other. The last one stays highlighted.
void paraHighlight(const Effect& effect, Run& run) {
  run.pictures.resize(1);
  for (auto& entry : effect.list("wordRectArr")) {
    if (!hasAll(entry, wordBoxValues)) continue;
    run.after(entry.time("delay"), [=, &run] {
      run.pictures[0].remove();
      run.pictures[0] = box(entry).alpha(entry.number("alpha", 0.5));
    });
  }
}

// Highlights each word once. The highlight grows and shrinks a little, and disappears.
void wordHighlight(const Effect& effect, Run& run) {
  for (auto& entry : effect.list("wordRectArr")) {
    if (!hasAll(entry, wordBoxValues)) continue;
    Object light = run.add(box(entry).alpha(0));
    run.after(entry.time("delay"), [=] {
      light.alpha(0.5);
      move(light, {.xScale = 1.2, .yScale = 1.2}, 200ms, {.then = [=] {
             move(light, {.xScale = 1, .yScale = 1}, 200ms, {.then = [=] { light.alpha(0); }});
           }});
    });
  }
}

void multiObjectTouch(const Effect& effect, Run& run) {
  for (auto& entry : effect.list("rectArr")) {
    if (!hasAll(entry, "x y w h")) continue;
    Object area = run.add(box(entry).alpha(0).touchableWhenClear());
    playSoundOnTouch(area, entry, run);
  }
}

void wordByWordTouch(const Effect& effect, Run& run) {
  for (auto& entry : effect.list("wordsArr")) {
    if (!hasAll(entry, "text x y")) continue;
    Object word = run.add(text(entry["text"], {.size = entry.number("font", 20), .colour = colour(entry)}));
    setPosition(word, entry);
    playSoundOnTouch(word, entry, run);
  }
}

// Paragraphs in which any touched word is read aloud.
void wordDetection(const Effect& effect, Run& run) {
  for (int number = 0; auto& entry : effect.list("paraArr")) {
    ++number;
    if (!hasAll(entry, "text textX textY width")) {
      print("_V.StartWordDetectionFromParaEffect Insufficient parameters for the input array " +
            std::to_string(number));
      continue;
    }
    const double size = entry.number("fontSize", 30), lineHeight = measure("H", {.size = size}).height;
    const std::string wrapped = textWrap(entry["text"], *entry.number("width"));
    Object paragraph = run.add(text(wrapped, {.size = size, .colour = colour(entry)}));
    paragraph.anchor(topLeft).at(*entry.number("textX"), *entry.number("textY"));
    paragraph.onTouch([=, &run, lines = split(wrapped, "\n")](const Touch& touch) {
      if (touch.began()) touch.capture();
      if (!touch.ended() || !touch.isCaptured()) return;
      touch.release();
      const double row = std::ceil((touch.y - touch.target.y()) / lineHeight);
      if (row < 1 || row > double(lines.size()) || touch.phase == Phase::cancelled) return;
      if (auto word = wordAt(lines[std::size_t(row) - 1], touch.x - touch.target.x(), size)) say(*word, run);
    });
    paragraph.swallowTouches();
  }
}

}  // namespace app::Reader::iBookEffects
