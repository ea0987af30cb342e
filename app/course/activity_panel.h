// What the two lists of an activity share, the teacher's (list_handler.h) and the pupil's
// (list_handler_student.h): the panel that slides down over a topic, and the archives in which work travels.
#pragma once

#include "app/controls/overlay.h"
#include "app/creator/project.h"

namespace app {

class ActivityPanel : public Overlay {
 public:
  // At first only the shade, and what is waited for.
  void open(const Path& picture, const std::string& waiting);
  bool isOpen() const { return shown() && !isClosing_; }

  Group page() const { return page_; }  // slides, with all that is put into it
  Text waiting() const { return waiting_; }
  Object control(const std::string& name, const Path& picture, double x, double y, std::function<void()> act);

  void slideIn(std::function<void()> arrived);
  void slideOut();

 private:
  Group page_;
  Text waiting_;
  Object close_;  // there from the first moment on: it may take long until the page comes
  bool isClosing_ = false;
};

// The question before work is sent off: handed in or given back, or ordered as a copy.
void askToSend(Overlay& question, bool isOrder, std::function<void()> yes);

// Why a work is neither handed in nor opened; "" when it is. Each picture and text costs the other device
// time, in every frame that it draws.
std::string tooMuchIn(const creator::Pages<creator::projectObject>& pages);

// Whether a project's file goes along, by its name.
bool isWork(const std::string& file);
bool isWorkInSmallLetters(const std::string& file);  // without "Cat.PNG"

// One archive in the documents for each folder.
struct Parcel {
  Path folder;
  std::string archive;
  std::string answers{};  // of an answer: the version that the teacher has read
};
// Behind the busy dialog. `then` runs when all are there, and has to end the dialog; without room for them
// the user reads it here.
void pack(std::vector<Parcel> parcels, std::function<bool(const std::string& file)> belongs,
          const std::string& busy, std::function<void()> then);

}  // namespace app
