// A child's book is made in the creator, exported by storymint-export, and read by another child.
#include <filesystem>
#include <thread>

#include "app/creator/files.h"
#include "engine/stage/node.h"
#include "tests/app/editor/project.h"
#include "tests/app/reader/book.h"
#include "tests/exporter/program.h"
#include "tests/support/cloud.h"

using namespace engine;
namespace files = std::filesystem;

namespace {

constexpr auto fox = "Assets/Animals/Forest/fox.png", bear = "Assets/Animals/Forest/bear.png";

void add(sample::projectObject element, int row = 0) { sample::arr[0][row].push_back(element); }

// Gives the element an effect that moves it `by` units to the right within a second.
sample::projectObject moving(sample::projectObject element, const std::string& effect, double by) {
  const auto& recorded = sample::workspaceOf(app::bookType).editing;
  const double x = recorded.toCanvasX(element.x), y = recorded.toCanvasY(element.y);
  element.effect = {
      .isAnimated = "true", .effectName = effect, .startX = x, .startY = y, .endX = x + by, .endY = y};
  element.effect.transitTime = 1000;
  return element;
}

sample::projectObject crab(double x, double y, const sample::projectFrame& in) {
  auto element = sample::pictureOf("", x, y, in);
  element.jsonPath = "SpineAnimation/Spine/Crab/skeleton.json";
  element.assetsPath = "SpineAnimation/Spine/Crab/Images";
  element.animation = "walk";
  return moving(element, "walk", 100);
}

// An app in which a test creates and exports books.
class Author : public App {
 public:
  explicit Author(const Cloud& cloud) : App({.cloud = &cloud}) {
    run([] {
      for (std::string pack : {"Animals", "Animation"}) {
        const Path archive = documents / (pack + ".zip");
        ASSERT_TRUE(
            httpBlocking({.url = setting("webAddress") + "/VYP/packs/" + pack + ".zip", .into = archive})
                .ok());
        unzip(archive, documents / "", [](bool isError) { EXPECT_FALSE(isError); });
      }
    });
    settle();
  }

  std::string createBook(const std::string& type, int pages, void (*fill)()) {
    run(
        [](const std::string& type, int pages) {
          sample::openEmptyProject(sample::workspaceOf(type), pages);
          app::creator::book = {
              .ActualProjectName = "The Fox and the Crabs", .penName = "Anna Lee", .bookType = type};
        },
        type, pages);
    run(fill);
    run([] { ASSERT_TRUE(app::creator::writeAllFiles()); });
    return folder() + "/documents/Project/anna/Sample";
  }

  // Runs the exporter with this app's settings and returns its output. `prefix` is put in front of the shell
  // command.
  std::string runExporter(const std::string& book, const std::string& prefix = "") {
    EXPECT_NE(exportBook(*this, book, prefix), -1);
    return read("output");
  }
};

// A child's app that has opened the exported book in this folder. The child is at another school than the
// author, so the app has another key for characters.
struct Child : App {
  Child(const Cloud& cloud, const std::string& folder)
      : App({.cloud = &cloud, .settings = {{"skeletonKey", "ofAnotherSchool"}}}) {
    files::copy_file(folder + "/Sample-bk.zip", this->folder() + "/caches/book.zip");
    run([] { unzip(caches / "book.zip", caches / "", [](bool isError) { EXPECT_FALSE(isError); }); });
    settle();
    run([] {
      app::folderName = "Sample-bk";
      app::bookType = "Toddler";
      goTo("Reader.simple_reader");
    });
    advance(500ms);
  }
};

void turnPage(App& reader) {
  reader.touch(1000, 600);
  reader.advance(400ms);
}

// Returns the distance of an object from a place on the page behind it.
double distance(App& reader, const std::string& what, double x, double y) {
  const ObjectSnapshot page = reader.find("page"), seen = reader.find(what);
  EXPECT_TRUE(page.onScreen && seen.onScreen) << what;
  return std::hypot((seen.x - page.x) / page.xScale - x, (seen.y - page.y) / page.yScale - y);
}

// True if something is drawn at this place of the page's picture.
bool isDrawn(App& reader, int page, int x, int y) {
  return reader.run(
      [](int page, int x, int y) {
        const auto file = caches / ("Sample-bk/pages/page" + std::to_string(page) + ".jpg");
        const auto pixels = pictureSource(file)->pixels({});
        EXPECT_EQ(pixels.width, 1024);
        return (pixels.rgba[std::size_t(y) * 1024 + x] & 0xf0f0f0) != 0xf0f0f0;
      },
      page, x, y);
}

int countVoices(App& reader) {
  return reader.run([] { return int(allPlaying().size()); });
}

// All files of a folder with the time of their last change.
std::map<std::string, files::file_time_type> filesIn(const std::string& folder) {
  std::map<std::string, files::file_time_type> all;
  for (auto& entry : files::recursive_directory_iterator(folder))
    if (entry.is_regular_file()) all[entry.path()] = entry.last_write_time();
  return all;
}

const std::string movingFox = "Sample-bk/effects/"s + fox;
// Because of rounding, objects in the reader may be this far from their expected places.
constexpr double rounding = 2;

}  // namespace

