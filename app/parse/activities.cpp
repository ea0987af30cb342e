// The exchange of works and answers between pupils and their teacher, as README.md draws it, and orders of
// printed or electronic copies: archives called "..._print.zip" or "..._ebook.zip".
#include <algorithm>

#include "app/course/grading.h"
#include "app/course/pack.h"
#include "app/creator/xml.h"
#include "app/databases.h"
#include "app/main.h"
#include "app/parse/classes.h"
#include "app/parse/news.h"
#include "app/parse/parts.h"
#include "app/toast.h"

namespace app {
namespace {

std::string nameOf(const std::string& archive) {  // of "sch001/c1/lion/sch001.mia.zip": "sch001.mia"
  const std::string file = getLastPart(archive, '/');
  return file.ends_with(".zip") ? file.substr(0, file.size() - 4) : "";
}

std::string orderOf(const std::string& archive) {
  const std::string name = nameOf(archive);
  if (name.ends_with("_print")) return "For_Print";
  return name.ends_with("_ebook") ? "For_EBook" : "";
}

// Whether the school has a storage, and the names can stand in a path.
bool canExchange(const School& school, std::initializer_list<std::string> names) {
  return school.hasStorage() && std::ranges::all_of(names, isPathPart);
}

// What a look at a work's archive in the storage has found.
enum class Found {
  silence,
  nothingNew,  // no archive, or the version that this tablet has sent or received last
  sameAsSent,  // what is to be sent has arrived before, but the reply got lost
  newVersion   // from another device
};
Found foundWith(const std::string& status, const std::string& archive, const std::string& classcode,
                const std::string& activity, const std::string& toSend = "") {
  if (status == "404") return Found::nothingNew;
  if (!s3::succeeded(status)) return Found::silence;
  const std::string there = s3::getEtagFromStatus(status);
  if (there == noEtag || there == workOf(activity, nameOf(archive), classcode).etagvalue)
    return Found::nothingNew;
  return there == toSend ? Found::sameAsSent : Found::newVersion;
}

Awaited<std::optional<Json>> listed(s3::Bucket storage, std::string folder, std::string marker) {
  return Awaited<std::optional<Json>>([=](auto done) { s3::listDirectory(storage, folder, marker, done); });
}

// An archive of the storage, unpacked into "work" there. Gives the status of its download, or that there is
// no room for what it holds; one that can't be read whole leaves no such folder.
Awaited<std::string> fetchedWork(s3::Bucket storage, std::string folder, std::string archive, Path into) {
  std::string status = co_await stored(storage, folder, archive, into / "work.zip");
  UnzipError error = archiveDamaged;
  if (s3::succeeded(status)) error = co_await unpacking(into / "work.zip", into / "work", projectLimits);
  if (error) removeTree(into / "work");
  co_return error == diskFull ? fileNotWritten : status;
}

bool isAnswer(const Path& unpacked, const std::string& activity) {
  return folderExists(unpacked) && !fileExists(unpacked / (activity + ".xml"));
}

// ---- The rows of the user's own list. False: the disk is full, and the row is as before ----

bool note(const Activity& work) {
  return userTable(ActivityTableName).runAll([&] {
    writeActivityToDatabase(work);
    return true;
  });
}
bool noteWithGrade(const Activity& work) {
  return userTable(ActivityTableName).runAll([&] {
    writeActivityToDatabase(work);
    writeGrade(work.activityfile, work.classcode, work.username, work.grade, work.feedback);
    return true;
  });
}

// An order is placed when the service has noted it, not when its archive has arrived.
Awaited<bool> orderPlaced(Json& unanswered, Json session, std::string archive, std::string folder,
                          std::string activity) {
  const Json order = with("username", textAt(session, "username"), "reqtype", orderOf(archive), "requrl",
                          folder, "status", "NewRequest", "paymentid", "TBD", "activityname", activity);
  Reply known;
  if (order == unanswered) known = co_await query("Sales", order, 1);
  if (known.failed()) co_return false;
  if (known.first().is_null()) known = co_await createObject("Sales", order);
  unanswered = known.timedOut() ? order : Json();
  co_return !known.failed();
}

const std::string notHandedIn = "Failed to send the activity to teacher.",
                  notAsked = "Failed to ask for the feedback.",
                  notAnswered = "Failed to send the feedback to student(s).",
                  notOrdered = "Failed to send the order for personalized copy.",
                  bookNotOrdered = "Failed to send the order for your personalized hard-copy.";
std::string feedbackNotKept() { return "ERROR - Failed to keep the feedback. " + makeRoom(); }
std::string notAllKept() { return "ERROR - Not all activities could be saved. " + makeRoom(); }
std::string listNotSaved() { return "Your list could not be saved. " + makeRoom(); }
const std::string noFeedbackYet = "Your teacher has not sent the feedback on this activity yet.";
// Where there is no school, there is no storage for it.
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

// One order for all of them.
Chain orderCopies(Json& unanswered, Json session, std::string classcode, std::string activity,
                  std::vector<Copy> copies, std::string forWhat) {
  const School school(session);
  const std::string folder = school.folder(classcode) + activity + "/hscopy/";
  std::string status;
  for (auto& copy : copies) {
    status = co_await sent(school.storage, folder, copy.name, copy.archive);
    if (!s3::succeeded(status)) break;
  }
  removeArchives(copies);
  if (!s3::succeeded(status)) co_return stopProgressDialog(storageFailure(status, notOrdered));
  const bool isPlaced = co_await orderPlaced(unanswered, session, copies.back().name, folder, activity);
  stopProgressDialog(isPlaced ? thanks(forWhat) : failure({}, notOrdered));
}

// Whether the student has made nothing on this tablet. Where the rows got lost, the book file tells.
bool isOfCourse(const std::string& student, const std::string& classcode, const std::string& activity) {
  const Json work = getGradeNFeedBackFromProject(student + "_" + classcode + "/" + activity, activity);
  return worksOn(activity, classcode).empty() && !isTrue(work, "isPublished") &&
         textAt(work, "feedback") == "NA";
}

// A student's own. Where only the course's pages lie here, what she has made may be on another tablet, and
// has to be ordered there.
Chain orderOwnCopy(Json& unanswered, Json session, std::string classcode, std::string activity, Copy copy) {
  const School school(session);
  const std::string student = textAt(session, "username"), folder = school.folder(classcode) + activity + "/",
                    ownPages = pagesMark(documents / (student + "_" + classcode + "/" + activity));
  std::vector<std::string> fromOtherTablets;
  if (isOfCourse(student, classcode, activity)) fromOtherTablets = {student + ".zip", "hscopy/" + copy.name};
  for (auto& archive : fromOtherTablets) {
    Arrivals arrivals;
    const std::string there = co_await fetchedWork(school.storage, folder, archive, arrivals.folder);
    const bool isSame = s3::succeeded(there) && pagesMark(arrivals / "work") == ownPages;
    if (there == "404" || isSame) continue;  // the other tablet may have ordered the course's pages, too
    removeFile(copy.archive);
    co_return stopProgressDialog(
        s3::succeeded(there) ? "Your work is on another tablet. Please touch \"Print\" there, or first "
                               "\"Any answer?\" here."
                             : storageFailure(there, notOrdered));
  }
  orderCopies(unanswered, session, classcode, activity, {copy}, "the activity");
}

// ---- An answer comes to a pupil's tablet ----

std::string pupilsFolder(const Activity& work) {  // "sch001.mia_7B/lion"
  return work.username + "_" + work.classcode + "/" + work.activityfile;
}

// The pages that lie on the tablet where an answer arrives.
enum class Pages {
  answered,    // the teacher has read them, or they are the course's: the answer takes their place
  others,      // she has read another version
  perhaps,     // nobody can tell: her work came from another tablet, or the answer from an older app
  madeFromIt,  // the pupil has had this very answer before, and has gone on
};
Pages pagesHere(const Path& own, const Path& answer, const std::string& mark, const std::string& handedIn) {
  auto noteIn = [](const Path& folder) {
    const Path note = folder / answeredVersion;
    return fileExists(note) ? readFile(note).value_or("") : "";
  };
  if (!fileExists(own / "arr.xml") || pagesMark(own) == pagesMark(answer)) return Pages::answered;
  if (handedIn == noEtag) {  // on another tablet
    const bool isSaved =
        isTrue(getGradeNFeedBackFromProject(own.name, getLastPart(own.name, '/')), "isPublished");
    return isSaved ? Pages::perhaps : Pages::answered;
  }
  if (mark != noEtag && noteIn(own) == mark) return Pages::madeFromIt;
  const std::string read = noteIn(answer);
  if (read.empty()) return Pages::perhaps;
  return read == handedIn ? Pages::answered : Pages::others;
}

// The services have gone back to a backup from before it was handed in. It is the pupil's own again.
void askToHandInAgain(bool isNoted) {
  deliver("WorksChanged");
  stopProgressDialog(
      isNoted ? "What you have handed in is not there any more. Please hand in this activity again."
              : listNotSaved());
}

bool forgetHandingIn(const Activity& work) {
  return userTable(ActivityTableName)
      .run("DELETE FROM " + ActivityTableName +
               " WHERE activityfile = ? AND classcode = ? AND username = ? AND status = 'Submitted'",
           {work.activityfile, work.classcode, work.username});
}

// The answer takes the place of the pages that are here. Others than the answered ones become a book of the
// pupil's own first.
void takeAnswer(const Path& answer, const Activity& work, const std::string& handedIn) {
  const Path own = documents / pupilsFolder(work);
  const Pages pages = pagesHere(own, answer, work.etagvalue, handedIn);
  if (pages == Pages::madeFromIt) return askToHandInAgain(note(work));
  std::vector<Replacement> more;
  if (pages != Pages::answered) more = asOwnBook(own, work.activityfile, work.username, work.activityfile);
  more.push_back({.file = own / answeredVersion, .bytes = work.etagvalue});
  const bool isKept =
      takeProject(answer, {work.username}, own, work.activityfile, more) &&
      userTable(ActivityTableName).runAll([&] {
        writeActivityToDatabase(work);
        readGradeFeedBackFromActivityNWriteToDB(work.username, work.classcode, work.activityfile);
        return true;
      });
  if (!isKept) return stopProgressDialog(feedbackNotKept());
  deliver("WorksChanged");
  stopProgressDialog((pages == Pages::others ? "Your teacher has answered another version of this work."s
                                             : "You have received teacher feedback for this activity."s) +
                     (pages == Pages::answered ? " Please close this My Activity page and open it again."
                                               : " Your work as it was here is in \"Open Existing Book\"."));
}

// The pupil hands in other pages than those that her teacher has answered. They stay, and of the answer only
// the stars and words come into her row and book.
bool takeStars(const Path& answer, Activity work) {
  const std::string file = pupilsFolder(work) + "/" + work.activityfile + ".xml";
  const auto given = bookDetails(answer / (work.username + ".xml"));
  std::string book = creator::loadXmlText(file).value_or(""), stars;
  for (auto type : {"grade", "feedback", "EditorRating"})
    if (auto found = given.find(type); found != given.end())
      stars += "<obj type=\""s + type + "\" textstr=\"" + escapeXml(found->second) + "\"/>\n";
  // The last of a kind counts.
  if (auto end = book.find("</frame>"); end != book.npos) book.insert(end, stars);
  if (given.contains("grade")) work.grade = given.at("grade");
  if (given.contains("feedback")) work.feedback = given.at("feedback");
  return userTable(ActivityTableName).runAll([&] {
    return noteWithGrade(work) && (book.empty() || writeFile(documents / file, book));
  });
}

// "Any answer?"
Chain receiveFeedback(Json session, std::string classcode, std::string activity, std::string archive,
                      std::string knownEtag) {
  const School school(session);
  const std::string folder = school.folder(classcode) + activity + "/";
  Activity work{nameOf(archive), activity, classcode, "Teacher Feedback"};
  const ClassNow now = co_await classNow(session, classcode, notAsked);
  if (now.state != ClassNow::open) co_return stopProgressDialog(now.message);

  const std::string there = co_await lookedUp(school.storage, folder, archive);
  if (there == "404" && isSignedIn(work.username)) co_return askToHandInAgain(forgetHandingIn(work));
  if (there == "404") co_return stopProgressDialog(noFeedbackYet);
  if (!s3::succeeded(there)) co_return stopProgressDialog(storageFailure(there, notAsked));
  if (s3::getEtagFromStatus(there) == knownEtag) co_return stopProgressDialog(noFeedbackYet);

  Arrivals arrivals;
  const Path answer = arrivals / "work";
  const std::string status = co_await fetchedWork(school.storage, folder, archive, arrivals.folder);
  if (status == fileNotWritten) co_return stopProgressDialog(feedbackNotKept());
  if (!folderExists(answer))
    co_return stopProgressDialog("ERROR - Failed to download the activity. Please try again.");
  if (!isAnswer(answer, activity)) co_return stopProgressDialog(noFeedbackYet);
  if (!isSignedIn(work.username)) co_return stopProgressDialog("");
  work.etagvalue = s3::getEtagFromStatus(status);
  takeAnswer(answer, work, knownEtag);
}

// ---- What a teacher gets ----

void tellNotCollected(const std::string& why) {  // "": nothing to tell the teacher
  if (!why.empty()) toast->show(why, 5000ms);
  deliver("WorksNotFetched");
}
const std::string notCollected = "Failed to fetch all activities of your students.";

// Whether this version came before: the list may have been opened twice while it was on its way.
bool isHere(const Activity& version, const Path& copy) {
  return version.etagvalue != noEtag && fileExists(copy / (version.username + ".xml")) &&
         workOf(version.activityfile, version.username, version.classcode).etagvalue == version.etagvalue;
}

// Whether the work that has come was never answered, though this tablet has sent an answer: the services have
// gone back to a backup from before.
bool isAnswerLost(const Path& arrived, const std::string& activity) {
  const auto details = bookDetails(arrived / (activity + ".xml"));
  return details.contains("feedback") && details.at("feedback") == "NA";
}

// The same work, with what the teacher has written about the copy that is here, if its pupil has never got
// it.
Activity withUnsent(Activity work, const Json& copy, const Path& words, const Path& arrived) {
  const Activity row = workOf(work.activityfile, work.username, work.classcode);
  const bool hasRow = !row.status.empty();  // else the class was opened anew: only the copy tells
  if (!hasRow && !isTrue(copy, "isPublished")) {
    work.grade = textAt(copy, "grade");
    work.feedback = textAt(copy, "feedback");
  } else if (!hasRow && fileExists(words)) {
    work.feedback = readFile(words).value_or("NA");
  } else if (row.status == "Submitted" || (hasRow && isAnswerLost(arrived, work.activityfile))) {
    work.grade = row.grade;
    work.feedback = row.feedback;
  }
  return work;
}

std::string fullNameOf(const std::string& username) {
  for (auto& student : studentsOfSchool.value_or(Json::array()))
    if (textAt(student, "username") == username && !textAt(student, "fullname").empty())
      return textAt(student, "fullname");
  return username;
}

// A pupil's work takes the place of the copy that is here. What the teacher has written about that and not
// sent stays: all of it with the same pages, without the stars where they have changed.
bool takeWork(const Path& arrived, Activity work, const std::string& copy) {
  const Json before = getGradeNFeedBackFromProject(copy, work.username);
  const Activity unsent = withUnsent(work, before, documents / (copy + "/" + unsentWords), arrived);
  const bool isWritten = unsent.feedback != "NA" && !isTrue(before, "isPublished");
  if (isWritten && pagesMark(documents / copy) == pagesMark(arrived)) return noteWithGrade(unsent);
  work.feedback = unsent.feedback;
  return takeProject(arrived, {work.activityfile, work.username}, documents / copy, work.username) &&
         noteWithGrade(work);
}

// An answer that this teacher has sent from another device.
bool takeOwnAnswer(const Path& arrived, Activity work, const std::string& copy) {
  const Activity unsent = withUnsent(work, getGradeNFeedBackFromProject(copy, work.username),
                                     documents / (copy + "/" + unsentWords), arrived);
  if (!takeProject(arrived, {work.activityfile, work.username}, documents / copy, work.username))
    return false;
  const Json answer = getGradeNFeedBackFromProject(copy, work.username);
  work.grade = textAt(answer, "grade");
  work.feedback = textAt(answer, "feedback");
  if (unsent.feedback != "NA" && unsent.feedback != work.feedback)
    toast->showToo("You have answered " + fullNameOf(work.username) +
                       " on another device. What you have written here has not been sent: " + unsent.feedback,
                   8000ms);
  return noteWithGrade(work);
}

// In the teacher's hands right now. What is new comes when the list is opened the next time.
bool isOpen(const std::string& copy) {
  return currentScreen().starts_with("creator.") && toplevelPath + folderName == copy;
}

// What has come from one pupil. An archive that can't be read keeps nobody else's away.
void takeArrived(const Path& arrived, Activity work, const std::string& teacher) {
  const std::string copy = teacher + "_" + work.classcode + "/" + work.activityfile + "/" + work.username;
  if (!folderExists(arrived) || isOpen(copy) || isHere(work, documents / copy)) return;
  const bool isOwn = isAnswer(arrived, work.activityfile);
  work.status = isOwn ? "Teacher Feedback" : "Submitted";
  const bool isKept = isOwn ? takeOwnAnswer(arrived, work, copy) : takeWork(arrived, work, copy);
  if (!isKept) tellNotCollected(notAllKept());
  if (const Path words = documents / (copy + "/" + unsentWords); isKept && fileExists(words))
    removeFile(words);
  if (auto objectId = getStudentObjIdFromListOfStudentsInSchool(work.username))
    checkifThisUserDataIsAvailable(*objectId, work.classcode);
}

// The stored works that the teacher doesn't have in this version.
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

// On a slow network a teacher closes the list and opens it again before all is there. Then the new collection
// brings what the earlier one hasn't, and that ends.
int collections = 0;

// A teacher opens the list of an activity: what its pupils have handed in comes, one work after another.
// Where all of it is here already, `isComplete`, nobody is told that the services don't answer.
Chain collectWork(Json session, std::string classcode, std::string activity, Json known, bool isComplete) {
  const School school(session);
  const std::string teacher = textAt(session, "username"), folder = school.folder(classcode) + activity + "/";
  auto isNewest = [own = ++collections] { return own == collections; };
  const ClassNow now = co_await classNow(session, classcode, notCollected);
  if (!isNewest()) co_return;
  if (now.state != ClassNow::open) {
    tellNotCollected(now.state == ClassNow::notKnown && isComplete ? "" : now.message);
    if (checkClassActivityCallBack) checkClassActivityCallBack();
    co_return;
  }
  Json objects = Json::array();
  std::string marker;
  do {  // a page has a hundred, and a class may be larger
    const std::optional<Json> page = co_await listed(school.storage, folder, marker);
    if (!isNewest()) co_return;
    if (!page) tellNotCollected(isComplete ? "" : failure({}, notCollected));
    const Json listing = page.value_or(Json());
    for (auto& object : valueAt(listing, "Contents")) objects.push_back(object);
    marker = textAt(listing, "NextMarker");
  } while (!marker.empty());
  for (auto& student : newWorks(objects, known)) {
    checkActivityProgress.text("Kindly wait - downloading the activity of user = " + student);
    Arrivals arrivals;
    const std::string status =
        co_await fetchedWork(school.storage, folder, student + ".zip", arrivals.folder);
    if (!isNewest()) co_return;
    if (!s3::succeeded(status)) {
      tellNotCollected(status == fileNotWritten ? notAllKept() : failure({}, notCollected));
      break;
    }
    if (!isSignedIn(teacher)) break;
    Activity work{student, activity, classcode};
    work.etagvalue = s3::getEtagFromStatus(status);
    takeArrived(arrivals / "work", work, teacher);
  }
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
      orderOwnCopy(inside_->unansweredOrder, userData, classcode, activity, {name, localFile});
    else
      inside_->sendWork(userData, classcode, activity, name, localFile);
    return true;
  }
  removeFile(localFile);
  return inside_->refuse(school.hasStorage() ? failure({}, isOrder ? notOrdered : notHandedIn)
                                             : (isOrder ? orderNeedsSchool : activityNeedsSchool));
}

Chain CloudClient::Inside::sendWork(Json session, std::string classcode, std::string activity,
                                    std::string name, Path archive) {
  const School school(session);
  const std::string student = textAt(session, "username"), folder = school.folder(classcode) + activity + "/";
  auto end = [archive](const std::string& message) {
    removeFile(archive);
    stopProgressDialog(message);
  };
  const ClassNow now = co_await classNow(session, classcode, notHandedIn);
  if (now.state != ClassNow::open) co_return end(now.message);
  const std::string classId = textAt(course::openClass().value_or(Json()), "objectId");
  if (!classId.empty()) {
    // She may have left, and not heard of it: the tile is still here, but her teacher sees members alone.
    const Json link = with("schoolname", school.code, "studentptr", textAt(session, "userObjectId"),
                           "classroomptr", classId);
    Reply member = co_await query(school.memberships, link, 1);
    if (!member.failed() && member.first().is_null())
      member = co_await createObject(school.memberships, link);
    if (member.failed()) co_return end(failure(member, notHandedIn));
  }

  Activity work{student, activity, classcode, "Submitted"};
  std::string status = co_await lookedUp(school.storage, folder, name);
  const Found found = foundWith(status, name, classcode, activity, versionOf(archive));
  if (found == Found::newVersion) {
    Arrivals arrivals;
    status = co_await fetchedWork(school.storage, folder, name, arrivals.folder);
    if (!s3::succeeded(status)) co_return end(storageFailure(status, notHandedIn));
    if (isAnswer(arrivals / "work", activity)) {
      work.status = "Teacher Feedback";
      work.etagvalue = s3::getEtagFromStatus(status);
      const bool isKept = isSignedIn(student) && takeStars(arrivals / "work", work);
      deliver("WorksChanged");
      co_return end(isKept ? "Your teacher has already answered what you handed in before. Read the answer, "
                             "and then hand in this work."
                           : listNotSaved());
    }
  }
  if (found == Found::nothingNew || found == Found::newVersion)
    status = co_await sent(school.storage, folder, name, archive, onlyOver(status));
  if (!s3::succeeded(status)) co_return end(storageFailure(status, notHandedIn));
  work.etagvalue = s3::getEtagFromStatus(status);
  const bool isOwn = textAt(session, "userrole") == "Student" && isSignedIn(student);
  if (isOwn && !note(work)) co_return end(listNotSaved());
  deliver("WorksChanged");
  end("You have submitted the activity successfully to teacher. Please close this My Activity page and open "
      "again to see the updated status.");
}

bool CloudClient::uploadCreatorProjectFile(const Json& userData, const std::string& name,
                                           const Path& localFile) {
  const School school(userData);
  if (canExchange(school, {name}) && !orderOf(name).empty()) {
    inside_->orderBook(userData, name, localFile);
    return true;
  }
  removeFile(localFile);
  return inside_->refuse(school.hasStorage() ? failure({}, bookNotOrdered) : orderNeedsSchool);
}

Chain CloudClient::Inside::orderBook(Json session, std::string name, Path archive) {
  const School school(session);
  const std::string folder = school.code + "/hscopy/" + textAt(session, "username") + "/";
  const std::string status = co_await sent(school.storage, folder, name, archive);
  removeFile(archive);
  const std::string book = name.substr(0, name.size() - std::string_view("_print.zip").size());
  bool isPlaced = s3::succeeded(status);
  if (isPlaced) isPlaced = co_await orderPlaced(unansweredOrder, session, name, folder, book);
  const std::string message = isPlaced ? thanks("your book") : storageFailure(status, bookNotOrdered);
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
    inside_->refuse(failed);
    return std::nullopt;
  }
  const std::string status =
      s3::downloadFile(school.storage, school.folder(classcode) + activity + "/", name, localFile);
  if (!s3::succeeded(status)) {
    stopProgressDialog(failed);
    return std::nullopt;
  }
  stopProgressDialog("You have successfully downloaded the activity.");
  return s3::getEtagFromStatus(status);
}

