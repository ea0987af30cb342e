// Physics: bodies that fall, bounce and push each other. A body moves its object by setting x, y and
// rotation. These are relative to the parent, so bodies that collide must have the same parent.
//
//   startPhysics(0, 0);
//   addBody(rectangle(5, canvasHeight).at(100, centreY), {.still = true, .friction = 0, .bounce = 1});
//   addBody(balloon, {.radius = 50, .density = 0, .friction = 0, .bounce = 1});
//   setSpeed(balloon, {70, -50});
#pragma once

#include "engine/stage/object.h"

namespace engine {

// Starts the simulation, or changes its gravity. Gravity is in metres per second squared, with 30 units per
// metre; with (0, 0) objects float.
void startPhysics(double gravityX = 0, double gravityY = 9.8);
void pausePhysics();  // until startPhysics; the bodies stay
void stopPhysics();   // removes the bodies, but not the objects

struct Body {
  double radius = 0;                    // a circle; 0: a box of the object's size
  bool still = false;                   // doesn't move, like a wall: others bounce off it
  double density = 1;                   // kg per square metre; 0: the body weighs 1 kg at any size
  double friction = 0.3, bounce = 0.2;  // with bounce 1 and friction 0 no speed is lost
  double damping = 0;                   // slows it down over time
  int group = 0;                        // bodies of the same negative group pass through each other
  bool turns = true;
};

// Adds a body to an object. The app can still move the object: the body follows. While a finger drags the
// object or a transition moves it, the body also pushes others aside. After that it starts from rest.
void addBody(const Object& object, Body body = {});  // replaces its earlier body
void removeBody(const Object& object);               // keeps the object; does nothing if it has no body
bool hasBody(const Object& object);

struct Speed {
  double x = 0, y = 0;  // units per second
  double turn = 0;      // degrees per second, clockwise
};
void setSpeed(const Object& object, Speed speed);
Speed speed(const Object& object);

}  // namespace engine
