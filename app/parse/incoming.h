// Unpacks archives from other users and from the services, and packs archives for them. An archive is
// unpacked into a temporary folder, from which only projects and course packs are moved to the documents
// folder. So its files can't replace a session or a database there.
#pragma once

#include "app/globals.h"
#include "app/parse/tasks.h"

namespace app {

// The path of a new temporary folder. The folder is created when the first file is written into it, and is
// deleted with this object.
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
// other devices expect. Returns false if the files can't be packed. Then `archive` doesn't exist, because an
// older archive is deleted, too.
cloud::Task<bool> packProject(Path folder, Path archive,
                              std::function<bool(const std::string& file)> belongs);

// Copies the pages, the pictures and the book file of an unpacked project into the folder `into`, and ignores
// all other files. The book file is the first of `names` that exists. Its copy is called `name`. All files
// are replaced in one transaction. `more`: further changes for the same transaction.
bool installProject(const Path& unpacked, const std::vector<std::string>& names, const Path& into,
                    const std::string& name, const std::vector<Replacement>& more = {});

// Returns a hash of a project's pages, or "" if it has none. Opening and saving a project doesn't change the
// hash.
std::string pagesHash(const Path& project);

// Returns the changes that copy a project to `user`'s own books, as an unpublished book. `name`: the
// project's book file. `as`: the name of the new book, which gets a number if the user already has such a
// book.
std::vector<Replacement> asOwnBook(const Path& project, const std::string& name, const std::string& user,
                                   const std::string& as);

// Whether the user has worked on the project `name` of a course.
bool hasUserWork(const Path& project, const std::string& name);

// Moves a course pack to its folder, or updates the pack that is there.
bool installPack(const Path& unpacked, const Path& into);

}  // namespace app
