// Global variables that many screens share. Variables for a few modules belong in a header of those modules.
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

// ---- The build, its folders and databases ----
// The first two variables say which variant of the app this is. Only tests change them.
inline std::string deviceName = "Android";  // "Android", "Amazon", "Apple" or "Win32", the desktop build
inline bool isOffline = false;              // the offline edition
inline std::string localServerUrl;          // the offline edition's download server, ending in "/"
inline Base readerFilesPath = caches;       // base folder of downloaded books and of the reader's recordings
inline const int readerVersion = 17;        // the newest content format that this app can read
inline const DesktopCipher* ENDHandler = nullptr;  // the desktop build's encryption; null in other builds
inline Database StorymintGlobalDb;                 // shared by all users
inline Database PBFGlobalDb;                       // the user's own, open while a user is signed in

// ---- The clients of the services ----
inline CloudClient* parseHandlerPBF = nullptr;        // accounts, classrooms, activities and reviews
inline LibraryClient* parseHandler = nullptr;         // the library
inline CreatorClient* parseHandlerCreator = nullptr;  // the creator

// ---- Objects with one variant for the library and one for the creator ----
inline const Toasts* toast = nullptr;                 // message bubbles: `generalToast` or `creatorToast`
inline const Dialogs* registration = nullptr;         // account pages of the library
inline const Dialogs* registrationCreator = nullptr;  // account pages of the creator

// ---- The signed-in user ----
inline Json usersessiondata;  // the session record (user.h reads it)
inline Json gAppGlobalData;   // the app-global record: last user, poll times, usage counters
inline const std::string StudentsOfSchoolTableName = "StudentsOfSchool";
inline const std::string GlobalDbTableName = "Classrooms";
inline const std::string StudentsTableName = "Students";
inline const std::string ActivityTableName = "Activities";
// If the user is a teacher: the pupils of the school, each as {username, fullname, objectId}.
inline std::optional<Json> studentsOfSchool;
inline std::string expected_password;  // the last password hash that `getpasswordval` returned

// ---- The open project or book ----
// To open the creator with a certain project, call `creator::prepare` (creator/opening.h). It sets most of
// these variables.

// The folder of a book that is opened from the library, a course or the reviews; for a quiz, the path of its
// file. Empty for the user's own projects: `projectName` is their folder.
inline std::string folderName;
inline std::string projectName;  // the folder of the open creator project, below `toplevelPath`
inline std::string bookType;
inline std::string toplevelPath = "Project/";  // folder of creator projects in the documents, ending in "/"
// This flag and the two `isShow...` flags are texts, like the attributes of these names in courses.
inline std::string isSubmit = "true";  // "true": opened for editing; "false": read-only
inline const std::string firstPlot = "{bgIndex:1; charIndex:1; situationIndex:1; objIndex:1;}";
inline std::string previousPlotData;     // the open project's story plot; if empty, `firstPlot` is used
inline std::string isShowPlotGenerator;  // "true": the editor may offer the story machine
// What the course of the open project offers in the editor. Nullopt: everything.
inline std::optional<std::string> assetsToShow;   // picture folders
inline std::optional<std::string> buttonsToShow;  // tools; no course sets this yet
inline std::string isShowFrame;                   // "true": pages can have borders

// ---- The library and its reading screen ----
inline const std::string wholeLibrary = "com.tallowin.MintOffline";
inline std::string userName;      // the user's name while the library lists only the user's own books
inline HttpCall requestId;        // the current download of a book or quiz
inline std::string bookObjectId;  // of the open book
inline double pageScale = 1;      // zoom of the page while one of its frames fills the screen
inline Json userImageData;        // the photo slots of the open photo book, as [page][frame][slot]
// Set as soon as the child has a photo in one of the photo slots. Then the help for the slots isn't shown any
// more.
inline bool isHelpShown = false;
// If set, the library adds the books of an older version of the app to its own when it opens. Only a test
// sets this flag.
inline bool doUpgrade = false;

// ---- Courses and grading ----
namespace course {
inline std::string title;         // of the chosen topic
inline std::optional<int> index;  // the chosen item of the topic
inline std::string output;        // what the library opens: wholeLibrary, or the download path of one book
}  // namespace course
inline std::string classCode;                         // of the chosen classroom or course pack
inline std::string subjectName, topicName;            // the chosen subject, and the topic's folder
inline int ClassRoomsOffset = 1;                      // first classroom shown on the grid
inline int TopicsOffset = 1, TopicContentOffset = 1;  // first topic and first item shown
inline const std::string contentorgfilename = "content_org.xml";
inline std::string quizPath;        // path of a quiz's package below the web server's /VYP/
inline bool isTouchEnabled = true;  // the quiz can be left; nothing sets this to false yet
inline std::string gradesXmlName;
inline bool canGiveFeedback = false;                      // a teacher may grade the opened project
inline Json categoriesList, criteriasList, feedbackList;  // the grading template
inline Json gradesValue;                                  // the open project's stars for each category

// ---- menu ----
inline bool isCallingReviewModeFromMenu = true;  // the review screen is opened from the menu
inline int booksCounter = 1;                     // number of the next book to open, for analytics
// How often the child has chosen its own voice, turned on the recording mode, and recorded. Each count starts
// at 1. Nothing reads these counts yet.
inline std::array<int, 3> counters{1, 1, 1};

}  // namespace app
