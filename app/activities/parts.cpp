#include "app/activities/parts.h"

#include <algorithm>

#include "app/Log.h"
#include "app/main.h"

namespace app::activities {

void beginGame(Run& run) { run.begin(group()); }

// ---- Attributes of the book's effect ----

bool lacks(const Effect& effect, std::string_view names) {
  for (auto& name : split(names, " "))
    if (!effect.hasValueOrList(name)) {
      Log::show(effect["effectName"] + " can't start without " + name);
      return true;
    }
  return false;
}

std::optional<std::string> builtInName(std::string_view name) {
  if (!name.starts_with("res/")) return std::nullopt;
  return std::string(name.substr(4));
}

Path fileOf(const std::string& name, const std::string& appFolder, const std::string& bookFolder,
            const std::string& suffix) {
  if (auto builtIn = builtInName(name)) return sketchKit / (appFolder + *builtIn + suffix);
  return bookFile(bookFolder + name + suffix);
}

Sound soundOf(const std::string& name, const std::string& appFolder) {
  return name.empty() ? Sound() : loadSound(fileOf(name, appFolder, ""));
}

std::vector<std::string> splitList(std::string_view text, std::size_t minLength, std::size_t maxLength) {
  std::vector<std::string> found;
  for (std::size_t end; (end = text.find(';')) != text.npos; text.remove_prefix(end + 1))
    found.emplace_back(text.substr(0, end));
  const std::size_t lastLength = characters(text).size();
  if (found.empty() ? lastLength > 0 : lastLength >= minLength && lastLength <= maxLength)
    found.emplace_back(text);
  return found;
}

// ---- Pictures and animations ----

void showBackground(Run& run, const Path& file, std::optional<double> x, std::optional<double> y) {
  run.add(picture(file)).at(x.value_or(centreX), y.value_or(centreY));
}

void showGameBackground(Run& run, const Effect& effect, const std::string& defaultName) {
  if (!effect["bgImg"].empty()) return showBackground(run, effectFile(effect["bgImg"]));
  showBackground(run, sketchKit / ("grounds/" + defaultName + ".jpg"));
}

void addPaper(Run& run, double x, double y, double width, double height) {
  run.add(roundedRectangle(width, height, 14)).at(x + 1, y + 3).fill(black).alpha(0.18);
  run.add(roundedRectangle(width, height, 14)).at(x, y).fill(Colour{1, 0.99, 0.95});
}

std::optional<Path> gamePicture(const Effect& effect) {
  if (effect["pngName"].empty()) {
    print("OOPS.... imgName is nil.");
    return {};
  }
  const Path file = effectFile(effect["pngName"]);
  if (isReadablePicture(file)) return file;
  print("Not able to find image.");
  return {};
}

Object fittedPicture(const Path& file) {
  auto shown = picture(file).at(centreX, pictureY);
  return shown.scale(std::min(750 / shown.width(), 450 / shown.height()));
}

Object filteredPicture(const Path& file) {
  constexpr Colour sketchbook{1, 0.98, 0.9}, clay{0.84, 0.95, 1};
  return random(0, 1)
             ? fittedPicture(file).filter(Filter::edges, -1).tint(sketchbook)
             : fittedPicture(file).filter(Filter::emboss, 0.2).filter(Filter::darken, 1.12).tint(clay);
}

Text textWithin(const std::string& words, TextStyle style, double width, double height) {
  constexpr double minSize = 8;
  for (auto& word : split(words, " "))
    while (style.size > minSize && measure(word, style).width > width) --style.size;
  style.width = width;
  style.align = Align::centre;
  return text(words, shrinkToFit(words, style, height));
}

Move animateScale(const Object& object, Scale from, Scale to, Ms time, std::function<void()> then) {
  object.scale(from.x, from.y);
  return move(object, {.xScale = to.x, .yScale = to.y}, time, {.then = std::move(then)});
}

void pulse(const Object& object, double scale, Ms time) {
  move(object.scale(1), {.xScale = scale, .yScale = scale}, time, {.easing = thereAndBack});
}

void onTouchUp(const Object& object, std::function<void(const Touch&)> act) {
  object.onTouch([act = std::move(act)](const Touch& touch) {
    if (touch.began()) return touch.capture();
    if (!touch.ended() || !touch.isCaptured()) return;
    touch.release();
    if (touch.phase == Phase::ended) act(touch);
  });
}

void playOnPress(Run& run, const Object& picture, const Sound& sound) {
  picture.onPress([&run, sound] { run.playWithPriority(sound); });
}

void buildBox(Run& run, std::initializer_list<Wall> walls) {
  startPhysics(0, 0);
  run.atEnd(stopPhysics);
  for (auto& wall : walls) {
    auto bar = run.add(rectangle(wall.width, wall.height)).at(wall.x, wall.y).alpha(0);
    addBody(bar, {.still = true, .friction = 0, .bounce = 1});
  }
}

void bounce(const Object& object, double radius) {
  object.at(random(200, 900), centreY + 100);
  addBody(object, {.radius = radius, .density = 0, .friction = 0, .bounce = 1});
  const int direction = random(0, 1) ? 1 : -1;
  setSpeed(object, {double(direction * random(50, 100)), double(direction * random(50, 100))});
}

void flyTo(const Object& object, double x, double y, Scale scale) {
  removeBody(object);
  move(object, {.x = x, .y = y, .xScale = scale.x, .yScale = scale.y});
}

void rainStars(StarRain rain) {
  every(30ms, rain.stars, [=](int) {
    auto star = picture(sketchKit / ("star" + std::to_string(random(1, 4)) + ".png"))
                    .at(random(rain.left, rain.right), -50);
    To to{.y = 700, .alpha = 0};
    if (rain.turns) to.rotation = random(360, 800);
    move(star, to, Ms(random(1800, 2300)), {.then = [=] { star.remove(); }});
  });
}

void cheer(Run& run) {
  run.after(700ms, [&run] { run.playWithPriority(sketchKit / "sounds/great.mp3"); });
  run.after(1200ms, [&run] {
    run.play(sketchKit / "sounds/clapping.mp3");
    rainStars();
  });
}

}  // namespace app::activities
