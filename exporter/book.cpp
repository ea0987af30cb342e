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
#include "app/parse/incoming.h"
#include "app/parse/parsehandler.h"
#include "app/preview/preview.h"
#include "engine/files/disk.h"

namespace exporter {
namespace {

// The folders of the documents that contain packs.
constexpr std::array packFolders{"Assets", "SpineAnimation", "Common"};
// This device's own pictures, in the same folder as the packs. A submitted book could refer to them, and they
// would be published.
constexpr auto privatePictures = "User";

// Returns the documents folder with the packs for a book: the one that contains the book. An archive may be
// anywhere; then it is the one of the user.
files::path documentsAround(const files::path& book) {
  for (auto folder = book.parent_path(); folder != folder.parent_path(); folder = folder.parent_path())
    for (auto packs : packFolders)
      if (files::is_directory(folder / packs)) return folder;
  return dataHome() + "/documents";
}

void linkPacks(const files::path& book) {
  const files::path from = documentsAround(book), to = *fullPath(documents / "");
  for (auto packs : packFolders) {
    if (!files::is_directory(from / packs)) continue;
    files::create_directory(to / packs);
    for (auto& entry : files::directory_iterator(from / packs))
      if (const auto name = entry.path().filename(); name != privatePictures)
        files::create_symlink(entry, to / packs / name);
  }
  // The app's own packs are available even if nobody has ever opened the app, as on a school's server.
  for (std::string packs : {"Assets", "Common"}) {
    files::create_directories(to / packs);
    for (auto& entry : files::directory_iterator(*fullPath("creator/" + packs)))
      if (const auto place = to / packs / entry.path().filename(); !files::exists(place))
        files::create_directory_symlink(entry, place);
  }
}

// Links the book's folder into the temporary documents, under the name of its book file.
void linkFolder(const files::path& folder) {
  projectName = folder.filename();
  files::create_directories(*fullPath(documents / toplevelPath));
  files::create_directory_symlink(folder, *fullPath(creator::projectFolder()));
}

void unpack(const files::path& archive) {
  projectName = archive.stem();
  files::create_symlink(archive, *fullPath(temporary / "book.zip"));
  std::optional<bool> failed;
  unzip(
      temporary / "book.zip", temporary / "book", [&](bool isError) { failed = isError; }, {}, projectLimits);
  while (!failed)
    if (waitForPosted(1s)) runPosted();

  std::vector<std::string> names;
  for (auto& file : listFolder(temporary / "book"))
    if (file.ends_with(".xml") && file != "arr.xml" && file != "frame.xml")
      names.push_back(files::path(file).stem());
  if (*failed || !installProject(temporary / "book", names, creator::projectFolder(), projectName))
    throw Refused("This is not the archive of a book");
}

// Throws Refused if a page would show placeholders. The only reliable test is to draw each element.
void checkPacks() {
  std::set<std::string> looked, missing;
  auto look = [&](creator::projectObject& element) {
    const bool isCharacter = element.kind() == creator::Kind::character;
    if (isCharacter && !preview::form->workspace.hasCharacters) return;
    if (!looked.insert(element.object + element.jsonPath).second) return;
    const auto view = editor::drawElement(element, {});
    const std::string pack = isCharacter ? "Animation" : editor::packOf(element);
    if (view.isPlaceholder) missing.insert(pack.empty() ? element.object : pack);
    view.remove();
  };
  for (auto& page : creator::arr)
    for (auto& row : page) std::ranges::for_each(row, look);
  std::string names;
  for (auto& name : missing) names += (names.empty() ? "" : ", ") + name;
  if (!missing.empty())
    throw Refused("These packs are missing on this device: " + names +
                  ". Download them in Storymint's creator, and try again.");
}

// Deletes the folders when the program ends. This is a separate process, since it has to work even if the
// program is killed.
[[noreturn]] void cleanUpAfter(int program, const files::path& place) {
  // Ctrl+C and a kill by the program's name must not end this process, too.
  setsid();
  prctl(PR_SET_NAME, "cleaner");
  char nothing;
  while (read(program, &nothing, 1) < 0 && errno == EINTR)
    ;
  std::error_code ignored;
  files::remove_all(place, ignored);
  _exit(0);
}

}  // namespace

TemporaryFolders::TemporaryFolders() {
  std::string place = files::temp_directory_path() / "storymint-export-XXXXXX";
  int ends[2];
  if (!mkdtemp(place.data())) throw Refused("Can't create the folder " + place);
  place_ = place;
  if (pipe2(ends, O_CLOEXEC) != 0 || (cleaner_ = fork()) < 0) {
    files::remove(place_);
    throw Refused("No other process can be started. Is the memory full?");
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
  // The settings of the app or of its school contain the keys for characters. They are copied, so that the
  // originals stay unchanged.
  files::create_directory(place_ / "settings");
  for (auto file : {"settings.json", "school.json"}) {
    std::error_code isMissing;
    files::copy_file(files::path(settingsHome()) / file, place_ / "settings" / file, isMissing);
  }
  if (!openSettings(place_ / "settings/settings.json")) throw Refused("Can't write to the folder " + place);
}

TemporaryFolders::~TemporaryFolders() {
  close(open_);
  waitpid(cleaner_, nullptr, 0);
}

void openBook(const files::path& given) {
  static int number = 0;  // pictures are cached by their paths
  parseHandlerPBF = &liveClient();
  ENDHandler = &desktopCipher;  // it reads plain files as well
  toplevelPath = "Project/" + std::to_string(++number) + "/";
  linkPacks(given);
  if (files::is_directory(given))
    linkFolder(given);
  else
    unpack(given);

  creator::book = creator::readBookInfo(toplevelPath, projectName);
  if (!creator::loadProject(toplevelPath + projectName))
    throw Refused("This is not a book, or it is damaged");
  creator::squeezeProject();
  bookType = creator::book.bookType;
  for (auto* form : {&preview::comic, &preview::smallPanel, &preview::singlePage})
    if (&form->workspace == &editor::workspaceOf(bookType)) preview::form = form;
  checkPacks();
}

void replaceFile(const Path& made, const files::path& place) {
  const files::path unfinished = place.string() + ".new";
  std::error_code failed, ignored;
  files::copy_file(*fullPath(made), unfinished, files::copy_options::overwrite_existing, failed);
  if (!failed) files::rename(unfinished, place, failed);
  if (!failed) return;
  files::remove(unfinished, ignored);
  throw Refused(place.string() + " can't be written: " + failed.message());
}

void runApp(Ms time) {
  constexpr Ms frame{1000.0 / 60};
  for (const Ms end = now() + time; now() < end; runPosted()) runFrame(frame);
}

}  // namespace exporter
