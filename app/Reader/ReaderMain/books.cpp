// Reads and changes two tables. MyLibrary contains all books that were ever downloaded to this device, even
// if they have been deleted since. Books contains the catalogue that is bundled with the app.
#include <algorithm>

#include "app/Reader/ReaderMain.h"
#include "app/Reader/store_main.h"
#include "app/databases.h"
#include "app/main.h"

namespace app::Reader {
namespace {

Rows rowsOf(const std::string& objectId, const std::string& table) {
  return StorymintGlobalDb.rows("SELECT * FROM " + table + " WHERE objectId = ?", {objectId});
}

}  // namespace

std::optional<std::string> getBookStatus(const std::string& objectId, const std::string& table) {
  auto rows = rowsOf(objectId, table);
  return rows.empty() ? std::nullopt : std::optional(rows.back()["status"]);
}

bool setBookStatus(const std::string& objectId, const std::string& status) {
  return updateDatabase("MyLibrary", status, objectId, "status");
}

bool isBookExists(const std::string& objectId, const std::string& table) {
  return !rowsOf(objectId, table).empty();
}

std::optional<std::string> getUrl(const std::string& table, const std::string& objectId,
                                  const std::string& kind) {
  auto rows = rowsOf(objectId, table);
  if (rows.empty() || (kind != "book" && kind != "icon")) return std::nullopt;
  return rows.front()[kind == "book" ? "bookUrl" : "bookIconUrl"];
}

bool writeDatabase(const std::string& table, const Book& book, const std::string& status,
                   const std::string& isBookRated) {
  bool written = StorymintGlobalDb.run(
      "INSERT INTO " + table +
          " (downloadCount, isFeatured, title, objectId, username, bookType, category, language, "
          "description, isFree, bookVersion, minReaderVersion, rating, bookUrl, bookIconUrl, bookIconName, "
          "status, isBookRated) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
      {book.downloadCount, book.isFeatured, book.title, book.objectId, book.author, book.bookType,
       book.category, book.language, book.description, book.isFree, book.bookVersion, book.minReaderVersion,
       book.rating, book.bookUrl, book.iconUrl, book.bookIconName, status, isBookRated});
  if (written) refreshAppDetails();
  return written;
}

bool deleteRow(const std::string& table, const std::string& objectId) {
  bool deleted = StorymintGlobalDb.run("DELETE FROM " + table + " WHERE objectId = ?", {objectId});
  if (deleted) refreshAppDetails();
  return deleted;
}

std::optional<std::string> getBookIconNameWithId(const std::string& table, const std::string& objectId) {
  auto rows = rowsOf(objectId, table);
  return rows.empty() ? std::nullopt : std::optional(rows.front()["bookIconName"]);
}

bool getBookRatedStatus(const std::string& table, const std::string& objectId) {
  return std::ranges::any_of(rowsOf(objectId, table),
                             [](auto& row) { return parseNumber(row["rating"]).value_or(0) > 0; });
}

int getDownloadedBooksCount() { return int(StorymintGlobalDb.rows("SELECT ID FROM Books").size()); }

std::string formatString(const std::string& text, std::string_view mode, const std::string& mark,
                         const std::string& insert) {
  const bool adds = mode == "addExtra", replaces = mode == "replace";
  if (!adds && !replaces && mode != "removeExtra") return "";
  const auto pieces = split(text, mark);
  std::string result = pieces.front();
  for (std::size_t i = 1; i < pieces.size(); ++i)
    result += (adds ? mark + insert : replaces ? insert : "") + pieces[i];
  return result;
}

void refreshCatalogue() {
  const std::string all = "SELECT * FROM Books ORDER BY ID";
  const Rows seed =
      openDatabase(resources / (isOffline ? "PBFGlobalDb.db" : "PBFGlobalDb_online.db")).rows(all);
  if (seed.empty() || std::ranges::equal(seed, StorymintGlobalDb.rows(all), {}, &Row::columns, &Row::columns))
    return;
  StorymintGlobalDb.runTransaction([&] {
    StorymintGlobalDb.run("DELETE FROM Books");
    for (auto& book : seed) {
      std::string names, placeholders;
      std::vector<Value> values;
      for (auto& [name, value] : book.columns) {
        names += (values.empty() ? "" : ", ") + name;
        placeholders += values.empty() ? "?" : ", ?";
        values.push_back(value ? Value(*value) : Value(std::nullopt));
      }
      StorymintGlobalDb.run("INSERT INTO Books (" + names + ") VALUES (" + placeholders + ")", values);
    }
    return true;
  });
}

Book bookFrom(const Row& row) {
  auto number = [&](const char* column) { return parseNumber(row[column]).value_or(0); };
  return {.objectId = row["objectId"],
          .title = row["title"],
          .author = row["username"],
          .bookType = row["bookType"],
          .category = row["category"],
          .language = row["language"],
          .description = row["description"],
          .bookUrl = row["bookUrl"],
          .iconUrl = row["bookIconUrl"],
          .bookIconName = row["bookIconName"],
          .downloadCount = row["downloadCount"],
          .isFeatured = row["isFeatured"],
          .isFree = row["isFree"],
          .rating = number("rating"),
          .minReaderVersion = number("minReaderVersion"),
          .bookVersion = number("bookVersion")};
}

std::optional<std::string> folderOf(const std::string& bookUrl) {
  auto folder = getFolderNameFromUrl(bookUrl, "/");
  return folder && isPathPart(*folder) ? folder : std::nullopt;
}

std::optional<std::string> folderOnDevice(const std::string& objectId) {
  return folderOf(getUrl("MyLibrary", objectId, "book").value_or(""));
}

double getFileSize(const Path& folder) {
  double size = 0;
  for (auto& name : listFolder(folder)) {
    auto info = fileInfo(folder / name);
    if (info) size += info->isFolder ? getFileSize(folder / name) : double(info->size);
  }
  return size;
}

}  // namespace app::Reader
