#include "app/parse/copies.h"

#include <algorithm>

#include "app/creator/files.h"
#include "app/creator/xml.h"
#include "app/parse/parts.h"

namespace app {
namespace {

// What can be corrected in a book. It stays the same when somebody only opens and saves it.
std::string contentOf(const Path& project, const std::string& bookFile) {
  const Path file = project / (bookFile + ".xml");
  const auto root = fileExists(file) ? creator::loadXml(file.name, file.base) : std::nullopt;
  const creator::BookDetails book = root ? creator::detailsOf(*root) : creator::BookDetails();
  std::string content = pagesMark(project);
  for (auto& text : {book.ActualProjectName, book.bookDescription, book.bookLanguage,
                     book.bookCategory == "Select" ? "" : book.bookCategory, book.feedback})
    content += "\n" + text;
  return hex(md5(content + (book.isFreeValue ? "\nfree" : "") + (book.isFeaturedValue ? "\nfeatured" : "")));
}

}  // namespace

ReviewCopy::ReviewCopy(const Json& submitted)
    : book_(submitted),
      copy_(documents / ("Review/" + book_.folder)),
      archive_(documents / book_.archive),
      // Not beside the copy: all that lies there is the book's, and goes to the exporter.
      note_(documents / ("ReviewVersions/" + book_.folder + ".json")) {
  const auto text = fileExists(note_) ? readFile(note_) : std::nullopt;
  for (auto& version : parseJson(text.value_or("")).value_or(Json()))
    versions_.push_back({textAt(version, "version"), textAt(version, "content")});
}

Replacement ReviewCopy::noteOf(const std::vector<Version>& versions) const {
  Json all = Json::array();
  for (auto& [mark, content] : versions) all.push_back(cloud::with("version", mark, "content", content));
  return {.file = note_, .bytes = all.dump()};
}

bool ReviewCopy::isNewest(const std::string& there) {
  if (!book_.isHere()) return false;
  if (versions_.empty() || there.empty() || there == noEtag) return true;
  const auto known = std::ranges::find(versions_, there, &Version::mark);
  if (known == versions_.end()) return false;
  versions_ = {Version(*known)};
  return true;
}

bool ReviewCopy::isCorrected() const {
  if (!book_.isHere()) return false;
  if (versions_.empty()) return fileExists(archive_);  // older apps take it away once it has gone out
  return contentOf(copy_, book_.folder) != versions_.front().content;
}

// A copy from an older app hears of its version only when it has arrived: as long as nobody knows what it was
// made from, what is there would look as if somebody else had sent it.
bool ReviewCopy::leavesAs(const std::string& version) {
  if (versions_.empty()) return true;
  versions_.push_back({version, contentOf(copy_, book_.folder)});
  return replaceFiles({noteOf(versions_)});
}

void ReviewCopy::hasArrivedAs(const std::string& version) {
  versions_ = {{version, contentOf(copy_, book_.folder)}};
  if (!replaceFiles({noteOf(versions_)})) print("The copy in " + copy_.name + " doesn't know its version");
}

ReviewCopy::Taken ReviewCopy::take(const Path& unpacked, const std::string& version,
                                   const std::string& user) {
  // Submitted archives are called "<number>-<name>.zip" and hold <name>.xml.
  const std::string& folder = book_.folder;
  const std::string name = folder.substr(folder.find('-') + 1),
                    bookFile = fileExists(unpacked / (name + ".xml")) ? name : folder,
                    content = contentOf(unpacked, bookFile);
  const bool isLost = isCorrected() && contentOf(copy_, folder) != content;
  std::vector<Replacement> files = {noteOf({{version, content}})};
  if (isLost)
    for (auto& file : asOwnBook(copy_, folder, user, name)) files.push_back(file);
  // They show the book as it was, and that it has been read.
  for (auto& old : {copy_ / (folder + "-bk.zip"), archive_})
    if (fileExists(old)) files.push_back({old});
  if (!takeProject(unpacked, {bookFile}, copy_, folder, files)) return notTaken;
  return isLost ? takenBesideCorrections : taken;
}

}  // namespace app