TEST(Exporter, ExportsAComicWithItsEffectsAndVoices) {
  Cloud cloud;
  Author anna(cloud);
  const std::string book = anna.createBook("Comic Book", 2, [] {
    using namespace sample;
    frame[0] = comicPageLayout[2];
    const auto &first = frame[0][0][0], &second = frame[0][0][1], &wide = frame[0][1][0];
    add(pictureOf(bear, 120, 300, first));
    add(moving(pictureOf(fox, 250, 450, first), "Move", 100));
    add(crab(650, 550, second));
    add(crab(650, 400, second));
    add(moving(pictureOf(fox, 700, 450, wide), "Move", 200), 1);
    EXPECT_TRUE(writeFile(app::creator::projectFolder() / "p1_f6.wav", wav(3000)));
  });
  const auto before = filesIn(anna.folder() + "/documents");
  EXPECT_EQ(anna.runExporter(book), book + "/Sample-bk.zip\n" + book + "/Sample-ic.jpg\n");
  auto after = filesIn(anna.folder() + "/documents");
  // The exporter changes no other files, because the app may be using them at the same time.
  for (auto exported : {"/Sample-bk.zip", "/Sample-ic.jpg"}) EXPECT_EQ(after.erase(book + exported), 1u);
  EXPECT_EQ(after, before);

  // A school can add the package to its store without changes.
  const std::string inStore =
      cloud.adminCommand({"book", book + "/Sample-bk.zip", book + "/Sample-ic.jpg", "title=The Fox",
                          "username=anna", "category=Others", "bookType=Toddler"});
  EXPECT_NE(inStore.find("Published"), inStore.npos) << inStore;

  Child ben(cloud, book);
  EXPECT_TRUE(isDrawn(ben, 0, 341, 199));
  EXPECT_TRUE(isDrawn(ben, 1, 120, 128));
  // The page's picture doesn't contain the fox, because the reader shows the moving fox in front of it.
  EXPECT_FALSE(isDrawn(ben, 1, 250, 278));
  turnPage(ben);
  EXPECT_LT(distance(ben, movingFox, 290, 278), rounding);
  ben.advance(1s);
  EXPECT_LT(distance(ben, movingFox, 350, 278), rounding);
  EXPECT_EQ(countVoices(ben), 0);

  turnPage(ben);
  ben.advance(1s);
  const auto crabs = [&] {
    return ben.run([] {
      int count = 0;
      for (auto& seen : inside::allObjects()) count += seen.onScreen && seen.content.ends_with("/shell.png");
      return count;
    });
  };
  EXPECT_EQ(crabs(), 2);
  turnPage(ben);
  EXPECT_EQ(crabs(), 0);
  ben.advance(1s);
  EXPECT_LT(distance(ben, movingFox, 900, 790), rounding);
  EXPECT_EQ(countVoices(ben), 1);

  // In a copy under review, the recorded voices are an editor's, and aren't exported.
  const std::string copy = anna.folder() + "/documents/Review/Sample";
  files::create_directories(copy);
  for (auto& file : filesIn(book)) files::copy_file(file.first, copy / files::path(file.first).filename());
  files::remove(copy + "/Sample-bk.zip");
  anna.runExporter(copy);
  Child mia(cloud, copy);
  for (int i = 0; i < 3; ++i) turnPage(mia);
  mia.advance(1s);
  EXPECT_LT(distance(mia, movingFox, 900, 790), rounding);
  EXPECT_EQ(countVoices(mia), 0);
}