bool CloudClient::checkTeacherFeedbackForActivity(const Json& userData, const std::string& classcode,
                                                  const std::string& activity, const std::string& name,
                                                  const std::string& knownEtag) {
  if (!canExchange(School(userData), {classcode, activity, name, nameOf(name)}) || knownEtag.empty())
    return inside_->refuse(noFeedbackYet);
  receiveFeedback(userData, classcode, activity, name, knownEtag);
  return true;
}

static Chain lookAtWork(Json session, std::string classcode, std::string activity) {
  const School school(session);
  const std::string student = textAt(session, "username"), archive = student + ".zip";
  const std::string there =
      co_await lookedUp(school.storage, school.folder(classcode) + activity + "/", archive);
  if (!isSignedIn(student) || classCode != classcode) co_return;
  if (foundWith(there, archive, classcode, activity) == Found::newVersion)
    deliver("WorkFromElsewhere", {.value1 = activity});
}

void CloudClient::lookUpWork(const Json& userData, const std::string& classcode,
                             const std::string& activity) {
  if (canExchange(School(userData), {classcode, activity})) lookAtWork(userData, classcode, activity);
}

// ---- The teacher's side ----

bool CloudClient::checkClassActivity(const Json& userData, const std::string& classcode,
                                     const std::string& activity, const Json& known, bool isComplete) {
  if (canExchange(School(userData), {classcode, activity})) {
    collectWork(userData, classcode, activity, known, isComplete);
    return true;
  }
  if (inside_->generation.reportSilentEnds && checkClassActivityCallBack) checkClassActivityCallBack();
  return false;
}

