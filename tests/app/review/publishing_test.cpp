// The whole way of a child's book: to the editor, to a reviewer and back, to the store, and to another child.
// Until the book is in the store, first the network and then the battery fails at each step.
#include <filesystem>

#include "app/creator/files.h"
#include "app/creator/parsehandler.h"
#include "tests/app/client/person.h"
#include "tests/exporter/program.h"

namespace app {
namespace {

class Participant : public Person {
 public:
  Participant(Cloud& cloud, const std::string& name)
      : Person(cloud, "", {{"doors", "reviews publish"}}), cloud_(cloud) {
    signIn(name);
  }

  // `act` has to fail without the services, and to succeed with them. Then the battery runs out.
  void step(const std::string& done, const std::function<void()>& act) {
    SCOPED_TRACE(done);
    cloud_.fail({{.service = "web", .how = "refused"}});
    act();
    EXPECT_FALSE(shows(done));
    cloud_.heal();
    advance(10s);
    act();
    EXPECT_TRUE(shows(done)) << testing::PrintToString(toasts());
    restart();
  }
  void restart() {
    kill();
    start();
    advance(1s);
  }

  // ---- The child ----
  void write() {  // a comic of one page, with a picture and a character from different packs
    run([] {
      using namespace creator;
      toplevelPath = "Project/anna/";
      projectName = "Fox";
      book = {.ActualProjectName = "The Fox", .penName = "Anna", .bookType = "Comic Book"};
      frame = {bookTypes()[0].newPage};
      const projectObject words{.textstr = "A fox runs",
                                .isText = true,
                                .x = 200,
                                .y = 400,
                                .frame = frame[0][0][0],
                                .panelType = 2};
      projectObject fox = words, crab = words;
      fox.isText = crab.isText = false;
      fox.object = "Assets/Animals/Forest/fox.png";
      crab.assetsPath = "SpineAnimation/Spine/Crab/Images";
      crab.jsonPath = "SpineAnimation/Spine/Crab/skeleton.json";
      crab.animation = "walk";
      arr = {{{fox, crab, words}, {}}};
      EXPECT_TRUE(writeAllFiles());
      projectName = "";
    });
  }
  void openHerBooks() {
    touch("assets/create.png");
    settle(1s);
    touch("creator/open_button.png");
    advance(1s);
  }
  void fillInTheForm() {
    openHerBooks();
    touch("The Fox");
    advance(2s);
    touch("creator/home_button.png");
    advance(1s);
    if (shows("creator/yes.png")) touch("creator/yes.png");
    advance(1s);
    touch("creator/publish_button.png");
    touch("creator/next_button.png");
    fill("Enter Description", "A fox is lost.");
    fill("Enter Language", "English");
    touch("-- Select --");
    touch("AnimalTales");
    touch("creator/next_button.png");
  }
  void submit() {
    touch("creator/submit_button.png");
    for (auto& shown : findAll())
      if (int a = 0, b = 0; std::sscanf(shown.content.c_str(), "%d x %d", &a, &b) == 2) {
        touch(shown.bounds.right + 50, (shown.bounds.top + shown.bounds.bottom) / 2);
        type(std::to_string(a * b));
      }
    touch("creator/ok_button.png");
    settle(1s);
  }

  // ---- The editor and the reviewer ----
  void openTheList() {
    touch("assets/reviewer_btn.png");
    touch("Select Class");
    touch("BooksCreated");
  }
  void sync() {
    touch("syncBooks");
    settle(500ms);
  }
  void writeAbout(const std::string& book, const std::string& feedback) {
    openTheList();
    sync();
    touch(book);
    settle(1s);
    fill("Enter Feedback", feedback);
  }
  void saveAndClose() {
    touch("creator/save_button.png");
    settle(1s);
    touch("creator/close.png");
    advance(2s);
  }
  void press(const std::string& control) {
    touch(control);
    settle(300ms);
  }

  void exportBooks() {  // runs the exporter on all books in the review folder
    for (auto& book : std::filesystem::directory_iterator(folder() + "/documents/Review"))
      EXPECT_EQ(exportBook(*this, book.path()), 0) << read("output");
  }