// A frame contains, from back to front: a bear, a moving fox, another bear, a half-transparent bear that
// the frame clips, and a text.
TEST(Exporter, KeepsElementsInFrontOfMovingOnes) {
  Cloud cloud;
  Author anna(cloud);
  const std::string book = anna.createBook("Comic Book", 1, [] {
    using namespace sample;
    const auto& in = frame[0][0][0];
    add(pictureOf(bear, 120, 300, in));
    add(moving(pictureOf(fox, 250, 450, in), "Move", 100));
    add(pictureOf(bear, 300, 450, in));
    add(pictureOf(bear, 10, 450, in));
    arr[0][0].back().alpha = 0.5;
    projectObject words = pictureOf("", 250, 450, in);
    words.isText = true, words.textstr = "The fox runs";
    add(words);
  });
  anna.runExporter(book);
  Child ben(cloud, book);
  EXPECT_TRUE(isDrawn(ben, 1, 120, 128));
  // The page's picture contains neither the moving fox nor the bear in front of it. The reader shows both as
  // separate objects.
  EXPECT_FALSE(isDrawn(ben, 1, 300, 278));
  turnPage(ben);
  ben.advance(1s);
  const std::string movingBear = "Sample-bk/effects/"s + bear, cut = "Sample-bk/effects/1_0_2.png",
                    words = "Sample-bk/effects/1_0_3.png";
  EXPECT_LT(distance(ben, movingBear, 300, 278), rounding);
  EXPECT_LT(distance(ben, words, 250, 278), rounding);
  EXPECT_LT(ben.find(movingFox).order, ben.find(movingBear).order);
  EXPECT_LT(ben.find(movingBear).order, ben.find(cut).order);
  EXPECT_LT(ben.find(cut).order, ben.find(words).order);
  const ObjectSnapshot page = ben.find("page");
  EXPECT_GE(ben.find(cut).bounds.left, page.x + 9 * page.xScale);
}

TEST(Exporter, StartsAgainIfTheBookIsSavedMeanwhile) {
  Cloud cloud;
  Author anna(cloud);
  const std::string book = anna.createBook("Comic Book", 1, [] {
    using namespace sample;
    EXPECT_TRUE(copyFile(documents / fox, app::creator::projectFolder() / "me.png"));
    add(pictureOf("Project/anna/Sample/me.png", 120, 300, frame[0][0][0]));
  });
  std::string better = anna.read("documents/Project/anna/Sample/arr.xml");
  better.replace(better.find("x=\"120\""), 7, "x=\"350\"");
  anna.write("better.xml", better);
  // The exporter has read arr.xml, and waits until it can read the picture me.png. Meanwhile arr.xml is
  // replaced.
  anna.runExporter(book, "cd '" + book + "'; mv me.png ../me; mkfifo me.png; (exec 3>me.png; mv '" +
                             anna.folder() +
                             "/better.xml' arr.xml; rm me.png; cp ../me me.png; cat ../me >&3) & ");
  Child ben(cloud, book);
  EXPECT_TRUE(isDrawn(ben, 1, 350, 128));
  EXPECT_FALSE(isDrawn(ben, 1, 120, 128));
}

TEST(Exporter, DeletesItsTemporaryFilesWhenItIsKilled) {
  Cloud cloud;
  Author anna(cloud);
  const std::string book = anna.createBook("Comic Book", 1, [] {
    add(sample::pictureOf("Project/anna/Sample/me.png", 120, 300, sample::frame[0][0][0]));
  });
  const std::string temporary = anna.folder() + "/tmp";
  files::create_directory(temporary);
  // The exporter is killed while it waits for a picture.
  anna.runExporter(
      book, "export TMPDIR='" + temporary + "'; cd '" + book +
                "'; mkfifo me.png; (exec 3>me.png; ls \"$TMPDIR\" >../seen; kill -KILL $$) & exec env ");
  EXPECT_TRUE(anna.read("documents/Project/anna/seen").starts_with("storymint-export-"));
  for (int tries = 0; !files::is_empty(temporary) && tries < 1000; ++tries) std::this_thread::sleep_for(10ms);
  EXPECT_TRUE(files::is_empty(temporary));
}

