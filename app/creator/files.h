// The three files in a project's folder. arr.xml and frame.xml store the model exactly. <projectName>.xml is
// the book in the format of the reader and the store. All three are written in one transaction.
#pragma once

#include "app/creator/voices.h"

namespace app::creator {

Path projectFolder();  // of the open project

// Makes a text safe for the XML files: replaces each line break, quotation mark, ampersand, backslash and
// angle bracket by a harmless character.
std::string removeExtraChar(std::string text);

// ---- Loading (loading.cpp) ----

BookDetails detailsOf(const xmlNode& book);

// Reads a book's details from its file. The open book isn't changed. If the title is missing but the book has
// pages, the folder's name is the title, so that the book can be opened.
BookDetails readBookInfo(const std::string& folder, const std::string& name);

std::optional<Pages<projectObject>> loadArrXml(const std::string& file);
std::optional<Pages<projectFrame>> loadFrameXml(const std::string& file);

// Loads arr.xml and frame.xml into the model and derives the book's type from its frames. Returns false, with
// the model unchanged, if a file is missing or damaged.
bool loadProject(const std::string& folder);

// ---- Saving (files.cpp, book_text.cpp) ----

struct ProjectTexts {
  std::string writeString, projectArrString, projectFrameString;  // <projectName>.xml, arr.xml, frame.xml
};
inline const std::string createdBy = "Created By: ";  // in front of the author's name

// The root attributes of a book file, and its author.
struct BookHeader {
  std::string author, platform;
  std::string appname = "Storymint Children Book";  // "": omitted
  bool published = false;
  std::optional<bool> isFree, isFeatured;  // written for reviews only
  bool storesPins = true;                  // whether arr.xml stores which elements are pinned
};
// Returns the header for a book file. The files of reviewed books get another header
// (`createReviewStringToPublish`).
BookHeader headerOf(const BookDetails& book);

// Fills in missing details of a user's own book, and replaces special characters (`removeExtraChar`).
void normalizeDetails(BookDetails& book);
void normalizeDescription(BookDetails& book);  // the part of `normalizeDetails` that reviewed books need
void setDefaultPenName(BookDetails& book);     // the user's name, if none was given

ProjectTexts serializeProject(const Project& project, const BookHeader& header);
// Returns the changes that write these texts to the project's files, unencrypted. The names of the written
// files begin with `prefix`, for example "unsaved_arr.xml".
std::vector<Replacement> toReplacements(const ProjectTexts& texts, const std::string& prefix = "");

// Serializes the open project, after completing its details with `normalizeDetails`.
ProjectTexts createStringToPublish();

// Saves the open project. Returns false, with the old files unchanged, on failure.
[[nodiscard]] bool writeAllFiles();

// Returns whether there is nothing to save: the files are up to date, the book hasn't changed since
// `markUnmodified`, or it is outdated.
bool isSaved();
void markUnmodified();

// The same book can be open twice: on two computers with a shared home folder, or in two windows of the app.
// If changes are saved or autosaved in one place, the book is outdated in the other. It must not be saved
// there any more, since that would undo these changes. So the next autosave closes it.
//
// The revision file contains a random text. It changes when the book is saved or autosaved with changes, when
// a pupil hands it in, and when another version of it arrives from the services.
inline const std::string revisionFile = "revision.txt";
// Returns the change that writes a new revision. It has to be the last one of its transaction, so that an app
// that reads the new revision also reads the new pages.
Replacement newRevision(const Path& folder);
bool isOutdated();
bool warnIfOutdated();  // also tells the child to open the book again

// Autosave: unsaved changes are written to separate files from time to time, since the battery may run out.
// `restoreAutosave` makes them the saved book. It is the first step of opening a book, and also remembers the
// book's revision.
void autosave();         // writes unsaved changes on a background thread
void waitForAutosave();  // call before changing files that the autosave writes
// Writes an autosave at once, in one transaction with these changes. When pages are moved, `moveVoices` uses
// this to rename the pages' recordings, so that these always belong to the right pages.
[[nodiscard]] bool autosaveWith(const std::vector<Replacement>& changes);
[[nodiscard]] bool restoreAutosave();  // false: the disk is full, and the child was told
// Deletes the autosave when the book is closed. If pages were moved but not saved, their recordings get their
// old names back.
void discardAutosave();
// Returns deletions of the autosave's files, to be executed together with other changes, such as a save.
std::vector<Replacement> autosaveDeletions();
std::vector<Replacement> autosaveDeletions(const Path& folder, const std::string& project);

std::string saveFailedMessage();  // a message for the child

// Saves books under "Review/"; set by the review form.
inline std::function<bool()> reviewerSaveProject;

// Saves the open project and shows the result. If it returns false, stay in the workspace.
bool globalSaveProject();

// Saves whether a project ("Project/anna/Fox") was submitted to the store or to a teacher: in its book file,
// and in `book` if it is open. Nothing else in the file changes. Returns false if the disk is full.
[[nodiscard]] bool markPublished(const std::string& project, bool isPublished);

// Saves a teacher's grades for the open project: in its book file, which the pupil receives, and in the
// teacher's list (`saveGradeNFeedBackToDB`). Returns false if that failed, after telling the teacher.
bool saveGradesNFeedback();

}  // namespace app::creator
