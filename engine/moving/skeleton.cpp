#include "engine/moving/skeleton.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/data/json.h"

namespace engine {
namespace {

constexpr int deepest = 100;      // bones from the first to the last of a chain
constexpr double farthest = 1e6;  // no number in a character's file is larger

[[noreturn]] void refuse(const std::string& why) {
  throw std::runtime_error("This is no character, or a damaged one: " + why + ".");
}

std::string named(const std::string& name) { return '"' + name + '"'; }

// A section, or an empty one.
const Json& list(const Json& record, const char* key) {
  static const Json none = Json::array();
  const Json& value = valueAt(record, key);
  if (value.is_null()) return none;
  if (!value.is_array()) refuse(named(key) + " is no list");
  return value;
}
const Json& table(const Json& record, const char* key) {
  static const Json none = Json::object();
  const Json& value = valueAt(record, key);
  if (value.is_null()) return none;
  if (!value.is_object()) refuse(named(key) + " is no table");
  return value;
}

double number(const Json& value) {
  if (!value.is_number() || !(std::abs(value.get<double>()) <= farthest))
    refuse("a number is missing or beyond all bounds");
  return value.get<double>();
}
double number(const Json& record, const char* key, double otherwise) {
  const Json& value = valueAt(record, key);
  return value.is_null() ? otherwise : number(value);
}

std::string textOf(const Json& value) {
  if (!value.is_string()) refuse("a name is missing");
  return value.get<std::string>();
}

Colour colour(const Json& value) {
  std::string digits = textOf(value);
  std::size_t length = digits.size();
  if ((length != 7 && length != 9) || digits[0] != '#' ||
      digits.find_first_not_of("0123456789abcdefABCDEF", 1) != std::string::npos)
    refuse(named(digits) + " is no colour");
  auto channel = [&](std::size_t at) { return std::stoi(digits.substr(at, 2), nullptr, 16) / 255.0; };
  return {channel(1), channel(3), channel(5), length == 9 ? channel(7) : 1};
}

Pose pose(const Json& record) {
  return {number(record, "x", 0), number(record, "y", 0), number(record, "rotation", 0),
          number(record, "xScale", 1), number(record, "yScale", 1)};
}

template <class Things>
int find(const Things& things, const std::string& name) {
  auto nameOf = [](const auto& thing) -> const std::string& {
    if constexpr (requires { thing.name; })
      return thing.name;
    else
      return thing;
  };
  auto found = std::find_if(things.begin(), things.end(), [&](auto& thing) { return nameOf(thing) == name; });
  return found == things.end() ? -1 : int(found - things.begin());
}
// Each is looked up among all others, and a bone that reaches for something may carry them all.
template <class Things>
void add(Things& things, typename Things::value_type thing) {
  if (things.size() == 1000) refuse("it has too many parts");
  things.push_back(std::move(thing));
}
template <class Things>
int find(const Things& things, const Json& name, const char* what) {
  int found = find(things, textOf(name));
  if (found < 0) refuse("there is no " + std::string(what) + " " + named(textOf(name)));
  return found;
}

class Reader {
 public:
  explicit Reader(std::string_view json) {
    auto file = parseJson(json);
    if (!file || !file->is_object()) refuse("its text is not whole");
    for (auto& bone : list(*file, "bones")) readBone(bone);
    if (made.bones.empty()) refuse("it has no bones");
    for (auto& reach : list(*file, "ik")) readReach(reach);
    made.orders = {{}};
    for (auto& slot : list(*file, "slots")) readSlot(slot);
    made.skins = {"default"};
    for (auto& [name, skin] : table(*file, "skins").items()) readSkin(name, skin);
    for (std::size_t i = 0; i < made.slots.size(); ++i)
      if (auto& shown = valueAt(list(*file, "slots")[i], "attachment"); !shown.is_null())
        made.slots[i].shown = find(made.slots[i].names, shown, "attachment");
    for (auto& event : list(*file, "events")) add(events_, textOf(event));
    for (auto& [name, animation] : table(*file, "animations").items()) readAnimation(name, animation);
  }

  Skeleton made;