bool CloudClient::uploadTeacherFeedbackForActivity(const Json& userData, const std::string& classcode,
                                                   const std::string& activity, const Json& files) {
  if (!canExchange(School(userData), {classcode, activity}) || !files.is_array() || files.empty())
    return inside_->refuse(failure({}, notAnswered));
  inside_->sendFeedback(userData, classcode, activity, files);
  return true;
}

// An answer replaces only the version that the teacher has read. Gives the storage's status.
static Awaited<std::string> answerSent(Json session, std::string classcode, std::string activity,
                                       std::string archive) {
  const School school(session);
  const std::string folder = school.folder(classcode) + activity + "/";
  const Path answer = documents / archive;
  std::string status = co_await lookedUp(school.storage, folder, archive);
  if (!isSignedIn(textAt(session, "username"))) co_return "";
  const Found found = foundWith(status, archive, classcode, activity, versionOf(answer));
  if (found == Found::newVersion) co_return overtakenStatus;
  if (found == Found::nothingNew)
    status = co_await sent(school.storage, folder, archive, answer, onlyOver(status));
  co_return status;
}

// Whom a teacher has chosen, by what became of the answer.
struct Answered {
  std::string yes, notGraded, overtaken;  // names
  bool isNoted = true;                    // in the teacher's list

