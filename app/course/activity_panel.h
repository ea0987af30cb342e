// Shared by the two lists of an activity, the teacher's (list_handler.h) and the pupil's
// (list_handler_student.h): the panel that slides down over a topic, and the archives for sending works.
#pragma once

#include "app/controls/overlay.h"
#include "app/creator/project.h"

namespace app {

class ActivityPanel : public Overlay {
 public:
  // At first only shows the shade, the text `waiting` and the close button.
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

// Asks for confirmation before works are handed in, sent back or ordered as copies.
void askToSend(Overlay& question, bool isOrder, std::function<void()> yes);

// Returns a message if a work has too many elements to be handed in or opened, else "". Each element costs
// the receiving device time whenever it draws a frame.
std::string sizeErrorText(const creator::Pages<creator::projectObject>& pages);

// Whether a project's file is part of the work, by its name.
bool isWorkFile(const std::string& file);
bool isLowercaseWorkFile(const std::string& file);  // only with a lowercase ending: not "Cat.PNG"

// A folder to pack, and the name of its archive in the documents folder.
struct Parcel {
  Path folder;
  std::string archive;
  std::string answeredVersion{};  // for a teacher's answer: ETag of the version that she has read
};
// Packs all parcels while the busy dialog shows `busyText`. Then calls `then`, which has to close the dialog.
// If the disk is full, closes it with a message instead.
void pack(std::vector<Parcel> parcels, std::function<bool(const std::string& file)> belongs,
          const std::string& busyText, std::function<void()> then);

}  // namespace app
