// Small helper functions for many screens.
#pragma once

#include "app/globals.h"

namespace app {

// Lets 80 stars fall from the top of the screen and fade.
void StarEffect();
// Removes the stars that have faded.
void stopStarEffect();

// Whether a typed text has only characters that `kind` allows: "AlphaNumeric" (A to Z in both cases, and
// digits), or "Others" (all except line breaks and & / \ < > ; { } "). Nullopt for any other kind.
std::optional<bool> stringDelimiter(std::string_view text, std::string_view kind);

// Returns the parts between separators, including empty ones.
std::vector<std::string> split(std::string_view text, std::string_view separator);

// Returns the last part of a URL without its last four characters, the file ending: "TheLion" for
// "books/en/TheLion.zip" and the separator "/". Each character of `separators` is a separator.
std::optional<std::string> getFolderNameFromUrl(std::string_view url,
                                                std::string_view separators = " \t\r\n\v\f");

// Returns whether it is time to ask the services for news again. The arguments are the names of two fields in
// `gAppGlobalData`: the period in hours, and the time of the last query.
bool isDue(std::string_view period, std::string_view lastTime);

// Returns the current time, such as "2024-03-05  09:07:02:-". This is the heading of each entry in the file
// with the user's messages to the administrators of the services.
std::string messageStamp();

// Creates a folder if its parent folder exists.
void createDirectory(const std::string& name, const std::string& parentFolder, Base base);

// Returns the part of a URL on the store's web server after "/VYP/", and any other URL unchanged. URLs are
// stored in this form, so that the server can move.
std::string withoutServer(const std::string& url);
std::string withServer(const std::string& url);  // the reverse; a complete URL stays as it is

// Parses "2024-03-05T09:07:02" as local time. Returns 10800, a time in 1970, for a text without a time: a
// query for all records since then finds every record.
std::int64_t isoToEpoch(std::string_view text);
// Compares with the local time, to the minute. A date without a time means the end of that day.
bool hasDateTimePassed(const std::string& text);

std::string nameOfUser();  // the author name for books: "Anonymous" if nobody is signed in
Object showSchoolLogo();   // at the bottom edge; empty if the user's school has no logo

bool isReadablePicture(const Path& file);

// Whether a book or pack with this status in its table still has to be downloaded.
bool isDownloadPending(std::string_view status);

}  // namespace app
