// The code that the teacher's list of works (list_handler.h) and the pupil's page about her own work
// (list_handler_student.h) share: the panel that slides down over the topic's screen, and the archives in
// which works are sent.
#pragma once

#include "app/controls/overlay.h"
#include "app/creator/project.h"

namespace app {

class ActivityPanel : public Overlay {
 public:
  // Shows only the shade, the text `waiting` and the close button. The panel itself, with its background
  // `picture`, appears when `slideIn` is called.
  void open(const Path& picture, const std::string& waiting);
  bool isOpen() const { return shown() && !isClosing_; }

  Group page() const { return page_; }  // slides together with everything that is added to it
  Text waiting() const { return waiting_; }
  Object control(const std::string& name, const Path& picture, double x, double y, std::function<void()> act);

  void slideIn(std::function<void()> arrived);
  void slideOut();

 private:
  Group page_;
  Text waiting_;
  Object close_;  // visible from the start, since it may take long until the page appears
  bool isClosing_ = false;
};

// Asks for confirmation before works are handed in or sent back. If `isOrder` is true, asks before printed or
// electronic copies of them are ordered, and shows the prices.
void askToSend(Overlay& question, bool isOrder, std::function<void()> yes);

// Returns a message if a work has too many elements to be handed in or opened, else "". Very many elements
// would slow down the device on which the work is opened.
std::string sizeErrorText(const creator::Pages<creator::projectObject>& pages);

// Returns whether a file with this name in a project's folder has to be sent with the work.
bool isWorkFile(const std::string& file);
bool isLowercaseWorkFile(const std::string& file);  // only with a lowercase ending: not "Cat.PNG"

// A folder to pack, and the name of its archive in the documents folder.
struct Parcel {
  Path folder;
  std::string archive;
  std::string answeredVersion{};  // for a teacher's answer: the ETag of the version that she has read
};
// Packs all parcels while the busy dialog shows `busyText`. Then calls `then`, which has to close the dialog.
// If the disk is full, closes it with a message instead.
void pack(std::vector<Parcel> parcels, std::function<bool(const std::string& file)> belongs,
          const std::string& busyText, std::function<void()> then);

}  // namespace app
