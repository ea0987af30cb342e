// The exchange of activities. A student's work is one archive in the storage, "<activity>/<student>.zip",
// which everybody writes in turn: the student, maybe from two tablets, and the teacher. Its ETag tells each
// device that it is new, and the name of the book file in it whose it is: a work's is called like the
// activity, an answer's like the student. Archives called "..._print.zip" or "..._ebook.zip" are orders of
// printed or electronic copies.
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

// A work's one archive is written by two devices in turn, and an answer may get lost, or a battery run out,
// before the row of a sending is written. So each looks first at what is there.
//
// The stored version, when it isn't the one that this device has sent or received last; else "". None: the
// storage hasn't answered.
std::optional<std::string> newVersion(const std::string& status, const std::string& archive,
                                      const std::string& classcode, const std::string& activity) {
  if (!s3::succeeded(status) && status != "404") return std::nullopt;
  const std::string there = s3::succeeded(status) ? s3::getEtagFromStatus(status) : noEtag;
  const auto works = worksOn(activity, classcode);
  const bool isKnown = std::ranges::any_of(
      works, [&](auto& work) { return work.username == nameOf(archive) && work.etagvalue == there; });
  return isKnown || there == noEtag ? "" : there;
}

Awaited<std::optional<Json>> listed(s3::Bucket storage, std::string folder, std::string marker) {
  return Awaited<std::optional<Json>>([=](auto done) { s3::listDirectory(storage, folder, marker, done); });
}

// An archive of the storage, unpacked into "work" there. Gives the status of its download, or that there is
// no room for what it holds; one that can't be read whole leaves no such folder.
Chain fetchWork(s3::Bucket storage, std::string folder, std::string archive, Path into,
                std::function<void(std::string status)> done) {
  std::string status = co_await stored(storage, folder, archive, into / "work.zip");
  UnzipError error = archiveDamaged;
  if (s3::succeeded(status)) error = co_await unpacking(into / "work.zip", into / "work", projectLimits);
  if (error) removeTree(into / "work");
  if (error == diskFull) status = fileNotWritten;
  done(status);
}
Awaited<std::string> fetchedWork(s3::Bucket storage, std::string folder, std::string archive, Path into) {
  return Awaited<std::string>([=](auto done) { fetchWork(storage, folder, archive, into, done); });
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

const std::string thisWork = " WHERE activityfile = ? AND classcode = ? AND username = ?";

// An order is placed when the service has noted it, not when its archive has arrived.
Chain placeOrder(Json& unanswered, Json session, std::string archive, std::string folder,
                 std::string activity, std::function<void(bool placed)> tell) {
  const Json order = with("username", textAt(session, "username"), "reqtype", orderOf(archive), "requrl",
                          folder, "status", "NewRequest", "paymentid", "TBD", "activityname", activity);
  Reply known;
  if (order == unanswered) known = co_await query("Sales", order, 1);
  if (known.failed()) co_return tell(false);
  if (known.first().is_null()) known = co_await createObject("Sales", order);
  unanswered = known.timedOut() ? order : Json();
  tell(!known.failed());
}

const std::string notHandedIn = "Failed to send the activity to teacher.",
                  notAsked = "Failed to ask for the feedback.",
                  notAnswered = "Failed to send the feedback to student(s).",
                  notOrdered = "Failed to send the order for personalized copy.",
                  bookNotOrdered = "Failed to send the order for your personalized hard-copy.";
std::string feedbackNotKept() { return "ERROR - Failed to keep the feedback. " + makeRoom(); }
std::string notAllKept() { return "ERROR - Not all activities could be saved. " + makeRoom(); }
std::string listNotSaved() { return "Your list could not be saved. " + makeRoom(); }
const std::string noFeedbackYet = "Your teacher has not sent the feedback on this activity yet.",
                  notThereAnyMore =
                      "What you have handed in is not there any more. Please hand in this activity again.";
// Where there is no school, there is no storage for it.
const std::string orderNeedsSchool = "ERROR - Copies can only be ordered from a school account.",
                  activityNeedsSchool = "ERROR - Activities can only be sent from a school account.";

// "Thank you for submitting the activity for printing ..."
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
  placeOrder(unanswered, session, copies.back().name, folder, activity, [forWhat](bool placed) {
    stopProgressDialog(placed ? thanks(forWhat) : failure({}, notOrdered));
  });
}

