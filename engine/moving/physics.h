// One world of bodies that fall, bounce and push each other. A body carries its object along: it writes x, y
// and rotation, so bodies that should meet stand in the same group, or all on the stage.
//
//   startPhysics(0, 0);
//   addBody(rectangle(5, canvasHeight).at(100, centreY), {.still = true, .friction = 0, .bounce = 1});
//   addBody(balloon, {.radius = 50, .density = 0, .friction = 0, .bounce = 1});
//   setSpeed(balloon, {70, -50});
#pragma once

#include "engine/stage/object.h"

namespace engine {

// Gravity in metres a second squared, 30 units to the metre. (0, 0): things float. Called again it changes
// the gravity.
void startPhysics(double gravityX = 0, double gravityY = 9.8);
void pausePhysics();  // until startPhysics; the bodies stay
void stopPhysics();   // the bodies are gone, the objects stay

struct Body {
  double radius = 0;                    // a circle; 0: a box of the object's size
  bool still = false;                   // a wall: others bounce off it
  double density = 1;                   // 0: light, but it moves all the same
  double friction = 0.3, bounce = 0.2;  // with bounce 1 and no friction nothing loses speed
  double damping = 0;                   // slows down by itself
  int group = 0;                        // bodies of the same negative group pass through each other
  bool turns = true;
};

// The object's place stays the app's: setting it takes the body along, and while a finger drags the object or
// a transition moves it, the body follows, pushes others aside, and then goes on from rest.
void addBody(const Object& object, Body body = {});  // replaces the one that it had
void removeBody(const Object& object);               // the object stays; without a body nothing happens
bool hasBody(const Object& object);

struct Speed {
  double x = 0, y = 0;  // units a second
  double turn = 0;      // degrees a second, clockwise
};
void setSpeed(const Object& object, Speed speed);
Speed speed(const Object& object);

}  // namespace engine
