#include "app/effects/createSpine.h"

#include "app/Log.h"
#include "app/creator/decryptfile.h"
#include "app/parse/parsehandler.h"

namespace app {

struct Spine::State {
  Character character;
  bool inBook = false;
  Listener steps{};  // none: it is paused
  Move move{};
  Timer waking{};  // for a delayed move
};

namespace {

// What the app brings along lies there as it is.
std::string skeletonText(const Path& file) {
  auto text = file.name.find("spine_example") != std::string::npos
                  ? readFile(file)
                  : parseHandlerPBF->decryptJsonData(file.name, file.base);
  if (!text) throw std::runtime_error("The character " + file.name + " can't be read");
  return *text;
}

// Characters move about a third faster than their files say, never quite evenly.
void wake(const std::shared_ptr<Spine::State>& state) {
  if (state->steps || !state->character.group().exists()) return;
  state->steps = everyFrame([state] {
    if (state->character.group().exists())
      state->character.step(Ms(20 + random(1, 3)));
    else
      state->steps.remove();
  });
}

}  // namespace

Spine createSpine(const SpineConfig& config) {
  if (config.jsonPath.empty() || config.assetsPath.empty()) return {};
  const std::string folder = config.inBook ? folderName + "/" : "";
  const Path pictures = config.assetsSourcePath.value_or(config.sourcePath) / (folder + config.assetsPath);

  Spine made;
  made.state = std::make_shared<Spine::State>(
      character(skeletonText(config.sourcePath / (folder + config.jsonPath)),
                [=](const std::string& attachment) {
                  return picture(creator::decryptfile::deciphered(pictures / (attachment + ".png")));
                }),
      config.inBook);
  Character& character = made.state->character;
  character.group().at(config.x, config.y).scale(config.xScale, config.yScale).alpha(config.alpha);
  character.mirror(config.flipX, config.flipY);
  character.animate(config.animation, config.loop);
  wake(made.state);
  return made;
}

Spine::operator bool() const { return state && state->character.group().exists(); }
Group Spine::getInstance() const { return *this ? state->character.group() : Group(); }
std::vector<std::string> Spine::animations() const {
  return *this ? state->character.animations() : std::vector<std::string>();
}

void Spine::playAnimation(const std::string& name, bool loop) const {
  if (!*this || name.empty()) return;
  state->character.animate(name, loop);
  wake(state);
}

void Spine::pauseAnimation() const {
  if (state) state->steps.remove();
}

void Spine::transition(const SpineMove& cue) const {
  if (!*this) return;
  const Group figure = getInstance();
  auto scale = [&](double given) { return state->inBook && given == 0 ? 1 : given; };
  if (cue.startX) figure.x(*cue.startX);
  if (cue.startY) figure.y(*cue.startY);
  if (cue.xScaleStart) figure.xScale(scale(*cue.xScaleStart));
  if (cue.yScaleStart) figure.yScale(scale(*cue.yScaleStart));
  if (cue.startAlpha) figure.alpha(*cue.startAlpha);

  const To end{.x = cue.endX.value_or(figure.x()),
               .y = cue.endY.value_or(figure.y()),
               .xScale = cue.xScaleEnd.value_or(figure.xScale()),
               .yScale = cue.yScaleEnd.value_or(figure.yScale()),
               .alpha = cue.endAlpha.value_or(figure.alpha())};
  state->move = move(figure, end, cue.transitTime, {.delay = cue.delay});

  if (!state->inBook) return;
  Log::show("createSpine:transition  yScaleEnd = " + numberText(*end.yScale));
  state->character.mirror(cue.flipX, cue.flipY);
  if (cue.delay > 0ms) state->waking = after(cue.delay, [state = state] { wake(state); });
}

void Spine::clearTransition() const {
  if (state) state->move.cancel();
}

void Spine::removeIt() const {
  if (!state) return;
  state->steps.remove();
  state->waking.cancel();
  state->character.remove();
}

}  // namespace app
