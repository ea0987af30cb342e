#include "app/spineHandler.h"

#include "app/Log.h"
#include "app/Reader/convertXml.h"
#include "app/effects/createSpine.h"
#include "app/main.h"

namespace app::spineHandler {
namespace {

// A cue makes a character appear, move or leave. When a cue ends, it can start other cues.
using Cue = Reader::Attributes;

struct Step {
  Cue cue{};
  std::optional<Ms> started{};
};
std::vector<Step> script;
std::map<std::string, Spine> onStage;  // by the character's jsonPath
std::vector<Timer> timers;

void later(Ms wait, std::function<void()> act) {
  std::erase_if(timers, [](auto& timer) { return !timer.running(); });
  timers.push_back(after(wait, std::move(act)));
}

void startCues(const std::string& ids);

void startNext(const Cue& cue) {
  if (cue["onExit"].empty()) return;
  const Ms end = cue.time("transitTime") + cue.time("delay"), wait = end + cue.time("exitDelay");
  later(wait < 0ms ? end : wait, [next = cue["onExit"]] { startCues(next); });
}

void moveCharacter(const Spine& character, const Cue& cue) {
  const Ms time = cue.time("transitTime"), delay = cue.time("delay");
  if (delay > 0ms && freezesBeforeMove)
    later(100ms, [=] { character.pauseAnimation(); });  // the animation resumes when the delay is over
  character.transition({.startX = cue.number("startX"),
                        .startY = cue.number("startY"),
                        .endX = cue.number("endX"),
                        .endY = cue.number("endY"),
                        .xScaleStart = cue.number("xScaleStart"),
                        .yScaleStart = cue.number("yScaleStart"),
                        .xScaleEnd = cue.number("xScaleEnd"),
                        .yScaleEnd = cue.number("yScaleEnd"),
                        .startAlpha = cue.number("startAlpha"),
                        .endAlpha = cue.number("endAlpha"),
                        .transitTime = time,
                        .delay = delay,
                        .flipX = cue["flipX"] == "true",
                        .flipY = cue["flipY"] == "true"});
  startNext(cue);
  if (cue["stopAnimAfterTransit"] == "true") later(time + delay, [=] { character.pauseAnimation(); });
}

// Resolves a path of the app ("Res/...") or of the book.
Path resolveCuePath(const std::string& path) {
  constexpr std::string_view appFolder = "Res/";
  const auto at = path.find(appFolder);
  return at == path.npos ? readerFilesPath / path : resources / path.substr(at + appFolder.size());
}

Spine createCharacter(const Cue& cue) {
  const Path skeleton = resolveCuePath(cue["jsonPath"]), pictures = resolveCuePath(cue["assetsPath"]);
  for (auto& path : {skeleton, pictures})
    if (Reader::bookFile(path.name).empty()) return {};  // the path is empty or leads out of the book
  return createSpine({.jsonPath = skeleton.name,
                      .assetsPath = pictures.name,
                      .sourcePath = skeleton.base,
                      .assetsSourcePath = pictures.base,
                      .x = *cue.number("startX"),
                      .y = *cue.number("startY"),
                      .xScale = cue.number("xScaleStart", 1),
                      .yScale = cue.number("yScaleStart", 1),
                      .alpha = cue.number("startAlpha", 1),
                      .animation = cue["animation"],
                      .loop = cue["spineLoop"] != "false",
                      .inBook = true});
}

void perform(const Cue& cue) {
  const std::string path = cue["jsonPath"], animation = cue["animation"];
  if (auto found = onStage.find(path); found != onStage.end()) {
    const Spine character = found->second;
    if (cue["removeChar"] == "true") {
      character.removeIt();
      onStage.erase(found);
      startNext(cue);
    } else if (!animation.empty()) {
      character.playAnimation(animation, cue["spineLoop"] != "false");
      moveCharacter(character, cue);
    }
  } else if (!path.empty() && !animation.empty() && cue.has("startX") && cue.has("startY")) {
    if (Spine character = createCharacter(cue)) moveCharacter(onStage[path] = character, cue);
  }
}

// Starts the cues with these ids, which are separated by semicolons. Several cues may share an id, and start
// together. A cue that several others start at the same moment begins only once: otherwise the number of
// running cues would double with each step.
void startCues(const std::string& ids) {
  auto all = split(ids, ";");
  if (all.back().empty()) all.pop_back();
  for (auto& id : all)
    for (auto& [cue, started] : script)
      if (cue["animIndex"] == id && std::exchange(started, now()) != now())
        guarded([&] { perform(cue); });  // if one character fails, the others still play
}

}  // namespace

void initialize(const std::vector<Cue>& cues) {
  if (cues.empty() || cues[0]["animIndex"].empty()) return;
  Log::show("manageAnim");
  for (auto& cue : cues) script.push_back({cue});
  for (auto& cue : cues)
    if (cue["onStart"] == "true") startCues(cue["animIndex"]);
}

void stop() {
  Log::show("spineHandler:stop");
  for (auto& timer : std::exchange(timers, {})) timer.cancel();
  for (auto& [file, character] : std::exchange(onStage, {})) character.removeIt();
  script.clear();
}

}  // namespace app::spineHandler
