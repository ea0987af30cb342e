// Optional callbacks for what the cloud client reports in addition to results. The client only calls those
// that are set.
#pragma once

#include "app/globals.h"

namespace app {

// ---- Classes and their members ----
inline std::function<void(const Json& courses)> updatelistofcourses;
inline std::function<void(const Json& courses)> updateGlobalClassesList;
inline std::function<void(const Json& teachers)> updateTeachersOfSchool;
inline std::function<void(const Json& members, const std::string& classcode)> updateListOfStudents;
inline std::function<void(const Json& classrooms)> updateAllCoursesCreatedRJoined;
// Called after an attempt to leave or delete a class. `isGone`: the user doesn't have it any more, so its
// tile is deleted. Otherwise the tile is shown again.
inline std::function<void(const std::string& classcode, bool isGone)> classroomLeft;

// ---- What pupils have handed in ----
inline std::function<void()> checkClassActivityCallBack;  // the download has ended
inline Text checkActivityProgress;                        // shows which work is being downloaded

// ---- The user's published books ----
// Set by the client itself: continues the download of these books.
inline std::function<void(const std::string& username)> downloadFileNext;

}  // namespace app
