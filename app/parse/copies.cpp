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

const Path notes = documents / "ReviewVersions";

const std::string noLetter = "NA";

// In place of its version, when what was corrected in a copy is an own book: should the book come back, it is
// fetched anew.
const std::string hasLeft = "left";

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

// Submitted archives are called "<number>-<name>.zip" and hold <name>.xml.
std::string bookFileOf(const std::string& folder) { return folder.substr(folder.find('-') + 1); }

}  // namespace

ReviewCopy::ReviewCopy(const Json& submitted)
    : book_(submitted),
      handedOn_(std::int64_t(numberAt(submitted, "updatedAt").value_or(0))),
      // Not beside the copy: all that lies there is the book's, and goes to the exporter.
      note_(notes / (textAt(submitted, "objectId") + ".json")) {
  const auto text = fileExists(note_) ? readFile(note_) : std::nullopt;
  Json note = parseJson(text.value_or("")).value_or(Json::object());
  if (textAt(note, "folder") != book_.folder && book_.isHere()) note = Json::object();  // an older app's copy
  folder_ = note.contains("folder") ? textAt(note, "folder") : book_.folder;
  copy_ = documents / ("Review/" + folder_);
  user_ = textAt(note, "user");
  booksClass_ = textAt(note, "class");
  for (auto& version : valueAt(note, "versions"))
    versions_.push_back({textAt(version, "version"), textAt(version, "content"), textAt(version, "letter")});
}

ReviewCopy::Version ReviewCopy::versionNow(const std::string& mark) const {
  return {mark, contentOf(copy_, folder_), detailsOf(copy_, folder_).feedback};
}

Replacement ReviewCopy::noteOf(const std::string& folder, const std::vector<Version>& versions) const {
  Json all = Json::array();
  for (auto& [mark, content, letter] : versions)
    all.push_back(cloud::with("version", mark, "content", content, "letter", letter));
  return {
      .file = note_,
      .bytes = cloud::with("user", user_, "class", booksClass_, "folder", folder, "versions", all).dump()};
}

void ReviewCopy::keep() {
  if (!replaceFiles({noteOf(folder_, versions_)}))
    print("The copy in " + copy_.name + " doesn't know its version");
}

bool ReviewCopy::isNewest(const std::string& there) {
  if (folder_ != book_.folder || !book_.isHere()) return false;
  if (!versions_.empty() && versions_.front().mark == hasLeft) return false;
  if (there.empty() || there == noEtag) return true;
  constexpr std::int64_t clocksDiffer = 60;
  if (versions_.empty())
    return fileInfo(copy_ / "arr.xml").value_or(FileInfo()).modified + clocksDiffer >= handedOn_;
  const auto known = std::ranges::find(versions_, there, &Version::mark);
  if (known == versions_.end()) return false;
  versions_ = {Version(*known)};
  return true;
}

bool ReviewCopy::isOf(const BooksToFetch& list) const {
  return user_ == list.user && booksClass_ == list.booksClass;
}

bool ReviewCopy::goesTo(const BooksToFetch& list) {
  if (isOf(list) || versions_.empty()) return true;
  if (!user_.empty() && user_ != list.user && isCorrected()) return false;
  user_ = list.user;
  booksClass_ = list.booksClass;
  keep();
  return true;
}

bool ReviewCopy::isCorrected() const {
  if (folder_.empty() || listFolder(copy_).empty()) return false;
  if (versions_.empty()) return fileExists(documents / (folder_ + ".zip"));  // older apps remove it once sent
  const Version now = versionNow("");
  return now.content != versions_.front().content || now.letter != versions_.front().letter;
}

// A copy from an older app hears of its version only when it has arrived: as long as nobody knows what it was
// made from, what is there would look as if somebody else had sent it.
bool ReviewCopy::leavesAs(const std::string& version) {
  if (versions_.empty()) return true;
  versions_.push_back(versionNow(version));
  return replaceFiles({noteOf(folder_, versions_)});
}

void ReviewCopy::hasArrivedAs(const std::string& version) {
  versions_ = {versionNow(version)};
  keep();
}

void ReviewCopy::isJudged() {
  if (!versions_.empty()) hasArrivedAs(versions_.front().mark);
}

std::vector<Replacement> ReviewCopy::asOwnBook(const std::string& user) const {
  return app::asOwnBook(copy_, folder_, user, bookFileOf(folder_));
}

ReviewCopy::Taken ReviewCopy::take(const Path& unpacked, const std::string& version,
                                   const BooksToFetch& list) {
  const std::string &folder = book_.folder, name = bookFileOf(folder),
                    bookFile = fileExists(unpacked / (name + ".xml")) ? name : folder;
  const Version arrived{version, contentOf(unpacked, bookFile), detailsOf(unpacked, bookFile).feedback},
      here = versionNow(""), before = versions_.empty() ? Version() : versions_.front();
  // What was corrected here, and is in nobody else's hands yet.
  const bool isCorrected = this->isCorrected(),
             hasOwnPages = isCorrected && here.content != arrived.content && here.content != before.content,
             hasOwnLetter = isCorrected && folder_ == folder && here.letter != noLetter &&
                            here.letter != arrived.letter && here.letter != before.letter,
             haveOthersWritten = arrived.letter != noLetter && arrived.letter != before.letter;
  const std::string letter = haveOthersWritten ? arrived.letter + "/n" + here.letter : here.letter;
  if (hasOwnLetter && !writeLetter(unpacked, bookFile, letter)) return notTaken;

  const std::string by = user_.empty() ? list.user : user_;
  std::vector<Replacement> files;
  if (hasOwnPages) files = asOwnBook(by);
  user_ = list.user;
  booksClass_ = list.booksClass;
  files.push_back(noteOf(folder, {arrived}));
  // They show the book as it was, and that it has been read.
  const Path into = documents / ("Review/" + folder);
  for (auto& old : {into / (folder + "-bk.zip"), documents / (folder_ + ".zip")})
    if (fileExists(old)) files.push_back({old});
  if (!takeProject(unpacked, {bookFile}, into, folder, files)) return notTaken;
  if (hasOwnPages && by == list.user) return takenBesideCorrections;
  return hasOwnLetter && haveOthersWritten ? takenWithBothLetters : taken;
}

std::optional<std::string> ReviewCopy::leave() {
  const std::string content = contentOf(copy_, folder_);
  const bool isLost = isCorrected() && content != versions_.front().content;
  std::vector<Replacement> files;
  if (isLost) {
    files = asOwnBook(user_);
    versions_ = {{hasLeft, content, versions_.front().letter}};
  }
  user_ = "";
  files.push_back(noteOf(folder_, versions_));
  if (!replaceFiles(files) || !isLost) return std::nullopt;
  return detailsOf(copy_, folder_).ActualProjectName;
}

bool renameCopies(const std::string& before, const std::string& now) {
  std::vector<Replacement> files;
  for (auto& name : listFolder(notes)) {
    const Path file = notes / name;
    Json note = parseJson(readFile(file).value_or("")).value_or(Json::object());
    if (textAt(note, "user") != before) continue;
    note["user"] = now;
    files.push_back({.file = file, .bytes = note.dump()});
  }
  return replaceFiles(files);
}

}  // namespace app
