#include "engine/moving/physics.h"

#include <cmath>

#include "engine/stage/node.h"
#include "engine/touch/touch.h"

using namespace engine;

namespace {

class Physics : public testing::Test {
 protected:
  void TearDown() override {
    stopPhysics();
    while (stage().highest) stage().highest->remove();
  }
  static void advance(Ms time) {
    for (int frames = int(time / 1s * 60 + 0.5); frames > 0; --frames) runFrame(1000ms / 60.0);
  }
  static Object wall(double x, double y, double width, double height, Body how = {}) {
    how.still = true;
    Object wall = rectangle(width, height).at(x, y);
    addBody(wall, how);
    return wall;
  }
};

// A room without gravity or loss of speed, simulated for a minute with several random starts.
TEST_F(Physics, BouncingBalloonsKeepTheirEnergy) {
  constexpr Body full{.density = 0, .friction = 0, .bounce = 1};
  for (unsigned seed = 0; seed < 5; ++seed) {
    seedRandom(seed);
    startPhysics(0, 0);
    wall(520, 170, 834, 5, full);
    wall(520, 679, 834, 5, full);
    wall(100, 342, 5, 684, full);
    wall(939, 342, 5, 684, full);
    std::vector<Object> balloons;
    for (int i = 0; i < 10; ++i) {
      // Some overlap each other or the right wall at the start.
      balloons.push_back(circle(50).at(random(200, 900), 442));
      Body round = full;
      round.radius = 50;
      addBody(balloons.back(), round);
      int sign = random(0, 1) ? 1 : -1;
      setSpeed(balloons.back(), {.x = double(sign * random(50, 100)), .y = double(sign * random(50, 100))});
    }
    auto energy = [&] {
      double all = 0;
      for (auto& balloon : balloons) all += std::pow(speed(balloon).x, 2) + std::pow(speed(balloon).y, 2);
      return all;
    };
    double atFirst = energy();
    int turned = 0;
    for (int second = 0; second < 60; ++second) {
      auto before = speed(balloons[0]);
      advance(1s);
      turned += speed(balloons[0]).x != before.x;
    }
    EXPECT_NEAR(energy() / atFirst, 1, 0.01) << "seed " << seed;
    EXPECT_GT(turned, 3) << "it has collided";
    for (auto& balloon : balloons) {
      EXPECT_TRUE(balloon.x() > 145 && balloon.x() < 894) << "seed " << seed << ": " << balloon.x();
      EXPECT_TRUE(balloon.y() > 215 && balloon.y() < 634) << "seed " << seed << ": " << balloon.y();
    }
    TearDown();
  }
}

TEST_F(Physics, ObjectsFallAndComeToRest) {
  startPhysics();
  Object floor = wall(500, 600, 1000, 20);
  Object box = rectangle(100, 40).at(500, 200).anchor(topLeft);
  Object bystander = circle(20).at(123.456, 570);
  addBody(box);
  addBody(bystander, {.radius = 20});
  advance(500ms);
  EXPECT_NEAR(box.y(), 200 + 0.5 * 9.8 * 30 * 0.25, 5);
  advance(10s);
  EXPECT_NEAR(box.y(), 550, 1) << "it lies on the floor by its box, not by its anchor";
  EXPECT_EQ(bystander.x(), 123.456) << "an object that doesn't move keeps its exact values";
  EXPECT_EQ(timeUntilDue(), std::nullopt);

  floor.y(650);  // the objects on it fall again
  advance(10s);
  EXPECT_NEAR(box.y(), 600, 1);
  EXPECT_EQ(timeUntilDue(), std::nullopt);

  box.remove();
  EXPECT_FALSE(hasBody(box));
  floor.remove();
  advance(500ms);
  EXPECT_GT(bystander.y(), 640);
  stopPhysics();
  double y = bystander.y();
  advance(500ms);
  EXPECT_EQ(bystander.y(), y);
  EXPECT_EQ(timeUntilDue(), std::nullopt);
}

TEST_F(Physics, BodiesKeepTheirSpeedUnlessDamped) {
  startPhysics(0, 0);
  Object free = circle(10).at(100, 100), slowed = circle(10).at(100, 200),
         upright = rectangle(10, 10).at(100, 300);
  addBody(free, {.radius = 10, .group = -2});
  addBody(slowed, {.radius = 10, .damping = 6});
  addBody(upright, {.turns = false});
  for (auto& object : {free, slowed, upright}) setSpeed(object, {.x = 300, .turn = 90});
  Object inItsWay = circle(50).at(250, 100);
  addBody(inItsWay, {.radius = 50, .group = -2});
  advance(1s);
  EXPECT_NEAR(free.x(), 400, 0.5);
  EXPECT_NEAR(free.rotation(), 90, 0.5);
  EXPECT_NEAR(slowed.x(), 100 + 300 / 6.0, 3);
  EXPECT_EQ(upright.rotation(), 0);
  EXPECT_EQ(inItsWay.x(), 250);
}

TEST_F(Physics, BodiesFollowMovedObjects) {
  startPhysics(0, 9.8);
  Object ball = circle(20).at(100, 100);
  addBody(ball, {.radius = 20});
  move(ball, {.x = 500}, 1s);
  advance(500ms);
  EXPECT_NEAR(ball.x(), 300, 10);
  EXPECT_EQ(ball.y(), 100) << "it doesn't fall out of the transition";
  advance(600ms);
  EXPECT_EQ(ball.x(), 500);
  EXPECT_GT(ball.y(), 100) << "now it falls";

  ball.onTouch([](const Touch& touch) {
    if (touch.began()) touch.capture();
    if (touch.moved())
      touch.target.node()->set(Property::x, touch.x), touch.target.node()->set(Property::y, touch.y);
  });
  Object neighbour = circle(20).at(700, 300);
  addBody(neighbour, {.radius = 20});
  startPhysics(0, 0);
  touchEvent(1, Phase::began, ball.x(), ball.y());
  startPhysics(0, 9.8);
  setSpeed(neighbour, {});
  touchEvent(1, Phase::moved, 670, 310);
  advance(1s);
  EXPECT_EQ(ball.x(), 670) << "it stays under the finger";
  EXPECT_EQ(ball.y(), 310);
  EXPECT_GT(neighbour.x(), 705) << "and has pushed the other aside";
  touchEvent(1, Phase::ended, 670, 310);
  advance(1s);
  EXPECT_NEAR(ball.y(), 310 + 0.5 * 9.8 * 30, 10);
  ball.at(10, 20);
  setSpeed(ball, {});
  advance(17ms);
  EXPECT_NEAR(ball.x(), 10, 0.01);
}

}  // namespace
