#include "cloud/books.h"

#include <algorithm>
#include <array>

#include "cloud/answers.h"
#include "cloud/backend.h"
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
constexpr std::string_view kinds[] = {"Text", "TextEffect", "Toddler", "AutoPlayBooks", "MyFaceBooks"};

void need(bool fine, const std::string& otherwise) {
  if (!fine) throw Refused{otherwise};
}

void take(const std::string& file, const Path& place) {
  Incoming incoming;
  bool written = true;
  bool isRead = eachPiece(file, [&](std::string_view piece) { return written = incoming.write(piece); });
  need(isRead || !written, "The file " + file + " can't be read.");
  if (!written || !incoming.moveTo(place)) throw HttpError{500};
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
  need(!*failed, "It is no zip archive whose only top folder is " + top + ".");
}

xmlNode read(const Path& file) {
  auto tree = parseXml(readFile(file).value_or(""));
  need(tree.has_value(), file.name.substr(file.name.rfind('/') + 1) + " is missing or damaged.");
  return *tree;
}

bool isPicture(const Path& file) {
  auto bytes = readFile(file).value_or("");
  return bytes.starts_with("\x89PNG") || bytes.starts_with("\xff\xd8\xff");
}

// What telephones record is mostly of another kind. An empty file is a silence that somebody wants.
bool isSound(const Path& file) {
  auto bytes = readFile(file).value_or("");
  const bool isBareMp3 = bytes.size() > 1 && bytes[0] == '\xff' && (bytes[1] & 0xe0) == 0xe0 && bytes[1] & 6;
  return bytes.empty() || isBareMp3 ||
         std::ranges::any_of(std::array{"ID3", "OggS", "RIFF", "FORM", "fLaC", "caff"},
                             [&](auto sign) { return bytes.starts_with(sign); });
}

void checkSounds(const Path& book, const xmlNode& part) {
  for (auto name : {"sndname", "bgsndname", "soundEffectName", "snd"})
    need(!fileExists(book / part[name]) || isSound(book / part[name]),
         "Tablets can't play " + part[name] + ". They play MP3, Ogg and WAV.");
  for (auto& inner : part.child) checkSounds(book, inner);
}

// As the reader opens it.
void checkPackage(const Path& book, const std::string& kind) {
  auto pages = read(book / "coordinates.xml").child;
  need(!pages.empty(), "coordinates.xml lists no pages.");
  auto ending =
      fileExists(book / "pages/page0.png") && !fileExists(book / "pages/page0.jpg") ? ".png"s : ".jpg"s;
  for (std::size_t page = 0; page <= pages.size(); ++page) {
    auto picture = "pages/page" + std::to_string(page) + ending;
    need(fileExists(book / picture), "The picture " + picture + " is missing.");
    need(isPicture(book / picture), "The picture " + picture + " has to be a JPEG or PNG picture.");
    for (auto& frame : page ? pages[page - 1].child : pages[0].child)
      need(textNumber(frame["w"]).value_or(0) > 0 && textNumber(frame["h"]).value_or(0) > 0,
           "coordinates.xml has a frame without a size.");
  }
  auto behind = "pages/page" + std::to_string(pages.size() + 1) + ending;
  need(!fileExists(book / behind), "coordinates.xml has no page for the picture " + behind + ".");
  if (kind != "Text") checkSounds(book, read(book / "output.xml"));
  if (kind == "MyFaceBooks") read(book / "image_data.xml");
}

}  // namespace

long long nextBookIndex(Objects& objects) {
  return 1 +
         std::stoll(objects.rows("SELECT count(*) AS n FROM objects WHERE class = 'BooksPublished'")[0]["n"]);
}

// Tablets keep a cover by its name, and those that have an older version may still fetch that one's.
static std::string freeIcon(const std::string& name) {
  for (int n = 1;; ++n) {
    const auto icon = "/VYP/books/icons/" + name + (n == 1 ? "" : "@" + std::to_string(n)) + ".jpg";
    if (!fileExists(shownAt(documents / ("web" + icon)))) return icon;
  }
}

