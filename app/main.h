// The small operations that screens of many kinds call.
#pragma once

#include "app/fields.h"

namespace app {

// The celebration of a finished task: 80 stars fall and fade from along the top.
void StarEffect();
void stopStarEffect();

// Whether a typed text is free of what its kind forbids: "AlphaNumeric" or "Others". Nothing for another
// kind.
std::optional<bool> stringDelimiter(std::string_view text, std::string_view kind);

// The pieces between separators, also the empty ones.
std::vector<std::string> split(std::string_view text, std::string_view separator);

// "books/en/TheLion.zip" with the separator "/" gives "TheLion". Any character of `separators` separates.
std::optional<std::string> getFolderNameFromUrl(std::string_view url,
                                                std::string_view separators = " \t\r\n\v\f");

// Whether it is time to ask the service again: both are fields of the app-global record, the period in hours.
bool isDue(std::string_view period, std::string_view lastTime);

// "2024-03-05  09:07:02:-", which heads an entry of the message file.
std::string messageStamp();

// Makes a folder in one that is there already.
void createDirectory(const std::string& name, const std::string& parentFolder, Base base);

// Addresses on the maker's own web server are kept as what follows its "/VYP/", so that the server may move.
std::string withoutServer(const std::string& url);
std::string withServer(const std::string& url);  // the way back; a whole address stays as it is

std::int64_t isoToEpoch(std::string_view text);  // "2024-03-05T09:07:02", as local time
// To the minute, by the clock on the wall. Without a time of day it is the end of the day.
bool hasDateTimePassed(const std::string& text);

std::string nameOfUser();  // as books say it: "Anonymous" while nobody is signed in
Object showSchoolLogo();   // at the lower edge; nothing for a user whose school has none

bool canBeShown(const Path& file);  // as a picture

// Whether a book or a pack with this status in its table is still to come.
bool isWaiting(std::string_view status);

}  // namespace app