// Whether the student has made nothing here: what lies here are the pages of the course. The list may have
// got lost, but a work that was edited or answered tells by itself.
bool isOfCourse(const std::string& student, const std::string& classcode, const std::string& activity) {
  const Json work = getGradeNFeedBackFromProject(student + "_" + classcode + "/" + activity, activity);
  return worksOn(activity, classcode).empty() && !isTrue(work, "isPublished") &&
         textAt(work, "feedback") == "NA";
}

// A student's own. Nobody wants the pages of the course in place of what lies there from another tablet.
Chain orderOwnCopy(Json& unanswered, Json session, std::string classcode, std::string activity, Copy copy) {
  const School school(session);
  const std::string student = textAt(session, "username"), folder = school.folder(classcode) + activity + "/",
                    ownPages = pagesMark(documents / (student + "_" + classcode + "/" + activity));
  std::vector<std::string> others;
  if (isOfCourse(student, classcode, activity)) others = {student + ".zip", "hscopy/" + copy.name};
  for (auto& other : others) {
    Arrivals arrivals;
    const std::string there = co_await fetchedWork(school.storage, folder, other, arrivals.folder);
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

// ---- An answer on a student's tablet, where another work may lie than the one that it is to ----

// Whose work an answer replaces on this tablet. It says to which version it is, but for those of older apps;
// and the teacher may have corrected the pages. `known`: the pupil has read it, and has gone on since.
enum class Answers { thisWork, anotherOne, notKnown, known };
std::string answeredIn(const Path& folder) {
  const Path note = folder / answeredVersion;
  return fileExists(note) ? readFile(note).value_or("") : "";
}
Answers whatItAnswers(const Path& answer, const std::string& mark, const Path& own,
                      const std::string& version) {
  if (!fileExists(own / "arr.xml") || pagesMark(own) == pagesMark(answer)) return Answers::thisWork;
  if (version == noEtag) {  // handed in elsewhere, and perhaps not begun here
    const Json work = getGradeNFeedBackFromProject(own.name, getLastPart(own.name, '/'));
    return isTrue(work, "isPublished") ? Answers::notKnown : Answers::thisWork;
  }
  if (mark != noEtag && answeredIn(own) == mark) return Answers::known;
  const std::string answered = answeredIn(answer);
  if (answered.empty()) return Answers::notKnown;
  return answered == version ? Answers::thisWork : Answers::anotherOne;
}
std::string received(Answers answers) {
  if (answers == Answers::thisWork)
    return "You have received teacher feedback for this activity. Please close this My Activity page and "
           "open it again.";
  return (answers == Answers::anotherOne ? "Your teacher has answered another version of this work."s
                                         : "You have received teacher feedback for this activity."s) +
         " Your work as it was here is in \"Open Existing Book\".";
}

// The stars and the sentence of an answer come into the list and into the book; its pages stay.
bool takeStars(const Path& answer, Activity work) {
  const std::string file =
      work.username + "_" + work.classcode + "/" + work.activityfile + "/" + work.activityfile + ".xml";
  const auto answered = creator::loadXml(answer.name + "/" + work.username + ".xml", answer.base);
  const auto given = answered ? bookDetails(*answered) : std::map<std::string, std::string>();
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

// ---- The class of a work ----

std::string openClassId() { return textAt(course::openClass().value_or(Json()), "objectId"); }

// The services have gone back to a backup from before it was handed in. It is the pupil's own again.
void giveBack(bool isNoted) {
  deliver("WorksChanged");
  stopProgressDialog(isNoted ? notThereAnyMore : listNotSaved());
}

// The student gets the own work back, with the teacher's grade in it.
Chain receiveFeedback(Json session, std::string classcode, std::string activity, std::string archive,
                      std::string knownEtag) {
  const School school(session);
  const std::string student = nameOf(archive), folder = school.folder(classcode) + activity + "/";
  const ClassNow now = co_await classNow(session, classcode, notAsked);
  if (now.state != ClassNow::open) co_return stopProgressDialog(now.message);
  const std::string there = co_await lookedUp(school.storage, folder, archive);
  if (!s3::succeeded(there) && there != "404") co_return stopProgressDialog(storageFailure(there, notAsked));
  if (there == "404" && isSignedIn(student))
    co_return giveBack(userTable(ActivityTableName)
                           .run("DELETE FROM " + ActivityTableName + thisWork + " AND status = 'Submitted'",
                                {activity, classcode, student}));
  if (!s3::succeeded(there) || s3::getEtagFromStatus(there) == knownEtag)
    co_return stopProgressDialog(noFeedbackYet);
  Arrivals arrivals;
  const Path answer = arrivals / "work",
             own = documents / (textAt(session, "username") + "_" + classcode + "/" + activity);
  const std::string status = co_await fetchedWork(school.storage, folder, archive, arrivals.folder);
  if (!folderExists(answer))
    co_return stopProgressDialog(status == fileNotWritten
                                     ? feedbackNotKept()
                                     : "ERROR - Failed to download the activity. Please try again.");
  if (!isAnswer(answer, activity)) co_return stopProgressDialog(noFeedbackYet);
  if (!isSignedIn(student)) co_return stopProgressDialog("");  // what follows is the student's own
  const std::string mark = s3::getEtagFromStatus(status);
  const Answers answers = whatItAnswers(answer, mark, own, knownEtag);
  if (answers == Answers::known)
    co_return giveBack(note({.username = student,
                             .activityfile = activity,
                             .classcode = classcode,
                             .status = "Teacher Feedback",
                             .etagvalue = mark}));
  std::vector<Replacement> kept;
  if (answers != Answers::thisWork) kept = asOwnBook(own, activity, student, activity);
  kept.push_back({.file = own / answeredVersion, .bytes = mark});
  const bool isKept =
      takeProject(answer, {student}, own, activity, kept) && userTable(ActivityTableName).runAll([&] {
        writeActivityToDatabase({.username = student,
                                 .activityfile = activity,
                                 .classcode = classcode,
                                 .status = "Teacher Feedback",
                                 .etagvalue = mark});
        readGradeFeedBackFromActivityNWriteToDB(student, classcode, activity);
        return true;
      });
  if (!isKept) co_return stopProgressDialog(feedbackNotKept());
  deliver("WorksChanged");
  stopProgressDialog(received(answers));
}

// ---- What a teacher gets ----

void tellNotCollected(const std::string& why) {  // "": nothing to tell the teacher
  if (!why.empty()) toast->show(why, 5000ms);
  deliver("WorksNotFetched");
}
const std::string notCollected = "Failed to fetch all activities of your students.";

// The list may have been opened twice while this was on its way. By now the teacher may have graded it.
bool isHere(const Activity& version, const Path& copy) {
  return fileExists(copy / (version.username + ".xml")) &&
         !userTable(ActivityTableName)
              .rows("SELECT ID FROM " + ActivityTableName +
                        " WHERE activityfile = ? AND classcode = ? AND username = ? AND etagvalue = ?",
                    {version.activityfile, version.classcode, version.username, version.etagvalue})
              .empty();
}

// Whether no answer has ever reached the pupil whose work has come.
bool isUnanswered(const Path& arrived, const std::string& activity) {
  const auto book = creator::loadXml(arrived.name + "/" + activity + ".xml", arrived.base);
  const auto details = book ? bookDetails(*book) : std::map<std::string, std::string>();
  return details.contains("feedback") && details.at("feedback") == "NA";
}

// What the teacher has written about the copy that is here, and the pupil has not got. A class that was
// opened anew knows none of it, but the copy does; and services that went back to a backup have lost what was
// sent.
Activity unread(Activity work, const Json& copy, const Path& arrived) {
  const auto rows = userTable(ActivityTableName)
                        .rows("SELECT status, grade, feedback FROM " + ActivityTableName + thisWork,
                              {work.activityfile, work.classcode, work.username});
  if (rows.empty() && !isTrue(copy, "isPublished")) {
    work.grade = textAt(copy, "grade");
    work.feedback = textAt(copy, "feedback");
  } else if (!rows.empty() && (rows[0]["status"] == "Submitted" ||
                               (work.status == "Submitted" && isUnanswered(arrived, work.activityfile)))) {
    work.grade = rows[0]["grade"];
    work.feedback = rows[0]["feedback"];
  }
  return work;
}

std::string fullNameOf(const std::string& username) {
  for (auto& student : studentsOfSchool.value_or(Json::array()))
    if (textAt(student, "username") == username && !textAt(student, "fullname").empty())
      return textAt(student, "fullname");
  return username;
}

// Takes the place of the copy that is here. False: the disk is full.
bool take(const Path& arrived, Activity work, const std::string& copy) {
  const Json before = getGradeNFeedBackFromProject(copy, work.username);
  const Activity written = unread(work, before, arrived);
  if (work.status == "Submitted") {
    // The same pages once more: what the teacher has given is for them.
    const bool isAnswered = written.feedback != "NA" && !isTrue(before, "isPublished");
    if (isAnswered && pagesMark(documents / copy) == pagesMark(arrived)) return noteWithGrade(written);
    work.feedback = written.feedback;  // the stars were for other pages
  }
  if (!takeProject(arrived, {work.activityfile, work.username}, documents / copy, work.username))
    return false;
  if (work.status == "Teacher Feedback") {
    const Json answer = getGradeNFeedBackFromProject(copy, work.username);
    work.grade = textAt(answer, "grade");
    work.feedback = textAt(answer, "feedback");
    if (written.feedback != "NA" && written.feedback != work.feedback)
      toast->showToo(
          "You have answered " + fullNameOf(work.username) +
              " on another device. What you have written here has not been sent: " + written.feedback,
          8000ms);
  }
  return noteWithGrade(work);
}

// In the teacher's hands right now. What is new comes when the list is opened the next time.
bool isOpen(const std::string& copy) {
  return currentScreen().starts_with("creator.") && toplevelPath + folderName == copy;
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

// Where the network is slow, a list is closed and opened again before all is there. Only the newest one is
// waited for: what an earlier one has not brought yet, it brings as well.
int collections = 0;

// The teacher gets the students' work, one after another, each into a folder of its own inside of the
// activity.
Chain collectWork(Json session, std::string classcode, std::string activity, Json known, bool isComplete) {
  const School school(session);
  const std::string folder = school.folder(classcode) + activity + "/";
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
    if (!isSignedIn(textAt(session, "username"))) break;  // what follows is the teacher's own
    const std::string copy = textAt(session, "username") + "_" + classcode + "/" + activity + "/" + student;
    const Activity work{.username = student,
                        .activityfile = activity,
                        .classcode = classcode,
                        .status = isAnswer(arrivals / "work", activity) ? "Teacher Feedback" : "Submitted",
                        .etagvalue = s3::getEtagFromStatus(status)};
    if (isOpen(copy) || (work.etagvalue != noEtag && isHere(work, documents / copy))) continue;
    // One archive that can't be read must not keep the others' work away.
    if (!folderExists(arrivals / "work")) continue;
    if (!take(arrivals / "work", work, copy)) tellNotCollected(notAllKept());
    if (auto objectId = getStudentObjIdFromListOfStudentsInSchool(student))
      checkifThisUserDataIsAvailable(*objectId, classcode);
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
  if (const std::string own = openClassId(); !own.empty()) {
    // A leaving whose answer got lost has taken the membership alone: the tile is there, but the teacher
    // would not see the work.
    const Json link =
        with("schoolname", school.code, "studentptr", textAt(session, "userObjectId"), "classroomptr", own);
    Reply member = co_await query(school.memberships, link, 1);
    if (!member.failed() && member.first().is_null())
      member = co_await createObject(school.memberships, link);
    if (member.failed()) co_return end(failure(member, notHandedIn));
  }

  Activity work{.username = student, .activityfile = activity, .classcode = classcode, .status = "Submitted"};
  const std::string version = versionOf(archive), there = co_await lookedUp(school.storage, folder, name);
  const std::optional<std::string> news = newVersion(there, name, classcode, activity);
  if (!news) co_return end(storageFailure(there, notHandedIn));
  if (*news == version) {  // it has arrived before, but nobody here knows of it
    work.etagvalue = version;
  } else {
    Arrivals arrivals;
    std::string status = there;
    if (!news->empty()) status = co_await fetchedWork(school.storage, folder, name, arrivals.folder);
    if (!news->empty() && !s3::succeeded(status)) co_return end(storageFailure(status, notHandedIn));
    if (isAnswer(arrivals / "work", activity)) {
      work.status = "Teacher Feedback";
      work.etagvalue = s3::getEtagFromStatus(status);
      const bool isKept = isSignedIn(student) && takeStars(arrivals / "work", work);
      deliver("WorksChanged");
      co_return end(isKept ? "Your teacher has already answered what you handed in before. Read the answer, "
                             "and then hand in this work."
                           : listNotSaved());
    }
    status = co_await sent(school.storage, folder, name, archive, onlyOver(status));
    if (!s3::succeeded(status)) co_return end(storageFailure(status, notHandedIn));
    work.etagvalue = s3::getEtagFromStatus(status);
  }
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
  auto tell = [status](bool placed) {
    const std::string message = placed ? thanks("your book") : storageFailure(status, bookNotOrdered);
    toast->show(message, placed ? 5000ms : 3000ms);
    stopProgressDialog(message);
  };
  if (!s3::succeeded(status)) co_return tell(false);
  const std::size_t ending = std::string_view("_print.zip").size();
  placeOrder(unansweredOrder, session, name, folder, name.substr(0, name.size() - ending), tell);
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
  if (!newVersion(there, archive, classcode, activity).value_or("").empty())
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

// An answer goes only over the version that the teacher has read. Gives the storage's status.
static Chain sendAnswer(Json session, std::string classcode, std::string activity, std::string archive,
                        std::function<void(std::string status)> done) {
  const School school(session);
  const std::string folder = school.folder(classcode) + activity + "/";
  const Path answer = documents / archive;
  std::string status = co_await lookedUp(school.storage, folder, archive);
  if (!isSignedIn(textAt(session, "username"))) co_return done("");  // the rows are somebody else's
  const std::optional<std::string> news = newVersion(status, archive, classcode, activity);
  const bool hasArrived = news && *news == versionOf(answer);  // but the storage's word got lost
  if (news && !news->empty() && !hasArrived) status = overtakenStatus;
  if (news && news->empty())
    status = co_await sent(school.storage, folder, archive, answer, onlyOver(status));
  done(status);
}
static Awaited<std::string> answerSent(Json session, std::string classcode, std::string activity,
                                       std::string archive) {
  return Awaited<std::string>([=](auto done) { sendAnswer(session, classcode, activity, archive, done); });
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
    const bool isOvertaken = status == overtakenStatus;  // the pupil's is fetched first
    if (!isOvertaken && !s3::succeeded(status)) {
      removeArchives(archives);
      deliver("WorksChanged");
      co_return stopProgressDialog(storageFailure(status, notAnswered));
    }
    Answered::add(isOvertaken ? answered.overtaken : answered.yes, pupil);
    answered.isNoted &= note({.username = nameOf(archive),
                              .activityfile = activity,
                              .classcode = classcode,
                              .status = isOvertaken ? "Submitted" : "Teacher Feedback",
                              .etagvalue = isOvertaken ? noEtag : s3::getEtagFromStatus(status)});
  }
  deliver("WorksChanged");
  stopProgressDialog(answered.message());
}

}  // namespace app
