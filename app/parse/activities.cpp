// The exchange of activities. A student's work is one archive in the storage, "<activity>/<student>.zip": the
// student puts it there, the teacher sends it back under the same name, and its ETag tells each side of the
// other's news. Archives called "..._print.zip" or "..._ebook.zip" are orders of printed or electronic
// copies.
#include <algorithm>

#include "app/course/grading.h"
#include "app/course/pack.h"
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

const std::string noEtag = "noetagvalue";  // of a version whose mark nobody knows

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
std::string versionOf(const Path& archive) { return hex(md5(readFile(archive).value_or(""))); }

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

Awaited<std::string> lookedUp(s3::Bucket storage, std::string folder, std::string archive) {
  return Awaited<std::string>([=](auto done) { s3::getETagValue(storage, folder, archive, done); });
}
Awaited<std::optional<Json>> listed(s3::Bucket storage, std::string folder) {
  return Awaited<std::optional<Json>>([=](auto done) { s3::listDirectory(storage, folder, done); });
}

// Whether a pupil has sent this very version before, and something new has come there since: itself, or the
// teacher's answer. Else notes that it goes now, and what was new there.
bool hasArrived(const Path& lastSent, const std::string& version, const std::string& news) {
  const std::string note = version + " " + news,
                    last = fileExists(lastSent) ? readFile(lastSent).value_or("") : "";
  if (!news.empty() && last.starts_with(version) && last != note) return true;
  if (last != note && !writeFile(lastSent, note)) print("It isn't noted what is handed in");
  return false;
}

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

// The student gets the own work back, with the teacher's grade in it.
Chain receiveFeedback(Json session, std::string classcode, std::string activity, std::string archive,
                      std::string knownEtag) {
  const School school(session);
  const std::string student = nameOf(archive), folder = school.folder(classcode) + activity + "/";
  const std::string there = co_await lookedUp(school.storage, folder, archive);
  if (!s3::succeeded(there) && there != "404")
    co_return stopProgressDialog("ERROR - Failed to ask for the feedback. Please try again.");
  if (!s3::succeeded(there) || s3::getEtagFromStatus(there) == knownEtag)
    co_return stopProgressDialog(noFeedbackYet);
  Arrivals arrivals;
  std::string status = co_await stored(school.storage, folder, archive, arrivals / "work.zip");
  bool isThere = s3::succeeded(status);
  if (isThere) isThere = co_await unpacked(arrivals / "work.zip", arrivals / "work", projectLimits);
  const Path own = documents / (textAt(session, "username") + "_" + classcode + "/" + activity);
  if (!isThere || !takeProject(arrivals / "work", {student, activity}, own, activity))
    co_return stopProgressDialog("ERROR - Failed to download the activity. Please try again.");
  const bool isNoted = userTable(ActivityTableName).runAll([&] {
    writeActivityToDatabase({.username = student,
                             .activityfile = activity,
                             .classcode = classcode,
                             .status = "Teacher Feedback",
                             .etagvalue = s3::getEtagFromStatus(status)});
    readGradeFeedBackFromActivityNWriteToDB(student, classcode, activity);
    return true;
  });
  if (!isNoted) co_return stopProgressDialog("ERROR - Failed to keep the feedback. " + makeRoom());
  deliver("WorksChanged");
  stopProgressDialog(
      "You have received teacher feedback for this activity. Please close this My Activity page and open it "
      "again.");
}

