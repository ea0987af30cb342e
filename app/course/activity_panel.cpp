#include "app/course/activity_panel.h"

#include <algorithm>

#include "app/controls/confirm.h"
#include "app/course/grading.h"
#include "app/parse/incoming.h"
#include "app/toast.h"
#include "app/user.h"

namespace app {

constexpr double outOfView = -600;

void ActivityPanel::open(const Path& picture, const std::string& waiting) {
  const Object panel = Overlay::open(picture);
  isClosing_ = false;
  waiting_ = text(waiting, centreX, canvasHeight - 100, {.size = 30});
  page_ = engine::group().into(group()).hide();
  panel.into(page_);
  close_ = closeButton("assets/close.png", 40, 45, [this] { slideOut(); }).scale(1.2).name("list");
}

Object ActivityPanel::control(const std::string& name, const Path& picture, double x, double y,
                              std::function<void()> act) {
  return button(picture, x, y, std::move(act)).name(name).into(page_);
}

void ActivityPanel::slideIn(std::function<void()> arrived) {
  page_.y(outOfView).show();
  move(page_, {.y = 0}, 500ms, {.then = [this, arrived = std::move(arrived)] {
         waiting_.hide();
         close_.into(page_);
         arrived();
       }});
}

void ActivityPanel::slideOut() {
  isClosing_ = true;
  move(page_, {.y = outOfView}, 300ms, {.then = [this] { remove(); }});
}

void askToSend(Overlay& question, bool isOrder, std::function<void()> yes) {
  if (isOrder)
    confirm(question,
            user().isTeacher() ? "assets/print_pricing_teacher_page.png" : "assets/print_pricing_page.png",
            {}, std::move(yes));
  else
    confirm(question, "assets/common_page.png", "assets/submit_bg_text.png", std::move(yes));
}

std::string sizeErrorText(const creator::Pages<creator::projectObject>& pages) {
  constexpr std::size_t maxElements = 2'000;
  std::size_t elements = 0;
  for (auto& page : pages)
    for (auto& row : page) elements += row.size();
  return elements <= maxElements ? "" : "This work has too many pictures and texts to be shown. ";
}

static bool containsAny(const std::string& file, std::initializer_list<std::string_view> parts) {
  return std::ranges::any_of(parts, [&](auto part) { return file.find(part, 1) != file.npos; });
}

bool isLowercaseWorkFile(const std::string& file) { return containsAny(file, {"xml", "png", "jpg"}); }
bool isWorkFile(const std::string& file) {
  return isLowercaseWorkFile(file) || containsAny(file, {"PNG", "JPG"});
}

static cloud::DetachedTask packAll(std::vector<Parcel> parcels,
                                   std::function<bool(const std::string&)> belongs,
                                   std::function<void()> then) {
  TemporaryFolder scratch;
  const Path versionFile = scratch / answeredVersionFile;
  for (std::size_t i = 0; i < parcels.size(); ++i) {
    const Path archive = documents / parcels[i].archive;
    bool isPacked = co_await packProject(parcels[i].folder, archive, belongs);
    if (isPacked && !parcels[i].answeredVersion.empty()) {
      isPacked = writeFile(versionFile, parcels[i].answeredVersion);
      if (isPacked) isPacked = co_await cloud::addToArchive(archive, versionFile, answeredVersionFile);
    }
    if (isPacked) continue;
    for (auto& parcel : parcels) removeFile(documents / parcel.archive);
    co_return stopProgressDialog("The work could not be packed. " + freeSpaceHint());
  }
  then();
}

void pack(std::vector<Parcel> parcels, std::function<bool(const std::string& file)> belongs,
          const std::string& busyText, std::function<void()> then) {
  startProgressDialog(busyText);
  packAll(std::move(parcels), std::move(belongs), std::move(then));
}

}  // namespace app
