// All particles of an emitter are drawn by one node, so that thousands of them stay fast.
#include "engine/moving/particles.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/stage/node.h"
#include "engine/time/time.h"

namespace engine {
namespace {

constexpr Ms stepTime = 1000ms / 60.0;

// Both ends are scaled and rounded to whole numbers before the draw, so the result is a multiple
// of 1 / `stepsPerUnit`. With {80, 100} and 2 steps per unit, it draws from 160 to 200 and returns
// 80, 80.5 and so on up to 100.
double pick(const Range& range, int stepsPerUnit = 1) {
  return random(int(std::lround(range.from * stepsPerUnit)), int(std::lround(range.to * stepsPerUnit))) /
         double(stepsPerUnit);
}

// `values` must not be empty, so callers check that first. The result refers into the vector.
template <class Value>
const Value& pick(const std::vector<Value>& values) {
  return values[std::size_t(random(0, int(values.size()) - 1))];
}

// A round light that fades towards its edge.
class Glow : public Source {
 public:
  Glow() { width = height = side; }
  Resolution supported(Resolution) const override { return {}; }
  Pixels pixels(Resolution) override {
    Pixels pixels{side, side, {}};
    for (int y = 0; y < side; ++y)
      for (int x = 0; x < side; ++x) {
        // Measures from the centre of each pixel and reaches 1 one pixel before the edge. The
        // leftmost pixels are at least 31.5 / 31 away, so they stay empty and the light has no
        // visible border.
        double away = std::hypot(x + 0.5 - side / 2, y + 0.5 - side / 2) / (side / 2 - 1);
        // Without `max`, the corners would raise a negative number to the power 1.5, which gives
        // NaN.
        double light = 0.35 * std::pow(std::max(0.0, 1 - away), 1.5);
        // Copies one byte into all four channels, so their order doesn't matter. The light is at
        // most 0.35, which gives 89 at most, so the multiplication can't carry from one channel
        // into the next.
        pixels.rgba.push_back(std::uint32_t(light * 255 + 0.5) * 0x01010101u);
      }
    return pixels;
  }
  // Emitters share one glow, which lives as long as one of them holds it. After that, the next
  // call creates a new one.
  static std::shared_ptr<Source> shared() {
    static std::weak_ptr<Source> known;
    auto glow = known.lock();
    if (!glow) known = glow = std::make_shared<Glow>();
    return glow;
  }

 private:
  static constexpr int side = 64;
};

struct LiveParticle {
  double x, y, xSpeed, ySpeed;
  double width, height, rotation, xScale = 1, yScale = 1;
  double weight;  // all accelerations are divided by it
  Colour colour, later;
  // Colour, opacity and death follow from the age, while position and size advance in steps.
  Ms born;
};

// Holds an emitter's settings and living particles. The timer calls `fire`, which adds particles
// and starts the frame listener if it isn't running. On each frame `update` moves them, removes
// the dead and marks the node as changed, and `paint` draws the rest. The listener runs only while
// there are particles, independently of the timer, so they finish their lives after `pause`.
class EmitterContent : public Content {
 public:
  explicit EmitterContent(EmitterSettings settings) : settings_(std::move(settings)) {
    if (settings_.glows)
      source_ = Glow::shared();
    else if (!settings_.picture.empty())
      source_ = pictureSource(settings_.picture);
  }
  // The timer and the frame listener call back into this object, so they must end before it does.
  ~EmitterContent() override { stop(); }

  void start(Node& node) {
    // A second `start` replaces the timer, so emissions don't double and the interval begins
    // again.
    timer_.cancel();
    timer_ = every(settings_.every, [this, &node] { fire(node); });
  }
  void pause() { timer_.cancel(); }
  void stop() {
    timer_.cancel();
    frameListener_.remove();
    particles_.clear();
    // Also releases whatever the callback has captured, which may include this emitter.
    settings_.died = nullptr;
  }
  void from(double x, double y) {
    // `gather` reads this x too, so existing particles are drawn towards the new place.
    settings_.x = x;
    settings_.y = y;
  }
  int count() const { return int(particles_.size()); }

