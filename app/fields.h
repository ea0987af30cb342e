// Fields that screens all over the app share. What only a few modules need stands in a header of theirs.
#pragma once

#include "engine/engine.h"

namespace app {

using namespace engine;

class Toasts;         // toast.h
class Dialogs;        // dialogs.h
class CloudClient;    // parse/parsehandler.h
class DesktopCipher;  // EncryptionNDecryptionHandler.h
class LibraryClient;  // Reader/parsehandler.h
class CreatorClient;  // creator/parsehandler.h

// ---- The build, its folders and databases: set by start.cpp and databases.cpp ----
inline std::string deviceName = "Android";  // "Android", "Amazon", "Apple" or "Win32", the desktop build
inline bool isOffline = false;              // the offline edition
inline std::string localServerUrl;          // the offline edition's download server, ending in "/"
inline Base readerFilesPath = caches;       // where downloaded books and the reader's own recordings lie
inline const int readerVersion = 17;        // the newest form of content that this app can read
inline const DesktopCipher* ENDHandler =
    nullptr;                        // the desktop build's file cipher; none in every other build
inline Database StorymintGlobalDb;  // the app-wide database
inline Database PBFGlobalDb;        // the user's own, open while somebody is signed in

// ---- The clients of the services ----
inline CloudClient* parseHandlerPBF = nullptr;        // accounts, classrooms, activities and reviews
inline LibraryClient* parseHandler = nullptr;         // the library's
inline CreatorClient* parseHandlerCreator = nullptr;  // the creator's

// ---- What the app's two halves, the library and the creator, have in their own forms ----
inline const Toasts* toast = nullptr;                 // message bubbles, of the half that was entered last
inline const Dialogs* registration = nullptr;         // the library's account pages,
inline const Dialogs* registrationCreator = nullptr;  // and the creator's

// ---- The signed-in user ----
inline Json usersessiondata;  // the session record (user.h reads it)
inline Json gAppGlobalData;   // the app-global record
inline const std::string StudentsOfSchoolTableName = "StudentsOfSchool";
inline const std::string GlobalDbTableName = "Classrooms";
inline const std::string StudentsTableName = "Students";
inline const std::string ActivityTableName = "Activities";
inline std::optional<Json> studentsOfSchool;  // of a signed-in teacher: {username, fullname, objectId} each
inline std::string expected_password;         // what getpasswordval last gave

// ---- The open project or book. `creator/opening.h` sets what the creator opens with ----
inline std::string folderName;   // of the book or project being opened; "" for the user's own projects
inline std::string projectName;  // of the open creator project
inline std::string bookType;
inline std::string toplevelPath = "Project/";  // where creator projects lie in the documents, ending in "/"
inline std::string isSubmit = "true";          // "true": opens to be worked on; "false": only to be looked at
inline const std::string firstPlot = "{bgIndex:1; charIndex:1; situationIndex:1; objIndex:1;}";
inline std::string previousPlotData;  // story-plot choice of the open project; "": the first
inline std::string isShowPlotGenerator;
// What a course offers for it in the editor. None: everything.
inline std::optional<std::string> assetsToShow;   // folders of pictures
inline std::optional<std::string> buttonsToShow;  // tools
inline std::string isShowFrame;                   // "true": borders around pages

// ---- The library and its reading screen ----
inline const std::string wholeLibrary = "com.tallowin.MintOffline";
inline std::string userName;      // the library's own-creations filter
inline HttpCall requestId;        // the one book or quiz that is being downloaded
inline std::string bookObjectId;  // of the book that is read
inline double pageScale = 1;      // of the page while one of its frames fills the screen
inline Json userImageData;        // the photo slots of the open photo book: pages, frames, slots
inline bool isHelpShown = false;  // the help before the first page of a book
inline bool doUpgrade = false;    // the books of an older reader are still to be taken over

// ---- Courses and grading ----
namespace course {
inline std::string title;         // of the chosen topic
inline std::optional<int> index;  // the chosen item of the topic
inline std::string output;        // what the library opens: wholeLibrary, or the download path of one book
}  // namespace course
inline std::string classCode;                         // of the chosen classroom or course pack
inline std::string subjectName, topicName;            // the chosen subject, and the topic's folder
inline int ClassRoomsOffset = 1;                      // the first classroom shown on the grid,
inline int TopicsOffset = 1, TopicContentOffset = 1;  // and the first topic and item
inline const std::string contentorgfilename = "content_org.xml";
inline std::string quizPath;        // where a quiz's package is to be had, below the web server's /VYP/
inline bool isTouchEnabled = true;  // the way back out of a quiz
inline std::string gradesXmlName;
inline bool canGiveFeedback = false;  // a teacher may grade the opened project
inline Json categoriesList, criteriasList, gradesValue,
    feedbackList;  // the template, and the project's grades

// ---- menu ----
inline bool isCallingReviewModeFromMenu = true;  // the reviews are entered, and not come back to
inline int booksCounter = 1;                     // opened books, for the analytics
inline std::array<int, 3> counters{1, 1, 1};     // own voice chosen, recording mode, recordings

}  // namespace app
