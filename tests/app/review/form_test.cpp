// The form in which editors and reviewers correct a submitted book.
#include "app/creator/files.h"
#include "app/creator/shared.h"
#include "tests/app/sign_in.h"

namespace app::creator {
namespace {

class ReviewApp : public App {
 public:
  ReviewApp() { signIn(*this, "edith"); }
  // Opens the form as the list of books does.
  void open(const std::string& submit = "true") {
    run(
        [](std::string submit) {
          folderName = "7-Fox";
          toplevelPath = "Review/";
          isSubmit = submit;
          goTo("creator.intermediate");
        },
        submit);
    settle(200ms);
    ASSERT_EQ(screen(), "creator.reviewer_creator");
  }
  void put(const std::string& file, const std::string& text) {
    write("documents/Review/7-Fox/" + file, text);
  }
  std::string text(const std::string& file) { return read("documents/Review/7-Fox/" + file); }
  void putBook() {
    put("7-Fox.xml", R"(<book published="true"><page num="0"><frame><obj type="title" textstr="The Fox"/>
      <obj type="author" textstr="Created By: Anna"/><obj type="category" textstr="none"/>
      <obj type="bookType" textstr="Comic Book"/><obj type="feedback" textstr="NA"/></frame></page>
      <page num="1"/></book>)");
    // A text in the book must not be mistaken for the editor's feedback.
    put("arr.xml", R"(<arr><page><panel><object objType="text" textSizeType="feedback" textstr="A fox" x="100"
      y="300" frameX="10" frameY="10" frameWidth="497" frameHeight="497" panelType="2"/></panel><panel/></page>
      </arr>)");
    std::string frames = "<frame><page>";
    for (auto y : {"10", "517"}) {
      frames += "<panel>";
      for (auto x : {"10", "517"})
        frames +=
            "<object frameX=\""s + x + "\" frameY=\"" + y + "\" frameWidth=\"497\" frameHeight=\"497\"/>";
      frames += "</panel>";
    }
    put("frame.xml", frames + "</page></frame>");
  }
};

}  // namespace

TEST(ReviewForm, KeepsEachVoiceWithItsPage) {
  ReviewApp edith;
  edith.putBook();
  edith.put("p1_f1.wav", "a fox");
  for (bool isSaved : {true, false}) {
    edith.open();
    edith.touch("creator/review_button.png");
    edith.run(
        [](bool isSaved) {
          EXPECT_TRUE(moveVoices({newPage, 0}));
          arr.insert(arr.begin(), std::vector<std::vector<projectObject>>(2));
          frame.insert(frame.begin(), std::vector(frame[0]));
          EXPECT_TRUE(!isSaved || globalSaveProject());
          leaveWorkspace();
        },
        isSaved);
    edith.touch("creator/close.png");
    EXPECT_EQ(edith.text("p2_f1.wav"), "a fox") << isSaved;
  }
}

TEST(ReviewForm, CorrectsABookAndLeadsToItsPages) {
  ReviewApp edith;
  edith.putBook();
  edith.open();
  edith.fill("Enter Description", "A fox is lost.");
  edith.touch("-- Select --");
  edith.touch("FairyTales");
  edith.touch("Book Rejected Msgs");
  edith.advance(500ms);
  edith.touch(512, 100);  // the first of the prepared messages
  EXPECT_NE(edith.find("Enter Feedback").text.find("empty panels"), std::string::npos);
  edith.touch("creator/save_button.png");
  edith.settle(300ms);
  EXPECT_TRUE(edith.shows("Project saved succesfully."));
  EXPECT_TRUE(edith.has("documents/7-Fox.zip"));
  for (auto part : {"A fox is lost.", "FairyTales", "Created By: Anna",
                    "isFree=\"true\" isFeatured=\"false\"", "empty panels", "textstr=\"A fox\""})
    EXPECT_NE(edith.text("7-Fox.xml").find(part), std::string::npos) << part << edith.text("7-Fox.xml");

  // 7-Fox-bk.zip is the package for the store. It contains the title and the pages, but not the feedback. So
  // a save deletes it only if the title or the pages have changed.
  edith.put("7-Fox-bk.zip", "the pages");
  edith.fill("Enter Feedback", "Well done");
  edith.touch("creator/save_button.png");
  edith.settle();
  EXPECT_EQ(edith.text("7-Fox-bk.zip"), "the pages");
  edith.run([] { book.isFeaturedValue = true; });
  edith.touch("creator/review_button.png");
  EXPECT_EQ(edith.screen(), "creator.work_space_comic");
  edith.run([] {
    arr[0][0][0].textstr = "Two foxes";
    EXPECT_TRUE(globalSaveProject());
    goTo("creator.reviewer_creator");
  });
  edith.advance(300ms);
  EXPECT_TRUE(edith.shows("Saved Current Book - \"The Fox\""));
  EXPECT_FALSE(edith.has("documents/Review/7-Fox/7-Fox-bk.zip"));
  EXPECT_NE(edith.text("7-Fox.xml").find("Two foxes"), std::string::npos);
  EXPECT_EQ(edith.find("Enter Feedback").text, "Well done");

  edith.open("false");
  edith.touch("creator/review_button.png");
  EXPECT_EQ(edith.screen(), "creator.preview");
}

TEST(ReviewForm, KeepsTheFeedbackWhenTheMessagesAreOpenedWithADoubleTap) {
  ReviewApp edith;
  edith.putBook();
  edith.open();
  edith.fill("Enter Feedback", "Well done");
  const ObjectSnapshot link = edith.find("Book Rejected Msgs");
  edith.touch(link);
  edith.touch(link);
  EXPECT_EQ(edith.find("Enter Feedback").text, "Well done");
}

// A list of messages or categories covers the check boxes. A double tap in the list closes it with the first
// tap, and the second one is on a check box.
TEST(ReviewForm, KeepsItsCheckBoxesAfterADoubleTapInAList) {
  for (auto list : {"Book Rejected Msgs", "-- Select --"}) {
    ReviewApp edith;
    edith.putBook();
    edith.open();
    edith.touch(list);
    edith.advance(1s);
    for (int taps = 0; taps < 2; ++taps) edith.touch(662, 350);
    EXPECT_FALSE(edith.run([] { return book.isFeaturedValue; })) << list;
    edith.advance(500ms);
    edith.touch(662, 350);
    EXPECT_TRUE(edith.run([] { return book.isFeaturedValue; })) << list;
  }
}

TEST(ReviewForm, AllowsRejectingDamagedBooks) {
  ReviewApp edith;
  edith.putBook();
  edith.put("frame.xml", "<frame><page>");
  const std::string elements = edith.text("arr.xml");
  edith.open();
  EXPECT_TRUE(edith.shows("The pages of this book are damaged. You can only write to its author."));
  edith.fill("Enter Feedback", "Please send it again");
  edith.touch("creator/review_button.png");
  EXPECT_EQ(edith.screen(), "creator.reviewer_creator");
  edith.touch("creator/save_button.png");
  edith.settle();
  EXPECT_TRUE(edith.has("documents/7-Fox.zip"));
  EXPECT_EQ(edith.text("arr.xml"), elements);
  EXPECT_EQ(edith.text("frame.xml"), "<frame><page>");
  EXPECT_NE(edith.text("7-Fox.xml").find("Please send it again"), std::string::npos);
  EXPECT_NE(edith.text("7-Fox.xml").find("<page num=\"1\"/>"), std::string::npos);

  // A book that isn't on this device can't be saved.
  ReviewApp other;
  other.open();
  other.touch("creator/save_button.png");
  EXPECT_TRUE(other.shows("This book is not on this device. Please sync the books again."));
  EXPECT_FALSE(other.has("documents/7-Fox.zip"));
}

}  // namespace app::creator