  void fire(Node& node) {
    for (int i = 0; i < settings_.count; ++i) particles_.push_back(newParticle());
    // While the listener runs, `updatedAt_` must stay as it is, or the existing particles would
    // lose the time since the last update.
    if (frameListener_ || particles_.empty()) return;
    // Starts counting here, so that the idle time before this emission isn't simulated.
    updatedAt_ = now();
    frameListener_ = everyFrame([this, &node] { update(node); });
  }

  bool loaded() const override { return settings_.picture.empty() || source_; }
  std::string describe() const override { return settings_.picture.name; }

  void paint(Painter& painter, const Node&, const Matrix& transform, double alpha) override {
    Shape disc;
    disc.width = disc.height = 2 * settings_.radius;
    disc.radius = settings_.radius;
    // Decided by the settings and not by `source_`, so a picture without a source draws nothing
    // instead of a disc.
    bool isDisc = settings_.picture.empty() && !settings_.glows;
    for (const LiveParticle& particle : particles_) {
      Ms age = now() - particle.born;
      Colour colour =
          between(particle.colour, particle.later, std::clamp(age / settings_.recolour, 0.0, 1.0));
      // Returns the transform that gives a disc or a picture of this size the position, rotation and size of
      // the particle.
      auto transformFrom = [&](double width, double height) {
        // Applied from right to left: centre on the origin, then scale, rotate and move, then the
        // layer's own transform. A glow 64 wide for a particle of width 100 is scaled by 1.5625.
        // The sizes are divisors, which is why the picture branch checks them first.
        return transform *
               Matrix::pose(particle.x, particle.y, particle.rotation,
                            particle.xScale * particle.width / width,
                            particle.yScale * particle.height / height) *
               Matrix::shift(-width / 2, -height / 2);
      };
      if (isDisc) {
        disc.fill.from = disc.fill.to = colour;
        painter.shape(disc, transformFrom(disc.width, disc.height), alpha * alphaAt(age), settings_.blend);
      } else if (source_ && source_->width > 0 && source_->height > 0) {
        // Here the opacity travels in the tint and replaces the alpha from `colours`. A disc keeps
        // its colour's alpha and gets the opacity separately.
        colour.a = alpha * alphaAt(age);
        painter.picture(*source_, transformFrom(source_->width, source_->height), colour, settings_.blend);
      }
    }
  }

 private:
  LiveParticle newParticle() {
    LiveParticle particle{};
    particle.born = now();
    if (settings_.within) {
      particle.x = pick(Range(settings_.within->left, settings_.within->right));
      particle.y = pick(Range(settings_.within->top, settings_.within->bottom));
    } else {
      // All distances are equally likely, so particles are denser near the centre of the ring.
      double away = settings_.ring > 0 ? pick(Range(1, settings_.ring)) : 0;
      double turn = settings_.ring > 0 ? random(0, 359) * std::numbers::pi / 180 : 0;
      particle.x = settings_.x + away * std::cos(turn);
      particle.y = settings_.y + away * std::sin(turn);
    }

    particle.width = particle.height = 2 * settings_.radius;
    if (source_) {
      particle.width = pick(settings_.width);
      particle.height = settings_.height.to > 0 ? pick(settings_.height) : particle.width;
    }
    // At least 1, so that tiny particles don't accelerate beyond the plain settings. In `flame`, a
    // glow of 50 gets -9.8 / 50 = -0.196 per step, one of 150 only -0.065.
    particle.weight = settings_.lightWhenSmall ? std::max(1.0, (particle.width + particle.height) / 2) : 1;
    particle.rotation = settings_.rotation;
    particle.xScale = particle.yScale = 1;
    particle.colour = settings_.colours.empty() ? white : pick(settings_.colours);
    particle.later = settings_.laterColours.empty() ? particle.colour : pick(settings_.laterColours);

    // `next_` keeps counting across emissions. With directions {0, 120, 240} and two particles
    // each time, the first emission takes 0 and 120, the next 240 and 0.
    double direction = settings_.directions.empty()
                           ? pick(settings_.direction, 2)
                           : settings_.directions[next_++ % settings_.directions.size()];
    direction *= std::numbers::pi / 180;
    particle.xSpeed = settings_.speed * std::cos(direction) + settings_.stray * random(-10, 10) / 10;
    // Minus because y grows downwards on the canvas, while 90 degrees means up.
    particle.ySpeed = -settings_.speed * std::sin(direction) + settings_.stray * random(-10, 10) / 10;
    return particle;
  }

