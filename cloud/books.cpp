#include "cloud/books.h"

#include <algorithm>
#include <array>

#include "cloud/backend.h"
#include "cloud/errors.h"
#include "cloud/incoming.h"
#include "cloud/web.h"
#include "engine/base/events.h"
#include "engine/data/xml.h"

namespace cloud {

using namespace engine;

namespace {

constexpr std::string_view categories[] = {
    "AnimalTales", "Action/Adventure", "FairyTales", "MoralTales", "EarlyReading", "FolkTales",
    "HumorTales",  "MythologyTales",   "Sci-Fi",     "Jokes",      "Language",     "Puzzles",
    "Quotes",      "Riddles",          "Others",     "Math",       "Science"};
constexpr std::string_view bookTypes[] = {"Text", "TextEffect", "Toddler", "AutoPlayBooks", "MyFaceBooks"};

void require(bool condition, const std::string& otherwise) {
  if (!condition) throw Refused{otherwise};
}

void importFile(const std::string& file, const Path& target) {
  IncomingFile incoming;
  bool written = true;
  bool isRead = eachPiece(file, [&](std::string_view piece) { return written = incoming.write(piece); });
  require(isRead || !written, "The file " + file + " can't be read.");
  if (!written || !incoming.moveTo(target)) throw HttpError{500};
}

void unpack(const Path& archive, const Path& folder, const std::string& top) {
  std::optional<bool> failed;
  auto isInside = [&](std::string_view member) { return member.starts_with(top + "/"); };
  unzip(
      archive, folder, [&](bool isError) { failed = isError; }, isInside);
  while (!failed) {
    waitForPosted(1000ms);
    runPosted();
  }
  require(!*failed, "The archive has to be a zip file that contains only the folder " + top + ".");
}

xmlNode readXml(const Path& file) {
  auto tree = parseXml(readFile(file).value_or(""));
  require(tree.has_value(), file.name.substr(file.name.rfind('/') + 1) + " is missing or damaged.");
  return *tree;
}

bool isPicture(const Path& file) {
  auto bytes = readFile(file).value_or("");
  return bytes.starts_with("\x89PNG") || bytes.starts_with("\xff\xd8\xff");
}

// True if tablets can play the file. Most phones record in formats that tablets can't play. An empty file is
// accepted: it is an intended silence.
bool isSound(const Path& file) {
  auto bytes = readFile(file).value_or("");
  const bool isBareMp3 = bytes.size() > 1 && bytes[0] == '\xff' && (bytes[1] & 0xe0) == 0xe0 && bytes[1] & 6;
  return bytes.empty() || isBareMp3 ||
         std::ranges::any_of(std::array{"ID3", "OggS", "RIFF", "FORM", "fLaC", "caff"},
                             [&](auto sign) { return bytes.starts_with(sign); });
}

void checkSounds(const Path& book, const xmlNode& part) {
  for (auto name : {"sndname", "bgsndname", "soundEffectName", "snd"})
    require(!fileExists(book / part[name]) || isSound(book / part[name]),
            "Tablets can't play " + part[name] + ". They play MP3, Ogg and WAV.");
  for (auto& inner : part.child) checkSounds(book, inner);
}

// Checks the files that the app needs to open the book.
void checkPackage(const Path& book, const std::string& bookType) {
  auto pages = readXml(book / "coordinates.xml").child;
  require(!pages.empty(), "coordinates.xml lists no pages.");
  auto ending =
      fileExists(book / "pages/page0.png") && !fileExists(book / "pages/page0.jpg") ? ".png"s : ".jpg"s;
  for (std::size_t page = 0; page <= pages.size(); ++page) {
    auto picture = "pages/page" + std::to_string(page) + ending;
    require(fileExists(book / picture), "The picture " + picture + " is missing.");
    require(isPicture(book / picture), "The picture " + picture + " has to be a JPEG or PNG picture.");
    for (auto& frame : page ? pages[page - 1].child : pages[0].child)
      require(parseNumber(frame["w"]).value_or(0) > 0 && parseNumber(frame["h"]).value_or(0) > 0,
              "coordinates.xml has a frame without a size.");
  }
  auto next = "pages/page" + std::to_string(pages.size() + 1) + ending;
  require(!fileExists(book / next), "coordinates.xml has no page for the picture " + next + ".");
  if (bookType != "Text") checkSounds(book, readXml(book / "output.xml"));
  if (bookType == "MyFaceBooks") readXml(book / "image_data.xml");
}

}  // namespace

long long nextBookIndex(Objects& objects) {
  return 1 +
         std::stoll(objects.rows("SELECT count(*) AS n FROM objects WHERE class = 'BooksPublished'")[0]["n"]);
}

// Returns an unused path for a cover. Covers are never replaced, since tablets cache them by name.
static std::string unusedIconPath(const std::string& name) {
  for (int n = 1;; ++n) {
    const auto icon = "/VYP/books/icons/" + name + (n == 1 ? "" : "@" + std::to_string(n)) + ".jpg";
    if (!fileExists(servedFile(documents / ("web" + icon)))) return icon;
  }
}

Json addBook(Objects& objects, const Config& config, const std::string& archive, const std::string& icon,
             const Json& fields) {
  auto file = archive.substr(archive.rfind('/') + 1), name = file.substr(0, file.rfind('.'));
  require(file.ends_with(".zip") && isPathPart(name) && name.find_first_of("%?#") == std::string::npos,
          "The archive's name has to end in .zip, without the characters %, ? and #.");
  auto author = Accounts::findByName(objects, textAt(fields, "username"));
  require(author.has_value(), "username has to be an existing account, that of the book's author.");
  const auto path = "/VYP/books/" + file, iconPath = unusedIconPath(name);
  Json given{{"fullname", valueAt(author->record, "fullname")}, {"status", "Published"}};
  given.update(fields);
  given["bookUrl"] = config["webAddress"] + path;
  given["bookIcon"] = config["webAddress"] + iconPath;

  // On tablets, each book has a folder named after its archive, so two books can't have archives of the same
  // name.
  auto lock = objects.lock();
  std::optional<Json> old;
  for (auto& other : objects.rows("SELECT objectId, fields ->> '$.bookUrl' AS url FROM objects WHERE class = "
                                  "'BooksPublished'")) {
    if (!other["url"].ends_with("/" + file)) continue;
    old = objects.get("BooksPublished", other["objectId"]).value_or(Json::object());
    const bool isOwn =
        valueAt(*old, "username") == given["username"] && other["url"] == config["webAddress"] + path;
    require(isOwn && valueAt(*old, "fullname") == given["fullname"],
            "The store already has another book with this archive name: \"" + textAt(*old, "title") +
                "\" by " + textAt(*old, "fullname") + ". Rename this archive, and the folder in it." +
                (isOwn ? " If it is the same book, use the same fullname." : ""));
  }
  if (old) given["bookVersion"] = int(numberAt(*old, "bookVersion").value_or(1)) + 1;

  // If the store has an older version of the book, fields that aren't given keep their old values. A new book
  // starts with the values below.
  Json book = old.value_or(Json{{"language", "en"},
                                {"bookType", "Text"},
                                {"description", ""},
                                {"isFree", true},
                                {"isFeatured", false},
                                {"bookVersion", 1},
                                {"minReaderVersion", 1},
                                {"downloadCount", 0},
                                {"numUsersRated", 0},
                                {"ratingVal", 0}});
  book.update(given);
  require(!textAt(book, "title").empty(), "The book needs a title.");
  require(std::ranges::count(categories, textAt(book, "category")),
          "The store has no such category. It has AnimalTales, Action/Adventure, FairyTales, MoralTales, "
          "EarlyReading, FolkTales, HumorTales, MythologyTales, Sci-Fi, Jokes, Language, Puzzles, Quotes, "
          "Riddles, Others, Math and Science.");
  require(std::ranges::count(bookTypes, textAt(book, "bookType")),
          "bookType has to be one of Text, TextEffect, Toddler, AutoPlayBooks and MyFaceBooks.");
  auto codes = languageCodes(objects);
  require(
      (codes + " ").find(" " + textAt(book, "language") + " ") != codes.npos,
      "language has to be one of these codes:" + codes +
          ". For English: language=en. To add a language: storymint-cloud set BooksLanguageDB new code=tr "
          "displaystr=Türkçe");

  const Path workFolder = documents / "new book";
  struct Cleanup {
    ~Cleanup() { removeTree(workFolder); }
    const Path& workFolder;
  } cleanup{workFolder};
  if (!makeFolder(workFolder)) throw HttpError{500};
  importFile(archive, workFolder / file);
  importFile(icon, workFolder / "icon");
  unpack(workFolder / file, workFolder / "unpacked", name);
  checkPackage(workFolder / ("unpacked/" + name), textAt(book, "bookType"));
  require(isPicture(workFolder / "icon"), "The icon has to be a JPEG or PNG picture.");

  bool isStored = makeFolder(documents / "web/VYP/books/icons") &&
                  renamePath(workFolder / "icon", documents / ("web" + iconPath)) &&
                  renamePath(workFolder / file, documents / ("web" + path));
  if (!isStored) throw HttpError{500};
  if (old) return objects.update("BooksPublished", textAt(*old, "objectId"), given).value();
  book["index"] = nextBookIndex(objects);
  return objects.create("BooksPublished", book);
}

}  // namespace cloud
