// Every name that a book can ask for, and what serves it. A new effect begins here. An attribute that none
// had before goes into the lists of `Reader/effect.cpp`, and of `Reader/quizHandler/rewards.cpp` when the
// effect may reward an answer: what they don't name never reaches it.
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
  static const std::vector<PageEffect> names{
      // Swarms of small pictures
      {"leafFall", "pngName pngNum xMin xMax yMin yMax", once(leafFall)},
      {"leafRise", "pngName pngNum xMin xMax yMin yMax", once(leafRise)},
      {"leafBlow", "pngName pngNum xMin xMax yMin yMax direction rotation endYRange", once(leafBlow)},
      {"gemsFall", "pngName pngNum xMin xMax yMax x y", once(gemsFall)},
      {"collect", "pngName pngNum xMin xMax yMin yMax x y", once(collect)},
      {"magicStars", "pngName pngNum xMin xMax yMin yMax x y", once(magicStars)},
      {"tears", "pngName x1Min x1Max y1Min y1Max x2Min x2Max y2Min y2Max rate", once(tears)},
      {"CampFire", "pngName xMin xMax yMin yMax", anew(campFire)},

      // Pictures that move, change and blink
      {"leftToRight", "pngName startX startY endX endY transitTime", once(goAcross)},
      {"rightToLeft", "pngName startX startY endX endY", once(goAcross)},
      {"topToDown", "pngName startX startY endX endY", once(goAcross)},
      {"downToTop", "pngName startX startY endX endY", once(goAcross)},
      {"bam", "pngName x y transitTime", once(bam)},
      {"transitScale", "pngName startX startY endX endY endScaleX endScaleY delay transitTime",
       once(transitScale)},
      {"transitNBackScale",
       "pngName startX startY endX endY startScaleX startScaleY endScaleX endScaleY transitTime",
       once(transitNBackScale)},
      {"transitDissolve", "pngName1 pngName2 x1 y1 x2 y2 startAlpha1 endAlpha1 startAlpha2 endAlpha2",
       once(transitDissolve)},
      {"fly", "pngName startX startY transitTime endYRange", once(fly)},
      {"flip", "image1 image2 x y", anew(flip)},
      {"flipAndMove", "image1 image2 startX startY endX endY transitTime", anew(flipAndMove)},
      {"blink", "pngName x y rate loop", anew(blink)},
      {"rockingChair", "chairImg x y xReference yReference rotation rateTime loop", once(rockingChair)},

      // Lights and sparks
      {"fire", "", once(flame)},
      {"star", "", once(sparkle)},
      {"wisp", "", once(wisps)},
      {"fountain", ""},
      {"evil", ""},
      {"spark", ""},
      {"fairyDust", ""},

      // Sprite sheets, and pictures to touch
      {"spriteSheet", "pngName x y frameW frameH frameNum rateTime loopNum", once(spriteSheet)},
      {"randomSprite", "spriteImg xMin xMax yMin yMax frameW frameH frameNum rateTime loopNum",
       once(randomSprite)},
      {"touchToShoot", "x y touchImg touchImgX touchImgY spriteImg frameW frameH frameNum rateTime loopNum",
       once(touchToShoot)},
      {"bubbleTouch",
       "pngName startX startY radius soundName spriteSheetName frameW frameH frameNum rateTime loopNum",
       once(bubbleTouch)},
      {"callOtherEffect", "touchImg touchImgX touchImgY", once(callOtherEffect)},
      {"AppsPromotion", "pngName x y", once(appsPromotion)},

      // Words and sounds
      {"WordByWordTouch", "wordsArr", once(wordByWordTouch)},
      {"WordHighlight", "wordRectArr", once(wordHighlight)},
      {"ParaHighlight", "wordRectArr", once(paraHighlight)},
      {"MultiObjectTouch", "rectArr", once(multiObjectTouch)},
      {"WordDetection", "paraArr", once(wordDetection)},
      {"sequentialSndPlay", "", soundsInTurn()},

      // What children have made, characters, and the child's own photos
      {"playCreatorAnimation", "creatorAnimArr", anew(creatorAnimations)},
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
  return names;
}

}  // namespace

const PageEffect* pageEffect(std::string_view name) {
  auto found = std::ranges::find(all(), name, &PageEffect::name);
  return found == all().end() ? nullptr : &*found;
}

}  // namespace app::Reader::iBookEffects