  // With `rain`, which has no fade-in, waits 425 ms and lives 50 ms, an age of 450 ms is halfway
  // through the final fade: 0.5 - 0.5 * 25 / 50 = 0.25. A `fadeIn` of 0 never reaches the
  // division, as no age is below 0.
  double alphaAt(Ms age) const {
    if (age < settings_.fadeIn)
      return settings_.startAlpha + (settings_.alpha - settings_.startAlpha) * (age / settings_.fadeIn);
    age -= settings_.fadeIn + settings_.wait;
    if (age <= Ms(0)) return settings_.alpha;
    return settings_.alpha + (settings_.endAlpha - settings_.alpha) * std::min(1.0, age / settings_.life);
  }

  // Moves first and accelerates afterwards, so a change of speed shows from the next step on.
  void step(LiveParticle& particle) const {
    particle.x += particle.xSpeed;
    particle.y += particle.ySpeed;
    particle.xSpeed += (settings_.gravityX + settings_.gather * (settings_.x - particle.x)) / particle.weight;
    particle.ySpeed += settings_.gravityY / particle.weight;
    particle.rotation += settings_.spin;
    particle.xScale =
        std::clamp(particle.xScale + settings_.growX, settings_.scaleX.from, settings_.scaleX.to);
    particle.yScale =
        std::clamp(particle.yScale + settings_.growY, settings_.scaleY.from, settings_.scaleY.to);
  }

  void update(Node& node) {
    // Rounds to the nearest step, and `updatedAt_` advances by whole steps only, so the remainder
    // carries over. After 33 ms it takes 2 steps and is 0.33 ms ahead, which the next frame makes
    // up for.
    auto steps = std::lround((now() - updatedAt_) / stepTime);
    updatedAt_ += steps * stepTime;
    for (LiveParticle& particle : particles_)
      for (auto i = steps; i > 0; --i) step(particle);

    Ms lifetime = settings_.fadeIn + settings_.wait + settings_.life, frameEnd = now();
    // Collected first, because `died` may fire or remove this emitter and so change `particles_`.
    std::vector<LiveParticle> dead;
    std::erase_if(particles_, [&](const LiveParticle& particle) {
      // The tolerance keeps rounding errors from prolonging a life by a frame.
      bool dies = frameEnd - particle.born >= lifetime - Ms(1e-6);
      if (dies && settings_.died) dead.push_back(particle);
      return dies;
    });
    node.changed();
    // Must come before the calls of `died`: if one of them fires again, `fire` has to find no
    // listener in order to start a new one.
    if (particles_.empty()) frameListener_.remove();

    Object keepAlive(&node);  // `died` may remove the emitter
    // A copy, because removing the emitter clears the one in the settings during the loop.
    auto died = settings_.died;
    // Each call sees the clock at the exact end of its particle's life, not at the frame. If a
    // call removes the emitter, the remaining ones are skipped.
    for (const LiveParticle& particle : dead)
      if (keepAlive.exists())
        runWithClockAt(particle.born + lifetime, [&] { died({particle.x, particle.y}); });
    if (!dead.empty()) runWithClockAt(frameEnd, [] {});  // restores the clock after the calls above
  }

