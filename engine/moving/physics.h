// One world of bodies that fall, bounce and push each other. A body carries its object along.
#pragma once

#include "engine/stage/object.h"

namespace engine {

// Gravity in metres a second squared, 30 units to the metre. (0, 0): things float.
void startPhysics(double gravityX = 0, double gravityY = 9.8);
void stopPhysics();   // the world stands still and its bodies are gone; the objects stay
void pausePhysics();  // startPhysics goes on with the same bodies

struct Body {
  double radius = 0;                    // a circle; 0: a box of the object's drawn size
  bool still = false;                   // a wall: others bounce off it
  double density = 1;                   // 0 moves all the same
  double friction = 0.3, bounce = 0.2;  // with bounce 1 and no friction nothing loses speed
  double damping = 0;                   // slows down by itself
  int group = 0;                        // bodies of the same negative group pass through each other
  bool turns = true;
};
void addBody(const Object& object, Body body = {});
void removeBody(const Object& object);  // the object stays
bool hasBody(const Object& object);

struct Speed {  // units a second
  double x = 0, y = 0;
};
void setSpeed(const Object& object, Speed speed);
Speed speed(const Object& object);

}  // namespace engine
