#include "engine/moving/character.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/moving/skeleton.h"
#include "engine/stage/node.h"

namespace engine {
namespace {

// Everything about a character that an animation can change. A slot is a place for a picture on a bone.
struct Stance {
  std::vector<Pose> bones;
  std::vector<Colour> colours;  // of the slots
  std::vector<int> shown;       // for each slot, the index of the shown picture in `Slot::names`
  int order = 0;
};

// A running animation, which is blended over the earlier ones.
struct Layer {
  const Skeleton::Animation* animation = nullptr;  // null: the initial pose
  bool loops = true;
  double time = 0;
  double weight = 1;      // grows to 1 during the transition
  bool hasBegun = false;  // false: events at time 0 are still due
};

double shortestTurn(double degrees) { return std::remainder(degrees, 360); }

// Returns the rotation that turns a bone towards a point, which is given in the parent's coordinates.
double rotationTo(const Pose& bone, double x, double y) {
  double turn = std::atan2(y - bone.y, x - bone.x) * 180 / std::numbers::pi;
  return bone.xScale < 0 ? turn + 180 : turn;
}

}  // namespace

struct Character::State {
  Skeleton skeleton;
  AttachmentPicture picture;
  double mixing;  // the duration of the transition to a new animation, in seconds
  Group group = engine::group();
  Matrix mirrored{};
  int skinIndex = 0;
  std::function<void(const std::string&)> happened{};

  // `stance` is the current one. `layerStance` is the stance of a single animation, before it is blended in.
  Stance initialStance{}, stance{}, layerStance{};
  std::vector<Layer> layers{Layer()};  // the newest last
  bool hasMoved = false;

  // What each slot shows on the stage.
  struct Drawn {
    int nameIndex = -1, skinIndex = 0, attachment = -1;
    std::optional<Colour> colour{};                 // none: not yet applied to this picture
    std::vector<std::optional<Object>> pictures{};  // by attachment, created when first shown
  };
  std::vector<Drawn> drawn{};
  std::vector<Matrix> boneTransforms{};  // in the group
  int order = 0;
  bool mustRestack = false;  // a new picture was created on top of the others

  void prepare() {
    for (auto& bone : skeleton.bones) initialStance.bones.push_back(bone.pose);
    for (auto& slot : skeleton.slots) {
      initialStance.colours.push_back(slot.colour);
      initialStance.shown.push_back(slot.shown);
      drawn.emplace_back().pictures.resize(slot.attachments.size());
    }
    boneTransforms.resize(initialStance.bones.size());
  }

  // Whether nothing moves: there is no animation, or it doesn't loop and is over.
  bool isAtRest() const {
    const Layer& only = layers[0];
    return layers.size() == 1 &&
           (!only.animation || (!only.loops && only.hasBegun && only.time >= only.animation->duration));
  }

  std::vector<std::string> advance(double seconds) {
    std::vector<std::string> events;
    for (auto& layer : layers) {
      if (!layer.animation) continue;
      double from = layer.hasBegun ? layer.time : -1, duration = layer.animation->duration;
      auto collect = [&](double after, double upTo) {
        if (&layer == &layers.back())
          for (auto& event : layer.animation->events)
            if (event.time > after && event.time <= upTo) events.push_back(event.name);
      };
      layer.hasBegun = true;
      layer.time += seconds;
      if (layer.time > duration && layer.loops && duration > 0) {
        collect(from, duration);
        layer.time = std::fmod(layer.time, duration);
        from = -1;
      }
      layer.time = std::min(layer.time, duration);
      collect(from, layer.time);
    }
    for (std::size_t i = 1; i < layers.size(); ++i)
      layers[i].weight = mixing > 0 ? std::min(1.0, layers[i].weight + seconds / mixing) : 1;
    // When an animation's transition is complete, the older animations are no longer visible. Remove them.
    auto whole = std::find_if(layers.rbegin(), layers.rend(), [](auto& layer) { return layer.weight >= 1; });
    layers.erase(layers.begin(), whole.base() - 1);
    return events;
  }

