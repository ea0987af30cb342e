// An element of a page, drawn: a picture, a character or a text. The editor and the previews show it alike.
#pragma once

#include "app/editor/workspaces.h"
#include "app/effects/createSpine.h"

namespace app::editor {

struct ElementView {
  Object shown;  // a character's group, else the picture or the text itself
  Spine character;
  bool isDeleted = false;  // its files are missing: a placeholder stands there

  explicit operator bool() const { return shown.exists(); }
  void remove() const;
};

// Draws it on top of the stage, at its place in `places`. A character stands still in its pose, unless it is
// to show itself `moving`, once. A text notes how large it has become. An element of no kind gives no view.
ElementView drawElement(projectObject& element, const Places& places, bool moving = false);

// Puts it where its record says: after a scroll, an effect, a refused drag.
void pose(const ElementView& view, const projectObject& element, const Places& places);

// Where a picture lies. The child's own ones stand in the project's folder. On the desktop build the pictures
// of packs are enciphered; this deciphers the file when only that is there.
Path pictureFile(const std::string& object);

// What a file in a folder of packs is called in a book; "" when it is no picture, or only the sharper or the
// plain twin of another file there.
std::string shelfPicture(std::string file);

// The asset pack that an element comes from: "Animals"; "" for a picture of the child's own.
std::string packOf(const projectObject& element);

}  // namespace app::editor
