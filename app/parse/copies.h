// The copies of submitted books on this device, compared with the versions that others have.
//
// The editor and the reviewer of a book exchange it as one archive in the review storage. A version is one
// content of that archive, identified by its ETag. "" stands for the author's upload, as long as there is no
// such archive. Each copy stores the version that was last downloaded or uploaded, and later uploads that
// aren't confirmed yet.
//
// The author may submit the book again, as another archive. Until that is downloaded, `ReviewCopy` stands for
// the copy of the previous archive.
#pragma once

#include "app/parse/review.h"

namespace app {

class ReviewCopy {
 public:
  explicit ReviewCopy(const Json& submitted);

  // Whether this copy is up to date with the version in the storage ("" if there is none).
  bool isNewest(const std::string& storedEtag) const;
  // If the version in the storage is an unconfirmed upload of this copy, only the reply to that upload was
  // lost: marks it as confirmed.
  void confirmStoredUpload(const std::string& storedEtag);

  // Several editors and reviewers may share a tablet: a copy belongs to the list that it was downloaded for.
  // A copy that was released, or is from an older app, belongs to nobody.
  bool belongsTo(const ReviewList& list) const;
  // Assigns the copy to the user of this list. Returns false if another user has unsent corrections in it.
  [[nodiscard]] bool assignTo(const ReviewList& list);

  // Whether the copy has corrections that nobody else has received yet.
  bool hasUnsentCorrections() const;

  // Records the version that the copy is about to be uploaded as. Returns false if the disk is full.
  [[nodiscard]] bool recordUpload(const std::string& version);
  void confirmUpload(const std::string& version);
  void markFinished();  // the book was rejected or published: nothing in the copy counts as unsent any more

  // Replaces this copy by the unpacked archive of `version`. Unsent corrections in the old copy become a
  // book of the user who made them. If both are copies of the same archive, an unsent letter to the author is
  // also kept, after the letter that others have written meanwhile.
  enum Taken { notTaken, taken, takenBesideCorrections, takenWithBothLetters };
  Taken replaceWith(const Path& unpacked, const std::string& version, const ReviewList& list);

  // Releases a copy whose list doesn't show the book any more. Unsent corrections in it become a book of its
  // user. Returns the title of that book, or none.
  std::optional<std::string> release();

 private:
  struct Version {
    std::string etag, content, letter;  // ETag, hash of the content, letter to the author
  };
  Version currentVersion(const std::string& etag) const;
  Replacement noteWith(const std::string& folder, const std::vector<Version>& versions) const;
  void save();
  std::vector<Replacement> asOwnBook(const std::string& user) const;

  const ReviewedBook book_;
  const std::int64_t updatedAt_;   // in seconds since 1970
  const Path note_;                // the file that stores the user, the list and the versions
  std::string user_, booksClass_;  // of the list that it was downloaded for
  std::string folder_;             // of the copy, which may belong to an older archive
  Path copy_;
  // The first version is confirmed, the others are unconfirmed uploads. Empty for a copy from an older app:
  // the time of its pages is compared with `updatedAt_` instead.
  std::vector<Version> versions_;
};

// Assigns the copies of an account to its new name. Returns false if the disk is full.
[[nodiscard]] bool renameCopies(const std::string& before, const std::string& now);

}  // namespace app
