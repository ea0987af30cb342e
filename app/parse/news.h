// Through these callbacks, the cloud client reports news to the screens, such as the members of a class. It
// doesn't call those that aren't set.
#pragma once

#include "app/globals.h"

namespace app {

// ---- Classes and their members ----
inline std::function<void(const Json& courses)> updatelistofcourses;
inline std::function<void(const Json& courses)> updateGlobalClassesList;
inline std::function<void(const Json& teachers)> updateTeachersOfSchool;
inline std::function<void(const Json& members, const std::string& classcode)> updateListOfStudents;
inline std::function<void(const Json& classrooms)> updateAllCoursesCreatedRJoined;
// Called after an attempt to leave or delete a class. During the attempt, the screen hides the tile of the
// class. If `isGone` is true, the user doesn't have the class any more, and the tile is deleted. Otherwise
// the tile is shown again.
inline std::function<void(const std::string& classcode, bool isGone)> classroomLeft;

// ---- What pupils have handed in ----
inline std::function<void()> checkClassActivityCallBack;  // the download of the works has ended
inline Text checkActivityProgress;                        // shows which work is being downloaded

// ---- The user's published books ----
// Downloads these books to the user's device, or continues a download that was interrupted. The cloud client
// itself sets this function, and no screen calls it.
inline std::function<void(const std::string& username)> downloadFileNext;

}  // namespace app
