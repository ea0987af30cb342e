// Tests with characters made of rectangles, which show where each bone moves its picture.
#include "engine/moving/character.h"

#include <filesystem>

#include "engine/stage/node.h"
#include "tests/support/folder.h"

using namespace engine;

namespace {

// An arm of two bones (100 and 80 long) on a body, whose hand can be open or a fist.
const char* arm = R"({
  "skeleton": {"name": "arm"},
  "bones": [
    {"name": "body", "y": -50},
    {"name": "upper", "parent": "body", "length": 100},
    {"name": "lower", "parent": "upper", "x": 100, "length": 80},
    {"name": "aim", "x": 40, "y": 30}
  ],
  "slots": [
    {"name": "sleeve", "bone": "upper", "attachment": "sleeve"},
    {"name": "hand", "bone": "lower", "attachment": "open", "colour": "#ff0000"}
  ],
  "skins": {
    "default": {
      "sleeve": {"sleeve": {"x": 50, "width": 100, "height": 20}},
      "hand": {"open": {"x": 80}, "fist": {"x": 80}}
    },
    "winter": {"hand": {"open": {"picture": "glove", "x": 80}}}
  },
  "events": ["clap"],
  "animations": {
    "wave": {
      "bones": {
        "body": {"x": [[0, 0], [1, 100]], "xScale": [[0, 1], [1, 3]]},
        "lower": {"rotation": [[0, 0, "stepped"], [0.5, 90, [0.5, 0, 0.5, 1]], [1, 0]]}
      },
      "slots": {"hand": {"attachment": [[0, "open"], [0.5, "fist"], [0.75, null]],
                         "colour": [[0, "#ff0000"], [1, "#0000ff00"]]}},
      "order": [[0.5, ["hand", "sleeve"]]],
      "events": [[0, "clap"], [0.5, "clap"]]
    },
    "rest": {"bones": {"body": {"y": [[0, 200]]}}}
  }
})";

class CharacterTest : public testing::Test {
 protected:
  Character make(Json file, Mixing mixing = {}) {
    return character(
        file.dump(),
        [this](const std::string& name) {
          asked.push_back(name);
          return name == "missing" ? Object() : rectangle(10, 10).name(name);
        },
        mixing);
  }
  Character make() { return make(Json::parse(arm)); }

  // Returns the visible parts from the back to the front: "sleeve 50,-50 open 180,-50".
  static std::string shown(const Character& character) {
    std::string all;
    for (auto& part : character.group().children()) {
      if (!part.visible()) continue;
      auto [x, y] = part.toCanvas(part.width() / 2, part.height() / 2);
      all += (all.empty() ? "" : " ") + part.name() + " " + std::to_string(std::lround(x)) + "," +
             std::to_string(std::lround(y));
    }
    return all;
  }

  std::vector<std::string> asked;
};

TEST_F(CharacterTest, StartsInItsInitialPose) {
  auto character = make();
  EXPECT_EQ(shown(character), "sleeve 50,-50 open 180,-50");
  EXPECT_EQ(character.animation(), "");
  EXPECT_EQ(asked, (std::vector{"sleeve"s, "open"s})) << "pictures are made when they are first shown";

  character.group().at(500, 600).scale(0.5);
  EXPECT_EQ(shown(character), "sleeve 525,575 open 590,575");
  character.mirror(true, false);
  EXPECT_EQ(shown(character), "sleeve 475,575 open 410,575");
  EXPECT_EQ(character.group().xScale(), 0.5);

  EXPECT_TRUE(character.wear("winter"));
  EXPECT_EQ(shown(character), "sleeve 475,575 glove 410,575");
  EXPECT_FALSE(character.wear("summer"));

  character.remove();
  character.step(16ms);
  EXPECT_FALSE(character.group().exists());
}

