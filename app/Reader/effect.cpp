#include "app/Reader/effect.h"

#include <algorithm>
#include <array>

#include "app/Log.h"

namespace app::Reader {
namespace {

using Names = std::string_view;  // attribute names, each followed by a space

constexpr Names texts =
    "effectName effectType soundEffectName pngName pngName1 pngName2 image1 image2 wrongPng touchImg "
    "chairImg overlay overlayPng bgImg mask pic pngText spellSndName infoSnd sound path xmlName direction "
    "reference removeOnComplete flip callEffectName drawType level objects1 objects2 quesText board wordlist "
    "androidUrl amazonUrl iosUrl word title ";
constexpr Names numbers =
    "autoNextTimer stopTimer pngNum frameNum pageNum quesNum flagQuesTypeId x y x1 y1 x2 y2 startX startY "
    "endX endY endYRange touchImgX touchImgY overX overY overlayPngX overlayPngY bgX bgY xReference "
    "yReference xMin xMax yMin yMax x1Min x1Max y1Min y1Max x2Min x2Max y2Min y2Max xScale yScale xScale1 "
    "yScale1 xScale2 yScale2 startScaleX startScaleY endScaleX endScaleY overScaleX overScaleY "
    "overlayPngXScale overlayPngYScale rotation startAlpha endAlpha startAlpha1 startAlpha2 endAlpha1 "
    "endAlpha2 delay transitTime rate rateTime createTime loop loopNum frameW frameH blastFrameW blastFrameH "
    "holeX holeY defaultX defaultY ";
constexpr Names wordOnly = "stopTimer ";
constexpr Names frameOnly = "flip overlay overX overY overScaleX overScaleY callEffectName ";

// A list that an effect can have. If the effect's first child element has the name `child`, all child
// elements are read as the entries of the list `field`. `texts` and `numbers` are the attributes of an entry.
struct List {
  Names child, field, texts, numbers;
};
constexpr std::array lists{
    List{"obj", "createArr", "name xflip yflip textstr type ", "x y xscale yscale rotation alpha r g b w h "},
    List{"coordinates", "traceArr", "", "x y "},
    List{"touchWord", "wordsArr", "text snd ", "x y font r g b xReference yReference "},
    List{"rect", "rectArr", "snd ", "x y w h xReference yReference "},
    List{"wordrect", "wordRectArr", "", "x y w h xReference yReference r g b delay alpha "},
    List{"Animation", "AnimArr",
         "animIndex onStart onExit assetsPath jsonPath animation spineLoop stopAnimAfterTransit removeChar ",
         "exitDelay delay transitTime startX endX startY endY xScaleStart xScaleEnd yScaleStart yScaleEnd "
         "startAlpha endAlpha "},
    List{"creatorAnim", "creatorAnimArr", "effectName pngName ",
         "startX startY endX endY transitTime delay startScaleX startScaleY endScaleX endScaleY startAlpha "
         "endAlpha rotation "},
    List{"para", "paraArr", "text isTextTospeechOn isDictionaryOn isTranslateOn isImagetoshow imgname ",
         "textX textY width fontSize r g b "},
    List{"spotCoord", "coordinates", "isAlreadyFound ", "origX origY diffX diffY w h "}};

bool contains(Names names, std::string_view name) {
  for (auto at = names.find(name); at != Names::npos; at = names.find(name, at + 1))
    if ((at == 0 || names[at - 1] == ' ') && names.substr(at + name.size()).starts_with(' ')) return true;
  return false;
}

void readAttributes(Attributes& into, const xmlNode& element, Names texts, Names numbers,
                    Names ignored = "") {
  for (auto& [name, value] : element.properties) {
    if (name.empty() || contains(ignored, name)) continue;
    if (contains(texts, name) || (contains(numbers, name) && parseNumber(value)))
      into.set(name == "type" ? "type1" : name, value);  // creatorPreview.cpp reads "type1"
    else
      Log::show("<" + element.name + "> of a page has an unknown or invalid attribute: " + name + "=\"" +
                value + "\"");
  }
}

void readEffect(Effect& effect, const xmlNode& element, Names ignored) {
  readAttributes(effect, element, texts, numbers, ignored);
  if (element.child.empty()) return;
  const xmlNode& first = element.child.front();
  auto list = std::ranges::find(lists, Names(first.name), &List::child);
  if (list != lists.end()) {
    auto& entries = effect.lists[std::string(list->field)];
    entries.assign(element.child.size(), {});
    for (std::size_t i = 0; i < entries.size(); ++i)
      readAttributes(entries[i], element.child[i], list->texts, list->numbers);
    return;
  }
  for (auto [name, names] : {std::pair("sndName", &effect.snds), std::pair("pngName", &effect.pngs)}) {
    if (!first.has(name)) continue;
    names->clear();
    for (auto& child : element.child) names->push_back(child[name]);
    return;
  }
}

}  // namespace

std::string Attributes::operator[](std::string_view name) const {
  auto found = values_.find(name);
  return found == values_.end() ? "" : found->second;
}
std::optional<double> Attributes::number(std::string_view name) const { return parseNumber((*this)[name]); }

const std::vector<Attributes>& Effect::list(std::string_view name) const {
  static const std::vector<Attributes> none;
  auto found = lists.find(name);
  return found == lists.end() ? none : found->second;
}

bool Effect::hasValueOrList(std::string_view name) const {
  return !(*this)[name].empty() || !list(name).empty();
}

Effect frameEffect(const xmlNode& element) {
  Effect effect;
  readEffect(effect, element, wordOnly);
  return effect;
}

void addWordEffect(Effect& effect, const xmlNode& element) { readEffect(effect, element, frameOnly); }

}  // namespace app::Reader