 private:
  // The parent stands before its child, so no chain can close on itself.
  void readBone(const Json& record) {
    Skeleton::Bone bone{textAt(record, "name"), -1, number(record, "length", 0), pose(record)};
    if (bone.name.empty() || find(made.bones, bone.name) >= 0)
      refuse("a bone has no name of its own: " + named(bone.name));
    int depth = 1;
    if (auto& parent = valueAt(record, "parent"); !parent.is_null()) {
      bone.parent = find(made.bones, textOf(parent));
      if (bone.parent < 0)
        refuse("the bone " + named(bone.name) + " hangs on " + named(textOf(parent)) +
               ", which doesn't stand before it");
      depth = depths_[bone.parent] + 1;
    }
    if (depth > deepest) refuse("the bone " + named(bone.name) + " hangs on too many others");
    depths_.push_back(depth);
    add(made.bones, std::move(bone));
  }

  void readReach(const Json& record) {
    Skeleton::Reach reach;
    for (auto& bone : list(record, "bones")) reach.bones.push_back(find(made.bones, bone, "bone"));
    reach.target = find(made.bones, valueAt(record, "target"), "bone");
    reach.bend = number(record, "bend", 1) < 0 ? -1 : 1;
    reach.strength = std::clamp(number(record, "strength", 1), 0.0, 1.0);
    bool isChain = reach.bones.size() == 1 ||
                   (reach.bones.size() == 2 && made.bones[reach.bones[1]].parent == reach.bones[0]);
    if (!isChain) refuse("only one bone, or a bone and its child, can reach for something");

    std::vector<bool> moves(made.bones.size());
    for (std::size_t i = 0; i < made.bones.size(); ++i) {
      int parent = made.bones[i].parent;
      moves[i] = int(i) == reach.bones[0] || (parent >= 0 && moves[parent]);
      if (moves[i]) reach.moved.push_back(int(i));
    }
    if (moves[reach.target])
      refuse("the bone " + named(made.bones[reach.target].name) + " hangs on what reaches for it");
    add(made.reaches, std::move(reach));
  }

  void readSlot(const Json& record) {
    Skeleton::Slot slot;
    slot.name = textAt(record, "name");
    if (slot.name.empty() || find(made.slots, slot.name) >= 0)
      refuse("a slot has no name of its own: " + named(slot.name));
    slot.bone = find(made.bones, valueAt(record, "bone"), "bone");
    if (auto& value = valueAt(record, "colour"); !value.is_null()) slot.colour = colour(value);
    made.orders[0].push_back(int(made.slots.size()));
    add(made.slots, std::move(slot));
  }

  void readSkin(const std::string& skinName, const Json& skin) {
    int of = find(made.skins, skinName);
    if (of < 0) {
      of = int(made.skins.size());
      add(made.skins, skinName);
    }
    if (!skin.is_object()) refuse("the skin " + named(skinName) + " is no table");
    for (auto& [slotName, attachments] : skin.items()) {
      auto& slot = made.slots[find(made.slots, Json(slotName), "slot")];
      if (!attachments.is_object()) refuse("what the slot " + named(slotName) + " shows is no table");
      for (auto& [name, record] : attachments.items()) {
        int known = find(slot.names, name);
        if (known < 0) {
          known = int(slot.names.size());
          add(slot.names, name);
        }
        auto picture = textAt(record, "picture");
        slot.attachments.push_back({picture.empty() ? name : picture, known, of, pose(record).matrix(),
                                    number(record, "width", 0), number(record, "height", 0)});
      }
    }
  }

  void readAnimation(const std::string& name, const Json& record) {
    Skeleton::Animation animation;
    animation.name = name;
    auto add = [&](Track::Kind kind, int of, const Json& keys) {
      if (keys.empty()) return;
      animation.tracks.push_back(readTrack(kind, of, keys));
      animation.duration = std::max(animation.duration, animation.tracks.back().keys.back().time);
    };
    for (auto& [bone, tracks] : table(record, "bones").items()) {
      int of = find(made.bones, Json(bone), "bone");
      add(Track::x, of, list(tracks, "x"));
      add(Track::y, of, list(tracks, "y"));
      add(Track::rotation, of, list(tracks, "rotation"));
      add(Track::xScale, of, list(tracks, "xScale"));
      add(Track::yScale, of, list(tracks, "yScale"));
    }
    for (auto& [slot, tracks] : table(record, "slots").items()) {
      int of = find(made.slots, Json(slot), "slot");
      add(Track::colour, of, list(tracks, "colour"));
      add(Track::attachment, of, list(tracks, "attachment"));
    }
    add(Track::order, 0, list(record, "order"));
    for (auto& key : list(record, "events")) {
      if (!key.is_array() || key.size() != 2) refuse("an event is not a time and a name");
      find(events_, key[1], "event");
      animation.events.push_back({keyTime(key, animation.events), textOf(key[1])});
      animation.duration = std::max(animation.duration, animation.events.back().time);
    }
    made.animations.push_back(std::move(animation));
  }

