// Runs a learning activity on an empty page:
//   Game game(R"(<effect effectName="Trace" drawType="capital" pngName="res/A"/>)");
#pragma once

#include <algorithm>

#include "app/Reader/iBookEffects.h"
#include "app/modules.h"
#include "app/start.h"
#include "engine/paint/surface.h"
#include "tests/app/sounds.h"
#include "tests/support/app.h"

using Package = std::map<std::string, engine::Bytes>;

struct Game : App {
  explicit Game(const std::string& effect, const Package& book = {})
      : App({.script = [=] { openPage(book); }}) {
    emptyPageObjects = findAll().size();
    start(effect);
  }

  void start(const std::string& effect) {
    name = (*engine::parseXml(effect))["effectName"];
    run(
        [](const std::string& effect) {
          app::Reader::iBookEffects::initialize(app::Reader::frameEffect(*engine::parseXml(effect)));
        },
        effect);
  }
  void stop() {  // as when the page is turned
    run([](const std::string& name) { app::Reader::iBookEffects::stop(name); }, name);
  }

  Texts sounds() { return soundsIn(*this); }
  bool plays(const std::string& sound) {
    auto now = sounds();
    return std::ranges::count(now, sound) > 0;
  }
  // Returns the sounds that start within this time, in their order.
  Texts listen(engine::Ms time) {
    Texts heard, before = sounds();
    for (engine::Ms passed{0}; passed < time; passed += engine::Ms(50)) {
      advance(engine::Ms(50));
      auto now = sounds();
      for (auto& sound : now)
        if (!std::ranges::count(before, sound)) heard.push_back(sound);
      before = now;
    }
    return heard;
  }
  unsigned colourAt(double x, double y) {  // 0xrrggbb
    return run(
        [](double x, double y) {
          auto screen = engine::screenPixels(1);
          auto pixel = screen.rgba[std::size_t(y) * screen.width + std::size_t(x)];
          return (pixel & 255) << 16 | (pixel & 0xff00) | (pixel >> 16 & 255);
        },
        x, y);
  }

  std::string name;
  std::size_t emptyPageObjects;  // the number of objects on the page before the game starts

 private:
  static void openPage(const Package& book) {
    app::startApp();
    auto modules = app::allModules();
    modules.push_back({.path = "page", .create = [] {}});
    engine::setModules(modules);
    engine::goTo("page");
    app::folderName = "Tales";
    for (auto& [file, bytes] : book)
      if (!engine::writeFile(engine::caches / ("Tales/" + file), bytes))
        throw std::runtime_error("not written");
  }
};
