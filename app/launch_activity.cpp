// Opens the item that the user has chosen from a topic.
#include <algorithm>

#include "app/PlotGenerator/plot_generator_handler.h"
#include "app/course/grading.h"
#include "app/course/opening.h"
#include "app/course/screens.h"
#include "app/features.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::launch_activity {
namespace {

Group page;
Timer next;

void goToLater(const char* screen) {
  next = after(50ms, [=] { goTo(screen); });
}

void goBack() { goTo("topic_contents_layout"); }

void openBook(const course::Item& item) {
  course::output = item.dir.empty() ? wholeLibrary : item.dir;
  folderName = item.dir;
  bookType = item.type;
  goToLater("Reader.ReaderMain");
}

void openQuiz(const course::Item& item) {
  folderName = item.dir;
  quizPath = item.path;
  goToLater("Quiz.quiz_main");
}

// A submitted work is read-only until the teacher has returned it.
bool isSubmitted(const course::Item& item) {
  return !user().name().empty() && user().isStudent() &&
         getActivityStatus(item.dir, user().name()) == "Submitted";
}

void openProject(const course::Item& item) {
  // An item without a folder opens the child's own books, which require an account.
  if (item.dir.empty() && !user().isSignedIn()) {
    goBack();
    return openIfAllowed([] {});
  }
  const creator::CreatorOptions work{
      .root = item.dir.empty() ? "Project/" + user().name() + "/" : course::packFolder(),
      .folder = item.dir,
      .type = item.type,
      .isEditable = item.isSubmit && !isSubmitted(item)};
  if (item.kind == "createbook") return course::openProject(item, work);
  course::prepareProject(item, work);
  if (!PlotGenerator::init("PlotGenerator")) goBack();
}

struct Kind {
  const char* name;
  void (*open)(const course::Item& item);
};
constexpr Kind kinds[]{
    {"readbook", openBook}, {"createbook", openProject}, {"createplotbook", openProject}, {"quiz", openQuiz}};

}  // namespace

void create() {
  page = group();
  picture(documents / (course::packFolder() + "Images/topiclayout.png")).at(centreX, centreY).into(page);
  roundedRectangle(190, 60, 30).fill(black).alpha(0.7).at(centreX, canvasHeight - 50).into(page);
  text("Loading", {.size = 35}).at(centreX, canvasHeight - 50).into(page);
  isTouchEnabled = true;
  course::output = "";
  const auto item = course::chosenItem();
  const auto kind = std::ranges::find_if(kinds, [&](auto& kind) { return item && item->kind == kind.name; });
  if (kind != std::end(kinds)) return kind->open(*item);
  toast->show("This activity could not be opened.", 3000ms);
  goBack();
}

void exit() {
  next.cancel();
  page.remove();
}

}  // namespace app::launch_activity
