// Words and places of the open frame that light up in time, or that a touch brings to speak.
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

const Object& place(const Object& object, const Attributes& entry) {
  object.anchor({entry.number("xReference", 0.5), entry.number("yReference", 0.5)});
  return object.at(*entry.number("x"), *entry.number("y"));
}

Object box(const Attributes& entry) {
  Object made = rectangle(*entry.number("w"), *entry.number("h")).fill(colour(entry));
  place(made, entry);
  return made;
}

constexpr std::string_view wordBox = "x y w h delay";

// A touch anywhere on it plays its sound, in place of the one that plays. Without a sound touches go through.
void speaks(const Object& object, const Attributes& entry, Run& run) {
  const std::string file = entry["snd"];
  if (file.empty() || file == "sound/nil.mp3") return;
  object.onRelease(
      [=, &run] {
        for (auto& voice : run.voices) voice.stop();
        run.tell(bookFile(file));
      },
      anywhere);
  object.swallowTouches();
}

constexpr const char* blanks = " \t\r\n\v\f";

// Breaks a text where a word would reach beyond so many bytes of its line.
std::string textWrap(std::string text, double width) {
  std::size_t line = 0, end = 0;
  for (;;) {
    const auto blank = text.find_first_of(blanks, end), word = text.find_first_not_of(blanks, blank);
    if (word == std::string::npos) return text;
    end = std::min(text.find_first_of(blanks, word), text.size());
    if (double(end - line) <= width) continue;
    text.replace(blank, word - blank, "\n");
    line = blank + 1;
    end -= word - line;
  }
}

// The word so far along a line; "" on a blank. Only what ends the line may be a full stop.
std::optional<std::string> wordAt(const std::string& line, double x, double size) {
  std::size_t letter = 0, next = 0;
  do {
    if (next == line.size()) return std::nullopt;
    letter = next++;
    while (next < line.size() && (line[next] & 0xC0) == 0x80) ++next;  // whole letters of any script
  } while (measure(line.substr(0, next), {.size = size}).width < x);
  if (line[letter] == ' ') return "";
  const std::size_t begin = line.rfind(' ', letter) + 1;
  std::size_t end = std::min(line.find_first_of(" .", letter), line.size());
  if (end + 1 == line.size() && line[end] == '.') ++end;
  return line.substr(begin, end - begin);
}

void say(const std::string& word, Run& run) {
  speak(word, run.whileItRuns([&run](const Path& file) { run.tell(file); }));
  toast->show("word is : " + word, 2000ms);
}

}  // namespace

// One box goes from word to word, and stays on the last.
void paraHighlight(const Effect& effect, Run& run) {
  run.pictures.resize(1);
  for (auto& entry : effect.list("wordRectArr")) {
    if (!hasAll(entry, wordBox)) continue;
    run.after(entry.time("delay"), [=, &run] {
      run.pictures[0].remove();
      run.pictures[0] = box(entry).alpha(entry.number("alpha", 0.5));
    });
  }
}

// Each word lights up once, and grows and shrinks a little.
void wordHighlight(const Effect& effect, Run& run) {
  for (auto& entry : effect.list("wordRectArr")) {
    if (!hasAll(entry, wordBox)) continue;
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
    speaks(area, entry, run);
  }
}

void wordByWordTouch(const Effect& effect, Run& run) {
  for (auto& entry : effect.list("wordsArr")) {
    if (!hasAll(entry, "text x y")) continue;
    Object word = run.add(text(entry["text"], {.size = entry.number("font", 20), .colour = colour(entry)}));
    place(word, entry);
    speaks(word, entry, run);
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
      if (touch.began()) touch.hold();
      if (!touch.ended() || !touch.held()) return;
      touch.release();
      const double row = std::ceil((touch.y - touch.target.y()) / lineHeight);
      if (row < 1 || row > double(lines.size()) || touch.phase == Phase::cancelled) return;
      if (auto word = wordAt(lines[std::size_t(row) - 1], touch.x - touch.target.x(), size)) say(*word, run);
    });
    paragraph.swallowTouches();
  }
}

}  // namespace app::Reader::iBookEffects
