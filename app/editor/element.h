// Draws an element of a page: a picture, a character or a text. Used by the editor, the preview and the
// covers of the child's books.
#pragma once

#include "app/editor/workspaces.h"
#include "app/effects/createSpine.h"

namespace app::editor {

struct ElementView {
  Object shown;  // a character's group, or the picture or text itself
  Spine character;
  bool isPlaceholder = false;  // its files are missing, and a placeholder is shown

  explicit operator bool() const { return shown.exists(); }
  void remove() const;
};

// What a character does after it was drawn.
enum class CharacterMotion { none, playsOnce };

// Draws an element on top of the stage. If the element is a text, stores its size in `element`. For the
// empty slot of a deleted element, returns an empty view.
ElementView drawElement(projectObject& element, const CanvasMapping& mapping,
                        CharacterMotion motion = CharacterMotion::none);

// Shows the view with the position, scales and opacity in the element's record. Only pictures are rotated.
void pose(const ElementView& view, const projectObject& element, const CanvasMapping& mapping);

// Returns the path of a picture. The child's own ones are in the project's folder. On the desktop build the
// pictures of packs are encrypted, and are decrypted here if necessary.
Path pictureFile(const std::string& object);

// Returns the name by which books refer to a picture file in a pack's folder: "fox.png", also for the
// encrypted file "fox.pnge". Returns "" for other files, and for those that are only another version of a
// picture: its decrypted copy, and its version in double resolution ("fox@2x.png").
std::string shelfPicture(std::string file);

// Returns the asset pack of an element ("Animals"), or "" if its picture isn't from a pack.
std::string packOf(const projectObject& element);

}  // namespace app::editor
