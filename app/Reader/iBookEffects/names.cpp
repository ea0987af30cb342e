// The names of all page effects, with their implementations. To add an effect, start here. New attributes
// have to be added to the lists in `Reader/effect.cpp`, and also in `Reader/quizHandler/rewards.cpp` if the
// effect can be a reward for an answer: attributes that are not in these lists are ignored.
#include <algorithm>

#include "app/Reader/ImageHandler.h"
#include "app/Reader/creatorPreview.h"
#include "app/Reader/iBookEffects/parts.h"
#include "app/Reader/quizHandler.h"
#include "app/activities/activities.h"
#include "app/spineHandler.h"

namespace app::Reader::iBookEffects {
namespace {

using namespace activities;
constexpr bool activity = true;

const std::vector<PageEffect>& all() {
  static const std::vector<PageEffect> effects{
      // Swarms of small pictures
      {"leafFall", "pngName pngNum xMin xMax yMin yMax", ignoreRestarts(leafFall)},
      {"leafRise", "pngName pngNum xMin xMax yMin yMax", ignoreRestarts(leafRise)},
      {"leafBlow", "pngName pngNum xMin xMax yMin yMax direction rotation endYRange",
       ignoreRestarts(leafBlow)},
      {"gemsFall", "pngName pngNum xMin xMax yMax x y", ignoreRestarts(gemsFall)},
      {"collect", "pngName pngNum xMin xMax yMin yMax x y", ignoreRestarts(collect)},
      {"magicStars", "pngName pngNum xMin xMax yMin yMax x y", ignoreRestarts(magicStars)},
      {"tears", "pngName x1Min x1Max y1Min y1Max x2Min x2Max y2Min y2Max rate", ignoreRestarts(tears)},
      {"CampFire", "pngName xMin xMax yMin yMax", allowRestarts(campFire)},

      // Pictures that move, change and blink
      {"leftToRight", "pngName startX startY endX endY transitTime", ignoreRestarts(moveStraight)},
      {"rightToLeft", "pngName startX startY endX endY", ignoreRestarts(moveStraight)},
      {"topToDown", "pngName startX startY endX endY", ignoreRestarts(moveStraight)},
      {"downToTop", "pngName startX startY endX endY", ignoreRestarts(moveStraight)},
      {"bam", "pngName x y transitTime", ignoreRestarts(bam)},
      {"transitScale", "pngName startX startY endX endY endScaleX endScaleY delay transitTime",
       ignoreRestarts(transitScale)},
      {"transitNBackScale",
       "pngName startX startY endX endY startScaleX startScaleY endScaleX endScaleY transitTime",
       ignoreRestarts(transitNBackScale)},
      {"transitDissolve", "pngName1 pngName2 x1 y1 x2 y2 startAlpha1 endAlpha1 startAlpha2 endAlpha2",
       ignoreRestarts(transitDissolve)},
      {"fly", "pngName startX startY transitTime endYRange", ignoreRestarts(fly)},
      {"flip", "image1 image2 x y", allowRestarts(flip)},
      {"flipAndMove", "image1 image2 startX startY endX endY transitTime", allowRestarts(flipAndMove)},
      {"blink", "pngName x y rate loop", allowRestarts(blink)},
      {"rockingChair", "chairImg x y xReference yReference rotation rateTime loop",
       ignoreRestarts(rockingChair)},

      // Lights and sparks
      {"fire", "", ignoreRestarts(flame)},
      {"star", "", ignoreRestarts(sparkle)},
      {"wisp", "", ignoreRestarts(wisps)},
      {"fountain", ""},
      {"evil", ""},
      {"spark", ""},
      {"fairyDust", ""},

      // Sprite sheets, and pictures to touch
      {"spriteSheet", "pngName x y frameW frameH frameNum rateTime loopNum", ignoreRestarts(spriteSheet)},
      {"randomSprite", "spriteImg xMin xMax yMin yMax frameW frameH frameNum rateTime loopNum",
       ignoreRestarts(randomSprite)},
      {"touchToShoot", "x y touchImg touchImgX touchImgY spriteImg frameW frameH frameNum rateTime loopNum",
       ignoreRestarts(touchToShoot)},
      {"bubbleTouch",
       "pngName startX startY radius soundName spriteSheetName frameW frameH frameNum rateTime loopNum",
       ignoreRestarts(bubbleTouch)},
      {"callOtherEffect", "touchImg touchImgX touchImgY", ignoreRestarts(callOtherEffect)},
      {"AppsPromotion", "pngName x y", ignoreRestarts(appsPromotion)},

      // Words and sounds
      {"WordByWordTouch", "wordsArr", ignoreRestarts(wordByWordTouch)},
      {"WordHighlight", "wordRectArr", ignoreRestarts(wordHighlight)},
      {"ParaHighlight", "wordRectArr", ignoreRestarts(paraHighlight)},
      {"MultiObjectTouch", "rectArr", ignoreRestarts(multiObjectTouch)},
      {"WordDetection", "paraArr", ignoreRestarts(wordDetection)},
      {"sequentialSndPlay", "", soundSequence()},

      // Characters, photo slots, and content made by children
      {"playCreatorAnimation", "creatorAnimArr", allowRestarts(creatorAnimations)},
      {"CreatorPreview",
       "createArr",
       {[](auto& effect) { creatorPreview::initialize(effect.list("createArr"), pageScale); },
        creatorPreview::stop}},
      {"Animation",
       "AnimArr",
       {[](auto& effect) { spineHandler::initialize(effect.list("AnimArr")); }, spineHandler::stop}},
      {"CaptureSelfImage", "", {ImageHandler::init, ImageHandler::removeAll}},

      // Learning activities and the quiz
      {"MagicPaint", "pngName", {magicPaint_lib::initialize, magicPaint_lib::removeItems}, activity},
      {"Paint", "pngName", {paint_lib::initialize, paint_lib::removeItems}, activity},
      {"Puzzle", "pngName", {puzzle_lib::initialize, puzzle_lib::removeItems}, activity},
      {"Scrabble", "board wordlist", {scrabble_lib::initialize, scrabble_lib::removeItems}, activity},
      {"CrossWord", "board wordlist", {cross_word_lib::initialize, cross_word_lib::removeItems}, activity},
      {"SpotTheDifference",
       "pngName coordinates",
       {SpotTheDifferenceHandler::init, SpotTheDifferenceHandler::removeItems},
       activity},
      {"SpotTheDifferenceCoordinate",
       "pngName coordinates",
       {SpotTheDifferenceCoordinates::init, SpotTheDifferenceCoordinates::removeItems},
       activity},
      {"MemoryGame",
       "objects1 objects2",
       {MemoryGameHandler::init, MemoryGameHandler::removeItems},
       activity},
      {"Counting", "", {LearnCountingHandler::init, LearnCountingHandler::removeItems}, activity},
      {"CoordinatesGenerator",
       "",
       {writeLetterCoordinatesGenerator::init, writeLetterCoordinatesGenerator::removeItems},
       activity},
      {"ConnectTheDots", "", {connect_dots_lib::initialize, connect_dots_lib::removeItems}, activity},
      {"TraceTest", "", {traceTestHandler::init, traceTestHandler::removeItems}, activity},
      {"TraceFullPage", "", {drawFullPageHandler::init, drawFullPageHandler::removeItems}, activity},
      {"Trace", "", {sketchKitHandler::init, sketchKitHandler::removeItems}, activity},
      {"Identify", "", {LearnColorsHandler::init, LearnColorsHandler::removeItems}, activity},
      {"SpellTest", "", {testSpellHandler::init, testSpellHandler::removeItems}, activity},
      {"spellGamePlay", "", {learnWordHandler::init, learnWordHandler::removeItems}, activity},
      {"quiz", "", {quizHandler::init, quizHandler::removeItems}, activity},
  };
  return effects;
}

}  // namespace

const PageEffect* pageEffect(std::string_view name) {
  auto found = std::ranges::find(all(), name, &PageEffect::name);
  return found == all().end() ? nullptr : &*found;
}

}  // namespace app::Reader::iBookEffects
