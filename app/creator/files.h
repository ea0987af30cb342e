// The three files of a project's folder: arr.xml and frame.xml keep the model as it is, and <projectName>.xml
// is the book that everybody else reads. They change together or not at all.
#pragma once

#include "app/creator/voices.h"

namespace app::creator {

Path projectFolder();  // of the open project

// Typed texts without what an attribute can't hold. Every byte stays one byte.
std::string removeExtraChar(std::string text);

// ---- Reading ----

BookDetails detailsOf(const xmlNode& book);

// What a book file tells of its book, without touching the open one. When it is lost, a book with pages is
// called like its folder, so that it can be opened.
BookDetails readBookInfo(const std::string& folder, const std::string& name);

std::optional<Pages<projectObject>> loadArrXml(const std::string& file);
std::optional<Pages<projectFrame>> loadFrameXml(const std::string& file);

// Takes both layout files of a folder into the model, and names the book's type by its frames. False: one is
// missing or damaged, and the model is as before.
bool loadProject(const std::string& folder);

// ---- Saving ----

struct ProjectTexts {
  std::string writeString, projectArrString, projectFrameString;  // the book, the elements, the frames
};
inline const std::string createdBy = "Created By: ";  // before an author's name

// What a book file tells of its book before the cover, and who made it.
struct BookHeader {
  std::string author, platform;
  std::string appname = "Storymint Children Book";  // "": not told
  bool published = false;
  std::optional<bool> isFree, isFeatured;  // only reviews tell them
  bool pins = true;                        // whether arr.xml keeps which elements are pinned
};
BookHeader headerOf(const BookDetails& book);  // of the user's own book

// What was left out of a user's own book gets its usual value, and typed texts what an attribute can hold.
void settle(BookDetails& book);
void settleDescription(BookDetails& book);  // and only what anybody's book needs
void settlePenName(BookDetails& book);      // the user's own name, when nobody has given one

// A project as its files say it.
ProjectTexts textsOf(const Project& project, const BookHeader& header);
std::vector<Replacement> asFiles(const ProjectTexts& texts, const std::string& prefix = "");  // plain

// The open project as its files will say it. Its details are settled then, too.
ProjectTexts createStringToPublish();

// False: the disk did not let it, and the old files are still there.
[[nodiscard]] bool writeAllFiles();

// Whether a save would change nothing that matters: the files say it already, or the book is as it was when
// it was opened. Another hand may have written its files.
bool isSaved();
void noteOpened();

// While a child works, its changes are kept beside the saved files now and then, since a battery may run out.
// Nobody reads them but `takeUnsaved`, which makes them the saved book before it is read again.
void keepUnsaved();                         // beside the app: the child goes on in the meantime
void waitForKeeping();                      // before files change that it writes
std::vector<Replacement> asUnsaved();       // for what changes together with it
[[nodiscard]] bool takeUnsaved();           // false: there was no room, which the child knows
void dropUnsaved();                         // the voices' changes, too
std::vector<Replacement> withoutUnsaved();  // what a change of the saved files takes away
std::vector<Replacement> withoutUnsaved(const Path& folder, const std::string& project);

std::string couldNotSave();  // what the child reads then, and can do

// The review form saves the books under "Review/" itself.
inline std::function<bool()> reviewerSaveProject;

// Saves the open project and tells the child how it went. Stay in the workspace when it gives false.
bool globalSaveProject();

// Whether a project ("Project/anna/Fox") has been sent to the store, in its book file and in the open book if
// it is that one. All else stays as it was saved. False: the disk is full.
[[nodiscard]] bool markPublished(const std::string& project, bool isPublished);

// A teacher has graded the open project: writes that into its book file, which the pupil gets, and notes it
// in the teacher's list (`saveGradeNFeedBackToDB`). False: it could not be saved, and the teacher knows.
bool saveGradesNFeedback();

}  // namespace app::creator