  static void add(std::string& names, const std::string& name) {
    names += (names.empty() ? "" : ", ") + name;
  }
  std::string message() const {
    if (!isNoted) return listNotSaved();
    if (!overtaken.empty())
      return "There is a newer version of the activity of " + overtaken +
             ". Please close this Students Activity page and open it again.";
    if (!notGraded.empty())
      return "Your feedback has gone to " + yes + ". Not graded yet: " + notGraded + ".";
    return "You have successfully submitted feedback to students. Please close this Students Activity page "
           "and open again to see the updated status.";
  }
};

Chain CloudClient::Inside::sendFeedback(Json session, std::string classcode, std::string activity,
                                        Json files) {
  const std::string teacher = textAt(session, "username");
  std::vector<Copy> archives;
  for (auto& file : files)
    if (const std::string name = textAt(file, "studentactivityfile"); !name.empty())
      archives.push_back({name, documents / name});
  const ClassNow now = co_await classNow(session, classcode, notAnswered);
  if (now.state != ClassNow::open) {
    removeArchives(archives);
    co_return stopProgressDialog(now.message);
  }
  if (!archives.empty() && !orderOf(archives[0].name).empty())
    co_return void(
        orderCopies(unansweredOrder, session, classcode, activity, archives, "the students activities"));

  Answered answered;
  for (auto& file : files) {
    const std::string archive = textAt(file, "studentactivityfile"), name = textAt(file, "fullname"),
                      pupil = name.empty() ? nameOf(archive) : name;
    if (archive.empty()) {
      Answered::add(answered.notGraded, pupil);
      continue;
    }
    const std::string status = co_await answerSent(session, classcode, activity, archive);
    removeFile(documents / archive);
    if (!isSignedIn(teacher)) co_return stopProgressDialog("");
    // The pupil has handed in again meanwhile. That comes when the list is opened the next time.
    const bool isOvertaken = status == overtakenStatus;
    if (!isOvertaken && !s3::succeeded(status)) {
      removeArchives(archives);
      deliver("WorksChanged");
      co_return stopProgressDialog(storageFailure(status, notAnswered));
    }
    Answered::add(isOvertaken ? answered.overtaken : answered.yes, pupil);
    Activity work{nameOf(archive), activity, classcode, isOvertaken ? "Submitted" : "Teacher Feedback"};
    work.etagvalue = isOvertaken ? noEtag : s3::getEtagFromStatus(status);
    answered.isNoted &= note(work);
  }
  deliver("WorksChanged");
  stopProgressDialog(answered.message());
}

}  // namespace app
