// The door into the creator, and what all of its screens share.
#pragma once

#include "app/fields.h"

namespace app::creator {

// What the child has found out in this run. A screen shows its hint while the counter is below 1, and sets it
// to 1 once the child has done what the hint says.
struct HelpCounters {
  int editPageZoom = 0, previewPageZoom = 0, createNewProject = 0, selectPanelType = 0, addNewAsset = 0,
      assetProperty = 0, openBook = 0, statusHelp = 0, snapShot = 0;
};
inline HelpCounters helpArr;

inline bool callingforExport = false;  // the project manager has opened the preview, which leads back there
inline bool callingFromItermediate = true;  // the creator has just been entered
inline std::string ext = ".wav";            // how voice recordings end on this device
// How the pictures end that children put into their books. Others are none of theirs.
inline constexpr std::string_view pictureEndings[] = {".png", ".PNG", ".jpg", ".JPG"};

Group sky();  // behind all screens of the creator

void playMySound(std::string_view name);  // "clap", "bookStart" or "snap"
void loadBgSound();
void stopBgSound();

void removeZipFiles();  // among the documents, but not in their folders

// Drops the plain copies of enciphered pictures, all but the child's own ("User").
void removeDecryptedImages(const std::string& folder, Base base = documents);

// A teacher has graded the open project: writes that into its book file, and notes it in the database
// (`saveGradeNFeedBackToDB`). False: it could not be saved, and the teacher knows.
bool saveGradesNFeedback();

namespace intermediate {

void load();
void create();
void exit();

}  // namespace intermediate

}  // namespace app::creator
