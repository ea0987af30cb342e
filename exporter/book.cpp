#include "exporter/book.h"

#include <fcntl.h>
#include <stdlib.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <set>

#include "app/EncryptionNDecryptionHandler.h"
#include "app/creator/files.h"
#include "app/editor/element.h"
#include "app/parse/arrivals.h"
#include "app/parse/parsehandler.h"
#include "app/preview/preview.h"
#include "engine/files/disk.h"

namespace exporter {
namespace {

// What packs bring into the documents.
constexpr std::array packFolders{"Assets", "SpineAnimation", "Common"};
// Beside the packs lie this device's own. A submitted book could ask for them, and they would be published.
constexpr auto privatePictures = "User";

// They lie in the documents around the book. An archive may lie anywhere: then the user's own packs serve.
files::path documentsAround(const files::path& book) {
  for (auto folder = book.parent_path(); folder != folder.parent_path(); folder = folder.parent_path())
    for (auto packs : packFolders)
      if (files::is_directory(folder / packs)) return folder;
  return dataHome() + "/documents";
}

void linkPacks(const files::path& book) {
  const files::path from = documentsAround(book), to = *onDisk(documents / "");
  for (auto packs : packFolders) {
    if (!files::is_directory(from / packs)) continue;
    files::create_directory(to / packs);
    for (auto& entry : files::directory_iterator(from / packs))
      if (const auto name = entry.path().filename(); name != privatePictures)
        files::create_symlink(entry, to / packs / name);
  }
  // What the app brings along is here even where nobody has ever opened it, as on a school's server.
  for (std::string packs : {"Assets", "Common"}) {
    files::create_directories(to / packs);
    for (auto& entry : files::directory_iterator(*onDisk("creator/" + packs)))
      if (const auto place = to / packs / entry.path().filename(); !files::exists(place))
        files::create_directory_symlink(entry, place);
  }
}

// The book's folder in the workshop, under the name that its book file bears.
void linkFolder(const files::path& folder) {
  projectName = folder.filename();
  files::create_directories(*onDisk(documents / toplevelPath));
  files::create_directory_symlink(folder, *onDisk(creator::projectFolder()));
}

void unpack(const files::path& archive) {
  projectName = archive.stem();
  files::create_symlink(archive, *onDisk(temporary / "book.zip"));
  std::optional<bool> failed;
  unzip(
      temporary / "book.zip", temporary / "book", [&](bool isError) { failed = isError; }, {}, projectLimits);
  while (!failed)
    if (waitForPosted(1s)) runPosted();

  std::vector<std::string> names;
  for (auto& file : listFolder(temporary / "book"))
    if (file.ends_with(".xml") && file != "arr.xml" && file != "frame.xml")
      names.push_back(files::path(file).stem());
  if (*failed || !takeProject(temporary / "book", names, creator::projectFolder(), projectName))
    throw Refused("This is no packed book");
}

// What a page would show a placeholder for: drawing it is the only sure test.
void refuseWhatIsMissing() {
  std::set<std::string> looked, missing;
  auto look = [&](creator::projectObject& element) {
    const bool isCharacter = element.kind() == creator::Kind::character;
    if (isCharacter && !preview::form->workspace.hasCharacters) return;
    if (!looked.insert(element.object + element.jsonPath).second) return;
    const auto view = editor::drawElement(element, {});
    const std::string pack = isCharacter ? "Animation" : editor::packOf(element);
    if (view.isDeleted) missing.insert(pack.empty() ? element.object : pack);
    view.remove();
  };
  for (auto& page : creator::arr)
    for (auto& row : page) std::ranges::for_each(row, look);
  std::string names;
  for (auto& name : missing) names += (names.empty() ? "" : ", ") + name;
  if (!missing.empty())
    throw Refused("These packs are missing, and the book would have gaps: " + names +
                  ". Fetch them in Storymint's creator on this device, and try again.");
}

// In a process of its own, since nothing else outlives one that is killed.
[[noreturn]] void cleanUpAfter(int program, const files::path& place) {
  setsid();                       // Ctrl+C is for the others
  prctl(PR_SET_NAME, "cleaner");  // and so is killing them by their name
  char nothing;
  while (read(program, &nothing, 1) < 0 && errno == EINTR)
    ;
  std::error_code ignored;
  files::remove_all(place, ignored);
  _exit(0);
}

}  // namespace

Workshop::Workshop() {
  std::string place = files::temp_directory_path() / "storymint-export-XXXXXX";
  int ends[2];
  if (!mkdtemp(place.data())) throw Refused("There is no room for " + place);
  place_ = place;
  if (pipe2(ends, O_CLOEXEC) != 0 || (cleaner_ = fork()) < 0) {
    files::remove(place_);
    throw Refused("There is no room for another program");
  }
  if (cleaner_ == 0) {
    close(ends[1]);
    cleanUpAfter(ends[0], place_);
  }
  close(ends[0]);
  open_ = ends[1];
  disk::skipSyncs();
  setFolders({.resources = files::canonical("/proc/self/exe").parent_path() / "resources",
              .documents = place + "/documents",
              .caches = place + "/caches",
              .temporary = place + "/temporary"});
  // The app, or its school, has the keys of characters. Its settings stay as they are.
  files::create_directory(place_ / "settings");
  for (auto file : {"settings.json", "school.json"}) {
    std::error_code isMissing;
    files::copy_file(files::path(settingsHome()) / file, place_ / "settings" / file, isMissing);
  }
  if (!openSettings(place_ / "settings/settings.json")) throw Refused("There is no room in " + place);
}

Workshop::~Workshop() {
  close(open_);
  waitpid(cleaner_, nullptr, 0);
}

void openBook(const files::path& given) {
  static int number = 0;  // pictures are known by their paths
  parseHandlerPBF = &liveClient();
  ENDHandler = &desktopCipher;  // it reads plain files as well
  toplevelPath = "Project/" + std::to_string(++number) + "/";
  linkPacks(given);
  if (files::is_directory(given))
    linkFolder(given);
  else
    unpack(given);

  creator::book = creator::readBookInfo(toplevelPath, projectName);
  if (!creator::loadProject(toplevelPath + projectName)) throw Refused("This is no book, or a damaged one");
  creator::squeezeProject();
  bookType = creator::book.bookType;
  for (auto* form : {&preview::comic, &preview::smallPanel, &preview::singlePage})
    if (&form->workspace == &editor::workspaceOf(bookType)) preview::form = form;
  refuseWhatIsMissing();
}

void handOver(const Path& made, const files::path& place) {
  const files::path beside = place.string() + ".new";
  std::error_code failed, ignored;
  files::copy_file(*onDisk(made), beside, files::copy_options::overwrite_existing, failed);
  if (!failed) files::rename(beside, place, failed);
  if (!failed) return;
  files::remove(beside, ignored);
  throw Refused(place.string() + " can't be written: " + failed.message());
}

void pass(Ms time) {
  constexpr Ms frame{1000.0 / 60};
  for (const Ms end = now() + time; now() < end; runPosted()) passFrame(frame);
}

}  // namespace exporter
