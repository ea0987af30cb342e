// Activities and their grades: in the user's own database, in the book files, and in the templates for
// grading.
#pragma once

#include "app/globals.h"

namespace app {

// ---- The user's own database ----

struct Activity {
  std::string username, activityfile, classcode;
  std::string status;  // "Submitted" or "Teacher Feedback"
  std::string grade = "NA", feedback = "NA";
  std::string etagvalue;  // ETag of the version that was last sent or received
};
// A file that contains an ETag, which identifies one version of a work. There are two such files:
// - When a teacher sends a work back with her feedback, the file tells which version she has read.
// - In the pupil's folder, it tells which answer of the teacher the pupil has received last.
// Older apps neither write nor copy this file.
inline const std::string answeredVersionFile = "answered.txt";
// A file in a teacher's copy of a work, with unsent feedback on an earlier version of the work. It is written
// when a new class with the same code replaces the old one, which is then deleted from the database.
inline const std::string unsentFeedbackFile = "unsent.txt";
void writeActivityToDatabase(const Activity& activity);  // an existing row keeps its grade and feedback
bool writeGrade(const std::string& activity, const std::string& classcode, const std::string& username,
                const std::string& grade, const std::string& feedback);
std::string getActivityStatus(const std::string& activity, const std::string& username);  // "": not submitted
struct Works : std::vector<Activity> {
  bool failed = false;  // the table can't be read, so an empty list doesn't mean that there are no works
};
// Returns the works on an activity, oldest first. Asynchronous callers pass `classcode`, since the user may
// open another class meanwhile.
Works worksOn(const std::string& activity, const std::string& classcode = classCode);
// The work of one pupil; without a status if there is none.
Activity workOf(const std::string& activity, const std::string& username,
                const std::string& classcode = classCode);

// Called on a pupil's tablet when the teacher's answer has been stored there. Copies the grade and the
// feedback from the answer to the pupil's database.
void readGradeFeedBackFromActivityNWriteToDB(const std::string& username, const std::string& classcode,
                                             const std::string& activity);
// Stores the grade and feedback for a pupil's work in the teacher's database. `toplevelPath`: the folder of
// the activity's works, "<teacher>_<class code>/<activity>/". Returns false if the disk is full.
bool saveGradeNFeedBackToDB(const std::string& toplevelPath, const std::string& username,
                            const std::string& grade, const std::string& feedback);
// Returns the row for a pupil's work from the teacher's database, with the grade and feedback stored there.
Activity gradedWork(const std::string& toplevelPath, const std::string& username);

// These two functions look for a pupil in the user's database. If the pupil is missing, they fetch the data
// from the service, for the next call.
std::optional<std::string> getStudentObjIdFromListOfStudentsInSchool(const std::string& username);
void checkifThisUserDataIsAvailable(const std::string& studentObjectId, const std::string& classcode);

// ---- Book files ----

// Returns {grade, feedback, description, language, category, title, isPublished, isFree, isFeatured}, all as
// texts, with defaults for what the book doesn't have.
Json getGradeNFeedBackFromProject(const std::string& dir, const std::string& name);
// Returns the stars in a project's book file, such as "{EditorRating:{Story:4;},{Art:3;},}".
std::optional<std::string> getGradesDataString(const std::string& dir, const std::string& name);
std::map<std::string, std::string> coverTexts(const xmlNode& book);  // the texts on its cover, by type
std::map<std::string, std::string> coverTexts(const Path& file);     // empty if it can't be read

// ---- Templates and coded texts ----

void getGradesTemplateData(const std::string& name);  // fills categoriesList, criteriasList and feedbackList
std::optional<Json> decodeGradesData(const std::optional<std::string>& text);  // the stars of each category
// Returns the plot that the story machine has suggested for the open project. Reads it from the book file.
std::string getPlotDataString();
// Returns the names of the categories in a text that getGradesDataString() has returned.
std::vector<std::string> gradedCategories(std::string_view text);
Json loadPlotData(const std::string& text);  // {bgIndex, charIndex, situationIndex, objIndex}

}  // namespace app