Json addBook(Objects& objects, Accounts& accounts, const Place& place, const std::string& archive,
             const std::string& icon, const Json& fields) {
  auto file = archive.substr(archive.rfind('/') + 1), name = file.substr(0, file.rfind('.'));
  need(file.ends_with(".zip") && isPathPart(name) && name.find_first_of("%?#") == std::string::npos,
       "The archive needs a plain name that ends in .zip.");
  auto author = accounts.named(textAt(fields, "username"));
  need(author.has_value(), "username has to name an account: the book's author.");
  const auto shown = "/VYP/books/" + file, shownIcon = freeIcon(name);
  Json said{{"fullname", valueAt(author->record, "fullname")}, {"status", "Published"}};
  said.update(fields);
  said["bookUrl"] = place["webAddress"] + shown;
  said["bookIcon"] = place["webAddress"] + shownIcon;

  // All books of a tablet stand side by side, each in the folder that its archive is named after.
  auto held = objects.hold();
  std::optional<Json> old;
  for (auto& other : objects.rows("SELECT objectId, fields ->> '$.bookUrl' AS url FROM objects WHERE class = "
                                  "'BooksPublished'")) {
    if (!other["url"].ends_with("/" + file)) continue;
    old = objects.get("BooksPublished", other["objectId"]).value_or(Json::object());
    const bool isOwn =
        valueAt(*old, "username") == said["username"] && other["url"] == place["webAddress"] + shown;
    need(isOwn && valueAt(*old, "fullname") == said["fullname"],
         "The store has another book in an archive of this name: \"" + textAt(*old, "title") + "\" by " +
             textAt(*old, "fullname") + ". Give this one another name, and the folder in it, too." +
             (isOwn ? " If it is the same book, say the same fullname." : ""));
  }
  if (old) said["bookVersion"] = int(numberAt(*old, "bookVersion").value_or(1)) + 1;

  // What isn't said stays as it was.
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
  book.update(said);
  need(!textAt(book, "title").empty(), "The book needs a title.");
  need(std::ranges::count(categories, textAt(book, "category")),
       "The store shows no such category. It has AnimalTales, Action/Adventure, FairyTales, MoralTales, "
       "EarlyReading, FolkTales, HumorTales, MythologyTales, Sci-Fi, Jokes, Language, Puzzles, Quotes, "
       "Riddles, "
       "Others, Math and Science.");
  need(std::ranges::count(kinds, textAt(book, "bookType")),
       "bookType is one of Text, TextEffect, Toddler, AutoPlayBooks and MyFaceBooks.");
  auto codes = languageCodes(objects);
  need((codes + " ").find(" " + textAt(book, "language") + " ") != codes.npos,
       "The store knows languages by their codes:" + codes +
           ". For English: language=en. To add one: storymint-cloud set BooksLanguageDB new code=tr "
           "displaystr=Türkçe");

  const Path desk = documents / "new book";
  struct Cleared {
    ~Cleared() { removeTree(desk); }
    const Path& desk;
  } cleared{desk};
  if (!makeFolder(desk)) throw HttpError{500};
  take(archive, desk / file);
  take(icon, desk / "icon");
  unpack(desk / file, desk / "unpacked", name);
  checkPackage(desk / ("unpacked/" + name), textAt(book, "bookType"));
  need(isPicture(desk / "icon"), "The icon has to be a JPEG or PNG picture.");

  bool stands = makeFolder(documents / "web/VYP/books/icons") &&
                renamePath(desk / "icon", documents / ("web" + shownIcon)) &&
                renamePath(desk / file, documents / ("web" + shown));
  if (!stands) throw HttpError{500};
  if (old) return objects.update("BooksPublished", textAt(*old, "objectId"), said).value();
  book["index"] = nextBookIndex(objects);
  return objects.create("BooksPublished", book);
}

}  // namespace cloud
