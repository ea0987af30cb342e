#include "app/editor/picking.h"

#include "app/editor/clipboard.h"
#include "app/editor/effects.h"
#include "app/editor/ownPictures.h"
#include "app/editor/shelf.h"
#include "app/editor/textBox.h"
#include "app/toast.h"

namespace app::editor {
namespace {

Timer addGuard;  // ignores a second touch, which would add another picture on top of the first

void addPicture(const std::string& file) {
  projectObject element;
  element.object = file;
  addGuard = after(500ms, [] {});
  popIn(addElement(element, ElementSource::picture), [=] {
    if (!file.starts_with("Assets/Abc/")) return select(lastFrameElement());
    openFolder("Assets/Abc/Paragraph");  // next, the child adds the text for the speech bubble
  });
}

void addText(const std::string& file) {
  projectObject element;
  element.isText = true;
  element.textstr = firstWords;
  for (auto& kind : textKinds)
    if (file == kind.shelfPicture) element.textSizeType = kind.textSizeType;
  element.r = currentTextColor.r;
  element.g = currentTextColor.g;
  element.b = currentTextColor.b;
  const int slot = addElement(element, ElementSource::text);
  select(slot);
  popIn(slot, [] {
    select(lastFrameElement());
    textBox.focus();
  });
}

// `file`: the character's portrait on the shelf. The character itself is in another folder.
void addCharacter(const std::string& file) {
  const auto name = file.rfind('/') + 1;
  const std::string folder = "SpineAnimation/Spine/" + file.substr(name, file.rfind('.') - name);
  projectObject element;
  element.jsonPath = folder + "/skeleton.json";
  element.assetsPath = folder + "/Images";
  if (characterInFrame(element.assetsPath))
    return toast->show("In a "s + (workspace->isComic() ? "panel" : "page") +
                           ", you can add a particular asset from the animation folder only once.",
                       4000ms);
  const auto animations = getAnimations(folder);
  if (animations.empty() || animations[0].empty()) return print(folder + " lists no animations");
  element.animation = animations[0];
  addElement(element, ElementSource::character);
}

void add(const std::string& file) {
  auto isIn = [&](const char* folder) { return file.starts_with(folder); };
  if (isIn("Assets/User/")) return copyUserPicture(file);
  if (isIn("SpineAnimation/Animation/")) return addCharacter(file);
  if (isIn("Assets/Abc/Text/") || isIn("Assets/Abc/Paragraph/")) return addText(file);
  if (!isIn("Assets/Spine/") || workspace->offersSpinePictures) addPicture(file);
}

void replace(const std::string& file) {
  if (file == textKinds[0].shelfPicture) return;
  if (file.starts_with("Assets/User/")) return copyUserPicture(file);
  if (file.starts_with("SpineAnimation/Animation/"))
    return toast->show(
        "The image you are trying to replace cannot be replaced with any of the assets from the animation "
        "folder.",
        5000ms);
  replacePicture(file);
}

}  // namespace

void pickFromShelf(const std::string& file) {
  // Ignores touches while the shelf is closing, and for a moment after a picture was added.
  if (!isShelfOpen() || addGuard.running()) return;
  selectedElement == noElement ? add(file) : replace(file);
}

void replacePicture(const std::string& object) {
  auto& element = *selectedRecord();
  if (element.kind() == Kind::text)
    return toast->show("You cannot replace a text asset by an image asset.", 3600ms);
  if (element.kind() == Kind::character) return tellNotReplaceable();
  element.object = object;
  redrawElement(selectedElement);
}

void tellNotReplaceable() {
  toast->show(
      "Sorry! You can't replace this character. You need to delete this character and then select a new "
      "character.",
      4000ms);
}

}  // namespace app::editor
