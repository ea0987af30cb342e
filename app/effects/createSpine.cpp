#include "app/effects/createSpine.h"

#include "app/Log.h"
#include "app/creator/decryptfile.h"
#include "app/parse/parsehandler.h"

namespace app {

struct Spine::State {
  Character character;
  bool inBook = false;
  Listener frameListener{};  // empty while the character is paused
  Move move{};
  Timer resumeTimer{};  // resumes the animation when a delayed move begins
  Timer rotationTimer{};
  double x0 = 0, y0 = 0;  // from the character to the finger that drags it
};

namespace {

// Most skeletons are encrypted. Those below a folder "spine_example", as in the store's books, are not.
std::string skeletonText(const Path& file) {
  auto text = file.name.find("spine_example") != std::string::npos
                  ? readFile(file)
                  : parseHandlerPBF->decryptJsonData(file.name, file.base);
  if (!text) throw std::runtime_error("The character " + file.name + " can't be read");
  return *text;
}

// Starts or resumes the animation. Characters move about a third faster than their files specify, with small
// random variations.
void resume(const std::shared_ptr<Spine::State>& state) {
  if (state->frameListener || !state->character.group().exists()) return;
  state->frameListener = everyFrame([state] {
    if (state->character.group().exists())
      state->character.step(Ms(20 + random(1, 3)));
    else
      state->frameListener.remove();
  });
}

}  // namespace

Spine createSpine(const SpineConfig& config) {
  if (config.jsonPath.empty() || config.assetsPath.empty()) return {};
  const std::string folder = config.inBook ? folderName + "/" : "";
  const Path pictures = config.assetsSourcePath.value_or(config.sourcePath) / (folder + config.assetsPath);

  Spine spine;
  spine.state = std::make_shared<Spine::State>(
      character(skeletonText(config.sourcePath / (folder + config.jsonPath)),
                [=](const std::string& attachment) {
                  return picture(creator::decryptfile::decryptedPicture(pictures / (attachment + ".png")));
                }),
      config.inBook);
  Character& character = spine.state->character;
  character.group().at(config.x, config.y).scale(config.xScale, config.yScale).alpha(config.alpha);
  character.mirror(config.flipX, config.flipY);
  character.animate(config.animation, config.loop);
  resume(spine.state);
  return spine;
}

Spine::operator bool() const { return state && state->character.group().exists(); }
Group Spine::getInstance() const { return *this ? state->character.group() : Group(); }
std::vector<std::string> Spine::animations() const {
  return *this ? state->character.animations() : std::vector<std::string>();
}

void Spine::playAnimation(const std::string& name, bool loop) const {
  if (!*this || name.empty()) return;
  state->character.animate(name, loop);
  resume(state);
}

void Spine::pauseAnimation() const {
  if (state) state->frameListener.remove();
}

void Spine::transition(const SpineMove& cue) const {
  if (!*this) return;
  const Group figure = getInstance();
  auto scale = [&](double value) { return state->inBook && value == 0 ? 1 : value; };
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
  Log::show("createSpine:transition  yScaleEnd = " + formatNumber(*end.yScale));
  state->character.mirror(cue.flipX, cue.flipY);
  if (cue.delay > 0ms) state->resumeTimer = after(cue.delay, [state = state] { resume(state); });
}

void Spine::clearTransition() const {
  if (state) state->move.cancel();
}

void Spine::startRotation() const {
  stopRotation();
  if (!*this) return;
  state->rotationTimer = every(50ms, [spine = *this] {
    if (!spine) return spine.stopRotation();
    const double turned = spine.getInstance().rotation() + 5;
    spine.getInstance().rotation(turned < 360 ? turned : 0);
  });
}

void Spine::stopRotation() const {
  if (state) state->rotationTimer.cancel();
}

std::optional<SpineStatus> Spine::getStatus() const {
  if (!*this) return std::nullopt;
  const Group figure = getInstance();
  return SpineStatus{figure.x(),      figure.y(),     figure.xScale(),
                     figure.yScale(), figure.alpha(), state->character.animation()};
}

void Spine::alpha(double value) const { getInstance().alpha(value); }
void Spine::xyScale(double both) const { getInstance().scale(both); }
void Spine::xScale(double value) const { getInstance().xScale(value); }
void Spine::yScale(double value) const { getInstance().yScale(value); }

bool Spine::touchHandler(const Touch& touch) const {
  if (!*this) return false;
  const Group figure = getInstance();
  if (touch.began()) {
    touch.capture();
    state->x0 = touch.x - figure.x();
    state->y0 = touch.y - figure.y();
  } else if (touch.moved()) {
    figure.at(touch.x - state->x0, touch.y - state->y0);
  }
  return !state->inBook;
}

void Spine::removeIt() const {
  if (!state) return;
  stopRotation();
  state->frameListener.remove();
  state->resumeTimer.cancel();
  state->character.remove();
}

}  // namespace app
