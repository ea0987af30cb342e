#include "engine/stage/sprite.h"

#include <algorithm>
#include <numeric>

#include "engine/stage/node.h"
#include "engine/time/time.h"

namespace engine {
namespace {

class SpriteContent : public Content {
 public:
  SpriteContent(const Path& sheet, double width, double height, int frames)
      : name_(sheet.name), sheet_(pictureSource(sheet)), width_(width), height_(height) {
    if (!sheet_ || width < 1 || height < 1) return;
    framesPerRow_ = std::max(1, int(sheet_->width / width));
    int all = framesPerRow_ * std::max(1, int(sheet_->height / height));
    frames_ = frames > 0 ? std::min(frames, all) : all;
  }
  ~SpriteContent() override { timer_.cancel(); }

  bool loaded() const override { return sheet_ != nullptr; }
  void tint(Colour colour) override { tint_ = colour; }
  std::string describe() const override { return name_; }

  void paint(Painter& painter, const Node& node, const Matrix& transform, double alpha) override {
    if (!frames_) return;
    double left = (frame_ - 1) % framesPerRow_ * width_, top = (frame_ - 1) / framesPerRow_ * height_;
    Box part{left, top, left + width_, top + height_};
    const auto stretch = Matrix::stretch(node.width / width_, node.height / height_);
    painter.picture(*sheet_, transform * stretch, {tint_.r, tint_.g, tint_.b, tint_.a * alpha}, node.blend,
                    &part);
  }

  void show(const Node& node, int frame) {
    frame_ = std::clamp(frame, 1, std::max(1, frames_));
    node.changed();
  }

  void play(const Object& sprite, Sequence sequence) {
    timer_.cancel();
    std::vector<int> frames = std::move(sequence.frames);
    if (frames.empty()) {
      // An empty list stands for all frames. If the sheet couldn't be loaded, the sequence has one empty
      // frame, so that it still ends on time.
      frames.resize(std::size_t(std::max(1, frames_)));
      std::iota(frames.begin(), frames.end(), 1);
    }
    show(*sprite.node(), frames[0]);
    int framesLeft = sequence.runs * int(frames.size());
    std::size_t next = 0;
    timer_ = every(sequence.time / double(frames.size()), [=, this, &node = *sprite.node()]() mutable {
      if (--framesLeft == 0) {  // never in an endless sequence
        timer_.cancel();
        if (auto ended = ended_) ended();
        return;
      }
      next = (next + 1) % frames.size();
      show(node, frames[next]);
    });
  }

  int frame() const { return frame_; }
  bool playing() const { return timer_.running(); }
  void stop() { timer_.cancel(); }
  void onEnd(std::function<void()> ended) { ended_ = std::move(ended); }

 private:
  std::string name_;
  std::shared_ptr<Source> sheet_;
  double width_, height_;
  int framesPerRow_ = 1, frames_ = 0, frame_ = 1;
  Colour tint_ = white;
  Timer timer_;
  std::function<void()> ended_;
};

SpriteContent* spriteContentOf(const Object& object) {
  return object.exists() ? dynamic_cast<SpriteContent*>(object.node()->content.get()) : nullptr;
}

}  // namespace

Sprite sprite(const Path& sheet, double frameWidth, double frameHeight, int frames) {
  auto content = std::make_unique<SpriteContent>(sheet, frameWidth, frameHeight, frames);
  auto stop = [content = content.get()] {
    content->stop();
    content->onEnd({});
  };
  Object sprite = createNode(std::move(content), frameWidth, frameHeight);
  sprite.node()->atRemoval.emplace_back(stop);
  return sprite;
}

const Sprite& Sprite::play(Sequence sequence) const {
  if (auto* content = spriteContentOf(*this)) content->play(*this, std::move(sequence));
  return *this;
}
const Sprite& Sprite::stop() const {
  if (auto* content = spriteContentOf(*this)) content->stop();
  return *this;
}
const Sprite& Sprite::frame(int number) const {
  if (auto* content = spriteContentOf(*this)) {
    content->stop();
    content->show(*node(), number);
  }
  return *this;
}
int Sprite::frame() const {
  auto* content = spriteContentOf(*this);
  return content ? content->frame() : 0;
}
bool Sprite::playing() const {
  auto* content = spriteContentOf(*this);
  return content && content->playing();
}
const Sprite& Sprite::onEnd(std::function<void()> ended) const {
  if (auto* content = spriteContentOf(*this)) content->onEnd(std::move(ended));
  return *this;
}

}  // namespace engine
