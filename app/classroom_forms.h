// The forms for joining and creating a class, and the handlers for what the cloud client reports about
// classes, courses and members. The handlers save the reported data even while another screen is shown.
#pragma once

#include "app/globals.h"

namespace app::classrooms {

inline Json teachersOfSchool;  // each {objectId, username, fullname}

void load();

// Opens the form for joining a class. A user who belongs to a school enters the class code there. All others
// choose from a list of open courses.
void openJoinClassForm();
void fetchCourses();  // fetches the published courses, then opens the form for a new class
void openCreateClassForm();
void removeForms();
// The teacher can delete a class and open a new one with the same code. Then this function replaces the old
// class on this device with the new one.
void replaceClassroom(const Json& classroom);

// Inserts a row into `Classrooms` or `GlobalUserCourses` unless its objectId exists. In `Classrooms`, the row
// replaces an older class with the same code. Returns false if the disk is full.
bool storeClassroomRow(const std::string& table, const Json& classroom);

// Marks the works of a class as published if the teacher has sent feedback for them. Otherwise the app would
// later treat this feedback as unsent. Call before deleting the works' rows in `list`, since only these
// rows record what has been sent. Returns false if the disk is full.
bool markAnswersPublished(Database& list, const std::string& classcode);

}  // namespace app::classrooms