  // Computes the stance of an animation at its present time.
  void sample(const Layer& layer, Stance& result) const {
    result = initialStance;
    if (!layer.animation) return;
    for (auto& track : layer.animation->tracks) {
      bool isName = track.kind == Track::attachment || track.kind == Track::order;
      // Before the first key, a slot shows its initial picture, and the initial order applies.
      if (isName && layer.time < track.keys[0].time) continue;
      auto values = track.valuesAt(layer.time);
      switch (track.kind) {
        case Track::x:
          result.bones[track.index].x += values[0];
          break;
        case Track::y:
          result.bones[track.index].y += values[0];
          break;
        case Track::rotation:
          result.bones[track.index].rotation += values[0];
          break;
        case Track::xScale:
          result.bones[track.index].xScale *= values[0];
          break;
        case Track::yScale:
          result.bones[track.index].yScale *= values[0];
          break;
        case Track::colour:
          result.colours[track.index] = {values[0], values[1], values[2], values[3]};
          break;
        case Track::attachment:
          result.shown[track.index] = int(values[0]);
          break;
        case Track::order:
          result.order = int(values[0]);
          break;
      }
    }
  }

  // Changes the current stance towards `over`. `part` is the fraction of the difference, from 0 to 1. The
  // shown pictures and their order can't be blended, so they are those of `over` at once.
  void blendWith(const Stance& over, double part) {
    auto blend = [part](double& value, double to) { value += (to - value) * part; };
    for (std::size_t i = 0; i < stance.bones.size(); ++i) {
      Pose& bone = stance.bones[i];
      const Pose& to = over.bones[i];
      blend(bone.x, to.x);
      blend(bone.y, to.y);
      blend(bone.xScale, to.xScale);
      blend(bone.yScale, to.yScale);
      bone.rotation += shortestTurn(to.rotation - bone.rotation) * part;
    }
    for (std::size_t i = 0; i < stance.colours.size(); ++i) {
      Colour &colour = stance.colours[i], to = over.colours[i];
      blend(colour.r, to.r);
      blend(colour.g, to.g);
      blend(colour.b, to.b);
      blend(colour.a, to.a);
    }
    stance.shown = over.shown;
    stance.order = over.order;
  }

  Matrix transformOf(int bone) const { return bone < 0 ? mirrored : boneTransforms[bone]; }
  void updateBone(int bone) {
    boneTransforms[bone] = transformOf(skeleton.bones[bone].parent) * stance.bones[bone].matrix();
  }

  void applyIk(const Skeleton::IkChain& chain) {
    int upper = chain.bones[0], last = chain.bones.back();
    Pose &first = stance.bones[upper], &second = stance.bones[last];
    double before = first.rotation, secondBefore = second.rotation;
    const Matrix& target = boneTransforms[chain.target];
    auto [x, y] = transformOf(skeleton.bones[upper].parent).inverse()(target.tx, target.ty);

    first.rotation = rotationTo(first, x, y);
    if (last != upper) {
      // Solve the triangle of the two bones and the line to the target.
      Matrix unturned = Pose{0, 0, 0, first.xScale, first.yScale}.matrix();
      auto [jointX, jointY] = unturned(second.x, second.y);
      double length = std::hypot(jointX, jointY), far = std::hypot(x - first.x, y - first.y);
      double lower = skeleton.bones[last].length * std::abs(second.xScale * first.xScale);
      double cosine = (length * length + far * far - lower * lower) / (2 * length * far);
      double corner = length * far > 0 ? std::acos(std::clamp(cosine, -1.0, 1.0)) : 0;
      double turn = std::atan2(y - first.y, x - first.x) - std::atan2(jointY, jointX) - chain.bend * corner;
      first.rotation = turn * 180 / std::numbers::pi;
      auto [innerX, innerY] = first.matrix().inverse()(x, y);
      second.rotation =
          secondBefore + shortestTurn(rotationTo(second, innerX, innerY) - secondBefore) * chain.strength;
    }
    first.rotation = before + shortestTurn(first.rotation - before) * chain.strength;
    for (int bone : chain.moved) updateBone(bone);
  }

  void pose() {
    sample(layers[0], stance);
    for (std::size_t i = 1; i < layers.size(); ++i) {
      sample(layers[i], layerStance);
      blendWith(layerStance, layers[i].weight);
    }
    for (int i = 0; i < int(boneTransforms.size()); ++i) updateBone(i);
    for (auto& chain : skeleton.ikChains) applyIk(chain);
  }

  // Returns the current skin's attachment of this name, or else the default skin's; -1 if there is none.
  int attachmentOf(const Skeleton::Slot& slot, int nameIndex) const {
    int found = -1;
    for (int i = 0; i < int(slot.attachments.size()); ++i)
      if (auto& attachment = slot.attachments[i];
          attachment.nameIndex == nameIndex &&
          (attachment.skinIndex == skinIndex || (attachment.skinIndex == 0 && found < 0)))
        found = i;
    return found;
  }