TEST_F(CharacterTest, AnAnimationCanChangeEveryProperty) {
  auto character = make();
  std::vector<std::string> events;
  character.onEvent([&](const std::string& name) { events.push_back(name); });
  EXPECT_FALSE(character.animate("dance"));
  EXPECT_EQ(character.animation(), "");
  EXPECT_TRUE(character.animate("wave"));

  character.step(250ms);  // the body is at x = 25 and 1.5 times as wide; the forearm isn't turned yet
  EXPECT_EQ(shown(character), "sleeve 100,-50 open 295,-50");
  Object hand = character.group().children().back();
  EXPECT_NEAR(hand.alpha(), 0.75, 1e-9);
  EXPECT_EQ(events.size(), 1u);

  character.step(250ms);  // the forearm points down; the hand is behind the sleeve
  EXPECT_EQ(shown(character), "fist 250,30 sleeve 150,-50");
  EXPECT_EQ(events.size(), 2u);

  character.step(250ms);  // the hand is hidden
  EXPECT_EQ(shown(character), "sleeve 200,-50");

  character.step(500ms);  // it loops
  EXPECT_EQ(shown(character), "sleeve 100,-50 open 295,-50");
  EXPECT_EQ(events.size(), 3u);

  auto once = make();
  once.animate("wave", false);
  for (int i = 0; i < 5; ++i) once.step(400ms);
  EXPECT_EQ(shown(once), "sleeve 250,-50") << "it stays at the end";
  EXPECT_EQ(once.animation(), "wave");
  takeChanged();
  once.step(400ms);
  EXPECT_FALSE(takeChanged()) << "nothing is repainted";
}

TEST_F(CharacterTest, BlendsFromTheCurrentAnimation) {
  auto character = make();
  character.step(16ms);
  character.animate("rest");
  character.step(50ms);
  EXPECT_EQ(shown(character), "sleeve 50,0 open 180,0");
  character.animate("wave");  // starts from the current position, on the way to "rest"
  character.step(0ms);
  EXPECT_EQ(shown(character), "sleeve 50,0 open 180,0");
  character.step(200ms);
  character.animate("rest");
  character.step(1000ms);
  EXPECT_EQ(shown(character), "sleeve 50,150 open 180,150");
}

TEST_F(CharacterTest, BonesReachForTheirTarget) {
  struct Case {
    const char* what;
    Json reach;
    double x, y;            // of the aim
    std::string positions;  // of the elbow and the hand
  };
  const Case cases[] = {
      {"bends one way", {{"bones", {"upper", "lower"}}, {"target", "aim"}}, 60, 30, "99,-40 60,30"},
      {"or the other",
       {{"bones", {"upper", "lower"}}, {"target", "aim"}, {"bend", -1}},
       60,
       30,
       "-18,48 60,30"},
      {"too far: it points there", {{"bones", {"upper", "lower"}}, {"target", "aim"}}, 0, 500, "0,50 0,130"},
      {"one bone points there", {{"bones", {"upper"}}, {"target", "aim"}}, 0, 500, "0,50 0,130"},
      {"half", {{"bones", {"upper"}}, {"target", "aim"}, {"strength", 0.5}}, 0, 500, "71,21 127,77"},
  };
  for (auto& [what, reach, x, y, expected] : cases) {
    SCOPED_TRACE(what);
    Json file = Json::parse(arm);
    file["ik"] = {reach};
    file["bones"][3]["x"] = x, file["bones"][3]["y"] = y;
    file["skins"]["default"]["sleeve"]["sleeve"]["x"] = 100;  // puts the sleeve's centre at the elbow
    for (bool mirrored : {false, true}) {
      auto character = make(file);
      character.mirror(mirrored, false);
      if (mirrored) character.group().xScale(-1);  // mirrored twice, it has the same positions
      auto [elbow, hand] = std::pair(character.group().children()[0], character.group().children()[1]);
      auto at = [](const Object& part) {
        auto [x, y] = part.toCanvas(part.width() / 2, part.height() / 2);
        return std::to_string(std::lround(x)) + "," + std::to_string(std::lround(y));
      };
      EXPECT_EQ(at(elbow) + " " + at(hand), expected);
    }
  }
}

