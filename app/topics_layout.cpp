// The topics of a class or tutorial, and the offer to download picture packs for making books.
#include "app/controls/overlay.h"
#include "app/course/earlier_work.h"
#include "app/course/grid.h"
#include "app/course/screens.h"
#include "app/creator/parsehandler.h"
#include "app/toast.h"

namespace app::topics_layout {
namespace {

Overlay offer;

std::optional<std::vector<course::Tile>> tiles() {
  auto topics = course::topics();
  if (!topics) return std::nullopt;
  std::vector<course::Tile> tiles;
  for (auto& topic : *topics)
    tiles.push_back({.icon = topic.icon,
                     .title = topic.name,
                     .open =
                         [topic] {
                           topicName = topic.dir;
                           course::title = topic.name;
                           goTo("topic_contents_layout");
                         },
                     .showsLoading = true});
  return tiles;
}

// ---- Picture packs ----

void explainLater() {
  offer.open("assets/download_later_help_bg.png");
  offer.closeButton("assets/close.png");
}

void downloadAll() {
  offer.remove();
  StorymintGlobalDb.runTransaction([] {
    for (auto& pack : StorymintGlobalDb.rows(
             "SELECT fullUrl, folderName, objectId FROM Assets WHERE status = 'none' AND fullUrl <> '' AND "
             "fullUrl <> 'NULL'"))
      parseHandlerCreator->scheduleAssetsDownloads(pack["fullUrl"], pack["folderName"], pack["objectId"]);
    return true;
  });
}

void offerPacks() {
  constexpr double y = centreY + 145;
  offer.open("assets/download_assets_prompt_bg.png");
  ignoreAccidentalTaps(offer.button("assets/download_all.png", centreX - 115, y, downloadAll));
  offer.button("assets/download_later.png", centreX + 115, y, explainLater);
}

// Offers the packs if they are missing. Checks only one of them, since the offer downloads them all.
void offerMissingPacks() {
  if (currentScreen() != "topics_layout") return;
  auto sketch = parseHandlerCreator->getSchedulingData("Assets/Sketch");
  if (sketch && sketch->status == "none") offerPacks();
}

}  // namespace

void create() {
  TopicContentOffset = 1;
  const bool isTutorial = classCode.starts_with("content_org_");  // no class has a code like this
  const auto topicTiles = tiles();
  course::keepWorksOfOlderCourse();
  course::openGrid(course::topicGrid, TopicsOffset, topicTiles, isTutorial ? "tutorials" : "classrooms");
  if (!topicTiles) return;
  // The creator fetches the list of packs when it opens. If it was never opened, the list is fetched here.
  if (parseHandlerCreator->getSchedulingData("Assets/Sketch"))
    offerMissingPacks();
  else if (!isOffline)
    parseHandlerCreator->queryAssetsSinceLast(0, offerMissingPacks);
}

void exit() {
  offer.remove();
  course::closeGrid();
}

void packArrived() {
  // The new version of the course may not contain the topic that is open.
  if (currentScreen() == "topic_contents_layout") return goTo("topics_layout");
  if (currentScreen() != "topics_layout") return;
  if (!course::topics()) return toast->show(course::damaged, 6000ms);
  exit();
  create();
}

}  // namespace app::topics_layout
