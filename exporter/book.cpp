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

// The subfolders of the documents folder that contain packs of pictures and characters.
constexpr std::array packFolders{"Assets", "SpineAnimation", "Common"};
// Next to the packs there is a folder with this device's own pictures. Exported books must not use it: a
// submitted book could refer to these pictures, and they would be published.
constexpr auto privatePictures = "User";

// Returns the documents folder with the packs for a book: the one that contains the book, or this user's
// documents folder if the book is elsewhere.
files::path documentsAround(const files::path& book) {
  for (auto folder = book.parent_path(); folder != folder.parent_path(); folder = folder.parent_path())
    if (files::is_directory(folder / "Assets")) return folder;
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
  // When the app is opened, it unpacks its built-in packs into the documents folder. On a school's server
  // perhaps nobody has ever opened it. So missing built-in packs are linked from the app's resources.
  for (std::string packs : {"Assets", "Common"}) {
    files::create_directories(to / packs);
    for (auto& entry : files::directory_iterator(*fullPath("creator/" + packs)))
      if (const auto link = to / packs / entry.path().filename(); !files::exists(link))
        files::create_directory_symlink(entry, link);
  }
}

// Links the book's folder into the exporter's temporary documents folder, under the same name.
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
    throw ExportError("This is not the archive of a book");
}

// Throws ExportError if a page would show placeholders. The only reliable test is to draw each element.
void checkPacks() {
  std::set<std::string> checked, missing;
  auto check = [&](creator::projectObject& element) {
    const bool isCharacter = element.kind() == creator::Kind::character;
    if (isCharacter && !preview::form->workspace.hasCharacters) return;
    if (!checked.insert(element.object + element.jsonPath).second) return;
    const auto view = editor::drawElement(element, {});
    const std::string pack = isCharacter ? "Animation" : editor::packOf(element);
    if (view.isPlaceholder) missing.insert(pack.empty() ? element.object : pack);
    view.remove();
  };
  for (auto& page : creator::arr)
    for (auto& row : page) std::ranges::for_each(row, check);
  std::string names;
  for (auto& name : missing) names += (names.empty() ? "" : ", ") + name;
  if (!missing.empty())
    throw ExportError("These packs are missing on this device: " + names +
                      ". Download them in Storymint's creator, and try again.");
}

// Waits until the program ends or closes its end of the pipe, and then deletes the folder. Runs in a separate
// process, since it has to work even if the program is killed.
[[noreturn]] void runCleaner(int pipe, const files::path& folder) {
  // Ctrl+C and a kill by the program's name must not end this process, too.
  setsid();
  prctl(PR_SET_NAME, "cleaner");
  char nothing;
  while (read(pipe, &nothing, 1) < 0 && errno == EINTR)
    ;
  std::error_code ignored;
  files::remove_all(folder, ignored);
  _exit(0);
}

}  // namespace

TemporaryFolders::TemporaryFolders() {
  std::string folder = files::temp_directory_path() / "storymint-export-XXXXXX";
  int ends[2];
  if (!mkdtemp(folder.data())) throw ExportError("Can't create the folder " + folder);
  folder_ = folder;
  if (pipe2(ends, O_CLOEXEC) != 0 || (cleaner_ = fork()) < 0) {
    files::remove(folder_);
    throw ExportError("No other process can be started. Is the memory full?");
  }
  if (cleaner_ == 0) {
    close(ends[1]);
    runCleaner(ends[0], folder_);
  }
  close(ends[0]);
  pipe_ = ends[1];
  disk::skipSyncs();
  setFolders({.resources = files::canonical("/proc/self/exe").parent_path() / "resources",
              .documents = folder + "/documents",
              .caches = folder + "/caches",
              .temporary = folder + "/temporary"});
  // Animated characters are encrypted, and the settings of the app or of its school contain the keys. The
  // settings are copied, so that the originals stay unchanged.
  files::create_directory(folder_ / "settings");
  for (auto file : {"settings.json", "school.json"}) {
    std::error_code isMissing;
    files::copy_file(files::path(settingsHome()) / file, folder_ / "settings" / file, isMissing);
  }
  if (!openSettings(folder_ / "settings/settings.json"))
    throw ExportError("Can't write to the folder " + folder);
}

TemporaryFolders::~TemporaryFolders() {
  close(pipe_);
  waitpid(cleaner_, nullptr, 0);
}

void openBook(const files::path& source) {
  static int number = 0;  // gives each book its own path
  parseHandlerPBF = &liveClient();
  ENDHandler = &desktopCipher;  // for encrypted books; plain ones are read as well
  toplevelPath = "Project/" + std::to_string(++number) + "/";
  linkPacks(source);
  if (files::is_directory(source))
    linkFolder(source);
  else
    unpack(source);

  creator::book = creator::readBookInfo(toplevelPath, projectName);
  if (!creator::loadProject(toplevelPath + projectName))
    throw ExportError("This is not a book, or it is damaged");
  creator::squeezeProject();
  bookType = creator::book.bookType;
  for (auto* form : {&preview::comic, &preview::smallPanel, &preview::singlePage})
    if (&form->workspace == &editor::workspaceOf(bookType)) preview::form = form;
  checkPacks();
}

void replaceFile(const Path& source, const files::path& target) {
  const files::path unfinished = target.string() + ".new";
  std::error_code failed, ignored;
  files::copy_file(*fullPath(source), unfinished, files::copy_options::overwrite_existing, failed);
  if (!failed) files::rename(unfinished, target, failed);
  if (!failed) return;
  files::remove(unfinished, ignored);
  throw ExportError(target.string() + " can't be written: " + failed.message());
}

void advanceApp(Ms time) {
  constexpr Ms frame{1000.0 / 60};
  for (const Ms end = now() + time; now() < end; runPosted()) runFrame(frame);
}

}  // namespace exporter