TEST_F(CharacterTest, DamagedFilesAreRefusedWithTheReason) {
  struct Case {
    const char* path;
    Json value;
    const char* why;
  };
  Json chain = Json::array({{{"name", "0"}}});
  for (int i = 1; i < 200; ++i)
    chain.push_back({{"name", std::to_string(i)}, {"parent", std::to_string(i - 1)}});
  const Case cases[] = {
      {"/bones", Json::array(), "it has no bones"},
      {"/bones", 7, "\"bones\" is not a list"},
      {"/bones", chain, "is nested too deeply"},
      {"/bones/0/parent", "lower", "which is not listed before it"},
      {"/bones/1/parent", "upper", "which is not listed before it"},
      {"/bones/1/name", "body", "no unique name"},
      {"/bones/1/x", 1e300, "a number is missing or out of range"},
      {"/ik", Json(2000, {{"bones", {"upper"}}, {"target", "aim"}}), "it has too many parts"},
      {"/events", Json(2000, "greet"), "it has too many parts"},
      {"/slots/0/bone", "tail", "there is no bone \"tail\""},
      {"/slots/0/colour", "#12345g", "is not a colour"},
      {"/slots/0/attachment", "boot", "there is no attachment \"boot\""},
      {"/skins/default/tail", Json::object(), "there is no slot \"tail\""},
      {"/ik", {{{"bones", {"upper"}}, {"target", "lower"}}}, "is the target of one of its parents"},
      {"/ik", {{{"bones", {"body", "lower"}}, {"target", "aim"}}}, "only one bone, or a bone and its child"},
      {"/animations/wave/bones/lower/rotation/0", Json::array(), "a key has to be a time and a value"},
      {"/animations/wave/bones/lower/rotation/0/0", 0.7, "its keys are not in the order of time"},
      {"/animations/wave/bones/lower/rotation/0/2", "bouncy", "a curve has to be"},
      {"/animations/wave/order/0/1", {"hand", "hand"}, "has to name every slot exactly once"},
      {"/animations/wave/events/0/1", "boo", "there is no event \"boo\""},
  };
  auto refusal = [&](const std::string& text) -> std::string {
    try {
      character(text, {});
      return "none";
    } catch (const std::exception& error) {
      return error.what();
    }
  };
  std::size_t before = stage().highest ? Group(Object(&stage())).children().size() : 0;
  for (auto& [path, value, why] : cases) {
    Json file = Json::parse(arm);
    file[Json::json_pointer(path)] = value;
    EXPECT_NE(refusal(file.dump()).find(why), std::string::npos) << path << ": " << refusal(file.dump());
  }
  EXPECT_NE(refusal("{\"bones\": [").find("it is not valid JSON"), std::string::npos);
  EXPECT_NE(refusal(std::string(100000, '[')).find("it is not valid JSON"), std::string::npos);
  EXPECT_EQ(stage().highest ? Group(Object(&stage())).children().size() : 0, before)
      << "nothing is left over";
}

// The characters on the app's screens, as made by the build.
TEST_F(CharacterTest, TheAppsCharactersAreComplete) {
  setFolders({.resources = builtFolder() / "resources"});
  const std::pair<const char*, std::vector<std::string>> cast[] = {
      {"bee", {"fly"}},   {"crab", {"run", "walk"}},     {"dolphin", {"happy"}},
      {"fish", {"swim"}}, {"snail", {"crawl", "happy"}}, {"turtle", {"swim"}},
  };
  for (auto& [name, animations] : cast) {
    SCOPED_TRACE(name);
    std::string folder = "spine_example/"s + name;
    auto created = character(readFile(folder + "/skeleton.json").value_or(""), [&](const std::string& part) {
      Object shown = picture(folder + "/Images/" + part + ".png");
      EXPECT_TRUE(shown.loaded()) << part;
      return shown;
    });
    EXPECT_EQ(created.animations(), animations);
    for (auto& animation : animations) {
      created.animate(animation);
      for (int i = 0; i < 40; ++i) {
        created.step(100ms);
        Box box = created.group().bounds();  // a detached part would be far away
        EXPECT_TRUE(box.left > -400 && box.right < 400 && box.top > -650 && box.bottom < 25)
            << animation << " " << box.left << " " << box.top << " " << box.right << " " << box.bottom;
      }
    }
    created.remove();
  }
  setFolders({});
}

}  // namespace
