// The end of a review: an approved book gets its place in the store, and its files go to the store's web
// server. The way back, too: what a user has published can be pulled into projects again.
#include <array>

#include "app/ftp.h"
#include "app/grading.h"
#include "app/parse/inside.h"

namespace app {
namespace {

const std::string makersAccount = "tallowin";

// ---- Letters to the author ----

std::string congratulation(bool isFeatured) {
  return "Dear Author, /nCongratulations! You have created "s + (isFeatured ? "an AWESOME" : "a GREAT") +
         " book. Your book is now approved and published to Jubra N Grow Store" +
         (isFeatured ? " AS A FEATURED BOOK" : "") +
         " after minor modifications. Now readers across the world will read your book. Thank you very much "
         "for "
         "sharing the same./nRegards,/nJubra N Grow Team";
}

const std::string alreadyPublished =
    "Dear Author, /nYour book is already published to Jubra N Grow Store. Hence ignoring this update of the "
    "book. "
    "Thank you very much for sharing the same./nRegards,/nJubra N Grow Team";

// ---- The store's web server ----

std::string packageOf(const std::string& author, const std::string& folder) {
  return "/VYP/" + author + "/" + folder + "-bk.zip";
}
std::string iconOf(const std::string& folder) {
  return "/VYP/" + makersAccount + "/icons/kmt/" + folder + "-ic.jpg";
}

// What readers find in the store. The editor may have changed the book's title and description.
Json placeInStore(const Json& request, const Json& book) {
  const std::string author = textAt(book, "username"), folder = ReviewedBook(book).folder;
  const std::int64_t now = clockTime();
  return {{"username", author},
          {"title", textAt(request, "newtitle")},
          {"description", textAt(request, "newdescription")},
          {"language", textAt(request, "language")},
          {"category", textAt(request, "category")},
          {"isFree", isTrue(request, "isFree")},
          {"isFeatured", isTrue(request, "isFeatured") || author == makersAccount},
          {"bookType", textAt(book, "bookType")},
          {"bookVersion", book.value("bookVersion", Json(""))},
          {"bookUrl", setting("webAddress") + packageOf(author, folder)},
          {"bookIcon", setting("webAddress") + iconOf(folder)},
          {"status", "Published"},
          {"minReaderVersion", 1},
          {"downloadCount", 0},
          {"numUsersRated", 0},
          {"ratingVal", 0},
          {"createdAt", now},
          {"updatedAt", now}};
}

// The message for the editor, or nothing when both files are there.
std::string uploadFiles(const std::string& author, const std::string& folder) {
  const FtpConnection server({.host = setting("ftpHost"),
                              .port = static_cast<int>(textNumber(setting("ftpPort")).value_or(21)),
                              .user = setting("ftpUser"),
                              .password = setting("ftpPassword")});
  const Path project = documents / ("Review/" + folder);
  server.mkdir("/VYP/" + author);  // refused when it is there already
  if (auto error = server.upload(project / (folder + "-bk.zip"), packageOf(author, folder)))
    return "ERROR: Book zip file could not be uploaded: " + *error + " Please do it manually !";
  if (auto error = server.upload(project / (folder + "-ic.jpg"), iconOf(folder)))
    return "ERROR: Book icon file could not be uploaded: " + *error + " Please do it manually !";
  return "";
}

}  // namespace

void CloudClient::ReviewModeApproveBookByEditor(const Json& session, Json request) {
  if (!hasReviewRole(session, "Editor")) return (void)inside_->refuse(editorsOnly);
  inside_->approve(request);
}

Chain CloudClient::Inside::approve(Json request) {
  const std::string booksClass = textAt(request, "bookscreatorsclass"),
                    storeClass = textAt(request, "bookspublishedclass"),
                    objectId = textAt(request, "objectId");
  Reply submitted = co_await getObject(booksClass, objectId);
  if (submitted.failed()) co_return stopProgressDialog("Failed to getObject. Error - " + submitted.error);
  const Json& book = submitted.result;
  const std::string status = textAt(book, "status"), state = textAt(book, "reviewstatus"),
                    author = textAt(book, "username"), folder = ReviewedBook(book).folder;
  if (status != "Reviewing" || (state != "EdDld" && state != "EdProc"))
    co_return stopProgressDialog(
        "Failed  to approve book with objectId = " + objectId +
        " to the reviewer because its current reviewstatus is incorrect. ReviewStatus = " + state +
        ". Book status = " + status);
  if (folder.empty() || !isPathPart(author))
    co_return stopProgressDialog(
        "This book can't be published: the name of its author or file is not valid.");

  std::string letter = textAt(request, "reviewercomments"), published = textAt(book, "bpobjectId");
  const bool isNew = published.empty();
  if (letter.empty()) letter = congratulation(isTrue(request, "isFeatured"));
  if (!isNew) {
    Reply inStore = co_await getObject(storeClass, published);
    if (inStore.failed())
      co_return stopProgressDialog("Failed to getObjects from published class. Error = " + inStore.error);
    if (textAt(inStore.result, "bookVersion") == textAt(book, "bookVersion"))
      co_return stopProgressDialog(
          "This book already exists with same version number from same author - so ignoring it.");
    letter = alreadyPublished;
  } else if (publishedBooks.contains(objectId)) {
    published = publishedBooks[objectId];  // the last approval came as far as this
  } else {
    Reply count = co_await run("getobjectcount", record("class", "BooksPublished", "queryType", 1));
    if (count.failed() || !count.result.is_number())
      co_return stopProgressDialog("Failed to get total number of published books. Error = " + count.error);
    Reply users = co_await run("getusers", record("username", author));
    if (users.first().is_null()) co_return stopProgressDialog("Failed to get author's fullname");

    Json place = placeInStore(request, book);
    place["fullname"] = textAt(users.first(), "fullname");
    place["index"] = count.result.get<std::int64_t>() + 1;
    Reply created = co_await createObject(storeClass, place);
    if (created.failed()) co_return stopProgressDialog("onCreateBook failed - " + created.error);
    published = publishedBooks[objectId] = textAt(created.result, "objectId");
  }

  Reply done = co_await updateObject(booksClass, objectId,
                                     record("status", "Published", "reviewstatus", "Done", "bpobjectId",
                                            published, "comments", letter, "updatedAt", clockTime()));
  if (done.failed())
    co_return stopProgressDialog("Updating status in booksCreatedClassName Class failed - " + done.error);
  if (isNew)
    if (std::string error = uploadFiles(author, folder); !error.empty()) co_return stopProgressDialog(error);
  stopProgressDialog("ReviewModeApproveBookByEditor", {.payload = objectId});
}

// ---- The pull of published books ----

// The book file of a pulled project holds its cover alone; the pages are in the project's own files.
static std::string coverOf(const xmlNode& book) {
  auto details = bookDetails(book);
  auto detail = [&](const char* type, const std::string& otherwise) {
    const std::string& text = details[type];
    return text.empty() || text == "none" ? otherwise : text;
  };
  auto attribute = [](const char* name, const std::string& value) {
    return " "s + name + "=\"" + escapeXml(value) + "\"";
  };
  const std::string author =
      isTrue(usersessiondata, "isLoggedIn") ? textAt(usersessiondata, "fullname") : "Anonymous";
  const bool isHandedIn = !folderName.empty() && textAt(usersessiondata, "userrole") == "Teacher";
  const std::string type = detail("bookType", "");

  std::string text = "<?xml version=\"1.0\" encoding=\"utf-8\" ?>\n<book" +
                     attribute("version", std::to_string(readerVersion)) +
                     attribute("published", isHandedIn ? "false" : "true") +
                     attribute("platform", deviceName) +
                     attribute("competition", book["competition"] == "true" ? "true" : "false") +
                     attribute("endDate", book.has("endDate") ? book["endDate"] : "none") +
                     ">\n\t<page num=\"0\">\n\t\t<frame num=\"1\" x=\"0\" y=\"0\" w=\"1024\" h=\"1024\">\n"
                     "\t\t\t<obj type=\"rect\" x=\"10\" y=\"10\" w=\"1004\" h=\"1004\"/>\n"
                     "\t\t\t<obj name=\"Assets/CoverPage/Template1.png\" x=\"512\" y=\"512\"/>\n";
  const std::pair<const char*, std::string> entries[] = {
      {"title", details["title"]},
      {"author", "Created By: " + author},
      {"description", detail("description", "Enter your description here")},
      {"language", detail("language", "en")},
      {"category", detail("category", "")},
      {"bookType", type == "Select" ? "" : type},
      {"grade", detail("grade", "NA")},
      {"feedback", detail("feedback", "NA")},
      {"penName", detail("penName", author)},
      {"plot", previousPlotData.empty() ? "{bgIndex:1; charIndex:1; situationIndex:1; objIndex:1;}"
                                        : previousPlotData},
  };
  for (auto& [type, value] : entries)
    text += "\t\t\t<obj" + attribute("type", type) + attribute("textstr", value) +
            " x=\"0\" y=\"0\" w=\"0\" h=\"0\"/>\n";
  return text + "\t\t</frame>\n\t</page>\n</book>";
}

void CloudClient::queryandDownloadPublishedBooks(const std::string& username) {
  inside_->pullPublishedBooks(username);
}

Chain CloudClient::Inside::pullPublishedBooks(std::string username) {
  constexpr std::array classes{"BooksCreated", "ComicsCreated"};
  while (pulledClasses < static_cast<int>(classes.size())) {
    Reply books =
        co_await query(classes[pulledClasses++], record("status", "Published", "username", username));
    if (books.first().is_null()) co_return;
    for (auto& book : books.result) {
      const std::string url = textAt(book, "bookXml"), name = getLastPart(ReviewedBook(book).folder, '-');
      if (url.find(".zip") == url.npos || !isPathPart(name)) continue;
      Arrivals arrivals;
      HttpAnswer answer = co_await fetched(url, arrivals / "book.zip");
      if (!answer.error.empty()) co_return;
      if (!answer.ok()) continue;
      bool isWhole = co_await unpacked(arrivals / "book.zip", arrivals / "book");
      if (!isWhole) co_return;

      // A project that is there already stays: the child may have gone on with it.
      const Path projects = documents / ("Project/" + username), file = arrivals / "book" / (name + ".xml");
      if (folderExists(projects / name) || !fileExists(file)) continue;
      auto cover = parseXml(readFile(file).value_or("")).value_or(xmlNode());
      if (!writeFile(file, coverOf(cover)) ||
          !takeProject(arrivals / "book", {name}, arrivals / "project", name) || !makeFolder(projects) ||
          !renamePath(arrivals / "project", projects / name))
        co_return;
    }
  }
}

}  // namespace app
