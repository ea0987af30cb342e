// The physics world, on Box2D. It passes in fixed steps, and only while something in it moves.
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
constexpr float farAway = 1000;  // metres: what fell that far from the stage needs no more steps

// Box2D ends the program when it meets a number that is none.
float metres(double units) {
  return std::isfinite(units) ? float(std::clamp(units / unitsPerMetre, -1e5, 1e5)) : 0;
}
float radians(double degrees) { return std::isfinite(degrees) ? float(degrees * std::numbers::pi / 180) : 0; }
double degrees(float radians) { return radians * 180 / std::numbers::pi; }

struct Place {
  double x = 0, y = 0, rotation = 0;
  bool operator==(const Place&) const = default;
};
Place placeOf(const Object& object) { return {object.x(), object.y(), object.rotation()}; }

struct Carried {
  Object object;
  b2Body* body = nullptr;
  bool turns = true, keepsEnergy = false;
  Place seen;                         // where the object last stood
  Place given, told;                  // where the app last put it, and what the body made of that
  bool dragged = false, led = false;  // led: by a finger or a transition

  Place bodyPlace() const {
    b2Vec2 at = body->GetPosition();
    return {at.x * unitsPerMetre, at.y * unitsPerMetre, degrees(body->GetAngle())};
  }
  void place();
  void follow();
  void carry();
};

struct World {
  b2World box2d{{0, 0}};
  std::map<Node*, Carried> carried;
  bool started = false;
  Listener frames;
  Ms passed{};
};
World& world() {
  static World& theWorld = *new World;
  return theWorld;
}

Carried& carriedBy(b2Body* body) { return *reinterpret_cast<Carried*>(body->GetUserData().pointer); }

// In an order that is the same on every run.
void forAll(const std::function<void(Carried&)>& act) {
  for (b2Body* body = world().box2d.GetBodyList(); body; body = body->GetNext()) act(carriedBy(body));
}

void wakeNeighbours(b2Body* body) {
  for (auto* touch = body->GetContactList(); touch; touch = touch->next) touch->other->SetAwake(true);
}

// Puts the body where the object is.
void Carried::place() {
  seen = given = placeOf(object);
  body->SetTransform({metres(given.x), metres(given.y)}, radians(given.rotation));
  told = bodyPlace();
}

// The body goes where the app, a finger or a transition has put the object.
void Carried::follow() {
  Node& node = *object.node();
  bool placed = object.x() != seen.x || object.y() != seen.y, wasLed = led;
  dragged = isHeld(object) && (dragged || placed);
  led = dragged || node.movers[int(Which::x)] || node.movers[int(Which::y)];
  if (placeOf(object) != seen) {
    place();
    body->SetAwake(true);
    wakeNeighbours(body);
  }
  if (led || wasLed) {
    body->SetLinearVelocity({0, 0});
    body->SetAngularVelocity(0);
  }
}

// The object goes where the body is. One that hasn't moved keeps the very numbers that the app gave it.
void Carried::carry() {
  if (led || !body->IsAwake() || body->GetType() == b2_staticBody) return;
  Node& node = *object.node();
  Place now = bodyPlace();
  node.values[int(Which::x)] = given.x + (now.x - told.x);
  node.values[int(Which::y)] = given.y + (now.y - told.y);
  if (turns && !node.movers[int(Which::rotation)])
    node.values[int(Which::rotation)] = given.rotation + (now.rotation - told.rotation);
  seen = placeOf(object);
  node.changed();
  if (body->GetPosition().Length() > farAway) body->SetAwake(false);
}

// Where several bodies meet at once, Box2D gives them more or less speed than they had. Those that lose none
// by friction or in a bounce get back exactly what they brought along.
class Energy {
 public:
  Energy() {
    if (world().box2d.GetGravity().LengthSquared() > 0) return;
    forAll([&](Carried& carried) {
      if (carried.keepsEnergy && carried.body->IsAwake())
        before_.emplace_back(carried.body, of(carried.body));
    });
  }
  void restore() {
    double before = 0, after = 0;
    std::vector<b2Body*> met;
    for (auto& [body, energy] : before_) {
      bool touches = false;
      for (auto* touch = body->GetContactList(); touch; touch = touch->next) {
        if (!touch->contact->IsTouching()) continue;
        touches = true;
        if (touch->other->GetType() != b2_staticBody && !carriedBy(touch->other).keepsEnergy) return;
      }
      if (!touches) continue;
      met.push_back(body);
      before += energy;
      after += of(body);
    }
    if (before <= 0 || after <= 0) return;
    float back = float(std::sqrt(before / after));
    for (b2Body* body : met) {
      body->SetLinearVelocity(back * body->GetLinearVelocity());
      body->SetAngularVelocity(back * body->GetAngularVelocity());
    }
  }

 private:
  static double of(const b2Body* body) {
    double turn = body->GetAngularVelocity();
    return body->GetMass() * body->GetLinearVelocity().LengthSquared() + body->GetInertia() * turn * turn;
  }
  std::vector<std::pair<b2Body*, double>> before_;
};

