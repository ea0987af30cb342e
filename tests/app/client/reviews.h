// The operations of editors and reviewers. Tests pass them to `Person::resultOf`, which runs them on a tablet
// and returns their results and messages.
#pragma once

#include "app/creator/reviewer_creator.h"
#include "app/parse/review.h"
#include "tests/app/client/person.h"

namespace app {

inline void sync(const Json&) {
  if (textAt(usersessiondata, "reviewrole") == "Editor")
    parseHandlerPBF->ReviewModequerySyncByEditor(usersessiondata, "BooksCreated");
  else
    parseHandlerPBF->ReviewModequerySyncByReviewer(usersessiondata, "BooksCreated");
}
inline void pack(const Json& folder) { parseHandlerPBF->createZipFile(folder); }
// For the next four functions, `in` contains a book's objectId and a text. The text is the reviewer's name
// for `assign`, a comment for `judge`, and the letter to the author for `reject` and `approve`.
inline void assign(const Json& in) {
  parseHandlerPBF->ReviewModeassignToReviewerByEditor(usersessiondata, "BooksCreated", in[0], in[1]);
}
inline void judge(const Json& in) {
  parseHandlerPBF->ReviewModereviewDoneByReviewer(usersessiondata, "BooksCreated", in[0], "Approved", in[1]);
}
inline void reject(const Json& in) {
  parseHandlerPBF->ReviewModeRejectBookByEditor(usersessiondata, "BooksCreated", in[0], in[1]);
}
inline void approve(const Json& in) {
  parseHandlerPBF->ReviewModeApproveBookByEditor(usersessiondata, {{"bookscreatorsclass", "BooksCreated"},
                                                                   {"bookspublishedclass", "BooksPublished"},
                                                                   {"objectId", in[0]},
                                                                   {"reviewercomments", in[1]},
                                                                   {"newtitle", "Fox"},
                                                                   {"isFree", true}});
}

// A tablet of an editor or a reviewer. The parameter `book` is a record from the tablet's list of books.
class ReviewTablet : public Person {
 public:
  ReviewTablet(const Cloud& cloud, const std::string& name) : Person(cloud), name(name) { signIn(name); }

  std::string pagesOf(const Json& book) const {
    return read("documents/Review/" + ReviewedBook(book).folder + "/arr.xml");
  }
  // Adds a text to the first page, and saves the book as the workspaces do.
  bool correct(const Json& book, const std::string& words) {
    return run(
        [](std::string folder, std::string words) {
          using namespace creator;
          toplevelPath = "Review/";
          projectName = folder;
          if (!readReviewBookDetails() || !loadReviewProjectFiles()) return false;
          arr[0][0].push_back(
              {.textstr = words, .isText = true, .x = 200, .y = 400, .frame = frame[0][0][0]});
          return writeAllReviewFiles();
        },
        ReviewedBook(book).folder, words);
  }
  // Stores the letter to the book's author, as the review form does.
  void writeLetter(const Json& book, const std::string& words) {
    run(
        [](std::string folder, std::string words) {
          using namespace creator;
          toplevelPath = "Review/";
          projectName = folder;
          EXPECT_TRUE(readReviewBookDetails() && loadReviewProjectFiles());
          creator::book.feedback = words;
          EXPECT_TRUE(writeAllReviewFiles());
        },
        ReviewedBook(book).folder, words);
  }
  std::string letterOf(const Json& book) {
    return run([](std::string folder) { return creator::readBookInfo("Review/", folder).feedback; },
               ReviewedBook(book).folder);
  }
  // Packs the book, and then runs `act` with it. Returns the result.
  std::string packAndRun(Act act, const Json& book, const std::string& words) {
    const std::string said = resultOf(pack, ReviewedBook(book).folder);
    return said == "Project saved succesfully." ? resultOf(act, {book["objectId"], words}) : said;
  }
  void exportBook(const Json& book) {  // like the exporter on the editor's computer
    const std::string folder = ReviewedBook(book).folder;
    for (auto ending : {"-bk.zip", "-ic.jpg"})
      write("documents/Review/" + folder + "/" + folder + ending, "made");
  }

  const std::string name;
};

}  // namespace app