TEST(Exporter, ExportsTheOtherTypesOfBooks) {
  Cloud cloud;
  Author anna(cloud);
  const auto fill = [] {
    using namespace sample;
    const auto& in = frame[0][0][0];
    add(moving(pictureOf(fox, in.frameWidth / 2, in.frameWidth / 2, in), "Move", 100));
    add(moving(pictureOf(bear, in.frameWidth / 2, in.frameWidth / 2, in), "Float", -100));
  };
  const std::string panel = anna.createBook("Single Panel Book", 1, fill);
  anna.runExporter(panel);
  Child ben(cloud, panel);
  EXPECT_FALSE(isDrawn(ben, 1, 502, 502));
  turnPage(ben);
  ben.advance(1s);
  EXPECT_LT(distance(ben, movingFox, 702, 502), rounding);
  // The bear floats to and fro between x = 302 and x = 502.
  EXPECT_LT(distance(ben, "Sample-bk/effects/"s + bear, 402, 502), 100 + rounding);

  // In a book of the type "Greeting", nothing moves.
  const std::string page = anna.createBook("Greeting", 1, fill);
  anna.runExporter(page);
  Child mia(cloud, page);
  turnPage(mia);
  EXPECT_TRUE(isDrawn(mia, 1, 502, 502));
  EXPECT_FALSE(mia.find(movingFox));
}

TEST(Exporter, ReportsMissingPacks) {
  Cloud cloud;
  Author anna(cloud);
  const std::string book = anna.createBook("Comic Book", 1, [] {
    using namespace sample;
    add(pictureOf(fox, 120, 300, frame[0][0][0]));
    add(crab(650, 550, frame[0][0][1]));
    add(pictureOf("Project/anna/Sample/me.png", 120, 300, frame[0][0][0]));
    // A private picture of this device. Such pictures are never exported, so it counts as missing.
    add(pictureOf("Assets/User/me.png", 120, 300, frame[0][0][0]));
  });
  const std::string picture = anna.read("documents/"s + fox);
  for (auto pack : {"Assets", "SpineAnimation/Spine/Crab"})
    files::remove_all(anna.folder() + "/documents/" + pack);
  anna.write("documents/Assets/User/me.png", picture);
  EXPECT_EQ(anna.runExporter(book),
            book +
                ": These packs are missing on this device: Animals, Animation, "
                "Project/anna/Sample/me.png, User. Download them in Storymint's creator, and try "
                "again.\n");
  EXPECT_FALSE(files::exists(book + "/Sample-bk.zip"));
  EXPECT_EQ(anna.runExporter(anna.folder() + "/caches"),
            anna.folder() + "/caches: This is not a book, or it is damaged\n");
}

TEST(Exporter, ExportsAnOrderAsAPdfFile) {
  Cloud cloud;
  Author anna(cloud);
  anna.createBook("Comic Book", 3, [] {
    using namespace sample;
    add(moving(pictureOf(fox, 250, 450, frame[0][0][0]), "Move", 100));
    add(pictureOf("Assets/Ideas/Places/Forest.png", 250, 250, frame[0][0][0]));
    add(pictureOf("Common/Frames/Gold.png", 250, 250, frame[0][0][0]));
  });
  // The app unpacks these built-in pictures when it is opened. The exporter must not depend on that.
  for (auto own : {"Assets/Ideas", "Common"}) files::remove_all(anna.folder() + "/documents/" + own);
  const std::string order = anna.folder() + "/documents/anna_print";
  anna.run([] {
    for (auto& file : listFolder(app::creator::projectFolder()))
      addToZip(documents / "anna_print.zip", app::creator::projectFolder() / file, file,
               [](bool isError) { EXPECT_FALSE(isError); });
  });
  anna.settle();
  EXPECT_EQ(anna.runExporter(order + ".zip"), order + ".pdf\n");
  const std::string pdf = anna.read("documents/anna_print.pdf");
  EXPECT_NE(pdf.find("/Count 4"), pdf.npos);
  EXPECT_GT(pdf.size(), 100'000u);

  // Not every folder called "Common" is that of the packs.
  const std::string shared = anna.folder() + "/documents/orders/Common";
  files::create_directories(shared);
  files::copy_file(order + ".zip", shared + "/anna.zip");
  EXPECT_EQ(anna.runExporter(shared + "/anna.zip"), shared + "/anna.pdf\n");

  // The disk has room for the pages, but not for the PDF file.
  const std::string onFullDisk =
      "trap '' XFSZ; ulimit -f " + std::to_string(pdf.size() * 3 / 4 / 1024) + "; ";
  EXPECT_EQ(anna.runExporter(order + ".zip", onFullDisk),
            order + ".zip: The book can't be saved. Is the disk full?\n");
  EXPECT_EQ(anna.read("documents/anna_print.pdf").size(), pdf.size()) << "the previous file is kept";

  anna.write("documents/torn.zip", anna.read("documents/anna_print.zip").substr(0, 1000));
  EXPECT_EQ(anna.runExporter(anna.folder() + "/documents/torn.zip"),
            anna.folder() + "/documents/torn.zip: This is not the archive of a book\n");
}
