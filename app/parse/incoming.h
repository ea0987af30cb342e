// Archives from other users and from the services, and archives for them. An archive is unpacked into a
// temporary folder, from where only projects and course packs are moved to their own folders. Otherwise a
// file of the wrong name could replace a session or a database in the documents folder.
#pragma once

#include "app/globals.h"
#include "app/parse/tasks.h"

namespace app {

// A new temporary folder, which is deleted with this object.
class TemporaryFolder {
 public:
  TemporaryFolder();
  ~TemporaryFolder() { removeTree(folder); }
  TemporaryFolder(const TemporaryFolder&) = delete;
  TemporaryFolder& operator=(const TemporaryFolder&) = delete;
  Path operator/(std::string_view name) const { return folder / name; }
  const Path folder;
};

bool hasPictureName(std::string name);  // checks the file extension

// Limits for a book or a pupil's work, and for a course: far above real content, far below the size of a
// disk.
constexpr UnpackLimits projectLimits{.bytes = 200'000'000, .members = 2'000};
constexpr UnpackLimits packLimits{.bytes = 600'000'000, .members = 10'000};

// Packs the files of a project for which `belongs` is true. Their names in the archive have no folder, as the
// other devices expect. If that fails, returns false, and leaves no archive, not even an older one.
cloud::Task<bool> packProject(Path folder, Path archive,
                              std::function<bool(const std::string& file)> belongs);

// Copies an unpacked project into its folder, in one transaction: the pages, the pictures and the book file,
// which is the first of `names` that exists, and is renamed to `name`. Ignores all other files. `more`:
// further changes for the same transaction.
bool installProject(const Path& unpacked, const std::vector<std::string>& names, const Path& into,
                    const std::string& name, const std::vector<Replacement>& more = {});

// Returns a hash of a project's pages, or "" if it has none. Opening and saving a project doesn't change the
// hash.
std::string pagesHash(const Path& project);

// Returns the changes that copy a project to `user`'s own books, before another version replaces it. `name`
// is its book file, `as` the name of the new book, which is marked as not published.
std::vector<Replacement> asOwnBook(const Path& project, const std::string& name, const std::string& user,
                                   const std::string& as);

// Whether the user has worked on the project `name` of a course.
bool hasUserWork(const Path& project, const std::string& name);

// Moves a course pack to its folder, or updates the pack that is there.
bool installPack(const Path& unpacked, const Path& into);

}  // namespace app
