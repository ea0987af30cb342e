#include "app/creator/contest.h"

#include "app/controls/overlay.h"
#include "app/creator/books.h"
#include "app/main.h"
#include "app/parse/arrivals.h"
#include "app/parse/chain.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::creator {

using namespace cloud;

namespace {

// Addresses are kept as they count from the maker's folder for contests; "none" stands for what there isn't.
struct Contest {
  std::string endDate, compimgUrl, compbookUrl, resultimgUrl, resultwebUrl;
};
constexpr std::pair<const char*, std::string Contest::*> fields[]{{"endDate", &Contest::endDate},
                                                                  {"compimgUrl", &Contest::compimgUrl},
                                                                  {"compbookUrl", &Contest::compbookUrl},
                                                                  {"resultimgUrl", &Contest::resultimgUrl},
                                                                  {"resultwebUrl", &Contest::resultwebUrl}};

Overlay view, page;
bool asking = false;

bool given(const std::string& text) { return !text.empty() && text != "none"; }

std::string base() { return setting("webAddress") + "/VYPCompete/"; }
std::string whole(const std::string& address) { return isWebAddress(address) ? address : base() + address; }

void keep(const Json& record) {
  std::vector<Value> values{textAt(record, "startDate")};
  for (auto& [name, field] : fields) {
    std::string text = textAt(record, name);
    if (text.starts_with(base())) text.erase(0, base().size());
    values.push_back(text.empty() ? "none" : text);
  }
  StorymintGlobalDb.runAll([&] {
    return StorymintGlobalDb.run("DELETE FROM competition") &&
           StorymintGlobalDb.run(
               "INSERT INTO competition (ID, startDate, endDate, compimgUrl, compbookUrl, resultimgUrl, "
               "resultwebUrl) VALUES (1, ?, ?, ?, ?, ?, ?)",
               values);
  });
}

std::optional<Contest> known() {
  auto rows = StorymintGlobalDb.rows("SELECT * FROM competition WHERE ID = 1");
  if (rows.empty()) return std::nullopt;
  Contest contest;
  for (auto& [name, field] : fields) contest.*field = rows.front()[name];
  return contest;
}

void showSheet(const Path& picture) {
  view.open(picture);
  view.closeButton("creator/close.png", 5, 5);
}

// `touched`: what the poster does; it may close the view.
void showPoster(const std::string& address, std::function<void()> touched) {
  showSheet("creator/load_img.png");
  const Path file = caches / "contest.png";
  http({.url = whole(address), .into = file}, [=, asked = view.group()](const HttpAnswer& answer) {
    if (!asked.exists()) return;  // closed in the meantime
    view.remove();
    if (!answer.ok())
      return toast->show(whyNotFetched(answer, "Network Error. Check your internet connection."), 3000ms);
    const Object poster = view.openPoster(file);
    if (!poster.exists())
      return toast->show("Failed to fetch the contest data. Please retry after sometime...", 3000ms);
    if (touched) mustBeMeant(poster).onPress(touched);
  });
}

// The begun book becomes one of the child's own.
Chain fetchTemplate(std::string address, std::string user) {
  const auto failed =
      "Error: Network error - Failed to download the book template. Please retry after sometime...";
  std::string name = address.substr(address.rfind('/') + 1);
  name = name.substr(0, name.rfind(".zip"));
  if (!isPathPart(name)) co_return toast->show(failed, 3000ms);
  Arrivals arrivals;
  const HttpAnswer answer = co_await fetched(address, arrivals / "template.zip");
  if (!answer.ok()) co_return toast->show(whyNotFetched(answer, failed), 3000ms);
  const UnzipError error = co_await unpacking(arrivals / "template.zip", arrivals / "book", projectLimits);
  const Path projects = documents / ("Project/" + user), unpackedBook = arrivals / ("book/" + name);
  if (folderExists(projects / name)) co_return;  // asked for twice
  if (error || !fileExists(unpackedBook / "arr.xml")) co_return toast->show(failed, 3000ms);
  if (!makeFolder(projects) || !takeProject(unpackedBook, {name}, arrivals / "project", name) ||
      !renamePath(arrivals / "project", projects / name))
    co_return toast->show("The template could not be kept. " + makeRoom(), 5000ms);
  toast->show("Template downloaded. Please open the file, edit and publish before the competition ends.",
              5000ms);
}

void touchPoster(const Contest& contest) {
  const std::string address = whole(contest.compbookUrl);
  if (isCompetitionTemplatePresent(address))
    return toast->show(
        "You have already downloaded the template file. Please open the file, edit and publish before the "
        "competition ends on ... " +
            contest.endDate.substr(0, 10),
        6000ms);
  toast->show("The template is being downloaded. Please wait ...", 3000ms);
  view.remove();
  fetchTemplate(address, user().name());
}

void show(const std::optional<Contest>& contest) {
  const bool over = contest && hasDateTimePassed(contest->endDate);
  if (contest && given(contest->endDate) && !over && given(contest->compimgUrl) &&
      given(contest->compbookUrl))
    return showPoster(contest->compimgUrl, [contest] { touchPoster(*contest); });
  if (contest && over && given(contest->resultimgUrl)) {
    if (!given(contest->resultwebUrl)) return showPoster(contest->resultimgUrl, nullptr);
    return showPoster(contest->resultimgUrl, [contest] { webDisplay(whole(contest->resultwebUrl)); });
  }
  showSheet("creator/no_competition.png");
}

}  // namespace

void showContest() {
  if (asking) return;
  toast->show("Connecting ...", 3000ms);
  if (isContestKnown) return show(known());
  asking = true;
  backend::query({"Competition", {{"isActive", true}, {"appname", "com.tallowin.MintChildrenBook"}}},
                 [](const Reply& reply) {
                   asking = false;
                   if (reply.failed())
                     return toast->show("Network Error. Check your Internet connection.", 3000ms);
                   isContestKnown = !reply.result.empty();
                   if (!reply.result.empty()) keep(reply.result.back());
                   if (currentScreen() == "creator.project_page")
                     show(reply.result.empty() ? std::nullopt : known());
                 });
}

void closeContest() {
  page.remove();
  view.remove();
}

void webDisplay(const std::string& address) {
  if (address.empty()) return;
  if (deviceName == "Win32") return void(openAddress(address));
  page.open("creator/load_img.png");
  webPage(address, canvasWidth - 80, canvasHeight - 80,
          [] {
            page.remove();
            alert("Network Error!", "Check your internet connection.", {"OK"});
          })
      .at(centreX, centreY + 30)
      .into(page.group());
  page.button("creator/close.png", canvasWidth - 29, 29, [] { page.remove(); });
}

}  // namespace app::creator
