// The exchange of works and answers between pupils and their teacher. README.md in this folder describes it.
// Also orders of printed or electronic copies, whose archives are called "..._print.zip" or "..._ebook.zip".
#include <algorithm>

#include "app/course/grading.h"
#include "app/course/pack.h"
#include "app/creator/xml.h"
#include "app/databases.h"
#include "app/parse/classes.h"
#include "app/parse/news.h"
#include "app/parse/parts.h"
#include "app/toast.h"

namespace app {
namespace {

// Returns an archive's name without its folder and ".zip": "sch001.mia" for "sch001/c1/lion/sch001.mia.zip".
// Returns "" if the file isn't an archive.
std::string nameOf(const std::string& archive) {
  const std::string file = getLastPart(archive, '/');
  return file.ends_with(".zip") ? file.substr(0, file.size() - 4) : "";
}

std::string orderOf(const std::string& archive) {
  const std::string name = nameOf(archive);
  if (name.ends_with("_print")) return "For_Print";
  return name.ends_with("_ebook") ? "For_EBook" : "";
}

void addName(std::string& names, const std::string& name) { names += (names.empty() ? "" : ", ") + name; }

// Whether the school has a storage, and the names are valid in a path.
bool canExchange(const School& school, std::initializer_list<std::string> names) {
  return school.hasStorage() && std::ranges::all_of(names, isPathPart);
}

// The result of looking up a work's archive in the storage.
enum class LookupResult {
  noAnswer,
  nothingNew,       // no archive, or the version that this tablet has uploaded or downloaded last
  alreadyUploaded,  // the archive to upload is there already: only the reply was lost
  newVersion        // from another device
};
LookupResult lookupResult(const s3::Result& lookup, const std::string& archive, const std::string& classcode,
                          const std::string& activity, const std::string& uploadEtag = "") {
  if (lookup.isMissing()) return LookupResult::nothingNew;
  if (!lookup.succeeded()) return LookupResult::noAnswer;
  if (lookup.etag == s3::unknownEtag || lookup.etag == workOf(activity, nameOf(archive), classcode).etagvalue)
    return LookupResult::nothingNew;
  return lookup.etag == uploadEtag ? LookupResult::alreadyUploaded : LookupResult::newVersion;
}

Task<std::optional<Json>> listPage(s3::Bucket storage, std::string folder, std::string marker) {
  return Task<std::optional<Json>>([=](auto done) { s3::listDirectory(storage, folder, marker, done); });
}

// The book file of an answer is called after the pupil. If the pupil was renamed since the teacher sent the
// answer, renames the file, too. `school`: the beginning of all user names at the school, such as "sch001.".
void renameBookFile(const Path& unpacked, const std::string& school, const std::string& pupil) {
  for (auto& file : listFolder(unpacked))
    if (file.starts_with(school) && file.ends_with(".xml") && file != pupil + ".xml")
      renamePath(unpacked / file, unpacked / (pupil + ".xml"));
}

// Downloads an archive from the storage, and unpacks it into the folder "work" in `into`. A damaged
// archive leaves no such folder.
Task<s3::Result> downloadWork(s3::Bucket storage, std::string folder, std::string archive, Path into) {
  s3::Result download = co_await downloadFromStorage(storage, folder, archive, into / "work.zip");
  UnzipError error = archiveDamaged;
  if (download.succeeded()) error = co_await unpackArchive(into / "work.zip", into / "work", projectLimits);
  // A page without an ETag comes from something else than the storage, such as a school's web filter.
  if (download.succeeded() && error == archiveDamaged && download.etag == s3::unknownEtag)
    download.error = "a page instead of the work";
  if (error)
    removeTree(into / "work");
  else
    renameBookFile(into / "work", folder.substr(0, folder.find('/')) + ".", nameOf(archive));
  if (error == writeFailed) download = {.error = fileNotWritten};
  co_return download;
}

bool isAnswer(const Path& unpacked, const std::string& activity) {
  return folderExists(unpacked) && !fileExists(unpacked / (activity + ".xml"));
}

// ---- The user's table of works. If the disk is full, these functions return false and change nothing ----

bool saveRow(const Activity& work) {
  return userTable(ActivityTableName).runTransaction([&] {
    writeActivityToDatabase(work);
    return true;
  });
}
bool saveRowWithGrade(const Activity& work) {
  return userTable(ActivityTableName).runTransaction([&] {
    writeActivityToDatabase(work);
    writeGrade(work.activityfile, work.classcode, work.username, work.grade, work.feedback);
    return true;
  });
}

// Places an order by creating its record on the service. If the reply to the last attempt was lost, first
// looks for that record, so that a retry places no second order.
Task<bool> placeOrder(Json& unconfirmed, Json session, std::string archive, std::string folder,
                      std::string activity) {
  const Json order = with("username", textAt(session, "username"), "reqtype", orderOf(archive), "requrl",
                          folder, "status", "NewRequest", "paymentid", "TBD", "activityname", activity);
  Reply known;
  if (order == unconfirmed) known = co_await query("Sales", order, 1);
  if (known.failed()) co_return false;
  if (known.first().is_null()) known = co_await createObject("Sales", order);
  unconfirmed = known.timedOut() ? order : Json();
  co_return !known.failed();
}

const std::string notHandedIn = "Failed to send the activity to teacher.",
                  notAsked = "Failed to ask for the feedback.",
                  notAnswered = "Failed to send the feedback to student(s).",
                  notOrdered = "Failed to send the order for personalized copy.",
                  bookNotOrdered = "Failed to send the order for your personalized hard-copy.";
std::string feedbackNotSaved() { return "ERROR - Failed to save the feedback. " + freeSpaceHint(); }
std::string notAllSaved() { return "ERROR - Not all activities could be saved. " + freeSpaceHint(); }
std::string listNotSaved() { return "Your list could not be saved. " + freeSpaceHint(); }
const std::string noFeedbackYet = "Your teacher has not sent the feedback on this activity yet.";
// Only schools have a storage.
const std::string orderNeedsSchool = "ERROR - Copies can only be ordered from a school account.",
                  activityNeedsSchool = "ERROR - Activities can only be sent from a school account.";

std::string thanks(const std::string& forWhat) {
  return "Thank you for submitting " + forWhat +
         " for printing to Tallowin Jubra N Grow Store. You can check the order status by clicking on Order "
         "Status button in the user information page.";
}

struct Copy {
  std::string name;  // in the storage
  Path archive;
};

void removeArchives(const std::vector<Copy>& copies) {
  for (auto& copy : copies) removeFile(copy.archive);
}

// Uploads the copies, and places one order for all of them.
DetachedTask orderCopies(Json& unconfirmed, Json session, std::string classcode, std::string activity,
                         std::vector<Copy> copies, std::string forWhat) {
  const School school(session);
  const std::string folder = school.folder(classcode) + activity + "/hscopy/";
  s3::Result upload;
  for (auto& copy : copies) {
    upload = co_await uploadToStorage(school.storage, folder, copy.name, copy.archive);
    if (!upload.succeeded()) break;
  }
  removeArchives(copies);
  if (!upload.succeeded()) co_return stopProgressDialog(storageFailure(upload, notOrdered));
  const bool isPlaced = co_await placeOrder(unconfirmed, session, copies.back().name, folder, activity);
  stopProgressDialog(isPlaced ? thanks(forWhat) : failure({}, notOrdered));
}

// Whether this tablet has only the course's pages of an activity, and no work of the student. Also checks the
// book file, since the database may be lost.
bool hasOnlyCoursePages(const std::string& student, const std::string& classcode,
                        const std::string& activity) {
  const Json work = getGradeNFeedBackFromProject(student + "_" + classcode + "/" + activity, activity);
  return worksOn(activity, classcode).empty() && !isTrue(work, "isPublished") &&
         textAt(work, "feedback") == "NA";
}

// Orders a copy of the student's own work. If only the course's pages are on this tablet, the work may be on
// another one, and has to be ordered there.
DetachedTask orderOwnCopy(Json& unconfirmed, Json session, std::string classcode, std::string activity,
                          Copy copy) {
  const School school(session);
  const std::string student = textAt(session, "username"), folder = school.folder(classcode) + activity + "/",
                    ownPages = pagesHash(documents / (student + "_" + classcode + "/" + activity));
  std::vector<std::string> fromOtherTablets;
  if (hasOnlyCoursePages(student, classcode, activity))
    fromOtherTablets = {student + ".zip", "hscopy/" + copy.name};
  for (auto& archive : fromOtherTablets) {
    TemporaryFolder scratch;
    const s3::Result download = co_await downloadWork(school.storage, folder, archive, scratch.folder);
    const bool isSame = download.succeeded() && pagesHash(scratch / "work") == ownPages;
    // If the archive has the same pages as this tablet, these are only the course's pages. So it contains no
    // work of the student.
    if (download.isMissing() || isSame) continue;
    removeFile(copy.archive);
    co_return stopProgressDialog(
        download.succeeded() ? "Your work is on another tablet. Please touch \"Print\" there, or first "
                               "\"Any answer?\" here."
                             : storageFailure(download, notOrdered));
  }
  orderCopies(unconfirmed, session, classcode, activity, {copy}, "the activity");
}

// ---- Receiving an answer, on the pupil's tablet ----

std::string pupilsFolder(const Activity& work) {  // "sch001.mia_7B/lion"
  return work.username + "_" + work.classcode + "/" + work.activityfile;
}

// How the pages on this tablet relate to an answer that arrives.
enum class Pages {
  answered,       // the teacher has read them, or they are the course's: the answer replaces them
  otherVersion,   // the teacher has read another version
  unknown,        // the work came from another tablet, or the answer from an older app
  basedOnAnswer,  // the pupil has received this answer before, and changed it
};
Pages comparePages(const Path& own, const Path& answer, const std::string& answerEtag,
                   const std::string& submittedEtag) {
  auto etagIn = [](const Path& folder) {
    const Path file = folder / answeredVersionFile;
    return readFileIfExists(file).value_or("");
  };
  if (!fileExists(own / "arr.xml") || pagesHash(own) == pagesHash(answer)) return Pages::answered;
  if (submittedEtag == s3::unknownEtag) {  // handed in on another tablet
    const bool isSaved =
        isTrue(getGradeNFeedBackFromProject(own.name, getLastPart(own.name, '/')), "isPublished");
    return isSaved ? Pages::unknown : Pages::answered;
  }
  if (answerEtag != s3::unknownEtag && etagIn(own) == answerEtag) return Pages::basedOnAnswer;
  const std::string read = etagIn(answer);
  if (read.empty()) return Pages::unknown;
  return read == submittedEtag ? Pages::answered : Pages::otherVersion;
}

// Asks the pupil to hand in the work again. It is missing in the storage, because the services were restored
// from an older backup.
void askToHandInAgain(bool isRowSaved) {
  deliver("WorksChanged");
  stopProgressDialog(
      isRowSaved ? "What you have handed in is not there any more. Please hand in this activity again."
                 : listNotSaved());
}

bool deleteSubmittedRow(const Activity& work) {
  return userTable(ActivityTableName)
      .run("DELETE FROM " + ActivityTableName +
               " WHERE activityfile = ? AND classcode = ? AND username = ? AND status = 'Submitted'",
           {work.activityfile, work.classcode, work.username});
}

// Replaces the pages on this tablet by the answer. If the teacher may have read another version of the work,
// the tablet's pages are first copied to a book of the pupil's own, so that they aren't lost.
void storeAnswer(const Path& answer, const Activity& work, const std::string& submittedEtag) {
  const Path own = documents / pupilsFolder(work);
  const Pages pages = comparePages(own, answer, work.etagvalue, submittedEtag);
  // The pupil has already received this answer, changed the pages and handed them in again. The storage has
  // lost this newer version, and has only the answer.
  if (pages == Pages::basedOnAnswer) return askToHandInAgain(saveRow(work));
  std::vector<Replacement> more;
  if (pages != Pages::answered) more = asOwnBook(own, work.activityfile, work.username, work.activityfile);
  more.push_back({.file = own / answeredVersionFile, .bytes = work.etagvalue});
  const bool isSaved =
      installProject(answer, {work.username}, own, work.activityfile, more) &&
      userTable(ActivityTableName).runTransaction([&] {
        writeActivityToDatabase(work);
        readGradeFeedBackFromActivityNWriteToDB(work.username, work.classcode, work.activityfile);
        return true;
      });
  if (!isSaved) return stopProgressDialog(feedbackNotSaved());
  deliver("WorksChanged");
  stopProgressDialog(
      (pages == Pages::otherVersion ? "Your teacher has answered another version of this work."s
                                    : "You have received teacher feedback for this activity."s) +
      (pages == Pages::answered ? " Please close this My Activity page and open it again."
                                : " The version from this tablet is in \"Open Existing Book\"."));
}

// Called when a pupil hands in a work, but the teacher has already answered an earlier version of it. Keeps
// the pupil's pages. Copies only the answer's grade and feedback, to the database and to the book file.
bool storeGrade(const Path& answer, Activity work) {
  const std::string file = pupilsFolder(work) + "/" + work.activityfile + ".xml";
  const auto given = coverTexts(answer / (work.username + ".xml"));
  std::string book = creator::loadXmlText(file).value_or(""), stars;
  for (auto type : {"grade", "feedback", "EditorRating"})
    if (auto found = given.find(type); found != given.end())
      stars += "<obj type=\""s + type + "\" textstr=\"" + escapeXml(found->second) + "\"/>\n";
  // The book file may already have an older grade and feedback. The new ones are added after them, because
  // the last object of each type counts.
  if (auto end = book.find("</frame>"); end != book.npos) book.insert(end, stars);
  if (given.contains("grade")) work.grade = given.at("grade");
  if (given.contains("feedback")) work.feedback = given.at("feedback");
  return userTable(ActivityTableName).runTransaction([&] {
    return saveRowWithGrade(work) && (book.empty() || writeFile(documents / file, book));
  });
}

// Downloads the teacher's answer when the pupil touches "Any answer?".
DetachedTask receiveFeedback(Json session, std::string classcode, std::string activity, std::string archive,
                             std::string knownEtag) {
  const School school(session);
  const std::string folder = school.folder(classcode) + activity + "/";
  Activity work{nameOf(archive), activity, classcode, "Teacher Feedback"};
  const ClassState classState = co_await refreshClass(session, classcode, notAsked);
  if (classState.state != ClassState::open) co_return stopProgressDialog(classState.message);

  const s3::Result lookup = co_await lookUpInStorage(school.storage, folder, archive);
  if (lookup.isMissing() && isSignedIn(work.username)) co_return askToHandInAgain(deleteSubmittedRow(work));
  if (lookup.isMissing()) co_return stopProgressDialog(noFeedbackYet);
  if (!lookup.succeeded()) co_return stopProgressDialog(storageFailure(lookup, notAsked));
  if (lookup.etag == knownEtag) co_return stopProgressDialog(noFeedbackYet);

  TemporaryFolder scratch;
  const Path answer = scratch / "work";
  const s3::Result download = co_await downloadWork(school.storage, folder, archive, scratch.folder);
  if (download.isWriteFailure()) co_return stopProgressDialog(feedbackNotSaved());
  if (!folderExists(answer))
    co_return stopProgressDialog("ERROR - Failed to download the activity. Please try again.");
  if (!isAnswer(answer, activity)) co_return stopProgressDialog(noFeedbackYet);
  if (!isSignedIn(work.username)) co_return stopProgressDialog("");
  work.etagvalue = download.etag;
  storeAnswer(answer, work, knownEtag);
}

// ---- Collecting works, on the teacher's tablet ----

void reportDownloadError(const std::string& why) {  // "": no message
  if (!why.empty()) toast->show(why, 5000ms);
  deliver("WorksNotFetched");
}
const std::string notCollected = "Failed to fetch all activities of your students.";

// Whether this tablet already has this version. It may have been stored after `collectWork` was called with
// the known versions.
bool isStored(const Activity& version, const Path& copy) {
  return version.etagvalue != s3::unknownEtag && fileExists(copy / (version.username + ".xml")) &&
         workOf(version.activityfile, version.username, version.classcode).etagvalue == version.etagvalue;
}

// Whether the downloaded work contains no feedback, so it was never answered. If this tablet has already
// sent an answer, that answer is lost: the services were restored from an older backup.
bool isAnswerLost(const Path& arrived, const std::string& activity) {
  const auto details = coverTexts(arrived / (activity + ".xml"));
  return details.contains("feedback") && details.at("feedback") == "NA";
}

// Returns `work` with the teacher's grade and feedback, if they have not reached the pupil yet. Normally they
// are in the database row of the work. But this row is deleted when the class is created again. In this case,
// `copy` has the grade and feedback on the version that is on this tablet, and `unsentFile` has the feedback
// on an earlier version.
Activity withUnsentFeedback(Activity work, const Json& copy, const Path& unsentFile, const Path& arrived) {
  const Activity row = workOf(work.activityfile, work.username, work.classcode);
  if (!row.status.empty()) {
    if (row.status == "Submitted" || isAnswerLost(arrived, work.activityfile)) {
      work.grade = row.grade;
      work.feedback = row.feedback;
    }
  } else if (!isTrue(copy, "isPublished")) {
    work.grade = textAt(copy, "grade");
    work.feedback = textAt(copy, "feedback");
  } else if (fileExists(unsentFile)) {
    work.feedback = readFile(unsentFile).value_or("NA");
  }
  return work;
}

std::string fullNameOf(const std::string& username) {
  for (auto& student : studentsOfSchool.value_or(Json::array()))
    if (textAt(student, "username") == username && !textAt(student, "fullname").empty())
      return textAt(student, "fullname");
  return username;
}

// Replaces the copy on this tablet by the pupil's work. Keeps the teacher's unsent feedback, but not the
// unsent grade. If the pupil hasn't changed the pages, keeps the copy, with the unsent feedback and grade.
bool storeWork(const Path& arrived, Activity work, const std::string& copy) {
  const Json before = getGradeNFeedBackFromProject(copy, work.username);
  const Activity unsent =
      withUnsentFeedback(work, before, documents / (copy + "/" + unsentFeedbackFile), arrived);
  const bool isWritten = unsent.feedback != "NA" && !isTrue(before, "isPublished");
  if (isWritten && pagesHash(documents / copy) == pagesHash(arrived)) return saveRowWithGrade(unsent);
  work.feedback = unsent.feedback;
  return installProject(arrived, {work.activityfile, work.username}, documents / copy, work.username) &&
         saveRowWithGrade(work);
}

// Stores an answer that this teacher has sent from another device.
bool storeOwnAnswer(const Path& arrived, Activity work, const std::string& copy) {
  const Activity unsent = withUnsentFeedback(work, getGradeNFeedBackFromProject(copy, work.username),
                                             documents / (copy + "/" + unsentFeedbackFile), arrived);
  if (!installProject(arrived, {work.activityfile, work.username}, documents / copy, work.username))
    return false;
  const Json answer = getGradeNFeedBackFromProject(copy, work.username);
  work.grade = textAt(answer, "grade");
  work.feedback = textAt(answer, "feedback");
  if (unsent.feedback != "NA" && unsent.feedback != work.feedback)
    toast->showAppended(
        "You have answered " + fullNameOf(work.username) +
            " on another device. What you have written here has not been sent: " + unsent.feedback,
        8000ms);
  return saveRowWithGrade(work);
}

// Whether the teacher is working on this copy. If so, a new version is only stored when the list is opened
// the next time.
bool isOpenInCreator(const std::string& copy) {
  return currentScreen().starts_with("creator.") && toplevelPath + folderName == copy;
}

// Stores the work of one pupil. An archive that can't be read is skipped.
void storeDownloadedWork(const Path& arrived, Activity work, const std::string& teacher) {
  const std::string copy = teacher + "_" + work.classcode + "/" + work.activityfile + "/" + work.username;
  if (!folderExists(arrived) || isOpenInCreator(copy) || isStored(work, documents / copy)) return;
  const bool isOwn = isAnswer(arrived, work.activityfile);
  work.status = isOwn ? "Teacher Feedback" : "Submitted";
  const bool isSaved = isOwn ? storeOwnAnswer(arrived, work, copy) : storeWork(arrived, work, copy);
  if (!isSaved) reportDownloadError(notAllSaved());
  if (const Path unsentFile = documents / (copy + "/" + unsentFeedbackFile);
      isSaved && fileExists(unsentFile))
    removeFile(unsentFile);
  if (auto objectId = getStudentObjIdFromListOfStudentsInSchool(work.username))
    checkifThisUserDataIsAvailable(*objectId, work.classcode);
}

// Returns the pupils whose work in the storage isn't the version that the teacher has.
std::vector<std::string> newWorks(const Json& objects, const Json& known) {
  std::vector<std::string> students;
  for (auto& object : objects) {
    const std::string key = textAt(object, "Key"), quoted = textAt(object, "ETag");
    const std::string etag = quoted.size() > 2 ? quoted.substr(1, quoted.size() - 2) : "";
    const bool isKnown = std::ranges::any_of(known, [&](const Json& file) {
      return textAt(file, "studentactivityfile") == key && textAt(file, "etagvalue") == etag;
    });
    if (!isKnown && isPathPart(nameOf(key)) && orderOf(key).empty()) students.push_back(nameOf(key));
  }
  return students;
}

// Number of started downloads, which identifies the newest one. On a slow network a teacher may close the
// list and open it again before all works are here. The new download then replaces the earlier one, which
// stops.
int downloadCount = 0;

// Downloads the works that pupils have handed in, one after another, when a teacher opens the list of an
// activity. `isComplete`: all of them are here already, so the teacher isn't told if the services don't
// answer.
DetachedTask collectWork(Json session, std::string classcode, std::string activity, Json known,
                         bool isComplete) {
  const School school(session);
  const std::string teacher = textAt(session, "username"), folder = school.folder(classcode) + activity + "/";
  auto isNewest = [own = ++downloadCount] { return own == downloadCount; };
  const ClassState classState = co_await refreshClass(session, classcode, notCollected);
  if (!isNewest()) co_return;
  if (classState.state != ClassState::open) {
    reportDownloadError(classState.state == ClassState::unknown && isComplete ? "" : classState.message);
    if (checkClassActivityCallBack) checkClassActivityCallBack();
    co_return;
  }
  Json objects = Json::array();
  std::string marker;
  do {  // a page has up to 100 files, and a class may have more
    const std::optional<Json> page = co_await listPage(school.storage, folder, marker);
    if (!isNewest()) co_return;
    if (!page) reportDownloadError(isComplete ? "" : failure({}, notCollected));
    const Json listing = page.value_or(Json());
    for (auto& object : valueAt(listing, "Contents")) objects.push_back(object);
    marker = textAt(listing, "NextMarker");
  } while (!marker.empty());
  std::string lost;  // names of pupils
  for (auto& student : newWorks(objects, known)) {
    checkActivityProgress.text("Kindly wait - downloading the activity of user = " + student);
    TemporaryFolder scratch;
    const s3::Result download =
        co_await downloadWork(school.storage, folder, student + ".zip", scratch.folder);
    if (!isNewest()) co_return;
    if (download.isMissing()) {  // the storage has lost this work, but not those of other pupils
      addName(lost, fullNameOf(student));
      continue;
    }
    if (!download.succeeded()) {
      reportDownloadError(download.isWriteFailure() ? notAllSaved() : failure({}, notCollected));
      // A web filter may block only this work. It answers with a page, or with status 403.
      if (download.status == 200 || download.status == 403) continue;
      break;
    }
    if (!isSignedIn(teacher)) break;
    Activity work{student, activity, classcode};
    work.etagvalue = download.etag;
    storeDownloadedWork(scratch / "work", work, teacher);
  }
  if (!lost.empty())
    toast->showAppended(
        "The activity of " + lost +
            " is not there any more. Please ask them to touch \"Any answer?\" and then \"Hand in\".",
        8000ms);
  if (checkClassActivityCallBack) checkClassActivityCallBack();
}

}  // namespace

// ---- The student's side, and orders ----

bool CloudClient::uploadActivityFile(const Json& userData, const std::string& classcode,
                                     const std::string& activity, const std::string& name,
                                     const Path& localFile) {
  const School school(userData);
  const bool isOrder = !orderOf(name).empty();
  if (canExchange(school, {classcode, activity, name})) {
    if (isOrder)
      orderOwnCopy(implementation_->unconfirmedOrder, userData, classcode, activity, {name, localFile});
    else
      implementation_->sendWork(userData, classcode, activity, name, localFile);
    return true;
  }
  removeFile(localFile);
  return implementation_->refuse(school.hasStorage() ? failure({}, isOrder ? notOrdered : notHandedIn)
                                                     : (isOrder ? orderNeedsSchool : activityNeedsSchool));
}

// Makes the student a member of this class again if she isn't one any more. Otherwise the teacher's list
// wouldn't show her work. She may have left the class, while the app still shows it because the service's
// reply was lost.
static Task<Reply> ensureMembership(Json session, std::string classId) {
  const School school(session);
  const Json membership =
      with("schoolname", school.code, "studentptr", textAt(session, "userObjectId"), "classroomptr", classId);
  Reply member = co_await query(school.memberships, membership, 1);
  if (!member.failed() && member.first().is_null())
    member = co_await createObject(school.memberships, membership);
  co_return member;
}

DetachedTask CloudClient::Implementation::sendWork(Json session, std::string classcode, std::string activity,
                                                   std::string name, Path archive) {
  const School school(session);
  const std::string student = textAt(session, "username"), folder = school.folder(classcode) + activity + "/";
  auto end = [archive](const std::string& message) {
    removeFile(archive);
    stopProgressDialog(message);
  };
  const ClassState classState = co_await refreshClass(session, classcode, notHandedIn);
  if (classState.state != ClassState::open) co_return end(classState.message);
  const std::string classId = textAt(course::findOpenClass().value_or(Json()), "objectId");
  if (!classId.empty()) {
    Reply member = co_await ensureMembership(session, classId);
    if (member.failed()) co_return end(failure(member, notHandedIn));
  }

  Activity work{student, activity, classcode, "Submitted"};
  s3::Result stored = co_await lookUpInStorage(school.storage, folder, name);
  const LookupResult found = lookupResult(stored, name, classcode, activity, etagOf(archive));
  if (found == LookupResult::newVersion) {
    TemporaryFolder scratch;
    stored = co_await downloadWork(school.storage, folder, name, scratch.folder);
    if (!stored.succeeded()) co_return end(storageFailure(stored, notHandedIn));
    if (isAnswer(scratch / "work", activity)) {
      work.status = "Teacher Feedback";
      work.etagvalue = stored.etag;
      const bool isSaved = isSignedIn(student) && storeGrade(scratch / "work", work);
      deliver("WorksChanged");
      co_return end(isSaved ? "Your teacher has already answered what you handed in before. Read the answer, "
                              "and then hand in this work."
                            : listNotSaved());
    }
  }
  if (found == LookupResult::nothingNew || found == LookupResult::newVersion)
    stored = co_await uploadToStorage(school.storage, folder, name, archive, ifUnchanged(stored));
  if (!stored.succeeded()) co_return end(storageFailure(stored, notHandedIn));
  work.etagvalue = stored.etag;
  const bool isOwn = textAt(session, "userrole") == "Student" && isSignedIn(student);
  if (isOwn && !saveRow(work)) co_return end(listNotSaved());
  deliver("WorksChanged");
  end("You have submitted the activity successfully to teacher. Please close this My Activity page and open "
      "again to see the updated status.");
}

bool CloudClient::uploadCreatorProjectFile(const Json& userData, const std::string& name,
                                           const Path& localFile) {
  const School school(userData);
  if (canExchange(school, {name}) && !orderOf(name).empty()) {
    implementation_->orderBook(userData, name, localFile);
    return true;
  }
  removeFile(localFile);
  return implementation_->refuse(school.hasStorage() ? failure({}, bookNotOrdered) : orderNeedsSchool);
}

DetachedTask CloudClient::Implementation::orderBook(Json session, std::string name, Path archive) {
  const School school(session);
  const std::string folder = school.code + "/hscopy/" + textAt(session, "username") + "/";
  const s3::Result upload = co_await uploadToStorage(school.storage, folder, name, archive);
  removeFile(archive);
  const std::string book = name.substr(0, name.size() - std::string_view("_print.zip").size());
  bool isPlaced = upload.succeeded();
  if (isPlaced) isPlaced = co_await placeOrder(unconfirmedOrder, session, name, folder, book);
  const std::string message = isPlaced ? thanks("your book") : storageFailure(upload, bookNotOrdered);
  toast->show(message, isPlaced ? 5000ms : 3000ms);
  stopProgressDialog(message);
}

std::optional<std::string> CloudClient::downloadActivityFile(const Json& userData,
                                                             const std::string& classcode,
                                                             const std::string& activity,
                                                             const std::string& name, const Path& localFile) {
  const School school(userData);
  const std::string failed = "ERROR - Failed to download the activity. Please try again.";
  if (!canExchange(school, {classcode, activity, name})) {
    implementation_->refuse(failed);
    return std::nullopt;
  }
  const s3::Result download =
      s3::downloadFile(school.storage, school.folder(classcode) + activity + "/", name, localFile);
  if (!download.succeeded()) {
    stopProgressDialog(failed);
    return std::nullopt;
  }
  stopProgressDialog("You have successfully downloaded the activity.");
  return download.etag;
}

bool CloudClient::checkTeacherFeedbackForActivity(const Json& userData, const std::string& classcode,
                                                  const std::string& activity, const std::string& name,
                                                  const std::string& knownEtag) {
  if (!canExchange(School(userData), {classcode, activity, name, nameOf(name)}) || knownEtag.empty())
    return implementation_->refuse(noFeedbackYet);
  receiveFeedback(userData, classcode, activity, name, knownEtag);
  return true;
}

static DetachedTask checkOwnWork(Json session, std::string classcode, std::string activity) {
  const School school(session);
  const std::string student = textAt(session, "username"), archive = student + ".zip";
  const s3::Result lookup =
      co_await lookUpInStorage(school.storage, school.folder(classcode) + activity + "/", archive);
  if (!isSignedIn(student) || classCode != classcode) co_return;
  if (lookupResult(lookup, archive, classcode, activity) == LookupResult::newVersion)
    deliver("WorkFromElsewhere", {.value1 = activity});
}

void CloudClient::lookUpWork(const Json& userData, const std::string& classcode,
                             const std::string& activity) {
  if (canExchange(School(userData), {classcode, activity})) checkOwnWork(userData, classcode, activity);
}

// ---- The teacher's side ----

bool CloudClient::checkClassActivity(const Json& userData, const std::string& classcode,
                                     const std::string& activity, const Json& known, bool isComplete) {
  if (canExchange(School(userData), {classcode, activity})) {
    collectWork(userData, classcode, activity, known, isComplete);
    return true;
  }
  if (implementation_->generation.reportsRefusedCalls && checkClassActivityCallBack)
    checkClassActivityCallBack();
  return false;
}

bool CloudClient::uploadTeacherFeedbackForActivity(const Json& userData, const std::string& classcode,
                                                   const std::string& activity, const Json& files) {
  if (!canExchange(School(userData), {classcode, activity}) || !files.is_array() || files.empty())
    return implementation_->refuse(failure({}, notAnswered));
  implementation_->sendFeedback(userData, classcode, activity, files);
  return true;
}

// Uploads an answer, which may only replace the version that the teacher has read. If the storage has another
// version, returns a conflict.
static Task<s3::Result> uploadAnswer(Json session, std::string classcode, std::string activity,
                                     std::string archive) {
  const School school(session);
  const std::string folder = school.folder(classcode) + activity + "/";
  const Path answer = documents / archive;
  const s3::Result stored = co_await lookUpInStorage(school.storage, folder, archive);
  if (!isSignedIn(textAt(session, "username"))) co_return stored;
  const LookupResult found = lookupResult(stored, archive, classcode, activity, etagOf(answer));
  if (found == LookupResult::newVersion) co_return s3::failedWith(s3::conflictStatus);
  if (found != LookupResult::nothingNew) co_return stored;
  co_return co_await uploadToStorage(school.storage, folder, archive, answer, ifUnchanged(stored));
}

// The pupils that a teacher has chosen: those who were sent an answer, those whose work isn't graded yet, and
// those whose work has a newer version in the storage.
struct SentAnswers {
  std::string sentTo, notGraded, newerVersions;  // names
  bool isRowSaved = true;                        // the rows in the teacher's list were saved

