// The physics world, based on Box2D. It is simulated in fixed steps, and only while something moves.
#include "engine/moving/physics.h"

#include <box2d/box2d.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

#include "engine/stage/node.h"
#include "engine/time/time.h"
#include "engine/touch/touch.h"

namespace engine {
namespace {

constexpr double unitsPerMetre = 30;
constexpr Ms worldStep = 1000ms / 60.0;
constexpr float maxDistance = 1000;  // metres from the origin; beyond, bodies are put to sleep

// Box2D aborts the program on NaN and infinity, so they become 0.
float metres(double units) {
  return std::isfinite(units) ? float(std::clamp(units / unitsPerMetre, -1e5, 1e5)) : 0;
}
float radians(double degrees) { return std::isfinite(degrees) ? float(degrees * std::numbers::pi / 180) : 0; }
double degrees(float radians) { return radians * 180 / std::numbers::pi; }

struct BodyPose {
  double x = 0, y = 0, rotation = 0;
  bool operator==(const BodyPose&) const = default;
};
BodyPose poseOf(const Object& object) { return {object.x(), object.y(), object.rotation()}; }

struct Simulated {
  Object object;
  b2Body* body = nullptr;
  bool turns = true;
  bool keepsEnergy = false;           // loses no speed by friction, damping or bouncing
  BodyPose lastPose;                  // the object's last known pose
  BodyPose appPose, initialBodyPose;  // where the app last put the object: exactly, and as Box2D rounds it
  bool isDragged = false, isControlled = false;  // isControlled: by a finger or a transition

  BodyPose bodyPose() const {
    b2Vec2 position = body->GetPosition();
    return {position.x * unitsPerMetre, position.y * unitsPerMetre, degrees(body->GetAngle())};
  }
  void moveBodyToObject();
  void updateBody();
  void updateObject();
};

struct World {
  b2World box2d{{0, 0}};
  std::map<Node*, Simulated> simulated;
  bool started = false;
  Listener frameListener;
  Ms steppedTo{};
};
World& world() {
  static World& theWorld = *new World;
  return theWorld;
}

Simulated& simulatedBy(b2Body* body) { return *reinterpret_cast<Simulated*>(body->GetUserData().pointer); }

// Visits all bodies in an order that is the same on every run.
void forEach(const std::function<void(Simulated&)>& act) {
  for (b2Body* body = world().box2d.GetBodyList(); body; body = body->GetNext()) act(simulatedBy(body));
}

void wakeNeighbours(b2Body* body) {
  for (auto* touch = body->GetContactList(); touch; touch = touch->next) touch->other->SetAwake(true);
}

// Moves the body to the object.
void Simulated::moveBodyToObject() {
  lastPose = appPose = poseOf(object);
  body->SetTransform({metres(appPose.x), metres(appPose.y)}, radians(appPose.rotation));
  initialBodyPose = bodyPose();
}

// Moves the body if the app, a finger or a transition has moved the object.
void Simulated::updateBody() {
  Node& node = *object.node();
  bool hasMoved = object.x() != lastPose.x || object.y() != lastPose.y, wasControlled = isControlled;
  isDragged = hasCapturedTouch(object) && (isDragged || hasMoved);
  isControlled = isDragged || node.movers[int(Property::x)] || node.movers[int(Property::y)];
  if (poseOf(object) != lastPose) {
    moveBodyToObject();
    body->SetAwake(true);
    wakeNeighbours(body);
  }
  if (isControlled || wasControlled) {
    body->SetLinearVelocity({0, 0});
    body->SetAngularVelocity(0);
  }
}

// Moves the object to the body. If the body hasn't moved, the object keeps the exact values from the app.
void Simulated::updateObject() {
  if (isControlled || !body->IsAwake() || body->GetType() == b2_staticBody) return;
  Node& node = *object.node();
  BodyPose now = bodyPose();
  node.values[int(Property::x)] = appPose.x + (now.x - initialBodyPose.x);
  node.values[int(Property::y)] = appPose.y + (now.y - initialBodyPose.y);
  if (turns && !node.movers[int(Property::rotation)])
    node.values[int(Property::rotation)] = appPose.rotation + (now.rotation - initialBodyPose.rotation);
  lastPose = poseOf(object);
  node.changed();
  if (body->GetPosition().Length() > maxDistance) body->SetAwake(false);
}

// Keeps the total kinetic energy of bodies that lose no energy by friction, damping or bouncing. Box2D
// changes this total when several bodies collide at once, so `restore` corrects their speeds after the step.
// Does nothing if there is gravity.
class EnergyKeeper {
 public:
  EnergyKeeper() {
    if (world().box2d.GetGravity().LengthSquared() > 0) return;
    forEach([&](Simulated& simulated) {
      if (simulated.keepsEnergy && simulated.body->IsAwake())
        before_.emplace_back(simulated.body, energyOf(simulated.body));
    });
  }
  void restore() {
    double before = 0, after = 0;
    std::vector<b2Body*> touching;
    for (auto& [body, energy] : before_) {
      bool touches = false;
      for (auto* touch = body->GetContactList(); touch; touch = touch->next) {
        if (!touch->contact->IsTouching()) continue;
        touches = true;
        if (touch->other->GetType() != b2_staticBody && !simulatedBy(touch->other).keepsEnergy) return;
      }
      if (!touches) continue;
      touching.push_back(body);
      before += energy;
      after += energyOf(body);
    }
    if (before <= 0 || after <= 0) return;
    float back = float(std::sqrt(before / after));
    for (b2Body* body : touching) {
      body->SetLinearVelocity(back * body->GetLinearVelocity());
      body->SetAngularVelocity(back * body->GetAngularVelocity());
    }
  }

