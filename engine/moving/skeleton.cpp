#include "engine/moving/skeleton.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/data/json.h"

namespace engine {
namespace {

constexpr int maxDepth = 100;      // of the bone hierarchy
constexpr double maxNumber = 1e6;  // larger numbers are refused

[[noreturn]] void refuse(const std::string& why) {
  throw std::runtime_error("This is not a character, or it is damaged: " + why + ".");
}

std::string inQuotes(const std::string& name) { return '"' + name + '"'; }

// Return a section of the file, or an empty one if it is missing.
const Json& list(const Json& record, const char* key) {
  static const Json none = Json::array();
  const Json& value = valueAt(record, key);
  if (value.is_null()) return none;
  if (!value.is_array()) refuse(inQuotes(key) + " is not a list");
  return value;
}
const Json& table(const Json& record, const char* key) {
  static const Json none = Json::object();
  const Json& value = valueAt(record, key);
  if (value.is_null()) return none;
  if (!value.is_object()) refuse(inQuotes(key) + " is not a table");
  return value;
}

double number(const Json& value) {
  if (!value.is_number() || !(std::abs(value.get<double>()) <= maxNumber))
    refuse("a number is missing or out of range");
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
    refuse(inQuotes(digits) + " is not a colour");
  auto channel = [&](std::size_t offset) { return std::stoi(digits.substr(offset, 2), nullptr, 16) / 255.0; };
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
// Refuses a character with too many parts, because it would be slow: each search goes through all parts, and
// an inverse kinematics chain may move all bones.
template <class Things>
void add(Things& things, typename Things::value_type thing) {
  if (things.size() == 1000) refuse("it has too many parts");
  things.push_back(std::move(thing));
}
template <class Things>
int find(const Things& things, const Json& name, const char* what) {
  int found = find(things, textOf(name));
  if (found < 0) refuse("there is no " + std::string(what) + " " + inQuotes(textOf(name)));
  return found;
}

class Reader {
 public:
  explicit Reader(std::string_view json) {
    auto file = parseJson(json);
    if (!file || !file->is_object()) refuse("it is not valid JSON");
    for (auto& bone : list(*file, "bones")) readBone(bone);
    if (skeleton.bones.empty()) refuse("it has no bones");
    for (auto& chain : list(*file, "ik")) readIkChain(chain);
    skeleton.orders = {{}};
    for (auto& slot : list(*file, "slots")) readSlot(slot);
    skeleton.skins = {"default"};
    for (auto& [name, skin] : table(*file, "skins").items()) readSkin(name, skin);
    for (std::size_t i = 0; i < skeleton.slots.size(); ++i)
      if (auto& shown = valueAt(list(*file, "slots")[i], "attachment"); !shown.is_null())
        skeleton.slots[i].shown = find(skeleton.slots[i].names, shown, "attachment");
    for (auto& event : list(*file, "events")) add(events_, textOf(event));
    for (auto& [name, animation] : table(*file, "animations").items()) readAnimation(name, animation);
  }

  Skeleton skeleton;

 private:
  // Parents precede their children, so there are no cycles.
  void readBone(const Json& record) {
    Skeleton::Bone bone{textAt(record, "name"), -1, number(record, "length", 0), pose(record)};
    if (bone.name.empty() || find(skeleton.bones, bone.name) >= 0)
      refuse("a bone has no unique name: " + inQuotes(bone.name));
    int depth = 1;
    if (auto& parent = valueAt(record, "parent"); !parent.is_null()) {
      bone.parent = find(skeleton.bones, textOf(parent));
      if (bone.parent < 0)
        refuse("the bone " + inQuotes(bone.name) + " has the parent " + inQuotes(textOf(parent)) +
               ", which is not listed before it");
      depth = depths_[bone.parent] + 1;
    }
    if (depth > maxDepth) refuse("the bone " + inQuotes(bone.name) + " is nested too deeply");
    depths_.push_back(depth);
    add(skeleton.bones, std::move(bone));
  }

  void readIkChain(const Json& record) {
    Skeleton::IkChain chain;
    for (auto& bone : list(record, "bones")) chain.bones.push_back(find(skeleton.bones, bone, "bone"));
    chain.target = find(skeleton.bones, valueAt(record, "target"), "bone");
    chain.bend = number(record, "bend", 1) < 0 ? -1 : 1;
    chain.strength = std::clamp(number(record, "strength", 1), 0.0, 1.0);
    bool isChain = chain.bones.size() == 1 ||
                   (chain.bones.size() == 2 && skeleton.bones[chain.bones[1]].parent == chain.bones[0]);
    if (!isChain) refuse("only one bone, or a bone and its child, can have a target");

    std::vector<bool> moves(skeleton.bones.size());
    for (std::size_t i = 0; i < skeleton.bones.size(); ++i) {
      int parent = skeleton.bones[i].parent;
      moves[i] = int(i) == chain.bones[0] || (parent >= 0 && moves[parent]);
      if (moves[i]) chain.moved.push_back(int(i));
    }
    if (moves[chain.target])
      refuse("the bone " + inQuotes(skeleton.bones[chain.target].name) +
             " is the target of one of its parents");
    add(skeleton.ikChains, std::move(chain));
  }

  void readSlot(const Json& record) {
    Skeleton::Slot slot;
    slot.name = textAt(record, "name");
    if (slot.name.empty() || find(skeleton.slots, slot.name) >= 0)
      refuse("a slot has no unique name: " + inQuotes(slot.name));
    slot.bone = find(skeleton.bones, valueAt(record, "bone"), "bone");
    if (auto& value = valueAt(record, "colour"); !value.is_null()) slot.colour = colour(value);
    skeleton.orders[0].push_back(int(skeleton.slots.size()));
    add(skeleton.slots, std::move(slot));
  }

  void readSkin(const std::string& skinName, const Json& skin) {
    int skinIndex = find(skeleton.skins, skinName);
    if (skinIndex < 0) {
      skinIndex = int(skeleton.skins.size());
      add(skeleton.skins, skinName);
    }
    if (!skin.is_object()) refuse("the skin " + inQuotes(skinName) + " is not a table");
    for (auto& [slotName, attachments] : skin.items()) {
      auto& slot = skeleton.slots[find(skeleton.slots, Json(slotName), "slot")];
      if (!attachments.is_object()) refuse("what the slot " + inQuotes(slotName) + " shows is not a table");
      for (auto& [name, record] : attachments.items()) {
        int nameIndex = find(slot.names, name);
        if (nameIndex < 0) {
          nameIndex = int(slot.names.size());
          add(slot.names, name);
        }
        auto picture = textAt(record, "picture");
        slot.attachments.push_back({picture.empty() ? name : picture, nameIndex, skinIndex,
                                    pose(record).matrix(), number(record, "width", 0),
                                    number(record, "height", 0)});
      }
    }
  }

  void readAnimation(const std::string& name, const Json& record) {
    Skeleton::Animation animation;
    animation.name = name;
    auto add = [&](Track::Kind kind, int index, const Json& keys) {
      if (keys.empty()) return;
      animation.tracks.push_back(readTrack(kind, index, keys));
      animation.duration = std::max(animation.duration, animation.tracks.back().keys.back().time);
    };
    for (auto& [bone, tracks] : table(record, "bones").items()) {
      int index = find(skeleton.bones, Json(bone), "bone");
      add(Track::x, index, list(tracks, "x"));
      add(Track::y, index, list(tracks, "y"));
      add(Track::rotation, index, list(tracks, "rotation"));
      add(Track::xScale, index, list(tracks, "xScale"));
      add(Track::yScale, index, list(tracks, "yScale"));
    }
    for (auto& [slot, tracks] : table(record, "slots").items()) {
      int index = find(skeleton.slots, Json(slot), "slot");
      add(Track::colour, index, list(tracks, "colour"));
      add(Track::attachment, index, list(tracks, "attachment"));
    }
    add(Track::order, 0, list(record, "order"));
    for (auto& key : list(record, "events")) {
      if (!key.is_array() || key.size() != 2) refuse("an event has to be a time and a name");
      find(events_, key[1], "event");
      animation.events.push_back({keyTime(key, animation.events), textOf(key[1])});
      animation.duration = std::max(animation.duration, animation.events.back().time);
    }
    skeleton.animations.push_back(std::move(animation));
  }

  template <class Keys>
  static double keyTime(const Json& key, const Keys& before) {
    double time = number(key[0]);
    if (time < 0 || (!before.empty() && time < before.back().time))
      refuse("its keys are not in the order of time");
    return time;
  }

  // A key is [time, value, curve]; the curve may be left out.
  Track readTrack(Track::Kind kind, int index, const Json& keys) {
    Track track{kind, index, {}};
    for (auto& record : keys) {
      if (!record.is_array() || record.size() < 2 || record.size() > 3)
        refuse("a key has to be a time and a value");
      Track::Key key;
      key.time = keyTime(record, track.keys);
      if (record.size() == 3) key.curve = readCurve(record[2]);
      if (kind == Track::colour) {
        Colour given = colour(record[1]);
        key.values = {given.r, given.g, given.b, given.a};
      } else if (kind == Track::attachment) {
        key.values = {record[1].is_null() ? -1.0
                                          : find(skeleton.slots[index].names, record[1], "attachment")};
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
    if (!record.is_array() || record.size() != 4) refuse("a curve has to be \"stepped\" or four numbers");
    // The curve must not go back in time.
    return {Curve::bezier, std::clamp(number(record[0]), 0.0, 1.0), number(record[1]),
            std::clamp(number(record[2]), 0.0, 1.0), number(record[3])};
  }

  int readOrder(const Json& names) {
    std::vector<int> order;
    if (names.is_array())
      for (auto& name : names) order.push_back(find(skeleton.slots, name, "slot"));
    if (!std::is_permutation(order.begin(), order.end(), skeleton.orders[0].begin(),
                             skeleton.orders[0].end()))
      refuse("an order has to name every slot exactly once");
    skeleton.orders.push_back(std::move(order));
    return int(skeleton.orders.size()) - 1;
  }

  std::vector<int> depths_;
  std::vector<std::string> events_;
};

}  // namespace

Matrix Pose::matrix() const { return Matrix::pose(x, y, rotation, xScale, yScale); }

double Curve::operator()(double part) const {
  if (kind == linear) return part;
  if (kind == stepped) return 0;
  // Find the point on the curve for this time by Newton's method, with bisection where that leaves the
  // bounds.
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

std::array<double, 4> Track::valuesAt(double time) const {
  auto next = std::find_if(keys.begin(), keys.end(), [=](const Key& key) { return key.time > time; });
  if (next == keys.begin()) return next->values;
  const Key& key = next[-1];
  if (next == keys.end() || key.curve.kind == Curve::stepped) return key.values;
  double part = key.curve((time - key.time) / (next->time - key.time));
  auto values = key.values;
  for (int i = 0; i < (kind == colour ? 4 : 1); ++i) values[i] += (next->values[i] - values[i]) * part;
  return values;
}

Skeleton readSkeleton(std::string_view json) { return std::move(Reader(json).skeleton); }

}  // namespace engine
