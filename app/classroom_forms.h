// Joining a class and opening one, and what the cloud client reports of classes, courses and members. Its
// reports are kept also while another screen is shown.
#pragma once

#include "app/fields.h"

namespace app::classrooms {

inline Json teachersOfSchool;  // each {objectId, username, fullname}

void load();

void openJoinClassForm();  // by the class code, or one of the open courses for a user at home
void fetchCourses();       // asks for the published courses, which open the next form
void openCreateClassForm();
void removeForms();
void takeRenewed(const Json& classroom);  // in place of the one that had its code; forms stay open

// A row of `Classrooms` or `GlobalUserCourses`, unless its objectId is there. False: the disk is full.
bool storeClassroomRow(const std::string& table, const Json& classroom);

// Before a teacher's list of works is forgotten: what has been sent to a pupil is no draft any more, which
// only the list tells so far. False: the disk is full.
bool endAnswers(Database& list, const std::string& classcode);

}  // namespace app::classrooms