 private:
  static double energyOf(const b2Body* body) {
    double turn = body->GetAngularVelocity();
    return body->GetMass() * body->GetLinearVelocity().LengthSquared() + body->GetInertia() * turn * turn;
  }
  std::vector<std::pair<b2Body*, double>> before_;
};

void stepPhysics() {
  World& w = world();
  auto steps = std::lround((now() - w.steppedTo) / worldStep);
  if (steps <= 0) return;
  w.steppedTo += steps * worldStep;
  forEach([](Simulated& simulated) { simulated.updateBody(); });
  for (; steps > 0; --steps) {
    EnergyKeeper energy;
    w.box2d.Step(float(worldStep.count() / 1000), 8, 3);
    energy.restore();
  }
  bool moving = false;
  forEach([&](Simulated& simulated) {
    simulated.updateObject();
    moving |= simulated.body->IsAwake() && simulated.body->GetType() != b2_staticBody;
  });
  if (!moving) w.frameListener.remove();
}

void resume() {
  World& w = world();
  if (!w.started || w.frameListener || w.simulated.empty()) return;
  w.steppedTo = now();
  w.frameListener = everyFrame(stepPhysics);
}

// Returns the object's box relative to its position, before rotation.
Box unrotatedBox(const Object& object) {
  Box box;
  if (object.node()->isGroup) {
    Box drawn = object.bounds();
    std::tie(box.left, box.top) = object.fromCanvas(drawn.left, drawn.top);
    std::tie(box.right, box.bottom) = object.fromCanvas(drawn.right, drawn.bottom);
  } else {
    double left = -object.anchor().x * object.width(), top = -object.anchor().y * object.height();
    box = {left, top, left + object.width(), top + object.height()};
  }
  double x = object.xScale(), y = object.yScale();
  return {box.left * x, box.top * y, box.right * x, box.bottom * y};
}

void addFixture(b2Body* body, const Object& object, const Body& properties) {
  constexpr float thinnest = 0.02f;  // metres
  Box box = unrotatedBox(object);
  b2Vec2 centre{metres((box.left + box.right) / 2), metres((box.top + box.bottom) / 2)};
  b2CircleShape circle;
  b2PolygonShape polygon;
  b2FixtureDef fixture;
  if (properties.radius > 0) {
    circle.m_p = centre;
    circle.m_radius = std::max(thinnest, metres(properties.radius));
    fixture.shape = &circle;
  } else {
    polygon.SetAsBox(std::max(thinnest, metres(std::abs(box.width()) / 2)),
                     std::max(thinnest, metres(std::abs(box.height()) / 2)), centre, 0);
    fixture.shape = &polygon;
  }
  fixture.density = float(properties.density);
  if (properties.density <= 0) {  // a body without mass would pass through walls, so it gets 1 kg
    b2MassData mass;
    fixture.shape->ComputeMass(&mass, 1);
    fixture.density = 1 / mass.mass;
  }
  fixture.friction = float(properties.friction);
  fixture.restitution = float(properties.bounce);
  if (properties.bounce >= 1)
    fixture.restitutionThreshold = 0;  // otherwise slow bodies would stick to the wall
  fixture.filter.groupIndex = std::int16_t(properties.group);
  body->CreateFixture(&fixture);
}

}  // namespace

void startPhysics(double gravityX, double gravityY) {
  World& w = world();
  w.started = true;
  b2Vec2 gravity{float(gravityX), float(gravityY)};
  if (gravity != w.box2d.GetGravity()) forEach([](Simulated& simulated) { simulated.body->SetAwake(true); });
  w.box2d.SetGravity(gravity);
  resume();
}

void pausePhysics() {
  world().started = false;
  world().frameListener.remove();
}

void stopPhysics() {
  pausePhysics();
  while (!world().simulated.empty()) removeBody(world().simulated.begin()->second.object);
}

void addBody(const Object& object, Body properties) {
  if (!object.exists()) return;
  removeBody(object);
  World& w = world();
  Node* node = object.node();
  Simulated& simulated = w.simulated[node];
  simulated.object = object;
  simulated.turns = properties.turns;
  simulated.keepsEnergy = properties.bounce >= 1 && properties.friction <= 0 && properties.damping <= 0;

  b2BodyDef body;
  body.type = properties.still ? b2_staticBody : b2_dynamicBody;
  body.fixedRotation = !properties.turns;
  body.linearDamping = float(std::max(0.0, properties.damping));
  body.userData.pointer = reinterpret_cast<std::uintptr_t>(&simulated);
  simulated.body = w.box2d.CreateBody(&body);
  simulated.moveBodyToObject();
  addFixture(simulated.body, object, properties);

  if (!node->onChange) node->atRemoval.emplace_back([node] { removeBody(Object(node)); });
  node->onChange = resume;
  resume();
}

void removeBody(const Object& object) {
  World& w = world();
  auto found = w.simulated.find(object.node());
  if (found == w.simulated.end()) return;
  Object keepAlive = std::exchange(found->second.object, {});
  w.box2d.DestroyBody(found->second.body);  // wakes the bodies that touch it
  w.simulated.erase(found);
  resume();
}

bool hasBody(const Object& object) { return world().simulated.contains(object.node()); }

void setSpeed(const Object& object, Speed speed) {
  auto found = world().simulated.find(object.node());
  if (found == world().simulated.end()) return;
  found->second.body->SetLinearVelocity({metres(speed.x), metres(speed.y)});
  found->second.body->SetAngularVelocity(radians(speed.turn));
  resume();
}

Speed speed(const Object& object) {
  auto found = world().simulated.find(object.node());
  if (found == world().simulated.end()) return {};
  b2Vec2 velocity = found->second.body->GetLinearVelocity();
  return {velocity.x * unitsPerMetre, velocity.y * unitsPerMetre,
          degrees(found->second.body->GetAngularVelocity())};
}

}  // namespace engine
