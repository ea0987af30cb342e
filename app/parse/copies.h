// The copies of submitted books on this device, and how each stands to what others have.
//
// Whoever has a book in hand, its editor or a reviewer, maybe with two devices, reads and replaces one
// archive in the review storage. A version is one content of that archive, by the mark that the storage gives
// it; "" stands for none, when the book is as its author has sent it. Each copy knows the version that it was
// made from, and those that it has gone out as without hearing whether they have arrived.
//
// Its author may send the book again, as another archive. The copy of the one before stays until that comes.
#pragma once

#include "app/parse/review.h"

namespace app {

class ReviewCopy {
 public:
  explicit ReviewCopy(const Json& submitted);

  // Takes note of the version that the storage has now, which may be one that this copy has gone out as.
  // False: somebody else has handed the book on since.
  bool isNewest(const std::string& there);

  // Two of the review may share a tablet: a copy is of the list that it was fetched for. One that has left
  // its list, or is from an older app, is nobody's.
  bool isOf(const BooksToFetch& list) const;
  // The list's user has the book in hand now. False: somebody else has corrected this copy.
  [[nodiscard]] bool goesTo(const BooksToFetch& list);

  // Whether it says something that nobody else has got yet.
  bool isCorrected() const;

  // Before it goes out as this version. False: there is no room to remember it by.
  [[nodiscard]] bool leavesAs(const std::string& version);
  void hasArrivedAs(const std::string& version);
  void isJudged();  // its book has been rejected or published: nothing in it waits to go out any more

  // Takes what was unpacked there as this copy, which is `version` from now on. What was corrected in the
  // one before becomes an own book of whoever has done it. What was written to the author of this archive
  // stays in the copy, if need be behind what others have written.
  enum Taken { notTaken, taken, takenBesideCorrections, takenWithBothLetters };
  Taken take(const Path& unpacked, const std::string& version, const BooksToFetch& list);

  // Its list doesn't show the book any more. Gives the title of what was corrected here, if anything was:
  // that is one of its user's own books now.
  std::optional<std::string> leave();

 private:
  struct Version {
    std::string mark, content, letter;  // what the copy said then, and what to its author
  };
  Version versionNow(const std::string& mark) const;
  Replacement noteOf(const std::string& folder, const std::vector<Version>& versions) const;
  void keep();
  std::vector<Replacement> asOwnBook(const std::string& user) const;

  const ReviewedBook book_;
  const std::int64_t handedOn_;  // in seconds since 1970
  const Path note_;
  std::string user_, booksClass_;  // of the list that it was fetched for
  std::string folder_;             // of the copy, which may be of an older archive
  Path copy_;
  std::vector<Version> versions_;  // the first was there for sure; none: the copy is from an older app, and
                                   // only its time tells whether it is the newest
};

// The copies of an account that has got a new name. False: the disk is full.
[[nodiscard]] bool renameCopies(const std::string& before, const std::string& now);

}  // namespace app
