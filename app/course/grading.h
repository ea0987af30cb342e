// Activities and their grades: what a classroom keeps in the user's own database, what stands in the
// projects' book files, and the templates by which a teacher grades.
#pragma once

#include "app/fields.h"

namespace app {

// ---- The user's own database ----

struct Activity {
  std::string username, activityfile, classcode;
  std::string status;  // "Submitted" or "Teacher Feedback"
  std::string grade = "NA", feedback = "NA";
  std::string etagvalue;  // the version that was last sent or received
};
// In the archive of an answer: the version that the teacher has read. Beside a pupil's work: the answer that
// she has got last. Older apps write neither, and leave it behind.
inline const std::string answeredVersion = "answered.txt";
// In a teacher's copy: what she has written about the version before, where the class was opened anew since.
inline const std::string unsentWords = "unsent.txt";
void writeActivityToDatabase(const Activity& activity);  // grade and feedback of a known one stay as they are
bool writeGrade(const std::string& activity, const std::string& classcode, const std::string& username,
                const std::string& grade, const std::string& feedback);
std::string getActivityStatus(const std::string& activity, const std::string& username);  // "": not submitted
struct Works : std::vector<Activity> {
  bool failed = false;  // they can't be read: none doesn't mean that there is none
};
// The oldest first. What goes on while the user may open another class names its own.
Works worksOn(const std::string& activity, const std::string& classcode = classCode);
// One pupil's among them; without a status when there is none.
Activity workOf(const std::string& activity, const std::string& username,
                const std::string& classcode = classCode);

// Takes grade and feedback out of the student's project, which the teacher has just sent back.
void readGradeFeedBackFromActivityNWriteToDB(const std::string& username, const std::string& classcode,
                                             const std::string& activity);
// Notes what a teacher has given to the project `username` under "<teacher>_<class code>/<activity>/".
// `creator::saveGradesNFeedback` calls it once the book file has them. False: the disk is full.
bool saveGradeNFeedBackToDB(const std::string& toplevelPath, const std::string& username,
                            const std::string& grade, const std::string& feedback);
Activity gradedWork(const std::string& toplevelPath, const std::string& username);  // as it is noted there

// Both ask the service for what is missing here, which is then there the next time.
std::optional<std::string> getStudentObjIdFromListOfStudentsInSchool(const std::string& username);
void checkifThisUserDataIsAvailable(const std::string& studentObjectId, const std::string& classcode);

// ---- Book files ----

// {grade, feedback, description, language, category, title, isPublished, isFree, isFeatured}, all texts, with
// defaults for what the book doesn't tell.
Json getGradeNFeedBackFromProject(const std::string& dir, const std::string& name);
// "{EditorRating:{Story:4;},{Art:3;},}"
std::optional<std::string> getGradesDataString(const std::string& dir, const std::string& name);
std::map<std::string, std::string> bookDetails(const xmlNode& book);  // what its objects say, by their type
std::map<std::string, std::string> bookDetails(const Path& file);     // nothing when it can't be read

// ---- Templates and coded texts ----

void getGradesTemplateData(const std::string& name);  // fills categoriesList, criteriasList and feedbackList
std::optional<Json> decodeGradesData(const std::optional<std::string>& text);  // the stars of each category
std::string getPlotDataString();                                   // of the open project's book file
std::vector<std::string> gradedCategories(std::string_view text);  // what such a text names
Json loadPlotData(const std::string& text);  // {bgIndex, charIndex, situationIndex, objIndex}

}  // namespace app
