// All particles of an emitter are one content on the stage: thousands stay light.
#include "engine/moving/particles.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/stage/node.h"
#include "engine/time/time.h"

namespace engine {
namespace {

constexpr Ms stepTime = 1000ms / 60.0;

double pick(const Range& range, int stepsPerUnit = 1) {
  return random(int(std::lround(range.from * stepsPerUnit)), int(std::lround(range.to * stepsPerUnit))) /
         double(stepsPerUnit);
}

template <class Value>
const Value& pick(const std::vector<Value>& values) {
  return values[std::size_t(random(0, int(values.size()) - 1))];
}

// A round light that fades towards its edge.
class Glow : public Source {
 public:
  Glow() { width = height = side; }
  Sharpness offered(Sharpness) const override { return {}; }
  Pixels pixels(Sharpness) override {
    Pixels pixels{side, side, {}};
    for (int y = 0; y < side; ++y)
      for (int x = 0; x < side; ++x) {
        double away = std::hypot(x + 0.5 - side / 2, y + 0.5 - side / 2) / (side / 2 - 1);
        double light = 0.35 * std::pow(std::max(0.0, 1 - away), 1.5);
        pixels.rgba.push_back(std::uint32_t(light * 255 + 0.5) * 0x01010101u);
      }
    return pixels;
  }
  static std::shared_ptr<Source> shared() {
    static std::weak_ptr<Source> known;
    auto glow = known.lock();
    if (!glow) known = glow = std::make_shared<Glow>();
    return glow;
  }

 private:
  static constexpr int side = 64;
};

struct Mote {
  double x, y, xSpeed, ySpeed;
  double width, height, rotation, xScale = 1, yScale = 1;
  double weight;  // what gravity and pushes are divided by
  Colour colour, later;
  Ms born;
};

class Swarm : public Content {
 public:
  explicit Swarm(Emitter how) : how_(std::move(how)) {
    if (how_.glows)
      source_ = Glow::shared();
    else if (!how_.picture.empty())
      source_ = pictureSource(how_.picture);
  }
  ~Swarm() override { stop(); }

  void start(Node& node) {
    timer_.cancel();
    timer_ = every(how_.every, [this, &node] { fire(node); });
  }
  void pause() { timer_.cancel(); }
  void stop() {
    timer_.cancel();
    frames_.remove();
    motes_.clear();
    how_.died = nullptr;
  }
  void from(double x, double y) {
    how_.x = x;
    how_.y = y;
  }
  int count() const { return int(motes_.size()); }

  void fire(Node& node) {
    for (int i = 0; i < how_.count; ++i) motes_.push_back(newMote());
    if (frames_ || motes_.empty()) return;
    passed_ = now();
    frames_ = everyFrame([this, &node] { pass(node); });
  }

  bool loaded() const override { return how_.picture.empty() || source_; }
  std::string describe() const override { return how_.picture.name; }

  void paint(Painter& painter, const Node&, const Matrix& place, double alpha) override {
    Shape disc;
    disc.width = disc.height = 2 * how_.radius;
    disc.radius = how_.radius;
    bool isDisc = how_.picture.empty() && !how_.glows;
    for (const Mote& mote : motes_) {
      Ms age = now() - mote.born;
      Colour colour = between(mote.colour, mote.later, std::clamp(age / how_.recolour, 0.0, 1.0));
      // About its middle, stretched from this size to its own.
      auto stand = [&](double width, double height) {
        return place *
               Matrix::pose(mote.x, mote.y, mote.rotation, mote.xScale * mote.width / width,
                            mote.yScale * mote.height / height) *
               Matrix::shift(-width / 2, -height / 2);
      };
      if (isDisc) {
        disc.fill.from = disc.fill.to = colour;
        painter.shape(disc, stand(disc.width, disc.height), alpha * alphaAt(age), how_.blend);
      } else if (source_ && source_->width > 0 && source_->height > 0) {
        colour.a = alpha * alphaAt(age);
        painter.picture(*source_, stand(source_->width, source_->height), colour, how_.blend);
      }
    }
  }

