// What others have packed. It is unpacked apart and looked through before any of it comes to the documents,
// where a file of the wrong name would replace a session or a database.
#pragma once

#include "app/fields.h"
#include "app/parse/chain.h"

namespace app {

// A fresh folder that is gone when the chain which holds it ends.
class Arrivals {
 public:
  Arrivals();
  ~Arrivals() { removeTree(folder); }
  Arrivals(const Arrivals&) = delete;
  Arrivals& operator=(const Arrivals&) = delete;
  Path operator/(std::string_view name) const { return folder / name; }
  const Path folder;
};

bool hasPictureName(std::string name);  // by its ending

// What one book or pupil's work may hold, and what a course: far more than any has, far less than a disk.
constexpr UnpackLimits projectLimits{.bytes = 200'000'000, .members = 2'000};
constexpr UnpackLimits packLimits{.bytes = 600'000'000, .members = 10'000};

// Packs those files of a project that belong, under their bare names, as whoever unpacks them expects.
// True: the archive is there, whole. False: there is none, also no older one.
cloud::Awaited<bool> packProject(Path folder, Path archive,
                                 std::function<bool(const std::string& file)> belongs);

// Takes a project from where it was unpacked, whole or not at all: its model, its pictures, and the book
// file, which goes by the first of `names` that is there and is called `name` from now on. All else stays
// behind. What changes together with it goes along as `more`.
bool takeProject(const Path& unpacked, const std::vector<std::string>& names, const Path& into,
                 const std::string& name, const std::vector<Replacement>& more = {});

// Tells whether a project's pages have changed: the mark stays when somebody only opens and saves them. "":
// there are none.
std::string pagesMark(const Path& project);

// What somebody has made of a project, as one of `user`'s own books, before another version takes its place.
// `name`: of its book file, `as`: of the new book. Nobody has published that one.
std::vector<Replacement> asOwnBook(const Path& project, const std::string& name, const std::string& user,
                                   const std::string& as);

// Whether the user has worked on a course's project, which is called `name`.
bool isBegun(const Path& project, const std::string& name);

// Moves a course pack to its folder, or brings the one that is there up to date.
bool takePack(const Path& unpacked, const Path& into);

}  // namespace app
