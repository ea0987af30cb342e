// Packs books into archives: for the store's editors, and for orders of printed or electronic copies. At
// present, no control opens the page for these orders (`createSharePage`). In the offline edition of the app,
// a separate program sends the orders for printed copies: the launcher.
#include <algorithm>
#include <array>

#include "app/creator/parsehandler.h"
#include "app/creator/project_page/parts.h"
#include "app/features.h"
#include "app/look.h"
#include "app/parse/incoming.h"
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
  bool forLauncher;  // for the offline edition's launcher, which finds the owner by the file name
  const char* startMessage;
  const char* endMessage;  // when the archive is complete
};
constexpr ShareMode shareModes[]{
    {"publish", ".zip", false, nullptr, publishingClosedMessage},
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

// Only the archives of teachers include voice recordings.
bool isPacked(const std::string& file) {
  constexpr std::array voices{".mp3", ".wav", ".aif"};
  auto isOne = [&](auto ending) { return file.ends_with(ending); };
  return file.ends_with(".xml") || hasPictureName(file) ||
         (user().isTeacher() && std::ranges::any_of(voices, isOne));
}

DetachedTask pack(const ShareMode* mode, Path project, std::string name) {
  packing = true;
  if (mode->startMessage) toast->show(mode->startMessage, 3000ms);
  const Path archive = documents / name;
  const bool isComplete = co_await packProject(project, archive, isPacked);
  packing = false;
  if (!isComplete) co_return toast->show(saveFailedMessage(), 5200ms);
  if (mode->name == "publish"s && isFeatureEnabled("publish"))
    co_return parseHandlerCreator->createOrUpdateBookUploadFile(archive);
  if (mode->endMessage) co_return toast->show(mode->endMessage, 10s);
  startProgressDialog(mode->startMessage);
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
  if (!hasCurrentBook()) return;
  page.open("creator/error_page.png", 0.8);
  page.closeButton("creator/close.png");
  page.text("What should your book become?", centreX - 20, 247,
            {.size = 28, .colour = look::ink, .bold = true});
  page.picture("assets/print.png", centreX - 110, centreY).onPress(askToPrint);
  page.picture("creator/publish_button.png", centreX + 110, centreY).onPress([] {
    if (isFeatureEnabled("publish")) page.remove();
    startPublishing();
  });
}

void removeSharePage() {
  question.remove();
  page.remove();
}

bool tellIfBeingSent() {
  if (!packing && !parseHandlerCreator->isSubmitting()) return false;
  toast->show("Your book is getting uploaded to Jubra N Grow Store. Please wait...", 3000ms);
  return true;
}

void packBook(const std::string& shareMode) {
  auto mode = std::ranges::find(shareModes, shareMode, &ShareMode::name);
  if (!hasCurrentBook() || mode == std::end(shareModes)) return;
  std::string owner = mode->forLauncher ? toplevelPath : "";
  std::ranges::replace(owner, '/', '_');
  if (tellIfBeingSent()) return;
  pack(mode, projectFolder(), owner + projectName + mode->ending);
}

}  // namespace app::creator