 private:
  Mote newMote() {
    Mote mote{};
    mote.born = now();
    if (how_.within) {
      mote.x = pick(Range(how_.within->left, how_.within->right));
      mote.y = pick(Range(how_.within->top, how_.within->bottom));
    } else {
      double away = how_.ring > 0 ? pick(Range(1, how_.ring)) : 0;
      double turn = how_.ring > 0 ? random(0, 359) * std::numbers::pi / 180 : 0;
      mote.x = how_.x + away * std::cos(turn);
      mote.y = how_.y + away * std::sin(turn);
    }

    mote.width = mote.height = 2 * how_.radius;
    if (source_) {
      mote.width = pick(how_.width);
      mote.height = how_.height.to > 0 ? pick(how_.height) : mote.width;
    }
    mote.weight = how_.lightWhenSmall ? std::max(1.0, (mote.width + mote.height) / 2) : 1;
    mote.rotation = how_.rotation;
    mote.xScale = mote.yScale = 1;
    mote.colour = how_.colours.empty() ? white : pick(how_.colours);
    mote.later = how_.laterColours.empty() ? mote.colour : pick(how_.laterColours);

    double direction =
        how_.directions.empty() ? pick(how_.direction, 2) : how_.directions[next_++ % how_.directions.size()];
    direction *= std::numbers::pi / 180;
    mote.xSpeed = how_.speed * std::cos(direction) + how_.stray * random(-10, 10) / 10;
    mote.ySpeed = -how_.speed * std::sin(direction) + how_.stray * random(-10, 10) / 10;
    return mote;
  }

  double alphaAt(Ms age) const {
    if (age < how_.fadeIn) return how_.startAlpha + (how_.alpha - how_.startAlpha) * (age / how_.fadeIn);
    age -= how_.fadeIn + how_.wait;
    if (age <= Ms(0)) return how_.alpha;
    return how_.alpha + (how_.endAlpha - how_.alpha) * std::min(1.0, age / how_.life);
  }

  void step(Mote& mote) const {
    mote.x += mote.xSpeed;
    mote.y += mote.ySpeed;
    mote.xSpeed += (how_.gravityX + how_.gather * (how_.x - mote.x)) / mote.weight;
    mote.ySpeed += how_.gravityY / mote.weight;
    mote.rotation += how_.spin;
    mote.xScale = std::clamp(mote.xScale + how_.growX, how_.scaleX.from, how_.scaleX.to);
    mote.yScale = std::clamp(mote.yScale + how_.growY, how_.scaleY.from, how_.scaleY.to);
  }

  void pass(Node& node) {
    auto steps = std::lround((now() - passed_) / stepTime);
    passed_ += steps * stepTime;
    for (Mote& mote : motes_)
      for (auto i = steps; i > 0; --i) step(mote);

    Ms lasts = how_.fadeIn + how_.wait + how_.life, frameEnd = now();
    std::vector<Mote> dead;
    std::erase_if(motes_, [&](const Mote& mote) {
      bool dies = frameEnd - mote.born >= lasts - Ms(1e-6);
      if (dies && how_.died) dead.push_back(mote);
      return dies;
    });
    node.changed();
    if (motes_.empty()) frames_.remove();

    Object kept(&node);  // the word of a death may remove the emitter
    auto died = how_.died;
    for (const Mote& mote : dead)
      if (kept.exists()) runAt(mote.born + lasts, [&] { died({mote.x, mote.y}); });
    if (!dead.empty()) runAt(frameEnd, [] {});  // the clock was set back to each moment
  }

  Emitter how_;
  std::shared_ptr<Source> source_;
  std::vector<Mote> motes_;
  std::size_t next_ = 0;
  Timer timer_;
  Listener frames_;
  Ms passed_{};
};

Swarm* swarmOf(const Object& object) {
  return object.exists() ? dynamic_cast<Swarm*>(object.node()->content.get()) : nullptr;
}

}  // namespace

const Emitter emitters::sparks{.radius = 3, .fadeIn = 100ms, .speed = 2, .direction = {0, 359}, .spin = 0.04};

const Emitter emitters::rain{.every = 1ms,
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

const Emitter emitters::flame{.count = 3,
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

const Emitter emitters::wisps{.every = 30ms,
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

Emitting emitter(Emitter how) {
  auto swarm = std::make_unique<Swarm>(std::move(how));
  auto stop = [swarm = swarm.get()] { swarm->stop(); };
  Object layer = place(std::move(swarm), 0, 0);
  layer.node()->atRemoval.emplace_back(stop);
  return layer;
}

const Emitting& Emitting::start() const {
  if (auto* swarm = swarmOf(*this)) swarm->start(*node());
  return *this;
}
const Emitting& Emitting::pause() const {
  if (auto* swarm = swarmOf(*this)) swarm->pause();
  return *this;
}
const Emitting& Emitting::fire() const {
  if (auto* swarm = swarmOf(*this)) swarm->fire(*node());
  return *this;
}
const Emitting& Emitting::from(double x, double y) const {
  if (auto* swarm = swarmOf(*this)) swarm->from(x, y);
  return *this;
}
int Emitting::count() const {
  auto* swarm = swarmOf(*this);
  return swarm ? swarm->count() : 0;
}

}  // namespace engine