void passPhysics() {
  World& w = world();
  auto steps = std::lround((now() - w.passed) / worldStep);
  if (steps <= 0) return;
  w.passed += steps * worldStep;
  forAll([](Carried& carried) { carried.follow(); });
  for (; steps > 0; --steps) {
    Energy energy;
    w.box2d.Step(float(worldStep.count() / 1000), 8, 3);
    energy.restore();
  }
  bool moving = false;
  forAll([&](Carried& carried) {
    carried.carry();
    moving |= carried.body->IsAwake() && carried.body->GetType() != b2_staticBody;
  });
  if (!moving) w.frames.remove();
}

void wake() {
  World& w = world();
  if (!w.started || w.frames || w.carried.empty()) return;
  w.passed = now();
  w.frames = everyFrame(passPhysics);
}

// Where the object's box lies around its place, before it is turned.
Box boxAround(const Object& object) {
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

void addFixture(b2Body* body, const Object& object, const Body& how) {
  constexpr float thinnest = 0.02f;  // metres
  Box box = boxAround(object);
  b2Vec2 centre{metres((box.left + box.right) / 2), metres((box.top + box.bottom) / 2)};
  b2CircleShape circle;
  b2PolygonShape polygon;
  b2FixtureDef fixture;
  if (how.radius > 0) {
    circle.m_p = centre;
    circle.m_radius = std::max(thinnest, metres(how.radius));
    fixture.shape = &circle;
  } else {
    polygon.SetAsBox(std::max(thinnest, metres(std::abs(box.width()) / 2)),
                     std::max(thinnest, metres(std::abs(box.height()) / 2)), centre, 0);
    fixture.shape = &polygon;
  }
  fixture.density = float(how.density);
  if (how.density <= 0) {  // a body without any mass would fly through the walls: this one weighs a kilogram
    b2MassData mass;
    fixture.shape->ComputeMass(&mass, 1);
    fixture.density = 1 / mass.mass;
  }
  fixture.friction = float(how.friction);
  fixture.restitution = float(how.bounce);
  if (how.bounce >= 1) fixture.restitutionThreshold = 0;  // else slow ones would stay at the wall
  fixture.filter.groupIndex = std::int16_t(how.group);
  body->CreateFixture(&fixture);
}

}  // namespace

void startPhysics(double gravityX, double gravityY) {
  World& w = world();
  w.started = true;
  b2Vec2 gravity{float(gravityX), float(gravityY)};
  if (gravity != w.box2d.GetGravity()) forAll([](Carried& carried) { carried.body->SetAwake(true); });
  w.box2d.SetGravity(gravity);
  wake();
}

void pausePhysics() {
  world().started = false;
  world().frames.remove();
}

void stopPhysics() {
  pausePhysics();
  while (!world().carried.empty()) removeBody(world().carried.begin()->second.object);
}

void addBody(const Object& object, Body how) {
  if (!object.exists()) return;
  removeBody(object);
  World& w = world();
  Node* node = object.node();
  Carried& carried = w.carried[node];
  carried.object = object;
  carried.turns = how.turns;
  carried.keepsEnergy = how.bounce >= 1 && how.friction <= 0 && how.damping <= 0;

  b2BodyDef body;
  body.type = how.still ? b2_staticBody : b2_dynamicBody;
  body.fixedRotation = !how.turns;
  body.linearDamping = float(std::max(0.0, how.damping));
  body.userData.pointer = reinterpret_cast<std::uintptr_t>(&carried);
  carried.body = w.box2d.CreateBody(&body);
  carried.place();
  addFixture(carried.body, object, how);

  if (!node->onChange) node->atRemoval.emplace_back([node] { removeBody(Object(node)); });
  node->onChange = wake;
  wake();
}

void removeBody(const Object& object) {
  World& w = world();
  auto found = w.carried.find(object.node());
  if (found == w.carried.end()) return;
  Object kept = std::exchange(found->second.object, {});
  w.box2d.DestroyBody(found->second.body);  // wakes what lay on it
  w.carried.erase(found);
  wake();
}

bool hasBody(const Object& object) { return world().carried.contains(object.node()); }

void setSpeed(const Object& object, Speed speed) {
  auto found = world().carried.find(object.node());
  if (found == world().carried.end()) return;
  found->second.body->SetLinearVelocity({metres(speed.x), metres(speed.y)});
  found->second.body->SetAngularVelocity(radians(speed.turn));
  wake();
}

Speed speed(const Object& object) {
  auto found = world().carried.find(object.node());
  if (found == world().carried.end()) return {};
  b2Vec2 velocity = found->second.body->GetLinearVelocity();
  return {velocity.x * unitsPerMetre, velocity.y * unitsPerMetre,
          degrees(found->second.body->GetAngularVelocity())};
}

}  // namespace engine
