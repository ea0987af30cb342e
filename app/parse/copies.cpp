#include "app/parse/copies.h"

#include <algorithm>

#include "app/creator/files.h"
#include "app/creator/xml.h"
#include "app/parse/parts.h"

namespace app {
namespace {

creator::BookDetails detailsOf(const Path& project, const std::string& bookFile) {
  const Path file = project / (bookFile + ".xml");
  const auto root = fileExists(file) ? creator::loadXml(file.name, file.base) : std::nullopt;
  return root ? creator::detailsOf(*root) : creator::BookDetails();
}

// What can be corrected in a book. It stays the same when somebody only opens and saves it.
std::string contentOf(const Path& project, const std::string& bookFile) {
  const creator::BookDetails book = detailsOf(project, bookFile);
  std::string content = pagesMark(project);
  for (auto& text : {book.ActualProjectName, book.bookDescription, book.bookLanguage,
                     book.bookCategory == "Select" ? "" : book.bookCategory})
    content += "\n" + text;
  return hex(md5(content + (book.isFreeValue ? "\nfree" : "") + (book.isFeaturedValue ? "\nfeatured" : "")));
}

const std::string noLetter = "NA";

// False: the disk is full.
bool writeLetter(const Path& project, const std::string& bookFile, const std::string& letter) {
  const Path file = project / (bookFile + ".xml");
  const std::string before = "type=\"feedback\" textstr=\"";
  std::string book = creator::loadXmlText(file.name, file.base).value_or("");
  const auto found = book.find(before);
  if (found == book.npos) return true;
  const auto at = found + before.size();
  return writeFile(file, book.replace(at, book.find('"', at) - at, escapeXml(letter)));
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
    versions_.push_back({textAt(version, "version"), textAt(version, "content"), textAt(version, "letter")});
}

ReviewCopy::Version ReviewCopy::versionNow(const std::string& mark) const {
  return {mark, contentOf(copy_, book_.folder), detailsOf(copy_, book_.folder).feedback};
}

Replacement ReviewCopy::noteOf(const std::vector<Version>& versions) const {
  Json all = Json::array();
  for (auto& [mark, content, letter] : versions)
    all.push_back(cloud::with("version", mark, "content", content, "letter", letter));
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
  const Version now = versionNow("");
  return now.content != versions_.front().content || now.letter != versions_.front().letter;
}

// A copy from an older app hears of its version only when it has arrived: as long as nobody knows what it was
// made from, what is there would look as if somebody else had sent it.
bool ReviewCopy::leavesAs(const std::string& version) {
  if (versions_.empty()) return true;
  versions_.push_back(versionNow(version));
  return replaceFiles({noteOf(versions_)});
}

void ReviewCopy::hasArrivedAs(const std::string& version) {
  versions_ = {versionNow(version)};
  if (!replaceFiles({noteOf(versions_)})) print("The copy in " + copy_.name + " doesn't know its version");
}

ReviewCopy::Taken ReviewCopy::take(const Path& unpacked, const std::string& version,
                                   const std::string& user) {
  // Submitted archives are called "<number>-<name>.zip" and hold <name>.xml.
  const std::string& folder = book_.folder;
  const std::string name = folder.substr(folder.find('-') + 1),
                    bookFile = fileExists(unpacked / (name + ".xml")) ? name : folder,
                    content = contentOf(unpacked, bookFile), letter = detailsOf(unpacked, bookFile).feedback;
  const Version mine = versionNow(""), before = versions_.empty() ? Version() : versions_.front();
  const auto isOwn = [&, isCorrected = isCorrected()](std::string Version::*part, const std::string& theirs) {
    return isCorrected && mine.*part != theirs && mine.*part != before.*part;
  };
  const bool isLost = isOwn(&Version::content, content),
             hasWritten = mine.letter != noLetter && isOwn(&Version::letter, letter),
             haveBoth = hasWritten && letter != noLetter && letter != before.letter;
  if (hasWritten && !writeLetter(unpacked, bookFile, (haveBoth ? letter + "/n" : "") + mine.letter))
    return notTaken;
  std::vector<Replacement> files = {noteOf({{version, content, letter}})};
  if (isLost)
    for (auto& file : asOwnBook(copy_, folder, user, name)) files.push_back(file);
  // They show the book as it was, and that it has been read.
  for (auto& old : {copy_ / (folder + "-bk.zip"), archive_})
    if (fileExists(old)) files.push_back({old});
  if (!takeProject(unpacked, {bookFile}, copy_, folder, files)) return notTaken;
  return isLost ? takenBesideCorrections : haveBoth ? takenWithBothLetters : taken;
}

}  // namespace app
