// Declarations shared by the files of ImageHandler.
#pragma once

#include "app/Reader/ImageHandler.h"
#include "app/Reader/convertXml.h"
#include "app/controls/overlay.h"

namespace app::Reader::ImageHandler {

// ---- Photo slots (slots.cpp) ----
// Returns a slot of the open frame by its index there.
Json& slot(int index);
Object slotView(int index);
std::string newPhotoName(int index);  // a unique name for a new photo
Path photoFile(const std::string& name);
// Puts a saved photo into a slot and saves the slot list. If the list can't be saved, leaves the slot as it
// was and returns false.
bool assignPhoto(int index, const std::string& name, double width);

inline Overlay dialog;
inline const std::string assets = "Reader/assets/";

// ---- Taking and cropping photos (taking.cpp) ----
void showSourceDialog(int index);
void closePhotoScreen();

// ---- Gestures and help (gestures.cpp) ----
enum class Change { position, size };
// Lets the child drag the object with one finger and resize it with two.
void makeAdjustable(const Object& object, std::function<void(Change)> changed);

struct Help {
  const char* picture;
  double x, y;
  Ms wait{0};
  double okBelow = 0;  // distance of the OK button below the centre; 0: no button, the help closes by itself
};
void showHelp(Help help);  // after `wait`; replaces any help that is shown or pending
void closeHelp();

}  // namespace app::Reader::ImageHandler
