// The copies of submitted books on this device. `ReviewCopy` tells whether others have a newer version.
//
// The editor and the reviewer of a book exchange it as one archive in the review storage. The archive's ETag
// identifies the version. If there is no archive yet, the version is "", which stands for the author's
// upload. Each copy stores the version that was last downloaded or uploaded, and later uploads that aren't
// confirmed yet.
//
// If the author submits the book again, `ReviewCopy` stands for the copy of the previous book until the new
// one is downloaded.
#pragma once

#include "app/parse/review.h"

namespace app {

class ReviewCopy {
 public:
  explicit ReviewCopy(const Json& submitted);

  // Whether this copy is up to date with the version in the storage ("" if there is none).
  bool isNewest(const std::string& storedEtag) const;
  // Marks an upload of this copy as confirmed if the storage contains it. This is necessary when the upload
  // has succeeded, but the storage's reply was lost.
  void confirmStoredUpload(const std::string& storedEtag);

  // Several editors and reviewers may share a tablet, and each has a list of books. A copy belongs to the
  // list that it was downloaded for, until `assignTo` gives it to another list. It belongs to no list after
  // `release`, or if an older app has downloaded it.
  bool belongsTo(const ReviewList& list) const;
  // Assigns the copy to the user of this list. Returns false if another user has unsent corrections in it.
  [[nodiscard]] bool assignTo(const ReviewList& list);

  // Whether the copy has corrections that nobody else has received yet.
  bool hasUnsentCorrections() const;

  // Call this before each upload. Records `version`, the ETag that the upload will have, as unconfirmed.
  // Returns false if the disk is full.
  [[nodiscard]] bool recordUpload(const std::string& version);
  void confirmUpload(const std::string& version);
  void markFinished();  // the book was rejected or published: nothing in the copy counts as unsent any more

  // Replaces this copy by the unpacked archive of `version`. If the old copy has unsent corrections, it
  // becomes a separate book of the user who made them. An unsent letter to the author is kept in the new
  // copy, unless the author has submitted the book again. If others have written a letter meanwhile, their
  // letter comes first.
  enum Taken { notTaken, taken, takenBesideCorrections, takenWithBothLetters };
  Taken replaceWith(const Path& unpacked, const std::string& version, const ReviewList& list);

  // Call this when the copy's list doesn't show the book any more. Afterwards the copy belongs to no list. If
  // it has unsent corrections, they become a separate book of the user, and `release` returns that book's
  // title.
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
  std::string user_, booksClass_;  // of the list that the copy belongs to
  // The name of the copy's folder. If the author has submitted the book again, this is the old book's folder
  // until the new book is downloaded.
  std::string folder_;
  Path copy_;
  // The first version is confirmed, the others are unconfirmed uploads. Empty for a copy from an older app:
  // the time of its pages is compared with `updatedAt_` instead.
  std::vector<Version> versions_;
};

// Call this when a user's name changes. Assigns the user's copies to the new name. Returns false if the disk
// is full.
[[nodiscard]] bool renameCopies(const std::string& before, const std::string& now);

}  // namespace app