  template <class Keys>
  static double keyTime(const Json& key, const Keys& before) {
    double time = number(key[0]);
    if (time < 0 || (!before.empty() && time < before.back().time)) refuse("its keys are in disorder");
    return time;
  }

  // A key is [time, value, curve]; the curve may be left out.
  Track readTrack(Track::Kind kind, int of, const Json& keys) {
    Track track{kind, of, {}};
    for (auto& record : keys) {
      if (!record.is_array() || record.size() < 2 || record.size() > 3)
        refuse("a key is not a time and a value");
      Track::Key key;
      key.time = keyTime(record, track.keys);
      if (record.size() == 3) key.curve = readCurve(record[2]);
      if (kind == Track::colour) {
        Colour given = colour(record[1]);
        key.values = {given.r, given.g, given.b, given.a};
      } else if (kind == Track::attachment) {
        key.values = {record[1].is_null() ? -1.0 : find(made.slots[of].names, record[1], "attachment")};
        key.curve.kind = Curve::stepped;
      } else if (kind == Track::order) {
        key.values = {double(readOrder(record[1]))};
        key.curve.kind = Curve::stepped;
      } else {
        key.values = {number(record[1])};
      }
      track.keys.push_back(key);
    }
    return track;
  }

  static Curve readCurve(const Json& record) {
    if (record == "stepped") return {Curve::stepped};
    if (!record.is_array() || record.size() != 4) refuse("a curve is neither \"stepped\" nor four numbers");
    // The time must not run back.
    return {Curve::bezier, std::clamp(number(record[0]), 0.0, 1.0), number(record[1]),
            std::clamp(number(record[2]), 0.0, 1.0), number(record[3])};
  }

  int readOrder(const Json& names) {
    std::vector<int> order;
    if (names.is_array())
      for (auto& name : names) order.push_back(find(made.slots, name, "slot"));
    if (!std::is_permutation(order.begin(), order.end(), made.orders[0].begin(), made.orders[0].end()))
      refuse("an order doesn't name every slot once");
    made.orders.push_back(std::move(order));
    return int(made.orders.size()) - 1;
  }

  std::vector<int> depths_;
  std::vector<std::string> events_;
};

}  // namespace

Matrix Pose::matrix() const { return Matrix::pose(x, y, rotation, xScale, yScale); }

double Curve::operator()(double part) const {
  if (kind == linear) return part;
  if (kind == stepped) return 0;
  // The place on the curve that belongs to this part of the time: Newton's steps, kept between two bounds.
  double low = 0, high = 1, s = part;
  for (int i = 0; i < 12; ++i) {
    double r = 1 - s, x = 3 * r * r * s * x1 + 3 * r * s * s * x2 + s * s * s;
    if (std::abs(x - part) < 1e-5) break;
    (x < part ? low : high) = s;
    s -= (x - part) / (3 * r * r * x1 + 6 * r * s * (x2 - x1) + 3 * s * s * (1 - x2));
    if (!(s > low && s < high)) s = (low + high) / 2;
  }
  double r = 1 - s;
  return 3 * r * r * s * y1 + 3 * r * s * s * y2 + s * s * s;
}

std::array<double, 4> Track::at(double time) const {
  auto next = std::find_if(keys.begin(), keys.end(), [=](const Key& key) { return key.time > time; });
  if (next == keys.begin()) return next->values;
  const Key& key = next[-1];
  if (next == keys.end() || key.curve.kind == Curve::stepped) return key.values;
  double part = key.curve((time - key.time) / (next->time - key.time));
  auto values = key.values;
  for (int i = 0; i < (kind == colour ? 4 : 1); ++i) values[i] += (next->values[i] - values[i]) * part;
  return values;
}

Skeleton readSkeleton(std::string_view json) { return std::move(Reader(json).made); }

}  // namespace engine
