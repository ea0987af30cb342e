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
  creator::BookDetails details = root ? creator::detailsOf(*root) : creator::BookDetails();
  // The author can upload any file, but the note about a copy has to be valid UTF-8.
  details.feedback = *parseJson(Json(details.feedback).dump(-1, ' ', false, Json::error_handler_t::replace));
  return details;
}

// Returns a hash of all that can be corrected in a book, without the letter to its author. Opening and saving
// the book doesn't change the hash.
std::string contentHash(const Path& project, const std::string& bookFile) {
  const creator::BookDetails book = detailsOf(project, bookFile);
  std::string content = pagesHash(project);
  for (auto& text : {book.ActualProjectName, book.bookDescription, book.bookLanguage,
                     book.bookCategory == "Select" ? "" : book.bookCategory})
    content += "\n" + text;
  return hex(md5(content + (book.isFreeValue ? "\nfree" : "") + (book.isFeaturedValue ? "\nfeatured" : "")));
}

const Path notesFolder = documents / "ReviewVersions";

const std::string noLetter = "NA";

// When a submitted book disappears from the user's list, the user's unsent corrections are saved as a
// separate book. The old copy then has this mark instead of an ETag, and counts as outdated: if the submitted
// book returns to the list, it is downloaded again.
const std::string releasedVersion = "left";

// Replaces the letter to the author in a book file. Returns false if the disk is full.
bool writeLetter(const Path& project, const std::string& bookFile, const std::string& letter) {
  const Path file = project / (bookFile + ".xml");
  const std::string before = "type=\"feedback\" textstr=\"";
  std::string book = creator::loadXmlText(file.name, file.base).value_or("");
  const auto found = book.find(before);
  if (found == book.npos) return true;
  const auto at = found + before.size();
  return writeFile(file, book.replace(at, book.find('"', at) - at, escapeXml(letter)));
}

// Submitted archives are called "<random text>-<name>.zip" and contain <name>.xml.
std::string bookFileOf(const std::string& folder) { return folder.substr(folder.find('-') + 1); }

}  // namespace

ReviewCopy::ReviewCopy(const Json& submitted)
    : book_(submitted),
      updatedAt_(std::int64_t(numberAt(submitted, "updatedAt").value_or(0))),
      // The note is a file with data about the copy. It isn't in the copy's folder, because all files there
      // belong to the book.
      note_(notesFolder / (textAt(submitted, "objectId") + ".json")) {
  const auto text = readFileIfExists(note_);
  Json note = parseJson(text.value_or("")).value_or(Json::object());
  // If this device has the book's folder, but the note names another one, the note isn't about this copy: the
  // copy is from an older app, which wrote no notes.
  if (textAt(note, "folder") != book_.folder && book_.hasLocalCopy()) note = Json::object();
  folder_ = note.contains("folder") ? textAt(note, "folder") : book_.folder;
  copy_ = documents / ("Review/" + folder_);
  user_ = textAt(note, "user");
  booksClass_ = textAt(note, "class");
  for (auto& version : valueAt(note, "versions"))
    versions_.push_back({textAt(version, "version"), textAt(version, "content"), textAt(version, "letter")});
}

ReviewCopy::Version ReviewCopy::currentVersion(const std::string& etag) const {
  return {etag, contentHash(copy_, folder_), detailsOf(copy_, folder_).feedback};
}

Replacement ReviewCopy::noteWith(const std::string& folder, const std::vector<Version>& versions) const {
  Json all = Json::array();
  for (auto& [etag, content, letter] : versions)
    all.push_back(cloud::with("version", etag, "content", content, "letter", letter));
  return {
      .file = note_,
      .bytes = cloud::with("user", user_, "class", booksClass_, "folder", folder, "versions", all).dump()};
}

void ReviewCopy::save() {
  if (!replaceFiles({noteWith(folder_, versions_)}))
    print("The copy in " + copy_.name + " could not be marked with its version");
}

bool ReviewCopy::isNewest(const std::string& storedEtag) const {
  if (folder_ != book_.folder || !book_.hasLocalCopy()) return false;
  if (!versions_.empty() && versions_.front().etag == releasedVersion) return false;
  if (storedEtag.empty() || storedEtag == s3::unknownEtag) return true;
  constexpr std::int64_t clockTolerance = 60;
  if (versions_.empty())
    return fileInfo(copy_ / "arr.xml").value_or(FileInfo()).modified + clockTolerance >= updatedAt_;
  return std::ranges::find(versions_, storedEtag, &Version::etag) != versions_.end();
}

void ReviewCopy::confirmStoredUpload(const std::string& storedEtag) {
  if (storedEtag.empty() || !isNewest(storedEtag)) return;
  const auto stored = std::ranges::find(versions_, storedEtag, &Version::etag);
  if (stored != versions_.end()) versions_ = {Version(*stored)};
}

