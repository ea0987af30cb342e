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

// ---- main: the build, the folders and the databases ----
inline std::string deviceName = "Android";  // "Android", "Amazon", "Apple" or "Win32", the desktop build
inline bool isOffline = false;              // the offline edition
inline std::string localServerUrl;          // the offline edition's download server, ending in "/"
inline Base readerFilesPath = caches;       // where downloaded books and the reader's own recordings lie
inline const int readerVersion = 17;        // the newest form of content that this app can read
inline const DesktopCipher* ENDHandler =
    nullptr;                                    // the desktop build's file cipher; none in every other build
inline const Toasts* toast = nullptr;           // message bubbles; each half sets its own
inline CloudClient* parseHandlerPBF = nullptr;  // accounts, classrooms, activities and reviews
inline Database StorymintGlobalDb;              // the app-wide database

// ---- The open project or book. `creator/opening.h` sets what the creator opens with ----
inline std::string toplevelPath = "Project/";  // where creator projects lie in the documents, ending in "/"
inline std::string isSubmit = "true";          // "true": opens to be worked on; "false": only to be looked at
inline std::string folderName;   // the book or project being opened; "" for the user's own projects
inline std::string projectName;  // the open creator project
inline std::string bookType;
inline std::string bookObjectId;  // the library book that is open in the reading screen
inline double pageScale = 1;      // of the page while one of its frames fills the reading screen
inline Json userImageData;        // the photo slots of the open photo book: pages, frames, slots
inline HttpCall requestId;        // the one book or quiz that is being downloaded
inline bool isHelpShown = false;  // the help before the first page of a book
inline const std::string wholeLibrary = "com.tallowin.MintOffline";
inline const std::string firstPlot = "{bgIndex:1; charIndex:1; situationIndex:1; objIndex:1;}";
inline std::string previousPlotData;  // story-plot choice of the open project; "": the first
inline std::string isShowPlotGenerator;
inline std::optional<std::string> assetsToShow;  // asset folders that a course item offers; none offers all

// ---- The workspaces, in which pages are made (editor/) ----
inline std::optional<std::string> buttonsToShow;  // the tools that are offered; none: all
inline std::string isShowFrame;                   // "true": a course allows borders around pages

// ---- Courses and grading ----
namespace course {
inline std::string title;         // of the chosen topic
inline std::optional<int> index;  // the chosen item of the topic
inline std::string output;        // what the library opens: wholeLibrary, or the download path of one book
}  // namespace course
inline std::string subjectName, topicName;            // the chosen subject, and the topic's folder
inline std::string classCode;                         // of the chosen classroom or course pack
inline int TopicsOffset = 1, TopicContentOffset = 1;  // first topic and first item shown
inline std::string gradesXmlName;
inline bool canGiveFeedback = false;  // a teacher may grade the opened project
inline Json categoriesList, gradesValue, feedbackList,
    criteriasList;  // the grading template, and the project's grades
inline const std::string contentorgfilename = "content_org.xml";
inline std::string quizPath;        // where a quiz's package is to be had, below the web server's /VYP/
inline bool isTouchEnabled = true;  // the way back out of a quiz

// ---- The signed-in user ----
inline Json usersessiondata;  // the session record (parse/parsehandler.h)
inline Json gAppGlobalData;   // the app-global record
inline Database PBFGlobalDb;  // the user's own database, open while somebody is signed in
inline const std::string StudentsOfSchoolTableName = "StudentsOfSchool";
inline const std::string GlobalDbTableName = "Classrooms";
inline const std::string StudentsTableName = "Students";
inline const std::string ActivityTableName = "Activities";

// ---- menu ----
inline LibraryClient* parseHandler = nullptr;         // the library's backend client
inline CreatorClient* parseHandlerCreator = nullptr;  // the creator's
inline int booksCounter = 1;                          // opened books, for the analytics
inline std::array<int, 3> counters{1, 1, 1};          // own voice chosen, recording mode, recordings
inline std::optional<Json> studentsOfSchool;  // of a signed-in teacher: {username, fullname, objectId} each
inline std::string expected_password;         // what getpasswordval last gave
inline std::string userName;                  // the library's own-creations filter
inline int ClassRoomsOffset = 1;              // first classroom shown on the grid
inline bool doUpgrade = false;
inline bool isCallingReviewModeFromMenu = true;

// ---- The two halves' account pages; each half sets its own when it is first entered ----
inline const Dialogs* registration = nullptr;         // the library's
inline const Dialogs* registrationCreator = nullptr;  // the creator's

}  // namespace app
