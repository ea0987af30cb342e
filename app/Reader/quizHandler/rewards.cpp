#include "app/Reader/quizHandler/parts.h"

#include "app/Quiz/types/types.h"
#include "app/Reader/iBookEffects.h"
#include "app/main.h"

namespace app::Reader::quizHandler {
namespace {

const std::vector<std::string> texts = split(
    "effectName pngName image1 image2 soundEffectName effectType direction reference word removeOnComplete "
    "touchImg xmlName chairImg",
    " ");
const std::vector<std::string> numbers = split(
    "xMin xMax yMin yMax pngNum x y endYRange rotation rate startX startY endX endY startScaleX startScaleY "
    "endScaleX endScaleY delay transitTime frameW frameH frameNum rateTime loopNum xScale yScale blastFrameW "
    "blastFrameH stopTimer touchImgX touchImgY quesNum flagQuesTypeId loop hide startAlpha endAlpha "
    "startAlpha1 startAlpha2 endAlpha1 endAlpha2 createTime xReference yReference",
    " ");

// The effect that the child's last answer has started, or "" after the effect was stopped.
std::string rewardEffectName;
// The name of the effect that a toddler's last touch has started. The name isn't cleared when the effect is
// stopped, so each later call of `stopTouchedReward` stops this effect again.
std::string touchedEffectName;

void start(const Effect& reward) {
  guarded([&] { iBookEffects::initialize(reward, iBookEffects::Cause::touch); });
}

// A question with three tiles can have a different sound for each of its two wrong tiles. `reward` has the
// sound of the first one. If the child has chosen the second one, this function sets the sound of that one.
void chooseSound(Effect& reward, const Quiz::Question& question) {
  const int right = Quiz::rightTile(question), firstWrong = right == 1 ? 2 : 1;
  const auto& middle = Quiz::childOf(question.element, int(Outcome::Middle));
  if (right >= 1 && right <= 3 && question.answer.numbers[0] != firstWrong && middle.has("soundEffectName"))
    reward.set("soundEffectName", middle["soundEffectName"]);
}

}  // namespace

std::optional<Effect> buildRewardEffect(const xmlNode& question, Outcome outcome) {
  const xmlNode& element = Quiz::childOf(question, int(outcome));
  if (!element.has("effectName") || element["effectName"] == "quiz")
    return std::nullopt;  // the effect "quiz" would remove the question that the child is answering
  Effect reward;
  for (auto& name : texts)
    if (element.has(name)) reward.set(name, element[name]);
  for (auto& name : numbers)
    if (parseNumber(element[name])) reward.set(name, element[name]);
  for (auto& child : element.child) reward.snds.push_back(child["sndName"]);
  return reward;
}

void rewardAnswer(const Quiz::Question& question) {
  const Quiz::PageRules rules = question.pageRules();
  if (!rules.isRewarded || !question.answer.attempted) return;
  const bool isRight = question.score().isPerfect();
  auto reward = buildRewardEffect(question.element, isRight ? Outcome::Right : Outcome::Wrong);
  if (!reward) return;
  if (rules.hasTwoWrongSounds && !isRight) chooseSound(*reward, question);
  rewardEffectName = (*reward)["effectName"];
  start(*reward);
}

void rewardTouch(const xmlNode& question, Outcome outcome) {
  auto reward = buildRewardEffect(question, outcome);
  if (!reward) return;
  touchedEffectName = (*reward)["effectName"];
  start(*reward);
}

void stopTouchedReward() {
  if (!touchedEffectName.empty()) iBookEffects::stop(touchedEffectName);
}

void stopRewards() {
  if (auto name = std::exchange(rewardEffectName, ""); !name.empty()) iBookEffects::stop(name);
  stopTouchedReward();
}

}  // namespace app::Reader::quizHandler
