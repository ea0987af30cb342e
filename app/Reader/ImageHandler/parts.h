// What the places, the taking and the help of photos share.
#pragma once

#include "app/Reader/ImageHandler.h"
#include "app/Reader/convertXml.h"
#include "app/controls/overlay.h"

namespace app::Reader::ImageHandler {

// ---- The places (slots.cpp) ----
// One place of the open frame, by its position there.
Json& slot(int index);
Object viewOf(int index);
std::string newName(int index);           // for a photo that is about to be saved
Path photoFile(const std::string& name);  // where it stands
// It has been saved. False: the book can't note whose it is, so that it would be lost one day.
bool keepPhoto(int index, const std::string& name, double width);

inline Overlay dialog;
inline const std::string assets = "Reader/assets/";

// ---- Taking and cutting out (taking.cpp) ----
void offerSources(int index);
void leaveTaking();

// ---- Fingers and help (fingers.cpp) ----
// One finger drags it, two make it larger or smaller.
enum class Change { place, size };
void adjustable(const Object& object, std::function<void(Change)> changed);

struct Help {
  const char* picture;
  double x, y;
  Ms wait{0};
  double okBelow = 0;  // 0: it has no button, and leaves by itself
};
void showHelp(Help help);  // in place of the one that shows or waits
void closeHelp();

}  // namespace app::Reader::ImageHandler
