#include "app/creator/reviewer_creator.h"

#include "app/EncryptionNDecryptionHandler.h"
#include "tests/engine/engine_test.h"

namespace app::creator {

// Anna has submitted a book, and Edith opens a copy of it. Before that, Edith had opened another book, whose
// data is still in the global variables.
class ReviewCopy : public EngineTest {
 protected:
  ReviewCopy() {
    put("Fox.xml", R"(<book version="9" published="true" platform="iPad" appname="Comics" competition="true"
      endDate="2026-12-24"><page num="0"><frame><obj type="title" textstr="The Fox"/>
      <obj type="author" textstr="Created By: Anna"/><obj type="description" textstr="none"/>
      <obj type="language" textstr="en"/><obj type="category" textstr="Select"/>
      <obj type="bookType" textstr="Greeting"/><obj type="grade" textstr=""/><obj type="penName" textstr="Mia"/>
      <obj type="plot" textstr="{bgIndex:3; charIndex:1; situationIndex:1; objIndex:1;}"/>
      <obj type="EditorRating" textstr="{EditorRating:{Story:4;},{Art, too:3;},}"/></frame></page></book>)");
    put("arr.xml", R"(<arr><page><panel><object name="" jsonPath="fox.json" animation="sit" x="300.5" y="200"
      frameX="10" frameY="10" frameWidth="1004" frameHeight="1004" isPinned="true"/></panel></page></arr>)");
    put("frame.xml", R"(<frame><page><panel><object frameX="10" frameY="10" frameWidth="1004"
      frameHeight="1004"/></panel></page></frame>)");
    toplevelPath = "Review/";
    projectName = folderName = "Fox";
    usersessiondata = {{"isLoggedIn", true}, {"userrole", "Teacher"}, {"fullname", "Edith"}};
    book = {.ActualProjectName = "Owl", .penName = "Bo", .grade = "A", .authorFullName = "Bo"};
    arr = {{{{.object = "owl.png"}}}};
    previousPlotData = "{bgIndex:7; charIndex:7; situationIndex:7; objIndex:7;}";
    categoriesList = {"Speed"};
    gradesValue = {1};
  }
  ~ReviewCopy() override {
    arr.clear();
    frame.clear();
    book = {};
    toplevelPath = "Project/";
    projectName = folderName = previousPlotData = bookType = "";
    usersessiondata = categoriesList = gradesValue = nullptr;
    ENDHandler = nullptr;
  }

  static void put(const std::string& file, const std::string& text) {
    ASSERT_TRUE(writeFile(documents / ("Review/Fox/" + file), text));
  }
  static std::string text(const std::string& file) {
    return readFile(documents / ("Review/Fox/" + file)).value_or("");
  }
};

TEST_F(ReviewCopy, KeepsItsAuthorsData) {
  ENDHandler = &desktopCipher;  // encrypts the files of projects, but not those of reviews
  ASSERT_TRUE(readReviewBookDetails());
  ASSERT_TRUE(loadReviewProjectFiles());
  EXPECT_EQ(book.authorFullName, "Anna");
  EXPECT_EQ(book.bookDescription, "");
  EXPECT_EQ(bookType, "Greeting");
  EXPECT_FALSE(arr[0][0][0].isLocked);

  book.feedback = "Say \"hi\" & <go>";
  book.isFeaturedValue = true;
  ASSERT_TRUE(writeAllReviewFiles());
  EXPECT_EQ(book.feedback, "Say \"hi\" & <go>");
  const std::string written = text("Fox.xml");
  for (std::string part :
       {R"( published="true" platform="iPad" appname="Comics" competition="true" endDate="2026-12-24")"
        R"( isFree="true" isFeatured="true">)",
        R"("title" textstr="The Fox")", R"("author" textstr="Created By: Anna")",
        R"("description" textstr="Enter your description here")", R"("category" textstr="Select")",
        R"("grade" textstr="NA")", R"("feedback" textstr="Say 'hi' , /go/")", R"("penName" textstr="Mia")",
        R"("plot" textstr="{bgIndex:3; charIndex:1; situationIndex:1; objIndex:1;}")",
        R"("EditorRating" textstr="{EditorRating:{Story:4;},{Art, too:3;},}")",
        R"(startX="29.04" startY="18.48" xScaleStart="0.66")"})
    EXPECT_NE(written.find(part), std::string::npos) << part << " in\n" << written;
  EXPECT_NE(text("arr.xml").find(R"(x="300.5")"), std::string::npos);
  EXPECT_EQ(text("arr.xml").find("isPinned"), std::string::npos);
}

TEST_F(ReviewCopy, IsNeverMixedWithThePreviousBook) {
  for (std::string missing : {"Fox.xml", "arr.xml", "frame.xml"})
    for (bool isTorn : {true, false}) {
      SCOPED_TRACE(missing);
      const std::string whole = text(missing), bookFile = text("Fox.xml");
      isTorn ? put(missing, "<book><page>") : void(removeFile(documents / ("Review/Fox/" + missing)));
      const auto before = text("arr.xml") + text("frame.xml");
      const bool hasDetails = readReviewBookDetails(), hasPages = loadReviewProjectFiles();
      EXPECT_EQ(hasDetails, missing != "Fox.xml");
      EXPECT_EQ(hasPages, missing == "Fox.xml");
      EXPECT_EQ(book.ActualProjectName, hasDetails ? "The Fox" : "");
      EXPECT_EQ(book.grade, hasDetails ? "" : "NA");
      EXPECT_EQ(arr.size() + frame.size(), hasPages ? 2 : 0);
      // Fox.xml contains the details, and the letter to the author (`book.feedback`). They can be saved
      // even if the pages can't be read.
      EXPECT_EQ(writeAllReviewFiles(), hasDetails);
      EXPECT_EQ(text("arr.xml") + text("frame.xml"), before);
      put("Fox.xml", bookFile);
      put(missing, whole);
    }
}

}  // namespace app::creator
