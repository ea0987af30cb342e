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
  if (name.find("_print") != name.npos) return "For_Print";
  return name.find("_ebook") != name.npos ? "For_EBook" : "";
}

// Whether the school has a storage, and the names can stand in a path.
bool canExchange(const School& school, std::initializer_list<std::string> names) {
  return school.hasStorage() && std::ranges::all_of(names, isPathPart);
}

// A work's one archive is written by two devices in turn, and an answer may get lost, or a battery run out,
// before the row of a sending is written. So each looks first at what is there.

// The stored version, when it isn't the one that this device has sent or received last; else "". None: the
// storage hasn't answered.
std::optional<std::string> newVersion(const std::string& status, const std::string& archive,
                                      const std::string& activity) {
  if (!s3::succeeded(status) && status != "404") return std::nullopt;
  const std::string there = s3::succeeded(status) ? s3::getEtagFromStatus(status) : noEtag;
  const auto works = worksOn(activity);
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

const std::string activityFailed = "ERROR - Failed to send the activity to teacher. Please try again.",
                  feedbackFailed = "ERROR - Failed to send the feedback to student(s). Please try again.";
const std::string orderFailed = "ERROR - Failed to send the order for personalized copy. Please try again.",
                  bookOrderFailed =
                      "ERROR - Failed to send the order for your personalized hard-copy. Please try again.";
// A full storage says why itself, and trying again wouldn't help.
std::string notSent(std::string message, const std::string& status) {
  const std::string_view advice = "Please try again.";
  if (status.starts_with(s3::noRoomTag))
    message.replace(message.find(advice), advice.size(), status.substr(s3::noRoomTag.size()));
  return message;
}
std::string feedbackNotKept() { return "ERROR - Failed to keep the feedback. " + makeRoom(); }
std::string notAllKept() { return "ERROR - Not all activities could be saved. " + makeRoom(); }
std::string listNotSaved() { return "Your list could not be saved. " + makeRoom(); }
const std::string noFeedbackYet = "Your teacher has not sent the feedback on this activity yet.";
// Where there is no school, there is no storage for it.
const std::string orderNeedsSchool = "ERROR - Copies can only be ordered from a school account.",
                  activityNeedsSchool = "ERROR - Activities can only be sent from a school account.";

// "Thank you for submitting the activity for printing ..."
std::string thanks(const std::string& forWhat) {
  return "Thank you for submitting " + forWhat +
         " for printing to Tallowin Jubra N Grow Store. You can check the order status by clicking on Order "
         "Status button in the user information page.";
}

Chain orderCopy(Json& unanswered, Json session, std::string classcode, std::string activity, std::string name,
                Path archive) {
  const School school(session);
  const std::string folder = school.folder(classcode) + activity + "/hscopy/";
  const std::string status = co_await sent(school.storage, folder, name, archive);
  removeFile(archive);
  if (!s3::succeeded(status)) co_return stopProgressDialog(notSent(orderFailed, status));
  placeOrder(unanswered, session, name, folder, activity,
             [](bool placed) { stopProgressDialog(placed ? thanks("the activity") : orderFailed); });
}

// ---- An answer on a student's tablet, where another work may lie than the one that it is to ----

// The teacher may have corrected the pages. The answer says to which version it is, but for those of older
// apps.
bool isAnswerTo(const std::string& version, const Path& answer) {
  const Path note = answer / answeredVersion;
  return fileExists(note) && readFile(note) == version;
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

// Whether its teacher has deleted the class that is open here. Another one may have its code by now, with
// works of its own in the storage.
Awaited<bool> isClassClosed(const School& school) {
  return Awaited<bool>([classrooms = school.classrooms](auto done) {
    const std::string own = openClassId();
    if (own.empty()) return post([=] { done(false); });
    backend::query({classrooms, with("objectId", own), 1},
                   [done](const Reply& reply) { done(!reply.failed() && reply.first().is_null()); });
  });
}
const std::string classDeleted = "You have deleted this class on another device. Please delete it here, too.";

// The student gets the own work back, with the teacher's grade in it.
Chain receiveFeedback(Json session, std::string classcode, std::string activity, std::string archive,
                      std::string knownEtag) {
  const School school(session);
  const std::string student = nameOf(archive), folder = school.folder(classcode) + activity + "/";
  const bool isClosed = co_await isClassClosed(school);
  if (isClosed) {
    const bool isFree =
        userTable(ActivityTableName)
            .run("DELETE FROM " + ActivityTableName + thisWork, {activity, classcode, student});
    deliver("WorksChanged");
    co_return stopProgressDialog(
        isFree ? "Your teacher has closed this class. Your work is yours again: you can go on with it."
               : listNotSaved());
  }
  const std::string there = co_await lookedUp(school.storage, folder, archive);
  if (!s3::succeeded(there) && there != "404")
    co_return stopProgressDialog("ERROR - Failed to ask for the feedback. Please try again.");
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
  std::vector<Replacement> kept;
  if (fileExists(own / "arr.xml") && !isAnswerTo(knownEtag, answer) && pagesMark(own) != pagesMark(answer))
    kept = asOwnBook(own, activity, student, activity);
  const bool isKept =
      takeProject(answer, {student}, own, activity, kept) && userTable(ActivityTableName).runAll([&] {
        writeActivityToDatabase({.username = student,
                                 .activityfile = activity,
                                 .classcode = classcode,
                                 .status = "Teacher Feedback",
                                 .etagvalue = s3::getEtagFromStatus(status)});
        readGradeFeedBackFromActivityNWriteToDB(student, classcode, activity);
        return true;
      });
  if (!isKept) co_return stopProgressDialog(feedbackNotKept());
  deliver("WorksChanged");
  stopProgressDialog(kept.empty() ? "You have received teacher feedback for this activity. Please close this "
                                    "My Activity page and open "
                                    "it again."
                                  : "Your teacher has answered the work from your other tablet. The one from "
                                    "here is in \"Open Existing Book\".");
}

void tellNotCollected(
    const std::string& why = "ERROR - Failed to fetch all activities of your students. Please try again.") {
  toast->show(why, 5000ms);
  deliver("WorksNotFetched");
}

// The list may have been opened twice while this was on its way. By now the teacher may have graded it.
bool isHere(const Activity& version, const Path& copy) {
  return fileExists(copy / (version.username + ".xml")) &&
         !userTable(ActivityTableName)
              .rows("SELECT ID FROM " + ActivityTableName +
                        " WHERE activityfile = ? AND classcode = ? AND username = ? AND etagvalue = ?",
                    {version.activityfile, version.classcode, version.username, version.etagvalue})
              .empty();
}

// What the teacher has written about a version that the pupil has replaced since: "NA" when it has gone out.
std::string unsentFeedback(const Activity& work) {
  auto rows = userTable(ActivityTableName)
                  .rows("SELECT feedback FROM " + ActivityTableName + thisWork + " AND status = 'Submitted'",
                        {work.activityfile, work.classcode, work.username});
  return rows.empty() ? "NA" : rows[0]["feedback"];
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

// The teacher gets the students' work, one after another, each into a folder of its own inside of the
// activity.
Chain collectWork(Json session, std::string classcode, std::string activity, Json known, bool isComplete) {
  const School school(session);
  const std::string folder = school.folder(classcode) + activity + "/";
  const bool isClosed = co_await isClassClosed(school);
  if (isClosed) {
    tellNotCollected("ERROR - " + classDeleted);
    if (checkClassActivityCallBack) checkClassActivityCallBack();
    co_return;
  }
  Json objects = Json::array();
  std::string marker;
  do {  // a page has a hundred, and a class may be larger
    const std::optional<Json> page = co_await listed(school.storage, folder, marker);
    if (!page && !isComplete) tellNotCollected();
    const Json listing = page.value_or(Json());
    for (auto& object : valueAt(listing, "Contents")) objects.push_back(object);
    marker = textAt(listing, "NextMarker");
  } while (!marker.empty());
  for (auto& student : newWorks(objects, known)) {
    checkActivityProgress.text("Kindly wait - downloading the activity of user = " + student);
    Arrivals arrivals;
    const std::string status =
        co_await fetchedWork(school.storage, folder, student + ".zip", arrivals.folder);
    if (!s3::succeeded(status)) {
      status == fileNotWritten ? tellNotCollected(notAllKept()) : tellNotCollected();
      break;
    }
    if (!isSignedIn(textAt(session, "username"))) co_return;  // what follows is the teacher's own
    const std::string copy = textAt(session, "username") + "_" + classcode + "/" + activity + "/" + student;
    Activity work{.username = student,
                  .activityfile = activity,
                  .classcode = classcode,
                  .status = isAnswer(arrivals / "work", activity) ? "Teacher Feedback" : "Submitted",
                  .etagvalue = s3::getEtagFromStatus(status)};
    if (work.etagvalue != noEtag && isHere(work, documents / copy)) continue;
    // One archive that can't be read must not keep the others' work away.
    if (!folderExists(arrivals / "work")) continue;
    bool isKept = takeProject(arrivals / "work", {activity, student}, documents / copy, student);
    if (work.status == "Submitted") {  // the stars in it are those for an earlier version
      work.feedback = unsentFeedback(work);
    } else {
      const Json project = getGradeNFeedBackFromProject(copy, student);
      work.grade = textAt(project, "grade");
      work.feedback = textAt(project, "feedback");
    }
    isKept = isKept && noteWithGrade(work);
    if (!isKept) tellNotCollected(notAllKept());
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
      orderCopy(inside_->unansweredOrder, userData, classcode, activity, name, localFile);
    else
      inside_->sendWork(userData, classcode, activity, name, localFile);
    return true;
  }
  removeFile(localFile);
  return inside_->refuse(school.hasStorage() ? (isOrder ? orderFailed : activityFailed)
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
  const bool isClosed = co_await isClassClosed(school);
  if (isClosed)
    co_return end(
        "ERROR - Your teacher has closed this class. Please join your class again, and then hand in your "
        "work: it is still here.");
  if (const std::string own = openClassId(); !own.empty()) {
    // A leaving whose answer got lost has taken the membership alone: the tile is there, but the teacher
    // would not see the work.
    const Json link =
        with("schoolname", school.code, "studentptr", textAt(session, "userObjectId"), "classroomptr", own);
    Reply member = co_await query(school.memberships, link, 1);
    if (!member.failed() && member.first().is_null())
      member = co_await createObject(school.memberships, link);
    if (member.failed()) co_return end(failure(member, "Failed to send the activity to teacher."));
  }

  Activity work{.username = student, .activityfile = activity, .classcode = classcode, .status = "Submitted"};
  const std::string version = versionOf(archive), there = co_await lookedUp(school.storage, folder, name);
  const std::optional<std::string> news = newVersion(there, name, activity);
  if (!news) co_return end(activityFailed);
  if (*news == version) {  // it has arrived before, but nobody here knows of it
    work.etagvalue = version;
  } else {
    Arrivals arrivals;
    std::string status = there;
    if (!news->empty()) status = co_await fetchedWork(school.storage, folder, name, arrivals.folder);
    if (!news->empty() && !s3::succeeded(status)) co_return end(activityFailed);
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
    if (!s3::succeeded(status)) co_return end(notSent(activityFailed, status));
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
  return inside_->refuse(school.hasStorage() ? bookOrderFailed : orderNeedsSchool);
}

Chain CloudClient::Inside::orderBook(Json session, std::string name, Path archive) {
  const School school(session);
  const std::string folder = school.code + "/hscopy/" + textAt(session, "username") + "/";
  const std::string status = co_await sent(school.storage, folder, name, archive);
  removeFile(archive);
  auto tell = [status](bool placed) {
    const std::string message = placed ? thanks("your book") : notSent(bookOrderFailed, status);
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
    return inside_->refuse(feedbackFailed);
  inside_->sendFeedback(userData, classcode, activity, files);
  return true;
}

Chain CloudClient::Inside::sendFeedback(Json session, std::string classcode, std::string activity,
                                        Json files) {
  const School school(session);
  const bool isClosed = co_await isClassClosed(school);
  if (isClosed) {
    for (auto& file : files)
      if (file.contains("studentactivityfile")) removeFile(documents / textAt(file, "studentactivityfile"));
    co_return stopProgressDialog("ERROR - " + classDeleted);
  }

  std::string archive, folder, answered, ungraded, overtaken;
  auto add = [](std::string& names, const std::string& name) { names += (names.empty() ? "" : ", ") + name; };
  bool isNoted = true;
  auto noteAs = [&](const std::string& status, const std::string& etag) {
    isNoted &= note({.username = nameOf(archive),
                     .activityfile = activity,
                     .classcode = classcode,
                     .status = status,
                     .etagvalue = etag});
  };
  for (auto& file : files) {
    const std::string fullname = textAt(file, "fullname"),
                      pupil = fullname.empty() ? nameOf(textAt(file, "studentactivityfile")) : fullname;
    if (!file.contains("studentactivityfile")) {
      add(ungraded, pupil);
      continue;
    }
    archive = textAt(file, "studentactivityfile");
    const bool isOrder = !orderOf(archive).empty();
    folder = school.folder(classcode) + activity + (isOrder ? "/hscopy/" : "/");
    std::optional<std::string> news = "";
    std::string there, status;
    if (!isOrder) {
      there = co_await lookedUp(school.storage, folder, archive);
      news = newVersion(there, archive, activity);
    }
    if (!isSignedIn(textAt(session, "username"))) news.reset();  // the rows are somebody else's
    if (news && !news->empty() && *news != versionOf(documents / archive))
      status = overtakenStatus;
    else if (news)
      status = co_await sent(school.storage, folder, archive, documents / archive, onlyOver(there));
    removeFile(documents / archive);
    if (!isSignedIn(textAt(session, "username"))) co_return stopProgressDialog("");
    if (status == overtakenStatus) {  // the pupil's is fetched first
      add(overtaken, pupil);
      noteAs("Submitted", noEtag);
      continue;
    }
    if (!s3::succeeded(status)) {
      deliver("WorksChanged");
      co_return stopProgressDialog(notSent(isOrder ? orderFailed : feedbackFailed, status));
    }
    add(answered, pupil);
    if (textAt(session, "userrole") == "Teacher" && !isOrder)
      noteAs("Teacher Feedback", s3::getEtagFromStatus(status));
  }
  deliver("WorksChanged");
  if (!orderOf(archive).empty())
    placeOrder(unansweredOrder, session, archive, folder, activity, [](bool placed) {
      stopProgressDialog(placed ? thanks("the students activities") : orderFailed);
    });
  else if (!isNoted)
    stopProgressDialog(listNotSaved());
  else if (!overtaken.empty())
    stopProgressDialog("There is a newer version of the activity of " + overtaken +
                       ". Please close this Students Activity page and open it again.");
  else if (!ungraded.empty())
    stopProgressDialog("Your feedback has gone to " + answered + ". Not graded yet: " + ungraded + ".");
  else
    stopProgressDialog(
        "You have successfully submitted feedback to students. Please close this Students Activity page and "
        "open again to see the updated status.");
}

}  // namespace app
