// Closes a book. In a photo book, also saves the list of the child's photos, and deletes unused photos.
#include <set>

#include "app/Reader/simple_reader/parts.h"
#include "app/dialogs.h"
#include "app/toast.h"

namespace app::Reader::simple_reader {
namespace {

bool isFromLibrary() { return course::output == wholeLibrary; }

bool isRated() {
  auto books = StorymintGlobalDb.rows("SELECT isBookRated FROM MyLibrary WHERE objectId = ?", {bookObjectId});
  return !books.empty() && books[0]["isBookRated"] == "true";
}

std::set<std::string> photosInUse() {
  std::set<std::string> names;
  for (auto& page : userImageData)
    for (auto& frame : page)
      for (auto& slot : frame) names.insert(textAt(slot, "name") + ".png");
  return names;
}

}  // namespace

void goHome() {
  if (!isFromLibrary()) {
    if (!leaveTimer.running()) leaveTimer = after(50ms, [] { goTo("topic_contents_layout"); });
  } else if (isRated() || !registration || book.frames.empty()) {  // a book that didn't open can't be rated
    goTo("Reader.store_main");
  } else {
    registration->showRatingPage();
  }
}

void leaveByKey() {
  if (isFromLibrary()) return goTo("Reader.store_main");
  goTo("topic_contents_layout");
  toast->show("Book closed.", 2000ms);
}

void savePhotos() {
  removeFile(bookFile("recordings/myImage.jpg"));
  if (userImageData.empty()) return;
  // image_data.xml lists the photos that the book shows. If it can't be written, the old list stays. That one
  // may refer to any of the photos, so none is deleted.
  if (!writeFile(bookFile("image_data.xml"), selfImageDataXml(userImageData))) return;
  const auto used = photosInUse();
  const Path recordings = bookFile("recordings");
  for (auto& name : listFolder(recordings))
    if (fileExists(recordings / name) && !name.ends_with(book.voiceExtension) && !used.contains(name))
      removeFile(recordings / name);
}

}  // namespace app::Reader::simple_reader