void tellNotCollected() {
  toast->show("ERROR - Failed to fetch all activities of your students. Please try again.", 5000ms);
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

// The works of a listing that the teacher doesn't have in this version.
std::vector<std::string> newWorks(const Json& listing, const Json& known) {
  std::vector<std::string> students;
  for (auto& object : valueAt(listing, "Contents")) {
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
Chain collectWork(Json session, std::string classcode, std::string activity, Json known) {
  const School school(session);
  const std::string folder = school.folder(classcode) + activity + "/";
  const std::optional<Json> listing = co_await listed(school.storage, folder);
  if (!listing) tellNotCollected();
  for (auto& student : newWorks(listing.value_or(Json()), known)) {
    checkActivityProgress.text("Kindly wait - downloading the activity of user = " + student);
    Arrivals arrivals;
    std::string status = co_await stored(school.storage, folder, student + ".zip", arrivals / "work.zip");
    if (!s3::succeeded(status)) {
      tellNotCollected();
      break;
    }
    bool isWhole = co_await unpacked(arrivals / "work.zip", arrivals / "work", projectLimits);
    if (!isSignedIn(textAt(session, "username"))) co_return;  // what follows is the teacher's own
    const std::string copy = textAt(session, "username") + "_" + classcode + "/" + activity + "/" + student;
    Activity work{.username = student,
                  .activityfile = activity,
                  .classcode = classcode,
                  .etagvalue = s3::getEtagFromStatus(status)};
    if (work.etagvalue != noEtag && isHere(work, documents / copy)) continue;
    if (!isWhole || !takeProject(arrivals / "work", {activity, student}, documents / copy, student))
      continue;  // one archive that can't be read must not keep the others' work away

    Json project = getGradeNFeedBackFromProject(copy, student);
    const bool isGraded = textAt(project, "grade") != "NA" && !isTrue(project, "isPublished");
    work.status = isGraded ? "Teacher Feedback" : "Submitted";
    writeActivityToDatabase(work);
    // Stars for an earlier version could go back with this one, which nobody has read.
    if (!isGraded) project["grade"] = project["feedback"] = "NA";
    writeGrade(activity, classcode, student, textAt(project, "grade"), textAt(project, "feedback"));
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
  if (canExchange(school, {classcode, activity, name})) {
    inside_->sendWork(userData, classcode, activity, name, localFile);
    return true;
  }
  const bool isOrder = !orderOf(name).empty();
  removeFile(localFile);
  return inside_->refuse(school.hasStorage() ? (isOrder ? orderFailed : activityFailed)
                                             : (isOrder ? orderNeedsSchool : activityNeedsSchool));
}

Chain CloudClient::Inside::sendWork(Json session, std::string classcode, std::string activity,
                                    std::string name, Path archive) {
  const School school(session);
  const std::string student = textAt(session, "username");
  const bool isOrder = !orderOf(name).empty();
  const std::string folder = school.folder(classcode) + activity + (isOrder ? "/hscopy/" : "/");
  const Path lastSent = documents / (student + "_" + classcode + "/" + activity + "/sent.txt");
  const std::string version = versionOf(archive);
  // Where a class was deleted nobody would read it, even if another one has its code now.
  const std::string own = textAt(course::openClass().value_or(Json()), "objectId");
  if (!own.empty() && !isOrder) {
    Reply classroom = co_await query(school.classrooms, with("objectId", own), 1);
    if (!classroom.failed() && classroom.first().is_null()) {
      removeFile(archive);
      co_return stopProgressDialog(
          "ERROR - Your teacher has closed this class. Please join your class again, and then hand in your "
          "work: it is still here.");
    }
  }
  std::optional<std::string> news = "";
  if (!isOrder) {
    const std::string there = co_await lookedUp(school.storage, folder, name);
    news = newVersion(there, name, activity);
  }
  std::string etag;
  if (news && !isOrder && hasArrived(lastSent, version, *news)) {
    etag = version;
  } else if (news) {
    const std::string status = co_await sent(school.storage, folder, name, archive);
    if (s3::succeeded(status)) etag = s3::getEtagFromStatus(status);
  }
  removeFile(archive);
  if (etag.empty()) co_return stopProgressDialog(isOrder ? orderFailed : activityFailed);
  if (isOrder) {
    placeOrder(unansweredOrder, session, name, folder, activity,
               [](bool placed) { stopProgressDialog(placed ? thanks("the activity") : orderFailed); });
    co_return;
  }
  if (textAt(session, "userrole") == "Student" && isSignedIn(student))
    writeActivityToDatabase({.username = student,
                             .activityfile = activity,
                             .classcode = classcode,
                             .status = "Submitted",
                             .etagvalue = etag});
  deliver("WorksChanged");
  stopProgressDialog(
      "You have submitted the activity successfully to teacher. Please close this My Activity page and open "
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
  auto tell = [](bool placed) {
    const std::string message = placed ? thanks("your book") : bookOrderFailed;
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
                                     const std::string& activity, const Json& known) {
  if (canExchange(School(userData), {classcode, activity})) {
    collectWork(userData, classcode, activity, known);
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
  std::string archive, folder, overtaken;
  auto note = [&](const std::string& status, const std::string& etag) {
    writeActivityToDatabase({.username = nameOf(archive),
                             .activityfile = activity,
                             .classcode = classcode,
                             .status = status,
                             .etagvalue = etag});
  };
  for (auto& file : files) {
    archive = textAt(file, "studentactivityfile");
    const bool isOrder = !orderOf(archive).empty();
    folder = school.folder(classcode) + activity + (isOrder ? "/hscopy/" : "/");
    std::optional<std::string> news = "";
    if (!isOrder) {
      const std::string there = co_await lookedUp(school.storage, folder, archive);
      news = newVersion(there, archive, activity);
    }
    if (!isSignedIn(textAt(session, "username"))) news.reset();               // the rows are somebody else's
    if (news && !news->empty() && *news != versionOf(documents / archive)) {  // the pupil's is fetched first
      removeFile(documents / archive);
      overtaken += (overtaken.empty() ? "" : ", ") + nameOf(archive);
      note("Submitted", noEtag);
      continue;
    }
    std::string status;
    if (news) status = co_await sent(school.storage, folder, archive, documents / archive);
    removeFile(documents / archive);
    if (!isSignedIn(textAt(session, "username"))) co_return stopProgressDialog("");
    if (!s3::succeeded(status)) {
      deliver("WorksChanged");
      co_return stopProgressDialog(isOrder ? orderFailed : feedbackFailed);
    }
    if (textAt(session, "userrole") == "Teacher" && !isOrder)
      note("Teacher Feedback", s3::getEtagFromStatus(status));
  }
  deliver("WorksChanged");
  if (!orderOf(archive).empty())
    placeOrder(unansweredOrder, session, archive, folder, activity, [](bool placed) {
      stopProgressDialog(placed ? thanks("the students activities") : orderFailed);
    });
  else if (!overtaken.empty())
    stopProgressDialog("There is a newer version of the activity of " + overtaken +
                       ". Please close this Students Activity page and open it again.");
  else
    stopProgressDialog(
        "You have successfully submitted feedback to students. Please close this Students Activity page and "
        "open again to see the updated status.");
}

}  // namespace app