 private:
  Cloud& cloud_;
};

}  // namespace

TEST(Publishing, LeadsABookFromOneChildToAnother) {
  Cloud cloud;
  // Removes the bundled book from the review lists.
  cloud.adminCommand({"set", "BooksCreated", "The_Red_Balloon", "status=Rejected"});
  Participant anna(cloud, "anna"), edith(cloud, "edith"), ravi(cloud, "ravi");

  anna.write();
  anna.fillInTheForm();
  anna.step(
      "Congrats! You have successfully uploaded your book to Jubra N Grow Store. We will be reviewing your "
      "book "
      "for quality purposes. Please check the publishing status of your book in \"Open Existing Book\" page.",
      [&] { anna.submit(); });

  edith.openTheList();
  edith.step("EdDld", [&] { edith.sync(); });
  edith.writeAbout("The Fox", "NA");
  edith.saveAndClose();
  edith.step("Assgn2Revwr", [&] {
    edith.press("Not assigned");
    edith.advance(500ms);
    if (edith.shows("ravi")) edith.press("ravi");
  });

  ravi.openTheList();
  ravi.step("RevwrDld", [&] { ravi.sync(); });
  ravi.writeAbout("The Fox", "I like how it runs.");
  ravi.saveAndClose();
  ravi.step("RevwrDone", [&] { ravi.press("assets/review_approve.png"); });

  edith.openTheList();
  edith.step("EdProc", [&] { edith.sync(); });
  edith.writeAbout("The Fox", "What a fox!");
  edith.fill("Enter Language", "en ");  // keyboards add a blank after a word
  edith.saveAndClose();
  EXPECT_TRUE(edith.shows("Approved"));  // ravi's verdict
  edith.exportBooks();
  // The book is in the store, but the record of its review can't be updated, and the battery runs out.
  cloud.fail({{.service = "web", .path = "/api/update", .how = "refused"}});
  edith.press("assets/review_approve.png");
  cloud.heal();
  edith.restart();
  edith.openTheList();
  edith.sync();
  // Edith opens the drop-down, which shows "BooksCreated", and selects another class of books. Until the next
  // sync, the list still shows The Fox, and she can approve it.
  edith.touch("BooksCreated");
  edith.touch("ComicsCreated");
  edith.step("Done", [&] { edith.press("assets/review_approve.png"); });

  const Json published = Json::parse(cloud.adminCommand({"list", "BooksPublished", "username=anna"}));
  // Edith has approved the book twice, but the store has only one copy of it.
  ASSERT_TRUE(published.is_object()) << published;
  EXPECT_EQ(published["title"], "The Fox");

  Participant ben(cloud, "tallowin");
  ben.touch("assets/read.png");
  ben.settle(100ms);
  ben.touch("AnimalTales");
  ben.settle(400ms);
  ben.touch(published["objectId"].get<std::string>());
  ben.settle(10ms);
  ben.press("Reader/assets/download_button.png");
  ben.touch("Reader/assets/open_button.png");
  ben.advance(500ms);
  ben.touch("Reader/assets/help_page.jpg");
  ben.advance(2s);
  EXPECT_EQ(ben.screen(), "Reader.simple_reader");

  anna.run([] { parseHandlerCreator->queryBooksStatsSinceLast(); });
  anna.settle();
  anna.openHerBooks();
  EXPECT_TRUE(anna.shows("Published"));
}

TEST(ReviewList, OffersReviewersWhoWereAddedLater) {
  Cloud cloud;
  Participant edith(cloud, "edith");
  edith.openTheList();
  edith.sync();
  edith.press("Not assigned");
  ASSERT_TRUE(edith.shows("ravi"));
  cloud.adminCommand({"set", "_User", "new", "username=rosa", "password=sunny-days",
                      "email=rosa@storymint.example", "reviewrole=Reviewer"});
  edith.press("Reader/assets/close_button.png");
  edith.sync();
  edith.press("Not assigned");
  EXPECT_TRUE(edith.shows("rosa"));
}

}  // namespace app
