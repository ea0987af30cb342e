#include "app/Reader/parsehandler.h"

#include "app/parse/backend.h"
#include "app/parse/parsehandler.h"
#include "app/progress.h"

namespace app {

LibraryClient& libraryClient() {
  static LibraryClient client;
  return client;
}

Json LibraryClient::init() {
  auto file = readFile(readerFilesPath / "userdata");
  auto enciphered = file ? fromBase64(*file) : std::nullopt;
  auto text = enciphered ? decryptDes(*enciphered, setting("librarySessionKey")) : std::nullopt;
  Json record = (text ? parseJson(*text) : std::nullopt).value_or(Json::object());
  if (!record.is_object()) record = Json::object();
  const std::string token = textAt(record, "sessionToken");
  record["isLoggedIn"] = !token.empty();
  if (!token.empty()) backend::setSessionToken(token);
  return record;
}

void LibraryClient::doRating(const std::string& objectId, int stars) {
  backend::run(
      "incrementcounter",
      {{"class", "BooksPublished"}, {"objectId", objectId}, {"ratingVal", stars}, {"numUsersRated", 1}},
      [](const backend::Reply&) {});
}

}  // namespace app