bool ReviewCopy::belongsTo(const ReviewList& list) const {
  return user_ == list.user && booksClass_ == list.booksClass;
}

bool ReviewCopy::assignTo(const ReviewList& list) {
  if (belongsTo(list) || versions_.empty()) return true;
  if (!user_.empty() && user_ != list.user && hasUnsentCorrections()) return false;
  user_ = list.user;
  booksClass_ = list.booksClass;
  save();
  return true;
}

bool ReviewCopy::hasUnsentCorrections() const {
  if (folder_.empty() || listFolder(copy_).empty()) return false;
  // A copy without versions is from an older app, which deleted the book's archive after the upload. So if
  // the archive still exists, the corrections haven't been sent.
  if (versions_.empty()) return fileExists(documents / (folder_ + ".zip"));
  const Version now = currentVersion("");
  return now.content != versions_.front().content || now.letter != versions_.front().letter;
}

// A copy from an older app has no list of versions. Its upload is therefore recorded only after it has
// succeeded. If it were recorded earlier and then failed, the list would contain only a version that isn't in
// the storage. The copy would then count as outdated.
bool ReviewCopy::recordUpload(const std::string& version) {
  if (versions_.empty()) return true;
  versions_.push_back(currentVersion(version));
  return replaceFiles({noteWith(folder_, versions_)});
}

void ReviewCopy::confirmUpload(const std::string& version) {
  versions_ = {currentVersion(version)};
  save();
}

void ReviewCopy::markFinished() {
  if (!versions_.empty()) confirmUpload(versions_.front().etag);
}

std::vector<Replacement> ReviewCopy::asOwnBook(const std::string& user) const {
  return app::asOwnBook(copy_, folder_, user, bookFileOf(folder_));
}

ReviewCopy::Taken ReviewCopy::replaceWith(const Path& unpacked, const std::string& version,
                                          const ReviewList& list) {
  const std::string &folder = book_.folder, name = bookFileOf(folder),
                    bookFile = fileExists(unpacked / (name + ".xml")) ? name : folder;
  const Version arrived{version, contentHash(unpacked, bookFile), detailsOf(unpacked, bookFile).feedback},
      current = currentVersion(""), before = versions_.empty() ? Version() : versions_.front();
  // Corrections are unsent only if they are neither in the previous version nor in the new one.
  const bool hasUnsentCorrections = this->hasUnsentCorrections(),
             hasUnsentPages = hasUnsentCorrections && current.content != arrived.content &&
                              current.content != before.content,
             hasUnsentLetter = hasUnsentCorrections && folder_ == folder && current.letter != noLetter &&
                               current.letter != arrived.letter && current.letter != before.letter,
             haveOthersWritten = arrived.letter != noLetter && arrived.letter != before.letter;
  const std::string letter = haveOthersWritten ? arrived.letter + "/n" + current.letter : current.letter;
  if (hasUnsentLetter && !writeLetter(unpacked, bookFile, letter)) return notTaken;

  const std::string correctedBy = user_.empty() ? list.user : user_;
  std::vector<Replacement> files;
  if (hasUnsentPages) files = asOwnBook(correctedBy);
  user_ = list.user;
  booksClass_ = list.booksClass;
  files.push_back(noteWith(folder, {arrived}));
  // Deletes the old version's package for the store, and the archive that is packed when the user saves the
  // review. With this archive, the user could approve or reject the new version without having opened it.
  const Path into = documents / ("Review/" + folder);
  for (auto& old : {into / (folder + "-bk.zip"), documents / (folder_ + ".zip")})
    if (fileExists(old)) files.push_back({old});
  if (!installProject(unpacked, {bookFile}, into, folder, files)) return notTaken;
  if (hasUnsentPages && correctedBy == list.user) return takenBesideCorrections;
  return hasUnsentLetter && haveOthersWritten ? takenWithBothLetters : taken;
}

std::optional<std::string> ReviewCopy::release() {
  const std::string content = contentHash(copy_, folder_);
  const bool hasCorrections = hasUnsentCorrections() && content != versions_.front().content;
  std::vector<Replacement> files;
  if (hasCorrections) {
    files = asOwnBook(user_);
    versions_ = {{releasedVersion, content, versions_.front().letter}};
  }
  user_ = "";
  files.push_back(noteWith(folder_, versions_));
  if (!replaceFiles(files) || !hasCorrections) return std::nullopt;
  return detailsOf(copy_, folder_).ActualProjectName;
}

bool renameCopies(const std::string& before, const std::string& now) {
  std::vector<Replacement> files;
  for (auto& name : listFolder(notesFolder)) {
    const Path file = notesFolder / name;
    Json note = parseJson(readFile(file).value_or("")).value_or(Json::object());
    if (textAt(note, "user") != before) continue;
    note["user"] = now;
    files.push_back({.file = file, .bytes = note.dump()});
  }
  return replaceFiles(files);
}

}  // namespace app
