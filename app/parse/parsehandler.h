// The cloud client: accounts, messages, classrooms, the exchange of works and answers, and the review of
// submitted books. Requests return immediately, except for `downloadActivityFile`. A screen can open the busy
// dialog (progress.h) before it sends a request. Most of these requests close the dialog at their end, with a
// result code or a message. Other results arrive as result codes (results.h), callbacks (news.h) or message
// bubbles. A function that returns false has sent nothing.
#pragma once

#include "app/globals.h"

namespace app {

// The options in which the live client and its older generations differ (parts.h).
struct ClientGeneration;

class CloudClient {
 public:
  explicit CloudClient(const ClientGeneration& generation);
  ~CloudClient();

  // ---- Set-up, the users' session records and the app-global record (records.cpp) ----
  // Returns the user's session record, and uses its token from now on. The caller signs the user in by
  // storing the record in `usersessiondata`.
  Json init(const std::string& username);
  bool saveAppGlobalData(const Json& record);
  // If there is no record yet, stores and returns a new one. Returns nullopt if the new one can't be stored.
  std::optional<Json> loadAppGlobalData();
  void queryGlobals(const std::string& appname, const std::string& platform);

  // ---- The encrypted skeletons of animated characters (records.cpp) ----
  std::optional<std::string> decryptJsonData(const std::string& path, Base base = caches);
  bool encryptJsonData();  // no screen calls it

  // ---- Accounts (accounts.cpp): "global.anna" is an individual account, "sch001.anna" a school account ----
  bool loginUser(const std::string& username, const std::string& password, const std::string& role,
                 Json& appglobal);
  void loginGlobalUser(const std::string& name, const std::string& password, Json& appglobal);
  bool createUser(const std::string& username, const std::string& password, const std::string& email,
                  const std::string& fullname, const std::string& role, const std::string& age,
                  const std::string& school, Json& appglobal);
  void createGlobalUser(const std::string& name, const std::string& password, const std::string& email,
                        const std::string& fullname, const std::string& age, const std::string& school,
                        Json& appglobal, const std::string& country = "", const std::string& city = "");
  bool logoutUser(Json session);
  bool changePasswordUser(Json session, const std::string& oldPassword, const std::string& newPassword);
  bool resetPasswordUser(const std::string& username, const std::string& role);
  void requestPasswordReset(const std::string& email);  // of the individual account with this address
  // Sets a new password for a user who has upgraded from an older reading app. Also stores `age` and `school`
  // if they are given.
  void changePassword(const std::string& name, const std::string& newPassword, const std::string& age = "",
                      const std::string& school = "");
  // Returns the password's hash, and stores it in the global variable `expected_password`.
  std::string getpasswordval(const std::string& username, const std::string& password);

  // ---- Messages and school registration (messages.cpp) ----
  // `mode`: "new" stores a message from the administrators of the services, "seen" marks the stored message
  // as seen.
  void writeUserComments(const std::string& text, const std::string& mode);
  // For the kind "msg", returns the administrators' last message, or "". For "status", returns whether the
  // user has seen it ("true" or "false"), or none if there is no message.
  std::optional<std::string> getUserCommentsParams(const std::string& kind);
  // Marks the editors' message about a submitted book as seen.
  void writeCommentsStatus(const std::string& objectId);
  bool getMsg2UserSinceLast(const Json& session, const std::string& field, const std::string& since);
  // Returns false for a school account, which can't send messages.
  bool putMsgFromUser(const Json& session, const std::string& text);
  bool registerSchool(Json details);

