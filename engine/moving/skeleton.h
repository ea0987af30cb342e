// The checked content of a character's file, with indices instead of names. The README describes the fields.
#pragma once

#include <array>

#include "engine/stage/painter.h"

namespace engine {

struct Pose {  // relative to the parent bone; the rotation is in degrees, clockwise
  double x = 0, y = 0, rotation = 0, xScale = 1, yScale = 1;
  Matrix matrix() const;
};

// How a value changes from one key to the next. `part`: how much of the time between the two keys has passed,
// from 0 to 1. Returns how much of the change is done by then: 0 is the first key's value, 1 the second
// one's.
struct Curve {
  enum Kind { linear, stepped, bezier } kind = linear;
  double x1 = 0, y1 = 0, x2 = 1, y2 = 1;
  double operator()(double part) const;
};

struct Track {
  enum Kind { x, y, rotation, xScale, yScale, colour, attachment, order } kind = x;
  int index = 0;  // the bone or slot that the track changes
  struct Key {
    double time = 0;
    std::array<double, 4> values{};  // a colour's channels; other tracks use only the first value
    Curve curve;
  };
  std::vector<Key> keys;  // at least one, sorted by time
  std::array<double, 4> valuesAt(double time) const;
};

struct Skeleton {
  struct Bone {
    std::string name;
    int parent = -1;  // the index of the parent, which is always lower; -1: none
    double length = 0;
    Pose pose;
  };

  // Inverse kinematics: one or two bones that rotate so that the end of the last one reaches for a target
  // bone.
  struct IkChain {
    std::vector<int> bones;
    int target = 0;
    double bend = 1, strength = 1;
    std::vector<int> moved;  // `bones` and all their descendants, parents first
  };

  struct Attachment {
    std::string picture;
    int nameIndex = 0, skinIndex = 0;
    Matrix transform;
    double width = 0, height = 0;  // 0: the picture's own
  };
  struct Slot {
    std::string name;
    int bone = 0;
    int shown = -1;  // an index in `names`; -1: nothing
    Colour colour;
    std::vector<std::string> names;
    std::vector<Attachment> attachments;
  };

  struct Event {
    double time = 0;
    std::string name;
  };
  struct Animation {
    std::string name;
    double duration = 0;
    std::vector<Track> tracks;
    std::vector<Event> events;
  };

  std::vector<Bone> bones;
  std::vector<IkChain> ikChains;
  std::vector<Slot> slots;
  std::vector<std::string> skins;  // the first is "default"
  // The orders in which the slots can be drawn, each from back to front. The first is the default.
  std::vector<std::vector<int>> orders;
  std::vector<Animation> animations;
};

// Throws an exception with a readable message if the text is damaged.
Skeleton readSkeleton(std::string_view json);

}  // namespace engine
