#include "app/Reader/effect.h"

#include <gtest/gtest.h>

using namespace app;
using Reader::Effect;

TEST(EffectRecord, ReadsTheAttributesOfFramesAndWords) {
  auto element = parseXml(
      R"(<effect effectName="leafFall" delay=" 250 " x="abc" stopTimer="5" flip="true" madeUp="1">
           <rect x="1" snd="a.mp3" text="left out"/><coordinates x="2" y="3"/></effect>)");
  Effect frame = Reader::frameEffect(*element), word;
  Reader::addWordEffect(word, *element);
  EXPECT_EQ(frame["effectName"], "leafFall");
  EXPECT_EQ(frame.time("delay"), 250ms);
  EXPECT_TRUE(frame.has("flip") && !frame.has("stopTimer") && !frame.has("x") && !frame.has("madeUp"));
  EXPECT_TRUE(!word.has("flip") && word.has("stopTimer"));
  // The first child element is a <rect>. Therefore all child elements are in the list "rectArr".
  auto& areas = frame.list("rectArr");
  ASSERT_EQ(areas.size(), 2u);
  EXPECT_TRUE(areas[0]["snd"] == "a.mp3" && !areas[0].has("text") && areas[1].number("y") == 3);
}

TEST(EffectRecord, ReadsOneListFromTheChildElements) {
  struct {
    const char *children, *list;
    std::vector<std::string> snds, pngs;
  } cases[] = {{R"(<obj type="para1"/>)", "createArr", {}, {}},
               {R"(<Obj sndName="1.mp3"/><x/><x sndName="3.mp3"/>)", "", {"1.mp3", "", "3.mp3"}, {}},
               {R"(<x pngName="1"/>)", "", {}, {"1"}},
               {R"(<animation x="1"/>)", "", {}, {}}};
  for (auto& [children, list, snds, pngs] : cases) {
    Effect effect = Reader::frameEffect(*parseXml("<effect>"s + children + "</effect>"));
    EXPECT_EQ(effect.lists.size(), *list ? 1u : 0u) << children;
    if (*list) {
      EXPECT_EQ(effect.list(list).at(0)["type1"], "para1");
    }
    EXPECT_EQ(effect.snds, snds) << children;
    EXPECT_EQ(effect.pngs, pngs) << children;
  }
}

TEST(EffectRecord, MergesTheEffectsOfAWord) {
  Effect word;
  Reader::addWordEffect(word, *parseXml(R"(<e pngName="a" delay="1"><coordinates x="1"/></e>)"));
  Reader::addWordEffect(word, *parseXml(R"(<e pngName="b"><rect x="2"/></e>)"));
  EXPECT_TRUE(word["pngName"] == "b" && word.time("delay") == 1ms);
  EXPECT_TRUE(word.list("traceArr").size() == 1 && word.list("rectArr").size() == 1);
}