  // ---- Classrooms, courses and students (classrooms.cpp, classes.cpp, courses.cpp) ----
  bool createClassroom(const Json& userData, const std::string& classcode, const std::string& fullname,
                       const std::string& description, const std::string& courseptr,
                       const std::string& teacherptr, const std::string& content_org_url);
  bool deleteClassroom(const Json& userData, const std::string& classcode);
  bool joinClassroomByClasscode(const Json& userData, const std::string& classcode);
  bool joinClassroom(const Json& userData, const std::string& classcode, const std::string& classroomptr,
                     const std::string& studentptr);
  bool leaveClassroomByClasscode(const Json& userData, const std::string& classcode);
  bool leaveClassroom(const Json& userData, const std::string& classcode, const std::string& classroomptr,
                      const std::string& studentptr);
  void getAvailableCourses();
  bool getTeachersOfASchool(const Json& userData);  // no screen calls it
  bool getStudentssOfASchool(const Json& userData);
  bool getClassroomsCreatedByASchool(const Json& userData);  // no screen calls it
  bool getClassroomsCreatedByATeacher(const Json& userData);
  bool getStudentsJoinedToAClassRoom(const Json& userData, const std::string& classroomptr,
                                     const std::string& classcode = "");
  bool getClassroomsJoinedByAStudent(const Json& userData);
  bool getClassroomObjectId(const Json& userData, const std::string& classcode);
  void getGlobalClassrooms();
  // Checks whether a class that this device shows in its list of classrooms still exists. Shows a message if
  // the class was deleted, or replaced by a new one with the same code (classes.h).
  void refreshClassroom(const Json& userData, const std::string& classcode);
  void getSalesStatus(const Json& userData);
  void downloadTutorialData(const Json& userData, const std::string& url);
  // Downloads the courses of these classrooms, beginning with number `index` (1 is the first). `wholeList`:
  // these are all classrooms of the user. Then their list is shown even if the services have no course for
  // one of them.
  void downloadClassroomInitialData(const Json& userData, const Json& classrooms, int index, bool wholeList);

  // ---- Activities, feedback and orders (activities.cpp) ----
  bool uploadActivityFile(const Json& userData, const std::string& classcode, const std::string& activity,
                          const std::string& name, const Path& localFile);
  bool uploadCreatorProjectFile(const Json& userData, const std::string& name, const Path& localFile);
  // Blocks until the file is downloaded. Returns its ETag, or none if that fails. No screen calls it.
  std::optional<std::string> downloadActivityFile(const Json& userData, const std::string& classcode,
                                                  const std::string& activity, const std::string& name,
                                                  const Path& localFile);
  // Looks up the pupil's own work in the storage. If it is another version than the one on this device,
  // delivers the result code "WorkFromElsewhere".
  void lookUpWork(const Json& userData, const std::string& classcode, const std::string& activity);
  // Downloads the works of an activity for its teacher. `known`: the versions that the teacher has, as a list
  // of {"studentactivityfile": path in the storage, "etagvalue"}. `isComplete`: all works are here already,
  // so the teacher isn't told if the storage doesn't answer.
  bool checkClassActivity(const Json& userData, const std::string& classcode, const std::string& activity,
                          const Json& known, bool isComplete = false);
  // Sends the teacher's feedback to pupils. If the archives are called "..._print.zip" or "..._ebook.zip",
  // orders printed or electronic copies of the works instead. `files`: the chosen pupils, as a list of
  // {"fullname", "studentactivityfile": archive in the documents folder}. A pupil without an archive isn't
  // graded yet.
  bool uploadTeacherFeedbackForActivity(const Json& userData, const std::string& classcode,
                                        const std::string& activity, const Json& files);
  bool checkTeacherFeedbackForActivity(const Json& userData, const std::string& classcode,
                                       const std::string& activity, const std::string& name,
                                       const std::string& knownEtag);

  // ---- The review of submitted books, up to their publication (review.cpp, publication.cpp) ----
  void ReviewModequerySyncByEditor(const Json& session, const std::string& booksClass);
  void ReviewModequerySyncByReviewer(const Json& session, const std::string& booksClass);
  void ReviewModequeryListofReviewersByEditor(const Json& session);
  void ReviewModeassignToReviewerByEditor(const Json& session, const std::string& booksClass,
                                          const std::string& objectId, const std::string& reviewer);
  void ReviewModeRejectBookByEditor(const Json& session, const std::string& booksClass,
                                    const std::string& objectId, const std::string& letter);
  void ReviewModereviewDoneByReviewer(const Json& session, const std::string& booksClass,
                                      const std::string& objectId, const std::string& verdict,
                                      const std::string& comments, const std::string& reviewcomments = "");
  void ReviewModeApproveBookByEditor(const Json& session, Json request);
  void ReviewModedownloadFileNext();  // downloads the books that are missing after the last sync
  void createZipFile(const std::string& folder);
  void queryandDownloadPublishedBooks(const std::string& username);
  void test(const Json& = {}, const Json& = {}, const Json& = {}) {}  // does nothing; no screen calls it

 private:
  friend class AllInOneClient;
  struct Implementation;
  std::unique_ptr<Implementation> implementation_;
};

CloudClient& liveClient();

}  // namespace app
