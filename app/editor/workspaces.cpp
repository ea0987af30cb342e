#include "app/editor/workspaces.h"

#include <algorithm>

namespace app::editor {
namespace {

constexpr auto square = "creator/trial3.png", wide = "creator/rectangle_mask1.png";

constexpr projectFrame frameAt(double x, double y, double width, double height) {
  return {x, y, width, height};
}
constexpr Box around(double x, double y, double width, double height) {
  return {x - width / 2, y - height / 2, x + width / 2, y + height / 2};
}

constexpr auto topLeftFrame = frameAt(10, 10, 497, 497), topRightFrame = frameAt(517, 10, 497, 497),
               bottomLeftFrame = frameAt(10, 517, 497, 497), bottomRightFrame = frameAt(517, 517, 497, 497),
               topWideFrame = frameAt(10, 10, 1004, 497), bottomWideFrame = frameAt(10, 517, 1004, 497),
               panelFrame = frameAt(5, 5, 502, 502), pageFrame = frameAt(10, 10, 1004, 1004);

constexpr Mask wholePage{square, 512, 385, 2.028, 2.027};
constexpr Box onWholePage = around(512, 384, 580, 580);

}  // namespace

const std::vector<std::vector<std::vector<projectFrame>>> comicPageLayout{
    {{topLeftFrame, topRightFrame}, {bottomLeftFrame, bottomRightFrame}},
    {{topWideFrame}, {bottomLeftFrame, bottomRightFrame}},
    {{topLeftFrame, topRightFrame}, {bottomWideFrame}},
    {{topWideFrame}, {bottomWideFrame}}};

const Workspace comic{
    .type = "Comic Book",
    .frameKinds =
        {{topLeftFrame,
          1,
          {square, 365, 235.5},
          {square, 262, 431, 1.706, 1.706},
          around(367, 235, 290, 290)},
         {topRightFrame,
          2,
          {square, 662, 235.5},
          {square, 768, 431, 1.706, 1.706},
          around(661, 235, 290, 290)},
         {bottomLeftFrame,
          3,
          {square, 365, 532.5},
          {square, 262, 426, 1.706, 1.706},
          around(367, 533, 290, 290)},
         {bottomRightFrame,
          4,
          {square, 662, 532.5},
          {square, 768, 426, 1.706, 1.706},
          around(661, 533, 290, 290)},
         {topWideFrame, 5, {wide, 512, 235.5}, {wide, 515, 430, 1.706, 1.706}, around(512, 235, 588, 290)},
         {bottomWideFrame,
          6,
          {wide, 512, 532.5},
          {wide, 515, 426, 1.706, 1.706},
          around(512, 533, 588, 290)}},
    .newPage = creator::bookTypeOf("Comic Book").newPage,
    .overview = {{212, -16.792, 0.586}, {212, 283.208, 0.586}},
    .editing = {0, 0, 1},
    .lastPageMessage =
        "This is the last panel of the book. If you need to add a new page, then touch zoom-out button on "
        "the top left corner. Then touch page option button on the top-right corner. Then touch insert "
        "button.",
    .shortLastPageMessage = "This is the last panel of the book.",
    .showsBesideHidden = false,
    .shrinksTallPictures = true,
    .startPositions = {{{430.5}, {430.5}, {428}, {649}, {420.5}, {420.5}}},
    .hasBorders = false};

const Workspace smallPanel{
    .type = "Single Panel Book",
    .frameKinds = {{panelFrame, 1, wholePage, {square, 512, 428, 1.72, 1.72}, onWholePage}},
    .newPage = creator::bookTypeOf("Single Panel Book").newPage,
    .overview = {{212, 84, 1.172}},
    .editing = {256, 172, 1},
    .startsEditing = true,
    .minVisibleHeight = 50,
    .lastPageMessage =
        "This is the last page of the book. If you need to add a new page then touch page option button on "
        "the top-right corner. Then touch insert button.",
    .lastPageMessageTime = 5000ms,
    .shortLastPageMessage = "This is the last page of the book.",
    .offersSpinePictures = false,
    .startPositions = {{{256}, {10, true}, {256}, {450}, {256}, {256}}},
    .recordingMessageTime = 3000ms,
    .frameName = "Page",
    .optionsButton = "creator/page_options.png",
    .filtersOptions = true};

const Workspace singlePage{
    .type = "",
    .frameKinds = {{pageFrame, 1, wholePage, {wide, 512, 434, 1.706, 1.72}, onWholePage}},
    .newPage = creator::bookTypeOf("").newPage,
    .overview = {{212, 84, 0.586}},
    .editing = {0, 172, 1},
    .tellsItsMode = true,
    .selectsTopElement = true,
    .scrolls = true,
    .marksEmptyTexts = false,
    .pinnedMessage = "This Asset is currently pinned. If you want to move it, please unpin it.",
    .guardsTurns = false,
    .lastPageMessage =
        "This is the last page of the book. If you need to add a new page, then touch zoom-out button on the "
        "top left corner. Then touch page option button on the top-right corner. Then touch insert button.",
    .shortLastPageMessage = "This is the last page of the book.",
    .keepsShelfFolder = true,
    .hasScrollButtons = false,
    .filtersInsidePacks = false,
    .hasCharacters = false,
    .startPositions = {{{10, true}, {10, true}, {256, true}, {}, {10, true}, {256, true}}},
    .warnsEverybody = true,
    .pinStopsTools = false,
    .pinsTexts = false,
    .replacesMoving = true,
    .textHasLines = false,
    .hasAllColours = true,
    .heedsToolFilter = false,
    .hasKeys = false,
    .hasEffects = false,
    .copyButton = "asset_copy",
    .keepsCopiedFrame = false};

int frameIn(const std::vector<projectFrame>& row, const projectObject& element) {
  const auto ownFrame = std::ranges::find(row, element.frame);
  return ownFrame != row.end() ? int(ownFrame - row.begin()) : row.size() > 1 && element.x > 512;
}

bool isInFrame(const projectObject& element, const std::vector<projectFrame>& row, int index) {
  return element.kind() != Kind::none && frameIn(row, element) == index;
}

std::optional<FramePosition> firstFilledFrame(const creator::Pages<projectObject>& pages,
                                              const creator::Pages<projectFrame>& frames) {
  for (int page = 0; page < int(std::min(pages.size(), frames.size())); ++page)
    for (int row = 0; row < int(std::min(pages[page].size(), frames[page].size())); ++row)
      for (int index = 0; index < int(frames[page][row].size()); ++index)
        for (auto& element : pages[page][row])
          if (isInFrame(element, frames[page][row], index)) return FramePosition{page, row, index};
  return std::nullopt;
}

const Workspace& workspaceOf(std::string_view bookType) {
  for (auto* workspace : {&comic, &smallPanel})
    if (workspace->type == bookType) return *workspace;
  return singlePage;
}

const FrameKind* Workspace::frameKindOf(const projectFrame& frame) const {
  auto kind = std::ranges::find_if(frameKinds, [&](auto& kind) {
    return kind.frame.frameX == frame.frameX && kind.frame.frameY == frame.frameY &&
           kind.frame.frameWidth == frame.frameWidth;
  });
  return kind == frameKinds.end() ? nullptr : &*kind;
}

}  // namespace app::editor
