#include "app/preview/scene.h"

#include "app/creator/helpAnimation.h"
#include "app/creator/shared.h"
#include "app/main.h"
#include "app/preview/preview.h"

namespace app::preview {
namespace {

Object background;

std::vector<Group*> allLayers() { return {&layers.page, &layers.curtains, &layers.moving, &layers.controls}; }

}  // namespace

void open(const Form& opened) {
  form = &opened;
  creator::squeezeProject();
  background = creator::creatorBackground();
  for (auto* layer : allLayers()) *layer = group();
  currentPage = currentFrame = 0;
  renderPage();
  buildCurtains();
  buildButtons();
  buildVoiceButtons();
  creator::playMySound("bookStart");
  StarEffect();
  showWholePage();
  zoomIntoFrame();
  updateNavigationButtons();
  creator::helpArr.previewPageZoom = 1;
}

void close() {
  stopButtons();
  isZoomed = false;
  leaveFrame();
  resetRecordingControls();
  clearMovingElements();
  for (auto* layer : allLayers()) layer->remove();
  background.remove();
}

}  // namespace app::preview