  void show(int index) {
    const Skeleton::Slot& slot = skeleton.slots[index];
    Drawn& drawn = this->drawn[index];
    if (drawn.nameIndex != stance.shown[index] || drawn.skinIndex != skinIndex) {
      if (drawn.attachment >= 0) drawn.pictures[drawn.attachment]->hide();
      drawn.nameIndex = stance.shown[index];
      drawn.skinIndex = skinIndex;
      drawn.attachment = attachmentOf(slot, drawn.nameIndex);
      if (drawn.attachment >= 0) {
        auto& object = drawn.pictures[drawn.attachment];
        if (!object) create(object, slot.attachments[drawn.attachment]);
        object->show();
        drawn.colour.reset();
      }
    }
    if (drawn.attachment < 0) return;
    Object& object = *drawn.pictures[drawn.attachment];
    if (!object.exists()) return;
    *object.node()->transformOverride =
        boneTransforms[slot.bone] * slot.attachments[drawn.attachment].transform;
    if (Colour colour = stance.colours[index]; colour != drawn.colour) {
      drawn.colour = colour;
      object.alpha(colour.a).tint({colour.r, colour.g, colour.b});
    }
  }

  void create(std::optional<Object>& object, const Skeleton::Attachment& attachment) {
    object = picture ? picture(attachment.picture) : Object();
    if (!object->exists()) return;
    object->into(group);
    if (attachment.width > 0 && attachment.height > 0) object->size(attachment.width, attachment.height);
    object->node()->transformOverride = std::make_unique<Matrix>();
    mustRestack = true;
  }

  void draw() {
    pose();
    for (int i = 0; i < int(drawn.size()); ++i) show(i);
    if (order != stance.order || mustRestack)
      for (int slot : skeleton.orders[stance.order])
        if (drawn[slot].attachment >= 0) drawn[slot].pictures[drawn[slot].attachment]->toFront();
    order = stance.order;
    mustRestack = false;
    group.node()->changed();
  }
};

Group Character::group() const { return state ? state->group : Group(); }

void Character::mirror(bool horizontally, bool vertically) {
  if (!state || !state->group.exists()) return;
  state->mirrored = {horizontally ? -1.0 : 1.0, 0, 0, vertically ? -1.0 : 1.0, 0, 0};
  state->draw();
}

bool Character::animate(const std::string& animation, bool loop) {
  if (!state) return false;
  for (auto& known : state->skeleton.animations)
    if (known.name == animation) {
      // A character that hasn't moved yet starts the new animation without a transition.
      auto& layers = state->layers;
      if (!state->hasMoved) layers.clear();
      if (layers.size() > 1 && !layers.back().hasBegun) layers.pop_back();  // it was never shown
      layers.push_back({&known, loop, 0, layers.empty() ? 1.0 : 0.0});
      return true;
    }
  return false;
}

std::string Character::animation() const {
  return state && state->layers.back().animation ? state->layers.back().animation->name : "";
}

std::vector<std::string> Character::animations() const {
  std::vector<std::string> names;
  if (state)
    for (auto& animation : state->skeleton.animations) names.push_back(animation.name);
  return names;
}

bool Character::wear(const std::string& skin) {
  if (!state) return false;
  auto& skins = state->skeleton.skins;
  auto found = std::find(skins.begin(), skins.end(), skin);
  if (found == skins.end()) return false;
  state->skinIndex = int(found - skins.begin());
  if (state->group.exists()) state->draw();
  return true;
}

void Character::step(Ms time) {
  auto self = state;  // keeps the state alive, even if a listener drops the last copy of this character
  if (!self || !self->group.exists()) return;
  const bool wasAtRest = self->isAtRest();
  auto events = self->advance(std::max(0.0, time.count() / 1000));
  self->hasMoved = true;
  if (!wasAtRest) self->draw();
  for (auto& event : events)
    if (auto happened = self->happened) happened(event);
}

void Character::onEvent(std::function<void(const std::string& name)> happened) {
  if (state) state->happened = std::move(happened);
}

void Character::remove() {
  if (!state) return;
  state->group.remove();
  state->happened = nullptr;
}

Character character(std::string_view json, AttachmentPicture picture, Mixing mixing) {
  Skeleton skeleton = readSkeleton(json);
  Character created;
  created.state =
      std::make_shared<Character::State>(std::move(skeleton), std::move(picture), mixing.time.count() / 1000);
  created.state->prepare();
  created.state->draw();
  return created;
}

}  // namespace engine