  std::string message() const {
    if (!isRowSaved) return listNotSaved();
    if (!newerVersions.empty())
      return "There is a newer version of the activity of " + newerVersions +
             ". Please close this Students Activity page and open it again.";
    if (!notGraded.empty())
      return "Your feedback has gone to " + sentTo + ". Not graded yet: " + notGraded + ".";
    return "You have successfully submitted feedback to students. Please close this Students Activity page "
           "and open again to see the updated status.";
  }
};

DetachedTask CloudClient::Implementation::sendFeedback(Json session, std::string classcode,
                                                       std::string activity, Json files) {
  const std::string teacher = textAt(session, "username");
  std::vector<Copy> archives;
  for (auto& file : files)
    if (const std::string name = textAt(file, "studentactivityfile"); !name.empty())
      archives.push_back({name, documents / name});
  const ClassState classState = co_await refreshClass(session, classcode, notAnswered);
  if (classState.state != ClassState::open) {
    removeArchives(archives);
    co_return stopProgressDialog(classState.message);
  }
  if (!archives.empty() && !orderOf(archives[0].name).empty())
    co_return void(
        orderCopies(unconfirmedOrder, session, classcode, activity, archives, "the students activities"));

  SentAnswers answered;
  for (auto& file : files) {
    const std::string archive = textAt(file, "studentactivityfile"), name = textAt(file, "fullname"),
                      pupil = name.empty() ? nameOf(archive) : name;
    if (archive.empty()) {
      addName(answered.notGraded, pupil);
      continue;
    }
    const s3::Result upload = co_await uploadAnswer(session, classcode, activity, archive);
    removeFile(documents / archive);
    if (!isSignedIn(teacher)) co_return stopProgressDialog("");
    // After a conflict, the storage has a newer version. It is downloaded when the list is opened the next
    // time.
    const bool hasConflict = upload.isConflict();
    if (!hasConflict && !upload.succeeded()) {
      removeArchives(archives);
      deliver("WorksChanged");
      co_return stopProgressDialog(storageFailure(upload, notAnswered));
    }
    addName(hasConflict ? answered.newerVersions : answered.sentTo, pupil);
    Activity work{nameOf(archive), activity, classcode, hasConflict ? "Submitted" : "Teacher Feedback"};
    work.etagvalue = hasConflict ? s3::unknownEtag : upload.etag;
    answered.isRowSaved &= saveRow(work);
  }
  deliver("WorksChanged");
  stopProgressDialog(answered.message());
}

}  // namespace app
