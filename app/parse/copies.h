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

  // Whether this user has fetched it: two of the review may share a tablet. A copy from an older app is
  // nobody's.
  bool isOf(const std::string& user) const { return user_ == user; }

  // Whether it says something that nobody else has got yet.
  bool isCorrected() const;
  // The same without the letter, of a copy that nobody goes on with. One that was only saved is looked at
  // once: an editor may have hundreds.
  bool holdsCorrections();

  // Before it goes out as this version. False: there is no room to remember it by.
  [[nodiscard]] bool leavesAs(const std::string& version);
  void hasArrivedAs(const std::string& version);
  void isJudged();  // its book has been rejected or published: nothing in it waits to go out any more

  // Takes what was unpacked there as this copy, which is `version` from now on. What was corrected in the
  // one before becomes one of `user`'s own books. What was written to the author stays in the copy, if need
  // be behind what others have written.
  enum Taken { notTaken, taken, takenBesideCorrections, takenWithBothLetters };
  Taken take(const Path& unpacked, const std::string& version, const std::string& user);

  // The book is out of its hands. True: what was corrected here is one of `user`'s own books now.
  bool leave(const std::string& user);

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
  std::string user_;
  std::string folder_;  // of the copy, which may be of an older archive
  Path copy_;
  std::vector<Version> versions_;  // the first was there for sure; none: the copy is from an older app, and
                                   // only its time tells whether it is the newest
};

}  // namespace app