  EmitterSettings settings_;
  std::shared_ptr<Source> source_;
  std::vector<LiveParticle> particles_;
  std::size_t next_ = 0;
  Timer timer_;
  Listener frameListener_;
  Ms updatedAt_{};
};

// Null for a removed object or one with other content, since a `ParticleEmitter` can be made from
// any `Object`. The public methods then do nothing.
EmitterContent* emitterContentOf(const Object& object) {
  return object.exists() ? dynamic_cast<EmitterContent*>(object.node()->content.get()) : nullptr;
}

}  // namespace

// The directions end at 359 because 360 would make 0 twice as likely.
const EmitterSettings emitters::sparks{
    .radius = 3, .fadeIn = 100ms, .speed = 2, .direction = {0, 359}, .spin = 0.04};

const EmitterSettings emitters::rain{.every = 1ms,
                                     .within = Box{0, -100, canvasWidth, 0},
                                     .width = 10,
                                     .height = {70, 90},
                                     .colours = {white, {230 / 255.0, 230 / 255.0, 1}},
                                     .startAlpha = 0.5,
                                     .alpha = 0.5,
                                     .wait = 425ms,
                                     .life = 50ms,
                                     .speed = 20,
                                     .direction = 265,
                                     .spin = 0.04};

// Shrinking by 0.015 per step takes the scale from 1 to its lower limit of 0.1 in 60 steps, which
// is the whole life of one second.
const EmitterSettings emitters::flame{.count = 3,
                                      .every = 30ms,
                                      .glows = true,
                                      .width = {50, 150},
                                      .colours = {{0, 0, 1}},
                                      .laterColours = {{1, 1, 10 / 255.0}, {1, 155 / 255.0, 10 / 255.0}},
                                      .blend = Blend::add,
                                      .fadeIn = 500ms,
                                      .life = 500ms,
                                      .speed = 2,
                                      .direction = {80, 100},
                                      .gravityY = -9.8,
                                      .lightWhenSmall = true,
                                      .growX = -0.015,
                                      .growY = -0.015};

const EmitterSettings emitters::wisps{.every = 30ms,
                                      .y = canvasHeight * 6 / 7,
                                      .ring = 30,
                                      .glows = true,
                                      .width = {20, 180},
                                      .colours = {{1, 1, 0}, {0, 1, 0}},
                                      .blend = Blend::add,
                                      .fadeIn = 1500ms,
                                      .life = 800ms,
                                      .speed = 1.5,
                                      .direction = {30, 150},
                                      .gravityY = -3,
                                      .gather = 1 / 3.0,
                                      .lightWhenSmall = true};

ParticleEmitter emitter(EmitterSettings settings) {
  auto content = std::make_unique<EmitterContent>(std::move(settings));
  auto stop = [content = content.get()] { content->stop(); };
  Object layer = createNode(std::move(content), 0, 0);
  // Stops at removal instead of waiting for the destructor, as a remaining `Object` can keep the
  // node alive.
  layer.node()->atRemoval.emplace_back(stop);
  return layer;
}

const ParticleEmitter& ParticleEmitter::start() const {
  if (auto* content = emitterContentOf(*this)) content->start(*node());
  return *this;
}
const ParticleEmitter& ParticleEmitter::pause() const {
  if (auto* content = emitterContentOf(*this)) content->pause();
  return *this;
}
const ParticleEmitter& ParticleEmitter::fire() const {
  if (auto* content = emitterContentOf(*this)) content->fire(*node());
  return *this;
}
const ParticleEmitter& ParticleEmitter::from(double x, double y) const {
  if (auto* content = emitterContentOf(*this)) content->from(x, y);
  return *this;
}
int ParticleEmitter::count() const {
  auto* content = emitterContentOf(*this);
  return content ? content->count() : 0;
}

}  // namespace engine
