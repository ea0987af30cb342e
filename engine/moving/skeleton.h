// What a character's file says, checked, with numbers in place of names. Its fields stand in the README.
#pragma once

#include <array>

#include "engine/stage/painter.h"

namespace engine {

struct Pose {  // against the parent; degrees, clockwise
  double x = 0, y = 0, rotation = 0, xScale = 1, yScale = 1;
  Matrix matrix() const;
};

// How far a value has gone on its way to the next key, at a part (0 to 1) of the time between them.
struct Curve {
  enum Kind { linear, stepped, bezier } kind = linear;
  double x1 = 0, y1 = 0, x2 = 1, y2 = 1;
  double operator()(double part) const;
};

struct Track {
  enum Kind { x, y, rotation, xScale, yScale, colour, attachment, order } kind = x;
  int of = 0;  // the bone, or the slot
  struct Key {
    double time = 0;
    std::array<double, 4> values{};  // a colour's channels; else only the first: names and orders by number
    Curve curve;
  };
  std::vector<Key> keys;  // at least one, by time
  std::array<double, 4> at(double time) const;
};

struct Skeleton {
  struct Bone {
    std::string name;
    int parent = -1;  // stands before it
    double length = 0;
    Pose pose;
  };

  // One or two bones that turn so that the last one's end reaches for a bone.
  struct Reach {
    std::vector<int> bones;
    int target = 0;
    double bend = 1, strength = 1;
    std::vector<int> moved;  // what they carry, themselves included, parents first
  };

  struct Attachment {
    std::string picture;
    int name = 0, skin = 0;
    Matrix place;
    double width = 0, height = 0;  // 0: the picture's own
  };
  struct Slot {
    std::string name;
    int bone = 0;
    int shown = -1;  // the number of a name; -1: nothing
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
  std::vector<Reach> reaches;
  std::vector<Slot> slots;
  std::vector<std::string> skins;        // the first is "default"
  std::vector<std::vector<int>> orders;  // of the slots, from the back to the front; the first is their own
  std::vector<Animation> animations;
};

// Throws with a plain message when the text is damaged.
Skeleton readSkeleton(std::string_view json);

}  // namespace engine
