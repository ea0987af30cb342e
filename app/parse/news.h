// What the cloud client tells besides results, to whoever wants to hear it. The client tests each for being
// there first.
#pragma once

#include "app/fields.h"

namespace app {

// ---- Classes and their members ----
inline std::function<void(const Json&courses)> updatelistofcourses, updateGlobalClassesList;
inline std::function<void(const Json& teachers)> updateTeachersOfSchool;
inline std::function<void(const Json& members, const std::string& classcode)> updateListOfStudents;
inline std::function<void(const Json& classrooms)> updateAllCoursesCreatedRJoined;
inline std::function<void(const std::string& classcode, bool isGone)> classroomLeft;  // or deleted, or not

// ---- What pupils have handed in ----
inline std::function<void()> checkClassActivityCallBack;  // it has come
inline Text checkActivityProgress;                        // shows what is being fetched

// ---- The user's published books ----
inline std::function<void(const std::string& username)> downloadFileNext;  // goes on with their pull

}  // namespace app
