// Books as archives: to be printed by the school, for the store, and for the offline edition's launcher.
#include <algorithm>
#include <array>

#include "app/creator/parsehandler.h"
#include "app/creator/project_page/parts.h"
#include "app/doors.h"
#include "app/look.h"
#include "app/parse/arrivals.h"
#include "app/parse/parsehandler.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::creator {

using namespace cloud;

namespace {

Overlay page, question;
bool packing = false;

struct ShareMode {
  const char *name, *ending;
  bool forLauncher;    // of the offline edition, which knows whose it is by its name
  const char* begins;  // what the child reads then,
  const char* ends;    // and when the archive is there
};
constexpr ShareMode shareModes[]{
    {"publish", ".zip", false, nullptr, publishingIsClosed},
    {"print", "_print.zip", false,
     "Getting ready to submit the order for your personalized hard-copy. Please wait...", nullptr},
    {"eBook", "_ebook.zip", false,
     "Getting ready to submit the order for your personalized soft-copy. Please wait...", nullptr},
    {"hardcopy", ".hardcopy", true, "Please wait ...",
     "Your book is saved. To send this book to Team Tallowin for getting hardcopy, please exit this app and "
     "select Project->Hardcopy option in this Launcher app."},
    {"publishing", ".publishing", true, "Please wait ...",
     "Your book is saved. To send this book to Team Tallowin for publishing, please exit this app and select "
     "Project->Publish option in this Launcher app."}};

// Voices stay with the child; a teacher's go along.
bool isPacked(const std::string& file) {
  constexpr std::array voices{".mp3", ".wav", ".aif"};
  auto isOne = [&](auto ending) { return file.ends_with(ending); };
  return file.ends_with(".xml") || hasPictureName(file) ||
         (user().isTeacher() && std::ranges::any_of(voices, isOne));
}

Chain pack(const ShareMode* mode, Path project, std::string name) {
  packing = true;
  if (mode->begins) toast->show(mode->begins, 3000ms);
  const Path archive = documents / name;
  const bool isWhole = co_await packProject(project, archive, isPacked);
  packing = false;
  if (!isWhole) co_return toast->show(couldNotSave(), 5200ms);
  if (mode->name == "publish"s && hasDoor("publish"))
    co_return parseHandlerCreator->createOrUpdateBookUploadFile(archive);
  if (mode->ends) co_return toast->show(mode->ends, 10s);
  startProgressDialog(mode->begins);
  parseHandlerPBF->uploadCreatorProjectFile(usersessiondata, name, archive);
}

void askToPrint() {
  question.open("assets/print_pricing_page.png");
  auto close = [] { question.remove(); };
  question.closeButton("assets/close.png", 40, 45, close);
  question.picture("assets/no.png", centreX + 90, 530).onPress(close);
  question.picture("assets/yes.png", centreX - 90, 530).onPress([] {
    question.remove();
    page.remove();
    packBook(isOffline ? "hardcopy" : "print");
  });
}

}  // namespace

void createSharePage() {
  if (!isCurrent()) return;
  page.open("creator/error_page.png", 0.8);
  page.closeButton("creator/close.png");
  page.text("What should your book become?", centreX - 20, 247,
            {.size = 28, .colour = look::ink, .bold = true});
  page.picture("assets/print.png", centreX - 110, centreY).onPress(askToPrint);
  page.picture("creator/publish_button.png", centreX + 110, centreY).onPress([] {
    if (hasDoor("publish")) page.remove();
    startPublishing();
  });
}

void removeSharePage() {
  question.remove();
  page.remove();
}

bool isBeingSent() {
  if (!packing && !parseHandlerCreator->isSubmitting()) return false;
  toast->show("Your book is getting uploaded to Jubra N Grow Store. Please wait...", 3000ms);
  return true;
}

void packBook(const std::string& shareMode) {
  auto mode = std::ranges::find(shareModes, shareMode, &ShareMode::name);
  if (!isCurrent() || mode == std::end(shareModes)) return;
  std::string owner = mode->forLauncher ? toplevelPath : "";
  std::ranges::replace(owner, '/', '_');
  if (isBeingSent()) return;
  pack(mode, projectFolder(), owner + projectName + mode->ending);
}

}  // namespace app::creator
