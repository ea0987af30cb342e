// `AllInOneClient` is the oldest version of the cloud client. No screen uses it. It has operations for
// accounts, the store's lists, uploads, statistics, the contest and the review. It writes the replies of the
// services to the log, and passes them to no screen.
#pragma once

#include "app/parse/parsehandler.h"
#include "app/parse/tasks.h"

namespace app {

inline const std::string booksPublishedClassName = "BooksTodPublished",
                         booksCreatedClassName = "BooksCreated", booksCompetition = "Competition";

// A book that its author uploads. The file is in the documents folder.
struct BookUpload {
  std::string username, title, bookFileName, description, category, bookType;
  bool isFree = true;
  int bookVersion = 1;  // only used for the first upload of a title; the client numbers later versions
  std::string language;
};

class AllInOneClient {
 public:
  AllInOneClient();

  // ---- Set-up, the stored session, and the stored data of the app ----
  Json init();  // null: there is no session record and none can be written
  bool saveAppGlobalData(const Json& record);
  std::optional<Json> loadAppGlobalData();

  // ---- Accounts ----
  bool loginUser(const std::string& username, const std::string& password, const std::string& role,
                 Json& appglobal);
  void loginGlobalUser(const std::string& name, const std::string& password, Json& appglobal);
  bool logoutUser(const Json& session);
  void createUser(const std::string& username, const std::string& password, const std::string& email,
                  const std::string& fullname, const std::string& age);
  void requestPasswordReset(const std::string& email);
  void changePassword(const std::string& username, const std::string& newPassword);
  std::string getpasswordval(const std::string& username, const std::string& password);

  // ---- Counters and files ----
  void interestCountUpdate(const std::string& userObjectId, bool interested);
  void doRating(const std::string& bookObjectId, int stars);
  void downloadBookZipFile(const std::string& unused, const std::string& url,
                           const std::string& bookObjectId);
  void downloadBookIconFile(const std::string& url);

  // ---- Books, assets and statistics. A time is like "2014-03-27T18:07:27" ----
  void queryBooks(const std::string& category, const std::string& language);  // "All" for any
  void queryBooksSinceLast(const std::string& field, const std::string& since);
  void createOrUpdateBookUploadFile(const BookUpload& upload);
  void getBookStatus(const std::string& username, const std::string& title);
  void queryAssets(const Json& isFree);
  void queryAssetsSinceLast(const std::string& field, const std::string& since);
  void updateAssetsDownloadCount(const std::string& objectId);
  void queryBooksStatsSinceLast(const std::string& username);

  // ---- Messages, settings and the contest ----
  void getMsg2UserSinceLast(const std::string& field, const std::string& since, const std::string& username);
  void putMsgFromUser(const std::string& objectId, const std::string& text);
  void queryGlobals(const std::string& appname, const std::string& platform);
  void queryActiveCompetition();

  // ---- An author's published books, which are downloaded to the caches folder and not unpacked ----
  void queryandDownloadPublishedBooks(const std::string& username);

  // ---- The store's lists. `wanted` has the fields of "getobjects" (cloud/PROTOCOL.md) ----
  void queryAllBooksFromIndex(Json wanted);
  void queryAllBooksLesserDownloadCount(Json wanted);
  void queryAllVideosFromIndex(Json wanted);
  void queryAllVideosLesserDownloadCount(Json wanted);
  void queryandCountNumberofRecords(int kind);  // 1: BooksPublished, 2: BooksTodPublished

  // ---- The review ----
  void ReviewModequerySyncByEditor(const Json& session, const std::string& booksClass);
  void ReviewModequerySyncByReviewer(const Json& session, const std::string& booksClass);
  void ReviewModedownloadFileNext();
  Json booksArray() const;  // the list of the last sync
  void ReviewModequeryListofReviewersByEditor(const Json& session);
  void ReviewModeassignToReviewerByEditor(const Json& session, const std::string& booksClass,
                                          const std::string& objectId, const std::string& reviewer);
  void ReviewModeRejectBookByEditor(const Json& session, const std::string& booksClass,
                                    const std::string& objectId, const std::string& letter);
  void ReviewModeApproveBookByEditor(const Json& session, const Json& request);
  void ReviewModereviewDoneByReviewer(const Json& session, const std::string& booksClass,
                                      const std::string& objectId, const std::string& verdict,
                                      const std::string& comments, const std::string& reviewcomments = "");

  // ---- Languages ----
  void findbookUnknownLanguages();
  // Logs how many of the store's books each language has in each category. `langIdx` and `catIdx`: where the
  // count begins in the two lists, from 1. `grandTotal` and `langTotal`: the sums so far, 0 at the beginning.
  void countBooksForEachLanguage(const std::vector<std::string>& languages, std::size_t langIdx,
                                 const std::vector<std::string>& categories, std::size_t catIdx,
                                 std::int64_t grandTotal, std::int64_t langTotal);
  void queryBooksLanguageDB();

 private:
  cloud::DetachedTask signUp(std::string username, std::string password, std::string email,
                             std::string fullname, std::string age);
  // The first call lists the author's books, the second the author's comics.
  cloud::DetachedTask listBooks();
  cloud::DetachedTask fetchBooks();  // downloads the listed books

  CloudClient shared_;  // used for the stored data, accounts and the review
  struct {
    bool isRunning = false;
    std::string username;
    std::vector<std::string> books;  // URLs
    std::size_t next = 0;
    std::size_t classes = 0;  // 0 at first, 1 after the books were queried, 2 after the comics; never reset
  } bookDownload_;
};

}  // namespace app
