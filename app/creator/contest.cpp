#include "app/creator/contest.h"

#include "app/controls/overlay.h"
#include "app/creator/books.h"
#include "app/main.h"
#include "app/parse/incoming.h"
#include "app/parse/tasks.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::creator {

using namespace cloud;

namespace {

// The data of a contest. Files in the services' contest folder (`base()`) have URLs relative to this folder.
// "none" stands for a missing value.
struct Contest {
  std::string endDate, compimgUrl, compbookUrl, resultimgUrl, resultwebUrl;
};
constexpr std::pair<const char*, std::string Contest::*> fields[]{{"endDate", &Contest::endDate},
                                                                  {"compimgUrl", &Contest::compimgUrl},
                                                                  {"compbookUrl", &Contest::compbookUrl},
                                                                  {"resultimgUrl", &Contest::resultimgUrl},
                                                                  {"resultwebUrl", &Contest::resultwebUrl}};

Overlay posterView, websiteView;
bool isQuerying = false;

bool hasValue(const std::string& text) { return !text.empty() && text != "none"; }

std::string base() { return setting("webAddress") + "/VYPCompete/"; }
std::string absoluteUrl(const std::string& address) {
  return isWebAddress(address) ? address : base() + address;
}

void save(const Json& record) {
  std::vector<Value> values{textAt(record, "startDate")};
  for (auto& [name, field] : fields) {
    std::string text = textAt(record, name);
    if (text.starts_with(base())) text.erase(0, base().size());
    values.push_back(text.empty() ? "none" : text);
  }
  StorymintGlobalDb.runTransaction([&] {
    return StorymintGlobalDb.run("DELETE FROM competition") &&
           StorymintGlobalDb.run(
               "INSERT INTO competition (ID, startDate, endDate, compimgUrl, compbookUrl, resultimgUrl, "
               "resultwebUrl) VALUES (1, ?, ?, ?, ?, ?, ?)",
               values);
  });
}

std::optional<Contest> storedContest() {
  auto rows = StorymintGlobalDb.rows("SELECT * FROM competition WHERE ID = 1");
  if (rows.empty()) return std::nullopt;
  Contest contest;
  for (auto& [name, field] : fields) contest.*field = rows.front()[name];
  return contest;
}

void showSheet(const Path& picture) {
  posterView.open(picture);
  posterView.closeButton("creator/close.png", 5, 5);
}

// Downloads a poster and shows it. `touched` is called when the poster is touched.
void showPoster(const std::string& address, std::function<void()> touched) {
  showSheet("creator/load_img.png");
  const Path file = caches / "contest.png";
  http({.url = absoluteUrl(address), .into = file},
       [=, view = posterView.group()](const HttpResponse& response) {
         if (!view.exists()) return;  // closed in the meantime
         posterView.remove();
         if (!response.ok())
           return toast->show(downloadErrorText(response, "Network Error. Check your internet connection."),
                              3000ms);
         const Object poster = posterView.openPoster(file);
         if (!poster.exists())
           return toast->show("Failed to fetch the contest data. Please retry after sometime...", 3000ms);
         if (touched) ignoreAccidentalTaps(poster).onPress(touched);
       });
}

// Downloads the template book into the child's own projects.
DetachedTask fetchTemplate(std::string address, std::string user) {
  const auto failed =
      "Error: Network error - Failed to download the book template. Please retry after sometime...";
  std::string name = address.substr(address.rfind('/') + 1);
  name = name.substr(0, name.rfind(".zip"));
  if (!isPathPart(name)) co_return toast->show(failed, 3000ms);
  TemporaryFolder arrivals;
  const HttpResponse response = co_await httpDownload(address, arrivals / "template.zip");
  if (!response.ok()) co_return toast->show(downloadErrorText(response, failed), 3000ms);
  const UnzipError error =
      co_await unpackArchive(arrivals / "template.zip", arrivals / "book", projectLimits);
  const Path projects = documents / ("Project/" + user), unpackedBook = arrivals / ("book/" + name);
  if (folderExists(projects / name)) co_return;  // it was requested twice
  if (error || !fileExists(unpackedBook / "arr.xml")) co_return toast->show(failed, 3000ms);
  if (!makeFolder(projects) || !installProject(unpackedBook, {name}, arrivals / "project", name) ||
      !renamePath(arrivals / "project", projects / name))
    co_return toast->show("The template could not be saved. " + freeSpaceHint(), 5000ms);
  toast->show("Template downloaded. Please open the file, edit and publish before the competition ends.",
              5000ms);
}

void touchPoster(const Contest& contest) {
  const std::string address = absoluteUrl(contest.compbookUrl);
  if (isCompetitionTemplatePresent(address))
    return toast->show(
        "You have already downloaded the template file. Please open the file, edit and publish before the "
        "competition ends on ... " +
            contest.endDate.substr(0, 10),
        6000ms);
  toast->show("The template is being downloaded. Please wait ...", 3000ms);
  posterView.remove();
  fetchTemplate(address, user().name());
}

void show(const std::optional<Contest>& contest) {
  const bool isOver = contest && hasDateTimePassed(contest->endDate);
  if (contest && hasValue(contest->endDate) && !isOver && hasValue(contest->compimgUrl) &&
      hasValue(contest->compbookUrl))
    return showPoster(contest->compimgUrl, [contest] { touchPoster(*contest); });
  if (contest && isOver && hasValue(contest->resultimgUrl)) {
    if (!hasValue(contest->resultwebUrl)) return showPoster(contest->resultimgUrl, nullptr);
    return showPoster(contest->resultimgUrl, [contest] { webDisplay(absoluteUrl(contest->resultwebUrl)); });
  }
  showSheet("creator/no_competition.png");
}

}  // namespace

void showContest() {
  if (isQuerying) return;
  toast->show("Connecting ...", 3000ms);
  if (isContestKnown) return show(storedContest());
  isQuerying = true;
  backend::query({"Competition", {{"isActive", true}, {"appname", "com.tallowin.MintChildrenBook"}}},
                 [](const Reply& reply) {
                   isQuerying = false;
                   if (reply.failed())
                     return toast->show("Network Error. Check your Internet connection.", 3000ms);
                   isContestKnown = !reply.result.empty();
                   if (!reply.result.empty()) save(reply.result.back());
                   if (currentScreen() == "creator.project_page")
                     show(reply.result.empty() ? std::nullopt : storedContest());
                 });
}

void closeContest() {
  websiteView.remove();
  posterView.remove();
}

void webDisplay(const std::string& address) {
  if (address.empty()) return;
  if (deviceName == "Win32") return void(openAddress(address));
  websiteView.open("creator/load_img.png");
  webPage(address, canvasWidth - 80, canvasHeight - 80,
          [] {
            websiteView.remove();
            alert("Network Error!", "Check your internet connection.", {"OK"});
          })
      .at(centreX, centreY + 30)
      .into(websiteView.group());
  websiteView.button("creator/close.png", canvasWidth - 29, 29, [] { websiteView.remove(); });
}

}  // namespace app::creator
