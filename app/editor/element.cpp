#include "app/editor/element.h"

#include <algorithm>

#include "app/creator/decryptfile.h"
#include "app/creator/pictures.h"

namespace app::editor {
namespace {

// Returns a picture that replaces an element whose files are missing. The child can still select, move and
// delete the element.
ElementView placeholder(const projectObject& element) {
  auto shown = picture("creator/asset_delete.png").alpha(element.alpha);
  if (element.kind() == Kind::character) shown.anchor(bottom);
  return {.shown = shown, .isPlaceholder = true};
}

ElementView drawPicture(const projectObject& element) {
  Object shown = picture(pictureFile(element.object)).alpha(element.alpha);
  if (shown.loaded()) return {.shown = shown};
  shown.remove();
  return placeholder(element);
}

ElementView drawCharacter(const projectObject& element, CharacterMotion motion) {
  const bool playsOnce = motion == CharacterMotion::playsOnce;
  Spine character;
  try {
    character = createSpine({.jsonPath = element.jsonPath,
                             .assetsPath = element.assetsPath,
                             .alpha = element.alpha,
                             .animation = element.animation,
                             .loop = !playsOnce});
  } catch (const std::exception& error) {
    print("The character " + element.jsonPath + " can't be shown: " + error.what());
  }
  if (!character) return placeholder(element);
  if (!playsOnce) after(100ms, [character] { character.pauseAnimation(); });
  return {.shown = character.getInstance(), .character = character};
}

ElementView drawText(projectObject& element) {
  const TextKind& kind = textKindOf(element.textSizeType);
  Object shown = text(element.textstr,
                      {.size = kind.size, .width = kind.width, .colour = {element.r, element.g, element.b}})
                     .alpha(element.alpha);
  element.width = shown.width() * element.xScale;
  element.height = shown.height() * element.yScale;
  return {.shown = shown};
}

}  // namespace

void ElementView::remove() const { shown.remove(); }

ElementView drawElement(projectObject& element, const CanvasMapping& mapping, CharacterMotion motion) {
  ElementView view;
  switch (element.kind()) {
    case Kind::picture:
      view = drawPicture(element);
      break;
    case Kind::character:
      view = drawCharacter(element, motion);
      break;
    case Kind::text:
      view = drawText(element);
      break;
    case Kind::none:
      return {};
  }
  pose(view, element, mapping);
  return view;
}

void pose(const ElementView& view, const projectObject& element, const CanvasMapping& mapping) {
  view.shown.at(mapping.toCanvasX(element.x), mapping.toCanvasY(element.y))
      .scale(element.xScale * mapping.scale, element.yScale * mapping.scale)
      .rotation(element.kind() == Kind::picture ? element.rotation : 0)
      .alpha(element.alpha)
      .show();
}

Path pictureFile(const std::string& object) {
  if (object.starts_with("Project/"))
    return documents / (toplevelPath + projectName + object.substr(object.rfind('/')));
  if (!fileExists(documents / object)) {
    const auto dot = std::min(object.rfind('.'), object.size());
    const std::string sharper = object.substr(0, dot) + "@2x" + object.substr(dot);
    for (auto& file : {sharper, object})
      if (fileExists(documents / (file + "e"))) creator::decryptfile::decryptFile(file + "e", file);
  }
  return documents / object;
}

std::string shelfPicture(std::string file) {
  if (deviceName == "Win32" && file.ends_with('e'))
    file.pop_back();
  else if (deviceName == "Win32" && fileExists(documents / (file + "e")))
    return "";
  const bool isPicture =
      std::ranges::any_of(creator::pictureEndings, [&](auto ending) { return file.ends_with(ending); });
  return isPicture && file.find("@2x.") == std::string::npos ? file : "";
}

std::string packOf(const projectObject& element) {
  constexpr std::string_view assets = "Assets/";
  if (!element.object.starts_with(assets)) return "";
  std::string inside = element.object.substr(assets.size());
  auto end = inside.find('/');
  return end == inside.npos ? "" : inside.substr(0, end);
}

}  // namespace app::editor
